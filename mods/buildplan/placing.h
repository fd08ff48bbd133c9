#pragma once

#include <map>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "mods/buildplan/buildplan.h"
#include "mods/buildplan/rotation.h"

namespace hearthvale {

// What players still have to do for a building that they make themselves.
struct Scaffolding {
    // A node that is missing.
    struct Support {
        Pos pos;
        Node wanted;
    };
    // Nodes in the way below a marker, from below, with what is wanted in their places.
    struct Dig {
        Pos pos;
        int dig_down = 1;  // from the marker to the lowest one
        std::vector<std::pair<int, Node>> what_where;
    };

    std::vector<Support> supports;
    std::vector<Dig> digs;
    std::map<NodeId, int> missing;
};

// A building whose scaffolding is being set up.
struct ScaffoldingSite {
    BuildingRecord building;
    Plot plot;
    ReplacementTable replacements;
    bool keep_ground = false, exact = false;
    std::optional<Pos> project;              // gets the list of what is needed
    Box left;                                // where nothing is set up yet
    std::map<std::string, int> needed = {};  // items so far, and ...
    int to_dig = 0;                          // ... nodes in the way
};

// What nobody can dig makes room by itself: air, liquids, and the marks that picked apples leave.
inline bool makes_room(const ItemDef& node) { return node.buildable_to && !node.diggable; }

// Writes buildings into a buffer, all of the same materials.
class Placing {
public:
    // Nothing outside `bounds` changes. `cid` belongs to the replacements.
    Placing(const BuildPlan& buildplan, const Registry& content, VoxelBuffer& buffer, Box bounds,
            const ReplacementTable& replacements, const CidTable& cid);

    // `keep_ground`: grass of the plan becomes what the ground is made of.
    void generate_building(Plot& plot, const BuildingRecord& building, bool keep_ground, ExtraCalls& calls);
    // Sets up scaffolding instead, where the world differs from the plan. `exact`: no substitutes stay.
    Scaffolding generate_scaffolding(const Plot& plot, const BuildingRecord& building, bool keep_ground, bool exact);

private:
    // A name of a plan, and what becomes of its cells here.
    struct Material {
        enum class Rule : std::uint8_t { plain, keep, grass, dirt, torch };
        enum class Role : std::uint8_t { none, tree, chest, door, bed, workplace };

        const TurnedParam2* param2 = nullptr;  // as the building lies
        const std::vector<NodeId>* also_acceptable = nullptr;
        const std::string* special_chest = nullptr;
        ParamType2 turns = ParamType2::none;
        NodeId id = AIR;
        Rule rule = Rule::plain;
        Role role = Role::none;
        bool corner = false;  // of stairs
        bool construct_call = false;
        bool plain = true;  // there is nothing to it but its node
    };
    // What a column of land was before the building.
    struct Column {
        NodeId ground = AIR;
        bool snow = false;
        bool built = false;  // the building stands there already, and the land is no longer known
    };
    // How a plan lies in the world.
    struct Layout {
        Layout(const Plot& plot, const BuildingRecord& building);

        const Schematic& plan;
        Orientation orientation;
        Box box;  // in the world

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
    // What becomes of a cell where `there` stands now; `there` itself where it stays.
    Node decide(const Material& material, int param2, Node there, const Column& column) const;

    const BuildPlan& buildplan_;
    const Registry& content_;
    VoxelBuffer& buffer_;
    Box bounds_;
    const ReplacementTable& replacements_;
    CidTable cid_;
    NodeId grass_, snowy_grass_, snow_;
    NodeId support_, configured_support_, marker_;
    // The houses of a village have most names in common. The second ones are those of mirrored buildings.
    std::unordered_map<std::string, Material> known_[2];
};

}  // namespace hearthvale
