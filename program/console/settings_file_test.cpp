/*
 * Checks that settings are read and changed while comments, blank lines and unrelated lines stay.
 */
#include "program/console/settings_file.h"

#include <gtest/gtest.h>

namespace hearthvale {

TEST(SettingsFile, KeepsWhatPeopleWroteIntoIt) {
    const std::string text =
        "# My world\n\n  enable_pvp=false   # no fights\r\nmob_difficulty = 2\n#mob_difficulty = 5\nno choice";
    EXPECT_EQ(read_choices(text), (Choices{{"enable_pvp", "false"}, {"mob_difficulty", "2"}, {"no choice", ""}}));
    EXPECT_EQ(with_choice(text, "enable_pvp", "true"),
              "# My world\n\nenable_pvp = true   # no fights\r\nmob_difficulty = 2\n#mob_difficulty = 5\nno choice\n");
    // The last line of `text` has no line break, so one is added before the new setting.
    EXPECT_EQ(with_choice(text, "mobs_spawn", "true"), text + "\nmobs_spawn = true\n");
    EXPECT_EQ(with_choice("", "a", "1"), "a = 1\n");

    const std::string marked =
        "\xEF\xBB\xBF"
        "enable_pvp = false\n";
    EXPECT_EQ(read_choices(marked), (Choices{{"enable_pvp", "false"}}));
    // The mark goes when the first line is rewritten, since it belongs to neither key nor rest.
    EXPECT_EQ(with_choice(marked, "enable_pvp", "true"), "enable_pvp = true\n");
}

}  // namespace hearthvale
