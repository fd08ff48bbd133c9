// The places in beds where players wake after death. A file in the world's folder has a line for each place: x, y and z
// with one decimal, and the player's name.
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
constexpr const char* OLD_FILE = "beds_player_spawns";  // of older versions: a table of places by player name

}  // namespace

void Beds::read_spawns() {
    Files& files = engine_.files;
    if (const auto old = files.read_table(OLD_FILE)) {
        for (const auto& [name, stored] : old->entries())
            if (Vec place; name.index() == 1 && from_value(stored, place) && in_world(node_at(place)))
                spawn[std::get<std::string>(name)] = place;
        save_spawns();
        files.write(std::string(OLD_FILE) + ".backup", *files.read(OLD_FILE));
        files.remove(OLD_FILE);
        return;
    }
    files.read_lines(FILE_NAME, [this](const std::string& line) {
        const std::vector<std::string> words = split(line, ' ');
        if (words.size() != 4 || words[3].empty()) return false;
        const auto x = parse_number(words[0]), y = parse_number(words[1]), z = parse_number(words[2]);
        if (!x || !y || !z || !in_world(node_at({*x, *y, *z}))) return false;
        spawn[words[3]] = {*x, *y, *z};
        return true;
    });
}

void Beds::save_spawns() {
    std::string text;
    for (const auto& [name, place] : spawn)
        text += fmt::format("{:.1f} {:.1f} {:.1f} {}\n", place.x, place.y, place.z, name);
    engine_.files.write_lines(FILE_NAME, text);
}

void Beds::set_spawns() {
    for (const auto& [name, _] : player) {
        const Vec lies = engine_.players.find(name)->position();
        if (!engine_.rules.is_protected(node_at(lies), name)) spawn[name] = lies;
    }
    save_spawns();
}

void Beds::remove_spawns_at(Pos place) {
    if (std::erase_if(spawn, [&](const auto& entry) { return node_at(entry.second) == place; }) != 0) save_spawns();
}

void Beds::move_spawns(Pos foot, int from_facing, int to_facing) {
    for (auto& [name, place] : spawn)
        if (distance(place, lying_place(foot, from_facing)) < 0.1) place = lying_place(foot, to_facing);
    save_spawns();
}

}  // namespace hearthvale
