#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/objects/objects.h"
#include "mods/mobs/kept_record.h"
#include "mods/mobs/mob_def.h"

namespace hearthvale {

class Fight;
class Mobs;
class Player;
struct MobEffect;

// How a creature is doing. All of it is stored.
struct MobState {
    double health = 0;  // 0 of a new one: it is drawn
    bool tamed = false;
    int protected_ = 0;  // the level of its rune
    std::string nametag;
    TextureSet base_texture;  // what it wears when grown
    bool gotten = false;      // it was shorn or milked
    bool child = false;
    bool horny = false;                   // it is ready for a mate, or rests from one
    int hornytimer = 0;                   // seconds since it became ready; of a child, those of its growth
    int food = 0;                         // meals towards taming and breeding
    std::optional<int> _breed_countdown;  // meals that are missing
    bool on_spawn_run = false;
    double dogshoot_count = 0;  // seconds for which it has fought in its present way
    bool remove_ok = false;     // it was put away before; the next time, a wild one is gone
    bool disable_falling = false;

    static void fields(auto& r, auto&& field) {
        field("health", r.health);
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
        field("disable_falling", r.disable_falling);
        field("dogshoot_count", r.dogshoot_count);
        field("remove_ok", r.remove_ok);
    }
    bool operator==(const MobState&) const = default;
};

// What has hurt a creature. The last of it is the cause of its death.
struct MobHarm {
    std::string_view type = "unknown";  // or environment, light, suffocation, fall, punch
    bool hot = false;                   // its drops are cooked
    ObjectId puncher;
};

// A body that lives by the rules of this package, with traits and a state of its own. What is public
// are the words in which hooks and other packages speak with it.
class Creature : public Entity, public MobTraits, public MobState {
    friend class Mobs;

public:
    Creature(Objects& objects, Mobs& mobs, const MobDef& def);
    ~Creature() override;

    Mobs& mobs;
    const MobDef& def;  // what it shares with its like

    // What a package keeps with a creature: a described record, stored among the creature's own fields. At the start
    // the package says so, by `mobs.keep<Hen>()`.
    //     if (const Hen* hen = creature.data<Hen>()) ...  // null when nothing is kept
    //     ++creature.change_data<Hen>().egg_timer;        // made when it is missing
    // What `change_data` answers is for the moment: who changes something asks again, so that this is heard of here.
    // A record that doesn't change costs saves nothing, whatever else does.
    template <Described T>
    const T* data() const;
    template <Described T>
    T& change_data();

    // ---- What it does now. Whoever is put away forgets it.

    // stand, walk, runaway, attack, flop or die. With any other one it doesn't move by itself.
    std::string state = "stand";
    ObjectId attack;           // its target
    ObjectId following;        // a player
    bool follow_stop = false;  // it has come up to him
    double timer = 0;          // seconds since its last blow or shot
    double pause_timer = 0;    // seconds for which it can't help what happens to it
    std::optional<MobHarm> cause_of_death;

    // Nodes, as it last looked: where it stands, below its feet, before it, and above that one.
    NodeId standing_in = AIR, standing_on = AIR, looking_at = AIR, looking_above = AIR;
    bool facing_fence = false;
    std::optional<bool> at_cliff;  // nothing before its first look

    // ---- Moving

    void set_velocity(double speed);  // along its facing
    double get_velocity() const;      // without rising and falling
    Vec forward() const;              // where it goes, however its model is turned
    // Turns it at once, or within so many steps. Answers where to.
    double set_yaw(double yaw, int delay = 0);
    // Turns it to a place, and farther by so many radians, within so many steps.
    double yaw_to_pos(const Vec& target, double rotation = 0);
    void run_from(const Vec& danger);
    void halt();             // it stands where it is
    Player* driver() const;  // who rides it; null when nobody does
    bool do_jump();
    bool do_stay_near();
    // Whether it is in its medium, or at least in no other one.
    bool flight_check() const;
    // Pushes it towards its medium; one that is there already only if it must. False: there is none around.
    bool attempt_flight_correction(bool must = false);

    // ---- Seeing and showing

    bool line_of_sight(const Vec& from, const Vec& to) const;  // solid nodes alone block it
    bool is_at_cliff() const;
    bool is_node_dangerous(NodeId node) const;
    bool is_invisible(const std::string& player) const;
    bool follow_holding(const Player& player) const;  // whether he holds something that it follows
    // What is playing goes on, unless it is forced.
    void set_animation(const std::string& name, bool force = false);
    void mob_sound(const std::string& name) const;
    void update_tag();
    void update_look();  // grown or small, shorn or not

    // ---- Living

    bool is_target(const Object& other) const;  // whether it may attack it, seen or not
    void do_attack(const Object& target);
    bool day_docile() const;
    // To be asked after `health` has changed. True: it is dead or dying.
    bool check_for_death(const MobHarm& harm = {});
    // Does something in so many seconds, if it is still there.
    void later(double seconds, std::function<void(Creature&)> job) const;
    std::string clean_staticdata() const;  // as it is stored, and carried in eggs

    // ---- For the engine

    void on_activate(const std::string& data, double seconds_away) override;
    void on_step(double dtime, const Moved& moved) override;
    bool on_punch(const Punch& punch, int damage) override;
    void on_rightclick(Actor clicker) override;
    BlastAnswer on_blast(double damage) override;
    bool stops_arrows() const override { return true; }
    std::string static_data() const override { return clean_staticdata(); }
    SharedText saved_data() const override;
    bool leave() override;
    void remove() override;
    void on_detach_child(Object& child) override;
    std::map<std::string, std::string> own() const override;

private:
    bool climbs_out() const override { return !fly; }  // a fish stays in the water
    KeptRecord* find(KeptRecord::Type type) const;
    KeptRecord& add(KeptRecord::Type type);
    bool in(NodeId node, const NodeSet& nodes) const { return nodes.table(objects_.content)[node] != 0; }
    double model_turn() const { return rotate * std::numbers::pi / 180; }
    double feet() const { return position().y + properties().collisionbox.min.y; }
    Vec ahead() const;      // the point before it that it nearly touches
    Vec collision() const;  // the push of players
    int viscosity() const;  // of what it stands in

    Value record() const;
    Value whole_record() const;

    // What a step does, in this order.
    void get_nodes();
    void mob_expire(double seconds);
    bool falling();  // true: it died of it
    void turn();
    bool do_env_damage();  // true: it died of it, or stands where there is no land
    void replace();
    void general_attack();
    void breed();
    void follow_flop();
    void do_states();
    void do_runaway_from();

    // The nearest object in view of which `wanted` answers true.
    template <class F>
    Object* nearest_seen(F&& wanted) const;
    bool wants_to_follow(const Player& player) const;
    bool escape();
    void look_around();
    void stand();
    void walk();
    void run();

    // Each true: it died of it.
    bool suffer(double points, const MobEffect& effect, const MobHarm& harm);
    bool hurt_by_node();
    bool hurt_by_air();
    bool hurt_by_light();
    bool suffocate();
    void die(const MobHarm& harm);
    void item_drop();

    bool keeps_off(const Punch& punch) const;
    double damage_of(const ToolCapabilities& tool, double seconds, const std::string& hit_item) const;
    void show_hit(double damage, const std::string& sound);
    void call_for_help(Object& hitter, const std::string& name);

    void fed(const std::string& player, int feed_count, bool breed, bool tame);
    void grow_up();
    void pair_with(Creature& mate);
    void give_birth(ObjectId mate_id, const Vec& at);

    // Close to `state`, since each step reads them.
    double node_timer_ = 0, env_damage_timer_ = 0, main_timer_ = 0;
    double old_y_ = 0;  // where it last rested
    int delay_ = 0;     // steps until it looks where it turns to
    double target_yaw_ = 0;
    double old_health_ = 0;
    bool counted_ = false;  // among the active ones
    bool asleep_ = false;   // its land is
    std::string animation_;
    int runaway_timer_ = 0;
    int jump_count_ = 0;  // looks at what it can't jump over
    double v_ = 0;        // its speed under a rider, below 0 backwards
    double lava_counter_ = 0;
    std::unique_ptr<Fight> fight_;  // made when it first attacks

    std::vector<std::unique_ptr<KeptRecord>> data_;
    Value stored_;  // what it came with; nobody here may know all of it
    // The text that it last gave to a save, and of what. It is gone when a package has changed its record.
    struct Told {
        MobTraits traits;
        MobState state;
        SharedText data;
    };
    mutable std::unique_ptr<const Told> told_;
};

inline KeptRecord* Creature::find(KeptRecord::Type type) const {
    for (const auto& kept : data_)
        if (kept->type == type) return kept.get();
    return nullptr;
}

template <Described T>
const T* Creature::data() const {
    const KeptRecord* kept = find(KeptRecordOf<T>::make);
    return kept ? &static_cast<const KeptRecordOf<T>*>(kept)->record : nullptr;
}

template <Described T>
T& Creature::change_data() {
    told_.reset();
    KeptRecord* const known = find(KeptRecordOf<T>::make);
    KeptRecord& kept = known ? *known : add(KeptRecordOf<T>::make);
    kept.changes();
    return static_cast<KeptRecordOf<T>&>(kept).record;
}

}  // namespace hearthvale
