#pragma once

#include <deque>
#include <map>
#include <string>
#include <vector>

namespace hearthvale {

class Engine;
struct Dialogue;

// The numbers of dialogues. Villagers are stored with the numbers of their lines, so a world keeps the number of each
// line in a file of its own, whichever lines come and go: a line is known by its tags and its text, and the number of
// one that nobody registers any more is never given again.
class LineNumbers {
public:
    explicit LineNumbers(Engine& engine);

    // A line that is registered several times has a number for each time.
    int number(const Dialogue& line);

private:
    void add(const std::string& name);

    std::vector<std::string> names_;               // by number, from 1 on
    std::map<std::string, std::deque<int>> free_;  // numbers that no line of this run has taken yet, by name
    std::size_t stored_ = 0;
};

}  // namespace hearthvale
