#include "program/console/greeting.h"

#include <gtest/gtest.h>

#include <sstream>

#include "engine/base/clock.h"
#include "engine/base/temporary_folder.h"
#include "engine/objects/objects.h"
#include "engine/play/rules.h"
#include "mods/player_api/player_api.h"
#include "program/console/console.h"

namespace hearthvale {

TEST(Greeting, ItsCommandsWorkAsTheyStand) {
    const TemporaryFolder folder;
    const EndSignal end;
    Game game({.world = folder.path, .seed = 3, .creative = true, .scripted = true}, end);
    Console console(game);
    console.answer("join alice");
    console.answer("privs +peaceful_player");  // new players at a terminal have this privilege

    // A cow takes the bed that the first greeting suggests, so the next one has to suggest another.
    const Lines first = greeting(game);
    const auto sleep = std::find(first.begin(), first.end(), "    time 0.9");
    ASSERT_NE(sleep, first.end());
    std::istringstream to_bed(*std::next(sleep));
    std::string place;
    Pos bed;
    to_bed >> place >> bed.x >> bed.y >> bed.z;
    const Entity* const owner = game.engine().objects.add("mobs_animal:cow", Vec(bed) + Vec{0, 2, 0});
    ASSERT_TRUE(owner && game.packages().player_api().seats.take(owner->id(), {bed}));

    const Lines lines = greeting(game);
    EXPECT_NE(lines.front().find("creative"), std::string::npos) << lines.front();
    std::string heard;
    for (const std::string& line : lines) {
        if (!line.starts_with(' ')) continue;
        SCOPED_TRACE(line);
        for (const std::string& answer : console.answer(std::string(trim(line)))) {
            EXPECT_TRUE(answer != "refused" && !answer.starts_with("error")) << answer;
            heard += answer + "\n";
        }
        if (line.starts_with("    place")) console.answer("wait 3");
    }
    for (const char* part :
         {"folkmind:yes_no", "townweave:formspec_plotmarker", ": Thank you!\""})  // the latter ends a trade
        EXPECT_NE(heard.find(part), std::string::npos) << heard;
    EXPECT_LT(game.engine().clock.time_of_day(), 0.5) << "nobody slept";
    EXPECT_FALSE(game.engine().rules.is_creative("alice"));
    game.stop();
}

TEST(Greeting, SuggestsNothingWhereThereIsNothingToTry) {
    const TemporaryFolder folder;
    const EndSignal end;
    Game game({.world = folder.path, .generator = "bare", .scripted = true}, end);
    Console(game).answer("join alice");
    EXPECT_TRUE(greeting(game).back().starts_with("help lists"));
    game.stop();
}

}  // namespace hearthvale
