/*
 * Checks how settings take choices, both those given at the start and those made later through
 * `set`. The tests look at the stored texts, at the values that the code using a setting gets, and
 * at the warnings in the log. Each test has a fresh log from the fixture and makes its own
 * settings.
 */
#include "engine/base/settings.h"

#include <gtest/gtest.h>

#include "engine/base/describe.h"
#include "engine/base/errors.h"

namespace hearthvale {
namespace {

enum class Colour { red, green };
// `SettingText` counts up from 0 until a name is empty, so a number after the last colour must
// give an empty name.
std::string_view enum_name(Colour colour) {
    static constexpr std::string_view names[] = {"red", "green"};
    return pick_name(colour, names);
}

struct SettingsTest : testing::Test {
    // Returns the latest warning, or an empty text when nothing has been logged.
    std::string warning() const { return log.lines().empty() ? "" : log.lines().back().text; }
    Log log;
};

TEST_F(SettingsTest, ValuesAreUnderstoodInTheirUsualForms) {
    Settings settings(log);
    const Setting<bool> fly(settings, "fly", true, "");
    const Setting<double> speed(settings, "speed", 1.5, "");
    const Setting<Colour> colour(settings, "colour", Colour::red, "");
    struct Case {
        const char* key;
        const char* text;
        const char* value;  // afterwards
    };
    // The cases share one `Settings` and depend on their order: "maybe" is invalid and leaves the
    // "false" that "NO" has set.
    for (const Case& c : std::vector<Case>{{"fly", "off", "false"},
                                           {"fly", "Yes", "true"},
                                           {"fly", "0", "false"},
                                           {"fly", " on ", "true"},
                                           {"fly", "NO", "false"},
                                           {"fly", "maybe", "false"},
                                           {"fly", "", "false"},
                                           {"speed", " 2.50", "2.5"},
                                           {"speed", "fast", "2.5"},
                                           {"colour", "Green", "green"},
                                           {"colour", "blue", "green"}}) {
        SCOPED_TRACE(std::string(c.key) + "=" + c.text);
        settings.set(c.key, c.text);
        EXPECT_EQ(settings.find(c.key)->value, c.value);
        // Reads the `Setting` objects themselves, since their values are kept apart from the text
        // in `Declared`. The first letter of the key tells which one to read.
        const std::string in_use = c.key[0] == 'f'   ? SettingText<bool>::write(fly)
                                   : c.key[0] == 's' ? SettingText<double>::write(speed)
                                                     : SettingText<Colour>::write(colour);
        EXPECT_EQ(in_use, c.value);
    }
    // One for each invalid text: "maybe", the empty one, "fast" and "blue".
    EXPECT_EQ(log.lines().size(), 4U);
    EXPECT_EQ(warning(),
              R"(Invalid value for setting colour: "blue". Keeping "green". It takes one of "red", "green".)");
}

TEST_F(SettingsTest, AnInvalidValueAtTheStartGivesWayToTheDefault) {
    Settings settings(log, {{"speed", "fast"}});
    const Setting<double> speed(settings, "speed", 1.5, "");
    EXPECT_EQ(speed, 1.5);
    EXPECT_FALSE(settings.find("speed")->chosen);
    EXPECT_EQ(warning(), R"(Invalid value for setting speed: "fast". Using default "1.5". It takes a number.)");
}

TEST_F(SettingsTest, WhatIsTakenAtTheStartStaysUntilTheNextOne) {
    Settings settings(log, {{"depth", "7"}});
    // The choice is already applied when `at_start` returns, so the result is 7 and not the
    // default 3.
    EXPECT_EQ(settings.at_start("depth", 3.0, ""), 7);
    EXPECT_EQ(settings.find("depth")->value, settings.find("depth")->in_force);
    settings.set("depth", "8");
    EXPECT_EQ(settings.find("depth")->value, "8");
    EXPECT_EQ(settings.find("depth")->in_force, "7");
    EXPECT_THROW(settings.at_start("depth", 1.0, ""), LoadError) << "each has one place";
}

TEST_F(SettingsTest, UnknownKeysAreNamedWithTheNearestOne) {
    Settings settings(log, {{"enabel_pvp", "true"}});
    const Setting<bool> pvp(settings, "enable_pvp", true, "");
    // The misspelt choice is noticed only by `close`, as its setting might have been declared
    // later.
    EXPECT_EQ(warning(), "");
    settings.close();
    EXPECT_EQ(warning(), R"(There is no setting "enabel_pvp". The nearest is "enable_pvp")");
    settings.set("xyz", "1");
    // No known key is near enough to "xyz", so the warning ends without a suggestion.
    EXPECT_EQ(warning(), R"(There is no setting "xyz")");
}

}  // namespace
}  // namespace hearthvale
