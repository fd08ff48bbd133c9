#include "program/console/greeting.h"

#include "engine/objects/player.h"
#include "engine/terrain/terrain.h"
#include "engine/world/map.h"
#include "mods/player_api/player_api.h"
#include "mods/townweave/townweave.h"
#include "program/console/words.h"

namespace hearthvale {
namespace {

constexpr const char* CHAIR = "homewares:chair_wood";

// As it is typed.
std::string typed(Pos p) { return fmt::format("{} {} {}", p.x, p.y, p.z); }

// The nearest place beside another where one can stand, or put something down.
Pos free_place(const Map& map, Pos beside) {
    constexpr int REACH = 5;
    Pos nearest = beside;
    double least = 2 * REACH;
    Box::around(beside, REACH).for_each([&](Pos p) {
        const ItemDef& ground = map.def(p.below());
        if (map.get(p).id != AIR || map.get(p.above()).id != AIR || !ground.walkable || ground.on_rightclick) return;
        if (const double d = distance(Vec(p), Vec(beside)); d >= 1 && d < least) {
            least = d;
            nearest = p;
        }
    });
    return nearest;
}

// The slot into which the next chair goes.
int slot_for_chair(const Inventory& items) {
    Inventory after = items;
    after.add("main", {CHAIR, 1});
    int slot = 1;
    while (after.get("main", slot).count == items.get("main", slot).count && slot < Player::HOTBAR) ++slot;
    return slot;
}

// In the nearest village that has a bed in which nobody lies.
struct House {
    std::string village;
    Pos bed;
};
std::optional<House> house_near(Game& game, Pos here) {
    constexpr int VILLAGE = 40;
    std::vector<const VillageSummary*> villages = game.packages().townweave().villages.by_number();
    std::erase_if(villages, [](const VillageSummary* v) { return v->is_single_house; });
    const auto far = [&](const VillageSummary* v) { return std::hypot(v->vx - here.x, v->vz - here.z); };
    std::sort(villages.begin(), villages.end(), [&](auto* a, auto* b) { return far(a) < far(b); });
    for (const VillageSummary* village : villages) {
        const Pos middle{village->vx, village->vh, village->vz};
        const Box around = Box::around(middle, VILLAGE);
        game.engine().terrain.emerge(around);
        std::vector<Pos> beds = game.engine().map.find_in(around, {"beds:bed_bottom", "beds:fancy_bed_bottom"});
        std::erase_if(beds, [&](Pos bed) { return bool(game.packages().player_api().seats.user(bed)); });
        const auto from_middle = [&](Pos bed) { return distance(Vec(bed), Vec(middle)); };
        const auto bed =
            std::min_element(beds.begin(), beds.end(), [&](Pos a, Pos b) { return from_middle(a) < from_middle(b); });
        if (bed != beds.end()) return House{village->name, *bed};
    }
    return {};
}

}  // namespace

Lines things_to_try(Game& game, const Player& player) {
    constexpr int AROUND = 60;
    const Map& map = game.engine().map;
    const Pos here = node_at(player.position());
    const auto house = house_near(game, here);
    const Pos inside = house ? free_place(map, house->bed) : here;

    Lines lines{fmt::format("See who is about: `objects {} {}`{}", typed(here), AROUND,
                            house ? "; `click #townweave_folk:npc` speaks to the nearest villager" : "")};
    if (house)
        lines.push_back(fmt::format("See the village {} from inside a house: `at {} {} {}`", house->village, inside.x,
                                    inside.y - 0.5, inside.z));
    lines.push_back(fmt::format("Take a chair from the catalogue: `give {}`; `names *table*` finds tables", CHAIR));
    lines.push_back(fmt::format(
        "Build with it: `wield {}` takes it in hand, `place {}` puts it there; `find {} 2 air` finds more room",
        slot_for_chair(player.items()), typed(free_place(map, inside)), typed(inside)));
    if (house)
        lines.push_back(fmt::format(
            "Sleep there until morning: `time 0.9` brings the night, `place {}` goes to bed; soon it is day",
            typed(house->bed)));
    if (player.privileges.contains("peaceful_player"))
        lines.emplace_back("No monster hunts you, until you ask for it with `privs -peaceful_player`.");
    return lines;
}

}  // namespace hearthvale
