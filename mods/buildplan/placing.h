#pragma once

#include <map>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "mods/buildplan/buildplan.h"
#include "mods/buildplan/rotation.h"

namespace hearthvale {

// The work that is left for players who make a building by hand.
struct HandWork {
    // A missing node.
    struct Support {
        Pos pos;
        Node wanted;
    };
    // A marker, and the nodes below it that have to be dug away.
    struct Dig {
        Pos pos;
        int dig_down = 1;                              // distance from the marker to the lowest of these nodes
        std::vector<std::pair<int, Node>> what_where;  // heights up to the marker's, and the nodes wanted there
    };

    std::vector<Support> supports;
    std::vector<Dig> digs;
    std::map<NodeId, int> missing;  // how many of each node have to be placed
};

// Whether a node makes room for another one without being dug. That is true of air, of liquids, and of the invisible
// nodes that mark where an apple was picked.
inline bool makes_room(const ItemDef& node) { return node.buildable_to && !node.diggable; }

// Writes buildings into a buffer. All of them use the same replacements.
class Placing {
public:
    // Changes nothing outside `bounds`. The chests, bookshelves and torches in `cid` have to be those of
    // `replacements`.
    Placing(const BuildPlan& buildplan, const Registry& content, VoxelBuffer& buffer, Box bounds,
            const ReplacementTable& replacements, const CidTable& cid);

    // With `keep_ground`, grass in the plan becomes the ground that the land has there.
    void generate_building(Plot& plot, const BuildingRecord& building, bool keep_ground, ExtraCalls& calls);
    // Sets up scaffolding wherever the world differs from the plan, instead of building. With `exact`, substitutes for
    // the wanted nodes aren't accepted.
    HandWork generate_scaffolding(const Plot& plot, const BuildingRecord& building, bool keep_ground, bool exact);

private:
    // How the cells with one name in the plan are placed.
    struct Material {
        enum class Rule : std::uint8_t { plain, keep, grass, dirt, torch };
        enum class Role : std::uint8_t { none, tree, chest, door, bed, workplace };

        const TurnedParam2* param2 = nullptr;  // gives the `param2` in the building for the one in the plan
        const std::vector<NodeId>* also_acceptable = nullptr;
        const std::string* special_chest = nullptr;  // for chests: the name on which their contents depend
        ParamType2 turns = ParamType2::none;
        NodeId id = AIR;
        Rule rule = Rule::plain;
        Role role = Role::none;
        bool corner = false;  // a stair around a corner
        bool construct_call = false;
        bool only_node = true;  // without a rule, a role or a callback
    };
    // A column of land as it was before the building.
    struct Column {
        NodeId ground = AIR;
        bool snow = false;
        bool built = false;  // the building stands there already, so the former ground is unknown
    };
    // How a plan lies in the world.
    struct Layout {
        Layout(const Plot& plot, const BuildingRecord& building);

        const Schematic& plan;
        Orientation orientation;
        Box box;  // in world coordinates

        std::size_t index(Pos pos) const { return plan.index(orientation.cell_at(pos - box.min, plan.size)); }
        const Schematic::Cell& cell(Pos pos) const { return plan.cells[index(pos)]; }
    };

    bool is_support(NodeId id) const { return id == support_ || id == configured_support_; }
    std::vector<Material> translate(const BuildingRecord& building, const Layout& layout);
    Material translate(const std::string& name, const std::string& building, bool mirrored) const;
    std::vector<Column> survey(const Plot& plot, const Layout& layout, const std::vector<Material>& materials,
                               Box part) const;
    static std::size_t copy_plain(const Schematic::Cell* cells, std::ptrdiff_t step, const Material* materials,
                                  NodeId* ids, std::uint8_t* param2, std::size_t count);
    // Returns the node for a cell where `there` stands at present, or `there` itself when that node stays.
    Node decide(const Material& material, int param2, Node there, const Column& column) const;

    const BuildPlan& buildplan_;
    const Registry& content_;
    VoxelBuffer& buffer_;
    Box bounds_;
    const ReplacementTable& replacements_;
    CidTable cid_;
    NodeId grass_, snowy_grass_, snow_;
    NodeId support_, configured_support_, marker_;
    // Materials by name, kept because the houses of a village share most names. The second map is for mirrored
    // buildings.
    std::unordered_map<std::string, Material> known_[2];
};

}  // namespace hearthvale
