#pragma once

#include "engine/terrain/terrain.h"
#include "engine/world/map.h"
#include "engine/world/voxel_buffer.h"
#include "mods/buildplan/buildplan.h"
#include "mods/folkmind/folkmind.h"
#include "mods/game_test.h"
#include "mods/packages.h"
#include "mods/townweave/townweave.h"

namespace hearthvale {

// A test in the whole game, with one building of the villages at a time.
struct HouseTest : GameTest {
    static constexpr int GROUND = 8;

    // No creatures spawn, since they would stand in people's way.
    HouseTest() : GameTest({{"mobs_spawn", "false"}}) {
        buildplan.warn.replace([](auto) { return [](const std::string& text) { ADD_FAILURE() << text; }; });
        start();
    }

    // Levels the ground, which removes the previous building, and puts up this one. Returns its lowest corner.
    Pos build(const BuildingRecord& building, const BuildPlan::Placement& how = {}) {
        constexpr int LARGEST = 40;
        const Box site{{-1, GROUND - LARGEST / 2, -1}, {LARGEST, GROUND + LARGEST, LARGEST}};
        engine.terrain.emerge(site);
        VoxelBuffer buffer(site);
        site.for_each([&](Pos p) { buffer.set(p, p.y > GROUND ? AIR : id("default:stone")); });
        engine.map.write(buffer);
        const Pos corner{0, GROUND + building.yoff, 0};
        EXPECT_EQ(buildplan.place_building_from_file_or_cache(corner, {}, building.entry.vxp_path + building.entry.scm,
                                                              {}, how, &building),
                  "");
        return corner;
    }

    Packages packages{engine};
    BuildPlan& buildplan = packages.buildplan();
    const Buildings& buildings = packages.townweave().buildings;
    FolkMind& folkmind = packages.folkmind();
    const WalkRules& rules = folkmind.ways.walk_rules;
};

}  // namespace hearthvale
