#pragma once

#include <optional>
#include <string>

namespace hearthvale {

class Engine;
class Player;

// Lets several packages change how a player moves without undoing each other: the multiplier of an attribute ("speed",
// "jump", "gravity") is the product of all factors that are stored for it. When a player joins, his stored factors only
// take effect once a factor of the same attribute is added or removed.
class PlayerPhysics {
public:
    explicit PlayerPhysics(Engine&) {}

    void add_physics_factor(Player& player, const std::string& attribute, const std::string& name, double value);
    void remove_physics_factor(Player& player, const std::string& attribute, const std::string& name);
    std::optional<double> get_physics_factor(const Player& player, const std::string& attribute,
                                             const std::string& name) const;
};

}  // namespace hearthvale
