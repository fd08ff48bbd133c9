/*
 * Registers the nodes of dirt roads in one of four styles, which a setting selects at the start,
 * and then stairs and slabs of the same material. The flat and box styles share one table of four
 * shapes on grass. The model styles combine every shape with five grounds: the shape says which
 * parts its model needs and in which order, and the ground supplies the textures for them. Both
 * ways end in `register_feldweg_node`, which adds the properties that all road nodes have in
 * common.
 */
#include "engine/base/settings.h"
#include "engine/engine.h"
#include "mods/cottages/cottages.h"
#include "mods/cottages/modules.h"
#include "mods/cottages/piece.h"
#include "mods/stairs/stairs.h"

namespace hearthvale {
namespace {

enum class RoadMode { flat, nodebox, mesh, mesh_incl_45 };

// The names must stay in the order of the enumerators, because nothing else links a name to its
// mode.
std::string_view enum_name(RoadMode mode) {
    static constexpr std::string_view names[] = {"flat", "nodebox", "mesh", "mesh_incl_45"};
    return pick_name(mode, names);
}

// Every road node has this name plus the suffix of its shape and then that of its ground, as in
// "cottages:feldweg_curve_snow". The straight road on grass has neither suffix.
const std::string ROAD = "cottages:feldweg";
constexpr const char* SURFACE_TEXTURE = "cottages_feldweg_surface.png";
// The caret lays the second texture over the first.
constexpr const char* GRASSY = "default_dirt.png^default_grass_side.png";

// Name and description are empty, so roads on grass carry no suffix for the ground.
const RoadGround GRASS{
    .name = "",
    .description = "",
    .top = "default_grass.png",
    .bottom = "default_dirt.png",
    .side = GRASSY,
    .dented_side = "cottages_feldweg_end.png",
    .edges = "cottages_feldweg_surface.png^cottages_feldweg_edges.png",
};
// Gravel looks the same from all sides, so the dented side needs no texture of its own.
const RoadGround GRAVEL{
    .name = "_gravel",
    .description = " on gravel",
    .top = "default_gravel.png",
    .bottom = "default_gravel.png",
    .side = "default_gravel.png",
    .dented_side = "default_gravel.png",
    .edges = "cottages_feldweg_surface.png^default_gravel.png",
};

// Returns a ground of dirt under a cover, such as snow.
RoadGround covered(const std::string& name, const std::string& description, const std::string& cover) {
    // The cover "snow" gives "default_dirt.png^default_snow_side.png" here and "default_snow.png"
    // for the top. The side texture also serves as the dented side.
    const std::string side = "default_dirt.png^default_" + cover + "_side.png";
    return {.name = name,
            .description = description,
            .top = "default_" + cover + ".png",
            .bottom = "default_dirt.png",
            .side = side,
            .dented_side = side,
            .edges = "cottages_feldweg_surface.png^default_" + cover + ".png"};
}

// ---- Roads drawn with models

enum Part { TOP, BOTTOM, SIDE, DENTED_SIDE, EDGES, SURFACE };

// One form of road that is drawn with a model. `name` is the suffix that `register_shape` puts
// between `ROAD` and the suffix of the ground.
struct Shape {
    const char* name;
    const char* description;
    const char* mesh;
    std::vector<Part> materials;  // the textures of the model, in its order
};
// The order of the materials belongs to each model and differs between them: the straight road has
// `SURFACE` before `EDGES`, the end has them the other way round. Copying a list from one row to
// another can put textures on the wrong faces.
const Shape SHAPES[] = {
    {"", "dirt road", "feldweg.obj", {DENTED_SIDE, SIDE, BOTTOM, TOP, SURFACE, EDGES}},
    {"_crossing", "dirt road crossing", "feldweg-crossing.obj", {DENTED_SIDE, BOTTOM, TOP, SURFACE, EDGES}},
    {"_t_junction", "dirt road t junction", "feldweg-T-junction.obj", {DENTED_SIDE, SIDE, BOTTOM, TOP, SURFACE, EDGES}},
    {"_curve", "dirt road curve", "feldweg-curve.obj", {SIDE, TOP, SIDE, SURFACE, BOTTOM, EDGES}},
    {"_end", "dirt road end", "feldweg_end.obj", {DENTED_SIDE, SIDE, BOTTOM, TOP, EDGES, SURFACE}},
};
// These are registered in addition to `SHAPES`, and only in the mode `mesh_incl_45`.
const Shape SHAPES_45[] = {
    {"_45", "dirt road 45º", "feldweg_45.b3d", {SURFACE, EDGES, SIDE, BOTTOM, TOP}},
    {"_s_45", "dirt road 45º edge", "feldweg_s_45.b3d", {TOP, SIDE, BOTTOM, SURFACE, EDGES}},
    {"_d_45", "dirt road 45º double edge", "feldweg_d_45.b3d", {SIDE, BOTTOM, TOP, EDGES, SURFACE}},
    {"_l_curve", "dirt road left curve", "feldweg_l_45_curve.b3d", {SIDE, BOTTOM, TOP, EDGES, SURFACE}},
    {"_r_curve", "dirt road right curve", "feldweg_r_45_curve.b3d", {SIDE, BOTTOM, TOP, EDGES, SURFACE}},
};
const Shape SLOPE{"_slope", "dirt road slope", "feldweg_slope.obj", {DENTED_SIDE, SIDE, BOTTOM, TOP, SURFACE, EDGES}};
// This copies the materials of `SLOPE`, which must stay defined above it, because constants of one
// file are initialized in the order of their definitions.
const Shape LONG_SLOPE{"_slope_long", "dirt road slope long", "feldweg_slope_long.obj", SLOPE.materials};

// The boxes of the slopes are steps that rise towards +z. The long slope begins in the neighbouring node at -z.
const std::vector<Cuboid> STEPS{{-0.5, -0.5, -0.5, 0.5, -0.25, -0.25},
                                {-0.5, -0.5, -0.25, 0.5, 0, 0},
                                {-0.5, -0.5, 0, 0.5, 0.25, 0.25},
                                {-0.5, -0.5, 0.25, 0.5, 0.5, 0.5}};
// Four steps, each half a node deep, cover z from -1.5 to 0.5. Their tops are at -0.1, 0, 0.25 and
// 0.5, so the first rise is smaller than the others.
const std::vector<Cuboid> LONG_STEPS{{-0.5, -0.5, -1.5, 0.5, -0.1, -1},
                                     {-0.5, -0.5, -1, 0.5, 0, -0.5},
                                     {-0.5, -0.5, -0.5, 0.5, 0.25, 0},
                                     {-0.5, -0.5, 0, 0.5, 0.5, 0.5}};

// Registers one shape on one ground. `body` serves as both collision box and selection box; when
// it is empty, both keep their defaults. Shape "_curve" on the ground "_snow" becomes
// "cottages:feldweg_curve_snow" with the description "dirt road curve on snow".
void register_shape(Cottages& cottages, const Shape& shape, const RoadGround& ground,
                    const std::vector<Cuboid>& body = {}) {
    ItemDef def;
    def.description = translate(shape.description + ground.description);
    def.drawtype = DrawType::mesh;
    def.mesh = shape.mesh;
    // The entries must stand in the order of `Part`, whose values are the indices: `TOP` is 0 and
    // `SURFACE` is 5. The materials of the curve begin with `SIDE`, `TOP`, `SIDE`, so its first
    // three tiles are entries 2, 0 and 2.
    const std::string textures[] = {ground.top,         ground.bottom, ground.side,
                                    ground.dented_side, ground.edges,  SURFACE_TEXTURE};
    for (const Part part : shape.materials) def.tiles.emplace_back(textures[part]);
    if (!body.empty()) def.collision_box = def.selection_box = NodeBox::of(body);
    cottages.register_feldweg_node(ROAD + shape.name + ground.name, def);
}

// ---- Roads drawn with boxes: wheel tracks between raised edges of grass

constexpr double TRACK = 6.0 / 16, VERGE = 7.0 / 16, MEADOW = 0.5;  // heights
// From the middle outwards, the track lies at 6/16 as far as 4/16, then comes a verge 1/16 wide at
// 7/16, and from 5/16 to the rim of the node the grass reaches the full height of 8/16.
constexpr double INNER = 4.0 / 16, OUTER = 5.0 / 16;                // distance of verge and grass from the middle

// The body of the road up to the height of the track. The raised parts all begin at `TRACK`, so
// they stand on it without overlapping it.
const Cuboid BASE{-0.5, -0.5, -0.5, 0.5, TRACK, 0.5};

using Boxes = std::vector<Cuboid>;

// Returns the raised edge along the whole side at +x or -x.
Boxes edge_x(int side) {
    // The first box is the grass at the rim, the second the lower verge beside it. The boxes for
    // -x are the mirror image, with the bounds swapped so that the smaller one still comes first.
    if (side > 0) return {{OUTER, TRACK, -0.5, 0.5, MEADOW, 0.5}, {INNER, TRACK, -0.5, OUTER, VERGE, 0.5}};
    return {{-0.5, TRACK, -0.5, -OUTER, MEADOW, 0.5}, {-OUTER, TRACK, -0.5, -INNER, VERGE, 0.5}};
}
// The raised edge along the side at -z. It ends where the edge at +x begins.
const Boxes EDGE_Z{{-0.5, TRACK, -0.5, OUTER, MEADOW, -OUTER}, {-0.5, TRACK, -OUTER, INNER, VERGE, -INNER}};

// Returns the raised corner between two open sides.
Boxes corner(int x, int z) {
    // The corner is described for +x and +z and mirrored by the signs. A factor of -1 reverses the
    // order of two bounds, which min and max restore: with x = -1, the range from 5/16 to 8/16
    // becomes -8/16 to -5/16.
    const auto at = [&](double x1, double z1, double x2, double z2, double top) {
        return Cuboid{std::min(x * x1, x * x2), TRACK, std::min(z * z1, z * z2),
                      std::max(x * x1, x * x2), top,   std::max(z * z1, z * z2)};
    };
    // A square of grass fills the outermost corner. The verge around it has the form of an L and
    // is made of two boxes that meet without overlapping: the first takes the whole length along
    // z, the second only the rest along x.
    return {at(OUTER, OUTER, 0.5, 0.5, MEADOW), at(INNER, INNER, OUTER, 0.5, VERGE),
            at(OUTER, INNER, 0.5, OUTER, VERGE)};
}

// Puts the base first and appends the boxes of all parts in the given order.
Boxes on_base(std::initializer_list<Boxes> parts) {
    Boxes all{BASE};
    for (const Boxes& part : parts) all.insert(all.end(), part.begin(), part.end());
    return all;
}

// ---- Roads that are drawn without models

void register_plain(Cottages& cottages, bool with_boxes) {
    struct Row {
        const char* name;
        const char* description;
        const char* top;
        Boxes boxes;
    };
    // A raised edge closes a side, and a corner stands where two open sides meet. The junction is
    // closed at +x and so has corners at -x only. The curve is closed at +x and -z, which leaves
    // one corner, at -x and +z. The boxes are also built for flat roads, but not used there.
    const Row rows[] = {
        {"", "dirt road", with_boxes ? "cottages_feldweg_orig.png" : "cottages_feldweg.png",
         on_base({edge_x(-1), edge_x(1)})},
        {"_crossing", "dirt road crossing", "cottages_feldweg_kreuzung.png",
         on_base({corner(-1, -1), corner(-1, 1), corner(1, -1), corner(1, 1)})},
        {"_t_junction", "dirt road t junction", "cottages_feldweg_t-kreuzung.png^[transform2",
         on_base({edge_x(1), corner(-1, -1), corner(-1, 1)})},
        {"_curve", "dirt road curve", "cottages_feldweg_ecke.png^[transform2",
         on_base({edge_x(1), EDGE_Z, corner(-1, 1)})},
    };
    for (const Row& row : rows) {
        ItemDef def;
        def.description = translate(row.description);
        def.tiles = {row.top, "default_dirt.png", GRASSY};
        // Flat roads skip this block, keep the default drawtype and differ from each other only in
        // name, description and top texture.
        if (with_boxes) {
            def.drawtype = DrawType::nodebox;
            def.node_box = NodeBox::of(row.boxes);
            def.selection_box = NodeBox();
        }
        cottages.register_feldweg_node(ROAD + row.name, def);
    }
}

}  // namespace

// Sets the properties that all roads share and registers the node. It overwrites light, rotation,
// groups and sounds, so values that a caller puts there are lost. Drawtype, tiles, mesh and boxes
// stay as the caller set them.
void Cottages::register_feldweg_node(const std::string& name, ItemDef def) {
    def.paramtype = ParamType::light;
    def.paramtype2 = ParamType2::facedir;
    def.legacy_facedir_simple = true;
    def.is_ground_content = false;
    // These are the groups of `LIGHT_WORK` plus "crumbly".
    def.groups = parse_groups("snappy 2, choppy 2, oddly_breakable_by_hand 2, crumbly 2");
    def.sounds = node_sound_dirt_defaults();
    engine.content.register_node(name, std::move(def));
}

// Registers five nodes for a ground, or ten with the shapes for 45 degrees.
void Cottages::register_nodes_mesh(const RoadGround& ground, bool with_45_degrees) {
    for (const Shape& shape : SHAPES) register_shape(*this, shape, ground);
    if (!with_45_degrees) return;
    for (const Shape& shape : SHAPES_45) register_shape(*this, shape, ground);
}

// Only the slopes pass boxes to `register_shape`. The steps stand in for the inclined surface when
// something collides with the node or points at it.
void Cottages::register_nodes_slope(const RoadGround& ground) {
    register_shape(*this, SLOPE, ground, STEPS);
    register_shape(*this, LONG_SLOPE, ground, LONG_STEPS);
}

// The number of nodes depends on the mode: 4 when flat, 6 with boxes, 7 for each of five grounds
// with models, and 12 for each ground with the shapes for 45 degrees. Stairs and slabs come on top
// of that in every mode.
void register_roads(Cottages& cottages) {
    const RoadMode mode = cottages.engine.settings.at_start(
        "cottages_feldweg_mode", RoadMode::mesh,
        "Dirt roads are flat, made of boxes, or models, also of those that turn by 45 degrees.");
    if (mode == RoadMode::flat || mode == RoadMode::nodebox) {
        register_plain(cottages, mode == RoadMode::nodebox);
        // The slopes are drawn with models even in this mode. They exist on grass only, like the
        // other roads made of boxes.
        if (mode == RoadMode::nodebox) cottages.register_nodes_slope(GRASS);
    } else {
        for (const RoadGround& ground :
             {GRASS, GRAVEL, covered("_coniferous", " on coniferious litter", "coniferous_litter"),
              covered("_snow", " on snow", "snow"), covered("_dry", " on dry dirt", "dry_grass")}) {
            cottages.register_nodes_mesh(ground, mode == RoadMode::mesh_incl_45);
            cottages.register_nodes_slope(ground);
        }
    }

    const char *road = "cottages_feldweg.png", *grass = "default_grass.png";
    // The stairs are made from the straight road on grass. Every mode registers that node under
    // the plain name `ROAD`, so the recipe does not depend on the setting.
    cottages.stairs.register_stair_and_slab({.subname = "feldweg",
                                             .recipeitem = ROAD,
                                             .groups = parse_groups(LIGHT_WORK),
                                             .images = {road, "default_dirt.png", grass, grass, road, road},
                                             .sounds = node_sound_dirt_defaults()},
                                            translate("Dirt Road Stairs"), translate("Dirt Road, half height"));
}

}  // namespace hearthvale
