#include "program/console/console.h"

#include <chrono>
#include <iostream>

#include "engine/base/errors.h"
#include "engine/objects/players.h"
#include "engine/play/chat.h"
#include "engine/play/forms.h"
#include "program/console/command.h"
#include "program/console/form_view.h"
#include "program/console/greeting.h"

namespace hearthvale {
namespace {

constexpr std::size_t LONGEST_LINE = 1'000'000;

void print(const Lines& lines) {
    for (const std::string& line : lines) std::cout << line << '\n';
    std::cout.flush();
}

// Returns the words of a command. What somebody says is a single text, which needs no quotes.
std::vector<std::string> words_of(std::string_view line) {
    constexpr std::string_view SAY = "say ";
    if (!line.starts_with(SAY)) return split_words(line);
    line = trim(line.substr(SAY.size()));
    std::string_view rest = line;
    const auto quoted = take_quoted(rest);
    return {"say", quoted && rest.empty() ? *quoted : std::string(line)};
}

std::string error_line(const std::exception& e) { return "error: " + escape_log(e.what()); }

}  // namespace

std::vector<Command> all_commands() {
    std::vector<Command> all;
    // `help` lists the commands in this order: the actions of players come first.
    for (const auto rows : {action_commands, player_commands, object_commands, world_commands, plan_commands,
                            folk_commands, content_commands})
        all.insert(all.end(), rows.begin(), rows.end());
    return all;
}

std::string Console::hint_for(const std::string& name) {
    const Player* const player = game_.find_player();
    const Forms::Open* const form = player != nullptr ? game_.engine().forms.open(player->name()) : nullptr;
    if (form != nullptr && FormView(form->text).has_button(name)) return "; try press " + word(name);

    const std::vector<Command> commands = all_commands();
    for (const Command& command : commands)
        if (command.name == lower(name)) return "; try " + command.help();
    for (const ChatCommand& command : game_.engine().chat.commands())
        if (command.name == lower(name)) return "; try /" + command.name;

    // A command fits best when its name begins with the word. Otherwise, it fits the better, the earlier the word
    // stands in its description.
    const Command* found = nullptr;
    std::size_t first = std::string::npos;
    std::vector<std::string> names;
    for (const Command& command : commands) {
        names.emplace_back(command.name);
        const bool begun = command.name.starts_with(lower(name));
        const std::size_t place = begun ? 0 : (" " + lower(command.does)).find(" " + lower(name));
        if (place >= first) continue;
        first = place;
        found = &command;
    }
    if (const auto similar = nearest(name, names); found == nullptr && similar)
        found = &commands[static_cast<std::size_t>(std::find(names.begin(), names.end(), *similar) - names.begin())];
    if (found != nullptr) return "; try " + found->help();
    return form != nullptr ? "; form shows what the window waits for" : "; help lists them all";
}

Lines Console::run(const std::string& line) {
    if (line.size() > LONGEST_LINE) throw NoCommand("the line is too long");
    if (!valid_utf8(line)) throw NoCommand("the line is no valid UTF-8");
    if (line.starts_with('/')) {
        game_.engine().chat.typed(game_.player(), line);
        return {};
    }
    std::vector<std::string> words = words_of(line);
    const std::string name = words.front();
    words.erase(words.begin());

    // When several rows have the name, the one that has read most words tells what is wrong.
    std::optional<NoCommand> error;
    std::size_t most_read = 0;
    for (const Command& command : all_commands()) {
        if (command.name != name) continue;
        Arguments arguments(game_, words, std::string(command.name) + " " + std::string(command.takes));
        try {
            return command.run(arguments);
        } catch (const NoCommand& e) {
            if (arguments.words_read() < most_read) continue;
            most_read = arguments.words_read();
            error = e;
        }
    }
    throw error ? *error : NoCommand("there is no command " + word(name) + hint_for(name));
}

Lines Console::answer(const std::string& line) {
    Lines lines;
    try {
        lines = run(line);
    } catch (const std::exception& e) {
        lines = {error_line(e)};
        // A command that is refused is a normal result, and so is a person's typing error. Any other error makes the
        // whole run fail.
        const bool is_normal = dynamic_cast<const CommandError*>(&e) != nullptr &&
                               (game_.at_terminal() || dynamic_cast<const NoCommand*>(&e) == nullptr);
        failed_ = failed_ || !is_normal;
    }
    for (std::string& heard : game_.take_heard()) lines.push_back(std::move(heard));
    return lines;
}

void Console::perform(Input& input) {
    while (const auto text = input.next_line()) {
        const std::string line(trim(*text));
        if (line.empty() || line.starts_with('#')) continue;
        print({"> " + line});
        print(answer(line));
        if (!game_.running()) return;
    }
}

void Console::talk(Terminal& terminal) {
    using namespace std::chrono_literals;
    using std::chrono::steady_clock;
    terminal.print(game_.engine().players.singleplayer() ? answer("join singleplayer") : game_.take_heard());
    terminal.print(greeting(game_));
    auto next_step = steady_clock::now();
    const auto run_world = [&] {
        const auto now = steady_clock::now();
        // After a long pause, for example when the computer was asleep, the world only catches up on the last second.
        for (next_step = std::max(next_step, now - 1s); next_step <= now; next_step += 100ms) game_.run(0.1, 0.1);
        terminal.print(game_.take_heard());
        // The time until the next step is used to work ahead, in small parts, so that no key has to wait for all of it.
        if (steady_clock::now() < next_step && game_.engine().work_ahead()) return 0ms;
        return std::max(0ms, std::chrono::ceil<std::chrono::milliseconds>(next_step - steady_clock::now()));
    };
    while (game_.running()) {
        std::optional<std::string> text;
        try {
            text = terminal.ask(run_world);
        } catch (const WorldError& e) {
            // The game can't go on. The caller stops it, which saves as much as possible.
            terminal.print({"", error_line(e)});
            failed_ = true;
            return;
        }
        if (!text) {
            terminal.print({""});  // ends the line on which the prompt stands
            game_.stop();
            terminal.print(game_.take_heard());
            return terminal.print({"The world is saved."});
        }
        const std::string line(trim(*text));
        if (!line.empty() && !line.starts_with('#')) terminal.print(answer(line));
    }
}

}  // namespace hearthvale
