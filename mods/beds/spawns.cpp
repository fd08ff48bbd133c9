// Where players wake after death: the bed in which they last lay. Kept in the world's folder, a line
// each: x, y and z with one decimal, and the name.
#include <fmt/format.h>

#include "engine/base/describe.h"
#include "engine/base/files.h"
#include "engine/engine.h"
#include "engine/objects/players.h"
#include "engine/play/rules.h"
#include "mods/beds/beds.h"

namespace hearthvale {
namespace {

constexpr const char* FILE_NAME = "beds_spawns";
constexpr const char* OLD_FILE = "beds_player_spawns";  // a table by name

}  // namespace

void Beds::read_spawns() {
    Files& files = engine_.files;
    if (const auto old = files.read(OLD_FILE)) {
        if (const auto table = Value::parse(*old); table && table->is_table()) {
            from_value(*table, spawn);
            save_spawns();
        }
        files.write(std::string(OLD_FILE) + ".backup", *old);
        files.remove(OLD_FILE);
        return;
    }
    for (const std::string& line : split(files.read(FILE_NAME).value_or(""), '\n')) {
        const std::vector<std::string> words = split(line, ' ');
        if (words.size() != 4 || words[3].empty()) continue;
        const auto x = parse_number(words[0]), y = parse_number(words[1]), z = parse_number(words[2]);
        if (x && y && z) spawn[words[3]] = {*x, *y, *z};
    }
}

void Beds::save_spawns() {
    std::string text;
    for (const auto& [name, place] : spawn)
        text += fmt::format("{:.1f} {:.1f} {:.1f} {}\n", place.x, place.y, place.z, name);
    engine_.files.write(FILE_NAME, text);
}

void Beds::set_spawns() {
    for (const auto& [name, physics] : player) {
        const Player* sleeper = engine_.players.find(name);
        if (sleeper && !engine_.rules.is_protected(node_at(sleeper->position()), name))
            spawn[name] = sleeper->position();
    }
    save_spawns();
}

void Beds::remove_spawns_at(Pos place) {
    std::erase_if(spawn, [&](const auto& entry) { return node_at(entry.second) == place; });
    save_spawns();
}

}  // namespace hearthvale
