#pragma once

#include <string>
#include <string_view>

#include "program/console/game.h"
#include "program/console/input.h"
#include "program/console/print.h"
#include "program/console/terminal.h"

namespace hearthvale {

// Reads commands, lets the game carry them out, and prints the results.
class Console {
public:
    explicit Console(Game& game) : game_(game) {}

    // Takes the commands of a person at a terminal. The world goes on while he types.
    void talk(Terminal& terminal);
    // Runs a script, and prints each command before its result.
    void perform(Input& input);

    // Whether a line of a script was no valid command, any line ended with an unexpected error, or the world failed
    // meanwhile.
    bool failed() const { return failed_; }

    // Runs a line. Returns its result, followed by what players have heard and seen meanwhile.
    Lines answer(const std::string& line);

private:
    Lines run(const std::string& line);
    // Returns a hint for a word that is no command.
    std::string hint_for(const std::string& name);

    Game& game_;
    bool failed_ = false;
};

}  // namespace hearthvale
