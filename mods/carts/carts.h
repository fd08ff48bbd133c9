#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "engine/engine.h"
#include "engine/objects/player.h"
#include "engine/objects/record_entity.h"

namespace hearthvale {

class Cart;
class PlayerApi;

struct RailParams {
    double acceleration = 0;                           // nodes per second squared; 0 has no effect
    std::function<void(Cart&, double dtime)> on_step;  // called after each step that a rolling cart ends on the rail
};

// Rails, and carts that people push, ride and load.
class Carts {
public:
    Carts(Engine& engine, PlayerApi& player_api);

    static constexpr double speed_max = 7;        // on each axis, in nodes per second
    static constexpr double punch_speed_max = 5;  // above this speed, a rider can't push his cart

    // Registers a rail, after filling in what all rails have in common. `def.tiles` show a straight rail, a curve, a
    // T-junction and a crossing.
    void register_rail(const std::string& name, ItemDef def, RailParams params = {});
    static Groups get_rail_groups();
    std::map<std::string, RailParams> railparams;  // by node name

    // Rails only join others of the same type, which is their rating in the group `connect_to_raillike`. 0 stands for
    // any type.
    bool is_rail(Pos pos, int railtype = 0) const;
    int railtype(Pos pos) const;

    // `get_rail_direction` returns the way that leads on from a rail for a cart that moves in `direction`. Directions
    // are horizontal, or lead up or down a slope.
    enum class Turn { none, left, right };
    struct Way {
        Pos direction;  // zero where the rails end
        // The key by which the cart turned. While it is held, it doesn't count at further junctions.
        Turn turned = Turn::none;
    };
    Way get_rail_direction(Pos rail, Pos direction, const Controls* keys, Turn turned, int railtype) const;
    static Pos velocity_to_dir(const Vec& velocity);  // the nearest horizontal direction

    Engine& engine;
    PlayerApi& player_api;

private:
    std::optional<ItemStack> put_on_rail(ItemStack stack, Actor placer, const Pointed& pointed);
};

struct CartRecord {
    int railtype = 0;      // 0 if not known yet
    Pos old_dir{1, 0, 0};  // the direction in which the cart rolls, or last rolled

    static void fields(auto& r, auto&& field) {
        field("railtype", r.railtype);
        field("old_dir", r.old_dir);
    }
};

// A cart. It rolls exactly from the middle of one rail to the middle of the next, however long a step is.
class Cart : public RecordEntity<CartRecord> {
public:
    static constexpr const char* NAME = "carts:cart";  // of the entity and of the item

    Cart(Objects& objects, Carts& carts);

    void on_activate(const std::string& data, double seconds_away) override;
    void on_step(double dtime, const Contacts& contacts) override;
    bool on_punch(const Punch& punch, int damage) override;
    void on_rightclick(Actor clicker) override;
    void on_detach_child(Object& child) override;
    BlastAnswer on_blast(double) override { return {.damage = false, .knockback = false}; }  // a cart stays on its rail
    std::map<std::string, std::string> own() const override;
    bool leave() override;
    void remove() override;

private:
    void push(Pos direction, double speed);
    void load_items();
    void roll(double seconds, const Controls* keys);
    bool lead_on(const Controls* keys);
    void turn_round();
    void follow_track();
    void sound(double dtime);
    void silence();

    Carts& carts_;
    Pos rail_;          // the cart is on its way from this rail to the next one
    double along_ = 0;  // distance from the middle of `rail_`, from 0 to 1
    double speed_ = 0;
    Carts::Turn turned_ = Carts::Turn::none;
    std::optional<SoundHandle> sound_;
    double sound_ttl_ = 1;
};

}  // namespace hearthvale
