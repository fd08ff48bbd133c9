#pragma once

#include <functional>
#include <list>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/hook.h"
#include "engine/content/item_field.h"
#include "engine/engine.h"
#include "mods/mobs/creature.h"
#include "mods/mobs/mob_def.h"
#include "mods/mobs/settings.h"

namespace hearthvale {

class Default;
class Player;
class PlayerApi;
class Tnt;

// A rule for where, when and how often creatures of a type appear by themselves. They appear in the node above one of
// `nodes`.
struct MobSpawn {
    std::string name;  // of the type
    NodeSet nodes{"group:soil", "group:stone"};
    NodeSet neighbors{"air"};  // one of them has to be among the 26 nodes around
    int min_light = 0;
    int max_light = 15;
    double interval = 30;         // seconds between tries
    double chance = 5000;         // each try picks one in this many nodes
    int active_object_count = 1;  // no creature appears while this many of the type are near
    int min_height = -31000;
    int max_height = 31000;
    std::optional<bool> day_toggle;  // true: only by day; false: only by night
    bool on_map_load = false;        // one try when a map block first becomes active, instead of one in each interval
    std::function<void(Creature&, const Vec& at)> on_spawn;
};

// The value of a setting that changes how often a type appears. As a text, it is "5000,1", or only the chance.
struct SpawnRate {
    double chance;
    std::optional<int> active_object_count;

    static std::optional<SpawnRate> parse(std::string_view text);
    std::string to_text() const;
    static constexpr const char* FORM = "one or two numbers, such as \"5000,1\"";
    bool operator==(const SpawnRate&) const = default;
};

// A creature that a package wants to add.
struct MobRequest {
    std::string name;
    bool child = false;
    std::string owner;  // unless empty, the creature is tame
    std::string nametag;
    bool ignore_count = false;  // add it even where enough of the type are near
};

// A type of arrows, or of other things that creatures or players shoot or throw. They fly straight on, unless a package
// sets their acceleration, and are never stored.
struct ArrowDef {
    std::string visual = "sprite";
    Vec visual_size{1, 1, 1};
    std::vector<std::string> textures;
    bool physical = false;
    bool collide_with_objects = false;
    Cuboid collisionbox{-0.1, -0.1, -0.1, 0.1, 0.1, 0.1};
    double velocity = 1;  // the speed with which fighting creatures shoot it
    double lifetime = 4.5;
    std::optional<double> rotate;  // degrees between the model's front and its flight; nullopt: the model never turns
    bool drop = false;             // leaves an item of its name when it hits a node
    int glow = 0;
    // A trail of particles.
    std::string tail_texture;
    double tail_size = 5;
    double expire = 0.25;

    // Each hit ends the flight. The arrow passes through everything for which it has no `hit_` function.
    std::function<void(MobArrow&, Player&)> hit_player;
    std::function<void(MobArrow&, Creature&)> hit_mob;
    std::function<void(MobArrow&, Entity&)> hit_object;  // for entities other than creatures
    std::function<void(MobArrow&, Pos, const std::string& node)> hit_node;

    std::function<void(MobArrow&)> on_activate;
    std::function<void(MobArrow&, const Punch&)> on_punch;
    std::function<void(MobArrow&, double dtime)> on_step;  // replaces the lifetime, the trail and the hits
};

class MobArrow : public Entity {
public:
    MobArrow(Objects& objects, Mobs& mobs_, const ArrowDef& def_) : Entity(objects), mobs(mobs_), def(def_) {}

    Mobs& mobs;
    const ArrowDef& def;
    double speed = def.velocity;
    std::string playername;  // the player who launched it; empty for creatures

    // Sends the arrow off. It doesn't hit its shooter. An arrow that was never launched is removed in its first step,
    // unless its type has an `on_step`.
    void launch(const Object& shooter, const Vec& velocity);
    Actor shooter() const;  // nobody when the shooter is gone

    void on_activate(const std::string& data, double seconds_away) override;
    void on_step(double dtime, const Contacts& contacts) override;
    bool on_punch(const Punch& punch, int damage) override;

private:
    bool has_hit();
    bool hits(Pos pos);
    bool hits(Object& object);

    ObjectId shooter_;
    double age_ = 0;
    Vec last_;  // the position in the step before
};

// A burst of particles.
struct MobEffect {
    int amount = 5;
    std::string texture;
    double min_size = 0.5;
    double max_size = 1;
    double radius = 2;  // how fast the particles spread, in nodes per second
    double gravity = -10;
    int glow = 0;
    std::optional<bool> fall;  // true: no particle starts downwards; false: all start upwards; nullopt: both ways
};

// The package of creatures: their types, how they appear in the world, and what players do with them.
class Mobs {
public:
    Mobs(Engine& engine, Default& default_, PlayerApi& player_api, Tnt& tnt);

    static constexpr const char *mod = "mobs", *version = "1";
    // Counted in runs of a creature's main timer, which are seconds unless `mob_main_timer_interval` is changed.
    static constexpr int HORNY_TIME = 30;         // how long a creature looks for a mate
    static constexpr int HORNY_AGAIN_TIME = 300;  // how long it rests afterwards
    static constexpr int CHILD_GROW_TIME = 1200;

    Engine& engine;
    const MobSettings settings;
    // Translates the texts of packages that bring creatures.
    std::function<std::string(std::string_view, const std::vector<std::string>&)> translator = translate;
    // The names of players whom only creatures with `ignore_invisibility` see. The value doesn't count.
    std::map<std::string, bool> invis;
    // Creatures build with the `fallback_node`. They also take an unregistered node in front of them for it.
    std::string node_snow, node_dirt, fallback_node;
    int active_mobs = 0;  // counted only when `mob_active_limit` is set
    // A field of weapons: how many more of each item a creature drops when it is killed with one, at most 3. The text
    // "looting_level" of a stack overrides it.
    ItemField<int> looting_level{engine.content, "looting_level"};
    // A game can replace the rules by which farm animals and people appear. It sets these functions before the packages
    // with those creatures load. The packages then add no rules of their own.
    std::function<void(Mobs&)> custom_spawn_animal, custom_spawn_npc;

    bool is_creative(const std::string& player) const;
    // Whether `where` holds the name, or a group to which it belongs, such as "group:food_wheat".
    bool check_for(const std::string& name, const std::vector<std::string>& where) const;
    // Returns the object as a creature, or nullptr when it is none.
    static Creature* creature(Object* object) { return dynamic_cast<Creature*>(object); }

    // Returns the node at a place, or `otherwise` when nobody has registered that node.
    NodeId node_ok(const Vec& at, NodeId otherwise) const;

    // ---- Types

    void register_mob(const std::string& name, MobDef def);
    const MobDef* def(const std::string& name) const;
    // Announces that a package keeps records of this type with creatures (`Creature::data`). Throws LoadError when
    // creatures already have a field with the name of one of its fields.
    template <Described T>
    void keep() {
        keep({KeptRecordOf<T>::make, field_names<T>()});
    }
    // Registers two items: the egg of a new creature, and that of a captured one, whose name ends in "_set".
    void register_egg(const std::string& mob, const std::string& description, const std::string& image,
                      bool addegg = false, bool no_creative = false);
    // Turns stored creatures and items with the old name into those with the new one.
    void alias_mob(const std::string& old_name, const std::string& name);

    // Called before a creature is removed for good, for example because it died or was caught. Not called when it is
    // put away with its map block.
    Callbacks<void(Creature&)> on_gone;

    // ---- Coming into the world

    struct Spawning {
        std::optional<int> aoc;           // how many of the type may be near; nullopt counts as 1
        bool declared = false;            // whether the setting with the type's name is declared
        std::optional<SpawnRate> chosen;  // the value of that setting, unless it is the default
    };
    std::map<std::string, Spawning> spawning_mobs;  // all types, by name

    void spawn(MobSpawn rule);  // adds the rule, unless its type is unknown or the settings forbid it
    // Packages replace this hook to keep a creature from appearing by itself above a node, by returning true.
    Hook<bool(Pos, Node, const std::string& mob)> spawn_abm_check{[](Pos, Node, const std::string&) { return false; }};
    // Returns nullptr when the creature can't be added: its type is unknown, enough creatures are there, no player is
    // near, or the position isn't in memory.
    Creature* add_mob(const Vec& at, const MobRequest& request);
    // Returns the position in which a creature of the type fits at a place, or nullopt when it has no room there or the
    // type is unknown.
    std::optional<Vec> can_spawn(Pos pos, const std::string& mob) const;
    bool player_within(const Vec& at, double radius) const;

    // ---- Right clicks. `feed_tame`, `protect` and `capture_mob` return false when the click may still do something
    // else, for example after a missed catch.

    bool feed_tame(Creature& mob, Actor clicker, int feed_count, bool breed, bool tame);
    bool protect(Creature& mob, Actor clicker);
    // The chances to catch a creature, in percent, with an empty hand, a net or a lasso. An item without a chance can't
    // catch it. The player gets its egg, or `replacewith` if that is set.
    struct Capture {
        std::optional<int> hand, net, lasso;
        bool force_take = false;  // also catches wild creatures and those of others
        std::string replacewith;
    };
    bool capture_mob(Creature& mob, Actor clicker, const Capture& capture);
    void force_capture(Creature& mob, Actor clicker);

    bool belongs_to(const Creature& mob, Actor player) const;  // whether the player owns it or may bypass protection
    void use_up(Actor player) const;  // takes one of the wielded items, unless the player is creative
    // Returns the creature if it still lives and is close to the player, or nullptr. Forms check this, since both may
    // have moved while the form was open.
    Creature* within_reach(ObjectId id, const Player& player) const;

    // ---- Shots and blasts

    void register_arrow(const std::string& name, ArrowDef def);
    // `safe_boom` hurts and pushes objects, but destroys no nodes. `boom` also destroys nodes where creatures may
    // change them.
    void boom(const MobSounds& sounds, const Vec& at, double radius, double damage_radius,
              const std::string& texture = "tnt_smoke.png");
    void safe_boom(const MobSounds& sounds, const Vec& at, double radius, const std::string& texture = "tnt_smoke.png");
    void explosion(const Vec& at, double radius) { boom({.distance = 32}, at, radius, radius); }
    void effect(const Vec& at, const MobEffect& effect) const;

    // ---- Riding, by the creature's saddle

    void attach(Creature& mob, Player& player);
    void detach(Player& player);
    // These move the creature for one step, as its rider steers it. `fly` lets it fly where he looks, and lets him
    // shoot an `arrow` if `shoots` is set. `moving` and `standing` are the names of animations.
    void drive(Creature& mob, const std::string& moving, const std::string& standing, bool can_fly, double dtime);
    void fly(Creature& mob, double speed, bool shoots, const std::string& arrow, const std::string& moving,
             const std::string& standing);

    // ---- Other names for functions of `Creature` and for `spawn`, for packages that bring creatures.

    void register_spawn(const std::string& name, const NodeSet& nodes, int max_light, int min_light, double chance,
                        int active_object_count, int max_height, std::optional<bool> day_toggle = {}) {
        spawn({.name = name,
               .nodes = nodes,
               .min_light = min_light,
               .max_light = max_light,
               .chance = chance,
               .active_object_count = active_object_count,
               .max_height = max_height,
               .day_toggle = day_toggle});
    }
    static void set_velocity(Creature& mob, double speed) { mob.set_velocity(speed); }
    static double yaw(Creature& mob, double yaw, int delay) { return mob.set_yaw(yaw, delay); }
    static void set_animation(Creature& mob, const std::string& name) { mob.set_animation(name); }
    static bool line_of_sight(const Creature& mob, const Vec& a, const Vec& b) { return mob.line_of_sight(a, b); }
    static double yaw_to_pos(Creature& mob, const Vec& target, double rotation) {
        return mob.yaw_to_pos(target, rotation);
    }
    static void remove(Creature& mob) { mob.remove(); }

private:
    friend class Creature;
    friend class Fight;

    static constexpr std::size_t LONGEST_NAME = 64;  // bytes of a name tag

    void register_items();
    void register_clearing();
    void register_spawner();
    void run_spawner(Pos pos);
    void spawn_action(const MobSpawn& rule, Pos ground, Node node);
    bool is_free(Box box) const;  // whether no node in it is walkable
    void burn_ridden(Creature& mob, double dtime);

    void tell(Actor player, const std::string& text, const std::vector<std::string>& values = {}) const;
    void show_nametag_form(const Creature& mob, const std::string& player);
    void show_texture_form(const Creature& mob, const std::string& player);
    void reset(Creature& old);
    void take_away(Creature& mob, Actor player, ItemStack stack);
    ItemStack hatch(const std::string& name, bool captured, ItemStack egg, Actor placer, const Pointed& pointed);

    void push_away(const Vec& at, double radius);
    std::vector<Pos> find_way(Pos from, Pos to, const PathOptions& options);

    struct Kept {
        KeptRecord::Type type;
        std::vector<std::string> names;  // of the record's fields
    };
    void keep(Kept record);

    bool limit_reached() const;
    std::string limit_message() const;

    Default& default_;
    PlayerApi& player_api_;
    Tnt& tnt_;
    // When a type is registered again, its former definition stays here, since creatures may still use it.
    std::list<MobDef> all_defs_;
    std::list<ArrowDef> all_arrow_defs_;
    std::map<std::string, const MobDef*> defs_;
    std::vector<Kept> kept_;

    const NodeSet water_{"group:water"}, fire_{"group:fire"}, lava_{"group:lava"}, liquid_{"group:liquid"};
    const NodeSet land_{"group:cracky", "group:crumbly", "group:choppy", "group:solid"};
    struct Way {
        Pos from, to;
        PathOptions options;
        std::vector<Pos> way;
        std::int64_t until;  // when the way is forgotten
    };
    std::vector<Way> ways_;
    // Whether the last creature that checked saw its target, and whether both were at about the same height. All
    // creatures share these, so a change for one can make another look for a way, or keep it from doing so.
    bool los_switcher_ = false;
    bool height_switcher_ = false;
};

}  // namespace hearthvale
