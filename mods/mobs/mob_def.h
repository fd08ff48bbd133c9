#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/describe.h"
#include "engine/content/registry.h"
#include "engine/objects/entity.h"

namespace hearthvale {

class Creature;
class MobArrow;

enum class MobKind { none, animal, monster, npc };
// How a creature attacks: by striking, by shooting, by both, or by blowing itself up.
enum class AttackType { none, dogfight, shoot, dogshoot, explode };

std::string_view enum_name(MobKind);
std::string_view enum_name(AttackType);

// An item that a creature may leave behind when it dies. An item with `min` 0 is rare: it is left only when a player
// has killed the creature.
struct MobDrop {
    std::string name;
    int chance = 1;  // one in this many deaths yields the item
    int min = 0;
    int max = 1;

    bool operator==(const MobDrop&) const = default;
    static void fields(auto& r, auto&& field) {
        field("name", r.name);
        field("chance", r.chance);
        field("min", r.min);
        field("max", r.max);
    }
};

// How a creature carries a rider and moves under him.
struct MobSaddle {
    Vec player_rotation;  // degrees; with y 90, the creature moves sideways
    Vec driver_attach_at;
    Vec driver_eye_offset;
    Vec driver_scale{1, 1, 1};
    double accel = 0;  // speed gained per second; also the highest speed of rising and sinking in flight
    double max_speed_forward = 0;
    double max_speed_reverse = 0;
    bool alt_turn = false;  // keys turn the creature; otherwise it turns to where the rider looks
    int terrain_type = 0;   // 2 or 3: it swims on liquids; otherwise they slow it down

    bool operator==(const MobSaddle&) const = default;
    static void fields(auto& r, auto&& field) {
        field("player_rotation", r.player_rotation);
        field("driver_attach_at", r.driver_attach_at);
        field("driver_eye_offset", r.driver_eye_offset);
        field("driver_scale", r.driver_scale);
        field("accel", r.accel);
        field("max_speed_forward", r.max_speed_forward);
        field("max_speed_reverse", r.max_speed_reverse);
        field("alt_turn", r.alt_turn);
        field("terrain_type", r.terrain_type);
    }
};

// The properties of a creature. It starts with those of its type, and hooks and packages may change them later. Only
// those that differ from the type are stored with the creature.
struct MobTraits {
    MobKind kind = MobKind::none;
    std::string owner;
    std::string order;  // "stand", or "follow" for an `npc` with an owner; anything else lets it roam
    bool passive = false;
    // Without the setting `remove_far_mobs`, a wild creature that isn't an `npc` is removed after this many seconds,
    // or later if a player is near. With 20000 or more, it stays, even with that setting.
    double lifetimer = 180;

    // Body. The boxes and the size are those of an adult.
    Vec visual_size{1, 1, 1};
    Cuboid collisionbox{-0.25, -0.25, -0.25, 0.25, 0.25, 0.25};
    std::optional<Cuboid> selectionbox;  // the collision box when left out
    double rotate = 0;                   // degrees from the model's front to the direction in which it moves
    double stepheight = 1.1;
    std::string texture_mods;

    // Health and damage. Damage is in hit points per second, and heals when negative.
    double hp_min = 5;
    double hp_max = 10;
    bool knock_back = true;
    double water_damage = 0;
    double lava_damage = 4;
    double fire_damage = 4;
    double air_damage = 0;
    double light_damage = 0;
    int light_damage_min = 14;  // the light from which on `light_damage` applies
    int light_damage_max = 15;  // the light up to which it applies; 16: only daylight counts
    double suffocation = 2;     // damage in solid nodes
    bool fall_damage = true;
    double fall_speed = -10;  // the acceleration of a fall; negative is downwards
    bool floats = true;       // rises to the surface of liquids

    // Movement.
    bool fly = false;  // flies or swims, so that it doesn't fall
    double walk_velocity = 1;
    double run_velocity = 2;
    bool jump = true;
    double jump_height = 4;    // upward speed at the start of a jump
    bool can_leap = false;     // also tries to jump over fences and over obstacles two nodes high
    bool keep_flying = false;  // never stops by itself once it flies
    double fear_height = 0;    // nodes; it doesn't walk down a drop of this height or more; 0: no limit
    bool pushable = false;     // players push it away
    bool randomly_turn = true;
    // How likely a standing creature starts to walk, and a walking one stops: percent in each run of its main timer. It
    // runs once a second, unless the setting `mob_main_timer_interval` is changed.
    int walk_chance = 50;
    int stand_chance = 30;
    double view_range = 5;
    int pathfinding = 0;  // 1: finds ways around obstacles to its target; 2: where there is none, digs and builds

    // Fighting and fleeing.
    AttackType attack_type = AttackType::none;
    int attack_chance = 5;  // how likely it ignores a target in sight: percent in each run of the main timer
    double damage = 0;
    std::string damage_group = "fleshy";
    double reach = 3;
    bool attack_monsters = false;
    bool attack_animals = false;
    bool attack_npcs = true;
    // Monsters attack players on sight. A creature without this doesn't fight back either, whoever hits it.
    bool attack_players = true;
    bool group_attack = false;  // helps others of its type when they are hit
    std::string group_helper;   // another type whose creatures with `group_attack` help it when it is hit
    bool owner_loyal = false;   // attacks creatures that its owner hits
    bool friendly_fire = true;  // arrows of the type that it shoots hurt it
    bool runaway = false;       // flees when it is hit
    bool docile_by_day = false;
    bool ignore_invisibility = false;

    // Shooting and exploding.
    std::string arrow;
    std::optional<double> shoot_interval;  // seconds between shots; without it, the creature never shoots
    double shoot_offset = 0;               // nodes by which it aims higher
    // For the attack type `dogshoot`. The creature always strikes a target within reach. If the target is farther away:
    // with 0, the creature shoots; with 1, it shoots for a time and then changes to 2; with 2, it runs to the target
    // for a time and then changes to 1.
    int dogshoot_switch = 0;
    double dogshoot_count_max = 5;              // the `dogshoot_count` at which it stops shooting
    std::optional<double> dogshoot_count2_max;  // the one at which it stops striking; the same when left out
    double explosion_radius = 1;
    std::optional<double> explosion_damage_radius;  // twice `explosion_radius` when left out
    double explosion_timer = 3;    // the `Creature::timer` at which it explodes, after half as many seconds
    bool allow_fuse_reset = true;  // the fuse goes out when the target gets away
    bool stop_to_explode = true;

    std::vector<MobDrop> drops;
    MobSaddle saddle;

    static void fields(auto& r, auto&& field) {
        field("type", r.kind);
        field("owner", r.owner);
        field("order", r.order);
        field("passive", r.passive);
        field("lifetimer", r.lifetimer);
        field("visual_size", r.visual_size);
        field("collisionbox", r.collisionbox);
        field("selectionbox", r.selectionbox);
        field("rotate", r.rotate);
        field("stepheight", r.stepheight);
        field("texture_mods", r.texture_mods);
        field("hp_min", r.hp_min);
        field("hp_max", r.hp_max);
        field("knock_back", r.knock_back);
        field("water_damage", r.water_damage);
        field("lava_damage", r.lava_damage);
        field("fire_damage", r.fire_damage);
        field("air_damage", r.air_damage);
        field("light_damage", r.light_damage);
        field("light_damage_min", r.light_damage_min);
        field("light_damage_max", r.light_damage_max);
        field("suffocation", r.suffocation);
        field("fall_damage", r.fall_damage);
        field("fall_speed", r.fall_speed);
        field("floats", r.floats);
        field("walk_velocity", r.walk_velocity);
        field("run_velocity", r.run_velocity);
        field("jump", r.jump);
        field("jump_height", r.jump_height);
        field("can_leap", r.can_leap);
        field("fly", r.fly);
        field("keep_flying", r.keep_flying);
        field("fear_height", r.fear_height);
        field("pushable", r.pushable);
        field("randomly_turn", r.randomly_turn);
        field("walk_chance", r.walk_chance);
        field("stand_chance", r.stand_chance);
        field("view_range", r.view_range);
        field("pathfinding", r.pathfinding);
        field("attack_type", r.attack_type);
        field("attack_chance", r.attack_chance);
        field("damage", r.damage);
        field("damage_group", r.damage_group);
        field("reach", r.reach);
        field("attack_monsters", r.attack_monsters);
        field("attack_animals", r.attack_animals);
        field("attack_npcs", r.attack_npcs);
        field("attack_players", r.attack_players);
        field("group_attack", r.group_attack);
        field("group_helper", r.group_helper);
        field("owner_loyal", r.owner_loyal);
        field("friendly_fire", r.friendly_fire);
        field("runaway", r.runaway);
        field("docile_by_day", r.docile_by_day);
        field("ignore_invisibility", r.ignore_invisibility);
        field("arrow", r.arrow);
        field("shoot_interval", r.shoot_interval);
        field("shoot_offset", r.shoot_offset);
        field("dogshoot_switch", r.dogshoot_switch);
        field("dogshoot_count_max", r.dogshoot_count_max);
        field("dogshoot_count2_max", r.dogshoot_count2_max);
        field("explosion_radius", r.explosion_radius);
        field("explosion_damage_radius", r.explosion_damage_radius);
        field("explosion_timer", r.explosion_timer);
        field("allow_fuse_reset", r.allow_fuse_reset);
        field("stop_to_explode", r.stop_to_explode);
        field("drops", r.drops);
        field("saddle", r.saddle);
    }
    bool operator==(const MobTraits&) const = default;
};

using TextureSet = std::vector<std::string>;

// The sounds of a type of creatures. An event without one is silent, except for an explosion.
struct MobSounds {
    std::string random;   // played now and then
    std::string war_cry;  // when an attack begins
    std::string attack;
    std::string shoot_attack;
    std::string damage;
    std::string death;
    std::string jump;
    std::string fuse;
    std::string explode;
    double distance = 10;  // how far they are heard, in nodes
};

struct MobFrames {
    double first = 0;
    double last = 0;
    std::optional<double> speed;  // frames per second; `speed_normal` of the type when left out
    bool loop = true;
};

// The damage that a weapon, or a type of arrow or creature, does to the creature in place of its usual damage. The name
// "all" stands for everything that isn't listed by its own name.
struct MobImmunity {
    std::string name;
    double damage = 0;  // -1 or less heals
};

// A node that the creature replaces where it stands, or `offset` nodes above that.
struct MobReplacement {
    NodeSet what;
    std::string with = "air";
    int offset = 0;
};

// A type of creatures.
struct MobDef {
    MobTraits traits;

    // Look and sound.
    std::string visual = "mesh";
    std::string mesh;
    std::vector<TextureSet> textures;  // each creature wears one set of them
    TextureSet child_texture;
    // Whether a package sets the size and textures of each child. Otherwise a child has half the size of an adult and
    // wears `child_texture`, if the type has one.
    bool own_child_look = false;
    TextureSet gotten_texture;  // textures after it was shorn or milked
    std::string gotten_mesh;
    std::string nametag;
    int glow = 0;
    bool makes_footstep_sound = false;
    // By name: stand, walk, run, punch, shoot, fly, jump, injured, die. Where variants exist, such as walk1 to walk4,
    // one is drawn each time.
    std::map<std::string, MobFrames> animation;
    double speed_normal = 15;  // frames per second
    bool die_rotate = false;
    MobSounds sounds;

    // Being hit.
    int armor = 100;                                         // percent of the damage that it takes
    std::optional<std::map<std::string, int>> armor_groups;  // the same for each kind of damage, in place of `armor`
    std::vector<MobImmunity> immune_to;
    int blood_amount = 5;
    std::vector<std::string> blood_texture{"mobs_blood.png"};
    std::string damage_texture_modifier = "^[colorize:#c9900070";

    // What it reacts to. Lists of items and creatures may name a group, such as "group:food_wheat".
    NodeSet fly_in{"air"};            // the nodes in which it flies or swims, and which don't slow it down
    std::vector<std::string> follow;  // items that it follows and eats
    // Types of creatures, and "player". Unless this is empty, the creature attacks only these on sight.
    std::vector<std::string> specific_attack;
    NodeSet runaway_from;  // nodes, types of creatures and "player"
    NodeSet stay_near;
    int stay_near_chance = 10;  // it walks to one of these in one of so many runs of its main timer, on average
    std::vector<MobReplacement> replace_what;
    int replace_rate = 0;  // a creature tries to replace a node once in so many seconds, on average; 0: never
    std::vector<std::string> messages;  // for packages that show them
    // For the kind `npc`: whether a wild one is removed when it walks out of the active area, as other wild creatures
    // are.
    bool gets_lost = false;
    // Whether it stays awake outside the active area, as long as the land there is in memory, and so can come back.
    bool stays_awake = false;

    // Fields that are stored under another name: the field's name, and the name in storage.
    std::map<std::string, std::string> stored_as;

    // Called in each step before the creature fights or decides what to do, except while `pause_timer` runs. Returns
    // false to skip the fight and the decisions in this step.
    std::function<bool(Creature&, double dtime, const Contacts&)> do_custom;
    // Called whenever the creature is activated, until it has returned true once.
    std::function<bool(Creature&)> on_spawn;
    // Called whenever the creature is activated. `data` is the whole text that was stored of it.
    std::function<void(Creature&, const std::string& data, double seconds_away)> after_activate;
    std::function<void(Creature&, Actor clicker)> on_rightclick;
    // Called before a punch takes effect. Returns false to ignore the punch.
    std::function<bool(Creature&, const Punch&)> do_punch;
    // Called when an explosion hits the creature. Without this function, the explosion works like a punch.
    std::function<BlastAnswer(Creature&, double damage)> on_blast;
    // Called in place of the dying animation.
    std::function<void(Creature&, const Vec& at)> on_die;
    // Returns the drops, in place of `drops`.
    std::function<std::vector<MobDrop>(Creature&)> find_drops;
    // Called while the creature lies outside its medium. Returns true when that has been dealt with.
    std::function<bool(Creature&)> on_flop;
    // Called when a child is due. Returns false to prevent it.
    std::function<bool(Creature&, Creature& partner)> on_breed;
    std::function<void(Creature&)> on_grown;
    // Called before a node is replaced. Returns false to keep the node.
    std::function<bool(Creature&, Pos, const std::string& old, const std::string& with)> on_replace;
    // Called when the creature is about to strike. Returns false when this function replaces the strike. It then has to
    // set `timer` to 0, or it is called again in the next step.
    std::function<bool(Creature&, const Vec& target)> custom_attack;
    std::function<void(Creature&, MobArrow&)> arrow_override;  // called for each arrow that it shoots
};

}  // namespace hearthvale
