/*
 * These tests write tables as plain text through `Files`, then read them with `TableFile` or with
 * `Files` itself. They check that an entry is found again at the place `for_each` gave for it,
 * that damage is reported, and that changed entries join the rest of a table. Changes wait in
 * `Files` until `save` or `apply_all` brings them to disk, so several tests compare what is read
 * before and after that step.
 */
#include "engine/base/table_file.h"

#include <gtest/gtest.h>

#include <fstream>

#include "engine/base/files_test.h"
#include "engine/base/temporary_folder.h"

namespace hearthvale {
namespace {

struct TableFileTest : testing::Test {
    static constexpr const char* NAME = "houses";

    void put(const std::string& key, const Value& value, const std::string& name = NAME) {
        files.write_entry(name, key, [value] { return value; });
    }

    // The order of these three matters: `files` is built from the other two, and the folder is
    // removed last, after `files` is gone.
    const TemporaryFolder temporary;
    Log log;
    Files files{temporary.path, log};
};

}  // namespace

TEST_F(TableFileTest, ReadsWhatIsWanted) {
    // This is longer than the 262,144 bytes that `for_each` reads first, so the entry is cut off
    // and only complete after the second read.
    const std::string long_text(700'000, 'x');
    // The brackets and the escaped quotation mark inside strings must not end an entry early.
    files.write(
        NAME, "return {5, inn = {beds = 2, guests = {'a}', \"b\\\"}\\\\\", {c = '{'}}, sign = \"}\"},\n [\"1:2\"] = {" +
                  ("note = \"" + long_text + "\"}; last = true\n}\n"));
    save(files);
    TableFile table(files.open(NAME));
    std::map<std::string, TableFile::Place> places;
    std::map<std::string, Value> outlines;
    EXPECT_TRUE(table.for_each([&](const EntryOutline& entry, TableFile::Place place) {
        // The first entry has no key in the text, so its outline has nullopt and is filed under
        // "5" here.
        places[entry.key.value_or("5")] = place;
        outlines[entry.key.value_or("5")] = entry.value;
    }));
    EXPECT_EQ(outlines.size(), 4U);
    // `guests` and the table with `c` are left out, as an outline has no inner tables.
    EXPECT_EQ(outlines["inn"], Value(Value::Table{{"beds", 2}, {"sign", "}"}}));
    EXPECT_EQ(outlines["last"], Value(true));

    // The places were taken before this change, and `table` still holds the file it opened then.
    put("inn", "gone");
    save(files);
    const Value whole = *Value::parse(*files.read(NAME));
    EXPECT_EQ(whole["inn"], Value("gone"));
    EXPECT_EQ(*table.read(places["inn"])["guests"][2].text(), "b\"}\\") << "the file stays as it was";
    EXPECT_EQ(*table.read(places["1:2"])["note"].text(), long_text);
}

TEST_F(TableFileTest, DamageShows) {
    // Among these are a missing bracket, an open quotation mark, text after the end, a missing
    // comma, a wrong beginning and an empty file.
    for (const char* text : {"return {", "return {a = 1", "return {a = {b = 1}", "return {a = {b = '}}",
                             "return {a = 1} b", "return {a = 1 b = 2}", "b {a = 1}", ""}) {
        files.write(NAME, text);
        EXPECT_FALSE(TableFile(files.open(NAME)).for_each([](const EntryOutline&, TableFile::Place) {})) << text;
    }
    // A missing file counts as an empty table, not as a damaged one.
    EXPECT_TRUE(TableFile(files.open("none")).for_each([](const EntryOutline&, TableFile::Place) {}));
}

// Another thread writes the entries into the file while the game goes on and reads them.
TEST_F(TableFileTest, EntriesTakeTheirPlaces) {
    files.write(NAME, "return {5, a = {x = 1},  [\"b c\"] = {2, }, a = {x = 3}}");
    save(files);
    put("b c", 3);
    // The change of "b c" is now on its way to the disk, while "d-e" below is still waiting.
    // Reading has to show both, before and after the first one arrives.
    const auto first = files.take_changes();
    put("d-e", Value::table());
    const std::string both = R"(return {5, a = {x = 1}, ["b c"] = 3, a = {x = 3}, ["d-e"] = {}})";
    EXPECT_EQ(files.read(NAME), both);
    apply_all(first, temporary.path);
    EXPECT_EQ(files.read(NAME), both);
    // The key `a` stands twice in the file. The new value takes the first place and the second
    // entry goes, or else the old value would come back on reading.
    put("a", true);
    save(files);
    const std::string all = R"(return {5, a = true, ["b c"] = 3, ["d-e"] = {}})";
    EXPECT_EQ(files.read(NAME), all);
    EXPECT_EQ(Files(temporary.path, log).read(NAME), all);
    put("a", 1, "new");
    EXPECT_EQ(files.read("new"), "return {a = 1}");
}

// Another program or a faulty disk may damage a file while the game runs.
TEST_F(TableFileTest, DamageCostsOnlyWhatItHits) {
    // Doubled brackets stand for single ones in a format text, so `entry(2)` has `beds = {{x =
    // 1}}`.
    const auto entry = [](int n) {
        return fmt::format(R"(["{}:0"] = {{nr = {}, beds = {{{{x = 1}}}}, name = "a"}})", n, n);
    };
    // `second` stands between two sound entries, `end` follows the third, and `left` names the
    // keys that must survive.
    const struct {
        std::string second, end;
        std::vector<const char*> left;
    } cases[] = {
        {R"(["2:0"] = {nr = 2, beds = {x = 1}}, name = "a"})", "}", {"1:0", "3:0"}},  // an opening bracket is missing
        {R"(["2:0"] = {nr = 2, beds = {{x = 1}, name = "a"})", "}", {"1:0", "3:0"}},
        {R"(["2:0"] = {nr = 2, beds = {{x = 1}}, name = "a})", "}", {"1:0", "3:0"}},  // a quotation mark is missing
        {R"(["2:0"] = {nr)" + std::string(60, '\0') + "}", "}", {"1:0", "3:0"}},
        {entry(2), "", {"1:0", "2:0", "3:0"}},  // the file's last bracket is missing
        {entry(2), R"(, ["4:0"] = {nr = 4, be)", {"1:0", "2:0", "3:0"}},
    };
    for (const auto& [second, end, left] : cases) {
        const TemporaryFolder folder;
        Files files(folder.path, log);
        const std::string text = "return {" + entry(1) + ", " + second + ", " + entry(3) + end;
        std::ofstream(folder.path / NAME) << text;
        files.write_entry(NAME, "5:0", [] { return true; });
        Value expected = Value::table();
        // The first letter of the key is the entry's number: "3:0" gives `entry(3)`.
        for (const char* key : left)
            expected.set(key, Value::parse("{" + entry(key[0] - '0') + "}")->entries().begin()->second);
        expected.set("5:0", true);
        EXPECT_EQ(Value::parse(*files.read(NAME)), expected) << text;
        EXPECT_EQ(save(files).size(), 1U) << text;
        EXPECT_EQ(Value::parse(*files.read(NAME)), expected) << text;
        EXPECT_EQ(files.read(std::string(NAME) + ".damaged"), text);
        files.write_entry(NAME, "5:0", [] { return false; });
        // The first save has left a valid table on disk, so this one has nothing to report.
        EXPECT_TRUE(save(files).empty());
    }
}

}  // namespace hearthvale
