#include "program/console/greeting.h"

#include "engine/base/clock.h"
#include "engine/play/rules.h"
#include "engine/terrain/terrain.h"
#include "engine/world/map.h"
#include "mods/folkmind/folkmind.h"
#include "mods/folkmind/hands/inventory.h"
#include "mods/player_api/player_api.h"
#include "mods/townweave/townweave.h"
#include "program/console/words.h"

namespace hearthvale {
namespace {

// Returns a position as it is typed.
std::string typed(Pos p) { return fmt::format("{} {} {}", p.x, p.y, p.z); }

// Returns the slot that the next item of this type goes into, or nullopt when that isn't in the hotbar.
std::optional<int> slot_for(const std::string& item, const Inventory& items) {
    Inventory after = items;
    after.add("main", {item, 1});
    for (int slot = 1; slot <= Player::HOTBAR; ++slot)
        if (after.get("main", slot).count > items.get("main", slot).count) return slot;
    return {};
}

// Returns the last free slot among the first `count` ones. It stays free for longest, since new items go into the first
// free slot.
std::optional<int> free_slot(const Inventory& items, int count) {
    while (count > 0 && !items.get("main", count).empty()) --count;
    return count > 0 ? std::optional(count) : std::nullopt;
}

// Returns a free bed in one of the nearest villages, of a type in which players can skip the night. Generates the land
// of the villages that it searches.
std::optional<Pos> free_bed(Game& game, Pos here) {
    constexpr int VILLAGE = 40;
    constexpr std::size_t MOST_VILLAGES = 3;
    std::vector<const VillageSummary*> villages = game.packages().townweave().villages.by_number();
    std::erase_if(villages, [](const VillageSummary* v) { return v->is_single_house; });
    const auto far = [&](const VillageSummary* v) { return std::hypot(v->vx - here.x, v->vz - here.z); };
    std::sort(villages.begin(), villages.end(), [&](auto* a, auto* b) { return far(a) < far(b); });
    if (villages.size() > MOST_VILLAGES) villages.resize(MOST_VILLAGES);
    for (const VillageSummary* village : villages) {
        const Pos middle{village->vx, village->vh, village->vz};
        const Box around = Box::around(middle, VILLAGE);
        game.engine().terrain.emerge(around);
        std::vector<Pos> beds = game.engine().map.find_in(around, {"beds:bed_bottom", "beds:fancy_bed_bottom"});
        std::erase_if(beds, [&](Pos bed) { return bool(game.packages().player_api().seats.user(bed)); });
        const auto from_middle = [&](Pos bed) { return distance(Vec(bed), Vec(middle)); };
        const auto bed =
            std::min_element(beds.begin(), beds.end(), [&](Pos a, Pos b) { return from_middle(a) < from_middle(b); });
        if (bed != beds.end()) return *bed;
    }
    return {};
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
const Creature* best_to_meet(const Engine& engine, const Player& player) {
    const Creature* best = nullptr;
    std::pair<int, double> most;
    for (Object* const object : engine.objects.all()) {
        const Creature* const creature = Mobs::creature(object);
        const Villager* const villager = creature != nullptr ? FolkMind::villager(*creature) : nullptr;
        if (villager == nullptr || !villager->initialized) continue;
        const std::pair here{worth(*villager), -distance(creature->position(), player.position())};
        if (best != nullptr && here <= most) continue;
        most = here;
        best = creature;
    }
    return best;
}

const Creature* wait_for_somebody(Game& game, const Player& player) {
    constexpr int SECONDS = 20;
    for (int second = 0;; ++second) {
        const Creature* const found = best_to_meet(game.engine(), player);
        const bool will_do = found != nullptr && worth(*FolkMind::villager(*found)) == MOST_WORTH;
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
    const auto suggest = [&](const std::string& sentence, const Lines& commands) {
        things.push_back(sentence);
        for (const std::string& command : commands) things.push_back("    " + command);
    };

    const auto bed = free_bed(game, node_at(player->position()));
    if (const Creature* const creature = wait_for_somebody(game, *player)) {
        const Villager& villager = *FolkMind::villager(*creature);
        const std::string &name = villager.npc_name, id = id_text(*creature);
        const std::string at = "at " + id, click = "click " + id;

        // Villagers who take gifts ask whether the item in a player's hand is one. So his hand has to be empty when he
        // wants to talk, or he has to say no.
        const auto talk = [&](const Inventory& items) {
            Lines commands{at, click};
            if (const auto slot = free_slot(items, Player::HOTBAR))
                commands.insert(commands.begin(), fmt::format("wield {}", *slot));
            else if (villager.can_receive_gifts)
                commands.push_back("press " + word(Talk::NEGATIVE_ANSWER_LABEL));
            return commands;
        };

        Lines visit = player->wielded().empty() ? Lines{at, click} : talk(player->items());
        // Sleeping villagers don't answer, and gifts and trade take the rest of the day, so the visit is in the
        // morning.
        const double time = engine.clock.time_of_day();
        if (villager.npc_state.movement.is_laying || time < 0.25 || time > 0.35)
            visit.insert(visit.begin(), {"time 0.35", "wait 60"});
        if (const auto home = villager.places_map.find(place_type::HOME_PLOTMARKER); home != villager.places_map.end())
            visit.push_back("place " + typed(home->second.pos));
        suggest("See the village. Meet " + name + ", and see who lives there:", visit);

        // Villagers take no gift within six minutes after the first talk.
        const std::string& gift = villager.gift_data.favorite_items.fav1;
        const auto slot = slot_for(gift, player->items());
        const bool takes_gift = villager.can_receive_gifts && slot;
        if (takes_gift)
            suggest("Six minutes later, give " + name + " something welcome:",
                    {"wait 360", "give " + gift, fmt::format("wield {}", *slot), at, click,
                     "press " + word(Talk::POSITIVE_GIFT_ANSWER_PREFIX + engine.content.item(gift).title())});

        const ItemStack payment{"default:iron_lump", 20};
        Inventory with_payment = player->items();
        with_payment.add("main", payment);
        const bool has_room_for_goods = free_slot(with_payment, with_payment.size("main")).has_value();
        if (will_sell(villager) && has_room_for_goods) {
            Lines trade = talk(with_payment);
            trade.insert(trade.end(), {"press Buy", "press price1"});
            // Farmers stay at home from four to six, so that a player who types slowly still meets them there.
            trade.insert(trade.begin(), {"give " + payment.to_text(), "time 0.67", "wait 30"});
            // If the clock is set from morning to afternoon, farmers first do all the work of the hours between.
            if (!takes_gift) trade.insert(trade.begin(), "wait 360");
            suggest("In the afternoon, buy something from " + name + ":", trade);
        }
    }
    if (bed) suggest("Sleep until morning:", {"time 0.9", "place " + typed(*bed)});
    if (creative) suggest("Play for survival: gather, trade, eat, be hurt.", {"setting creative_mode false"});

    if (!things.empty()) lines.emplace_back("Try this, line by line:");
    lines.insert(lines.end(), things.begin(), things.end());
    return lines;
}

}  // namespace hearthvale
