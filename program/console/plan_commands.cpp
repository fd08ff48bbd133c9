/*
 * Commands that save a box of the world as a building plan and build such plans again. `build`
 * reads the plan first, then turns each KEY=VALUE into an option of the placement or, if the key
 * is no option, into a replacement of one node by another. Both forms of the command end in this
 * one function. Whatever can't be done is thrown as a `CommandError`, so the words are all checked
 * before anything is placed.
 */
#include <array>

#include "mods/buildplan/buildplan.h"
#include "program/console/command.h"

namespace hearthvale {
namespace {

void save(BuildPlan& buildplan, const std::string& name, Box box) {
    // The size is checked before the box is handed over. A refusal after that is put down to the
    // name.
    if (box.volume() > Schematic::MOST_CELLS) throw CommandError("the box is too large for a plan");
    if (!buildplan.create_schematic_with_meta(box, name)) throw CommandError("no plan can be named " + word(name));
}

// Returns the path of a plan. NAME is a plan of the world, PACKAGE/NAME one of a package.
std::string path_of(const std::string& name) {
    // "house" gives "schems/house", and "pack/house" gives "pack/schems/house". Only the first
    // slash divides, so any further ones stay in the name.
    const std::size_t slash = name.find('/');
    if (slash == std::string::npos) return "schems/" + name;
    return name.substr(0, slash) + "/schems/" + name.substr(slash + 1);
}

BuildingRecord read_plan(BuildPlan& buildplan, const std::string& name) {
    const std::string path = path_of(name);
    // Asked separately, so that a missing plan and a damaged one get different messages.
    if (!buildplan.save_restore.plan_exists(path)) throw CommandError("there is no plan " + word(name));
    auto plan = buildplan.analyze_file({.scm = path});
    if (!plan) throw CommandError("the plan " + word(name) + " is damaged");
    return std::move(*plan);
}

// Returns the name of a node and that of its replacement. The first may be a node that only exists in the plan.
std::pair<std::string, std::string> replacement(Game& game, const BuildingRecord& plan, const std::string& key,
                                                const std::string& value) {
    const BuildPlan& buildplan = game.packages().buildplan();
    const auto is_node = [&](const std::string& name) { return buildplan.replacements.node_defined(name) != nullptr; };
    const std::vector<std::string>& names = plan.plan.names;
    // A key that is no node of the game is still accepted if the plan names it. Such a node can be
    // replaced though nothing defines it any more.
    if (!is_node(key) && std::find(names.begin(), names.end(), key) == names.end()) {
        // With such a value, the key is no node but a mistyped "rotate" or "mirror".
        if (!parse_int(value) && value != "true" && value != "false") need_item(game, key);
        // So "rotat=90" is answered with this message, since 90 is a number, rather than with one
        // about an unknown item.
        throw CommandError(word(key) + " is no node, and nothing else that changes a plan");
    }
    // The replacement is held to more than the key: it has to be a node of the game, and being
    // named in the plan isn't enough.
    need_item(game, value);
    if (!is_node(value)) throw CommandError(word(value) + " is no node");
    return {key, value};
}

bool yes(const std::string& key, const std::string& value) {
    if (value != "true" && value != "false") throw CommandError(word(key) + " is true or false");
    return value == "true";
}

// Returns the number only if it is in the list: for `rotate`, 90 passes, while 45 and "left" are
// both refused.
template <std::size_t N>
int one_of(const std::string& key, const std::string& value, const std::array<int, N>& values) {
    const auto n = parse_int(value);
    if (n && std::find(values.begin(), values.end(), *n) != values.end()) return *n;
    throw CommandError(word(key) + " can't be " + word(value));
}

void build(Game& game, const std::string& name, Pos start, std::optional<Pos> end,
           const std::vector<std::string>& words) {
    BuildPlan& buildplan = game.packages().buildplan();
    // Read before the words, because `replacement` looks up keys among the plan's names.
    const BuildingRecord plan = read_plan(buildplan, name);
    BuildPlan::Placement how;
    ReplacementList replacements;
    for (const auto& [key, value] : key_values(words)) {
        if (key == "rotate")
            how.rotate = one_of(key, value, std::array{0, 90, 180, 270});
        else if (key == "axis")
            how.axis = one_of(key, value, std::array{0, 1, 2, 3});
        else if (key == "mirror")
            how.mirror = yes(key, value);
        else if (key == "keep_ground")
            how.keep_ground = yes(key, value);
        else if (key == "scaffolding")
            how.scaffolding_only = yes(key, value);
        else if (key == "project") {
            // The brackets are added here, so the value is typed without them.
            const auto at = parse_position("(" + value + ")");
            if (!at) throw CommandError(word(value) + " is no place");
            how.plotmarker_pos = node_at(*at);
        } else {
            replacements.push_back(replacement(game, plan, key, value));
        }
    }
    // An empty refusal means that the plan was placed. The plan that was read above is passed
    // along with its path.
    const std::string refusal =
        buildplan.place_building_from_file_or_cache(start, end, path_of(name), replacements, how, &plan);
    if (!refusal.empty()) throw CommandError(refusal);
}

void build_in_box(Game& game, const std::string& name, Box box, const std::vector<std::string>& words) {
    build(game, name, box.min, box.max, words);
}
// Without an end, only the corner where the building starts is given.
void build_at(Game& game, const std::string& name, Pos start, const std::vector<std::string>& words) {
    build(game, name, start, {}, words);
}

// `build` has two rows: six numbers after the name give a box, three give only the start.
constexpr Command plan_rows[] = {
    {"save", "NAME X Y Z X Y Z", "keeps a box as a building plan", run<save>},
    {"build", "NAME X Y Z X Y Z [KEY=VALUE]...", "builds a plan into a box", run<build_in_box>},
    {"build", "NAME X Y Z [KEY=VALUE]...", "builds a plan; rotate=90, mirror=true, NODE=NODE and others change it",
     run<build_at>},
};

}  // namespace

const std::span<const Command> plan_commands = plan_rows;

}  // namespace hearthvale
