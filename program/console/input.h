#pragma once

#include <chrono>
#include <functional>
#include <optional>
#include <string>

#include "program/console/end_signal.h"

namespace hearthvale {

// The input from a pipe, a script or a person. Its functions return nullopt at the end of the input, and when the
// program has to end. `next_byte` first returns the bytes that were already read.
class Input {
public:
    Input(int file, const EndSignal& end) : file_(file), end_(end) {}

    std::optional<std::string> next_line();
    // Called before each wait for input. Returns the longest time to wait.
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
