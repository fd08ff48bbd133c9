#pragma once

#include <chrono>
#include <functional>
#include <optional>
#include <string>

#include "program/console/end_signal.h"

namespace hearthvale {

// Reads from a pipe, a script or a person. Returns nullopt at the end of the input, and when the program has to end.
class Input {
public:
    Input(int file, const EndSignal& end) : file_(file), end_(end) {}

    std::optional<std::string> next_line();
    // Calls `meanwhile` until there is a byte. `meanwhile` returns the time to wait before it is called again.
    using Meanwhile = std::function<std::chrono::milliseconds()>;
    std::optional<char> next_byte(const Meanwhile& meanwhile);

private:
    // Returns whether anything could be read.
    bool read_more(const Meanwhile& meanwhile = {});

    int file_;
    const EndSignal& end_;
    std::string read_;  // what has been read but not returned yet
};

}  // namespace hearthvale
