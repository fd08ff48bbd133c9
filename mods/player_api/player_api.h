#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/vec.h"
#include "engine/engine.h"

namespace hearthvale {

class Player;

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

// The bodies of players and how they move.
class PlayerApi {
public:
    explicit PlayerApi(Engine& engine);

    std::map<std::string, PlayerModel> registered_models;
    // Players who are held in a pose: lying, sitting, riding. Only true counts.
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

private:
    struct State : Look {
        std::optional<bool> sneaked;
    };

    void joined(Player& player);
    void animate(Player& player);

    Engine& engine_;
    std::map<std::string, State> states_;
};

}  // namespace hearthvale
