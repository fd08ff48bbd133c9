// Stairs, slabs and walls of the stones, and the names that nodes had in older worlds.
#include "engine/base/errors.h"
#include "engine/content/registry.h"
#include "engine/engine.h"
#include "mods/oldstone/oldstone.h"
#include "mods/stairs/stairs.h"
#include "mods/walls/walls.h"

namespace hearthvale {
namespace {

// Names without the prefix. They must be among NODES, because register_walls copies the definition
// of the plain node.
constexpr const char* WALLS[] = {"basalt_rubble", "ors_rubble",      "stone_brick",          "slate_rubble",
                                 "tuff_bricks",   "old_tuff_bricks", "rhyolitic_tuff_bricks"};

// A name that isn't registered makes register_stairs throw, which ends the construction of
// Oldstone.
constexpr const char* STAIRS[] = {
    "basalt",        "basalt_brick",   "basalt_rubble",         "chalked_bricks",  "gneiss",      "gneiss_brick",
    "gneiss_rubble", "marble",         "marble_tile",           "old_tuff_bricks", "ors",         "ors_brick",
    "ors_rubble",    "rhyolitic_tuff", "rhyolitic_tuff_bricks", "schist",          "serpentine",  "shale",
    "slate",         "slate_brick",    "slate_rubble",          "slate_tile",      "stone_brick", "straw_bale",
    "tuff",          "tuff_bricks"};

// Pairs of an older name and the present one. The former cobbles became bricks, but their walls
// became rubble walls, because WALLS has the rubble of these stones and not their bricks. The
// targets in "stairs:" follow the names that register_stairs forms.
constexpr const char* OLDER_NAMES[][2] = {
    {"oldstone:straw", "farming:straw"},
    {"oldstone:ors_cobble", "oldstone:ors_brick"},
    {"stairs:slab_ors_cobble", "stairs:slab_oldstone_ors_brick"},
    {"stairs:stair_ors_cobble", "stairs:stair_oldstone_ors_brick"},
    {"oldstone:ors_cobble_wall", "oldstone:ors_rubble_wall"},
    {"oldstone:slate_tale", "oldstone:slate_tile"},
    {"oldstone:basalt_cobble", "oldstone:basalt_brick"},
    {"stairs:slab_basalt_cobble", "stairs:slab_oldstone_basalt_brick"},
    {"stairs:stair_basalt_cobble", "stairs:stair_oldstone_basalt_brick"},
    {"oldstone:basalt_cobble_wall", "oldstone:basalt_rubble_wall"},
    {"oldstone:slate_cobble", "oldstone:slate_brick"},
    {"stairs:slab_slate_cobble", "stairs:slab_oldstone_slate_brick"},
    {"stairs:stair_slate_cobble", "stairs:stair_oldstone_slate_brick"},
    {"oldstone:slate_cobble_wall", "oldstone:slate_rubble_wall"},
    {"oldstone:gneiss_cobble", "oldstone:gneiss_brick"},
    {"stairs:slab_gneiss_cobble", "stairs:slab_oldstone_gneiss_brick"},
    {"stairs:stair_gneiss_cobble", "stairs:stair_oldstone_gneiss_brick"},
    {"oldstone:gneiss_cobble_wall", "oldstone:gneiss_rubble"},  // there are no gneiss walls any more
};

}  // namespace

void Oldstone::register_older_names() {
    for (const auto& [older, name] : OLDER_NAMES) engine_.content.register_alias(older, name);
}

// Derives a wall from its plain node: oldstone:slate_rubble gives oldstone:slate_rubble_wall,
// called "Slate Rubble Wall". The drop isn't copied, so a wall drops itself. The stairs and slabs
// are registered at the end.
void Oldstone::register_walls(const Default& default_) {
    for (const char* stone : WALLS) {
        const std::string name = std::string("oldstone:") + stone;
        const ItemDef& base = engine_.content.item(name);
        ItemDef def;
        def.description = base.description + " Wall";
        def.tiles = base.tiles;
        def.groups = base.groups;
        // Walls of different stones join through this group, which connects_to names below. A wall
        // also joins blocks of its own stone.
        def.groups["wall"] = 1;
        def.sounds = base.sounds;
        def.drawtype = DrawType::nodebox;
        def.node_box = Walls::shape();
        def.collision_box = Walls::body(default_);
        def.connects_to = {name, "group:wall"};
        def.paramtype = ParamType::light;
        // Set for walls whatever the plain node says; ors_rubble, for one, is ground content.
        def.is_ground_content = false;
        engine_.content.register_node(name + "_wall", def);
    }
    for (const char* stone : STAIRS) register_stairs(std::string("oldstone:") + stone);
}

void Oldstone::register_stairs(const std::string& node_name) {
    const ItemDef* def = engine_.content.find(node_name);
    if (def == nullptr) throw LoadError("Error: " + node_name + " is not registered");
    // For "oldstone:slate_tile" these are "slate_tile" and "oldstone_slate_tile". The prefix of
    // another package is dropped in the same way, so equal names from two packages would collide.
    // Without a colon, find returns npos, npos + 1 wraps to 0, and the whole name is kept.
    const std::string stone = node_name.substr(node_name.find(':') + 1), subname = "oldstone_" + stone;
    stairs_.register_stair_and_slab({subname, node_name, def->groups, def->tiles, def->sounds},
                                    def->description + " Stair", def->description + " Slab");
    // Makes the stairs reachable under this package's prefix too: oldstone:stair_slate_tile stands
    // for stairs:stair_oldstone_slate_tile.
    engine_.content.register_alias("oldstone:stair_" + stone, "stairs:stair_" + subname);
    engine_.content.register_alias("oldstone:slab_" + stone, "stairs:slab_" + subname);
}

}  // namespace hearthvale
