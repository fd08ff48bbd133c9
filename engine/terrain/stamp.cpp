/*
 * Does the costly part of placing a plan once. Each name is looked up a single time instead of
 * once per cell, and cells are turned and filtered here, so that `place` is left with drawing
 * chances.
 */
#include "engine/terrain/stamp.h"

namespace hearthvale {

Stamp::Stamp(const Schematic& plan, Registry& content, int quarters,
             const std::map<std::string, std::string>& replacements)
    : size_(quarters % 2 == 0 ? plan.size : Pos{plan.size.z, plan.size.y, plan.size.x}),
      layer_probability_(plan.layer_probability) {
    struct Kind {
        NodeId id = AIR;
        ParamType2 paramtype2 = ParamType2::none;
    };
    std::vector<Kind> kinds;
    for (const std::string& name : plan.names) {
        const auto other = replacements.find(name);
        const NodeId id = content.id(other == replacements.end() ? name : other->second);
        kinds.push_back({id, content.node(id).paramtype2});
    }
    // The loops follow the order of `plan.cells`, and `cell` moves on in the loop header, so it
    // keeps step even when a cell is skipped.
    const Schematic::Cell* cell = plan.cells.data();
    for (int z = 0; z < plan.size.z; ++z)
        for (int y = 0; y < plan.size.y; ++y)
            for (int x = 0; x < plan.size.x; ++x, ++cell) {
                // An index past the names gives the default `Kind`, so that cell becomes air
                // instead of being skipped.
                const Kind kind = cell->name < kinds.size() ? kinds[cell->name] : Kind{};
                if (kind.id == IGNORE || cell->probability == 0) continue;
                const Pos p = turn_cell({x, y, z}, plan.size, quarters);
                cells_.push_back({static_cast<std::uint16_t>(p.x), static_cast<std::uint16_t>(p.y),
                                  static_cast<std::uint16_t>(p.z), cell->probability,
                                  Node(kind.id, turn_param2(kind.paramtype2, cell->param2, quarters))});
            }
}

}  // namespace hearthvale
