/*
 * Checks over several runs in one folder that lines keep their numbers when others come, go or
 * repeat, and that an old world without the file starts from the built-in list.
 */
#include <gtest/gtest.h>

#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/base/temporary_folder.h"
#include "engine/engine.h"
#include "mods/folkmind/talk/dialogue.h"

namespace hearthvale {
namespace {

struct LineNumbersTest : testing::Test {
    // Runs the game for a second, and returns the numbers that the lines get.
    std::vector<int> run(const std::vector<std::string>& lines) {
        Engine engine({.world = folder.path, .generator = "bare", .scripted = true});
        LineNumbers numbers(engine);
        engine.start();
        std::vector<int> given;
        for (const std::string& line : lines) given.push_back(numbers.number({.text = line, .tags = Info::Tags{"a"}}));
        engine.step(1);
        engine.stop();
        return given;
    }
    const TemporaryFolder folder;
};

TEST_F(LineNumbersTest, StayWithTheirLines) {
    using Numbers = std::vector<int>;
    EXPECT_EQ(run({"one", "two", "two\nlines", "two"}), (Numbers{1, 2, 3, 4}));
    EXPECT_EQ(run({"new", "two", "one"}), (Numbers{5, 2, 1}));
    // The second run has stored "new" as 5, so "newer" becomes 6. The three "two" take the stored
    // 2 and 4, and then the next place, 7.
    EXPECT_EQ(run({"newer", "two", "two", "two"}), (Numbers{6, 2, 4, 7}));
    EXPECT_EQ(run({"new", "newer", "two\nlines"}), (Numbers{5, 6, 3}));
}

TEST_F(LineNumbersTest, OfOldWorldsAreThoseOfTheirLines) {
    // This run moves the clock past 0. Otherwise the missing file would mean a new world, and
    // FIRST_LINES wouldn't be used.
    run({});
    std::filesystem::remove(folder.path / "folkmind_lines.txt");
    Engine engine({.world = folder.path, .generator = "bare", .scripted = true});
    LineNumbers numbers(engine);
    EXPECT_EQ(numbers.number({.text = "new", .tags = Info::Tags{"unisex"}}), 102);
    EXPECT_EQ(numbers.number({.text = "How are you doing?", .tags = Info::Tags{"unisex", "phase1"}}), 5);
}

}  // namespace
}  // namespace hearthvale
