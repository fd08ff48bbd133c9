/*
 * Runs the commands that a greeting suggests through a console and checks that they work. The
 * first test splits the greeting into sentences and their indented commands, changes the time and
 * the inventory, and then types the commands in order or partly reversed. Its two cases share one
 * world and one player, so the second starts with what the first has left. The second test looks
 * only at which suggestions appear when little or nothing is possible.
 */
#include "program/console/greeting.h"

#include <gtest/gtest.h>

#include "engine/base/clock.h"
#include "engine/base/temporary_folder.h"
#include "engine/play/rules.h"
#include "program/console/console.h"

namespace hearthvale {

TEST(Greeting, ItsCommandsWorkWheneverTheyAreTyped) {
    const TemporaryFolder folder;
    const EndSignal end;
    Game game({.world = folder.path, .seed = 3, .creative = true, .scripted = true}, end);
    Console console(game);
    console.answer("join alice");
    console.answer("privs +peaceful_player");  // new players at a terminal have this privilege

    const struct {
        int kinds;        // how many kinds of things she has when she is greeted
        int kinds_later;  // and when she tries what the greeting suggests
        const char* time_later;
        bool backwards;  // the visit comes first, but then she begins with the last suggestion
    } cases[] = {{0, 5, "time 0.95", true}, {8, 8, "time 0.6", false}};
    for (const auto& [kinds, kinds_later, time_later, backwards] : cases) {
        SCOPED_TRACE(time_later);
        const auto gather = [&](int count) {
            // Slots count from 1: a count of 5 fills slots 1 to 5, and 0 changes nothing. Slots
            // behind the last one keep what they held.
            for (int slot = 1; slot <= count; ++slot) game.player().inventory()->set("main", slot, "default:dirt 99");
        };
        gather(kinds);
        const Lines lines = greeting(game);
        EXPECT_NE(lines.front().find(game.engine().rules.is_creative("alice") ? "creative" : "survival"),
                  std::string::npos);
        std::vector<Lines> suggestions;
        for (const std::string& line : lines) {
            // An indented line is a command of the sentence before it. The greeting has to begin
            // with a sentence, since `back()` needs an element.
            if (line.starts_with(' '))
                suggestions.back().emplace_back(trim(line));
            else
                suggestions.emplace_back();
        }
        // Sentences without commands go, so that `commands.front()` below has something to return.
        std::erase_if(suggestions, [](const Lines& commands) { return commands.empty(); });
        // Suggestions A B C D become A D C B.
        if (backwards) std::reverse(std::next(suggestions.begin()), suggestions.end());

        gather(kinds_later);
        // She has put the first thing down again, and some iron lies behind it.
        if (backwards) {
            game.player().inventory()->set("main", 1, {});
            game.player().inventory()->set("main", 2, "default:iron_lump 3");
        }
        console.answer(time_later);
        // The world goes on for a minute, so a command that only worked at the moment of the
        // greeting would fail here.
        console.answer("wait 60");
        std::string heard;
        for (const Lines& commands : suggestions) {
            for (const std::string& command : commands) {
                SCOPED_TRACE(command);
                for (const std::string& answer : console.answer(command)) {
                    EXPECT_TRUE(answer != "refused" && !answer.starts_with("error")) << answer;
                    heard += answer + "\n";
                }
            }
            // The time of day begins again at 0 after midnight. A value below 0.5 after these
            // commands shows that the night was passed, not just that some time went by.
            if (commands.front() == "time 0.85") {
                EXPECT_LT(game.engine().clock.time_of_day(), 0.5) << "nobody slept";
            }
        }
        for (const char* part :
             {"folkmind:yes_no", "townweave:formspec_plotmarker", ": Thank you!\""})  // the latter ends a trade
            EXPECT_NE(heard.find(part), std::string::npos) << heard;
        EXPECT_EQ(heard.find("I don't need anything"), std::string::npos) << heard;  // this refuses a gift
    }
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
        // The second round puts the same stacks into the first 30 slots, so slot 31 alone makes
        // the difference.
        for (int slot = 1; slot <= used_slots; ++slot) game.player().inventory()->set("main", slot, "default:dirt 99");
        const Lines lines = greeting(game);
        const bool has_room = used_slots < 31;  // for his payment and the goods
        EXPECT_EQ(std::count(lines.begin(), lines.end(), "    press Buy"), has_room ? 1 : 0) << used_slots;
        EXPECT_EQ(std::count(lines.begin(), lines.end(), "    press Nevermind"), 0);
    }
    game.stop();
}

}  // namespace hearthvale
