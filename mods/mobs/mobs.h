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

// Where, when and how often creatures of a type come into the world by themselves: on top of such
// nodes, at the place above.
struct MobSpawn {
    std::string name;
    NodeSet nodes{"group:soil", "group:stone"};
    NodeSet neighbors{"air"};  // one of them beside the node
    int min_light = 0;
    int max_light = 15;
    double interval = 30;         // seconds between tries
    double chance = 5000;         // one in so many, for each node each time
    int active_object_count = 1;  // no more of the type are near
    int min_height = -31000;
    int max_height = 31000;
    std::optional<bool> day_toggle;  // only by day, only by night
    bool on_map_load = false;        // once, when land comes into memory, instead of again and again
    std::function<void(Creature&, const Vec& at)> on_spawn;
};

// How a setting changes the rules of a type: "5000,1", or only the chance.
struct SpawnRate {
    double chance;
    std::optional<int> active_object_count;

    static std::optional<SpawnRate> parse(std::string_view text);
    std::string to_text() const;
    static constexpr const char* FORM = "one or two numbers, such as \"5000,1\"";
    bool operator==(const SpawnRate&) const = default;
};

// A creature that a package asks for.
struct MobRequest {
    std::string name;
    bool child = false;
    std::string owner;  // it is tame then
    std::string nametag;
    bool ignore_count = false;  // however many are near
};

// What creatures shoot or throw: it flies as it was launched and is never stored.
struct ArrowDef {
    std::string visual = "sprite";
    Vec visual_size{1, 1, 1};
    std::vector<std::string> textures;
    bool physical = false;
    bool collide_with_objects = false;
    Cuboid collisionbox{-0.1, -0.1, -0.1, 0.1, 0.1, 0.1};
    double velocity = 1;  // with which shooters launch it
    double lifetime = 4.5;
    std::optional<double> rotate;  // degrees; with it, it faces its way
    bool drop = false;             // it leaves an item of its name where it hits a node
    int glow = 0;
    // A trail of particles.
    std::string tail_texture;
    double tail_size = 5;
    double expire = 0.25;

    // Each ends its flight.
    std::function<void(MobArrow&, Player&)> hit_player;
    std::function<void(MobArrow&, Creature&)> hit_mob;
    std::function<void(MobArrow&, Entity&)> hit_object;
    std::function<void(MobArrow&, Pos, const std::string& node)> hit_node;
    std::function<void(MobArrow&)> on_activate;
    std::function<void(MobArrow&, const Punch&)> on_punch;
    std::function<void(MobArrow&, double dtime)> on_step;  // in place of all the above
};

class MobArrow : public Entity {
public:
    MobArrow(Objects& objects, Mobs& mobs_, const ArrowDef& def_) : Entity(objects), mobs(mobs_), def(def_) {}

    Mobs& mobs;
    const ArrowDef& def;
    double speed = def.velocity;
    std::string playername;  // who has launched it, if a player has

    // On its way, from somebody whom it doesn't hit. One that nobody has launched goes at once.
    void launch(const Object& shooter, const Vec& velocity);
    Actor shooter() const;  // nobody when he is gone

    void on_activate(const std::string& data, double seconds_away) override;
    void on_step(double dtime, const Moved& moved) override;
    bool on_punch(const Punch& punch, int damage) override;

private:
    bool has_hit();
    bool hits(Pos pos);
    bool hits(Object& object);

    ObjectId shooter_;
    double age_ = 0;
    Vec last_;  // where it was a step ago
};

// A burst of particles.
struct MobEffect {
    int amount = 5;
    std::string texture;
    double min_size = 0.5;
    double max_size = 1;
    double radius = 2;  // how fast they spread, each second
    double gravity = -10;
    int glow = 0;
    std::optional<bool> fall;  // true: none starts downwards, false: all start upwards
};

// Creatures: their types, how they come into the world, and what players do with them.
class Mobs {
public:
    Mobs(Engine& engine, Default& default_, PlayerApi& player_api, Tnt& tnt);

    static constexpr const char *mod = "mobs", *version = "1";
    // In seconds, or whatever lies between two looks at how a creature behaves.
    static constexpr int HORNY_TIME = 30;         // it looks for a mate
    static constexpr int HORNY_AGAIN_TIME = 300;  // it rests from that
    static constexpr int CHILD_GROW_TIME = 1200;

    Engine& engine;
    const MobSettings settings;
    // For the texts of packages that bring creatures.
    std::function<std::string(std::string_view, const std::vector<std::string>&)> translator = translate;
    std::map<std::string, bool> invis;  // players whom creatures don't see
    std::string node_snow, node_dirt, fallback_node;
    int active_mobs = 0;  // counted only where there is a limit
    // Of weapons: so many more items drop from whom they kill. A stack may say it in a text of that name.
    ItemField<int> looting_level{engine.content, "looting_level"};
    // Whoever builds a game with other rules for how animals and people come into the world registers
    // them here, before the packages with these creatures load, which then have none of their own.
    std::function<void(Mobs&)> custom_spawn_animal, custom_spawn_npc;

    bool is_creative(const std::string& player) const;
    // Whether a name is in a list, also by a group such as "group:food_wheat".
    bool check_for(const std::string& name, const std::vector<std::string>& where) const;
    // The creature of an object; null for players and all else.
    static Creature* creature(Object* object) { return dynamic_cast<Creature*>(object); }

    // The node at a place; another one where none is loaded or known.
    NodeId node_ok(const Vec& at, NodeId otherwise) const;

    // ---- Types

    void register_mob(const std::string& name, MobDef def);
    const MobDef* def(const std::string& name) const;
    // A package will keep such a record with creatures (`Creature::data`). Throws LoadError when creatures have one of
    // its fields already, of their own or from another package.
    template <Described T>
    void keep() {
        keep({KeptRecordOf<T>::make, field_names<T>()});
    }
    // Two items: the egg of a new creature, and that of a captured one, whose name ends in "_set".
    void register_egg(const std::string& mob, const std::string& description, const std::string& image,
                      bool addegg = false, bool no_creative = false);
    // Stored creatures and items of the old name go on as the new one.
    void alias_mob(const std::string& old_name, const std::string& name);

    // Before a creature goes for good, dead or taken away: not when it falls asleep with its land.
    Callbacks<void(Creature&)> on_gone;

    // ---- Coming into the world

    struct Spawning {
        std::optional<int> aoc;  // so many may be near; 1 for types that don't come by themselves
        bool declared = false;   // the setting of their name
        std::optional<SpawnRate> chosen;
    };
    std::map<std::string, Spawning> spawning_mobs;  // all types

    void spawn(MobSpawn rule);
    // Other packages refuse a place here, by answering true.
    Hook<bool(Pos, Node, const std::string& mob)> spawn_abm_check{[](Pos, Node, const std::string&) { return false; }};
    // Null when it was refused.
    Creature* add_mob(const Vec& at, const MobRequest& request);
    // Where a creature of the type stands whose body fits at a place.
    std::optional<Vec> can_spawn(Pos pos, const std::string& mob) const;
    bool player_within(const Vec& at, double radius) const;

    // ---- What a right click does. True: it was dealt with.

    bool feed_tame(Creature& mob, Actor clicker, int feed_count, bool breed, bool tame);
    bool protect(Creature& mob, Actor clicker);
    // Chances are percent, by what the player holds; without one, that is no way to catch it. It goes
    // into his inventory, as its egg or as another item.
    struct Capture {
        std::optional<int> hand, net, lasso;
        bool force_take = false;  // also wild ones, and those of others
        std::string replacewith;
    };
    bool capture_mob(Creature& mob, Actor clicker, const Capture& capture);
    void force_capture(Creature& mob, Actor clicker);

    bool belongs_to(const Creature& mob, Actor player) const;  // he may do with it as he likes
    void use_up(Actor player) const;                           // one of what he holds, unless he is creative
    // For what comes from forms: the creature, if it still lives close to him.
    Creature* within_reach(ObjectId id, const Player& player) const;

    // ---- Shots and blasts

    void register_arrow(const std::string& name, ArrowDef def);
    // Harms nodes only where creatures may.
    void boom(const MobSounds& sounds, const Vec& at, double radius, double damage_radius,
              const std::string& texture = "tnt_smoke.png");
    void safe_boom(const MobSounds& sounds, const Vec& at, double radius, const std::string& texture = "tnt_smoke.png");
    void explosion(const Vec& at, double radius) { boom({.distance = 32}, at, radius, radius); }
    void effect(const Vec& at, const MobEffect& effect) const;

    // ---- Riding, by the creature's saddle

    void attach(Creature& mob, Player& player);
    void detach(Player& player);
    // One step under its rider.
    void drive(Creature& mob, const std::string& moving, const std::string& standing, bool can_fly, double dtime);
    void fly(Creature& mob, double speed, bool shoots, const std::string& arrow, const std::string& moving,
             const std::string& standing);

    // ---- Older names, which packages with creatures still use.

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

    static constexpr std::size_t LONGEST_NAME = 64;  // on a creature's tag

    void register_items();
    void register_clearing();
    void register_spawner();
    void run_spawner(Pos pos);
    void spawn_action(const MobSpawn& rule, Pos ground, Node node);
    bool are_near(const std::string& mob, const Vec& at, int count) const;  // so many of the type
    bool is_free(Box box) const;                                            // of solid nodes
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
        std::vector<std::string> names;  // of its fields
    };
    void keep(Kept record);

    bool limit_reached() const;
    std::string limit_message() const;

    Default& default_;
    PlayerApi& player_api_;
    Tnt& tnt_;
    // Also those that were registered again since: creatures may still live by them.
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
        std::int64_t until;  // so long it is known
    };
    std::vector<Way> ways_;
    // Whether the last creature that looked for its target saw it, and stood as high. All share these.
    bool los_switcher_ = false;
    bool height_switcher_ = false;
};

}  // namespace hearthvale
