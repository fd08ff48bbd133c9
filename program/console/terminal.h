#pragma once

#include <exception>

#include "program/console/input.h"
#include "program/console/print.h"

struct editline;
struct history;

namespace hearthvale {

// The terminal of a person, who can edit his line and find earlier ones again.
class Terminal {
public:
    explicit Terminal(const EndSignal& end);
    ~Terminal();
    Terminal(const Terminal&) = delete;
    Terminal& operator=(const Terminal&) = delete;

    // Returns the next line that the person types, or nullopt at the end of the input. Calls `meanwhile` as he types.
    std::optional<std::string> ask(const Input::Meanwhile& meanwhile);
    // Prints lines. While the person types, they appear above his line.
    void print(const Lines& lines);

private:
    // Called by the line editor for each key.
    static int next_key(editline* editor, wchar_t* key);
    // Sets up the terminal again after other programs may have changed it, or after its window has changed its size.
    void set_up_again();
    void clear_line();

    Input keys_;
    editline* editor_;
    history* earlier_;
    Input::Meanwhile meanwhile_;  // empty unless a line is being typed
    std::exception_ptr failure_;  // thrown by `meanwhile_`; the editor can't pass it on
};

}  // namespace hearthvale
