#include "program/console/greeting.h"

#include <gtest/gtest.h>

#include <sstream>

#include "engine/base/clock.h"
#include "engine/base/temporary_folder.h"
#include "engine/objects/objects.h"
#include "mods/player_api/player_api.h"
#include "program/console/console.h"

namespace hearthvale {

TEST(Greeting, ItsCommandsWorkAsTheyStand) {
    const TemporaryFolder folder;
    const EndSignal end;
    Game game({.world = folder.path, .seed = 1, .scripted = true}, end);
    Console console(game);
    console.answer("join alice");
    // Somebody who lives there has gone to the bed that she would be shown.
    std::istringstream to_bed(split(things_to_try(game, game.player()).back(), '`')[3]);
    std::string place;
    Pos bed;
    to_bed >> place >> bed.x >> bed.y >> bed.z;
    const Entity* const owner = game.engine().objects.add("mobs_animal:cow", Vec(bed) + Vec{0, 2, 0});
    ASSERT_TRUE(owner && game.packages().player_api().seats.take(owner->id(), {bed}));

    const Lines lines = things_to_try(game, game.player());
    EXPECT_EQ(lines.size(), 5U);
    for (int i = 0; i < 200; ++i) game.engine().step(0.1);  // the villagers come while a person reads
    for (const std::string& line : lines) {
        const std::vector<std::string> parts = split(line, '`');
        for (std::size_t quoted = 1; quoted < parts.size(); quoted += 2) {
            SCOPED_TRACE(parts[quoted]);
            for (const std::string& answer : console.answer(parts[quoted]))
                EXPECT_TRUE(answer != "refused" && answer != "none" && !answer.starts_with("error")) << answer;
        }
    }
    EXPECT_EQ(game.engine().clock.time_of_day(), 0.9);
    for (int i = 0; i < 30; ++i) game.engine().step(0.1);
    EXPECT_LT(game.engine().clock.time_of_day(), 0.5) << "nobody slept";
    game.stop();
}

}  // namespace hearthvale
