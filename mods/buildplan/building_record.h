#pragma once

#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/describe.h"
#include "engine/terrain/schematic.h"

namespace hearthvale {

// How often a building is chosen, by village type. "single" stands for lone houses, and "fields" for the outskirts of
// medieval villages. Each building needs a village type besides these: a lone house belongs to the first one, which
// decides about its materials. The entries therefore keep the order in which they were written.
struct Weights : std::vector<std::pair<std::string, double>> {
    using vector::vector;

    double of(const std::string& village_type) const;
    std::string to_shown() const;
};

// The description of a building by the package that adds it. Many of the fields aren't used here, but by the packages
// that choose buildings and bring inhabitants.
struct BuildingEntry {
    std::string scm;       // path of the plan below `vxp_path`, without its ending
    std::string vxp_path;  // folder of the plan, such as "townweave/schems/"
    std::string typ;       // "house", "church", "field" ...; prices, jobs and loot depend on it
    Weights weight;
    std::optional<int> yoff;   // height of the lowest layer; 0 is the layer of the plot's ground
    std::vector<int> orients;  // sides of the plan that may face the road: 0 left, 1 near, 2 right, 3 far
    int axis = 0;              // 1: it is mirrored along x instead of z, because its plan was stored turned
    bool no_rotate = false;
    bool nomirror = false;
    int inh = 0;         // number of inhabitants; negative: people only work there
    int guests = 0;      // -n: the first n beds are the family's, all later ones are for guests
    int pervillage = 0;  // highest number in a village; 0: no limit
    std::string avoid;   // a building is never placed directly after one with the same word here
    std::string price;   // the items for which players buy it; empty: the usual price of its type
    bool is_ship = false;
    bool is_submerged = false;
    std::optional<Pos> vc_origin;  // added to all positions in a text plan of version 3

    static void fields(auto& r, auto&& field) {
        field("scm", r.scm);
        field("vxp_path", r.vxp_path);
        field("typ", r.typ);
        field("weight", r.weight);
        field("no_rotate", r.no_rotate);
        field("nomirror", r.nomirror);
        field("inh", r.inh);
        field("guests", r.guests);
        field("pervillage", r.pervillage);
        field("avoid", r.avoid);
        field("price", r.price);
        field("is_ship", r.is_ship);
        field("is_submerged", r.is_submerged);
        field("vc_origin", r.vc_origin);
    }
};

// The metadata, inventory and timer of one node in a plan.
struct MetaEntry {
    Pos pos;  // counted from the plan's lowest corner
    std::map<std::string, std::string> texts;
    std::map<std::string, std::vector<std::string>> inventory;  // by list: an item string for each slot
    std::optional<double> timer;                                // seconds left

    static void fields(auto& r, auto&& field) {
        field("x", r.pos.x);
        field("y", r.pos.y);
        field("z", r.pos.z);
        field("fields", r.texts);
        field("inventory", r.inventory);
        field("timer", r.timer);
    }
};

// A building plan in memory, ready to be placed. Positions in it are counted from the lowest corner of the plan as it
// is stored.
struct BuildingRecord {
    struct Bed {
        Pos pos;
        int param2 = 0;

        static void fields(auto& r, auto&& field) {
            field("x", r.pos.x);
            field("y", r.pos.y);
            field("z", r.pos.z);
            field("param2", r.param2);
        }
    };

    BuildingEntry entry;
    Schematic plan;            // each cell has a valid index into its `names`
    int rotated = 0;           // degrees by which the building was turned when it was stored
    int burried = 0;           // layers at or below the ground
    std::vector<int> orients;  // from the entry, else from `rotated`
    int axis = 0;
    int yoff = 1;               // from the entry, else from `burried`
    std::vector<Bed> bed_list;  // the heads of the beds
    std::vector<MetaEntry> metadata;

    // Returns the index of the name that empty cells have, which is the last "air" in the list of names, or nullopt
    // when there is none.
    std::optional<std::uint16_t> empty_cell() const;
    // Returns the index of a node name, and adds the name when the plan doesn't have it. Throws WorldError when the
    // plan has no room for another name.
    std::uint16_t name_index(const std::string& name);

    static void fields(auto& r, auto&& field) {
        BuildingEntry::fields(r.entry, field);
        field("size", r.plan.size);
        field("nodenames", r.plan.names);
        field("rotated", r.rotated);
        field("burried", r.burried);
        field("orients", r.orients);
        field("axis", r.axis);
        field("yoff", r.yoff);
        field("bed_list", r.bed_list);
    }
};

// Whether cells with that name leave the present node as it is.
inline bool keeps(const std::string& node) { return node == "ignore" || node == "tw:ignore"; }

// Returns a record of air for a structure that code makes. It is filled node by node and then placed like any other
// building.
BuildingRecord create_fake_vm(Pos size);
// Sets a node of such a record. Ignores positions outside it.
void fake_vm_set_node_at(BuildingRecord& record, Pos pos, const std::string& name, int param2 = 0);

}  // namespace hearthvale
