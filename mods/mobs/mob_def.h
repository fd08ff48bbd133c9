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
// How it fights: close by, from afar, both, or by blowing itself up.
enum class AttackType { none, dogfight, shoot, dogshoot, explode };

std::string_view enum_name(MobKind);
std::string_view enum_name(AttackType);

// What a creature may leave behind. With `min` 0 it is rare: only a player's kill yields it.
struct MobDrop {
    std::string name;
    int chance = 1;  // one in so many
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
    Vec player_rotation;  // degrees; y 90: it goes sideways
    Vec driver_attach_at;
    Vec driver_eye_offset;
    Vec driver_scale{1, 1, 1};
    double accel = 0;  // forward, a second; no faster does it rise in flight
    double max_speed_forward = 0;
    double max_speed_reverse = 0;
    bool alt_turn = false;  // keys turn it; otherwise it goes where the rider looks
    int terrain_type = 0;   // 2 or 3: it swims on liquids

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

// What a creature is like. Its type says how it begins; then each goes by its own, which anybody may
// change. What differs from the type is stored with the creature.
struct MobTraits {
    MobKind kind = MobKind::none;
    std::string owner;
    std::string order;  // "stand", "follow"; anything else lets it roam
    bool passive = false;
    double lifetimer = 180;  // seconds until an untamed one goes; from 20000 on it stays

    // Body. These boxes and this size are those of a grown one.
    Vec visual_size{1, 1, 1};
    Cuboid collisionbox{-0.25, -0.25, -0.25, 0.25, 0.25, 0.25};
    std::optional<Cuboid> selectionbox;  // the collision box when left out
    double rotate = 0;                   // degrees from the model's front to where it goes
    double stepheight = 1.1;
    std::string texture_mods;

    // Health, and what takes it. Damage is by the second; below 0 it heals.
    double hp_min = 5;
    double hp_max = 10;
    bool knock_back = true;
    double water_damage = 0;
    double lava_damage = 4;
    double fire_damage = 4;
    double air_damage = 0;
    double light_damage = 0;
    int light_damage_min = 14;
    int light_damage_max = 15;  // 16: only daylight counts
    double suffocation = 2;     // in solid nodes
    bool fall_damage = true;
    double fall_speed = -10;
    bool floats = true;

    // Movement.
    bool fly = false;  // or swims: it doesn't fall
    double walk_velocity = 1;
    double run_velocity = 2;
    bool jump = true;
    double jump_height = 4;  // the speed with which it leaves the ground
    bool can_leap = false;   // over fences, and under low ceilings
    bool keep_flying = false;
    double fear_height = 0;  // it walks over no deeper edge; 0: over any
    bool pushable = false;   // by players
    bool randomly_turn = true;
    int walk_chance = 50;  // percent by the second
    int stand_chance = 30;
    double view_range = 5;
    int pathfinding = 0;  // 1: it looks for ways to its target; 2: and digs and builds where there is none

    // Towards others.
    AttackType attack_type = AttackType::none;
    int attack_chance = 5;  // percent of the seconds in which it lets a target be
    double damage = 0;
    std::string damage_group = "fleshy";
    double reach = 3;
    bool attack_monsters = false;
    bool attack_animals = false;
    bool attack_npcs = true;
    bool attack_players = true;
    bool group_attack = false;  // helps its like
    std::string group_helper;   // this kind helps it too
    bool owner_loyal = false;
    bool friendly_fire = true;  // its own arrows hurt it
    bool runaway = false;       // when hit
    bool docile_by_day = false;
    bool ignore_invisibility = false;

    // From afar.
    std::string arrow;
    std::optional<double> shoot_interval;  // it never shoots without one
    double shoot_offset = 0;
    int dogshoot_switch = 0;  // 1: it shoots for a time, 2: fights close by for a time; 0: by distance
    double dogshoot_count_max = 5;
    std::optional<double> dogshoot_count2_max;  // as long as the other when left out
    double explosion_radius = 1;
    std::optional<double> explosion_damage_radius;  // twice the other when left out
    double explosion_timer = 3;
    bool allow_fuse_reset = true;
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

// By event; what is left out is silent.
struct MobSounds {
    std::string random;   // now and then
    std::string war_cry;  // when an attack begins
    std::string attack;
    std::string shoot_attack;
    std::string damage;
    std::string death;
    std::string jump;
    std::string fuse;
    std::string explode;
    double distance = 10;  // how far they are heard
};

struct MobFrames {
    double first = 0;
    double last = 0;
    std::optional<double> speed;  // frames a second; the type's usual speed when left out
    bool loop = true;
};

// The damage of one weapon, or of one kind of arrow or creature, in place of what it would do. What is said of "all"
// counts for those that aren't named.
struct MobImmunity {
    std::string name;
    double damage = 0;  // -1 and less heals
};

// A node that the creature changes where it stands, or so much above.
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
    std::vector<TextureSet> textures;  // each creature has one of them
    TextureSet child_texture;
    bool own_child_look = false;  // each child has a size and textures of its own, instead of these and half the size
    TextureSet gotten_texture;    // of one that was shorn or milked
    std::string gotten_mesh;
    std::string nametag;
    int glow = 0;
    bool makes_footstep_sound = false;
    // By name: stand, walk, run, punch, shoot, fly, jump, injured, die. Of variants, such as walk1 to walk4, one is
    // drawn each time.
    std::map<std::string, MobFrames> animation;
    double speed_normal = 15;  // frames a second
    bool die_rotate = false;
    MobSounds sounds;

    // Being hit.
    int armor = 100;                                         // percent of the damage that it takes
    std::optional<std::map<std::string, int>> armor_groups;  // the same for each kind of damage
    std::vector<MobImmunity> immune_to;
    int blood_amount = 5;
    std::vector<std::string> blood_texture{"mobs_blood.png"};
    std::string damage_texture_modifier = "^[colorize:#c9900070";

    // What it minds. Lists of items and creatures may name a group, such as "group:food_wheat".
    NodeSet fly_in{"air"};                     // its medium, in which nothing slows it
    std::vector<std::string> follow;           // items that it follows and eats
    std::vector<std::string> specific_attack;  // creatures, and "player": it attacks no others
    NodeSet runaway_from;                      // nodes, creatures and "player"
    NodeSet stay_near;
    int stay_near_chance = 10;  // it heads for them in one second of so many
    std::vector<MobReplacement> replace_what;
    int replace_rate = 0;               // in one second of so many; 0: never
    std::vector<std::string> messages;  // for packages that show them

    // Fields of its record that are called otherwise in what is stored of it.
    std::map<std::string, std::string> stored_as;

    // Every step, before its own behaviour. False: it has none in this step.
    std::function<bool(Creature&, double dtime, const Moved&)> do_custom;
    // Whenever it wakes, until it answers true once.
    std::function<bool(Creature&)> on_spawn;
    // Whenever it wakes, with all that was stored in its place.
    std::function<void(Creature&, const std::string& data, double seconds_away)> after_activate;
    std::function<void(Creature&, Actor clicker)> on_rightclick;
    // False: the blow has no effect.
    std::function<bool(Creature&, const Punch&)> do_punch;
    // An explosion, which hits it like a blow when left out.
    std::function<BlastAnswer(Creature&, double damage)> on_blast;
    // In place of the dying animation.
    std::function<void(Creature&, const Vec& at)> on_die;
    // In place of `drops`.
    std::function<std::vector<MobDrop>(Creature&)> find_drops;
    // It lies outside its medium. True: that was dealt with.
    std::function<bool(Creature&)> on_flop;
    // False: there is no child.
    std::function<bool(Creature&, Creature& partner)> on_breed;
    std::function<void(Creature&)> on_grown;
    // False: the node stays.
    std::function<bool(Creature&, Pos, const std::string& old, const std::string& with)> on_replace;
    // In place of a blow that it would strike. True: it strikes as well.
    std::function<bool(Creature&, const Vec& target)> custom_attack;
    std::function<void(Creature&, MobArrow&)> arrow_override;  // each one that it shoots
};

}  // namespace hearthvale
