#include "program/console/greeting.h"

#include <gtest/gtest.h>

#include "engine/base/clock.h"
#include "engine/base/temporary_folder.h"
#include "engine/play/rules.h"
#include "program/console/console.h"

namespace hearthvale {

TEST(Greeting, ItsCommandsWorkAsTheyStand) {
    const TemporaryFolder folder;
    const EndSignal end;
    Settings settings;
    settings.set("creative_mode", "true");
    Game game({.world = folder.path, .seed = 1, .scripted = true}, settings, end);
    Console console(game);
    console.answer("join alice");

    const Lines lines = greeting(game, game.player());
    EXPECT_NE(lines.front().find("creative"), std::string::npos) << lines.front();
    std::string heard;
    for (const std::string& line : lines) {
        if (!line.starts_with(' ')) continue;
        SCOPED_TRACE(line);
        for (const std::string& answer : console.answer(std::string(trim(line)))) {
            EXPECT_TRUE(answer != "refused" && answer != "none" && !answer.starts_with("error")) << answer;
            heard += answer + "\n";
        }
        if (heard.ends_with("press Nevermind\n")) console.answer("press Nevermind");
        if (line.starts_with("    place")) console.answer("wait 3");
    }
    for (const char* part : {"folkmind:yes_no", "townweave:formspec_plotmarker"})
        EXPECT_NE(heard.find(part), std::string::npos) << heard;
    EXPECT_LT(game.engine().clock.time_of_day(), 0.5) << "nobody slept";
    EXPECT_FALSE(game.engine().rules.is_creative("alice"));
    game.stop();
}

}  // namespace hearthvale
