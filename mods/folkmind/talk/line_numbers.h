#pragma once

#include <deque>
#include <map>
#include <string>
#include <vector>

namespace hearthvale {

class Engine;
struct Dialogue;

// The numbers of dialogues. Villagers are stored with the numbers of their lines, so a line has to keep its number in a
// world when other lines are added or removed. A file of the world therefore lists all its lines by their tags and
// texts. The number of a line that isn't registered any more is never given to another one.
class LineNumbers {
public:
    explicit LineNumbers(Engine& engine);

    // Returns the number of a line. A line that is registered several times gets another number each time.
    int number(const Dialogue& line);

private:
    void add(const std::string& name);

    std::vector<std::string> names_;               // the tags and the text of each line, by its number, from 1 on
    std::map<std::string, std::deque<int>> free_;  // numbers that are still free in this run of the game, by name
    std::size_t stored_ = 0;                       // how many names are in the file
};

}  // namespace hearthvale
