#pragma once

#include <string>
#include <string_view>

#include "program/console/game.h"
#include "program/console/input.h"
#include "program/console/print.h"
#include "program/console/terminal.h"

namespace hearthvale {

// Reads commands, lets the game carry them out and prints what came of it.
class Console {
public:
    explicit Console(Game& game) : game_(game) {}

    // A person at a terminal: he plays as `singleplayer`, and the world goes on while he thinks.
    void talk(Terminal& terminal);
    // A script: each command is repeated before its answer.
    void perform(Input& input);

    // Whether a line was no command or couldn't be carried out.
    bool failed() const { return failed_; }

    // What a line answers, and what players heard and saw meanwhile.
    Lines answer(const std::string& line);

private:
    Lines run(const std::string& line);
    // A hint for a word that is no command.
    std::string meant(const std::string& name);

    Game& game_;
    bool failed_ = false;
};

}  // namespace hearthvale
