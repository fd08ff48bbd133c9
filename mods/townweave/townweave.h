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

// Villages and lone houses in new land. Packages that bring their own add their types first, then the buildings:
//
//     townweave.types.add_village_type({.name = "harbour", .min = 20, .max = 40});
//     townweave.buildings.add_building({.scm = "quay", .vxp_path = "harbours/schems/", .weight = {{"harbour", 1}}});
class TownWeave {
public:
    // `packages`: the names of those that have loaded, this one among them; the list stays and grows.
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
    // By x and z of each column of chunks, what its surface is like. Only other programs leave that in a world.
    const Value tw_generated_map;

    NodeId road_node;

    // ---- For packages that bring villagers.

    // A village was found and stored, with all who live there.
    Hook<void(const Village&)> new_village_spawned{[](const Village&) {}};
    // A part of a village stands in the map.
    Hook<void(Village&, Box)> part_of_village_spawned{
        [this](Village& village, Box part) { inhabitants.part_of_village_spawned(village, part); }};

    // The first place from there upwards where somebody has room to stand. The land is made for it.
    Vec room_to_stand(Pos feet) const;

private:
    void register_nodes();
    void register_village_types();
    void register_commands();
    // Tells who comes from a spawner.
    void mob_spanwer_on_rightclick(Pos pos, Actor clicker) const;
    // Above the ground of the village nearest to the middle of the world; nothing when none is near.
    std::optional<Vec> start_place() const;

    Engine& engine_;
    std::optional<VillageMapgen> mapgen_;  // once all node types are there
};

}  // namespace hearthvale
