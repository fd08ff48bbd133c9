#pragma once

#include <fmt/format.h>

#include <span>
#include <string_view>

#include "program/console/arguments.h"

namespace hearthvale {

// A row in a table of commands: what is typed, and the function that runs. What the function returns is printed, or
// "none" if it is empty; a void function prints nothing. Rows with the same name take different words.
struct Command {
    std::string_view name;
    std::string_view takes;
    std::string_view does;  // in a few words, for `help`
    Lines (*run)(Arguments&);

    std::string help() const { return fmt::format("{}{}{}: {}", name, takes.empty() ? "" : " ", takes, does); }
};

template <auto function>
Lines run(Arguments& arguments) {
    return arguments.call(function);
}

// For commands that dead players can't use at a terminal.
template <auto function>
Lines run_alive(Arguments& arguments) {
    arguments.need_alive();
    return run<function>(arguments);
}

// Each of these tables of commands has its own file. `all_commands` returns all their rows.
extern const std::span<const Command> world_commands;
extern const std::span<const Command> object_commands;
extern const std::span<const Command> player_commands;
extern const std::span<const Command> action_commands;
extern const std::span<const Command> content_commands;
extern const std::span<const Command> plan_commands;
extern const std::span<const Command> folk_commands;
std::vector<Command> all_commands();

}  // namespace hearthvale
