/*
 * Gives a line the number it had in earlier runs by looking up its name in a file of the world.
 * The constructor reads the names, add() queues the position of each as a free number, and
 * number() hands these out in order. Names are only appended.
 */
#include "mods/folkmind/talk/line_numbers.h"

#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/base/hook.h"
#include "engine/engine.h"
#include "mods/folkmind/talk/dialogue.h"
#include "mods/folkmind/talk/first_lines.h"

namespace hearthvale {
namespace {

constexpr const char* FILE = "folkmind_lines.txt";

std::string name_of(const Dialogue& line) {
    std::string name;
    for (const std::string& tag : *line.tags) name += tag + " ";
    return name + quote(line.text);
}

}  // namespace

LineNumbers::LineNumbers(Engine& engine) {
    if (const auto text = engine.files.read(FILE)) {
        for (std::string& name : split(*text, '\n'))
            if (!name.empty()) add(name);
        stored_ = names_.size();
    } else if (engine.clock.now() > 0) {
        // stored_ stays 0 here, so the next save writes these names to the file.
        for (const char* name : FIRST_LINES) add(name);
    }
    engine.on_save.add([this, &engine] {
        if (std::exchange(stored_, names_.size()) == names_.size()) return;
        std::string text;
        for (const std::string& name : names_) text += name + "\n";
        engine.files.write(FILE, std::move(text));
    });
}

void LineNumbers::add(const std::string& name) {
    names_.push_back(name);
    free_[name].push_back(static_cast<int>(names_.size()));
}

int LineNumbers::number(const Dialogue& line) {
    const std::string name = name_of(line);
    std::deque<int>& numbers = free_[name];
    // A name at places 2 and 4 gives 2, then 4, and a third call appends it. add() pushes to the
    // deque that `numbers` refers to, so front() exists.
    if (numbers.empty()) add(name);
    const int number = numbers.front();
    numbers.pop_front();
    return number;
}

}  // namespace hearthvale
