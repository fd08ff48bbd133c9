#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/base/node.h"
#include "engine/base/value.h"
#include "engine/base/vec.h"

namespace hearthvale {

// A piece of level ground: `pos` is its corner with the smallest x and z, at the height of the ground.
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

// A node that placing has written and somebody wants to know of.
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

// Where a building stands, and how. Who makes villages derives his own record from it.
struct Plot : GroundArea {
    static constexpr int ROAD = 0;

    int btype = ROAD;               // number of the building
    int brotate = 0;                // quarter turns
    bool mirror = false;            // along z, or along x where the building's `axis` says so
    int o = 0;                      // the side that faces the road: 0 low x, 1 high z, 2 high x, 3 low z
    NodeId road_material = IGNORE;  // of a road that has its own
    // Found while the building is written, each once, however many chunks it lies in. New ones come
    // last, so that an index stays good.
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

// What is left to do once the buffer with the buildings is in the map.
struct ExtraCalls {
    struct Tree {
        Pos pos;
        NodeId typ = AIR;   // the sapling
        bool snow = false;  // there was snow on the ground
    };
    struct Chest {
        Pos pos;
        NodeId typ = AIR;
        std::string typ_name;  // what the plan calls it, where that decides what is in it
        std::string building;  // the building's `typ`
        bool used = false;     // somebody's goods may be in it
    };

    std::map<NodeId, std::vector<Pos>> on_constr;
    std::vector<Tree> trees;
    std::vector<Chest> chests;
    std::vector<PlacedNode> beds;  // where heads lie
    std::vector<Pos> doors;        // of the kind that has its hinge on the other side
};

// Where `bed_nr` (0: nobody's) stands in front of a house, and where he looks, in degrees.
struct FrontPlace {
    Pos pos;
    int yaw = 0;
};
FrontPlace get_pos_in_front_of_house(const Plot& plot, int bed_nr = 0);

}  // namespace hearthvale
