#include "mods/packages.h"

#include "all_packages.h"  // made by the build: the header of every package

namespace hearthvale {

// The packages load from top to bottom. A package that calls another one takes it as a parameter, so that the compiler
// checks this part of the order. The comments give the other reasons.
struct Packages::All {
    explicit All(Engine& e) : engine(e) {
        if (engine.settings.at_start("enable_earlier_villagers", false,
                                     "Villagers of earlier worlds live on, by their old commands."))
            earlier_villagers.emplace(load("earlier_villagers"), mobs, folkmind);
    }

    Engine& engine;
    std::vector<std::string> names;
    Engine& load(const std::string& name) {
        names.push_back(name);
        return engine;
    }

    PlayerApi player_api{load("player_api")};
    PlayerPhysics playerphysics{load("playerphysics")};
    Default default_{load("default"), player_api};
    Dye dye{load("dye")};
    Wool wool{load("wool"), dye};
    Stairs stairs{load("stairs")};
    Walls walls{load("walls"), default_};
    Doors doors{load("doors"), default_};
    Xpanes xpanes{load("xpanes"), doors};
    Bucket bucket{load("bucket")};
    Screwdriver screwdriver{load("screwdriver")};
    Farming farming{load("farming"), stairs};  // after `default`, which clears all decorations
    Flowers flowers{load("flowers")};          // after `default`, which clears all decorations
    Fire fire{load("fire")};                   // changes the coal block of `default`
    Tnt tnt{load("tnt")};                      // its explosions leave flames of `fire`
    Stamina stamina{load("stamina"), player_api};
    Beds beds{load("beds"), player_api};
    TabForm tabform{load("tabform"), default_};
    Creative creative{load("creative"), tabform};  // changes the hand of `default`
    SetHome sethome{load("sethome")};
    Boats boats{load("boats"), player_api};
    Carts carts{load("carts"), player_api};
    Archery archery{load("archery"), playerphysics};
    ItemLens itemlens{load("itemlens")};
    Minimap map{load("map")};
    MobileCrosshair mobile_crosshair{load("mobile_crosshair")};
    EnvSounds env_sounds{load("env_sounds")};
    AirGlide airglide{load("airglide"), player_api};
    DeathScreen death_screen{load("death_screen")};
    Oldstone oldstone{load("oldstone"), default_, stairs};
    Cottages cottages{load("cottages"), default_, stairs};  // uses the buckets, straw and wool that are registered
    GatesLong gates_long{load("gates_long"), default_};
    Homewares homewares{load("homewares"), default_};
    Mobs mobs{load("mobs"), default_, player_api, tnt};
    MobsAnimal mobs_animal{load("mobs_animal"), mobs, default_};
    Critters critters{load("critters"), mobs};
    MobsNpc mobs_npc{load("mobs_npc"), mobs, default_};
    CrawlerZombie crawlerzombie{load("crawlerzombie"), mobs};
    SurvivorZombie survivorzombie{load("survivorzombie"), crawlerzombie};
    WalkingZombie walkingzombie{load("walkingzombie"), crawlerzombie};
    BuildPlan buildplan{load("buildplan"), farming};  // offers the materials that are registered before it
    TownWeave townweave{load("townweave"), buildplan, default_, names};
    ZudazerOzarerUrivur zudazer_ozarer_urivur{load("zudazer_ozarer_urivur"), townweave};
    FolkMind folkmind{load("folkmind"), mobs, doors, player_api};
    TownWeaveFolk townweave_folk{load("townweave_folk"), mobs, townweave, folkmind, farming};
    std::optional<EarlierVillagers> earlier_villagers;
};

Packages::Packages(Engine& engine) : all_(std::make_unique<All>(engine)) {}
Packages::~Packages() = default;

PlayerApi& Packages::player_api() const { return all_->player_api; }
BuildPlan& Packages::buildplan() const { return all_->buildplan; }
TownWeave& Packages::townweave() const { return all_->townweave; }
FolkMind& Packages::folkmind() const { return all_->folkmind; }
const EarlierVillagers* Packages::earlier_villagers() const {
    return all_->earlier_villagers ? &*all_->earlier_villagers : nullptr;
}
const std::vector<std::string>& Packages::names() const { return all_->names; }

}  // namespace hearthvale
