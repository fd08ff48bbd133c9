/*
 * Keeps named factors in the metadata of the player and sets an attribute of his physics to their
 * product. Adding and removing both read the whole table, change the entries of one attribute and
 * hand the result to `store`, which writes the table back and recomputes that attribute alone.
 * Nothing is cached between calls.
 */
#include "engine/base/value.h"
#include "engine/objects/player.h"
#include "mods/playerphysics/playerphysics.h"

namespace hearthvale {
namespace {

constexpr const char* KEY = "playerphysics:physics";

// Text that doesn't parse to a table counts as no factors, and the next `store` replaces it.
Value stored_factors(const Player& player) {
    const auto factors = Value::parse(player.meta(KEY));
    return factors && factors->is_table() ? *factors : Value::table();
}

void store(Player& player, Value factors, const std::string& attribute, Value of_attribute) {
    double product = 1;
    // An entry that isn't a number counts as 1, and so does an empty table, which brings the
    // attribute back to normal.
    for (const auto& [_, factor] : of_attribute.entries()) product *= factor.number().value_or(1);
    factors.set(attribute, std::move(of_attribute));
    player.set_meta(KEY, factors.serialize());

    if (attribute == "speed") player.physics.speed = product;
    if (attribute == "jump") player.physics.jump = product;
    if (attribute == "gravity") player.physics.gravity = product;
}

}  // namespace

void PlayerPhysics::add_physics_factor(Player& player, const std::string& attribute, const std::string& name,
                                       double value) {
    Value factors = stored_factors(player);
    Value of_attribute = factors[attribute];
    of_attribute.set(name, value);
    store(player, std::move(factors), attribute, std::move(of_attribute));
}

void PlayerPhysics::remove_physics_factor(Player& player, const std::string& attribute, const std::string& name) {
    Value factors = stored_factors(player);
    Value of_attribute = factors[attribute];
    // Going on to `store` would set the attribute to 1 and undo a value that another package wrote
    // directly.
    if (!of_attribute.is_table()) return;
    of_attribute.set(name, {});
    store(player, std::move(factors), attribute, std::move(of_attribute));
}

std::optional<double> PlayerPhysics::get_physics_factor(const Player& player, const std::string& attribute,
                                                        const std::string& name) const {
    return stored_factors(player)[attribute][name].number();
}

}  // namespace hearthvale
