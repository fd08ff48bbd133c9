/*
 * Lets a person type lines with libedit while the game goes on. `ask` runs `el_gets`, which
 * fetches keys through `next_key`; that waits for bytes with `meanwhile_` in its callback. When
 * this prints, `print` clears the unfinished line, writes, and has the editor draw the line again.
 * `meanwhile_` being set is the sign that a line is on the screen. Signals just raise a flag,
 * which `next_key` handles.
 */
#include "program/console/terminal.h"

#include <histedit.h>
#include <unistd.h>

#include <clocale>
#include <csignal>
#include <cwchar>
#include <iostream>

namespace hearthvale {
namespace {

constexpr const char* PROMPT = "> ";
constexpr int KEPT_LINES = 1000;

// A signal handler may do little more than set such a flag. The work is done in `next_key`,
// outside the handler.
volatile std::sig_atomic_t terminal_changed = 0;

}  // namespace

Terminal::Terminal(const EndSignal& end) : keys_(STDIN_FILENO, end) {
    // `mbrtowc` and `wcwidth` follow this locale; without it, letters such as ö might not be read
    // as UTF-8.
    std::setlocale(LC_CTYPE, "C.UTF-8");
    for (const int signal : {SIGCONT, SIGWINCH}) std::signal(signal, [](int) { terminal_changed = 1; });

    editor_ = el_init("hearthvale", stdin, stdout, stderr);
    el_set(editor_, EL_CLIENTDATA, this);
    el_set(editor_, EL_GETCFN, next_key);
    el_set(
        editor_, EL_PROMPT, +[](editline*) { return const_cast<char*>(PROMPT); });
    el_set(editor_, EL_EDITOR, "emacs");
    // These keys work as in a shell.
    for (const auto& [key, does] : {std::pair{"^R", "em-inc-search-prev"},
                                    {"^W", "ed-delete-prev-word"},
                                    {"\\e[1;5C", "em-next-word"},
                                    {"\\e[1;5D", "ed-prev-word"}})
        el_set(editor_, EL_BIND, key, does, nullptr);

    earlier_ = history_init();
    HistEvent event;
    ::history(earlier_, &event, H_SETSIZE, KEPT_LINES);
    el_set(editor_, EL_HIST, ::history, earlier_);
}

Terminal::~Terminal() {
    el_end(editor_);
    history_end(earlier_);
}

std::optional<std::string> Terminal::ask(const Input::Meanwhile& meanwhile) {
    meanwhile_ = meanwhile;
    int size = 0;
    // The terminal has to be set up before the prompt appears. Otherwise, keys that are typed between the two are lost.
    el_set(editor_, EL_PREP_TERM, 1);
    const char* const typed = el_gets(editor_, &size);
    meanwhile_ = {};
    // Emptied before it is thrown, so that the next call doesn't throw it again.
    if (failure_) std::rethrow_exception(std::exchange(failure_, {}));
    if (typed == nullptr || size <= 0) return {};
    std::string line(typed, static_cast<std::size_t>(size));
    if (line.back() == '\n') line.pop_back();
    HistEvent event;
    if (!line.empty()) ::history(earlier_, &event, H_ENTER, line.c_str());
    return line;
}

int Terminal::next_key(editline* editor, wchar_t* key) {
    Terminal* self = nullptr;
    el_get(editor, EL_CLIENTDATA, &self);
    std::mbstate_t state{};
    try {
        while (const auto byte = self->keys_.next_byte([self] {
            if (std::exchange(terminal_changed, 0) != 0) self->set_up_again();
            return self->meanwhile_();
        })) {
            // Bytes come singly, and `state` keeps the unfinished character: for the two bytes of
            // ö the first call returns -2 and the loop goes on, and the second returns 1.
            const std::size_t used = std::mbrtowc(key, &*byte, 1, &state);
            if (used <= 1) return 1;
            if (used == static_cast<std::size_t>(-1)) state = {};  // no valid UTF-8
        }
    } catch (...) {
        self->failure_ = std::current_exception();
    }
    // Tells the editor that the input has ended. After an exception, `ask` finds `failure_` set
    // and throws it.
    return 0;
}

void Terminal::set_up_again() {
    el_set(editor_, EL_PREP_TERM, 0);
    el_set(editor_, EL_PREP_TERM, 1);
    clear_line();
    el_resize(editor_);
    el_set(editor_, EL_REFRESH);
}

void Terminal::print(const Lines& lines) {
    if (lines.empty()) return;
    if (meanwhile_) clear_line();
    for (const std::string& line : lines) std::cout << line << '\n';
    std::cout.flush();
    if (meanwhile_) el_set(editor_, EL_REFRESH);
}

// The editor doesn't tell in which row of a long line the cursor stands, so it has to be worked out.
void Terminal::clear_line() {
    const LineInfoW* const line = el_wline(editor_);
    int columns = 0;
    el_get(editor_, EL_GETTC, "co", &columns);
    auto before = static_cast<int>(std::char_traits<char>::length(PROMPT));
    for (const wchar_t* c = line->buffer; c != line->cursor; ++c) before += std::max(0, wcwidth(*c));
    std::cout << '\r';
    // With 80 columns and 165 before the cursor, it stands 165 / 80 = 2 rows below the start of
    // the prompt.
    if (const int rows = before / std::max(1, columns); rows > 0) std::cout << fmt::format("\x1b[{}A", rows);
    std::cout << "\x1b[J" << std::flush;
}

}  // namespace hearthvale
