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

// The condition of one creature. All of it is stored with the creature.
struct MobState {
    double health = 0;  // 0 until a new creature's health has been drawn
    bool tamed = false;
    int protected_ = 0;  // level of the protection rune on the creature, 0 without one
    std::string nametag;
    TextureSet base_texture;  // the look of an adult that isn't shorn
    bool gotten = false;      // has been shorn or milked
    bool child = false;
    bool horny = false;  // ready to breed, or resting after that
    // For a child, the runs of its main timer for which it has grown; each meal adds to them. For an adult, the runs
    // since `horny` was set; mating sets it to the start of the rest.
    int hornytimer = 0;
    int food = 0;                         // meals so far towards taming and breeding, and towards new milk or wool
    std::optional<int> _breed_countdown;  // meals still needed for taming and breeding; nullopt before the first
    bool on_spawn_run = false;            // `MobDef::on_spawn` has returned true
    // Seconds of fighting since the creature last changed between shooting and striking. While it shoots, this counts
    // twice as fast.
    double dogshoot_count = 0;
    // Whether the creature has been put away with its map block before. With the setting `remove_far_mobs`, a wild
    // creature that isn't an `npc` is removed the next time.
    bool remove_ok = false;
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

// Something that hurt a creature.
struct MobHarm {
    std::string_view type = "unknown";  // or "environment", "light", "suffocation", "fall", "punch"
    bool hot = false;                   // the creature's drops are cooked
    ObjectId puncher;
};

// An entity that lives by the rules of this package. It starts with a copy of its type's traits, and this copy may
// change later. Hooks and other packages use its public members.
class Creature : public Entity, public MobTraits, public MobState {
    friend class Mobs;

public:
    Creature(Objects& objects, Mobs& mobs, const MobDef& def);
    ~Creature() override;

    Mobs& mobs;
    const MobDef& def;  // shared by all creatures of the type

    // Packages can keep a described record with each creature, which is stored among the creature's own fields. A
    // package announces its record type at the start, with `mobs.keep<Hen>()`.
    //     if (const Hen* hen = creature.data<Hen>()) ...  // null when nothing is kept
    //     ++creature.change_data<Hen>().egg_timer;        // makes the record when there is none
    // Call `change_data` again for each change instead of keeping its result: each call marks the record as changed.
    // Only changed records are serialized again when the creature is stored, unless its type has `stored_as` names.
    template <Described T>
    const T* data() const;
    template <Described T>
    T& change_data();

    // ---- What the creature is doing. None of this is stored.

    // "stand", "walk", "runaway", "attack", "flop" or "die". Packages may set other states, such as "sleep", in which
    // the creature doesn't wander by itself.
    std::string state = "stand";
    ObjectId attack;           // the object that it fights
    ObjectId following;        // the player whom it follows
    bool follow_stop = false;  // stands still although it follows a player, for example because it has reached him
    // Seconds since the creature last struck or shot, or since its fuse was lit. While the fuse burns, this counts
    // twice as fast. After 100, it goes on from 1.
    double timer = 0;
    double pause_timer = 0;  // seconds until its behaviour goes on, for example after a punch
    std::optional<MobHarm> cause_of_death;

    // The nodes in which and on which the creature stands, the one in front of it, and the one above that. `get_nodes`
    // updates them.
    NodeId standing_in = AIR, standing_on = AIR, looking_at = AIR, looking_above = AIR;
    bool facing_fence = false;     // also true before a gate or a wall
    std::optional<bool> at_cliff;  // the last result of `is_at_cliff`; nullopt before the first check

    // ---- Moving

    // Sets the horizontal speed, in the direction of `forward()`. A creature with the order "stand" stops instead.
    void set_velocity(double speed);
    double get_velocity() const;  // the horizontal speed
    Vec forward() const;          // the direction in which it walks: that of the model's front, turned by `rotate`
    // Turns the creature to `yaw` over `delay` steps, or at once when `delay` is 0 or the setting `mob_smooth_rotate`
    // is off. Returns the yaw to which it turns.
    double set_yaw(double yaw, int delay = 0);
    // Turns the creature towards `target` and `rotation` radians further. The turn takes as many steps as `rotation`
    // has whole radians.
    double yaw_to_pos(const Vec& target, double rotation = 0);
    void run_from(const Vec& danger);
    void halt();             // stops it and sets the state "stand"
    Player* driver() const;  // the rider; null without one
    bool do_jump();          // jumps if a node blocks its way or `walk_chance` is 0; returns whether it does
    bool do_stay_near();     // now and then, walks towards a node of `MobDef::stay_near`; returns whether it does
    // Whether the creature is in its medium (`MobDef::fly_in`), or in a node that is neither air nor liquid, such as a
    // plant.
    bool flight_check() const;
    // Pushes the creature towards its medium. Without `must`, it is pushed only when `flight_check` returns false.
    // Returns false when it needs a push, but none of its medium is close by.
    bool attempt_flight_correction(bool must = false);

    // ---- Seeing and showing

    bool line_of_sight(const Vec& from, const Vec& to) const;  // only walkable nodes block it
    // Whether a drop of `fear_height` or more, or a node that harms the creature, lies right ahead. Always false while
    // somebody rides it, and when `fear_height` is 0.
    bool is_at_cliff() const;
    bool is_node_dangerous(NodeId node) const;
    bool is_invisible(const std::string& player) const;  // whether this creature can't see the player
    bool notices(const Object& player) const;            // whether it sees the player and he is alive
    bool follow_holding(const Player& player) const;     // whether it sees the player hold an item that it follows
    // Does nothing when the type has no such animation, or when it is already playing and `force` isn't set.
    void set_animation(const std::string& name, bool force = false);
    void mob_sound(const std::string& name) const;
    void update_tag();   // the name tag, the text for players who point at it, and whether it is stored
    void update_look();  // the size, mesh and textures, which depend on `child` and `gotten`

    // ---- Living

    // Whether `other` is somebody whom the creature attacks on sight, unless it is passive or docile. Doesn't check
    // whether it sees `other` now.
    bool is_target(const Object& other) const;
    void do_attack(const Object& target);  // does nothing while it attacks already or dies
    bool day_docile() const;               // whether it is docile now, since it is day
    // Has to be called after `health` has changed. Returns whether the creature is dead or dying.
    bool check_for_death(const MobHarm& harm = {});
    // Runs `job` after that many seconds, if the creature is still active then.
    void later(double seconds, std::function<void(Creature&)> job) const;
    // Returns the text that stores the creature in the world, or in the egg of a captured creature.
    std::string clean_staticdata() const;

    // ---- For the engine

    void on_activate(const std::string& data, double seconds_away) override;
    void on_step(double dtime, const Contacts& contacts) override;
    bool on_punch(const Punch& punch, int damage) override;
    void on_rightclick(Actor clicker) override;
    BlastAnswer on_blast(double damage) override;
    bool stops_arrows() const override { return true; }
    std::string static_data() const override { return clean_staticdata(); }
    SharedText saved_data() const override;
    bool leave() override;
    bool gets_lost() const override;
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
    Vec ahead() const;      // the point half a node in front of its body
    Vec collision() const;  // the push by players who stand close
    int viscosity() const;  // of the node in which it stands

    Value record() const;
    Value whole_record() const;
    bool is_wild() const;  // neither tamed nor named, not fighting, and without an endless life

    // The parts of `on_step`, in this order. Most of them run only when their timer is due.
    void get_nodes();
    void mob_expire(double seconds);
    bool falling();  // true: the creature died of the fall
    void turn();
    bool do_env_damage();  // true: the creature is dead, or the node around it isn't loaded
    void replace();
    void general_attack();
    void breed();
    void follow_flop();
    void do_states();
    void do_runaway_from();

    // Returns the nearest object in sight for which `wanted` returns true, or nullptr.
    template <class F>
    Object* nearest_seen(F&& wanted) const;
    bool wants_to_follow(const Player& player) const;
    bool escape();
    void look_around();
    void stand();
    void walk();
    void run();

    // These hurt the creature, if anything harms it here, and return whether it has died of that.
    bool suffer(double points, const MobEffect& effect, const MobHarm& harm);
    bool hurt_by_node();
    bool hurt_by_air();
    bool hurt_by_light();
    bool suffocate();

    void die(const MobHarm& harm);
    void item_drop();

    bool rune_protects_from(const Punch& punch) const;
    // `weapon_or_type` is the name of the weapon or, for a blow by an entity, its type.
    double damage_of(const ToolCapabilities& tool, double seconds, const std::string& weapon_or_type) const;
    void show_hit(double damage, const std::string& sound);
    void call_for_help(Object& hitter, const std::string& name);

    void fed(const std::string& player, int feed_count, bool breed, bool tame);
    void grow_up();
    void pair_with(Creature& mate);
    void give_birth(ObjectId mate_id, const Vec& at);

    // Each step reads these members. They come first, so that they lie close to `state` in memory.
    double node_timer_ = 0, env_damage_timer_ = 0, main_timer_ = 0;
    double old_y_ = 0;  // the height at which it last stood or floated; falls are measured from there
    int delay_ = 0;     // steps until it has turned to `target_yaw_`
    double target_yaw_ = 0;

    double old_health_ = 0;  // the health at the last `check_for_death`
    bool counted_ = false;   // `Mobs::active_mobs` includes it
    bool asleep_ = false;    // has been put away with its map block
    std::string animation_;
    int runaway_timer_ = 0;         // counts the runs of the main timer while it flees
    int jump_count_ = 0;            // failed attempts to jump over an obstacle
    double v_ = 0;                  // speed under a rider, negative when it goes backwards
    double lava_counter_ = 0;       // seconds in lava under a rider since the lava last hurt it
    std::unique_ptr<Fight> fight_;  // null until it first attacks

    std::vector<std::unique_ptr<KeptRecord>> data_;
    Value stored_;  // the table from which it was loaded, kept for the fields that no loaded package knows
    // The text that the last save got, and the traits and state that it describes. `change_data` discards it.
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
    kept.forget_text();
    return static_cast<KeptRecordOf<T>&>(kept).record;
}

}  // namespace hearthvale
