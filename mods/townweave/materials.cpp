/*
 * Turns a village type and a stream of random numbers into a list of node replacements.
 * get_replacement_list starts from fixed entries, lets the type's function append its own, then
 * appends those that don't depend on the type. The replacements_ functions fit that middle step
 * and draw in two ways: replace_materials picks from the name lists here, while draw_wood and
 * draw_roof pick from groups held by Replacements. Repeating a name in a list raises its weight.
 * The draws of a village follow each other in one Random, so adding, dropping or swapping one
 * changes what the same seed gives afterwards.
 */
#include "mods/townweave/materials.h"

namespace hearthvale {
namespace {

using Names = Materials::Names;

// Bare names without package or shape, since callers put "default:", "stairs:stair_" or the like
// in front.
const Names WOODS{"wood", "junglewood", "pine_wood", "acacia_wood", "aspen_wood"};
const Names STONES{"cobble",
                   "desert_cobble",
                   "mossycobble",
                   "stone",
                   "stone_block",
                   "stonebrick",
                   "sandstone",
                   "sandstone_block",
                   "sandstonebrick",
                   "desert_stone",
                   "desert_stone_block",
                   "desert_stonebrick",
                   "desert_sandstone",
                   "desert_sandstone_block",
                   "desert_sandstone_brick",
                   "silver_sandstone",
                   "silver_sandstone_block",
                   "silver_sandstone_brick"};

// Full names, to be used with the empty prefix. "default:wood" and "default:sandstone" stand
// twice, so each fills 2 of the 42 entries. Drawing "default:wood" leaves the plan's wood as it
// is.
const Names QUESSANT{"default:wood",
                     "default:junglewood",
                     "default:pine_wood",
                     "default:acacia_wood",
                     "default:aspen_wood",
                     "default:clay",
                     "default:brick",
                     "default:sandstone",
                     "default:stonebrick",
                     "default:desert_stonebrick",
                     "default:sandstonebrick",
                     "default:sandstone",
                     "default:stone",
                     "default:desert_stone",
                     "default:coalblock",
                     "default:steelblock",
                     "default:goldblock",
                     "default:bronzeblock",
                     "default:copperblock",
                     "wool:white",
                     "oldstone:adobe",
                     "oldstone:basalt",
                     "oldstone:basalt_cobble",
                     "oldstone:chalk",
                     "oldstone:gneiss",
                     "oldstone:gneiss_cobble",
                     "oldstone:marble",
                     "oldstone:marble_tile",
                     "oldstone:mud",
                     "oldstone:ors",
                     "oldstone:ors_cobble",
                     "oldstone:schist",
                     "oldstone:serpentine",
                     "oldstone:shale",
                     "oldstone:silt",
                     "oldstone:slate",
                     "default:wood",
                     "default:silver_sandstone",
                     "default:silver_sandstone_block",
                     "default:silver_sandstone_brick",
                     "default:desert_sandstone_block",
                     "default:desert_sandstone_brick"};

// For the walls and floors of medieval houses. Loam and clay are listed several times, so that they are drawn most
// often.
const Names MEDIEVAL{"cottages:loam",
                     "cottages:loam",
                     "cottages:loam",
                     "cottages:loam",
                     "cottages:loam",
                     "default:clay",
                     "default:clay",
                     "default:clay",
                     "default:clay",
                     "default:clay",
                     "default:wood",
                     "default:junglewood",
                     "default:pine_wood",
                     "default:acacia_wood",
                     "default:aspen_wood",
                     "default:sandstone",
                     "default:desert_stone",
                     "default:brick",
                     "default:cobble",
                     "default:stonebrick",
                     "default:desert_stonebrick",
                     "default:sandstonebrick",
                     "default:stone",
                     "oldstone:adobe",
                     "oldstone:basalt",
                     "oldstone:basalt_cobble",
                     "oldstone:chalk",
                     "oldstone:gneiss",
                     "oldstone:gneiss_cobble",
                     "oldstone:marble",
                     "oldstone:marble_tile",
                     "oldstone:mud",
                     "oldstone:ors",
                     "oldstone:ors_cobble",
                     "oldstone:reinforced_chalk",
                     "oldstone:reinforced_wood",
                     "oldstone:reinforced_wood_left",
                     "oldstone:reinforced_wood_right",
                     "oldstone:schist",
                     "oldstone:serpentine",
                     "oldstone:shale",
                     "oldstone:silt",
                     "oldstone:slate",
                     "oldstone:slate_cobble",
                     "oldstone:slate_tile",
                     "oldstone:stone_brick",
                     "default:silver_sandstone",
                     "default:silver_sandstone_block",
                     "default:silver_sandstone_brick",
                     "default:desert_sandstone_block",
                     "default:desert_sandstone_brick"};

// Full names as well. "cottages:glass_pane", the node they replace, is not among them, so a draw
// from this list always adds a replacement.
const Names PANES{"xpanes:pane",          "default:glass",           "default:obsidian_glass",
                  "default:fence_wood",   "oldstone:medieval_glass", "oldstone:iron_bars",
                  "oldstone:iron_grille", "oldstone:wood_bars",      "oldstone:wood_frame",
                  "oldstone:wood_grille"};

// The order matters: the sloped shape comes first and the flat one second, matching the stair and
// slab pairs that callers pass as nodes. replacements_logcabin also uses these two by index.
const Names ROOF_SHAPES{"cottages:roof_connector_", "cottages:roof_flat_"};
const std::string SLAB = "stairs:slab_";

// Repeats whole lists, so the number weighs each name and not the list as a unit: WOODS taken 5
// times gives 25 entries, while {"brick"} taken 5 times gives 5.
Names joined(std::initializer_list<std::pair<Names, int>> parts) {
    Names all;
    for (const auto& [names, times] : parts)
        for (int i = 0; i < times; ++i) all.insert(all.end(), names.begin(), names.end());
    return all;
}

// A name without a colon comes back whole, because npos + 1 wraps round to 0.
std::string without_package(const std::string& name) { return name.substr(name.find(':') + 1); }

}  // namespace

// With 5 woods and 18 stones, the wood list has 5 * 5 + 18 = 43 entries and the brick list 5 + 18
// + 5 + 2 + 2 = 32. They are copied from this file's constants, which are set up at program start,
// so a Materials object must not be built before then. The four references are kept, so their
// objects must outlive this one. The constructor also writes into the caller's Replacements.
Materials::Materials(Registry& content, Replacements& replacements, const VillageConfig& config,
                     const VillageTypes& types)
    : stonebrick_stair_replacements(STONES),
      wood_stair_replacements(joined({{WOODS, 5}, {STONES, 1}})),
      brick_stair_replacements(joined({{WOODS, 1}, {STONES, 1}, {{"brick"}, 5}, {{"clay"}, 2}, {{"loam"}, 2}})),
      content_(content),
      replacements_(replacements),
      config_(config),
      types_(types) {
    // Fields in villages get a soil that needs no water nearby.
    for (const char* soil : {"farming:soil", "farming:soil_wet"})
        replacements.global_replacement_table[soil] = "townweave:soil";
    // Dry and wet soil share one target, while desert fields keep a soil of their own.
    for (const char* soil : {"farming:desert_sand_soil", "farming:desert_sand_soil_wet"})
        replacements.global_replacement_table[soil] = "townweave:desert_sand_soil";
}

// The upper door halves become "doors:hidden" and only the lower ones become a door, so the
// entries of a pair belong together. Halves numbered 1 lead to door a, those numbered 2 to door b.
ReplacementList Materials::get_replacement_list(const std::string& village_type, Random& random) const {
    ReplacementList list{{"default:dirt", "default:dirt_with_grass"},
                         {"doors:door_wood_t_1", "doors:hidden"},
                         {"doors:door_wood_b_1", "doors:door_wood_a"},
                         {"doors:door_wood_t_2", "doors:hidden"},
                         {"doors:door_wood_b_2", "doors:door_wood_b"}};
    // Both an unknown type and a type without a function skip this step, and then no random number
    // is used here.
    const VillageType* type = types_.find(village_type);
    if (type != nullptr && type->replacement_function) type->replacement_function(random, list);
    replacements_.apply_global_replacements(list);
    if (!config_.USE_DEFAULT_3D_TORCHES) list.emplace_back("default:torch", "townweave:torch");
    // Source and flowing lava are replaced together, so that a plan containing both doesn't end up
    // with a mix.
    if (!config_.use_normal_unsafe_lava) {
        list.emplace_back("default:lava_source", "townweave:lava_source_tamed");
        list.emplace_back("default:lava_flowing", "townweave:lava_flowing_tamed");
    }
    list.emplace_back("default:water_source", "default:river_water_source");
    return list;
}

// There must be at least one prefix, and no fewer prefixes than nodes, because the loop at the end
// reads prefixes by the index of the node.
std::optional<std::string> Materials::replace_materials(ReplacementList& list, Random& random, const Names& nodes,
                                                        const Names& prefixes, const Names& candidates,
                                                        const std::string& old_material) const {
    // For example, with the three prefixes of draw_stone, a stone registered as stair, slab and
    // block enters the pool three times, and one registered only as a block enters once.
    Names pool;
    for (const std::string& candidate : candidates)
        for (const std::string& prefix : prefixes)
            if (content_.is_node(content_.resolve(prefix + candidate))) pool.push_back(candidate);
    // Returning here avoids a pick from an empty pool. It also uses no random number, so the set
    // of registered nodes influences the later draws of a village.
    if (pool.empty()) return {};
    const std::string drawn = random.pick(pool);
    // Callers may write the old material bare, as "stone", or with the first prefix, as
    // "default:stone". Both count as unchanged, and the caller gets back its own spelling, which
    // it can compare with what it passed.
    if (drawn == old_material || old_material == prefixes[0] + drawn) return old_material;
    for (std::size_t i = 0; i < nodes.size(); ++i) list.emplace_back(nodes[i], prefixes[i] + drawn);
    return drawn;
}

std::string Materials::get_group_replacement(const MaterialGroup& group, Random& random) const {
    return group.found.empty() ? group.usual : random.pick(group.found);
}

// The entries come from replace_material of Replacements, which works on a whole group, and not
// from replace_materials of this class. draw_roof does the same with the roof group.
void Materials::draw_wood(Random& random, ReplacementList& list) const {
    const std::string wood = get_group_replacement(replacements_.wood, random);
    replacements_.replace_material(list, replacements_.wood, {}, wood);
}

void Materials::draw_roof(Random& random, ReplacementList& list) const {
    const std::string roof = get_group_replacement(replacements_.roof, random);
    replacements_.replace_material(list, replacements_.roof, {}, roof);
}

std::optional<std::string> Materials::draw_stone(Random& random, ReplacementList& list, const std::string& stone,
                                                 const Names& candidates) const {
    // Same order as the nodes in the call below. If "cobble" is drawn for "stonebrick", then
    // stairs:stair_stonebrick becomes stairs:stair_cobble, stairs:slab_stonebrick becomes
    // stairs:slab_cobble and default:stonebrick becomes default:cobble, so stairs and walls match.
    const Names shapes{"stairs:stair_", SLAB, "default:"};
    return replace_materials(list, random, {shapes[0] + stone, shapes[1] + stone, shapes[2] + stone}, shapes,
                             candidates, stone);
}

void Materials::replacements_orvel(Random& random, ReplacementList& list) const {
    draw_stone(random, list, "stonebrick", stonebrick_stair_replacements);
    // The chance is drawn before the registry is asked, so the wood drawn next doesn't depend on
    // whether obsidian glass exists.
    if (random.one_in(3) && content_.is_node("default:obsidian_glass"))
        list.emplace_back("default:glass", "default:obsidian_glass");
    draw_wood(random, list);
}

void Materials::replacements_quessant(Random& random, ReplacementList& list) const {
    replace_materials(list, random, {"default:wood"}, {""}, QUESSANT, "default:wood");
    draw_wood(random, list);
    draw_stone(random, list, "stonebrick", stonebrick_stair_replacements);
    // Wooden stairs get a draw of their own and may differ from the planks. If all names have
    // stairs, 25 of 43 entries are woods.
    replace_materials(list, random, {"stairs:stair_wood"}, {"stairs:stair_"}, wood_stair_replacements, "wood");
    draw_stone(random, list, "brick", brick_stair_replacements);
}

void Materials::replacements_medieval(Random& random, ReplacementList& list) const {
    list.emplace_back("default:glass", "air");
    // In half of the villages the panes stay as planned.
    if (random.between(1, 2) == 2)
        replace_materials(list, random, {"cottages:glass_pane"}, {""}, PANES, "cottages:glass_pane");

    // Medieval plans have floors of sandstone. Slabs of sandstone change along with the floor.
    const auto floor = replace_materials(list, random, {"default:sandstone"}, {""}, MEDIEVAL, "default:sandstone");
    // The floor is empty when no candidate is registered, and equals the old name when sandstone
    // was drawn. The slabs stay in both cases.
    if (floor && *floor != "default:sandstone") {
        // "default:stonebrick" leads to "stairs:slab_stonebrick". Loam and clay floors get wooden
        // slabs instead. Where the slab isn't registered, or the floor is one of the three in
        // keeps_slabs, sandstone slabs remain.
        std::string slab = without_package(*floor);
        if (*floor == "cottages:loam" || *floor == "default:clay") slab = "wood";
        const bool keeps_slabs = slab == "sandstonebrick" || slab == "desert_stone" || slab == "desert_stonebrick";
        if (!keeps_slabs && content_.find(SLAB + slab) != nullptr)
            list.emplace_back("stairs:slab_sandstone", SLAB + slab);
    }

    Names walls = MEDIEVAL;
    walls.push_back("default:glass");
    draw_wood(random, list);
    // Clay and loam are drawn separately, so the two kinds of wall in a plan can end up different.
    replace_materials(list, random, {"default:clay"}, {""}, walls, "default:clay");
    replace_materials(list, random, {"cottages:loam"}, {""}, walls, "cottages:loam");

    auto cobble =
        replace_materials(list, random, {"default:cobble"}, {"default:"}, stonebrick_stair_replacements, "cobble");
    // An empty optional differs from both strings, so this block also runs when no stone was
    // registered, and the slabs then become sandstone. The same fallback serves a stone without a
    // slab, whose full blocks are still used. Mossy cobble keeps the plain cobble slabs.
    if (cobble != "cobble" && cobble != "mossycobble") {
        if (!cobble || content_.find(SLAB + *cobble) == nullptr) cobble = "sandstone";
        list.emplace_back("stairs:slab_cobble", SLAB + *cobble);
    }
    draw_roof(random, list);
}

void Materials::replacements_charachoal(Random& random, ReplacementList& list) const { draw_wood(random, list); }

void Materials::replacements_lumberjack(Random& random, ReplacementList& list) const {
    draw_wood(random, list);
    draw_roof(random, list);
}

void Materials::replacements_claytrader(Random& random, ReplacementList& list) const {
    // 15 entries in all: straw has 5 of them, and red, brown and black 1 each.
    const Names roofs =
        joined({{{"straw"}, 5}, {{"reet"}, 3}, {{"slate"}, 2}, {{"wood"}, 2}, {{"red", "brown", "black"}, 1}});
    draw_stone(random, list, "brick", brick_stair_replacements);
    // Only the full block changes here, unlike in draw_stone, because the stairs and slabs of
    // stone form the roof in the next step.
    replace_materials(list, random, {"default:stone"}, {"default:"}, stonebrick_stair_replacements, "stone");
    // No drawn name equals the empty old material, so any draw adds both entries.
    replace_materials(list, random, {"stairs:stair_stone", "stairs:slab_stone"}, ROOF_SHAPES, roofs, "");
    // Plans use this node for the layers in which clay traders dig.
    replace_materials(list, random, {"default:stone_with_coal"}, {"default:"}, {"sand", "sandstone", "clay"}, "");
    draw_wood(random, list);
}

void Materials::replacements_logcabin(Random& random, ReplacementList& list) const {
    draw_wood(random, list);
    draw_roof(random, list);
    // One draw serves the cobble, junglewood and cottage roof nodes, so that all these parts
    // match. "wood" holds 3 of the 9 entries. If nothing is registered, the loop is skipped.
    const auto roof =
        replace_materials(list, random, {"stairs:stair_cobble", "stairs:slab_cobble"}, ROOF_SHAPES,
                          {"straw", "wood", "wood", "wood", "reet", "slate", "red", "brown", "black"}, "");
    if (roof)
        for (const auto& [stair, slab] : {std::pair{"stairs:stair_junglewood", "stairs:slab_junglewood"},
                                          {"cottages:roof_connector_wood", "cottages:roof_flat_wood"}}) {
            list.emplace_back(stair, ROOF_SHAPES[0] + *roof);
            list.emplace_back(slab, ROOF_SHAPES[1] + *roof);
        }
    // A second draw from the woods, so the floor can differ from the wood drawn above. The group
    // holds full names, which is why the result is compared and listed without a prefix.
    const std::string floor = get_group_replacement(replacements_.wood, random);
    if (floor != "default:junglewood") list.emplace_back("default:junglewood", floor);
}

void Materials::replacements_tent(Random& random, ReplacementList& list) const {
    list.emplace_back("default:gravel", "default:sand");
    draw_wood(random, list);
}

void Materials::replacements_tower(Random& random, ReplacementList& list) const {
    draw_wood(random, list);
    draw_stone(random, list, "cobble", stonebrick_stair_replacements);
}

// Unlike in replacements_lumberjack, the roof is drawn before the wood, so the same seed gives the
// two types different pairs.
void Materials::replacements_chateau(Random& random, ReplacementList& list) const {
    draw_roof(random, list);
    draw_wood(random, list);
    draw_stone(random, list, "cobble", stonebrick_stair_replacements);
}

}  // namespace hearthvale
