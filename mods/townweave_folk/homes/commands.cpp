/*
 * Adds two chat commands, both for players with the "server" privilege, that free what villagers
 * have claimed. One clears the metadata of usable nodes in a box around the player; the other
 * looks for plot markers near him and has Settlement restore each of them. Both read the player's
 * position when the command runs, and answer with a text that counts what was done.
 */
#include "mods/townweave_folk/homes/commands.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/objects/players.h"
#include "engine/play/chat.h"
#include "mods/townweave_folk/homes/settlement.h"
#include "mods/townweave_folk/homes/surroundings.h"

namespace hearthvale {
namespace {

std::string restore_area(FolkMind& folkmind, const Vec& around, const std::string& parameters) {
    std::vector<std::string> words = split(parameters, ' ');
    // Double spaces leave empty words behind, which would otherwise be taken for a radius. Words
    // after the second are ignored.
    std::erase(words, "");
    const auto far = words.size() < 2 ? std::nullopt : read_reach(words[0], words[1]);
    if (!far) return "Please specify horizontal and vertical radius.";
    // A reach of (20, 5, 20) around (100, 10, 100) gives the box from (80, 5, 80) to (120, 15,
    // 120).
    const Vec from = around - *far, to = around + *far;
    const int restored = folkmind.locations.clear_metadata_usable_nodes_in_area(usable_nodes(folkmind, from, to));
    return fmt::format("Restored {} nodes in area from {} to {}", restored, position_text(from), position_text(to));
}

std::string restore_plotmarkers(Engine& engine, Settlement& settlement, const std::string& player,
                                const std::string& parameter) {
    constexpr double FARTHEST = 1000;
    const auto radius = parse_number(parameter);
    if (!radius) return "Need to enter a radius as an integer number. Ex. /restore_plotmarkers 10 for a radius of 10";
    // The radius is forced into 0 to FARTHEST, so 5000 searches 1000 nodes and -3 searches 0.
    const std::vector<Pos> markers =
        settlement.markers_around(engine.players.find(player)->position(), std::clamp(*radius, 0.0, FARTHEST));
    engine.chat.send(player, "Found " + std::to_string(markers.size()) + " nodes to replace...");
    // The message above has already told the player that there are 0 nodes.
    if (markers.empty()) return "";
    for (const Pos& marker : markers) settlement.restore(marker);
    return "Finished replacement of " + std::to_string(markers.size()) + " auto-spawners successfully";
}

}  // namespace

// The command keeps a reference to `folkmind`, which therefore has to live as long as the command
// can be called.
void register_restore_area(FolkMind& folkmind) {
    folkmind.engine.chat.add({.name = "restore_area",
                              .params = "<horizontal radius> <vertical radius>",
                              .privs = {"server"},
                              .func = [&folkmind](const std::string& player, const std::string& parameters) {
                                  const Vec here = folkmind.engine.players.find(player)->position();
                                  return restore_area(folkmind, here, parameters);
                              }});
}

void register_restore_plotmarkers(Engine& engine, Settlement& settlement) {
    engine.chat.add(
        {.name = "restore_plotmarkers",
         .params = "<radius>",
         .description =
             "Replaces all folkmind:plotmarker_auto_spawner with townweave:plotmarker in the specified radius.",
         .privs = {"server"},
         .func = [&engine, &settlement](const std::string& player, const std::string& parameter) {
             return restore_plotmarkers(engine, settlement, player, parameter);
         }});
}

}  // namespace hearthvale
