// How the landscape changes by itself: lava cools, cacti and papyrus grow, grass and moss spread.
#include "engine/play/building.h"
#include "engine/world/block_actions.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"

namespace hearthvale {
namespace {

constexpr int LEAST_LIGHT = 13;  // in which plants grow
constexpr int TALLEST = 4;       // the height to which cacti and papyrus grow

// Each pair is a node and its mossy form. The periodic action below takes its node names from the
// first column and its results from the second, so a new pair needs no other change.
constexpr std::pair<const char*, const char*> MOSS[] = {
    {"default:cobble", "default:mossycobble"},
    {"stairs:slab_cobble", "stairs:slab_mossycobble"},
    {"stairs:stair_cobble", "stairs:stair_mossycobble"},
    {"stairs:stair_inner_cobble", "stairs:stair_inner_mossycobble"},
    {"stairs:stair_outer_cobble", "stairs:stair_outer_mossycobble"},
    {"walls:cobble", "walls:mossycobble"},
};

// A source turns to obsidian; whatever else is passed, in practice flowing lava, turns to stone.
// The choice rests on `node` as handed in, not on a fresh look at the map.
void cool_lava(Engine& engine, Pos pos, Node node) {
    const bool source = engine.content.name(node.id) == "default:lava_source";
    engine.map.set(pos, engine.content.id(source ? "default:obsidian" : "default:stone"));
    engine.feed.play({"default_cool_lava", 0.25}, {.at = pos, .distance = 16});
}

// A place whose light the map can't tell counts as dark, so nothing grows there.
bool is_lit(const Map& map, Pos pos) { return map.light(pos).value_or(0) >= LEAST_LIGHT; }

// Adds a node to the column that begins at `foot`.
bool grow_column(Map& map, Pos foot, NodeId plant) {
    // Counts the plants from the foot upwards and stops at TALLEST. With two nodes standing,
    // `height` is 2 and `top` is the free place right above them.
    int height = 0;
    while (height < TALLEST && map.get(foot.above(height)).id == plant) ++height;
    const Pos top = foot.above(height);
    // A full column, anything but air on top, or too little light there ends the growth. The
    // caller gets true only if a node was added.
    if (height == TALLEST || map.get(top).id != AIR || !is_lit(map, top)) return false;
    map.set(top, plant);
    return true;
}

// Turns bare dirt into a covered one. A spreading soil next to it wins over what lies on top, so
// snow or grass plants decide only where there is no such neighbour. If neither applies, the dirt
// stays bare.
void spread_grass(Engine& engine, Pos dirt, const NodeSet& spreading) {
    Map& map = engine.map;
    // The light is taken above the dirt, where the cover would grow.
    if (!is_lit(map, dirt.above())) return;
    const auto become = [&](const char* name) { map.set(dirt, engine.content.id(name)); };
    const ItemDef& above = map.def(dirt.above());
    if (const auto near = map.find_near(dirt, 1, spreading))
        map.set(dirt, map.get(*near).id);
    else if (above.name == "default:snow")
        become("default:dirt_with_snow");
    else if (above.group("grass") != 0)
        become("default:dirt_with_grass");
    else if (above.group("dry_grass") != 0)
        become("default:dirt_with_dry_grass");
}

void cover_grass(Engine& engine, Pos pos, Node grass) {
    const NodeId above = engine.map.get(pos.above()).id;
    const NodeTraits& traits = engine.content.traits(above);
    // A liquid smothers the cover even if light passes through it.
    const bool lets_light_in = traits.light_passes && traits.liquid == LiquidType::none;
    // Nothing is known about a place that is not loaded or a node that is not registered, so the
    // cover is left alone there.
    if (above == IGNORE || !traits.registered || lets_light_in) return;
    // The dry dirt has to be named, because every other soil handled here goes back to ordinary
    // dirt, including dirt with savanna grass.
    const bool dry = engine.content.name(grass.id) == "default:dry_dirt_with_dry_grass";
    engine.map.set(pos, engine.content.id(dry ? "default:dry_dirt" : "default:dirt"));
}

}  // namespace

// The three rules are stored in `default_` and the periodic actions call them through it each
// time. A rule that is replaced later therefore takes effect without registering its action again.
void register_natural_actions(Default& default_) {
    Engine& engine = default_.engine;
    Map& map = engine.map;
    // Used twice, to choose the papyrus that is tried and to check the soil under it, so both
    // always agree.
    const NodeSet papyrus_ground{"default:dirt",
                                 "default:dirt_with_grass",
                                 "default:dirt_with_dry_grass",
                                 "default:dirt_with_rainforest_litter",
                                 "default:dry_dirt",
                                 "default:dry_dirt_with_dry_grass"};

    default_.cool_lava = {[&engine](Pos pos, Node node) { cool_lava(engine, pos, node); }};
    default_.grow_cactus = {[&map](Pos pos, Node node) {
        // Values from 4 upwards are facings that lie on the side or hang upside down; such a
        // cactus does not grow.
        const bool upright = node.param2 < 4;
        // Demanding sand directly below lets only the lowest cactus of a column pass, which makes
        // `pos` the foot that `grow_column` counts from.
        return upright && map.def(pos.below()).group("sand") != 0 && grow_column(map, pos, node.id);
    }};
    default_.grow_papyrus = {
        [&map, &content = engine.content, papyrus_ground, water = NodeSet{"group:water"}](Pos pos, Node node) {
            const Pos dirt = pos.below();
            // The water is sought within 3 nodes of the soil, not of the plant.
            return papyrus_ground.table(content)[map.get(dirt).id] && map.find_near(dirt, 3, water) &&
                   grow_column(map, pos, node.id);
        }};

    // If the setting is off, only the action is missing; `default_.cool_lava` is set all the same
    // and can still be called.
    if (engine.settings.at_start("enable_lavacooling", true, "Lava turns to stone beside water and ice."))
        engine.actions.add(PeriodicAction{
            .label = "Lava cooling",
            .nodenames = {"default:lava_source", "default:lava_flowing"},
            .neighbors = {"group:cools_lava", "group:water"},
            .interval = 2,
            .chance = 2,
            .catch_up = false,
            .action = [&default_](Pos pos, Node node, int) { default_.cool_lava(pos, node); },
        });
    engine.actions.add(PeriodicAction{
        .label = "Grow cactus",
        .nodenames = {"default:cactus"},
        .neighbors = {"group:sand"},
        .interval = 12,
        .chance = 83,
        .action = [&default_](Pos pos, Node node, int) { default_.grow_cactus(pos, node); },
    });
    // The neighbour may be on any side of the plant. `grow_papyrus` then insists that the soil is
    // right beneath it.
    engine.actions.add(PeriodicAction{
        .label = "Grow papyrus",
        .nodenames = {"default:papyrus"},
        .neighbors = papyrus_ground,
        .interval = 14,
        .chance = 71,
        .action = [&default_](Pos pos, Node node, int) { default_.grow_papyrus(pos, node); },
    });
    // The neighbours sort out dirt that is buried on all sides before `spread_grass` has to look
    // at light or search around it.
    engine.actions.add(PeriodicAction{
        .label = "Grass spread",
        .nodenames = {"default:dirt"},
        .neighbors = {"air", "group:grass", "group:dry_grass", "default:snow"},
        .interval = 6,
        .chance = 50,
        .catch_up = false,
        .action = [&engine, spreading = NodeSet{"group:spreading_dirt_type"}](
                      Pos pos, Node, int) { spread_grass(engine, pos, spreading); },
    });
    // The savanna dirt is named separately because it is not in the group `spreading_dirt_type`.
    engine.actions.add(PeriodicAction{
        .label = "Grass covered",
        .nodenames = {"group:spreading_dirt_type", "default:dry_dirt_with_dry_grass"},
        .interval = 8,
        .chance = 50,
        .catch_up = false,
        .action = [&engine](Pos pos, Node node, int) { cover_grass(engine, pos, node); },
    });

    // Holds the names of the nodes still without moss.
    std::vector<std::string> mossy;
    for (const auto& [bare, _] : MOSS) mossy.emplace_back(bare);
    engine.actions.add(PeriodicAction{
        .label = "Moss growth",
        .nodenames = mossy,
        .neighbors = {"group:water"},
        .interval = 16,
        .chance = 200,
        .catch_up = false,
        .action =
            [&engine](Pos pos, Node node, int) {
                // Keeping `param2` leaves stairs and slabs facing as before. `node` is the one
                // found at the start, so setting the map does not affect the later comparisons.
                for (const auto& [bare, overgrown] : MOSS)
                    if (engine.content.name(node.id) == bare)
                        engine.map.set(pos, Node(engine.content.id(overgrown), node.param2));
            },
    });
}

}  // namespace hearthvale
