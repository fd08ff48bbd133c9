#pragma once

#include <map>
#include <string>

namespace hearthvale {

// Texts by key, such as the metadata of a node. An empty text is the same as a missing key.
struct Texts : std::map<std::string, std::string> {
    using map::map;

    const std::string& text(const std::string& key) const {
        static const std::string none;
        const auto it = find(key);
        return it == end() ? none : it->second;
    }
    void set(const std::string& key, std::string text) {
        if (text.empty())
            erase(key);
        else
            (*this)[key] = std::move(text);
    }
};

}  // namespace hearthvale
