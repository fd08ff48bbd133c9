#pragma once

#include <deque>
#include <functional>
#include <string>

namespace hearthvale {

// The game's log. Text from players has to go through `escape_log` before it is put into a line.
class Log {
public:
    struct Line {
        std::string level;
        std::string text;
    };

    void error(std::string text) { add("error", std::move(text)); }
    void warning(std::string text) { add("warning", std::move(text)); }
    void action(std::string text) { add("action", std::move(text)); }
    void info(std::string text) { add("info", std::move(text)); }

    // `hear` is called with each line as soon as it is added.
    explicit Log(std::function<void(const Line&)> hear = {}) : hear_(std::move(hear)) {}

    const std::deque<Line>& lines() const { return lines_; }

private:
    void add(const char* level, std::string text) {
        lines_.push_back({level, std::move(text)});
        if (lines_.size() > MOST_LINES) lines_.pop_front();
        if (hear_) hear_(lines_.back());
    }

    static constexpr std::size_t MOST_LINES = 100'000;
    std::deque<Line> lines_;
    std::function<void(const Line&)> hear_;
};

}  // namespace hearthvale
