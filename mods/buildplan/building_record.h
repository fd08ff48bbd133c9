#pragma once

#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/describe.h"
#include "engine/terrain/schematic.h"

namespace hearthvale {

// How often a building is chosen, by village type; "single" stands for lone houses. In the order in
// which they were written.
struct Weights : std::vector<std::pair<std::string, double>> {
    using vector::vector;

    double of(const std::string& village_type) const;
    std::string to_shown() const;
};

// What somebody who adds a building says about it. The plan library reads where the plan is and how
// it lies; the rest is for those who choose buildings and live in them.
struct BuildingEntry {
    std::string scm;       // the plan's file without its ending ...
    std::string vxp_path;  // ... and its folder, such as "townweave/schems/"
    std::string typ;       // "house", "church", "field" ...: prices, jobs and loot go by it
    Weights weight;
    std::optional<int> yoff;   // height of the lowest layer above the plot's ground
    std::vector<int> orients;  // quarter turns that it may have towards its road
    int axis = 0;              // 1: the plan was stored turned, so that it is mirrored along x
    bool no_rotate = false;
    bool nomirror = false;
    int inh = 0;         // who lives there; below 0: they only work there
    int guests = 0;      // -n: behind the first n beds come those of guests
    int pervillage = 0;  // 0: any number
    std::string avoid;   // never next after a building with the same word
    std::string price;
    bool is_ship = false;
    bool is_submerged = false;
    std::optional<Pos> vc_origin;  // is added to all places in a text plan of version 3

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

// What one node of a plan holds.
struct MetaEntry {
    Pos pos;  // from the plan's lowest corner
    std::map<std::string, std::string> texts;
    std::map<std::string, std::vector<std::string>> inventory;  // item strings, one a slot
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

// A building plan in memory, ready to be placed. Places in it count from 0, from the lowest corner
// of the plan as it is stored.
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
    Schematic plan;            // each of its cells has a name in it
    int rotated = 0;           // degrees by which it was turned when it was stored
    int burried = 0;           // layers at or below the ground
    std::vector<int> orients;  // from the entry, else from `rotated`; so is ...
    int axis = 0;
    int yoff = 1;               // ... and this from `burried`
    std::vector<Bed> bed_list;  // as many spawners stand before the house
    std::vector<MetaEntry> metadata;

    // The index of the name under which empty cells stand: the last "air". Nothing when none is empty.
    std::optional<std::uint16_t> empty_cell() const;
    // The index of a name, which is added when the plan doesn't know it. Throws WorldError when it is full.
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

// Whether cells of that name leave standing what is there.
inline bool keeps(const std::string& node) { return node == "ignore" || node == "tw:ignore"; }

// For structures that code makes: a record of air to be filled node by node, and then placed like any
// other. Places outside take nothing.
BuildingRecord create_fake_vm(Pos size);
void fake_vm_set_node_at(BuildingRecord& record, Pos pos, const std::string& name, int param2 = 0);

}  // namespace hearthvale
