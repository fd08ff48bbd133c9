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

enum class Rotation { none, quarter, half, three_quarters, random };  // about y

// A stored piece of the world: a tree, a bush, a house. Its file begins with the mark "VXPL";
// numbers in it are big-endian, and the cells are compressed.
struct Schematic {
    static constexpr int ALWAYS = 255;  // probabilities go from 0 (never) to this
    static constexpr std::size_t MOST_CELLS = 256 * 256 * 256;

    struct Cell {
        std::uint16_t name = 0;  // in `names`
        std::uint8_t probability = ALWAYS;
        std::uint8_t param2 = 0;
    };

    Pos size;
    std::vector<int> layer_probability;  // one a layer, from below; what is above one left out moves down
    std::vector<std::string> names;
    std::vector<Cell> cells;  // x fastest, then y, then z

    std::size_t index(Pos p) const { return static_cast<std::size_t>(p.x + size.x * (p.y + size.y * p.z)); }
    const Cell& at(Pos p) const { return cells[index(p)]; }
    Cell& at(Pos p) { return cells[index(p)]; }

    // Throws WorldError that names `source` when the data is damaged or claims a size that it doesn't
    // have. A cell may still name what isn't in `names`: it is placed as air.
    static Schematic parse(std::string_view data, const std::string& source);
    static Schematic read(const std::filesystem::path& file);
    std::string to_bytes() const;
    void write(const std::filesystem::path& file) const;

    // The nodes of a box of the world, also of what isn't in memory; all are always placed. Throws
    // WorldError for more than MOST_CELLS.
    static Schematic of(Map& map, const Registry& content, Box box);
};

struct PlaceOptions {
    Rotation rotation = Rotation::none;
    std::map<std::string, std::string> replacements;  // node names, old to new
    bool force = true;                                // false: only into air and into what isn't made yet ...
    bool into_liquid = false;                         // ... and into liquid
};

// Places a plan with its lowest corner, as it is turned, at `corner`. Both turn `param2` with it. On
// another core than the game's, all names of the plan must have their numbers already.
void place_schematic(VoxelBuffer& buffer, Registry& content, Random& random, Pos corner, const Schematic& plan,
                     const PlaceOptions& options);
void place_schematic(Map& map, Registry& content, Random& random, Pos corner, const Schematic& plan,
                     const PlaceOptions& options);

// Where a cell lies after quarter turns about y, each from +z to +x, counted from the lowest corner of
// the turned plan. `size` is that before turning.
Pos turn_cell(Pos cell, Pos size, int quarters);
// How `param2` changes when a node turns with it.
int turn_param2(ParamType2 kind, int param2, int quarters);

}  // namespace hearthvale
