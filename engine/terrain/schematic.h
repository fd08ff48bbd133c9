#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/random.h"
#include "engine/content/registry.h"
#include "engine/world/map.h"
#include "engine/world/voxel_buffer.h"

namespace hearthvale {

enum class Rotation { none, quarter, half, three_quarters, random };  // about the y axis

// A plan: a stored piece of the world, such as a tree, a bush or a house. Its file begins with the mark "VXPL"; numbers
// in it are big-endian, and the cells are compressed.
struct Schematic {
    static constexpr int ALWAYS = 255;  // probabilities go from 0 (never) to this
    static constexpr std::size_t MOST_CELLS = 256 * 256 * 256;

    struct Cell {
        std::uint16_t name = 0;  // index into `names`
        std::uint8_t probability = ALWAYS;
        std::uint8_t param2 = 0;
    };

    Pos size;
    // For each layer, from below. When a layer is left out, the layers above it move down.
    std::vector<int> layer_probability;
    std::vector<std::string> names;
    std::vector<Cell> cells;  // x fastest, then y, then z

    std::size_t index(Pos p) const { return static_cast<std::size_t>(p.x + size.x * (p.y + size.y * p.z)); }
    const Cell& at(Pos p) const { return cells[index(p)]; }
    Cell& at(Pos p) { return cells[index(p)]; }

    // Throws a WorldError that names `source` when the data is damaged or doesn't have the size that it claims. The
    // `name` of a cell may still be no index into `names`; such a cell is placed as air.
    static Schematic parse(std::string_view data, const std::string& source);
    static Schematic read(const std::filesystem::path& file);
    std::string to_bytes() const;
    void write(const std::filesystem::path& file) const;

    // Returns a plan of the nodes in a box of the world, all with the probability `ALWAYS`. Stored blocks are loaded
    // for it. Throws WorldError when the box has more than MOST_CELLS nodes.
    static Schematic of(Map& map, const Registry& content, Box box);
};

struct PlaceOptions {
    Rotation rotation = Rotation::none;
    std::map<std::string, std::string> replacements;  // node names, old to new
    bool force = true;         // if false, nodes are placed only into air and into land that isn't made yet ...
    bool into_liquid = false;  // ... and, with this, into liquids
};

// Places a plan so that its lowest corner, after turning, lies at `corner`. `param2` of its nodes turns with it. On any
// other thread than the game's own, all node names of the plan must already have their numbers.
void place_schematic(VoxelBuffer& buffer, Registry& content, Random& random, Pos corner, const Schematic& plan,
                     const PlaceOptions& options);
void place_schematic(Map& map, Registry& content, Random& random, Pos corner, const Schematic& plan,
                     const PlaceOptions& options);

// Returns the position of a cell after some quarter turns about the y axis, each from +z to +x. It is relative to the
// lowest corner of the turned plan. `size` is the size of the plan before turning.
Pos turn_cell(Pos cell, Pos size, int quarters);
// Returns the `param2` of a node after the same turns.
int turn_param2(ParamType2 kind, int param2, int quarters);

}  // namespace hearthvale
