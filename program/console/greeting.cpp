#include "program/console/greeting.h"

#include "engine/objects/player.h"
#include "engine/terrain/terrain.h"
#include "engine/world/map.h"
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

const Village* nearest_village(const VillageStore& villages, Pos here) {
    const Village* nearest = nullptr;
    const auto far = [&](const Village& v) { return std::hypot(v.vx - here.x, v.vz - here.z); };
    for (const Village* village : villages.by_number())
        if (!village->is_single_house && (!nearest || far(*village) < far(*nearest))) nearest = village;
    return nearest;
}

}  // namespace

Lines things_to_try(Game& game, const Player& player) {
    constexpr int AROUND = 10, VILLAGE = 40;
    Engine& engine = game.engine();
    const Pos here = node_at(player.position());
    Lines lines{
        "Five things to try. Type what stands in `quotes`:",
        fmt::format("- Look around: `count {} {}`", typed(here - Pos{AROUND, 1, AROUND}),
                    typed(here + Pos{AROUND, AROUND, AROUND})),
        fmt::format("- Take a chair from the catalogue: `give {}`; `names *table*` finds tables", CHAIR),
        fmt::format("- Build with it: `wield {}` takes it in hand, `place {}` puts it beside you",
                    slot_for_chair(player.items()), typed(free_place(engine.map, here).below())),
    };
    if (const Village* village = nearest_village(game.packages().townweave().villages, here)) {
        const Pos middle{village->vx, village->vh, village->vz};
        engine.terrain.emerge(Box::around(middle, VILLAGE));
        if (const auto bed = engine.map.find_near(middle, VILLAGE, {"beds:bed_bottom", "beds:fancy_bed_bottom"})) {
            const Pos beside = free_place(engine.map, *bed);
            lines.push_back(fmt::format("- See the village {} from inside a house: `at {} {} {}`", village->name,
                                        beside.x, beside.y - 0.5, beside.z));
            lines.push_back(fmt::format(
                "- Sleep there until morning: `time 0.9` brings the night, `place {}` goes to bed", typed(*bed)));
        }
    }
    if (player.privileges.contains("peaceful_player"))
        lines.emplace_back("No monster hunts you, until you ask for it with `privs -peaceful_player`.");
    return lines;
}

}  // namespace hearthvale
