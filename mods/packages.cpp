#include "mods/packages.h"

#include "mods/default/default.h"
#include "mods/player_api/player_api.h"
#include "mods/playerphysics/playerphysics.h"
#include "mods/sample/sample.h"

namespace hearthvale {

// They load in this order: each stands behind those that it calls.
struct Packages::All {
    explicit All(Engine& e) : engine(e) {}

    Engine& engine;
    PlayerApi player_api{engine};
    PlayerPhysics playerphysics{engine};
    Default default_{engine, player_api};
    Sample sample{engine};
};

Packages::Packages(Engine& engine)
    : names_{"player_api", "playerphysics", "default", "sample"}, all_(std::make_unique<All>(engine)) {}
Packages::~Packages() = default;

}  // namespace hearthvale
