/*
 * Lets players set a home and return to it by command or through the methods. A new home goes into
 * the metadata of the player, while those from the file are read once into `homes_` and serve as a
 * fallback in `get`. Setting a home drops the entry from `homes_` and from the file. The commands
 * keep a pointer to this object, so it has to stay in place while they can be called.
 */
#include <fmt/format.h>

#include "engine/base/files.h"
#include "engine/engine.h"
#include "engine/objects/players.h"
#include "engine/play/chat.h"
#include "mods/sethome/sethome.h"

namespace hearthvale {
namespace {

constexpr const char* FILE_NAME = "homes";
constexpr const char* HOME = "sethome:home";

// Reads a line such as "1.5 9 -20.0 alice".
std::optional<std::pair<std::string, Vec>> read_line(std::string_view line) {
    // The name follows the last blank and the numbers come before it. "1 2 alice" leaves two
    // numbers and is rejected.
    const std::size_t blank = line.find_last_of(" \t");
    if (blank == std::string_view::npos || !Players::is_name(line.substr(blank + 1))) return {};
    const auto numbers = split(line.substr(0, blank), ' ');
    if (numbers.size() != 3) return {};
    const auto x = parse_number(numbers[0]), y = parse_number(numbers[1]), z = parse_number(numbers[2]);
    if (!x || !y || !z) return {};
    return std::pair{std::string(line.substr(blank + 1)), Vec{*x, *y, *z}};
}

}  // namespace

SetHome::SetHome(Engine& engine) : engine_(engine) {
    read_file();
    engine.privileges.add("home",
                          {.description = translate("Can use /sethome and /home"), .give_to_singleplayer = false});
    engine.chat.add({.name = "home",
                     .description = translate("Teleport you to your home point"),
                     .privs = {"home"},
                     .func = [this](const std::string& player, const std::string&) {
                         return translate(go(player) ? "Teleported to home!" : "Set a home using /sethome");
                     }});
    engine.chat.add({.name = "sethome",
                     .description = translate("Set your home point"),
                     .privs = {"home"},
                     .func = [this](const std::string& name, const std::string&) {
                         const Player* player = engine_.players.find(name);
                         return translate(player && set(name, player->position()) ? "Home set!" : "Player not found!");
                     }});
}

bool SetHome::set(const std::string& name, const Vec& pos) {
    Player* player = engine_.players.find(name);
    if (!player) return false;
    player->set_meta(HOME, position_text(pos));
    // The file is written only if the player had an entry in it, so later calls for him don't
    // touch it.
    if (homes_.erase(name) != 0) write_file();
    return true;
}

std::optional<Vec> SetHome::get(const std::string& name) const {
    // Comes before the look at `homes_`, so a home from the file isn't given out either while its
    // player is away.
    const Player* player = engine_.players.find(name);
    if (!player) return {};
    // Metadata that is missing or doesn't parse leads on to the file.
    if (const auto home = parse_position(player->meta(HOME))) return home;
    const auto old = homes_.find(name);
    return old == homes_.end() ? std::nullopt : std::optional(old->second);
}

bool SetHome::go(const std::string& name) {
    const auto home = get(name);
    if (!home) return false;
    // `get` has found a home, so the player is connected and the pointer needs no check.
    engine_.players.find(name)->set_position(*home);
    return true;
}

void SetHome::read_file() {
    engine_.files.read_lines(FILE_NAME, [this](const std::string& line) {
        const auto entry = read_line(line);
        // If a name occurs twice, the later line counts.
        if (entry) homes_[entry->first] = entry->second;
        // The result reports whether the line was understood. Lines that weren't are kept when the
        // file is written again.
        return entry.has_value();
    });
}

void SetHome::write_file() {
    std::string text;
    // The file has one decimal: 1.25 is written as 1.2, while `homes_` keeps the exact value until
    // the file is read anew.
    for (const auto& [name, pos] : homes_) text += fmt::format("{:.1f} {:.1f} {:.1f} {}\n", pos.x, pos.y, pos.z, name);
    engine_.files.write_lines(FILE_NAME, text);
}

}  // namespace hearthvale
