/*
 * Checks the text forms of Value, and how records become values and text and are loaded again
 * through the list in their `fields`. Sample, Day and Errand are the records for this, and day()
 * loads a Day from text. Round trips go through to_value(), serialize() and parse() to
 * from_value(). The last test holds serialized() to the exact text that the way through a Value
 * gives.
 */
#include "engine/base/value.h"

#include <gtest/gtest.h>

#include "engine/base/serialized.h"

namespace hearthvale {

TEST(Value, WritesOneLineAndReadsItBack) {
    Value inner = Value::table();
    inner.set("x", 1);
    Value value = Value::list();
    value.push(5);
    value.push("a \"b\"\n");
    value.push(inner);
    value.set("name", "b");
    value.set("two words", true);
    value.set("end", 0.1);  // reserved words need quotes
    // The list ends at 3, so 9 lies beyond a gap and is written with its key, before the text keys
    // though it was set last.
    value.set(9.0, -2.5);
    const std::string text = value.serialize();
    EXPECT_EQ(text, R"(return {5, "a \"b\"\n", {x = 1}, [9] = -2.5, ["end"] = 0.1, name = "b", ["two words"] = true})");
    EXPECT_EQ(Value::parse(text), value);
    // Some keys merely begin with a reserved word; others, such as "not", "1st", "a-b" and the
    // empty one, need quotes. The table has a text key by the time of push(), which still puts
    // "after" under 1.
    for (const char* key : {"infotext", "order", "done", "end_", "nil0", "x", "_", "not", "1st", "a-b", ""}) {
        Value table = Value::table();
        table.set(key, true);
        table.push("after");
        EXPECT_EQ(Value::parse(table.serialize()), table) << key;
    }
    EXPECT_EQ(Value().serialize(), "return nil");
    EXPECT_TRUE(Value::parse("return nil")->is_nothing());
}

TEST(Value, ReadsOlderForms) {
    // `[2]` doesn't advance the count, so "first" gets 1. In `b`, nil takes place 2, and false is
    // found under 3.
    const auto value = Value::parse("return {\n [\"a\"] = 1e3; [2] = 'x', \"first\", b = {0x10, nil, false,},\n}\n");
    ASSERT_TRUE(value);
    EXPECT_EQ((*value)["a"].number(), 1000);
    EXPECT_EQ((*value)[1], Value("first"));
    EXPECT_EQ((*value)[2], Value("x"));
    EXPECT_EQ((*value)["b"][1].number(), 16);
    EXPECT_EQ((*value)["b"][3].boolean(), false);
}

TEST(Value, DamagedTextAnswersNothing) {
    // Far beyond the reader's limit of 100, so parsing must give up early instead of recursing
    // through all the brackets.
    const std::string deep(5000, '{');
    for (const std::string& text : {std::string("return {1, 2"), std::string("return os.exit()"), std::string("{} {}"),
                                    std::string("{a = }"), std::string("return {f = function() end}"),
                                    std::string("\"open"), std::string(""), std::string("{[{}] = 1}"), deep})
        EXPECT_FALSE(Value::parse(text)) << text.substr(0, 40);
}

TEST(Value, ReadsJson) {
    const auto value = Value::parse_json(R"({"secret": "a\u00e9\ud83d\ude00", "list": [1, null, true, {}]})");
    ASSERT_TRUE(value);
    EXPECT_EQ((*value)["secret"], Value("aé😀"));
    EXPECT_EQ((*value)["list"][3].boolean(), true);
    EXPECT_FALSE(Value::parse_json("{\"a\" 1}"));
    EXPECT_FALSE(Value::parse_json("{'a': [1}"));
}

enum class Mood { calm, angry };
std::string_view enum_name(Mood mood) { return pick_name(mood, {"calm", "angry"}); }

// Neither `unknown` nor `call` is in the list of fields. Keys that no field claims are kept in
// `unknown`, and `call` is neither shown nor saved.
struct Sample {
    int n = 4;
    Mood mood = Mood::calm;
    Value unknown;
    std::string text;
    std::optional<double> maybe;
    std::vector<Pos> places;
    std::map<std::string, bool> flags;
    std::function<void()> call;
    Value extra;

    // One template serves loading and saving, as `r` may be const or not. The order here doesn't
    // show in the output, which is sorted by key.
    static void fields(auto& r, auto&& field) {
        field("n", r.n);
        field("mood", r.mood);
        field("text", r.text);
        field("maybe", r.maybe);
        field("places", r.places);
        field("flags", r.flags);
        field("extra", r.extra);
    }
};

TEST(Describe, OneListOfFieldsShowsSavesAndLoads) {
    Sample sample;
    EXPECT_TRUE(changed_fields(sample).empty());
    sample.text = "a";
    sample.maybe = 0.5;
    sample.places = {{1, -2, 3}};
    sample.flags = {{"on", true}};
    sample.extra = 7;
    // `n` and `mood` still have their defaults and are missing here, while to_value() stores
    // defaults too.
    EXPECT_EQ(shown_table(changed_fields(sample)),
              R"({extra=7, flags={on=true}, maybe=0.5, places={(1,-2,3)}, text="a"})");
    Sample loaded;
    from_value(*Value::parse(to_value(sample).serialize()), loaded);
    EXPECT_EQ(shown(loaded), shown(sample));
    EXPECT_EQ(shown(std::map<int, double>{{1, 4}, {2, 1.5}}), "{4, 1.5}");
    EXPECT_EQ(shown(std::map<int, double>{{2, 4}, {3, 1.5}}), "{2=4, 3=1.5}");
    // `n` must be 4 after a value of another type and after numbers that no int can hold:
    // -3000000000 is below -2147483648.
    for (const char* text : {"\"no table\"", "{n = \"5\"}", "{n = 1e300}", "{n = -3000000000}"}) {
        from_value(*Value::parse(text), loaded);
        EXPECT_EQ(loaded.n, 4) << text;
    }
}

TEST(Describe, EnumsAreStoredByNameAndUnknownKeysAreKept) {
    Sample sample;
    from_value(*Value::parse("{mood = \"angry\", later = {1}, flags = {on = true, n = 1}}"), sample);
    EXPECT_EQ(sample.mood, Mood::angry);
    EXPECT_EQ(sample.flags, (std::map<std::string, bool>{{"on", true}})) << "what doesn't read is left out";
    EXPECT_FALSE(from_value(Value("sad"), sample.mood));
    EXPECT_EQ(to_value(sample)["mood"], Value("angry"));
    EXPECT_EQ(to_value(sample)["later"], *Value::parse("{1}"));
    EXPECT_EQ(to_value(sample)["n"], Value(4));
}

TEST(Describe, PairsAreReadWholeOrNotAtAll) {
    std::pair<std::string, int> pair("old", 1);
    // The first half would fit, but 'two' is no number, so "old" must survive.
    EXPECT_FALSE(from_value(*Value::parse("{'new', 'two'}"), pair));
    EXPECT_EQ(pair.first, "old");
    EXPECT_TRUE(from_value(*Value::parse("{'new', 2}"), pair));
    EXPECT_EQ(pair, std::pair(std::string("new"), 2));
}

struct Errand {
    std::string what;
    std::shared_ptr<Errand> before;  // the errand that goes on after this one
    static void fields(auto& r, auto&& field) {
        field("what", r.what);
        field("before", r.before);
    }
};

struct Day {
    std::map<int, std::string> hours;
    std::array<std::string, 3> pockets{"", "", "apple"};
    std::vector<std::optional<int>> beds;
    std::vector<std::shared_ptr<Errand>> errands;
    std::shared_ptr<Errand> usual;
    static void fields(auto& r, auto&& field) {
        field("hours", r.hours);
        field("pockets", r.pockets);
        field("beds", r.beds);
        field("errands", r.errands);
        field("usual", r.usual);
    }
};

Day day(const std::string& text) {
    Day day;
    from_value(Value::parse(text).value(), day);
    return day;
}

TEST(Describe, ListsAndMapsKeepTheirNumbers) {
    const char* const text =
        R"({beds = {4, [4] = 7}, hours = {[0] = "sleep", [22] = "rest"}, pockets = {"", "", "pear"}})";
    const Day read = day(text);
    EXPECT_EQ(read.hours, (std::map<int, std::string>{{0, "sleep"}, {22, "rest"}}));
    // Places 2 and 3 are filled as empty and left out again when saved, so `beds` gives the same
    // value as the text.
    EXPECT_EQ(read.beds, (std::vector<std::optional<int>>{4, {}, {}, 7}));
    EXPECT_EQ(read.pockets, (std::array<std::string, 3>{"", "", "pear"}));
    EXPECT_EQ(to_value(read)["hours"], Value::parse(text).value()["hours"]);
    EXPECT_EQ(to_value(read)["beds"], Value::parse(text).value()["beds"]);
    EXPECT_EQ(to_value(read)["pockets"], Value::parse(text).value()["pockets"]);

    // Keys that are no int drop out of `hours`, and those below 1, fractions and 1e300 out of
    // `beds`. In `pockets`, 5 is no text, so place 1 keeps its default; 9 is past the array, and
    // place 3 stays "apple".
    const Day damaged = day(R"({beds = {[-1] = 1, [0.5] = 2, 3, [1e300] = 4}, hours = {noon = "eat", [1e300] = "rest"},
                                pockets = {5, [2] = "nut", [9] = "egg"}})");
    EXPECT_TRUE(damaged.hours.empty());
    EXPECT_EQ(damaged.beds, (std::vector<std::optional<int>>{3}));
    EXPECT_EQ(damaged.pockets, (std::array<std::string, 3>{"", "nut", "apple"}));
}

TEST(Describe, WhatOwnersShareIsOneRecordAfterLoadingToo) {
    Day stored;
    stored.usual = std::make_shared<Errand>(Errand{"idle", {}});
    // The second errand has the same content as `usual` but is another object, so saving must tell
    // shared records from equal ones.
    stored.errands = {std::make_shared<Errand>(Errand{"greet", stored.usual}),
                      std::make_shared<Errand>(Errand{"idle", {}}), stored.usual};
    const std::string text = to_value(stored).serialize();
    const Day loaded = day(text);
    ASSERT_EQ(loaded.errands.size(), 3U);
    EXPECT_EQ(loaded.errands[0]->before, loaded.usual);
    EXPECT_EQ(loaded.errands[2], loaded.usual);
    EXPECT_NE(loaded.errands[1], loaded.usual) << "it is only alike";
    EXPECT_EQ(loaded.usual->what, "idle");
    EXPECT_EQ(to_value(loaded).serialize(), text);

    EXPECT_EQ(serialized(stored), text);

    // A damaged text may refer to the record that is just being read or to no record at all, or have another kind of
    // value in place of a record. None of these is loaded.
    const Day damaged = day(R"({errands = {{1, what = "a", before = 1}, "b", 7, 1}, usual = 8})");
    ASSERT_EQ(damaged.errands.size(), 2U);
    EXPECT_EQ(damaged.errands[0]->before, nullptr);
    EXPECT_EQ(damaged.errands[1], damaged.errands[0]);
    EXPECT_EQ(damaged.usual, nullptr);
}

TEST(Describe, IsSerializedAsItsValueIs) {
    const auto same = [](const auto& x) { EXPECT_EQ(serialized(x), to_value(x).serialize()); };
    Sample sample{
        .text = "a \"b\"\n", .maybe = 0.5, .places = {{1, -2, 3}, {}}, .flags = {{"end", true}, {"a b", false}}};
    same(sample);
    same(Sample{});
    same(std::vector<Sample>{sample, sample});
    // Unknown keys must be sorted in among the fields: "later" belongs between "flags" and
    // "maybe".
    sample.unknown = *Value::parse("{later = {1}, almost = 2}");
    same(sample);
    const auto shared = std::make_shared<Sample>(sample);
    same(std::vector{shared, std::make_shared<Sample>(), shared});
    // In the last text, 1 and 2 are written first as a list and then [-1], [0] and [4], though the
    // map begins with -1.
    for (const char* text : {"{}", "{beds = {[2] = 4, [4] = 7}, hours = {[0] = 'sleep', [22] = 'rest'}}",
                             "{hours = {[-1] = 'a', [0] = 'b', [1] = 'c', [2] = 'd', [4] = 'e'}}"})
        same(day(text));
    same(std::map<int, std::optional<int>>{{1, 1}, {2, {}}, {3, 3}});
    same(std::pair<int, std::string>(1, "a"));
    same(std::optional<int>());
    same(Vec(0.5, -0.0, 1e20));
}

}  // namespace hearthvale
