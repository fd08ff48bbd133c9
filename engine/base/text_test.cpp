/*
 * Checks the text functions by example, and also the text form and wear of item stacks, the order
 * of jobs, and how `Files` keeps its data. In the tests of `Files`, a write first waits in memory,
 * where `read` already sees it. It reaches the folder through `save`, or through `take_changes`
 * and `apply_all` when a test needs to act between the two steps. A second `Files` on the same
 * folder shows what is really on disk.
 */
#include "engine/base/text.h"

#include <gtest/gtest.h>

#include <fstream>

#include "engine/base/errors.h"
#include "engine/base/files_test.h"
#include "engine/base/item_stack.h"
#include "engine/base/jobs.h"
#include "engine/base/node.h"
#include "engine/base/temporary_folder.h"

namespace hearthvale {

TEST(Text, NumbersReadBackTheSame) {
    EXPECT_EQ(number_text(0.1), "0.1");
    EXPECT_EQ(number_text(-0.0), "0");
    EXPECT_EQ(number_text(12), "12");
    EXPECT_EQ(measured_text(-0.00001), "0");
    EXPECT_EQ(measured_text(1.23456), "1.2346");
    EXPECT_EQ(position_text(Pos{1, -2, 3}), "(1,-2,3)");
    EXPECT_EQ(parse_position("(1.5, -2,3)"), (Vec{1.5, -2, 3}));
    // Here brackets or a part are missing, or a part isn't a finite number.
    for (const char* bad : {"", "1,2,3", "(1,2)", "(1,2,x)", "(1,2,inf)", "(1,2,3"})
        EXPECT_FALSE(parse_position(bad)) << bad;
}

// The printed forms matter only for messages of failed tests. An empty stack shows as "none", and
// the outer pair of brackets around an optional comes from GoogleTest.
TEST(Text, FailedTestsShowWhatWasThere) {
    EXPECT_EQ(testing::PrintToString(std::vector<ItemStack>{"default:apple 3 wear=7", {}}),
              "{ default:apple 3 wear=7, none }");
    EXPECT_EQ(testing::PrintToString(std::optional(Pos{1, -2, 3})), "((1,-2,3))");
    // Nothing is rounded here: `measured_text` would show 1e-9 as "0" and hide why two positions
    // differ.
    EXPECT_EQ(testing::PrintToString(Vec{1.5, 0, 1e-9}), "(1.5,0,1e-09)");
    EXPECT_EQ(testing::PrintToString(Node(12, 3)), "12 3");
}

TEST(Text, CharactersStayWhole) {
    // The three characters take 1, 2 and 4 bytes. A limit of 6 falls into the last one, which is
    // dropped whole.
    EXPECT_EQ(cut_utf8("aé😀", 6), "aé");
    EXPECT_EQ(cut_utf8("aé😀", 2), "a");
    EXPECT_TRUE(valid_utf8("aé😀"));
    // In order: a byte that begins no character, a character cut off, a zero in two bytes, half of
    // a surrogate pair, and a code beyond the last one.
    for (const char* bad : {"\xff", "a\xc3", "\xc0\x80", "\xed\xa0\x80", "\xf5\x80\x80\x80"})
        EXPECT_FALSE(valid_utf8(bad));
}

TEST(Text, ControlCharactersAreSeenAndDontPass) {
    const std::string text = "a\tb\x1b\n<bob> c\x7f";
    // The escape character and the line break after it give one blank together, and the one for
    // the last character is trimmed.
    EXPECT_EQ(readable_line(text), "a b <bob> c");
    EXPECT_EQ(readable_text(text), "a b\n<bob> c");
    EXPECT_EQ(quote(text), R"("a\x09b\x1b\n<bob> c\x7f")");
    const std::string quoted = quote(text);
    std::string_view rest = quoted;
    EXPECT_EQ(take_quoted(rest), text);
    // `Value` has to read the form that `quote` writes, since serialized tables contain such
    // strings.
    EXPECT_EQ(Value::parse(quoted), Value(text));
}

TEST(Text, Patterns) {
    // The last star has to be extended: the "s" after it first meets the first "s" of "grass",
    // where the text hasn't ended yet.
    EXPECT_TRUE(matches_pattern("default:dirt_with_grass", "default:*_with_*s"));
    EXPECT_TRUE(matches_pattern("", "*"));
    // The pattern has to fit from the beginning of the text, not just somewhere in it.
    EXPECT_FALSE(matches_pattern("default:dirt", "dirt*"));
    // With ten arguments, "@10" has to give the tenth one and not the first with a "0" behind it.
    const std::vector<std::string> ten{"a", "b", "c", "d", "e", "f", "g", "h", "i", "j"};
    EXPECT_EQ(translate("Owned by @1 and @2", {"bob"}), "Owned by bob and @2");
    EXPECT_EQ(translate("@10 (@1) @(3) @(2 @@1 @@(2) @x @", ten), "j (a) c b @1 @(2) @x @");
    EXPECT_EQ(translate("@1 @@1"), "@1 @@1") << "nothing is filled in";
}

TEST(Text, MistypedWordsHaveANearestOne) {
    // An empty second word in the pairs below means that no name is near enough. "xyz" may differ
    // by one letter only, and so may the empty word, while the shortest name here has three.
    const std::vector<std::string> known{"help", "enable_pvp", "enable_damage", "dig", "mobs_animal.cow"};
    for (const auto& [word, meant] :
         std::vector<std::pair<const char*, const char*>>{{"hlep", "help"},
                                                          {"Dig", "dig"},
                                                          {"dgi", "dig"},
                                                          {"enabel-damage", "enable_damage"},
                                                          {"pvp", "enable_pvp"},
                                                          {"mobs_animal.cwo", "mobs_animal.cow"},
                                                          {"xyz", ""},
                                                          {"", ""}})
        EXPECT_EQ(nearest(word, known).value_or(""), meant) << word;
}

TEST(ItemStack, TextFormReadsBack) {
    // These needn't be written as `to_text` would write them, so the stacks are compared and not
    // the texts. The last one has a bare tab inside the quotation marks.
    for (const char* text : {"default:dirt", "default:dirt 12", "default:pick 1", "", "a:b wear=300",
                             R"(a:b 3 wear=1 {""="old", key="a \"b\"\n"})", "a:b {\"\tkey\"=\"x\"}"}) {
        const ItemStack stack(text);
        EXPECT_EQ(ItemStack::parse(stack.to_text()), stack) << text;
    }
    // A count of one is left out, and a blank at the end does no harm.
    EXPECT_EQ(ItemStack("default:gold_ingot 1 ").to_text(), "default:gold_ingot");
    // Refused are a second count, a count that is no number or negative, too much wear, a value
    // without quotation marks and an open bracket.
    for (const char* bad : {"a:b 1 2", "a:b x", "a:b wear=70000", "a:b {key=1}", "a:b {key=\"1\"", "a:b -1"})
        EXPECT_FALSE(ItemStack::parse(bad)) << bad;
}

TEST(ItemStack, ToolBreaksWhenWearWouldPassTheEnd) {
    ItemStack tool("a:tool");
    // A tool made for 200 uses survives 199 of them and is gone with the next. One made for a
    // single use goes at once.
    for (int use = 1; use <= 199; ++use) tool.add_wear(ItemStack::wear_of_use(200));
    EXPECT_FALSE(tool.empty());
    tool.add_wear(ItemStack::wear_of_use(200));
    EXPECT_TRUE(tool.empty());
    ItemStack match("a:match");
    match.add_wear(ItemStack::wear_of_use(1));
    EXPECT_TRUE(match.empty());
}

TEST(Jobs, RunInTheNextStepAtTheEarliestAndInOrder) {
    Clock clock;
    Jobs jobs(clock);
    std::string ran;
    jobs.after(0.2, [&] { ran += 'c'; });
    jobs.after(0, [&] {
        ran += 'a';
        jobs.after(0, [&] { ran += 'b'; });
    });
    // The first run does nothing, although two jobs with no delay would be due by the clock or
    // soon after. `b` is added while `a` runs and so waits for the third run, where it still comes
    // before `c`, which is due later.
    for (const char* by_then : {"", "a", "abc"}) {
        jobs.run_due();
        EXPECT_EQ(ran, by_then);
        clock.advance(100'000);
    }
}

TEST(Files, StayInTheirFolderAndReplaceOldOnesWhole) {
    const TemporaryFolder temporary;
    const auto& folder = temporary.path;
    Log log;
    Files files(folder, log);
    // These names lead out of the folder, are absolute, or mean the folder itself.
    for (const char* bad : {"../x", "/etc/x", "a/../../x", "", ".", "a/.."}) {
        files.write(bad, "no");
        EXPECT_FALSE(files.read(bad)) << bad;
    }
    files.write("sub/homes", "one");
    EXPECT_EQ(files.read("sub/homes"), "one");
    // Only `read` knows the new text so far, as nothing has been saved.
    EXPECT_FALSE(std::filesystem::exists(folder / "sub/homes"));
    save(files);
    EXPECT_TRUE(std::filesystem::exists(folder / "sub/homes"));

    // Names that can never be written are refused at once, or else each start would try them again.
    files.write("new", "one");
    files.write("new_folder/file", "one");
    const std::string too_long(300, 'x');
    // Some of these clash with files that are only waiting to be written: "new" can't be a folder
    // as well, and "new_folder" has to become one. "world.sqlite-wal" has the form of the name
    // SQLite gives to the write-ahead log beside its database. The last is longer than the 255
    // bytes that common file systems allow.
    for (const std::string bad : {"sub", "sub/homes/x", "new/x", "new_folder", "world.sqlite-wal", too_long.c_str()})
        files.write(bad, "no");
    save(files);
    EXPECT_EQ(files.read("new"), "one");

    files.set_aside("sub/homes");
    EXPECT_FALSE(files.read("sub/homes"));
    // The name is free again after `set_aside`, and the new text must not touch the old one kept
    // as ".damaged".
    files.write("sub/homes", "two");
    save(files);
    EXPECT_EQ(Files(folder, log).read("sub/homes.damaged"), "one");
    EXPECT_EQ(Files(folder, log).read("sub/homes"), "two");
}

// Another thread writes the files while the game goes on and reads them.
TEST(Files, ReadAsWrittenBeforeTheDiskHasThem) {
    const TemporaryFolder temporary;
    Log log;
    Files files(temporary.path, log);
    files.write("notes", "one");
    const auto first = files.take_changes();
    EXPECT_EQ(files.read("notes"), "one");
    // This newer text arrives while the older one is still on its way. When the older one reaches
    // the disk, `read` must not fall back to "one".
    files.write("notes", "two");
    apply_all(first, temporary.path);
    const auto second = files.take_changes();
    EXPECT_EQ(files.read("notes"), "two");
    apply_all(second, temporary.path);
    save(files);
    EXPECT_EQ(files.read("notes"), "two");
}

TEST(Files, KeepWhatDoesntRead) {
    const TemporaryFolder temporary;
    Log log;
    Files files(temporary.path, log);
    files.write("numbers", "1\nx\r\n\n2\n3");
    std::string read;
    // The function returns whether it could read the line. "x" is refused, which is logged once,
    // and the "3" without a line break isn't counted.
    files.read_lines("numbers", [&](const std::string& line) {
        const bool reads = parse_int(line).has_value();
        if (reads) read += line;
        return reads;
    });
    EXPECT_EQ(read, "12") << "the last line may be cut off";
    EXPECT_EQ(log.lines().size(), 1U);
    // Lines that couldn't be read are written back after the new ones, here "x" without its "\r"
    // and the unfinished "3".
    files.write_lines("numbers", "4\n");
    EXPECT_EQ(files.read("numbers"), "4\nx\n3");

    files.write("table", "return {a = 1}");
    EXPECT_EQ((*files.read_table("table"))["a"], Value(1));
    EXPECT_FALSE(files.read_table("none"));
    // The table breaks off, so `read_table` returns nothing and moves the file aside. The text is
    // then only found under ".damaged".
    files.write("table", "return {a = ");
    EXPECT_FALSE(files.read_table("table"));
    EXPECT_FALSE(files.read("table"));
    EXPECT_EQ(files.read("table.damaged"), "return {a = ");
}

// A file that counted as empty would lose what it holds with the next change.
TEST(Files, WhatCannotBeReadIsNotReplaced) {
    // The first one can't be read from its beginning, not even by root. The other one is missing, as with its disk.
    for (const char* target : {"/proc/self/mem", "nowhere"}) {
        SCOPED_TRACE(target);
        const TemporaryFolder temporary;
        Log log;
        const auto file = temporary.path / "table";
        std::filesystem::create_symlink(target, file);
        Files files(temporary.path, log);
        // An exception tells this apart from a missing file, for which `read_table` returns
        // nothing.
        EXPECT_THROW(files.read_table("table"), WorldError);
        files.write_entry("table", "new", [] { return 1; });
        EXPECT_THROW(save(files), WorldError);
        // Replacing the file would have put an ordinary one in place of the link, so the link
        // shows that nothing was overwritten.
        EXPECT_TRUE(std::filesystem::is_symlink(file));
    }
}

}  // namespace hearthvale
