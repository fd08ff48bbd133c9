/*
 * Works out where each cell of a plan lies in the building and which `param2` its node has there.
 * The tables for all 12 orientations and 256 values are filled once, on the first call of
 * `tables`, and later lookups only index them. Cells are mirrored in the stored plan before they
 * are turned, and `cell_at` undoes these steps in reverse order. MirroredNodes exchanges names
 * instead, for nodes that need another type when mirrored.
 */
#include "mods/buildplan/rotation.h"

namespace hearthvale {
namespace {

// The facings of nodes in a plan that is mirrored along z or along x. A facing can only turn a node, so a node whose
// left and right sides differ doesn't become its own mirror image.
constexpr std::uint8_t MIRRORED_Z[] = {2,  1,  0,  3,  8,  9,  10, 11, 4,  5,  6,  7,
                                       12, 13, 14, 15, 16, 17, 18, 19, 22, 21, 20, 23};
constexpr std::uint8_t MIRRORED_X[] = {0,  3,  2,  1,  4,  7,  6,  5,  8,  9,  10, 11,
                                       16, 17, 18, 19, 12, 15, 14, 13, 20, 23, 22, 21};
constexpr int FACINGS = 24;
constexpr int WALLS = 6;

// Turns first and mirrors the result, although the plan is mirrored before it is turned;
// exchanging the axes after odd turns makes up for that. Facing 1 with one turn and Mirror::x
// becomes 2, then MIRRORED_Z[2] = 0. A facedir must be below FACINGS, since the turned value
// indexes arrays of that length.
int turned_param2(ParamType2 kind, int param2, int quarters, Mirror mirror) {
    const int plain = turn_param2(kind, param2, quarters);
    if (mirror == Mirror::none) return plain;
    // After an odd number of quarter turns, the plan's x axis lies along the world's z axis.
    const bool along_x = (mirror == Mirror::x) == (quarters % 2 == 0);
    if (kind == ParamType2::facedir) return along_x ? MIRRORED_X[plain] : MIRRORED_Z[plain];
    // The two walls of an axis differ in their lowest bit, so `^ 1` exchanges 2 with 3 and 4 with
    // 5. The values 0 and 1 stay as they are.
    const bool x_wall = plain == 2 || plain == 3, z_wall = plain == 4 || plain == 5;
    return along_x ? (x_wall ? plain ^ 1 : plain) : (z_wall ? plain ^ 1 : plain);
}

Pos mirrored(Pos cell, Pos size, Mirror mirror) {
    if (mirror == Mirror::x) cell.x = size.x - 1 - cell.x;
    if (mirror == Mirror::z) cell.z = size.z - 1 - cell.z;
    return cell;
}

// Returns the facing after another quarter turn about the vertical axis. Nodes that lie on their side keep their
// facing.
int next_side(int facing) {
    const int turn = facing % 4;
    // Only the position within a group of four changes: 3 becomes 0, and 22 becomes 23.
    return facing < 4 || facing >= 20 ? facing - turn + (turn + 1) % 4 : facing;
}

struct Tables {
    using Turns = TurnedParam2[4][3];  // by quarter turns and mirror
    Turns unturned, facings, walls, corners;

    Tables() {
        for (int quarters = 0; quarters < 4; ++quarters)
            for (int mirror = 0; mirror < 3; ++mirror)
                for (int param2 = 0; param2 < 256; ++param2) {
                    const auto put = [&](Turns& table, int value) {
                        table[quarters][mirror][static_cast<std::size_t>(param2)] = static_cast<std::uint8_t>(value);
                    };
                    const auto turned = [&](ParamType2 kind, int values) {
                        return param2 < values ? turned_param2(kind, param2, quarters, static_cast<Mirror>(mirror))
                                               : param2;
                    };
                    const int facing = turned(ParamType2::facedir, FACINGS);
                    put(unturned, param2);
                    put(facings, facing);
                    put(walls, turned(ParamType2::wallmounted, WALLS));
                    // `facing` is already mirrored here, and the further quarter turn exchanges
                    // the two like sides: 0 mirrored along z becomes 2, then 3. Without the check
                    // against FACINGS, `next_side` would also alter values of 24 and more.
                    put(corners, mirror != 0 && param2 < FACINGS ? next_side(facing) : facing);
                }
    }
};

const Tables& tables() {
    static const Tables all;
    return all;
}

}  // namespace

// The mask also brings negative turns into range: -1 becomes 3.
Orientation::Orientation(int turns, bool mirrored, int axis) : quarters(turns & 3) {
    if (mirrored && axis == 3)
        quarters = (quarters + 2) & 3;
    else if (mirrored)
        mirror = axis == 1 ? Mirror::x : Mirror::z;
}

Pos Orientation::place_of(Pos cell, Pos plan) const { return turn_cell(mirrored(cell, plan, mirror), plan, quarters); }

// `place` is counted in the turned building, so turning back needs the size from `size_of`.
// Mirroring then takes the stored size again.
Pos Orientation::cell_at(Pos place, Pos plan) const {
    return mirrored(turn_cell(place, size_of(plan), (4 - quarters) & 3), plan, mirror);
}

const TurnedParam2& rotation_table(ParamType2 kind, Orientation orientation) {
    const Tables::Turns& table = kind == ParamType2::facedir       ? tables().facings
                                 : kind == ParamType2::wallmounted ? tables().walls
                                                                   : tables().unturned;
    return table[orientation.quarters][static_cast<int>(orientation.mirror)];
}

const TurnedParam2& corner_rotation_table(Orientation orientation) {
    return tables().corners[orientation.quarters][static_cast<int>(orientation.mirror)];
}

MirroredNodes::MirroredNodes(const Registry& content) : content_(content) {
    for (const std::string kind : {"wood", "steel", "glass", "obsidian_glass"})
        for (const std::string half : {"_b_", "_t_"}) {
            const std::string door = "doors:door_" + kind + half;
            add_mirrored_node_type(door + "1", door + "2");
            add_mirrored_node_type(door + "2", door + "1");
        }
}

// Aliases are resolved during this call, so one that is registered later has no effect on the
// pair.
void MirroredNodes::add_mirrored_node_type(const std::string& name, const std::string& mirrored_name) {
    const auto meant = [&](const std::string& n) {
        const std::string& target = content_.resolve(n);
        return content_.is_node(target) ? target : n;
    };
    mirrored_node_[name] = mirrored_name;
    mirrored_node_[meant(name)] = meant(mirrored_name);
}

// Without an entry, the result refers to the argument itself, which must therefore outlive it.
const std::string& MirroredNodes::mirrored(const std::string& name) const {
    const auto it = mirrored_node_.find(name);
    return it == mirrored_node_.end() ? name : it->second;
}

}  // namespace hearthvale
