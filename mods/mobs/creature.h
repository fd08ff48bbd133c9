#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "mods/mobs/mob_def.h"

namespace hearthvale {

class Mobs;

// How a creature is doing. All of it is stored.
struct MobState {
    double health = 0;            // 0 of a new one: drawn between hp_min and hp_max
    std::string state = "stand";  // or walk, runaway, attack, flop, die; another one stops all wandering
    bool tamed = false;
    int protected_ = 0;  // by a rune of that level
    std::string nametag;
    TextureSet base_texture;  // what it wears when grown
    bool gotten = false;      // it was shorn or milked
    bool child = false;
    bool horny = false;                   // it looks for a mate
    int hornytimer = 0;                   // seconds since then; of a child, those of its growth
    int food = 0;                         // meals towards taming or breeding
    std::optional<int> _breed_countdown;  // meals that are missing
    bool on_spawn_run = false;
    bool remove_ok = false;     // it was stored before: the next time it may go
    double dogshoot_count = 0;  // seconds in which it has shot, or has fought close by

    static void fields(auto& r, auto&& field) {
        field("health", r.health);
        field("state", r.state);
        field("tamed", r.tamed);
        field("protected", r.protected_);
        field("nametag", r.nametag);
        field("base_texture", r.base_texture);
        field("gotten", r.gotten);
        field("child", r.child);
        field("horny", r.horny);
        field("hornytimer", r.hornytimer);
        field("food", r.food);
        field("_breed_countdown", r._breed_countdown);
        field("on_spawn_run", r.on_spawn_run);
        field("remove_ok", r.remove_ok);
        field("dogshoot_count", r.dogshoot_count);
    }
};

// What has hurt a creature, and perhaps killed it.
struct MobHarm {
    enum Type { environment, light, suffocation, fall, punch, unknown };
    Type type = unknown;
    bool hot = false;  // its drops are cooked
    Actor puncher;
};

// A body that lives by the rules of this package: an object, with traits and a state of its own.
// Its functions are the words in which hooks and other packages speak to it.
class Creature : public Entity, public MobTraits, public MobState {
public:
    Creature(Objects& objects, Mobs& mobs, const MobDef& def);

    Mobs& mobs;
    const MobDef& def;  // what it shares with its like

    // What a package keeps with a creature: a described record, made when it is first asked for, and
    // stored with it.
    //     ++creature.data<Hen>().egg_timer;
    template <Described T>
    T& data();

    // ---- What it does at present. Nothing of it is stored.

    ObjectId attack;           // its target
    ObjectId following;        // a player
    bool follow_stop = false;  // he is within reach
    ObjectId driver;           // who rides it

    // Nodes, as it last looked: where its body is, below its feet, before it, and above that.
    NodeId standing_in = AIR, standing_on = AIR, looking_at = AIR, looking_above = AIR;
    bool facing_fence = false;
    std::optional<bool> at_cliff;  // nothing before its first look

    struct Path {
        std::vector<Pos> way;
        Vec lastpos;
        bool following = false;
        double stuck_timer = 0;
    } path;

    double timer = 0;        // of its attacks;
    double pause_timer = 0;  // seconds in which it is thrown about, or flees from harm
    double runaway_timer = 0;

    // ---- Movement and senses

    void set_velocity(double speed);  // along its facing
    double get_velocity() const;      // without rising and falling
    // Turns at once, or over so many steps. Answers where to.
    double set_yaw(double yaw, int delay = 0);
    double yaw_to_pos(const Vec& target, double rotation = 0);
    // Without force, what plays already goes on.
    void set_animation(const std::string& name, bool force = false);
    // Whether no solid node lies between.
    bool line_of_sight(const Vec& from, const Vec& to) const;
    bool flight_check() const;  // whether it is in its medium, or in no other one
    bool attempt_flight_correction(bool override_ = false);
    bool do_stay_near();
    bool do_jump();

    // ---- Life

    double model_turn() const;  // `rotate` in radians
    bool is_child() const { return child; }
    // Shows what it is now: grown or small, shorn or not.
    void update_look();
    void update_tag();
    void mob_sound(const std::string& name);
    // Looks whether its health has changed since the last time. True: it is dead or dying.
    bool check_for_death(const MobHarm& harm);
    void item_drop(const MobHarm& harm);
    bool is_at_cliff() const;
    bool is_dangerous(NodeId node) const;

    // ---- Behaviour

    void do_attack(Object& target);
    bool follow_holding(const Player& player) const;  // whether he holds what it follows
    bool day_docile() const;
    bool is_invisible(const std::string& player) const;

    // Its record as a text, as it is stored and as captured ones are carried.
    std::string clean_staticdata() const;

    // ---- For the engine.

    void on_activate(const std::string& data, double seconds_away) override;
    void on_step(double dtime, const Moved& moved) override;
    bool on_punch(const Punch& punch, int damage) override;
    void on_rightclick(Actor clicker) override;
    BlastAnswer on_blast(double damage) override;
    std::string static_data() const override { return clean_staticdata(); }
    bool leave() override;
    void remove() override;
    std::map<std::string, std::string> own() const override;

private:
    struct Data {
        virtual ~Data() = default;
        virtual void save(Value& record) const = 0;
    };
    template <Described T>
    struct DataOf : Data {
        T record;
        void save(Value& into) const override {
            for (const auto& [key, value] : to_value(record).entries()) into.set(key, value);
        }
    };

    // One after the other, as a step runs them.
    void get_nodes();
    void mob_expire(double seconds);
    bool falling();        // true: it died
    void turn();           // a step of a smooth turn
    bool do_env_damage();  // true: it died, or stands where no land is yet
    void replace();
    void general_attack();
    void breed();
    void follow_flop();
    bool do_states(double dtime);  // true: it has blown itself up
    void do_runaway_from();

    std::vector<std::unique_ptr<Data>> data_;
    Value stored_;  // of packages that haven't asked for it yet

    double node_timer_ = 0, env_damage_timer_ = 0, main_timer_ = 0;
    double old_health_ = 0;
    double old_y_ = 0;  // where it last rested
    double target_yaw_ = 0;
    int delay_ = 0;  // steps until it looks there
    std::string animation_;
    int jump_count_ = 0;
};

template <Described T>
T& Creature::data() {
    for (const auto& data : data_)
        if (auto* found = dynamic_cast<DataOf<T>*>(data.get())) return found->record;
    auto made = std::make_unique<DataOf<T>>();
    from_value(stored_, made->record);
    T& record = made->record;
    data_.push_back(std::move(made));
    return record;
}

}  // namespace hearthvale
