/*
 * Puts the village package together, connects it to the engine's events, and finds the place where
 * players begin. Land can be generated only after the start event, which prepares the building
 * weights and creates the generator that new chunks are passed to. The start place is sought among
 * the planned villages, nearest first, and then adjusted to a spot with room for a player.
 */
#include "engine/base/package_files.h"
#include "engine/objects/objects.h"
#include "engine/objects/players.h"
#include "engine/terrain/terrain.h"
#include "engine/world/map.h"
#include "mods/townweave/building_list.h"
#include "mods/townweave/townweave.h"

namespace hearthvale {

// Members are built in the order in which the class declares them, whatever the order here. Many
// take others as arguments, so a new member must be declared after those it uses. The handlers
// below keep `this`, so the object must stay at its address.
TownWeave::TownWeave(Engine& engine, BuildPlan& buildplan, Default& default_, const std::vector<std::string>& packages,
                     const VillageConfig& given)
    : config(given),
      log(engine.log, config),
      types(engine.content, packages, log),
      materials(engine.content, buildplan.replacements, config, types),
      buildings(buildplan, types, log, PathInfo::read(package_files() / "townweave/townweave_path_info.data")),
      villages(engine.files),
      places(engine.terrain.seed(), config, types, buildings, villages),
      layout(config, log, types, buildings, places, materials, buildplan.replacements, engine.content),
      lone_houses(config, types, buildings, places, layout, villages, log),
      roads(villages),
      houses(villages, buildings),
      inhabitants(engine.random, villages, buildings, houses, roads),
      labels(engine, villages, buildings, houses),
      protection(engine, villages, places, buildings),
      pages(engine, *this),
      plot_marker(engine, config, villages, buildings, protection, pages, buildplan, labels),
      tw_generated_map(buildplan.save_restore.restore_data("tw_generated_map.data")),
      engine_(engine) {
    buildplan.warn.replace(
        [this](auto) { return [this](const std::string& text) { log.print(DEBUG_LEVEL_WARNING, text); }; });
    // Looks the village up with `find`, so that merely reading the list doesn't cause a save as
    // `change` does.
    buildplan.material_table.village_list = [this](const std::string& id) {
        const Village* village = villages.find(id);
        return village != nullptr ? &village->to_add_data.replacements : nullptr;
    };
    buildplan.material_table.change_village_list = [this](const std::string& id) {
        Village* village = villages.change(id);
        return village != nullptr ? &village->to_add_data.replacements : nullptr;
    };
    // Villages of older worlds have no inhabitants yet.
    villages.on_read = [this](const std::string& id) { inhabitants.assign_mobs(id); };
    register_nodes();
    register_village_types();
    register_commands();
    for (const BuildingEntry& building : village_buildings()) buildings.add_building(building);

    // Runs after the constructor has returned, so the objects behind the captured parameters must
    // still exist then. `mapgen_` is empty until this point, and the handler for new chunks relies
    // on it.
    engine.terrain.on_start.add([&](std::uint64_t) {
        buildings.init_weights();
        mapgen_.emplace(engine, buildplan, default_, *this);
    });
    engine.terrain.on_generated.add([this](const NewChunk& chunk) { mapgen_->generate(chunk); });
    engine.on_save.add([this] { villages.save_data(); });
    // Players begin in a village, and come back to life there when they have no bed.
    engine.players.start_place = [this, otherwise = engine.players.start_place] {
        const auto place = start_place();
        return place ? *place : otherwise();
    };
}

std::optional<Vec> TownWeave::start_place() const {
    constexpr int NEAR = 20;  // in chunks
    if (engine_.terrain.generator() == "bare") return {};
    std::vector<Village> planned;
    for (int x = -NEAR; x <= NEAR; ++x)
        for (int z = -NEAR; z <= NEAR; ++z)
            if (auto village = places.villages_at_point(chunk_corner({0, 0, 0}) + Pos{x, 0, z} * CHUNK_SIZE))
                planned.push_back(std::move(*village));
    // The distance from the origin is counted along the axes: a village at (100, -50) has 150 and
    // comes before one at (0, 160). Equal ones keep the order of the search.
    std::ranges::stable_sort(planned, {},
                             [](const Village& village) { return std::abs(village.vx) + std::abs(village.vz); });

    // Only once the land there is made is it known whether a village stands, and how high. Its middle lies on its main
    // road.
    for (const Village& village : planned) {
        const Pos middle{village.vx, Terrain::WATER_LEVEL + 1, village.vz};
        // Land is made for one village at a time, so none is made for those that come after the
        // first that stands.
        engine_.terrain.emerge({middle, middle});
        if (const VillageSummary* stands = villages.summary(village.id()))
            return room_to_stand({stands->vx, stands->vh + 1, stands->vz});
    }
    return {};
}

Vec TownWeave::room_to_stand(Pos feet) const {
    constexpr int ROOM = 2, NEAR = 5;
    constexpr Cuboid BODY{-0.35, 0, -0.35, 0.35, ROOM, 0.35};
    engine_.terrain.emerge({feet.below(2), feet.above(2)});
    const auto open = [&](Pos p) {
        for (int y = 0; y < ROOM; ++y)
            if (engine_.map.def(p.above(y)).walkable) return false;
        return true;
    };
    Pos up = feet;
    while (!open(up) && engine_.map.loaded(up)) ++up.y;
    // Nodes are centred on whole numbers, so feet in node 11 rest at a height of 10.5.
    const Vec above = Vec(up) - Vec(0, 0.5, 0);

    // One step up, such as onto snow, or down is no reason to look elsewhere.
    if (up.y <= feet.y + 1 && engine_.objects.safe_place(BODY, up, {up.below(), up})) return above;
    const Box around{feet - Pos{NEAR, 1, NEAR}, feet + Pos{NEAR, NEAR, NEAR}};
    engine_.terrain.emerge(around.grown(1));
    // When the box of 11 by 7 by 11 nodes has no safe place either, the spot found by climbing
    // straight up is used.
    return engine_.objects.safe_place(BODY, feet, around).value_or(above);
}

}  // namespace hearthvale
