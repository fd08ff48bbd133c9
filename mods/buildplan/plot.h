#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/base/node.h"
#include "engine/base/value.h"
#include "engine/base/vec.h"

namespace hearthvale {

// A piece of level ground. `pos` is its corner with the smallest x and z, at the height of the ground.
struct GroundArea {
    Pos pos;
    int bsizex = 0;
    int bsizez = 0;

    Box area() const { return {pos, pos + Pos{bsizex - 1, 0, bsizez - 1}}; }

    static void fields(auto& r, auto&& field) {
        field("x", r.pos.x);
        field("y", r.pos.y);
        field("z", r.pos.z);
        field("bsizex", r.bsizex);
        field("bsizez", r.bsizez);
    }
};

// A node of a placed building that other code needs to find, such as a bed.
struct PlacedNode {
    Pos pos;
    NodeId typ = AIR;
    int p2 = 0;
    Value unknown;

    static void fields(auto& r, auto&& field) {
        field("x", r.pos.x);
        field("y", r.pos.y);
        field("z", r.pos.z);
        field("typ", r.typ);
        field("p2", r.p2);
    }
};

// The place of a building or a road, and how the building is turned. Packages that make villages derive their own
// record from it.
struct Plot : GroundArea {
    static constexpr int ROAD = 0;

    int btype = ROAD;               // number of the building, or ROAD
    int brotate = 0;                // quarter turns
    bool mirror = false;            // along z, unless the building's `axis` says otherwise
    int o = 0;                      // the side that faces the road: 0 low x, 1 high z, 2 high x, 3 low z
    NodeId road_material = IGNORE;  // IGNORE: the road material of the village
    // The workplaces of villagers, found while the building is written. Each is listed once, even if the building
    // is written with several chunks. New ones are appended, so that indices stay valid.
    std::vector<PlacedNode> workplaces;

    static void fields(auto& r, auto&& field) {
        GroundArea::fields(r, field);
        field("btype", r.btype);
        field("brotate", r.brotate);
        field("mirror", r.mirror);
        field("o", r.o);
        field("road_material", r.road_material);
        field("workplaces", r.workplaces);
    }
};

// The work that is left once the buffer with the buildings has been written to the map.
struct ExtraCalls {
    struct Tree {
        Pos pos;
        NodeId typ = AIR;   // the sapling
        bool snow = false;  // there was snow on the ground
    };
    struct Chest {
        Pos pos;
        NodeId typ = AIR;
        std::string typ_name;  // the name on which its contents depend; empty: that of `typ`
        std::string building;  // the `typ` of the building
        bool used = false;     // may hold somebody's goods already
    };

    std::map<NodeId, std::vector<Pos>> on_constr;  // the nodes whose `on_construct` has to be called
    std::vector<Tree> trees;
    std::vector<Chest> chests;
    std::vector<PlacedNode> beds;  // the heads of the beds
    std::vector<Pos> doors;        // closed doors with the hinge on the right
};

struct FrontPlace {
    Pos pos;
    int yaw = 0;  // of somebody who stands there, in degrees
};
// Returns the place in front of a house that belongs to the bed `bed_nr`. `bed_nr` 0 is the place of the plot marker.
FrontPlace get_pos_in_front_of_house(const Plot& plot, int bed_nr = 0);

}  // namespace hearthvale
