/*
 * Feeds an `Input` from a pipe, by lines and by bytes in turn, and then checks that a request to
 * end stops it.
 */
#include "program/console/input.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <array>
#include <csignal>

namespace hearthvale {

TEST(Input, GivesLinesUntilItsEndOrARequestToEnd) {
    const EndSignal end;
    std::array<int, 2> pipe_ends;
    ASSERT_EQ(pipe(pipe_ends.data()), 0);
    // With 10'000 bytes, this line takes several reads of 4096 bytes.
    const std::string text = "first\n\n" + std::string(10'000, 'x') + "\nlast";
    ASSERT_EQ(write(pipe_ends[1], text.data(), text.size()), static_cast<ssize_t>(text.size()));

    Input input(pipe_ends[0], end);
    EXPECT_EQ(input.next_line(), "first");
    EXPECT_EQ(input.next_line(), "");
    EXPECT_EQ(input.next_line()->size(), 10'000U);
    // The last line isn't complete yet, and `meanwhile` is called until the rest has come.
    int steps = 0;
    const auto meanwhile = [&] {
        // The first wait times out after 1 ms. Only the second call writes, so the test fails if
        // waiting isn't repeated.
        if (++steps == 2) {
            EXPECT_EQ(write(pipe_ends[1], "ing", 3), 3);
            close(pipe_ends[1]);
        }
        return std::chrono::milliseconds(1);
    };
    // "last" is in the buffer already, so just the 'i' has to wait.
    for (const char byte : {'l', 'a', 's', 't', 'i'}) EXPECT_EQ(input.next_byte(meanwhile), byte);
    EXPECT_GE(steps, 2);
    EXPECT_EQ(input.next_line(), "ng");
    EXPECT_FALSE(input.next_line());
    close(pipe_ends[0]);

    Input terminal(STDIN_FILENO, end);
    raise(SIGTERM);  // doesn't end the program while `end` exists
    EXPECT_TRUE(end.raised());
    EXPECT_FALSE(terminal.next_line());
}

}  // namespace hearthvale
