/*
 * Building an Oldstone object registers the whole package with the engine and hooks its rocks and
 * clay into terrain generation. The constructor runs the registration steps in sequence, and later
 * ones read what earlier ones put into the registry: the actions look up ids of plain nodes, and
 * the walls copy their definitions. After construction the work happens in callbacks, which the
 * engine runs when it loads blocks, ages bricks or has generated a chunk.
 */
#include "engine/engine.h"
#include "engine/terrain/terrain.h"
#include "engine/world/block_actions.h"
#include "mods/default/default.h"
#include "mods/oldstone/oldstone.h"

namespace hearthvale {
namespace {

constexpr const char* CRAFTITEMS[][2] = {
    {"chalk_powder", "Chalk Powder"},
    {"mud_lump", "Mud Lump"},
    {"silt_lump", "Silt Lump"},
    {"iron_stick", "Iron Stick"},
};

// The nodes that most of the sheets below replace.
const std::vector<std::string> ROCK_AND_SOIL{"default:stone", "default:dirt", "default:gravel",
                                             "default:stone_with_coal"};
struct SheetRow {
    const char* ore;
    std::vector<std::string> wherein;
    int height_min, height_max;
    double threshold, offset, scale, spread;
    int seed;
    int y_min, y_max;
};
// The rows copy ROCK_AND_SOIL while the program starts. Variables of one file are initialized in
// the order of their definitions, so that vector must stay above this table.
const SheetRow SHEETS[] = {
    {"oldstone:chalk", {"default:stone"}, 20, 30, 0.45, 0.35, 0.2, 30, 0, -20, 50},
    {"oldstone:tuff", ROCK_AND_SOIL, 15, 20, 0.5, 0.35, 0.19, 45, 12, -200, 200},
    {"oldstone:rhyolitic_tuff", ROCK_AND_SOIL, 15, 20, 0.53, 0.35, 0.2, 100, 13, -2000, 200},
    {"oldstone:ors", ROCK_AND_SOIL, 6, 8, 0.49, 0.28, 0.3, 10, 4, -200, 500},
};

void register_ores(Terrain& terrain) {
    terrain.add(OreDef{.ore_type = OreType::scatter,
                       .ore = "oldstone:desert_stone_with_iron",
                       .wherein = {"default:desert_stone"},
                       .clust_scarcity = 12 * 12 * 12,
                       .clust_num_ores = 3,
                       .clust_size = 2,
                       .y_min = -1,
                       .y_max = 200});
    // The single spread of a row serves for x, y and z alike.
    for (const SheetRow& row : SHEETS)
        terrain.add(OreDef{.ore_type = OreType::sheet,
                           .ore = row.ore,
                           .wherein = row.wherein,
                           .y_min = row.y_min,
                           .y_max = row.y_max,
                           .noise_threshold = row.threshold,
                           .noise_params = NoiseParams{.offset = row.offset,
                                                       .scale = row.scale,
                                                       .spread = {row.spread, row.spread, row.spread},
                                                       .seed = row.seed,
                                                       .octaves = 1,
                                                       .persist = 0.6},
                           .column_height_min = row.height_min,
                           .column_height_max = row.height_max});
}

void register_actions(Engine& engine) {
    Map& map = engine.map;
    const NodeId bricks = engine.content.id("oldstone:chalked_bricks_with_plaster");
    // Both plastered nodes are of type facedir, so handing on param2 keeps the plastered front on
    // the side where it was.
    engine.actions.add(LoadAction{
        .name = "oldstone:convert_cobble_with_plaster",
        .nodenames = {"oldstone:cobble_with_plaster"},
        .only_stored_before = true,
        .action = [&map, bricks](Pos pos, Node node) { map.swap(pos, Node(bricks, node.param2)); },
    });
    const NodeId old = engine.content.id("oldstone:old_tuff_bricks");
    engine.actions.add(PeriodicAction{
        .label = "Tuff bricks age beside water",
        .nodenames = {"oldstone:tuff_bricks"},
        .neighbors = {"group:water"},
        .interval = 16,
        .chance = 200,
        .catch_up = false,
        .action = [&map, old](Pos pos, Node, int) { map.set(pos, old); },
    });
}

}  // namespace

// Strata looks up ids of default nodes here, so those must be registered already. It looks up the
// rocks and clays of this package only when it generates, which is why it can be built before
// register_nodes runs.
Oldstone::Oldstone(Engine& engine, const Default& default_, Stairs& stairs)
    : formbg(std::string(Default::gui_bg) + Default::gui_bg_img + Default::gui_slots),
      strata(engine.map, engine.content, engine.log),
      engine_(engine),
      stairs_(stairs) {
    // The older names may point to walls and stairs that register_walls adds only afterwards.
    register_nodes();
    register_actions(engine);
    register_glass();
    register_ores(engine.terrain);
    // The callback keeps `this`, so the object must stay at its address for as long as land is
    // generated.
    engine.terrain.on_generated.add([this](const NewChunk& chunk) { strata.generate_strati(chunk); });
    register_furniture(default_);
    register_older_names();
    register_walls(default_);

    // Rows in nodes.cpp already name the powder and the lumps as drops, before these items exist.
    for (const auto& [name, description] : CRAFTITEMS) {
        ItemDef def;
        def.description = description;
        def.inventory_image = std::string("oldstone_") + name + ".png";
        engine.content.register_craftitem(std::string("oldstone:") + name, def);
    }
}

}  // namespace hearthvale
