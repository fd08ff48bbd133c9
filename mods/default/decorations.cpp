// Plants and other decorations of new land. Their order matters, because earlier ones change the ground of later ones.
#include "engine/terrain/terrain.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"

namespace hearthvale {
namespace {

using Names = std::vector<std::string>;

// Uses the same spread on all three axes and leaves the flags empty. A row that needs flags, such
// as the marram grass, fills in NoiseParams itself.
NoiseParams noise(double offset, double scale, double spread, int seed, int octaves, double persist) {
    return {offset, scale, {spread, spread, spread}, seed, octaves, persist, ""};
}

// The five grass lengths of `register_mgv6_decorations` share this noise unchanged, so they are
// equally dense everywhere. In `register_decorations` the density of a length depends on its own
// offset and scale instead.
const NoiseParams OLD_GRASS = noise(0, 0.007, 100, 329, 3, 0.6);

// Most trees share one noise: one kind stands where it is high, another where it is low.
NoiseParams wood(double offset, double scale) { return noise(offset, scale, 250, 2, 3, 0.66); }

// Fallen trunks are centred on x only, while the trees and bushes use CENTRE, which covers both
// axes.
constexpr const char* CENTRE_X = "place_center_x";
constexpr const char* CENTRE = "place_center_x, place_center_z";
// `add` sets this for rows with `replaces_ground`, whose place is already filled by the ground
// node.
constexpr const char* FORCED = "force_placement";

// `common` reads the fields that this type shares with Simple by name, so a field renamed in one
// of them must be renamed in the other too.
struct Plan {
    const char* name;
    Names place_on;
    int sidelen;
    std::variant<NoiseParams, double> density;  // noise, or a fixed share of the places
    Names biomes;
    int y_min, y_max;
    const char* file;
    const char* flags = "";
    const char* rotation = "";
    // Becomes `place_offset_y`. The logs and the blueberry bush use 1, and the emergent jungle
    // tree uses -4, which puts its plan four nodes lower.
    int offset = 0;
    bool among_eight = false;  // only where the eight places around have the same ground
};

const Names GRASS{"default:dirt_with_grass"};
const Names LITTER{"default:dirt_with_rainforest_litter"};
const Names DRY_GRASS{"default:dry_dirt_with_dry_grass"};
// Shared by both pines and the pine log. For the log, the list is also what the eight places
// around must consist of, so a ground added here widens both conditions.
const Names PINE_GROUND{"default:dirt_with_snow", "default:dirt_with_coniferous_litter"};
const Names PINE_LAND{"taiga", "coniferous_forest"};

// clang-format off
const Plan APPLES[] = {
    {"default:apple_tree", GRASS, 16, wood(0.024, 0.015), {"deciduous_forest"}, 1, TOP, "apple_tree", CENTRE, "random"},
    {"default:apple_log", GRASS, 16, wood(0.0012, 0.0007), {"deciduous_forest"}, 1, TOP, "apple_log", CENTRE_X, "random", 1, true},
};
// Kept apart from TREE_PLANS because `register_decorations` adds it only when chunks are large
// enough.
const Plan EMERGENT[] = {
    {"default:emergent_jungle_tree", LITTER, 80, noise(0.0, 0.0025, 250, 2685, 3, 0.7), {"rainforest"}, 1, 32, "emergent_jungle_tree", CENTRE, "random", -4},
};
// A density is the offset plus the scale times the noise. At a noise of 0.5, the pine gets 0.010 +
// 0.024 = 0.034 and the small pine 0.010 - 0.024 = -0.014, so only the tall one stands there. At
// -0.5 it is the other way round. The two rows must keep the same noise and opposite scales for
// this to hold.
const Plan TREE_PLANS[] = {
    {"default:jungle_tree", LITTER, 80, 0.1, {"rainforest"}, 1, TOP, "jungle_tree", CENTRE, "random"},
    // Jungle trees stand where the swamp has no papyrus.
    {"default:jungle_tree(swamp)", {"default:dirt"}, 16, noise(0.0, -0.1, 200, 354, 1, 0.5), {"rainforest_swamp"}, -1, 0, "jungle_tree", CENTRE, "random"},
    {"default:jungle_log", LITTER, 80, 0.005, {"rainforest"}, 1, TOP, "jungle_log", CENTRE_X, "random", 1, true},
    {"default:pine_tree", PINE_GROUND, 16, wood(0.010, 0.048), PINE_LAND, 4, TOP, "pine_tree", CENTRE},
    {"default:small_pine_tree", PINE_GROUND, 16, wood(0.010, -0.048), PINE_LAND, 4, TOP, "small_pine_tree", CENTRE},
    {"default:pine_log", PINE_GROUND, 80, 0.0018, PINE_LAND, 4, TOP, "pine_log", CENTRE_X, "random", 1, true},
    {"default:acacia_tree", DRY_GRASS, 16, wood(0, 0.002), {"savanna"}, 1, TOP, "acacia_tree", CENTRE, "random"},
    {"default:acacia_log", DRY_GRASS, 16, wood(0, 0.001), {"savanna"}, 1, TOP, "acacia_log", CENTRE_X, "random", 1, true},
    {"default:aspen_tree", GRASS, 16, wood(0.0, -0.015), {"deciduous_forest"}, 1, TOP, "aspen_tree", CENTRE},
    {"default:aspen_log", GRASS, 16, wood(0.0, -0.0008), {"deciduous_forest"}, 1, TOP, "aspen_log", CENTRE_X, "random", 1, true},
    {"default:large_cactus", {"default:desert_sand"}, 16, noise(-0.0003, 0.0009, 200, 230, 3, 0.6), {"desert"}, 4, TOP, "large_cactus", CENTRE, "random"},
};
// Both kinds of papyrus use seed 354 and spread 200, like the jungle trees of the swamp, but with
// a positive scale where those have a negative one. Changing the seed in only one of these tables
// would let reeds and trees mix. With y from 0 to 0, papyrus is limited to a single height.
const Plan BUSH_PLANS[] = {
    {"default:papyrus_on_dirt", {"default:dirt"}, 16, noise(-0.3, 0.7, 200, 354, 3, 0.7), {"rainforest_swamp"}, 0, 0, "papyrus_on_dirt"},
    {"default:papyrus_on_dry_dirt", {"default:dry_dirt"}, 16, noise(-0.3, 0.7, 200, 354, 3, 0.7), {"savanna_shore"}, 0, 0, "papyrus_on_dry_dirt"},
    {"default:bush", GRASS, 16, noise(-0.004, 0.01, 100, 137, 3, 0.7), {"grassland", "deciduous_forest"}, 1, TOP, "bush", CENTRE},
    {"default:blueberry_bush", {"default:dirt_with_grass", "default:dirt_with_snow"}, 16, noise(-0.004, 0.01, 100, 697, 3, 0.7), {"grassland", "snowy_grassland"}, 1, TOP, "blueberry_bush", CENTRE, "", 1},
    {"default:acacia_bush", DRY_GRASS, 16, noise(-0.004, 0.01, 100, 90155, 3, 0.7), {"savanna"}, 1, TOP, "acacia_bush", CENTRE},
    {"default:pine_bush", {"default:dirt_with_snow"}, 16, noise(-0.004, 0.01, 100, 137, 3, 0.7), {"taiga", "snowy_grassland"}, 4, TOP, "pine_bush", CENTRE},
};
// clang-format on

// A decoration of single nodes or of columns.
struct Simple {
    // May be empty, as in the rows for bare dirt, moss and snow.
    const char* name;
    Names place_on;
    int sidelen;
    std::variant<NoiseParams, double> density;
    Names biomes;
    int y_min, y_max;
    Names decoration;
    // The cactus passes 2 and 5 for a column of varying height. Rows of single nodes keep 1 and 0.
    int height = 1, height_max = 0;
    // A range as well: the kelp passes 48 and 96, which is 48 / 16 = 3 to 96 / 16 = 6 nodes high.
    // The dry shrub passes just 4 and leaves the maximum at 0.
    int param2 = 0, param2_max = 0;
    // The decoration takes the place of the ground node itself instead of standing on top of it.
    // `add` turns this into an offset of -1 and forced placement.
    bool replaces_ground = false;
};

// clang-format off
const Simple BARE_DIRT[] = {
    // Bare dirt, where the dry grass is shortest.
    {"", DRY_GRASS, 4, noise(-1.5, -1.5, 200, 329, 4, 1.0), {"savanna"}, 1, TOP, {"default:dry_dirt"}, 1, 0, 0, 0, true},
};
// The noise has the same numbers as that of the large cactus in TREE_PLANS, so both kinds share
// their areas. The density -0.0003 + 0.0009 * n is above 0 only where the noise n exceeds 1/3.
const Simple CACTUS[] = {
    {"default:cactus", {"default:desert_sand"}, 16, noise(-0.0003, 0.0009, 200, 230, 3, 0.6), {"desert"}, 4, TOP, {"default:cactus"}, 2, 5},
};
// The moss row must stay before the snow row: moss replaces some of the stony permafrost, and the
// snow row lists both grounds, so that snow can also lie on the new moss. Corals need a noise
// above 1, since -4 + 4 * n is 0 there, which keeps reefs in small patches.
const Simple GROUND_COVER[] = {
    {"default:junglegrass", LITTER, 80, 0.1, {"rainforest"}, 1, TOP, {"default:junglegrass"}},
    {"default:dry_shrub", {"default:desert_sand", "default:sand", "default:silver_sand"}, 16, noise(0, 0.02, 200, 329, 3, 0.6), {"desert", "sandstone_desert", "cold_desert"}, 2, TOP, {"default:dry_shrub"}, 1, 0, 4},
    {"default:marram_grass", {"default:sand"}, 4, NoiseParams{-0.7, 4.0, {16, 16, 16}, 513337, 1, 0.0, "absvalue, eased"}, {"coniferous_forest_dunes", "grassland_dunes"}, 4, 6, {"default:marram_grass_1", "default:marram_grass_2", "default:marram_grass_3"}},
    {"", {"default:permafrost_with_stones"}, 4, noise(-0.8, 2.0, 100, 53995, 3, 1.0), {"tundra"}, 2, 50, {"default:permafrost_with_moss"}, 1, 0, 0, 0, true},
    {"", {"default:permafrost_with_moss", "default:permafrost_with_stones", "default:stone", "default:gravel"}, 4, noise(0, 1.0, 100, 172555, 3, 1.0), {"tundra", "tundra_beach"}, 1, 50, {"default:snow"}},
    {"default:corals", {"default:sand"}, 4, noise(-4, 4, 50, 7013, 3, 0.7), {"desert_ocean", "savanna_ocean", "rainforest_ocean"}, -8, -2,
     {"default:coral_green", "default:coral_pink", "default:coral_cyan", "default:coral_brown", "default:coral_orange", "default:coral_skeleton"}, 1, 0, 0, 0, true},
    // `param2` is the height of the kelp in sixteenths of a node.
    {"default:kelp", {"default:sand"}, 16, noise(-0.04, 0.1, 200, 87112, 3, 0.7),
     {"taiga_ocean", "snowy_grassland_ocean", "grassland_ocean", "coniferous_forest_ocean", "deciduous_forest_ocean", "sandstone_desert_ocean", "cold_desert_ocean"}, -10, -5,
     {"default:sand_with_kelp"}, 1, 0, 48, 96, true},
};
// The tables for the older generator name no biomes and are limited by ground and height alone,
// here y from 1 to 30. Cacti need a noise above 0.5, where -0.012 + 0.024 * n passes 0.
const Simple OLD_CACTUS[] = {
    {"default:cactus", {"default:desert_sand"}, 16, noise(-0.012, 0.024, 100, 230, 3, 0.6), {}, 1, 30, {"default:cactus"}, 3, 4},
};
const Simple OLD_SHRUB[] = {
    {"default:dry_shrub", {"default:desert_sand", "default:dirt_with_snow"}, 16, noise(0, 0.035, 100, 329, 3, 0.6), {}, 1, 30, {"default:dry_shrub"}, 1, 0, 4},
};
// clang-format on

template <class Row>
DecorationDef common(const Row& row) {
    // Fills in only what Plan and Simple have in common. The two `add` functions set the rest,
    // including what is placed.
    DecorationDef def{.name = row.name,
                      .place_on = row.place_on,
                      .sidelen = row.sidelen,
                      .biomes = row.biomes,
                      .y_min = row.y_min,
                      .y_max = row.y_max};
    // Only one of the two density fields is set: the jungle log's 0.005 becomes `fill_ratio`, and
    // `noise_params` keeps its default.
    if (const auto* params = std::get_if<NoiseParams>(&row.density))
        def.noise_params = *params;
    else
        def.fill_ratio = std::get<double>(row.density);
    return def;
}

// The row type of the table selects this overload or the one for Simple, and N is deduced, so a
// table can grow without a count to update.
template <std::size_t N>
void add(Default& default_, const Plan (&rows)[N]) {
    for (const Plan& row : rows) {
        DecorationDef def = common(row);
        def.deco_type = DecorationType::schematic;
        def.schematic = row.file;
        // Two rows use "jungle_tree". They share one plan, because `Default::schematic` reads each
        // file once.
        def.plan = default_.schematic(row.file);
        def.flags = row.flags;
        def.rotation = row.rotation;
        def.place_offset_y = row.offset;
        // The ground of the row doubles as the condition on its neighbours: an apple log needs
        // grass under it and in all eight places around.
        if (row.among_eight) {
            def.spawn_by = row.place_on;
            def.num_spawn_by = 8;
        }
        // Rows are added in the order of the table, so moving a row also changes what it finds on
        // the ground.
        default_.engine.terrain.add(def);
    }
}

template <std::size_t N>
void add(Default& default_, const Simple (&rows)[N]) {
    for (const Simple& row : rows) {
        DecorationDef def = common(row);
        def.decoration = row.decoration;
        def.height = row.height;
        def.height_max = row.height_max;
        def.param2 = row.param2;
        def.param2_max = row.param2_max;
        // A decoration normally stands one node above its ground. The offset of -1 lowers it into
        // the ground node, and since that node is not empty, placement has to be forced. The two
        // settings belong together.
        if (row.replaces_ground) {
            def.place_offset_y = -1;
            def.flags = FORCED;
        }
        default_.engine.terrain.add(def);
    }
}

// Adds one length of a plant that grows in several lengths.
void add_length(Default& default_, const std::string& family, int length, const Names& place_on,
                const NoiseParams& density, Names biomes, int y_min) {
    const std::string name = "default:" + family + "_" + std::to_string(length);
    // The row only points into `name`, so both must live until `add` returns. The same string is
    // the name of the decoration and of the node to place: family "fern" and length 3 give
    // "default:fern_3".
    const Simple rows[] = {{name.c_str(), place_on, 16, density, std::move(biomes), y_min, TOP, {name}}};
    add(default_, rows);
}
// All lengths use the same seed, so their patches lie around the same centres. Offset and scale
// decide how far each length reaches from there.
void register_grass_decoration(Default& default_, double offset, double scale, int length) {
    add_length(default_, "grass", length, GRASS, noise(offset, scale, 200, 329, 3, 0.6),
               {"grassland", "deciduous_forest"}, 1);
}
// Uses seed 329 and spread 200, as BARE_DIRT does. Bare dirt has the density -1.5 - 1.5 * n and so
// begins below a noise of -1, where the long dry grass is gone too. A new seed would have to go
// into both.
void register_dry_grass_decoration(Default& default_, double offset, double scale, int length) {
    add_length(default_, "dry_grass", length, DRY_GRASS, noise(offset, scale, 200, 329, 3, 0.6), {"savanna"}, 1);
}
// Takes a seed instead of an offset and a scale, so the lengths are spread independently of each
// other, at equal average density.
void register_fern_decoration(Default& default_, int seed, int length) {
    add_length(default_, "fern", length, {"default:dirt_with_coniferous_litter"}, noise(0, 0.2, 100, seed, 3, 0.7),
               {"coniferous_forest"}, 6);
}

}  // namespace

void register_mgv6_decorations(Default& default_) {
    // Written out in full because Simple has no field for neighbours: this papyrus grows only at y
    // = 1 and needs a water source beside it.
    default_.engine.terrain.add(DecorationDef{
        .name = "default:papyrus",
        .place_on = GRASS,
        .sidelen = 16,
        .noise_params = noise(-0.3, 0.7, 100, 354, 3, 0.7),
        .y_min = 1,
        .y_max = 1,
        .spawn_by = {"default:water_source"},
        .num_spawn_by = 1,
        .decoration = {"default:papyrus"},
        .height = 2,
        .height_max = 4,
    });
    add(default_, OLD_CACTUS);
    // `add_length` doesn't fit here, because it sets TOP as the upper limit, while this grass ends
    // at y = 30 and has no biomes.
    for (int length = 1; length <= 5; ++length) {
        const std::string name = "default:grass_" + std::to_string(length);
        const Simple rows[] = {{name.c_str(), GRASS, 16, OLD_GRASS, {}, 1, 30, {name}}};
        add(default_, rows);
    }
    add(default_, OLD_SHRUB);
}

// Bare dirt comes first because it turns some of the dry grass ground into plain dry dirt. The
// acacias, their logs and bushes and the dry grass list only the grassy ground, so they stay off
// the bare spots. Added later, it could take the ground from under plants that already stand.
void register_decorations(Default& default_) {
    add(default_, BARE_DIRT);
    add(default_, APPLES);
    // Emergent jungle trees are too tall for smaller chunks.
    if (default_.engine.settings.at_start("chunksize", static_cast<double>(CHUNK_SIZE / BLOCK_SIZE),
                                          "Below 5, no emergent jungle trees grow in new land.") >= 5)
        add(default_, EMERGENT);
    add(default_, TREE_PLANS);
    add(default_, CACTUS);
    add(default_, BUSH_PLANS);

    // At a noise of 1 all five lengths have the density 0.06, as in -0.03 + 0.09 and 0.03 + 0.03.
    // At 0 the longest is at -0.03 and absent, while the shortest still has 0.03. Tall grass thus
    // fills the middle of a patch and short grass its edge. Keep each pair's sum at 0.06 when
    // changing one.
    register_grass_decoration(default_, -0.03, 0.09, 5);
    register_grass_decoration(default_, -0.015, 0.075, 4);
    register_grass_decoration(default_, 0, 0.06, 3);
    register_grass_decoration(default_, 0.015, 0.045, 2);
    register_grass_decoration(default_, 0.03, 0.03, 1);
    // The sums are 0.06 here too, but the scales of the two shortest are negative, so these get
    // denser as the noise falls. At -1 the shortest has 0.09 + 0.03 = 0.12 and the longest 0.01 -
    // 0.05 = -0.04, which leads over to the bare dirt.
    register_dry_grass_decoration(default_, 0.01, 0.05, 5);
    register_dry_grass_decoration(default_, 0.03, 0.03, 4);
    register_dry_grass_decoration(default_, 0.05, 0.01, 3);
    register_dry_grass_decoration(default_, 0.07, -0.01, 2);
    register_dry_grass_decoration(default_, 0.09, -0.03, 1);
    register_fern_decoration(default_, 14936, 3);
    register_fern_decoration(default_, 801, 2);
    register_fern_decoration(default_, 5, 1);

    add(default_, GROUND_COVER);
}

}  // namespace hearthvale
