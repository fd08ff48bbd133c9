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

// Villagers ask whether the item in a player's hand is a gift, so his hand has to be empty when he wants to talk. This
// command empties it by choosing the last free slot of the hotbar, since new items go into the first one.
std::string empty_hand(const Player& player) {
    int slot = Player::HOTBAR;
    while (slot > 1 && !player.items().get("main", slot).empty()) --slot;
    return fmt::format("wield {}", slot);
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

constexpr const char* FARMER = "townweave_folk:farmer";
constexpr const char* EGG = "townweave_folk:npc_spawn_egg";  // lets a villager come

bool is_farmer(const Villager& villager) { return villager.occupation_name == FARMER; }

// Whether a villager is sure to sell something in the afternoon. Farmers then sell the seeds that they can spare.
bool will_sell(const Villager& villager) {
    constexpr int KEPT = 5;
    const ItemStack* const seeds = inventory_contains(villager, "farming:seed_cotton");
    return is_farmer(villager) && seeds != nullptr && seeds->count > KEPT;
}

// Rates villagers for a first meeting. It matters most that they trade, and then that they take gifts.
int worth(const Villager& villager) { return (will_sell(villager) ? 2 : 0) + (villager.can_receive_gifts ? 1 : 0); }
constexpr int MOST_WORTH = 3;

std::vector<const Creature*> people(const Engine& engine) {
    std::vector<const Creature*> people;
    for (Object* const object : engine.objects.all()) {
        const Creature* const creature = Mobs::creature(object);
        const Villager* const villager = creature != nullptr ? FolkMind::villager(*creature) : nullptr;
        if (villager != nullptr && villager->initialized) people.push_back(creature);
    }
    return people;
}

bool has_farmer(const Engine& engine) {
    const std::vector<const Creature*> near = people(engine);
    return std::any_of(near.begin(), near.end(),
                       [](auto* creature) { return is_farmer(*FolkMind::villager(*creature)); });
}

// Returns the villager whom the player should meet first, or nullptr when nobody is near.
const Creature* best_to_meet(const Engine& engine, const Player& player) {
    const auto rating = [&](const Creature* creature) {
        return std::pair(worth(*FolkMind::villager(*creature)), -distance(creature->position(), player.position()));
    };
    const std::vector<const Creature*> near = people(engine);
    const auto best =
        std::max_element(near.begin(), near.end(), [&](auto* a, auto* b) { return rating(a) < rating(b); });
    return best == near.end() ? nullptr : *best;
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

// A sentence, and the commands as they are typed.
struct Suggestion {
    std::string sentence;
    Lines commands;
};

constexpr const char* GIVE_MONEY = "give default:iron_lump 20";

// Suggests to meet a villager, to give him something that he likes, and to trade with him.
std::vector<Suggestion> visits(const Engine& engine, const Player& player, const Creature& host) {
    const Villager& villager = *FolkMind::villager(host);
    const std::string &name = villager.npc_name, id = id_text(host);
    const std::string at = "at " + id, click = "click " + id;

    Lines morning{at, click};
    if (!player.wielded().empty()) morning.insert(morning.begin(), empty_hand(player));
    // Sleeping villagers don't answer, and the next visit is in the afternoon.
    if (villager.npc_state.movement.is_laying || engine.clock.time_of_day() > 0.35)
        morning.insert(morning.begin(), {at, "time 0.35", "wait 60"});
    const auto home = villager.places_map.find(place_type::HOME_PLOTMARKER);
    if (home != villager.places_map.end() && engine.map.name(home->second.pos) == "townweave:plotmarker")
        morning.push_back("place " + typed(home->second.pos));
    std::vector<Suggestion> all{{"See the village. Meet " + name + ", and see who lives there:", morning}};

    // Villagers take no gift within six minutes after a talk. Farmers are at home from four to six, and trade there.
    // The player gets his money before, so that he has enough time to type the rest.
    Lines afternoon{"wait 360", "time 0.67", "wait 45", at};
    if (will_sell(villager)) afternoon.insert(afternoon.begin(), GIVE_MONEY);
    const std::string& gift = villager.gift_data.favorite_items.fav1;
    if (const auto slot = slot_for(gift, player.items()); villager.can_receive_gifts && slot) {
        Lines giving{"give " + gift, fmt::format("wield {}", *slot)};
        giving.insert(giving.end(), afternoon.begin(), afternoon.end());
        giving.push_back(click);
        giving.push_back("press " + word(Talk::POSITIVE_GIFT_ANSWER_PREFIX + engine.content.item(gift).description));
        all.push_back({"In the afternoon, bring " + name + " something welcome:", giving});
    } else {
        all.push_back({"See " + name + " again in the afternoon:", afternoon});
    }
    if (will_sell(villager))
        all.push_back({"Buy something from " + name + ", with an empty hand:",
                       {empty_hand(player), click, "press Buy", "press price1"}});
    return all;
}

// Suggests to let a farmer come to where the player stands now. Nobody else is so near, and the farmer trades from four
// o'clock on.
Suggestion farmer_to_come(const Player& player, int free_slot) {
    return {"Let a farmer come, and buy something from him:",
            {"at " + measured_text(player.position()), std::string("give ") + EGG, fmt::format("wield {}", free_slot),
             GIVE_MONEY, "time 0.65", "place " + typed(node_at(player.position()).below()),
             std::string("press Spawn occupation_name=") + FARMER, empty_hand(player), "wait 25",
             "click #townweave_folk:npc", "press Buy", "press price1"}};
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

    std::vector<Suggestion> suggestions;
    const auto bed = free_bed(game, node_at(player->position()));
    if (const Creature* const host = wait_for_somebody(game, *player)) suggestions = visits(engine, *player, *host);
    if (const auto slot = slot_for(EGG, player->items()); slot && !has_farmer(engine))
        suggestions.push_back(farmer_to_come(*player, *slot));
    if (bed) suggestions.push_back({"Sleep until morning:", {"time 0.9", "place " + typed(*bed)}});
    if (creative)
        suggestions.push_back({"Play for survival: gather, trade, eat, be hurt.", {"setting creative_mode false"}});

    if (!suggestions.empty()) lines.emplace_back("Try this, line by line:");
    for (const auto& [sentence, commands] : suggestions) {
        lines.push_back(sentence);
        for (const std::string& command : commands) lines.push_back("    " + command);
    }
    return lines;
}

}  // namespace hearthvale
