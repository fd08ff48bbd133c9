#pragma once

#include <cstdint>

#include "engine/base/node.h"

namespace hearthvale {

class Log;
class Map;
class Registry;
struct NewChunk;
struct Rock;
struct Clay;

// Puts lenses of rock into the stone of new land, and patches of mud and silt along its shores. They follow from the
// chunk's seed and contents. Each lens or patch is written into the map by itself, without a copy of the whole chunk.
class Strata {
public:
    Strata(Map& map, Registry& content, Log& log);

    void generate_strati(const NewChunk& chunk) const;

private:
    void generate_stratus(const NewChunk& chunk, const Rock& rock) const;
    void generate_claylike(const NewChunk& chunk, const Clay& clay) const;

    Map& map_;
    Registry& content_;
    Log& log_;
    NodeId stone_, water_, sand_, dirt_, grass_;
};

}  // namespace hearthvale
