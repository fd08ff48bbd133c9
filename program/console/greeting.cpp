#include "program/console/greeting.h"

#include "engine/play/rules.h"
#include "engine/terrain/terrain.h"
#include "engine/world/map.h"
#include "mods/folkmind/folkmind.h"
#include "mods/folkmind/hands/inventory.h"
#include "program/console/words.h"

namespace hearthvale {
namespace {

// Returns a position as it is typed.
std::string typed(Pos p) { return fmt::format("{} {} {}", p.x, p.y, p.z); }

// Returns the numbers of the free slots among the first `count` ones.
std::vector<int> free_slots(const Player& player, int count) {
    std::vector<int> free;
    for (int slot = 1; slot <= count; ++slot)
        if (player.items().get("main", slot).empty()) free.push_back(slot);
    return free;
}

// Makes what is missing of the land near a position, and returns that land.
Box make_land_near(Engine& engine, const Vec& here) {
    constexpr int NEAR = 40;
    const Box land = Box::around(node_at(here), NEAR);
    engine.terrain.emerge(land);
    return land;
}

// Returns the nearest bed of a type in which players can skip the night, or nullopt when none is near.
std::optional<Pos> nearest_bed(Engine& engine, const Vec& here) {
    const std::vector<Pos> beds =
        engine.map.find_in(make_land_near(engine, here), {"beds:bed_bottom", "beds:fancy_bed_bottom"});
    const auto bed = std::min_element(beds.begin(), beds.end(),
                                      [&](Pos a, Pos b) { return distance(Vec(a), here) < distance(Vec(b), here); });
    return bed == beds.end() ? std::nullopt : std::optional(*bed);
}

// Whether a villager is sure to sell something in the afternoon. Farmers then sell the seeds that they can spare.
bool will_sell(const Villager& villager) {
    constexpr int KEPT = 5;
    const ItemStack* const seeds = inventory_contains(villager, "farming:seed_cotton");
    return villager.occupation_name == "townweave_folk:farmer" && seeds != nullptr && seeds->count > KEPT;
}

// Rates villagers for a first meeting. It matters most that they trade, and then that they take gifts.
int worth(const Villager& villager) { return (will_sell(villager) ? 2 : 0) + (villager.can_receive_gifts ? 1 : 0); }
constexpr int MOST_WORTH = 3;

// Returns the villager whom the player should meet first, or nullptr when nobody is near.
Object* best_to_meet(const Engine& engine, const Player& player) {
    Object* best = nullptr;
    std::pair<int, double> most;
    for (Object* const object : engine.objects.all()) {
        const Villager* const villager = FolkMind::villager(object);
        if (villager == nullptr || !villager->initialized) continue;
        const std::pair here{worth(*villager), -distance(object->position(), player.position())};
        if (best != nullptr && here <= most) continue;
        most = here;
        best = object;
    }
    return best;
}

Object* wait_for_somebody(Game& game, const Player& player) {
    constexpr int SECONDS = 20;
    make_land_near(game.engine(), player.position());  // people come when their village is made
    for (int second = 0;; ++second) {
        Object* const found = best_to_meet(game.engine(), player);
        const bool will_do = found != nullptr && worth(*FolkMind::villager(found)) == MOST_WORTH;
        if (will_do || second == SECONDS) return found;
        game.run(1, 0.1);
    }
}

}  // namespace

Lines greeting(Game& game) {
    Engine& engine = game.engine();
    const bool creative = engine.rules.is_creative("");
    Lines lines{creative ? "Hearthvale, a creative world: everything is at hand."
                         : "Hearthvale, a survival world: gather, trade, eat, be hurt.",
                fmt::format("It is kept in {} ({}, seed {}).", word(game.world()), engine.terrain.generator(),
                            engine.terrain.seed()),
                "help lists all commands, quit saves and ends."};
    const Player* const player = game.find_player();
    if (player == nullptr) return lines;
    Lines things;
    // Commands that are empty are left out.
    const auto suggest = [&](const std::string& sentence, const Lines& commands) {
        things.push_back(sentence);
        for (const std::string& command : commands)
            if (!command.empty()) things.push_back("    " + command);
    };

    // People type these suggestions at any hour, in any order and after they have gathered things. So each of them sets
    // the clock, and chooses what the player has in hand.
    Object* const met = wait_for_somebody(game, *player);
    if (met != nullptr) {
        const Villager& villager = *FolkMind::villager(met);
        const std::string &name = villager.npc_name, id = id_text(*met);
        const std::string at = "at " + id, click = "click " + id;
        // Villagers who take gifts first ask whether the item in a player's hand is one.
        const bool takes_gifts = villager.can_receive_gifts;
        const std::string no_gift = takes_gifts ? "press " + word(Talk::NEGATIVE_ANSWER_LABEL) : "";

        // New items go into the first free slot, so the last one stays free for longest.
        const std::vector<int> free_hotbar = free_slots(*player, Player::HOTBAR);
        const bool has_free_hand = !free_hotbar.empty();
        const auto home = villager.places_map.find(place_type::HOME_PLOTMARKER);
        suggest("See the village. Meet " + name + ", and see who lives there:",
                {"time 0.35", "wait 60", has_free_hand ? fmt::format("wield {}", free_hotbar.back()) : "", at, click,
                 has_free_hand ? "" : no_gift,
                 home == villager.places_map.end() ? "" : "place " + typed(home->second.pos)});

        // Villagers take no gift within six minutes after the first talk or the last gift.
        const std::string& gift = villager.gift_data.favorite_items.fav1;
        if (takes_gifts && has_free_hand)
            suggest("Six minutes later, give " + name + " something welcome:",
                    {"time 0.35", "wait 360", "give " + gift, "wield " + gift, at, click,
                     "press " + word(Talk::POSITIVE_GIFT_ANSWER_PREFIX + engine.content.item(gift).title())});

        // If the clock is set from morning to afternoon, farmers first do all the work of the hours between. A whole
        // stack always reaches into the first free slot, even if the player has some iron already. So the first slot
        // holds something, and the villager asks about a gift.
        const bool has_room_for_payment_and_goods = free_slots(*player, Player::MAIN_SLOTS).size() >= 2;
        if (will_sell(villager) && has_room_for_payment_and_goods)
            suggest("In the afternoon, buy something from " + name + ":",
                    {"time 0.35", "wait 400", "give default:iron_lump 99", takes_gifts ? "wield 1" : "", at, click,
                     no_gift, "press Buy", "press price1"});
    }
    // The bed is near the villager. Otherwise, his land could leave the memory while the player sleeps, and he would
    // come back with another number. The night ends two seconds after the player has lain down, which must not happen
    // after the next command has set the clock.
    const Vec here = met != nullptr ? met->position() : player->position();
    if (const auto bed = nearest_bed(engine, here))
        suggest("Sleep until morning:", {"time 0.85", "wait 5", "place " + typed(*bed), "wait 3"});
    if (creative) suggest("Play for survival: gather, trade, eat, be hurt.", {"setting creative_mode false"});

    if (!things.empty()) lines.emplace_back("Try this, line by line:");
    lines.insert(lines.end(), things.begin(), things.end());
    return lines;
}

}  // namespace hearthvale
