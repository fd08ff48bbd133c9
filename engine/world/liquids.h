#pragma once

#include <unordered_set>

#include "engine/world/map.h"

namespace hearthvale {

// Sources spread into free and floodable nodes, flowing liquid runs dry without one. Only nodes near
// a change are looked at.
class Liquids {
public:
    Liquids(Map& map, Registry& content);

    void wake(Pos pos);  // a node has changed: it and its neighbours may flow
    void wake(Box box);
    void step(double dtime);

private:
    Map& map_;
    Registry& content_;
    std::unordered_set<Pos> awake_;
};

}  // namespace hearthvale
