#pragma once

#include <chrono>
#include <functional>
#include <optional>
#include <string>

#include "program/console/end_signal.h"

namespace hearthvale {

// The input from a pipe, a script or a person. Its functions return nullopt at the end of the input, and when the
// program has to end.
class Input {
public:
    Input(int file, const EndSignal& end) : file_(file), end_(end) {}

    std::optional<std::string> next_line();
    // Called while there is nothing to read. Returns the time to wait before it is called again.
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
