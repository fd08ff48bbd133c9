/*
 * Checks on a small piece of land that markers find their building, that the search for neighbours
 * keeps to its limits, and that the workplaces of a neighbour are offered to a house which has
 * none. The village has two plots, and the markers are placed just inside and just outside the
 * reach of a search with radius 40 around (0, 9, 0).
 */
#include "mods/townweave_folk/homes/plot_markers.h"

#include "engine/world/map.h"
#include "mods/townweave/townweave_test.h"

namespace hearthvale {
namespace {

TEST(PlotMarkersTest, KnowTheirHousesAndEachOther) {
    const TemporaryFolder folder;
    Land land(folder.path, 1, "bare");
    Engine& engine = land.engine;
    TownWeave& townweave = land.townweave;
    const WalkRules rules{engine.content, engine.map};
    const Locations locations{engine, rules, land.default_.player_api};
    const PlotMarkers markers{engine.map, locations, townweave.houses};
    engine.start();
    // The searched box ends at 40, and one more node is needed for the marker that lies too far
    // away.
    engine.terrain.emerge({{-41, 0, -41}, {41, 20, 41}});

    const int house = land.buildplan.buildings.begin()->first;
    Village village;
    village.to_add_data.bpos.resize(2);
    // Plot numbers count from 1, so this is plot 2 of the markers below, and plot 3 doesn't exist.
    village.to_add_data.bpos[1].btype = house;
    village.to_add_data.bpos[1].workplaces = {{.pos = {5, 9, 5}}};
    townweave.villages.add(village);
    const auto put = [&](Pos pos, int plot) {
        engine.map.set(pos, engine.content.id("townweave:plotmarker"));
        engine.map.meta(pos).set("village_id", village.id());
        engine.map.meta(pos).set("plot_nr", plot);
    };
    put({0, 9, 0}, 2);
    put({40, 10, 0}, 2);
    put({0, 8, 3}, 3);   // there is no such plot
    put({0, 11, 0}, 2);  // too high
    put({41, 9, 0}, 2);  // too far

    const auto data = markers.get_townweave_building_data({0, 9, 0});
    EXPECT_EQ(data.building_data, townweave.buildings.find(house));
    EXPECT_EQ(data.building_type, data.building_data->entry.typ);

    const auto found = markers.find_plotmarkers({0, 9, 0}, 40, true);
    ASSERT_TRUE(found && found->size() == 2);
    EXPECT_EQ((*found)[0].pos, Pos(0, 8, 3));
    EXPECT_EQ((*found)[0].building_type, "");
    EXPECT_FALSE((*found)[0].building_pos_data);
    EXPECT_EQ((*found)[1].pos, Pos(40, 10, 0));
    EXPECT_EQ((*found)[1].workplaces.size(), 1);
    // The marker in the middle is now counted as well.
    EXPECT_EQ(markers.find_plotmarkers({0, 9, 0}, 40, false)->size(), 3);
    EXPECT_FALSE(markers.find_plotmarkers({500, 9, 0}, 40, false)) << "nothing is known of land that isn't there";

    // The first plot has no workplaces of its own, so the only one must come from the neighbour at
    // (40, 10, 0).
    const auto workplaces = PlotMarkers::workplaces("house", village.to_add_data.bpos[0], *found);
    ASSERT_EQ(workplaces.size(), 1);
    EXPECT_EQ(workplaces[0].node_pos, Pos(5, 9, 5));
    EXPECT_TRUE(workplaces[0].surrounding_workplace);
    EXPECT_EQ(workplaces[0].building_type, data.building_type);
}

}  // namespace
}  // namespace hearthvale
