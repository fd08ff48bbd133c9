#pragma once

#include <array>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/hook.h"
#include "engine/engine.h"
#include "engine/objects/per_player.h"
#include "mods/player_api/seats.h"

namespace hearthvale {

struct PlayerModel {
    struct Frames {
        double x, y;  // the first and the last frame
    };

    double animation_speed = 30;  // frames a second
    std::vector<std::string> textures;
    std::map<std::string, Frames> animations;
    Vec visual_size{1, 1, 1};
    Cuboid collisionbox{-0.3, 0, -0.3, 0.3, 1.7, 0.3};
    double stepheight = 0.6;
    double eye_height = 1.47;
};

// The pose of a player while something holds him, such as sitting or lying.
struct Pose {
    std::string animation = "sit";
    double speed = 30;                // of the animation, in frames a second
    std::array<Vec, 2> eye_offset{};  // first person, third person; ten units to a node
    bool still = true;                // the player can neither walk nor jump nor fall
};

// The models and animations of players, and the poses in which furniture and vehicles hold them.
class PlayerApi {
public:
    explicit PlayerApi(Engine& engine);

    std::map<std::string, PlayerModel> registered_models;
    // Keeps a player in a pose, as a bed, a seat or a boat does. The caller has to move the player there first, since
    // moving him afterwards would release him. A player has one holder at a time, so a former holder lets go. The
    // player is also released when he dies, leaves the game, respawns or is placed elsewhere. `let_go` runs once, as
    // soon as he is free.
    void hold(Player& player, const Pose& pose, std::function<void(Player&)> let_go);
    // Frees a player from his holder, if he has one. The caller decides where the player then stands.
    void release(Player& player);
    // Changes the pose of a player who is held.
    void set_pose(Player& player, const Pose& pose);
    // Holds a player on an object that carries him, such as a boat or a cart. The object's `on_detach_child` has to
    // release him, so that he is free when the object is removed. `offset` counts ten units to a node, `rotation` is in
    // degrees.
    void ride(Player& player, Object& mount, const Vec& offset, const Pose& pose, const Vec& rotation = {},
              std::function<void(Player&)> let_go = {});
    // Returns the player who rides on an object, or nullptr when there is none.
    Player* rider(const Object& mount) const;

    // The places where players and creatures sit and lie.
    Seats seats;

    // Whether a player is held, by name. A missing name means false.
    std::map<std::string, bool> player_attached;
    bool attached(const std::string& name) const;

    void register_model(const std::string& name, PlayerModel model) { registered_models[name] = std::move(model); }
    // If no such model is registered, the player is drawn as a flat picture.
    void set_model(Player& player, const std::string& model);
    // Without `textures`, the player gets those of his model.
    void set_textures(Player& player, std::optional<std::vector<std::string>> textures = {});

    struct Look {
        std::string model;
        std::optional<std::vector<std::string>> textures;
        std::string animation;
    };
    Look get_animation(const Player& player) const;
    // Does nothing when the animation is already playing, even at another speed, or when the model doesn't have it. A
    // `speed` of 0 freezes the animation. Without `speed`, the `animation_speed` of the model counts.
    void set_animation(Player& player, const std::string& animation, std::optional<double> speed = {});
    // Returns the animation for a living player whom nothing holds. A package whose model has more animations can
    // replace this.
    Hook<std::string(const Player&)> choose_animation;

private:
    struct Holder {
        std::function<void(Player&)> let_go;
    };
    struct State : Look {
        std::optional<bool> sneaked;
        std::optional<Holder> holder;
    };

    void joined(Player& player);
    void animate(Player& player);

    Engine& engine_;
    PerPlayer<State> states_;
};

}  // namespace hearthvale
