#pragma once

#include <map>
#include <string>

#include "engine/objects/players.h"

namespace hearthvale {

// Holds values of a package for the players who are here, at most one for each. A value is removed when its player has
// left and all `on_leave` callbacks have run.
template <class T>
class PerPlayer {
public:
    explicit PerPlayer(Players& players) {
        players.after_leave.add([this](const std::string& name) { of_.erase(name); });
    }
    PerPlayer(const PerPlayer&) = delete;
    PerPlayer& operator=(const PerPlayer&) = delete;

    T& operator[](const Player& player) { return of_[player.name()]; }  // created when missing

    // Returns nullptr when there is no value for the player.
    T* find(const std::string& name) {
        const auto it = of_.find(name);
        return it == of_.end() ? nullptr : &it->second;
    }
    const T* find(const std::string& name) const { return const_cast<PerPlayer*>(this)->find(name); }
    bool contains(const std::string& name) const { return of_.contains(name); }
    std::size_t size() const { return of_.size(); }

    // Removes a player's value and returns it, or nullopt when there is none.
    std::optional<T> take(const std::string& name) {
        auto known = of_.extract(name);
        return known ? std::optional(std::move(known.mapped())) : std::nullopt;
    }

    // Iterate over pairs of name and value, in the order of the names.
    auto begin() const { return of_.begin(); }
    auto end() const { return of_.end(); }

private:
    std::map<std::string, T> of_;
};

}  // namespace hearthvale
