#pragma once

#include <exception>

#include "program/console/input.h"
#include "program/console/print.h"

struct editline;
struct history;

namespace hearthvale {

// The terminal of a person, who edits his line and finds his earlier ones again.
class Terminal {
public:
    explicit Terminal(const EndSignal& end);
    ~Terminal();
    Terminal(const Terminal&) = delete;
    Terminal& operator=(const Terminal&) = delete;

    // The next line that he types behind a prompt.
    std::optional<std::string> ask(const Input::Meanwhile& meanwhile);
    // While he types, above his line.
    void print(const Lines& lines);

private:
    // The editor asks for keys.
    static int next_key(editline* editor, wchar_t* key);
    // Other programs may have changed the terminal, or its window has another size.
    void take_back();
    void clear_line();

    Input keys_;
    editline* editor_;
    history* earlier_;
    Input::Meanwhile meanwhile_;  // while a line is being typed
    std::exception_ptr failure_;  // of `meanwhile_`, which the editor can't pass on
};

}  // namespace hearthvale
