/*
 * Cuts the bytes of a file descriptor into lines or single bytes, both taken from the buffer
 * `read_`, which `read_more` fills while it also watches for the signal to end.
 */
#include "program/console/input.h"

#include <poll.h>
#include <unistd.h>

#include <array>

namespace hearthvale {

std::optional<std::string> Input::next_line() {
    std::size_t end = read_.find('\n');
    // Each round searches only the new bytes, since those before `searched` hold no line break.
    for (std::size_t searched = read_.size(); end == std::string::npos && read_more(); searched = read_.size())
        end = read_.find('\n', searched);
    if (end_.raised() || (end == std::string::npos && read_.empty())) return {};
    std::string line = read_.substr(0, end);
    read_.erase(0, end == std::string::npos ? end : end + 1);
    return line;
}

std::optional<char> Input::next_byte(const Meanwhile& meanwhile) {
    if (read_.empty() && !read_more(meanwhile)) return {};
    const char byte = read_.front();
    read_.erase(0, 1);
    return byte;
}

bool Input::read_more(const Meanwhile& meanwhile) {
    while (!end_.raised()) {
        std::array<pollfd, 2> sources{{{file_, POLLIN, 0}, {end_.file(), POLLIN, 0}}};
        poll(sources.data(), sources.size(), meanwhile ? static_cast<int>(meanwhile().count()) : -1);
        // After a timeout nothing is ready, and the loop asks `meanwhile` again. `read` would
        // block here.
        if (sources[0].revents == 0) continue;
        std::array<char, 4096> part;
        const ssize_t size = read(file_, part.data(), part.size());
        if (size > 0) read_.append(part.data(), static_cast<std::size_t>(size));
        return size > 0;
    }
    return false;
}

}  // namespace hearthvale
