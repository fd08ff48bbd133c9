#pragma once

#include <string>

#include "engine/base/hook.h"
#include "engine/engine.h"
#include "engine/objects/player.h"
#include "mods/buildplan/buildplan.h"
#include "mods/default/default.h"
#include "mods/townweave/buildings.h"
#include "mods/townweave/config.h"
#include "mods/townweave/layout.h"
#include "mods/townweave/lone_houses.h"
#include "mods/townweave/mapgen.h"
#include "mods/townweave/materials.h"
#include "mods/townweave/places.h"
#include "mods/townweave/plot_marker.h"
#include "mods/townweave/protection.h"
#include "mods/townweave/road_network.h"
#include "mods/townweave/village_store.h"
#include "mods/townweave/village_types.h"

namespace hearthvale {

// Villages and lone houses in new land. Packages that bring their own add their types first, then the buildings:
//
//     townweave.types.add_village_type({.name = "harbour", .min = 20, .max = 40});
//     townweave.buildings.add_building({.scm = "quay", .vxp_path = "harbours/schems/", .weight = {{"harbour", 1}}});
class TownWeave {
public:
    TownWeave(Engine& engine, BuildPlan& buildplan, Default& default_, const VillageConfig& config = {});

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
    Protection protection;
    PlotMarker plot_marker;
    // By x and z of each column of chunks, what its surface is like. Only other programs leave that in a world.
    const Value tw_generated_map;

    NodeId road_node;

    // ---- For those who live there.

    // A village was found and stored.
    Hook<void(const Village&)> new_village_spawned{[](const Village&) {}};
    // Gives jobs and beds to inhabitants; those who have theirs keep them, unless `repopulate`.
    Hook<void(Village&, bool repopulate)> assign_mobs{[](Village&, bool) {}};
    // Tells the beds and workplaces in a box whose they are.
    Hook<void(const Village&, Box)> prepare_metadata{[](const Village&, Box) {}};
    // A part of a village stands in the map.
    Hook<void(Village&, Box)> part_of_village_spawned{[](Village&, Box) {}};
    // A right click on the place from which an inhabitant comes.
    Hook<void(Pos, Actor clicker)> mob_spanwer_on_rightclick{[](Pos, Actor) {}};

private:
    void register_nodes();
    void register_village_types();
    // Above the ground of the village nearest to the middle of the world; nothing when none is near.
    std::optional<Vec> start_place() const;

    Engine& engine_;
    std::optional<VillageMapgen> mapgen_;  // once all node types are there
};

}  // namespace hearthvale
