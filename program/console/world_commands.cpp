/*
 * Carries out the console commands that inspect and change the world, its clock, its files and the
 * running game. A row of `world_rows` joins a command's name, arguments and help to a function
 * through `run`, and `world_commands` hands the table out. The functions take typed arguments and
 * return text or lines, or nothing. Input that can't be used is reported by throwing a
 * `CommandError`, mostly before anything is changed.
 */
#include <algorithm>

#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/base/random.h"
#include "engine/terrain/terrain.h"
#include "engine/world/map.h"
#include "engine/world/voxel_buffer.h"
#include "mods/folkmind/folkmind.h"
#include "program/console/command.h"

namespace hearthvale {
namespace {

constexpr int MOST_SLOTS = 1000;
constexpr double MOST_SECONDS = 1e9;

// Throws a CommandError when no land is loaded at `pos`, since changes there would be lost.
void need_loaded(const Engine& engine, Pos pos) {
    if (!engine.map.loaded(pos)) throw CommandError("nothing is loaded at " + position_text(pos));
}

std::string node(Engine& engine, Pos pos) { return node_text(engine.content, engine.map.get(pos)); }

void set(Engine& engine, Pos pos, const NodeArgument& node) {
    need_loaded(engine, pos);
    engine.map.set(pos, {engine.content.id(node.name), node.param2});
}

void swap(Engine& engine, Pos pos, const NodeArgument& node) {
    need_loaded(engine, pos);
    engine.map.swap(pos, {engine.content.id(node.name), node.param2});
}

void fill(Engine& engine, Box box, const NodeArgument& node) {
    // The node is laid out for the whole box first and then written to the map in one go. Ids and
    // `param2` are separate arrays, so both have to be filled.
    VoxelBuffer buffer(box);
    std::fill(buffer.ids.begin(), buffer.ids.end(), engine.content.id(node.name));
    std::fill(buffer.param2.begin(), buffer.param2.end(), static_cast<std::uint8_t>(node.param2));
    engine.map.write(buffer);
}

Lines find(Game& game, Pos centre, int radius, const std::string& name, std::vector<std::string> more_names) {
    // Twice the limit spans the world from edge to edge, so from a centre within it a larger
    // radius could find nothing more.
    if (radius < 0 || radius > 2 * WORLD_LIMIT) throw CommandError("no radius: " + std::to_string(radius));
    // The box is cut to the world before its volume is checked, so a large radius near the edge
    // counts only the part inside.
    const Box box = Box::around(centre, radius).intersection(Box::around({}, WORLD_LIMIT));
    if (box.volume() > MOST_NODES) throw CommandError("the box is too large");
    more_names.insert(more_names.begin(), name);
    Engine& engine = game.engine();
    Lines lines;
    for (const Pos pos : engine.map.find_in(box, more_names))
        lines.push_back(position_text(pos) + " " + node(engine, pos));
    // The names are checked only when nothing was found, in which case a name that doesn't exist
    // could be the reason.
    if (lines.empty())
        for (const std::string& wanted : more_names) need_item(game, wanted);
    return lines;
}

Lines count(Engine& engine, Box box) {
    Lines lines;
    for (const auto& [id, number] : engine.map.count_in(box))
        lines.push_back(engine.content.name(id) + " " + std::to_string(number));
    // Sorted as text, so the order of the lines depends on the names and not on the ids.
    std::sort(lines.begin(), lines.end());
    return lines;
}

void emerge(Engine& engine, Pos pos) { engine.terrain.emerge({pos, pos}); }
void emerge_box(Engine& engine, Box box) { engine.terrain.emerge(box); }
void unload(Engine& engine, Pos pos) { engine.unload(pos); }

Lines meta(Engine& engine, Pos pos) {
    const NodeMeta* meta = engine.map.find_meta(pos);
    if (meta == nullptr) return {};
    Lines lines;
    for (const auto& [key, text] : meta->texts()) lines.push_back(word(key) + " = " + quote(text));
    for (const auto& [name, list] : meta->inventory().lists()) {
        // Empty slots are not listed below, so this line is what tells the size of a list, even of
        // one that holds nothing.
        lines.push_back("list " + word(name) + " " + std::to_string(list.size()));
        for (std::string& line : slot_lines(list, word(name) + " ")) lines.push_back(std::move(line));
    }
    return lines;
}

std::string set_meta(Engine& engine, Pos pos, const std::string& key, const std::string& text) {
    need_loaded(engine, pos);
    engine.map.meta(pos).set(key, text);
    return text.empty() ? "" : quote(text);
}

std::string put(Engine& engine, Pos pos, const std::string& list, Count slot, const ItemStack& item) {
    need_loaded(engine, pos);
    Inventory& inventory = engine.map.meta(pos).inventory();
    const int size = inventory.size(list);
    // A list of size 0 isn't there yet and may be made with up to MOST_SLOTS slots. Putting a
    // thing into slot 5 makes a list of 5, after which slot 6 is refused.
    if (slot.number > (size == 0 ? MOST_SLOTS : size))
        throw CommandError(word(list) + " has no slot " + std::to_string(slot.number));
    if (size == 0) inventory.set_size(list, slot.number);
    inventory.set(list, slot.number, item);
    // Read back from the list, so the answer shows what the slot now holds.
    return inventory.get(list, slot.number).to_text();
}

// No time at all is accepted, as the callers then use the clock. Both 0 and 1 are allowed.
void need_time_of_day(std::optional<double> t) {
    if (t && (*t < 0 || *t > 1)) throw CommandError("the time of day goes from 0 to 1");
}

std::string light(Engine& engine, Pos pos, std::optional<double> time_of_day) {
    need_time_of_day(time_of_day);
    const auto level = engine.map.light(pos, time_of_day.value_or(engine.clock.time_of_day()));
    // A level of 0 is still a level and is printed; an empty answer means that the map gave none.
    return level ? std::to_string(*level) : "";
}

std::string timer(Engine& engine, Pos pos, std::optional<double> seconds) {
    // Without a time the timer is only read, and the place isn't required to be loaded.
    if (seconds) {
        need_loaded(engine, pos);
        if (*seconds < 0 || *seconds > MOST_SECONDS) throw CommandError("no time to wait: " + number_text(*seconds));
        engine.map.start_timer(pos, *seconds);
    }
    const auto left = engine.map.timer_left(pos);
    return left ? measured_text(*left) : "";
}

std::string time(Engine& engine, std::optional<double> time_of_day) {
    need_time_of_day(time_of_day);
    if (time_of_day) engine.clock.set_time_of_day(*time_of_day);
    return measured_text(engine.clock.time_of_day());
}

void wait(Game& game, double seconds, std::optional<double> step) {
    if (seconds < 0 || seconds > MOST_SECONDS) throw CommandError("no time to wait: " + number_text(seconds));
    // The step is 0.1 unless one is given, which may not be below 0.001. That rules out zero and
    // negative steps.
    if (step && (*step < 0.001 || *step > MOST_SECONDS)) throw CommandError("no step: " + number_text(*step));
    game.run(seconds, step.value_or(0.1));
}

void random(Engine& engine, std::uint64_t seed) { engine.random.reseed(seed); }

std::string setting(Game& game, const std::string& key, const std::optional<std::string>& value) {
    if (value) game.set(key, *value);
    // The value is read anew after a change, so the answer is what the game holds and not what was
    // typed.
    return game.setting(key);
}

void protect(Game& game, Box box, const std::optional<std::string>& owner) { game.protect(box, owner); }

Lines way(FolkMind& folkmind, Pos from, Pos to) {
    Lines lines;
    for (const PathStep& step : folkmind.ways.pathfinder.find_path(from, to, {}))
        lines.push_back(fmt::format("{} {}", position_text(step.node), static_cast<int>(step.type)));
    return lines;
}

// Only reads text files, since the folder also has the world's database.
std::optional<std::string> read_text(Engine& engine, const std::string& name) {
    auto text = engine.files.read(name);
    if (text && (!valid_utf8(*text) || text->find('\0') != std::string::npos))
        throw CommandError(word(name) + " is no text file");
    return text;
}

Lines file(Engine& engine, const std::string& name, const std::optional<std::string>& text) {
    if (text) {
        // Throws when the name belongs to a file that isn't text, before the write below could
        // replace it. Its result isn't needed.
        read_text(engine, name);
        engine.files.write(name, *text);
    }
    // Reading again shows whether the write has worked: if no file is there afterwards, the name
    // can't be used.
    const auto now = read_text(engine, name);
    if (text && !now) throw CommandError("no file can be named " + word(name));
    if (!now || now->empty()) return {};
    // A final line break would give an empty last line, so it is taken off first: "a\nb\n" gives
    // two lines.
    return split(now->ends_with('\n') ? std::string_view(*now).substr(0, now->size() - 1) : *now, '\n');
}

void restart(Game& game) { game.restart(); }
void quit(Game& game) { game.stop(); }

Lines log(Game& game, const std::optional<std::string>& part) {
    Lines lines;
    // The text is searched together with its level and before it is quoted, so a search can name
    // the level, too.
    for (const auto& [level, text] : game.logged())
        if (!part || (level + " " + text).find(*part) != std::string::npos) lines.push_back(level + " " + quote(text));
    return lines;
}

Lines help(const std::optional<std::string>& part) {
    Lines lines;
    for (const Command& command : all_commands()) {
        const std::string line = command.help();
        if (!part || line.find(*part) != std::string::npos) lines.push_back(line);
    }
    return lines;
}

// A name may stand in several rows that differ in their arguments, as `emerge` with three numbers
// or six, and `meta` with or without a key and a text. Brackets mark arguments that may be left
// out; the functions take them as `std::optional` or as part of a `NodeArgument`.
constexpr Command world_rows[] = {
    {"help", "[TEXT]", "the commands, or those in whose line the text stands", run<help>},
    {"node", "X Y Z", "what stands there, with its param2", run<node>},
    {"set", "X Y Z NAME [PARAM2]", "sets a node, with all that follows from it", run<set>},
    {"swap", "X Y Z NAME [PARAM2]", "changes a node and keeps what it holds", run<swap>},
    {"fill", "X Y Z X Y Z NAME [PARAM2]", "fills a box with one node", run<fill>},
    {"find", "X Y Z R NAME...", "where nodes of these names or groups are near by; air is free room", run<find>},
    {"count", "X Y Z X Y Z", "how many nodes of each name a box holds", run<count>},
    {"emerge", "X Y Z", "brings a place into memory, making its land when there is none", run<emerge>},
    {"emerge", "X Y Z X Y Z", "the same for a box", run<emerge_box>},
    {"unload", "X Y Z", "stores the land around a place and takes it out of memory", run<unload>},
    {"meta", "X Y Z", "what a node holds: texts and things", run<meta>},
    {"meta", "X Y Z KEY TEXT", "writes one of its texts", run<set_meta>},
    {"put", "X Y Z LIST SLOT ITEM", "puts a thing into one of its slots", run<put>},
    {"light", "X Y Z [TIME]", "how light it is there, now or at a time of day", run<light>},
    {"timer", "X Y Z [SECONDS]", "how long a node's timer still runs, or starts it", run<timer>},
    {"time", "[T]", "the time of day from 0 to 1, or sets it: 0.5 is noon, 0.9 is night", run<time>},
    {"wait", "SECONDS [STEP]", "lets so much time pass", run<wait>},
    {"random", "SEED", "starts chance anew", run<random>},
    {"setting", "KEY [VALUE]", "reads or changes a setting", run<setting>},
    {"protect", "X Y Z X Y Z [NAME]", "lets nobody else change a box", run<protect>},
    {"way", "X Y Z X Y Z", "how a villager walks from one place to the other, with the type of each node", run<way>},
    {"file", "NAME [TEXT]", "reads or writes a text file of the world's folder", run<file>},
    {"restart", "", "saves, stops and starts the game again", run<restart>},
    {"quit", "", "saves all and exits", run<quit>},
    {"log", "[TEXT]", "what the game has written down", run<log>},
};

}  // namespace

const std::span<const Command> world_commands = world_rows;

}  // namespace hearthvale
