/*
 * Sets up a small scripted game for tests: one engine and the packages that villages build on,
 * tied together by references. Members are built from top to bottom, so each package must stand
 * below those that it takes.
 */
#pragma once

#include "engine/engine.h"
#include "engine/terrain/terrain.h"
#include "mods/beds/beds.h"
#include "mods/cottages/cottages.h"
#include "mods/doors/doors.h"
#include "mods/farming/farming.h"
#include "mods/game_test.h"
#include "mods/player_api/player_api.h"
#include "mods/stairs/stairs.h"
#include "mods/townweave/townweave.h"

namespace hearthvale {

// A world with villages, and with the packages that they need.
struct Land {
    explicit Land(const std::filesystem::path& folder, std::uint64_t seed = 1, const std::string& generator = "hills")
        : engine({.world = folder, .seed = seed, .generator = generator, .scripted = true}) {}
    // Runs while the packages still exist, because members are destroyed only after this body.
    ~Land() { engine.stop(); }

    // Needs a world in which a village has been found, as `front` has no meaning for an empty
    // list.
    const Village& first_village() const {
        return *townweave.villages.find(townweave.villages.by_number().front()->id());
    }
    void emerge(int x, int z) { engine.terrain.emerge({{x, 0, z}, {x, 0, z}}); }

    Engine engine;
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    Stairs stairs{engine};
    Doors doors{engine, default_};
    Farming farming{engine, stairs};
    Beds beds{engine, player_api};
    Cottages cottages{engine, default_, stairs};
    BuildPlan buildplan{engine, farming};
    const std::vector<std::string> packages{"cottages", "seasons"};
    TownWeave townweave{engine, buildplan, default_, packages};
};

}  // namespace hearthvale
