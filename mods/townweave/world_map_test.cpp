/*
 * Builds the map page around a player at the origin and counts exact pieces of its text.
 */
#include "mods/townweave/world_map.h"

#include <fstream>
#include <numbers>

#include "mods/townweave/townweave_test.h"

namespace hearthvale {

TEST(WorldMapTest, ShowsWhatLiesAroundAPlayer) {
    const TemporaryFolder folder;
    {
        // Serves to learn the number of gravel, and is gone before the second `Land` opens the
        // folder with the map file in it.
        const Land land(folder.path, 1, "bare");
        const int gravel = land.engine.content.id("default:gravel");
        // The entry without a key gets index 1, so the table is tile (0, 1). Tile (20, 0) lies
        // beyond the 12 tiles drawn to each side.
        std::ofstream(folder.path / "tw_generated_map.data")
            << "return {[0] = {[0] = " << gravel << ", {[26] = " << gravel << "}}, [20] = {[0] = " << gravel << "}}";
    }
    Land land(folder.path, 1, "bare");
    for (const auto& [x, type] : {std::pair{100, "orvel"}, {999, "forge"}, {1000, "orvel"}}) {
        Village village;
        village.vx = x;
        village.vz = 50;
        village.vs = 20;
        village.name = "Ham " + std::to_string(x);
        village.village_type = type;
        land.townweave.villages.add(village);
    }
    land.engine.start();
    Player* alice = land.engine.players.join("alice");
    alice->set_position({0, 8.5, 0});
    const auto map = [&] { return map_of_world(land.townweave, land.engine.content, *alice); };
    const auto times = [&](const std::string& part) {
        const std::string text = map();
        int count = 0;
        for (std::size_t at = text.find(part); at != std::string::npos; at = text.find(part, at + 1)) ++count;
        return count;
    };

    // At 0.005 form units per node, left is 0.005 * (100 - 10 + 1000) = 5.45 and top is 0.005 *
    // (1000 - 50 - 10) = 4.7.
    EXPECT_EQ(times("label[5.45,4.7;1]image[5.45,4.7;0.25,0.2;default_stone_brick.png]"), 1);
    EXPECT_EQ(times("1. Ham 100"), 1);
    EXPECT_EQ(times("Ham"), 1) << "a forge has no picture, and the other village is too far away";
    EXPECT_EQ(times("image[5.5,4.5;0.5,0.5;default_gravel.png]"), 1);
    EXPECT_EQ(times("image[5.5,4.1;0.5,0.5;default_gravel.png]"), 1);
    EXPECT_EQ(times("default_gravel.png"), 2);

    // For 359, the quarter is (3 + 1) % 4 = 0, so no turn is added; -1 wraps around to 359.
    for (const auto& [degrees, arrow] : {std::pair{0, "d0.png^[transformFYR90"},
                                         {95, "d0.png^[transformFYR180"},
                                         {269, "d80.png^[transformFYR270"},
                                         {359, "d80.png^[transformFY"},
                                         {-1, "d80.png^[transformFY"}}) {
        alice->rotation.y = degrees * std::numbers::pi / 180;
        EXPECT_EQ(times("image[4.95,4.85;0.4,0.4;" + escape_form(arrow) + "]"), 1) << degrees;
    }
}

}  // namespace hearthvale
