/*
 * Checks EnvSounds from outside: the test places liquids and reads from the feed which sounds are
 * played, how loud and where.
 */
#include "mods/env_sounds/env_sounds.h"

#include "mods/game_test.h"

namespace hearthvale {
namespace {

struct EnvSoundsTest : GameTest {
    EnvSounds env_sounds{engine};
    EnvSoundsTest() { start(); }
};

TEST_F(EnvSoundsTest, LiquidsAreHeardFromTheirMiddle) {
    // Empties the feed first and then waits for one interval of the mod, so that older sounds
    // don't count.
    const auto sounds = [&] {
        engine.feed.take();
        wait(3.5);
        std::map<std::string, std::pair<double, Vec>> heard;
        for (const Event& event : engine.feed.take())
            if (const auto* played = std::get_if<SoundEvent>(&event))
                heard[played->sound.name] = {played->sound.gain, *played->place.at};
        return heard;
    };
    set({0, 9, 3}, "default:water_source");
    EXPECT_TRUE(sounds().empty()) << "still water";
    set({2, 9, 3}, "default:water_flowing");
    set({4, 9, 3}, "default:river_water_flowing");
    set({-4, 9, 0}, "default:lava_source");
    set({0, 9, 20}, "default:lava_source");
    // Two flowing nodes add 2 * 0.004 to the base of 0.04, and their middle is at x = (2 + 4) / 2
    // = 3. The lava at z = 20 is out of reach.
    const auto heard = sounds();
    ASSERT_EQ(heard.size(), 2U);
    EXPECT_NEAR(heard.at("env_sounds_water").first, 0.048, 1e-9);
    EXPECT_EQ(heard.at("env_sounds_water").second, (Vec{3, 9, 3}));
    EXPECT_EQ(heard.at("env_sounds_lava").first, 0.008);
    // These 121 nodes would give 0.04 + 121 * 0.004 = 0.524, which the maximum cuts to 0.4.
    for (Pos p{-5, 9, -5}; p.x <= 5; ++p.x)
        for (p.z = -5; p.z <= 5; ++p.z) set(p, "default:water_flowing");
    EXPECT_EQ(sounds().at("env_sounds_water").first, 0.4);
}

}  // namespace
}  // namespace hearthvale
