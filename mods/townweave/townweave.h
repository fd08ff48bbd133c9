#pragma once

#include <string>

#include "engine/base/hook.h"
#include "engine/engine.h"
#include "engine/objects/player.h"
#include "mods/buildplan/buildplan.h"
#include "mods/default/default.h"
#include "mods/townweave/buildings.h"
#include "mods/townweave/config.h"
#include "mods/townweave/houses.h"
#include "mods/townweave/inhabitants.h"
#include "mods/townweave/labels.h"
#include "mods/townweave/layout.h"
#include "mods/townweave/lone_houses.h"
#include "mods/townweave/mapgen.h"
#include "mods/townweave/materials.h"
#include "mods/townweave/places.h"
#include "mods/townweave/plot_marker.h"
#include "mods/townweave/protection.h"
#include "mods/townweave/road_network.h"
#include "mods/townweave/village_pages.h"
#include "mods/townweave/village_store.h"
#include "mods/townweave/village_types.h"

namespace hearthvale {

// Puts villages and lone houses into new land. A package with village types of its own adds them first, then their
// buildings:
//
//     townweave.types.add_village_type({.name = "harbour", .min = 20, .max = 40});
//     townweave.buildings.add_building({.scm = "quay", .vxp_path = "harbours/schems/", .weight = {{"harbour", 1}}});
class TownWeave {
public:
    // `packages` lists the names of the loaded packages, including this one. It is kept by reference, since it grows
    // while others load.
    TownWeave(Engine& engine, BuildPlan& buildplan, Default& default_, const std::vector<std::string>& packages,
              const VillageConfig& config = {});

    VillageConfig config;
    const VillageLog log;
    VillageTypes types;
    Materials materials;
    Buildings buildings;
    VillageStore villages;
    VillagePlaces places;
    VillageLayout layout;
    LoneHouses lone_houses;
    RoadNetwork roads;
    Houses houses;
    Inhabitants inhabitants;
    Labels labels;
    Protection protection;
    VillagePages pages;
    PlotMarkerForm plot_marker;
    // The surface of the land for the world map, in tiles of 80 nodes a side, by their numbers in x and z. It is read
    // from a file that only other programs write.
    const Value tw_generated_map;

    NodeId road_node;

    // ---- For packages that bring villagers.

    // Called when a village was found and stored, with all of its inhabitants.
    Hook<void(const Village&)> new_village_spawned{[](const Village&) {}};
    // Called when the part of a village that lies in a new chunk was built.
    Hook<void(Village&, Box)> part_of_village_spawned{
        [this](Village& village, Box part) { inhabitants.part_of_village_spawned(village, part); }};

    // Returns the place nearest to `feet` where a player can stand, dry and unharmed. If there is none near it, returns
    // the lowest place above `feet` where he has room. The land there is made first if it is missing.
    Vec room_to_stand(Pos feet) const;

private:
    void register_nodes();
    void register_village_types();
    void register_commands();
    // Tells the player in the chat which inhabitant belongs to the spawner at `pos`.
    void mob_spanwer_on_rightclick(Pos pos, Actor clicker) const;
    // Returns a place on the ground in the village nearest to the middle of the world, or nullopt when there is none
    // near it.
    std::optional<Vec> start_place() const;

    Engine& engine_;
    std::optional<VillageMapgen> mapgen_;  // created at the start, when all nodes are registered
};

}  // namespace hearthvale
