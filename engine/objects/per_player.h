#pragma once

#include <map>
#include <string>

#include "engine/objects/players.h"

namespace hearthvale {

// What a package knows of each player who is here. Once all have heard that he leaves, his is gone.
template <class T>
class PerPlayer {
public:
    explicit PerPlayer(Players& players) {
        players.has_left.add([this](const std::string& name) { of_.erase(name); });
    }
    PerPlayer(const PerPlayer&) = delete;
    PerPlayer& operator=(const PerPlayer&) = delete;

    T& operator[](const Player& player) { return of_[player.name()]; }  // made when missing

    // Null for whom nothing is known.
    T* find(const std::string& name) {
        const auto it = of_.find(name);
        return it == of_.end() ? nullptr : &it->second;
    }
    const T* find(const std::string& name) const { return const_cast<PerPlayer*>(this)->find(name); }
    bool contains(const std::string& name) const { return of_.contains(name); }
    std::size_t size() const { return of_.size(); }

    // Answers what was known.
    std::optional<T> take(const std::string& name) {
        auto known = of_.extract(name);
        return known ? std::optional(std::move(known.mapped())) : std::nullopt;
    }

    // Pairs of name and T, by name.
    auto begin() const { return of_.begin(); }
    auto end() const { return of_.end(); }

private:
    std::map<std::string, T> of_;
};

}  // namespace hearthvale
