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

    EXPECT_NE(first.front().find("creative"), std::string::npos) << first.front();
    // With 7 slots in use, the payment fills the hotbar. With 8, there is no room for a gift.
    for (const int used_slots : {0, 7, 8}) {
        SCOPED_TRACE(fmt::format("{} slots are in use", used_slots));
        for (int slot = 1; slot <= used_slots; ++slot) game.player().inventory()->set("main", slot, "default:dirt 99");
        std::string heard;
        for (const std::string& line : greeting(game)) {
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
    }
    EXPECT_FALSE(game.engine().rules.is_creative("alice"));
    game.stop();
}

TEST(Greeting, SuggestsOnlyWhatIsPossible) {
    const TemporaryFolder folder;
    const EndSignal end;
    Game game({.world = folder.path, .generator = "bare", .scripted = true}, end);
    Console console(game);
    console.answer("join alice");
    console.answer("at 0 8.5 0");
    EXPECT_TRUE(greeting(game).back().starts_with("help lists")) << "there is nothing to try";

    // This farmer takes no gifts.
    console.answer(R"(spawn townweave_folk:npc 3 8.5 0 "return {initialized = true, )"
                   R"(occupation_name = 'townweave_folk:farmer', inventory = {'farming:seed_cotton 9'}}")");
    for (const int used_slots : {30, 31}) {
        for (int slot = 1; slot <= used_slots; ++slot) game.player().inventory()->set("main", slot, "default:dirt 99");
        const Lines lines = greeting(game);
        const bool has_room = used_slots < 31;  // for his payment and the goods
        EXPECT_EQ(std::count(lines.begin(), lines.end(), "    press Buy"), has_room ? 1 : 0) << used_slots;
        EXPECT_EQ(std::count(lines.begin(), lines.end(), "    press Nevermind"), 0);
    }
    game.stop();
}

}  // namespace hearthvale
