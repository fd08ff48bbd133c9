#pragma once

#include <optional>
#include <string>
#include <vector>

#include "mods/folkmind/mind.h"

// What villagers do for a while. Each program plans it as instructions when it runs.
//
// A place that they are sent to is a Value: a position, a type of places such as "bed_primary", or a PlaceArgument.
namespace hearthvale {

class FolkMind;
struct Sit;
struct Stand;

// In the order in which they are known, with the instructions and timers that belong to some of them.
void register_programs(FolkMind& folkmind);
void register_following(FolkMind& folkmind);
void register_idling(FolkMind& folkmind);
void register_resting(FolkMind& folkmind);

// One of the places that he remembers.
struct PlaceArgument {
    std::string place_type;
    std::string place_category;  // needed to find another one
    int index = 1;               // of those of that type
    bool use_access_node = false;
    bool try_alternative_if_used = false;
    bool mark_target_as_used = false;
    static void fields(auto& r, auto&& field) {
        field("place_type", r.place_type);
        field("place_category", r.place_category);
        field("index", r.index);
        field("use_access_node", r.use_access_node);
        field("try_alternative_if_used", r.try_alternative_if_used);
        field("mark_target_as_used", r.mark_target_as_used);
    }
};

struct Destination {
    Vec pos;                  // where he goes
    std::optional<Pos> node;  // what he uses from there
};
// Nothing when he has no such place, or all are in use. A PlaceArgument says itself whether he goes beside the node.
std::optional<Destination> get_pos_argument(Mind& self, FolkMind& folkmind, const Value& pos,
                                            bool use_access_node = false);

// ---- On the way

// Step heights: of who is on his way somewhere, and of who isn't.
inline constexpr double CLIMBING = 1.1, STROLLING = 0.6;

struct WalkToPos {
    static constexpr const char* NAME = "folkmind:walk_to_pos";
    Value end_pos;
    bool use_access_node = true;        // he goes beside the node, and then faces it
    std::vector<std::string> walkable;  // kept from older plans; his ways don't depend on it
    bool enforce_move = true;           // where there is no way, he is put there
    static void fields(auto& r, auto&& field) {
        field("end_pos", r.end_pos);
        field("use_access_node", r.use_access_node);
        field("walkable", r.walkable);
        field("enforce_move", r.enforce_move);
    }
    void run(Mind& self, FolkMind& folkmind) const;
};

// Finds the way and goes it, before whatever else is queued. An instruction: when many want to find theirs at once, he
// waits for his turn.
struct PlanWalk {
    static constexpr const char* NAME = "folkmind:walk_to_pos:plan";
    Vec end_pos;
    std::optional<Vec> facing;
    bool enforce_move = true;
    static void fields(auto& r, auto&& field) {
        field("end_pos", r.end_pos);
        field("facing", r.facing);
        field("enforce_move", r.enforce_move);
    }
    void run(Mind& self, FolkMind& folkmind) const;
};

// Back to where he was on his way when something came between, in one step or as far as need be. An instruction.
struct ReturnToWay {
    static constexpr const char* NAME = "folkmind:walk_to_pos:return";
    Vec pos;
    static void fields(auto& r, auto&& field) { field("pos", r.pos); }
    void run(Mind& self) const;
};

// ---- At rest

enum PostureCommand { TAKE = 1, GET_UP = 2 };  // lie or sit down, or get up

// How he sits in a bed before he lies, on a seat, and how he stands beside either. Nothing when that is no bed or seat.
std::optional<Sit> in_bed(const FolkMind& folkmind, Pos bed);
std::optional<Sit> on_seat(const FolkMind& folkmind, Pos seat);
Stand beside(const FolkMind& folkmind, Pos node);
// Who gets up leaves what he is on, whatever it was that he was told.
Pos present_place(const Mind& self, Pos named);

struct UseBed {
    static constexpr const char* NAME = "folkmind:use_bed";
    Value pos;
    int action = GET_UP;
    bool enable_usage_marking = true;
    static void fields(auto& r, auto&& field) {
        field("pos", r.pos);
        field("action", r.action);
        field("enable_usage_marking", r.enable_usage_marking);
    }
    void run(Mind& self, FolkMind& folkmind) const;
};

struct UseSittable {
    static constexpr const char* NAME = "folkmind:use_sittable";
    Value pos;
    int action = GET_UP;
    bool enable_usage_marking = true;
    static void fields(auto& r, auto&& field) {
        field("pos", r.pos);
        field("action", r.action);
        field("enable_usage_marking", r.enable_usage_marking);
    }
    void run(Mind& self, FolkMind& folkmind) const;
};

// ---- Behind a player, until the flag `follow_flag` of his is false

struct Follow {
    static constexpr const char* NAME = "folkmind:follow";
    std::string target;  // "player"
    std::string player_name;
    Value radius = 3;  // within which he looks for him; it grows while he doesn't find him
    double max_radius = 20;
    double speed = 3;
    std::string follow_flag;
    std::string on_reach;  // an instruction that he runs when he is there, after which he follows no longer
    static void fields(auto& r, auto&& field) {
        field("target", r.target);
        field("player_name", r.player_name);
        field("radius", r.radius);
        field("max_radius", r.max_radius);
        field("speed", r.speed);
        field("follow_flag", r.follow_flag);
        field("on_reach", r.on_reach);
    }
    void run(Mind& self) const;
    void go_on(Mind& self) const;
};

// He leaves all else for it, also what an hour would have him do, until that flag is false.
inline constexpr const char* FOLLOWS = "follow_player";
void follow_player(Mind& self, const std::string& player_name);
// He neither follows anybody nor does anything else, until an hour has something for him.
void stay_here(Mind& self);

// ---- Where he is

struct Idle {
    static constexpr const char* NAME = "folkmind:idle";
    bool acknowledge_nearby_objs = false;  // he turns to players, villagers and animals
    double obj_search_radius = 4;
    int wander_chance = 30;  // in 101
    double max_wandering_radius = 10;
    double max_acknowledge_time = 0;  // seconds after which he gives that up when nobody talks to him; 0: never
    static void fields(auto& r, auto&& field) {
        field("acknowledge_nearby_objs", r.acknowledge_nearby_objs);
        field("obj_search_radius", r.obj_search_radius);
        field("wander_chance", r.wander_chance);
        field("max_wandering_radius", r.max_wandering_radius);
        field("max_acknowledge_time", r.max_acknowledge_time);
    }
    void run(Mind& self) const;
};

struct Wander {
    static constexpr const char* NAME = "folkmind:wander";
    bool acknowledge_nearby_objs = false;
    double obj_search_radius = 3;
    int chance = 60;         // of a step, in 101
    double max_radius = 10;  // so far from where he began
    double speed = 1;
    int idle_chance = 10;
    double max_acknowledge_time = 0;
    static void fields(auto& r, auto&& field) {
        field("acknowledge_nearby_objs", r.acknowledge_nearby_objs);
        field("obj_search_radius", r.obj_search_radius);
        field("chance", r.chance);
        field("max_radius", r.max_radius);
        field("speed", r.speed);
        field("idle_chance", r.idle_chance);
        field("max_acknowledge_time", r.max_acknowledge_time);
    }
    void run(Mind& self) const;
};

// ---- Without moving

// Of his own record: what he has, how he trades, whom he likes.
struct InternalPropertyChange {
    static constexpr const char* NAME = "folkmind:internal_property_change";
    std::string property;  // one of a table in properties.cpp
    Value args;
    Value unknown;  // in place of both: a list of such changes
    static void fields(auto& r, auto&& field) {
        field("property", r.property);
        field("args", r.args);
    }
    void run(Mind& self) const;
};

// Looks for nodes around him, remembers one as his place "calculated_target_pos", and runs what is to be done there.
struct NodeQuery {
    static constexpr const char* NAME = "folkmind:node_query";
    std::vector<std::string> nodes;
    double range = 0;
    std::optional<double> vertical_range_limit;
    std::vector<std::string> walkable_nodes;
    bool prefer_last_acted_upon_node = false;
    std::map<std::string, std::vector<ProgramCall>> on_found_executables;  // by the node's name
    std::vector<ProgramCall> on_not_found_executables;
    int count = 0;  // after so many runs another state program takes over
    bool randomize_execution_count = false;
    int min_count = 0, max_count = 0;
    std::optional<ProgramCall> state_program_on_finished;
    static void fields(auto& r, auto&& field) {
        field("nodes", r.nodes);
        field("range", r.range);
        field("vertical_range_limit", r.vertical_range_limit);
        field("walkable_nodes", r.walkable_nodes);
        field("prefer_last_acted_upon_node", r.prefer_last_acted_upon_node);
        field("on_found_executables", r.on_found_executables);
        field("on_not_found_executables", r.on_not_found_executables);
        field("count", r.count);
        field("randomize_execution_count", r.randomize_execution_count);
        field("min_count", r.min_count);
        field("max_count", r.max_count);
        field("state_program_on_finished", r.state_program_on_finished);
    }
    void run(Mind& self, FolkMind& folkmind) const;
};

}  // namespace hearthvale
