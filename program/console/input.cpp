#include "program/console/input.h"

#include <poll.h>
#include <unistd.h>

#include <array>

namespace hearthvale {

std::optional<std::string> Input::next_line(const std::function<void()>& meanwhile) {
    std::size_t searched = 0;
    while (!end_.raised()) {
        const std::size_t end = read_.find('\n', searched);
        if (end != std::string::npos || at_end_) {
            if (end == std::string::npos && read_.empty()) return {};
            std::string line = read_.substr(0, end);
            read_.erase(0, end == std::string::npos ? end : end + 1);
            return line;
        }
        searched = read_.size();

        std::array<pollfd, 2> sources{{{file_, POLLIN, 0}, {end_.file(), POLLIN, 0}}};
        poll(sources.data(), sources.size(), meanwhile ? 100 : -1);
        if (sources[0].revents != 0) read_more();
        if (meanwhile) meanwhile();
    }
    return {};
}

void Input::read_more() {
    std::array<char, 4096> part;
    const ssize_t size = ::read(file_, part.data(), part.size());
    at_end_ = size <= 0;
    if (!at_end_) read_.append(part.data(), static_cast<std::size_t>(size));
}

}  // namespace hearthvale
