#include "program/console/terminal.h"

#include <readline/history.h>
#include <readline/readline.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <iostream>

namespace hearthvale {
namespace {

struct Typed {
    std::string text;
    bool at_end = false;
};
Typed typed_line;  // the editor hands its lines to a plain function

void take(char* line) {
    rl_callback_handler_remove();  // the next prompt comes when somebody asks
    typed_line.at_end = line == nullptr;
    if (!line) return;
    if (*line != '\0') add_history(line);
    typed_line.text = std::string(line) + '\n';
    std::free(line);
}

// While it lives, the terminal belongs to the editor.
struct Editing {
    Editing() { rl_callback_handler_install("> ", take); }
    ~Editing() { rl_callback_handler_remove(); }
};

volatile std::sig_atomic_t came_back = 0;  // from the background, where others have used the terminal

bool editing() { return RL_ISSTATE(RL_STATE_CALLBACK); }

}  // namespace

Terminal::Terminal(const EndSignal& end) : Input(STDIN_FILENO, end) {
    std::signal(SIGCONT, [](int) { came_back = 1; });
    rl_initialize();
    rl_inhibit_completion = 1;                          // it would offer the names of files
    rl_variable_bind("enable-bracketed-paste", "off");  // pasted lines are commands, one by one
}

std::optional<std::string> Terminal::ask(const std::function<void()>& meanwhile) {
    const Editing line;
    return next_line([&] {
        rl_check_signals();  // such as for another size of the window
        if (came_back != 0) {
            came_back = 0;
            rl_deprep_terminal();
            rl_prep_terminal(1);
            rl_forced_update_display();
        }
        meanwhile();
    });
}

void Terminal::read_more() {
    rl_callback_read_char();
    read_ += std::exchange(typed_line.text, {});
    at_end_ = typed_line.at_end;
}

void Terminal::print(const Lines& lines) {
    if (lines.empty()) return;
    if (editing()) rl_clear_visible_line();
    for (const std::string& line : lines) std::cout << line << '\n';
    std::cout.flush();
    if (editing()) rl_forced_update_display();
}

}  // namespace hearthvale
