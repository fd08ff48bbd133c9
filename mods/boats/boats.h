#pragma once

#include "engine/content/registry.h"
#include "engine/engine.h"
#include "engine/objects/entity.h"

namespace hearthvale {

class PlayerApi;

// Rowing boats, each for one player.
class Boats {
public:
    Boats(Engine& engine, PlayerApi& player_api);

    Engine& engine;
    PlayerApi& player_api;
    const NodeSet water{"group:water"};

private:
    std::optional<ItemStack> launch(ItemStack stack, Actor placer, const Pointed& pointed);
};

class Boat : public Entity {
public:
    static constexpr const char* NAME = "boats:boat";  // of the entity and of the item

    Boat(Objects& objects, Boats& boats);

    void on_activate(const std::string& data, double seconds_away) override;
    void on_step(double dtime, const Contacts& contacts) override;
    bool on_punch(const Punch& punch, int damage) override;
    void on_rightclick(Actor clicker) override;
    void on_detach_child(Object& child) override;
    std::string static_data() const override;
    std::map<std::string, std::string> own() const override;

private:
    void steer(const Player& driver, double dtime);
    void swim(double dtime);

    Boats& boats_;
    double v_ = 0;          // speed in nodes per second; negative when going astern
    bool cruises_ = false;  // whether the boat goes ahead without a key being held
};

}  // namespace hearthvale
