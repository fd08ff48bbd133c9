#pragma once

#include "engine/engine.h"
#include "mods/folkmind/ways/openables.h"
#include "mods/folkmind/ways/pathfinder.h"
#include "mods/folkmind/ways/work_limiter.h"

namespace hearthvale {

// The ways of villagers: where they can walk, how they find a path, and the doors on it.
struct Ways {
    Ways(Engine& engine, Doors& doors)
        : walk_rules(engine.content, engine.map),
          pathfinder(walk_rules),
          searches(engine.clock, 10),
          openables(engine, doors) {}

    const WalkRules walk_rules;
    const Pathfinder pathfinder;
    WorkLimiter searches;  // spreads path searches over several steps of the game
    const Openables openables;
};

}  // namespace hearthvale
