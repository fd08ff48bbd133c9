/*
 * Splits what players type into messages and commands, and sends the results through the feed. A
 * line is checked for length and encoding first. Without a leading slash it goes to everybody who
 * is connected; otherwise its first word picks a command, which runs only when the player has all
 * its privileges.
 */
#include "engine/play/chat.h"

#include <algorithm>

namespace hearthvale {
namespace {

// Counted in bytes, so a text of two-byte letters reaches the limit after 500 of them.
constexpr std::size_t LONGEST_LINE = 1000;

}  // namespace

Chat::Chat(Players& players, Privileges& privileges, Feed& feed)
    : players_(players), privileges_(privileges), feed_(feed) {
    add({.name = "help",
         .params = "[text]",
         .description = translate("Show the commands that you may use"),
         .func = [this](const std::string& player, const std::string& text) {
             // `help` sends its lines itself, and `typed` drops an empty reply.
             return help(player, text) ? "" : translate("There is no such command.");
         }});
}

bool Chat::help(const std::string& player, const std::string& text) {
    bool any = false;
    for (const ChatCommand& command : commands_) {
        std::string line = "/" + command.name + (command.params.empty() ? "" : " " + command.params);
        if (!command.description.empty()) line += ": " + command.description;
        const bool allowed = std::all_of(command.privs.begin(), command.privs.end(),
                                         [&](const std::string& needed) { return privileges_.has(player, needed); });
        // An empty `text` is found in each line, so a plain /help lists all that the player may
        // use.
        if (!allowed || line.find(text) == std::string::npos) continue;
        send(player, line);
        any = true;
    }
    return any;
}

void Chat::add(ChatCommand command) {
    // A replacement moves to the end of the list, so `help` shows it last.
    std::erase_if(commands_, [&](const ChatCommand& c) { return c.name == command.name; });
    commands_.push_back(std::move(command));
}

void Chat::send(const std::string& player, const std::string& text) {
    if (players_.find(player)) feed_.chat(player, text);
}

void Chat::send_all(const std::string& text) {
    for (const Player* player : players_.connected()) feed_.chat(player->name(), text);
}

void Chat::typed(Player& player, const std::string& text) {
    const std::string name = player.name();
    if (text.size() > LONGEST_LINE || !valid_utf8(text))
        return send(name, translate("That line is too long, or no readable text."));
    const std::string line = readable_line(text);
    if (!line.starts_with('/')) {
        if (!line.empty()) send_all("<" + name + "> " + line);
        return;
    }

    // Without a space, `end` is the length of the line. For "/help dig" it is 5: the word is the 4
    // characters "help", and "dig" remains as the parameters.
    const std::size_t end = std::min(line.find(' '), line.size());
    const std::string word = line.substr(1, end - 1);
    const auto command =
        std::find_if(commands_.begin(), commands_.end(), [&](const auto& c) { return c.name == word; });
    if (command == commands_.end()) return send(name, translate("There is no command /@1.", {word}));
    std::string missing;
    for (const std::string& privilege : command->privs)
        if (!privileges_.has(name, privilege)) missing += (missing.empty() ? "" : ", ") + privilege;
    if (!missing.empty()) return send(name, translate("You may not use /@1. You lack: @2", {word, missing}));
    const std::string reply = command->func(name, std::string(trim(std::string_view(line).substr(end))));
    if (!reply.empty()) send(name, reply);
}

}  // namespace hearthvale
