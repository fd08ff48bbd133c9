// Reinforced blocks, and the furniture of stone houses.
#include <fmt/format.h>

#include "engine/base/errors.h"
#include "engine/content/registry.h"
#include "engine/engine.h"
#include "mods/default/default.h"
#include "mods/default/store.h"
#include "mods/oldstone/oldstone.h"

namespace hearthvale {
namespace {

// The line break puts the hint on a line of its own below the name.
constexpr const char* TURN_HINT = "\nHint: use the screwdriver to rotate.";

// `name` serves twice, for the node and for its texture, so the two have to be changed together.
struct GratingRow {
    const char* name;
    const char* description;
    const char* groups;
    DrawType drawtype = DrawType::glasslike;
};
constexpr GratingRow GRATINGS[] = {
    {"iron_bars", "Iron Bars", "cracky 3, not_cuttable 1"},
    {"iron_grille", "Iron Grille", "cracky 3, not_cuttable 1"},
    {"wood_bars", "Wooden Bars", "snappy 1, choppy 2, not_cuttable 1"},
    {"wood_grille", "Wooden Grille", "snappy 1, choppy 2, not_cuttable 1"},
    {"wood_frame", "Wooden Frame", "snappy 1, choppy 2, oddly_breakable_by_hand 3, not_cuttable 1",
     DrawType::glasslike_framed},
};

// Returns a form with two rows of slots for each list, and with the player's own slots.
std::string store_form(const Default& default_, const std::vector<Store::List>& lists) {
    // Each list takes two rows and a gap of 0.1. With one list the player's slots start at 2.1 and
    // the form is 4.2 high; with two these are 4.2 and 6.3.
    double y = 0;
    // The quick moves are collected apart from the slots, so that they can follow all of them and
    // end with the player's own inventory.
    std::string slots, moves;
    for (const Store::List& list : lists) {
        slots += fmt::format("list[node;{};0,{:g};8,2;]", list.name, y);
        moves += fmt::format("quick_move[node;{}]", list.name);
        y += 2.1;
    }
    return fmt::format("size[8,{:g}]", y + 2.1) + slots + default_.player_slots(y, 1) + moves +
           "quick_move[player;main]";
}

}  // namespace

// Makes four nodes from one material: the reinforced block, a slope, an arrow and bars. The
// material is a copy, so the caller's definition stays as it is. Each node starts from that copy
// and differs only in name, overlays and, for slope and arrow, in being turnable.
void Oldstone::register_reinforce(const std::string& name, ItemDef material) {
    // `turned` fills missing faces with the first tile, so there has to be one.
    if (material.tiles.empty()) throw LoadError("ERROR: " + shown(material.tiles) + " requires at least 1 entry");
    // Set before the lambdas copy the material, so that all four nodes get it.
    material.groups["not_cuttable"] = 1;
    // "Chalked Bricks" gives "oldstone:reinforced_chalked_bricks". Placed blocks are stored under
    // such names, so a changed material name needs an alias.
    const std::string id = replace_all(lower(name), " ", "_"), reinforced = "oldstone:reinforced_" + id;
    Registry& content = engine_.content;

    const auto covered = [&](const std::string& description, const char* overlay) {
        ItemDef def = material;
        def.description = description;
        // The overlay is appended to the texture's name, and "^" lays it over the material, as in
        // "default_wood.png^oldstone_reinforce.png". The number of tiles stays the same.
        for (Tile& tile : def.tiles) tile.name += overlay;
        return def;
    };
    // Returns the material with the given overlay on each of the six faces.
    const auto turned = [&](const std::string& description, const std::array<const char*, 6>& overlays) {
        ItemDef def = material;
        def.description = description + TURN_HINT;
        // Without this the node has no direction, and the hint about the screwdriver would promise
        // nothing.
        def.paramtype2 = ParamType2::facedir;
        // Each face needs a tile of its own to carry its own overlay. A material with one tile
        // gets six equal ones; with two, the faces from the third on get the first tile.
        def.tiles.resize(overlays.size(), material.tiles.front());
        // An empty overlay leaves the face as plain material.
        for (std::size_t face = 0; face < overlays.size(); ++face) def.tiles[face].name += overlays[face];
        return def;
    };

    content.register_node(reinforced, covered("Reinforced " + name, "^oldstone_reinforce.png"));
    constexpr const char *RIGHT = "^oldstone_reinforce_right.png", *LEFT = "^oldstone_reinforce_left.png";
    content.register_node(reinforced + "_slope",
                          turned("Reinforced " + name + " Slope", {RIGHT, RIGHT, RIGHT, RIGHT, LEFT, LEFT}));
    // Both older names lead to the one slope, which can be turned, so blocks stored under them
    // still load.
    for (const char* older : {"_right", "_left"}) content.register_alias(reinforced + older, reinforced + "_slope");
    // Top and bottom stay plain, and the four sides share one arrow image at different angles. The
    // brackets limit the turn to the arrow; without them the material below it would be turned
    // too.
    content.register_node(reinforced + "_arrow",
                          turned("Reinforced " + name + " Arrow ",
                                 {"", "", "^(oldstone_reinforce_arrow.png^[transformR90)",
                                  "^(oldstone_reinforce_arrow.png^[transformR270)",
                                  "^(oldstone_reinforce_arrow.png^[transformR180)", "^oldstone_reinforce_arrow.png"}));
    content.register_node(reinforced + "_bars", covered(name + " Bars", "^oldstone_reinforce_bars.png"));
}

// Registers the reinforced materials, the chain, the box and shelves, the gratings and the lamp.
// Apart from the materials, which go through `register_reinforce`, each is built as a definition
// and registered once it is complete.
void Oldstone::register_furniture(const Default& default_) {
    Registry& content = engine_.content;

    struct Material {
        const char* name;
        const char* texture;
        const char* groups;
        SoundBuilder sounds;
    };
    for (const Material& row : std::initializer_list<Material>{
             {"Chalk", "oldstone_chalk.png", "cracky 3", node_sound_stone_defaults},
             {"Wood", "default_wood.png", "snappy 2, choppy 3, flammable 3", node_sound_wood_defaults},
             {"Chalked Bricks", "oldstone_chalked_bricks.png", "cracky 2, stone 1", node_sound_stone_defaults}}) {
        ItemDef material;
        material.tiles = {row.texture};
        material.groups = parse_groups(row.groups);
        // The empty argument asks for the standard sounds of the material without changes.
        material.sounds = row.sounds({});
        register_reinforce(row.name, material);
    }

    ItemDef chain;
    chain.description = "Chain";
    chain.drawtype = DrawType::signlike;
    chain.tiles = {"oldstone_chain.png"};
    chain.inventory_image = chain.wield_image = "oldstone_chain.png";
    chain.paramtype = ParamType::light;
    chain.paramtype2 = ParamType2::wallmounted;
    chain.legacy_wallmounted = true;
    chain.climbable = true;
    // A player has to be able to move into the chain to climb it, so it must not be solid.
    chain.walkable = chain.is_ground_content = false;
    chain.selection_box = NodeBox{.type = BoxType::wallmounted};
    chain.groups = parse_groups("snappy 1, cracky 2, oddly_breakable_by_hand 2, not_cuttable 1");
    content.register_node("oldstone:chain", chain);

    // Registers a node that holds things. `description` is also the text shown when a player
    // points at the node, and `word` completes the log messages, as in "moves stuff to shelves".
    const auto store = [&](const char* name, const char* description, std::vector<Tile> tiles, ParamType2 turns,
                           const std::vector<Store::List>& lists, const std::string& word) {
        ItemDef def;
        def.description = description;
        def.tiles = std::move(tiles);
        def.paramtype2 = turns;
        def.is_ground_content = false;
        def.groups = parse_groups("snappy 3, not_cuttable 1");
        def.sounds = node_sound_wood_defaults();
        // The storage is added to the definition, so this has to come before the registration.
        default_.store_things(def, {.lists = lists,
                                    .infotext = description,
                                    .form = store_form(default_, lists) + formbg,
                                    .log = {.move = "moves stuff in " + word,
                                            .put = "moves stuff to " + word,
                                            .take = "takes stuff from " + word}});
        content.register_node(name, def);
    };
    const Tile top("oldstone_box_top.png"), side("oldstone_box.png"), shelves("oldstone_shelves.png");
    // Three tiles are enough: top, bottom, and one for all four sides. Its 16 slots fill the two
    // rows of eight that `store_form` gives each list.
    store("oldstone:box", "Box", {top, top, side}, ParamType2::none, {{"main", 16}}, "box");
    // Only the sixth face shows the front, so the shelves need a direction, unlike the box.
    store("oldstone:wood_shelves", "Wooden Shelves",
          {shelves, shelves, shelves, shelves, shelves, "oldstone_shelves_front.png"}, ParamType2::facedir,
          {{"up", 16}, {"down", 16}}, "shelves");

    for (const GratingRow& row : GRATINGS) {
        ItemDef def;
        def.description = row.description;
        def.drawtype = row.drawtype;
        // "iron_bars" gives the texture "oldstone_iron_bars.png" and, below, the node
        // "oldstone:iron_bars".
        const std::string texture = std::string("oldstone_") + row.name + ".png";
        def.tiles = {texture};
        def.inventory_image = def.wield_image = texture;
        def.paramtype = ParamType::light;
        def.sunlight_propagates = true;
        def.is_ground_content = false;
        def.groups = parse_groups(row.groups);
        def.sounds = node_sound_stone_defaults();
        content.register_node(std::string("oldstone:") + row.name, def);
    }

    ItemDef lamp;
    lamp.description = "Lamp";
    lamp.tiles = {"oldstone_lamp.png"};
    lamp.paramtype = ParamType::light;
    lamp.sunlight_propagates = true;
    // One step below the brightest light that a node may give.
    lamp.light_source = Default::LIGHT_MAX - 1;
    lamp.is_ground_content = false;
    lamp.groups = parse_groups("snappy 2, cracky 3, oddly_breakable_by_hand 3, flammable 1, not_cuttable 1");
    lamp.sounds = node_sound_glass_defaults();
    content.register_node("oldstone:lamp", lamp);
}

}  // namespace hearthvale
