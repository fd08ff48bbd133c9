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
        double x, y;  // first and last
    };

    double animation_speed = 30;
    std::vector<std::string> textures;
    std::map<std::string, Frames> animations;
    Vec visual_size{1, 1, 1};
    Cuboid collisionbox{-0.3, 0, -0.3, 0.3, 1.7, 0.3};
    double stepheight = 0.6;
    double eye_height = 1.47;
};

// How somebody is held: lying, sitting, riding.
struct Pose {
    std::string animation = "sit";
    double speed = 30;                // of the animation
    std::array<Vec, 2> eye_offset{};  // as that of Player
    bool still = true;                // he can neither walk nor jump nor fall
};

// The bodies of players and how they move.
class PlayerApi {
public:
    explicit PlayerApi(Engine& engine);

    std::map<std::string, PlayerModel> registered_models;
    // One holder at a time keeps a player in a pose: a bed, a seat, a boat. It places him first. Whoever held him
    // before lets go, and so does this one when he dies, leaves, respawns or is placed elsewhere: `let_go` runs once,
    // when he has his own legs back. Where he stands up is up to who releases him.
    void hold(Player& player, const Pose& pose, std::function<void(Player&)> let_go);
    void release(Player& player);
    // Another pose for who is held.
    void set_pose(Player& player, const Pose& pose);
    // Holds him on an object that takes him along: a boat, a cart. Its `on_detach_child` releases him, so that he gets
    // free when it goes. Offsets count ten units to a node, rotations are degrees.
    void ride(Player& player, Object& mount, const Vec& offset, const Pose& pose, const Vec& rotation = {},
              std::function<void(Player&)> let_go = {});
    // Who rides on an object; null when nobody does.
    Player* rider(const Object& mount) const;

    // What he sits and lies on.
    Seats seats;

    // Players who are held. Only true counts.
    std::map<std::string, bool> player_attached;
    bool attached(const std::string& name) const;

    void register_model(const std::string& name, PlayerModel model) { registered_models[name] = std::move(model); }
    void set_model(Player& player, const std::string& model);
    // Without textures: those of the model.
    void set_textures(Player& player, std::optional<std::vector<std::string>> textures = {});

    struct Look {
        std::string model;
        std::optional<std::vector<std::string>> textures;
        std::string animation;
    };
    Look get_animation(const Player& player) const;
    // Nothing happens when it plays already, or when the model has none of that name. A speed of 0
    // freezes it; without one it plays at the model's own.
    void set_animation(Player& player, const std::string& animation, std::optional<double> speed = {});
    // What a living player is seen doing whom nobody holds. A package whose model can do more chooses first.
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
