#pragma once

#include "program/console/input.h"
#include "program/console/print.h"

namespace hearthvale {

// The terminal of a person, who edits his line and finds his earlier ones again. There can be only one.
class Terminal : public Input {
public:
    explicit Terminal(const EndSignal& end);

    // The next line that he types behind a prompt.
    std::optional<std::string> ask(const std::function<void()>& meanwhile);
    // While he types, above his line.
    void print(const Lines& lines);

private:
    void read_more() override;
};

}  // namespace hearthvale
