#pragma once

#include <chrono>
#include <functional>
#include <optional>
#include <string>

#include "program/console/end_signal.h"

namespace hearthvale {

// What comes from a pipe, a script or a person. There is nothing more at its end, and when the program is to end.
class Input {
public:
    Input(int file, const EndSignal& end) : file_(file), end_(end) {}

    std::optional<std::string> next_line();
    // `meanwhile` is called until it is there, and says how long to wait before it is called again.
    using Meanwhile = std::function<std::chrono::milliseconds()>;
    std::optional<char> next_byte(const Meanwhile& meanwhile);

private:
    // Answers whether something has come.
    bool read_more(const Meanwhile& meanwhile = {});

    int file_;
    const EndSignal& end_;
    std::string read_;  // what has come and wasn't asked for yet
};

}  // namespace hearthvale
