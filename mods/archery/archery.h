#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/engine.h"
#include "engine/objects/record_entity.h"

namespace hearthvale {

class PlayerPhysics;
struct Shot;

struct Bow {
    std::string name, name_charged;  // set by `register_bow`
    std::string description;         // if empty, `register_bow` takes the short name
    int uses = 150;
    int crit_chance = 0;  // one in so many fully drawn shots is critical; none if 1 or less
    std::string inventory_image = "archery_bow_wood.png";
    std::string inventory_image_charged = "archery_bow_wood_charged.png";
    std::vector<std::vector<std::string>> recipe;  // if empty, the bow can't be crafted
};

struct Arrow {
    std::string name;
    std::string description;
    std::string inventory_image;
    std::vector<std::vector<std::string>> craft;
    int craft_count = 4;
    ToolCapabilities tool_capabilities;  // `full_punch_interval` is the time for a full draw

    double strength(double draw_time) const;  // from 0 to 1, which is a full draw
};

// Bows and arrows. A right click loads a bow with an arrow. The further the bow is drawn, the harder it shoots.
class Archery {
public:
    Archery(Engine& engine, PlayerPhysics& playerphysics);

    std::map<std::string, Bow> registered_bows;      // by `name_charged`
    std::map<std::string, Arrow> registered_arrows;  // by `name`

    // Both return false when `short_name` is empty.
    bool register_bow(const std::string& short_name, Bow bow);
    bool register_arrow(const std::string& short_name, Arrow arrow);

    std::optional<ItemStack> load(ItemStack stack, Actor user, const Pointed& pointed);
    std::optional<ItemStack> shoot(ItemStack stack, Actor user);
    Actor archer(const Shot& shot) const;  // nobody if the player has left
    // Shows the particles of "arrow", "arrow_crit", "arrow_tipped" or "bubble". Other types show nothing.
    void particle_effect(const Vec& at, const std::string& type) const;

private:
    void charge(const std::string& player, const std::string& bow, const std::string& arrow, std::int64_t loaded);
    // Slows players while they hold a drawn wooden bow, and zooms in their view.
    void aim(double dtime);

    Engine& engine_;
    PlayerPhysics& playerphysics_;
    double since_aim_ = 0;
};

// What an arrow knows about the shot: who shot it, and how.
struct Shot {
    std::string arrow;
    std::string user_name;
    bool is_critical_hit = false;
    double draw_time = 0;  // seconds

    static void fields(auto& r, auto&& field) {
        field("arrow", r.arrow);
        field("user_name", r.user_name);
        field("is_critical_hit", r.is_critical_hit);
        field("_tflp", r.draw_time);
    }
};

// An arrow in flight, or stuck in a node or an object. It is never stored with the world.
class ShotArrow : public RecordEntity<Shot> {
public:
    static constexpr const char* NAME = "archery:arrow_entity";
    static EntityDef def(const Archery& archery);

    ShotArrow(Objects& objects, const Archery& archery) : RecordEntity(objects), archery_(archery) {}

    void on_activate(const std::string& data, double seconds_away) override;
    void on_step(double dtime, const Contacts& contacts) override;
    void on_death(Actor killer) override;

private:
    bool is_stopped_by(Object& target, Actor archer) const;
    // Both return true when the arrow can't hit anything beyond the target in this step.
    bool meets(Object& target, const Vec& point, const Vec& normal);
    bool meets(Pos pos, const Vec& point);
    void enter_or_leave_liquid(const ItemDef& around);
    void stick_to(Object& target, const Vec& normal, const Cuboid& body);
    void stop();
    void fall_if_free(double dtime);

    const Archery& archery_;
    const Arrow* arrow_ = nullptr;
    double strength_ = 0;
    Vec shot_from_;
    Vec last_;  // its position one step ago
    double lifetime_ = 0;
    std::optional<Pos> stuck_in_;
    double until_node_check_ = 0;
    bool stuck_to_object_ = false;
    bool in_liquid_ = false;
    bool was_in_liquid_ = false;
};

}  // namespace hearthvale
