#include "mods/packages.h"

#include "mods/beds/beds.h"
#include "mods/bucket/bucket.h"
#include "mods/buildplan/buildplan.h"
#include "mods/creative/creative.h"
#include "mods/default/default.h"
#include "mods/doors/doors.h"
#include "mods/dye/dye.h"
#include "mods/farming/farming.h"
#include "mods/fire/fire.h"
#include "mods/flowers/flowers.h"
#include "mods/player_api/player_api.h"
#include "mods/playerphysics/playerphysics.h"
#include "mods/screwdriver/screwdriver.h"
#include "mods/sethome/sethome.h"
#include "mods/stairs/stairs.h"
#include "mods/stamina/stamina.h"
#include "mods/tabform/tabform.h"
#include "mods/tnt/tnt.h"
#include "mods/townweave/townweave.h"
#include "mods/walls/walls.h"
#include "mods/wool/wool.h"
#include "mods/xpanes/xpanes.h"
#include "mods/zudazer_ozarer_urivur/zudazer_ozarer_urivur.h"

namespace hearthvale {

// They load from top to bottom. Who calls another package is given it, so that the compiler checks
// that order; the other reasons stand beside the names.
struct Packages::All {
    explicit All(Engine& e) : engine(e) {}

    Engine& engine;
    PlayerApi player_api{engine};
    PlayerPhysics playerphysics{engine};
    Default default_{engine, player_api};
    Dye dye{engine};
    Wool wool{engine, dye};
    Stairs stairs{engine};
    Walls walls{engine};
    Doors doors{engine, default_};
    Xpanes xpanes{engine, doors};
    Bucket bucket{engine};
    Screwdriver screwdriver{engine};
    Farming farming{engine, stairs};  // its decorations and
    Flowers flowers{engine};          // these would be cleared by `default`
    Fire fire{engine};                // changes the coal block of `default`
    Tnt tnt{engine};                  // leaves flames of `fire`
    Stamina stamina{engine, player_api};
    Beds beds{engine, player_api};
    TabForm tabform{engine, default_};
    Creative creative{engine, tabform};  // changes the hand after `default`
    SetHome sethome{engine};
    BuildPlan buildplan{engine};  // its materials are those that are registered before it
    TownWeave townweave{engine, buildplan, default_};
    ZudazerOzarerUrivur zudazer_ozarer_urivur{townweave};
};

Packages::Packages(Engine& engine) : all_(std::make_unique<All>(engine)) {}
Packages::~Packages() = default;

BuildPlan& Packages::buildplan() const { return all_->buildplan; }
TownWeave& Packages::townweave() const { return all_->townweave; }

const std::vector<std::string>& Packages::names() {
    static const std::vector<std::string> names{
        "player_api", "playerphysics", "default", "dye",         "wool",     "stairs",  "walls",
        "doors",      "xpanes",        "bucket",  "screwdriver", "farming",  "flowers", "fire",
        "tnt",        "stamina",       "beds",    "tabform",     "creative", "sethome", "buildplan",
        "townweave",  "zudazer_ozarer_urivur"};
    return names;
}

}  // namespace hearthvale
