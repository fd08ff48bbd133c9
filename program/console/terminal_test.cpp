/*
 * Runs the terminal in a child process on a pseudoterminal, while the test plays the person: it
 * types keys and reads the screen through `person`. It waits for the expected text before it types
 * on, which keeps the two processes in step. The child reports its result as its exit status.
 */
#include "program/console/terminal.h"

#include <gtest/gtest.h>
#include <pty.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>

#include "engine/base/temporary_folder.h"
#include "program/console/console.h"

namespace hearthvale {
namespace {

// Returns what appears on the terminal's screen until it contains `text`.
std::string read_until(int screen, const std::string& text) {
    std::string seen;
    std::array<char, 4096> part;
    while (seen.find(text) == std::string::npos) {
        const ssize_t size = read(screen, part.data(), part.size());
        // Nothing more can be read, as when the child has ended. The mark makes this visible to a
        // caller that checks the result.
        if (size <= 0) return seen + "(the end)";
        seen.append(part.data(), static_cast<std::size_t>(size));
    }
    return seen;
}

void type(int terminal, const std::string& keys) {
    ASSERT_EQ(write(terminal, keys.data(), keys.size()), static_cast<ssize_t>(keys.size()));
}

}  // namespace

TEST(Terminal, PrintsAboveTheLineThatIsTyped) {
    int person = 0;
    const pid_t program = forkpty(&person, nullptr, nullptr, nullptr);
    ASSERT_GE(program, 0);
    if (program == 0) {
        setenv("TERM", "xterm", 1);
        using namespace std::chrono_literals;
        const EndSignal end;
        Terminal terminal(end);
        // Prints again and again while the line is being typed, so the unfinished line must come
        // back each time.
        const auto first = terminal.ask([&] {
            terminal.print({"a cow moos"});
            return 100ms;
        });
        terminal.print({"it is brown"});
        const auto again = terminal.ask([] { return 100ms; });
        const auto last = terminal.ask([] { return 100ms; });
        // `_exit` ends the child at once, so it doesn't go on with the other tests in its copy of
        // the process.
        _exit(first == "löok" && again == "löok" && !last ? 0 : 1);
    }
    read_until(person, "> ");
    // The ö is two bytes, which have to arrive as one letter.
    type(person, "löo");
    read_until(person, "> löo");
    read_until(person, "a cow moos\r\n> löo");
    type(person, "k\r");
    read_until(person, "it is brown\r\n> ");
    type(person, "\x1b[A\r");  // the up arrow, which brings back the previous line
    read_until(person, "\n> ");
    type(person, "\x04");  // Ctrl+D, which ends the input
    int status = -1;
    EXPECT_EQ(waitpid(program, &status, 0), program);
    EXPECT_EQ(status, 0);
    close(person);
}

TEST(Terminal, CtrlCSavesTheWorldAndSaysSo) {
    const TemporaryFolder folder;
    int person = 0;
    const pid_t program = forkpty(&person, nullptr, nullptr, nullptr);
    ASSERT_GE(program, 0);
    if (program == 0) {
        setenv("TERM", "xterm", 1);
        const EndSignal end;
        Game game({.world = folder.path, .generator = "bare"}, end);
        Console console(game);
        Terminal terminal(end);
        console.talk(terminal);
        // Status 0 tells the test that the game no longer runs.
        _exit(game.running() ? 1 : 0);
    }
    read_until(person, "\n> ");
    type(person, "\x03");  // Ctrl+C
    // The mark would mean that the program ended before it said "saved".
    EXPECT_EQ(read_until(person, "saved").find("(the end)"), std::string::npos);
    int status = -1;
    EXPECT_EQ(waitpid(program, &status, 0), program);
    EXPECT_EQ(status, 0);
    close(person);
}

}  // namespace hearthvale
