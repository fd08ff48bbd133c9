/*
 * Registers a copy of the character model with three more animations, gives it to players who
 * join, and puts its own choice of animation before the one that was there. The choice depends on
 * the nodes from the feet downwards, on ground contact and on the node ahead. When none of its
 * cases fits, the former choice decides.
 */
#include "engine/base/facing.h"
#include "engine/objects/players.h"
#include "engine/world/map.h"
#include "mods/airglide/airglide.h"
#include "mods/player_api/player_api.h"

namespace hearthvale {
namespace {

constexpr const char* MODEL = "character_sf.b3d";

}  // namespace

AirGlide::AirGlide(Engine& engine, PlayerApi& player_api) : engine_(engine) {
    PlayerModel model = player_api.registered_models.at("character.b3d");
    model.animations.insert({{"swim", {490, 509}}, {"float", {510, 529}}, {"fly", {530, 549}}});
    player_api.register_model(MODEL, model);
    engine.players.on_join.add([&player_api](Player& player) { player_api.set_model(player, MODEL); });

    // The new function keeps `this`, so the object must stay where it is as long as animations are
    // chosen.
    player_api.choose_animation.replace([this](auto former) {
        return [this, former](const Player& player) -> std::string {
            const Pos feet = node_at(player.position());
            const bool walking = player.controls.walking();
            if (node_down_fsable(feet, 2, Medium::liquid)) return walking ? "swim" : "float";
            if (!player.contacts().on_ground && node_down_fsable(feet, 3, Medium::air)) return "fly";
            if (player.sneaking() && crouch_wa(player, feet)) return walking ? "sneak_walk" : "sneak_stand";
            return former(player);
        };
    });
}

bool AirGlide::node_fsable(Pos pos, int n, Medium medium) const {
    const DrawType drawn = engine_.map.def(pos.below(n - 1)).drawtype;
    return medium == Medium::air ? drawn == DrawType::airlike
                                 : drawn == DrawType::liquid || drawn == DrawType::flowingliquid;
}

// The count starts at 1, which is `pos` itself. With `n` below 1 there is nothing to check and the
// answer is true.
bool AirGlide::node_down_fsable(Pos pos, int n, Medium medium) const {
    for (int i = 1; i <= n; ++i)
        if (!node_fsable(pos, i, medium)) return false;
    return true;
}

bool AirGlide::crouch_wa(const Player& player, Pos pos) const {
    // A look exactly between two directions counts as north or south, however the angle was rounded.
    const Vec look = yaw_to_dir(player.yaw());
    // At 45 degrees x and z are both about 0.707, and the slightly longer z wins.
    const Pos ahead = facing_to_dir(dir_to_facing({look.x, 0, look.z * (1 + 1e-9)}));
    // From (2, 9, 2) with a look along z, this is node (2, 10, 3).
    return engine_.map.def(pos + ahead.above()).group("slab") != 0;
}

}  // namespace hearthvale
