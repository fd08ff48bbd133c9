/*
 * Checks how lines are split into words, that a written word reads back as the same text, and
 * which whole numbers are taken.
 */
#include "program/console/words.h"

#include <gtest/gtest.h>

#include "engine/base/item_stack.h"

namespace hearthvale {

TEST(Words, QuotesAndBracesHoldTogether) {
    const struct {
        const char* line;
        std::vector<std::string> words;
    } cases[] = {
        {"", {}},
        {"  set 1\t-2  3.5 default:stone ", {"set", "1", "-2", "3.5", "default:stone"}},
        {R"(file "two words" "")", {"file", "two words", ""}},
        {R"(file "\"a\\b\"\n\r")", {"file", "\"a\\b\"\n\r"}},
        {R"(submit name="Jane Doe" "a b=c d" x=5" empty=)", {"submit", "name=Jane Doe", "a b=c d", "x=5\"", "empty="}},
        {R"(give a:b 2 {text="a } \" b", x="1"} 3)", {"give", "a:b", "2", R"({text="a } \" b", x="1"})", "3"}},
    };
    for (const auto& c : cases) EXPECT_EQ(split_words(c.line), c.words) << c.line;
    // These fail for an unclosed quote, the unknown escape \t, or a closing brace that stands
    // within quotes.
    for (const char* line : {R"(file "a)", R"(file "a\")", R"(file "a\tb")", R"(file "\)", R"(give a {key="b}")"})
        EXPECT_THROW(split_words(line), CommandError) << line;
}

TEST(Words, NamesReadBackAsTheyAreWritten) {
    // `word` leaves some of these plain and quotes others; each has to come back as exactly one
    // word.
    for (const std::string name : {"default:stone", "", "two words", "a\"b\\", "{x}", "line\nbreak", "(1,9,3)"})
        EXPECT_EQ(split_words(word(name)), std::vector{name});
    EXPECT_EQ(word("(1,9,3)"), "(1,9,3)");
    EXPECT_EQ(word(""), "\"\"");
}

TEST(Words, WholeNumbersMustFit) {
    EXPECT_EQ(whole_number<std::uint64_t>("18446744073709551615"), 18446744073709551615U);
    EXPECT_EQ(whole_number<int>("-7"), -7);
    // 1.5 and 1e3 begin with a number but are refused, since it has to reach the end of the text.
    for (const char* text : {"", "x", "1.5", "1 ", "99999999999", "1e3"})
        EXPECT_THROW(whole_number<int>(text), CommandError) << text;
    // `std::from_chars` takes no minus for an unsigned type, so this doesn't wrap round to a huge
    // number.
    EXPECT_THROW(whole_number<std::uint64_t>("-1"), CommandError);
}

}  // namespace hearthvale
