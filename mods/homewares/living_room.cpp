// Furniture for living and dining rooms.
#include <fmt/format.h>

#include "mods/homewares/furniture.h"
#include "mods/homewares/homewares.h"
#include "mods/homewares/modules.h"

namespace hearthvale {
namespace {

// These lists are built once and shared by all materials or colours of their piece. In each call
// of on_legs, the third number equals the height at which the seat or top begins: 0 for this seat,
// whose box starts at y = 0, and 6 for the end table, whose top starts at y = 6. Change both
// numbers together, so that legs and seat still meet.
const std::vector<Cuboid> CHAIR = on_legs(6, 2, 0, {{-6, 0, -6, 6, 2, 6}, {-6, 2, 4, 6, 12, 6}});
// The arms stand on the seat at y = 1 and stop at z = 5, where the back begins, so these boxes
// touch without overlapping.
const std::vector<Cuboid> PADDED_CHAIR =
    on_legs(7, 2, -5, {{-7, -5, -7, 7, 1, 7}, {-7, 1, -7, -5, 4, 5}, {5, 1, -7, 7, 4, 5}, {-7, 1, 5, 7, 8, 7}});
const std::vector<Cuboid> FOOTSTOOL = on_legs(6, 2, -5, {{-6, -5, -6, 6, -1, 6}});
const std::vector<Cuboid> COFFEE_TABLE = on_legs(8, 2, 0, {{-8, 0, -8, 8, 2, 8}, {-7, -5, -7, 7, -4, 7}});
const std::vector<Cuboid> END_TABLE = on_legs(8, 2, 6, {{-8, 6, -8, 8, 8, 8}, {-7, -5, -7, 7, -4, 7}});
// A back, two sides, a top, a floor and a shelf. The sides end at z = 7, where the back starts,
// and no box closes the side at z = -8, which leaves the front open.
const std::vector<Cuboid> OPEN_CABINET = sixteenths({{-8, -8, 7, 8, 8, 8},
                                                     {-8, -8, -8, -7, 8, 7},
                                                     {7, -8, -8, 8, 8, 7},
                                                     {-7, 7, -8, 7, 8, 7},
                                                     {-7, -8, -8, 7, -7, 7},
                                                     {-7, -1, -8, 7, 0, 7}});
const std::vector<Cuboid> VCR = sixteenths({{-6, -8, -4, 6, -5, 4}});

// Spans the full width of a node in x and z, so the tops of tables side by side meet without a
// gap.
constexpr Cuboid TABLE_TOP{-8, 6, -8, 8, 8, 8};
constexpr const char* TABLE = "snappy 2, oddly_breakable_by_hand 2, furniture 1, flammable 1, table 1";

// ---- Furniture of wood and stone

// Tables that join their neighbours have three shapes. Digging any of them yields the plain one.
void add_tables(Homewares& homewares, const Material& material) {
    const std::string key = material.key, tiles = "default_" + key + ".png";
    const auto named = [&](const std::string& kind) {  // such as "Pine Corner Wood Table"
        const std::string name = material.name;
        // The kind goes in before the first space of the material's name. A name of one word has
        // no space, so find gives npos: the first substr then takes the whole name, and min turns
        // the start of the second into the length, which yields an empty rest. Without min, substr
        // would throw for a start past the end.
        return name.substr(0, name.find(' ')) + kind + name.substr(std::min(name.size(), name.find(' '))) + " Table";
    };
    // The shapes differ in the post alone: in the middle, moved to x from -7 to -3, or left out.
    // The plain table must stay first, since the loop below makes the others states of entry 0.
    const Furniture joining[] = {
        {"table_" + key, named(""), tiles, sixteenths({TABLE_TOP, {-2, -8, -2, 2, 6, 2}}), TABLE},
        {"table_c_" + key, named(" Corner"), tiles, sixteenths({TABLE_TOP, {-7, -8, -2, -3, 6, 2}}), TABLE},
        {"table_center_" + key, named(" Center"), tiles, sixteenths({TABLE_TOP}), TABLE},
    };
    // Each piece is a copy, so setting state_of leaves the list as it is.
    for (Furniture piece : joining) {
        if (piece.name != joining[0].name) piece.state_of = joining[0].name;
        homewares.add(piece, [&](ItemDef& def) {
            // All three shapes carry the same material key, so a table can be matched by its
            // material whatever shape it has at the moment.
            homewares.table_material.set(def, key);
            def.after_place_node = [&homewares](Pos pos, Actor, const ItemStack&, const Pointed&) {
                homewares.check_table(pos, true, true);
                return false;
            };
            def.on_punch = [&homewares](Pos pos, Node, Actor, const Pointed&) {
                homewares.check_table(pos, true, true);
            };
            // Here the first flag is false, unlike after placing and punching, because the table
            // at this position has already been dug.
            def.after_dig_node = [&homewares](Pos pos, Node, const NodeMeta&, Actor) {
                homewares.check_table(pos, false, true);
            };
        });
    }
    // This table has the same description as the plain one but stands on legs, and it gets none of
    // the handlers above, so it never changes shape.
    homewares.add({"table2_" + key, named(""), tiles, on_legs(7, 2, 6, {TABLE_TOP}), TABLE});
}

// A right click with another coffee table of the same material turns a coffee table into an end table.
void add_coffee_table(Homewares& homewares, const Material& material) {
    const std::string key = material.key, tiles = "default_" + key + ".png", name = material.name;
    homewares.add({"c_" + key, name + " Coffee Table", tiles, COFFEE_TABLE, WOODEN}, [&](ItemDef& def) {
        def.on_rightclick = [&homewares, key](Pos pos, Node, Actor, const ItemStack& stack,
                                              const Pointed&) -> std::optional<ItemStack> {
            // The handler runs long after this function has returned, which is why it owns a copy
            // of key. The end table is registered only below, but its name isn't needed before the
            // first click.
            if (stack.name == "homewares:c_" + key) homewares.become(pos, "homewares:end_table_" + key);
            return {};
        };
    });
    homewares.add({"end_table_" + key, name + " End Table", tiles, END_TABLE, WOODEN});
}

// ---- Furniture in all colours

void add_padded(Homewares& homewares, const Hue& hue) {
    const std::string key = hue.key, name = hue.name, wool = "wool_" + key + ".png: ";
    // The family is the name without its colour, so the chairs of all hues share one.
    homewares.add({.name = "chair2_" + key,
                   .description = name + " Chair",
                   .tiles = wool + "^ ^([combine:16x16:0,0=hwr_cb.png^[mask:hwr_mask.png) "
                                   "^([combine:16x16:0,0=hwr_cf.png^[mask:hwr_mask.png)",
                   .boxes = PADDED_CHAIR,
                   .groups = fmt::format("{}, fall_damage_add_percent -80, bouncy 80", BURNING_FITTED),
                   .use = Furniture::seat,
                   .family = "chair2_"});
    homewares.add({.name = "fs_" + key,
                   .description = name + " Footstool",
                   .tiles = wool + "^ ^hwr_cb.png ^hwr_cf.png",
                   .boxes = FOOTSTOOL,
                   .groups = BURNING_FITTED,
                   .family = "fs_",
                   .turns = false});
}

// Registers the shapes of a sofa. The hammer turns each of them into the next one of the list, and the last into the
// first.
void add_sofas(Homewares& homewares, const Hue& hue) {
    // Sofa boxes are given directly in node units, with -0.5 to 0.5 as one node. The arms reach
    // 0.65 from the middle and so stick out 0.15 into the neighbouring nodes.
    const Cuboid base{-0.5, -0.5, -0.5, 0.5, 0, 0.5}, back{-0.5, 0, 0.2, 0.5, 0.5, 0.5};
    const Cuboid right_arm{0.45, -0.15, -0.45, 0.65, 0.3, 0.25}, left_arm{-0.65, -0.15, -0.45, -0.45, 0.3, 0.25};
    // Fills the space in front of the back at one end, from x = 0.2 to 0.5, which gives the corner
    // sofa its L shape.
    const Cuboid side{0.2, 0, -0.5, 0.5, 0.5, 0.2};
    // The order of this list is the order in which the hammer goes through the shapes, and entry 0
    // is the one that the others are states of.
    const struct {
        std::string name;
        std::vector<Cuboid> boxes;
        const char* groups;
    } shapes[] = {
        {"sofa", {base, back, right_arm, left_arm}, ", furniture 1"},
        {"sofa_r", {base, back, left_arm}, ""},
        {"sofa_m", {base, back}, ""},
        {"sofa_l", {base, back, right_arm}, ""},
        {"sofa_c", {base, back, side}, ", furniture 1"},
    };
    const std::string key = hue.key;
    for (std::size_t i = 0; i < std::size(shapes); ++i) {
        const auto& shape = shapes[i];
        // The remainder closes the circle: with five shapes, i = 4 gives (4 + 1) % 5 = 0, so
        // "sofa_c" is followed by "sofa".
        const std::string next = shapes[(i + 1) % std::size(shapes)].name;
        homewares.add(
            {.name = shape.name + "_" + key,
             .description = std::string(hue.name) + " Sofa",
             .tiles = "wool_" + key + ".png",
             .boxes = shape.boxes,
             .groups = std::string("cracky 3, oddly_breakable_by_hand 2, flammable 1, fall_damage_add_percent -80, "
                                   "bouncy 80") +
                       shape.groups,
             .use = Furniture::seat,
             .family = shape.name + "_",
             .state_of = i == 0 ? "" : "sofa_" + key,
             .mesh = "FM_" + shape.name + ".obj"},
            [&](ItemDef& def) {
                homewares.hammered.set(def, "homewares:" + next + "_" + key);
                // The corner piece keeps its side in the boxes but not in the collision box, so
                // players can move through that part and are held only by the base and the back.
                if (shape.name == "sofa_c") def.collision_box = NodeBox::of({base, back});
            });
    }
}

}  // namespace

void register_living_room(Homewares& homewares) {
    for (const Material& material : MATERIALS) {
        const std::string key = material.key, name = material.name, tiles = "default_" + key + ".png";
        homewares.add({"chair_" + key, name + " Chair", tiles, CHAIR, WOODEN, Furniture::seat});
        add_tables(homewares, material);
        add_coffee_table(homewares, material);
        // Cobble gets chairs and tables like the other materials, but no entertainment unit.
        if (key != "cobble")
            homewares.add(
                {"e_u_" + key, name + " Entertainment Unit", tiles, OPEN_CABINET, BURNING_FITTED, Furniture::storage});
    }
    for (const Hue& hue : HUES) {
        add_padded(homewares, hue);
        add_sofas(homewares, hue);
    }

    homewares.add_switch({"vcr_off", "VCR", "default_coal_block.png: ^ ^ ^ ^ ^ ^hwr_vcr_off.png", VCR},
                         {"vcr_on", "VCR", "default_coal_block.png: ^ ^ ^ ^ ^ ^hwr_vcr_on.png", VCR});
}

}  // namespace hearthvale
