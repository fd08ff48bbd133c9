#include "engine/base/table_file.h"

#include <gtest/gtest.h>

#include <istream>

#include "engine/base/files.h"
#include "engine/base/temporary_folder.h"

namespace hearthvale {
namespace {

struct TableFileTest : testing::Test {
    static constexpr const char* NAME = "houses";

    void put(const std::string& key, const Value& value, const std::string& name = NAME) {
        files.write_entry(name, key, [value] { return value; });
    }

    const TemporaryFolder temporary;
    Log log;
    Files files{temporary.path, log};
};

}  // namespace

TEST_F(TableFileTest, ReadsWhatIsWanted) {
    const std::string long_text(700'000, 'x');
    files.write(
        NAME, "return {5, inn = {beds = 2, guests = {'a}', \"b\\\"}\\\\\", {c = '{'}}, sign = \"}\"},\n [\"1:2\"] = {" +
                  ("note = \"" + long_text + "\"}; last = true\n}\n"));
    files.take_changes()();
    TableFile table(files.open(NAME));
    std::map<std::string, TableFile::Place> places;
    std::map<std::string, Value> outlines;
    EXPECT_TRUE(table.for_each([&](const EntryOutline& entry, TableFile::Place place) {
        places[entry.key.value_or("5")] = place;
        outlines[entry.key.value_or("5")] = entry.value;
    }));
    EXPECT_EQ(outlines.size(), 4U);
    EXPECT_EQ(outlines["inn"], Value(Value::Table{{"beds", 2}, {"sign", "}"}}));
    EXPECT_EQ(outlines["last"], Value(true));

    put("inn", "gone");
    files.take_changes()();
    const Value whole = *Value::parse(*files.read(NAME));
    EXPECT_EQ(whole["inn"], Value("gone"));
    EXPECT_EQ(*table.read(places["inn"])["guests"][2].text(), "b\"}\\") << "the file stays as it was";
    EXPECT_EQ(*table.read(places["1:2"])["note"].text(), long_text);
}

TEST_F(TableFileTest, DamageShows) {
    for (const char* text : {"return {", "return {a = 1", "return {a = {b = 1}", "return {a = {b = '}}",
                             "return {a = 1} b", "return {a = 1 b = 2}", "b {a = 1}", ""}) {
        files.write(NAME, text);
        EXPECT_FALSE(TableFile(files.open(NAME)).for_each([](const EntryOutline&, TableFile::Place) {})) << text;
    }
    EXPECT_TRUE(TableFile(files.open("none")).for_each([](const EntryOutline&, TableFile::Place) {}));
}

// Another thread writes them, while the game goes on.
TEST_F(TableFileTest, EntriesTakeTheirPlaces) {
    files.write(NAME, "return {5, a = {x = 1},  [\"b c\"] = {2, }, a = {x = 3}}");
    files.take_changes()();
    put("b c", 3);
    const auto first = files.take_changes();
    put("d-e", Value::table());
    const std::string both = R"(return {5, a = {x = 1}, ["b c"] = 3, a = {x = 3}, ["d-e"] = {}})";
    EXPECT_EQ(files.read(NAME), both);
    first();
    EXPECT_EQ(files.read(NAME), both);
    put("a", true);
    files.take_changes()();
    const std::string all = R"(return {5, a = true, ["b c"] = 3, ["d-e"] = {}})";
    EXPECT_EQ(files.read(NAME), all);
    EXPECT_EQ(Files(temporary.path, log).read(NAME), all);
    put("a", 1, "new");
    EXPECT_EQ(files.read("new"), "return {a = 1}");
}

}  // namespace hearthvale
