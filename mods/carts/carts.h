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
    double acceleration = 0;                           // nodes a second, each second; 0: the cart coasts
    std::function<void(Cart&, double dtime)> on_step;  // of a cart that rolls on it
};

// Rails, and carts that people push, ride and load.
class Carts {
public:
    Carts(Engine& engine, PlayerApi& player_api);

    static constexpr double speed_max = 7;        // on each axis, in nodes a second
    static constexpr double punch_speed_max = 5;  // a faster one gets no faster by its rider

    // Fills in what all rails share. Its tiles are the straight one, the curve, the T and the crossing.
    void register_rail(const std::string& name, ItemDef def, RailParams params = {});
    static Groups get_rail_groups();
    std::map<std::string, RailParams> railparams;  // by node name

    // Rails of a type join each other: the rating `connect_to_raillike` is their type. 0: any rail.
    bool is_rail(Pos pos, int railtype = 0) const;
    int railtype(Pos pos) const;

    // Which way a rail leads on for who comes from a direction, or wants to go there. Directions are level, or lead up
    // or down a slope.
    enum class Turn { none, left, right };
    struct Way {
        Pos direction;             // none: the rails end here
        Turn turned = Turn::none;  // by a key that is still held and won't count again at the next junction
    };
    Way get_rail_direction(Pos rail, Pos direction, const Controls* keys, Turn turned, int railtype) const;
    static Pos velocity_to_dir(const Vec& velocity);  // the nearest level one

    Engine& engine;
    PlayerApi& player_api;

private:
    std::optional<ItemStack> put_on_rail(ItemStack stack, Actor placer, const Pointed& pointed);
};

struct CartRecord {
    int railtype = 0;  // 0: not known yet
    Pos old_dir{1, 0, 0};

    static void fields(auto& r, auto&& field) {
        field("railtype", r.railtype);
        field("old_dir", r.old_dir);
    }
};

// It goes from the middle of one rail to that of the next, however long a step is.
class Cart : public RecordEntity<CartRecord> {
public:
    static constexpr const char* NAME = "carts:cart";  // of the item too

    Cart(Objects& objects, Carts& carts);

    void on_activate(const std::string& data, double seconds_away) override;
    void on_step(double dtime, const Moved& moved) override;
    bool on_punch(const Punch& punch, int damage) override;
    void on_rightclick(Actor clicker) override;
    void on_detach_child(Object& child) override;
    BlastAnswer on_blast(double) override { return {.damage = false, .knockback = false}; }  // it stays on its rail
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
    Pos rail_;          // the last one whose middle it has passed
    double along_ = 0;  // how far it is from there to the next
    double speed_ = 0;
    Carts::Turn turned_ = Carts::Turn::none;
    std::optional<SoundHandle> sound_;
    double sound_ttl_ = 1;
};

}  // namespace hearthvale
