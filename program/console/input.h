#pragma once

#include <functional>
#include <optional>
#include <string>

#include "program/console/end_signal.h"

namespace hearthvale {

// Lines from a pipe or a script.
class Input {
public:
    Input(int file, const EndSignal& end) : file_(file), end_(end) {}
    virtual ~Input() = default;

    // Nothing at the end of the input, or when the program is to end. `meanwhile` is called ten
    // times a second until the line is there.
    std::optional<std::string> next_line(const std::function<void()>& meanwhile = {});

protected:
    // Something has come: it goes to `read_`, or is the end.
    virtual void read_more();

    std::string read_;  // what has come and wasn't asked for yet
    bool at_end_ = false;

private:
    int file_;
    const EndSignal& end_;
};

}  // namespace hearthvale
