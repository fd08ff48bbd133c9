#pragma once

#include <span>

#include "mods/folkmind/mind/mind.h"

// How villagers walk to places, and through the doors on their way.
namespace hearthvale {

class Destinations;
struct Ways;

void register_walking(Skills& skills, Ways& ways, const Destinations& destinations);

struct WalkToPos {
    static constexpr const char* NAME = "folkmind:walk_to_pos";
    Value end_pos;  // a destination, see places/destination.h
    // Whether the villager goes beside the node instead of into it when `end_pos` is a type of places (a PlaceArgument
    // has its own field for that), and whether he faces the node after he has gone beside it.
    bool use_access_node = true;
    std::vector<std::string> walkable;  // has no effect, although some programs set it
    bool enforce_move = true;           // when there is no path, he is moved with `put_there`
    bool far = false;                   // he also takes a path of more than 100 steps
    static void fields(auto& r, auto&& field) {
        field("end_pos", r.end_pos);
        field("use_access_node", r.use_access_node);
        field("walkable", r.walkable);
        field("enforce_move", r.enforce_move);
        field("far", r.far);
    }
    void run(Mind& self, const WalkRules& rules, const Destinations& destinations) const;
};

// Returns the instructions that lead a villager along a path from the node `from`, and that open and close the doors on
// it. `speed` is in nodes a second. The process has to run one instruction every 1 / `speed` seconds, because that is
// the time in which the villager gets to the next node. He stands still during the instructions for doors.
std::vector<InstructionCall> steps_along(const Ways& ways, Pos from, std::span<const PathStep> way, double speed);

// Moves a villager at once to a place to which there is no path, if he can stand there or if that land isn't loaded. He
// is put one node above `end_pos` and drops down, so that he doesn't get stuck in a bed or a slab there.
void put_there(Mind& self, const WalkRules& rules, const Vec& end_pos);

// An instruction that finds a path, and queues the steps along it before all other instructions of the process. When
// many villagers search at once, it waits for its turn.
struct PlanWalk {
    static constexpr const char* NAME = "folkmind:walk_to_pos:plan";
    Vec end_pos;
    std::optional<Vec> facing;  // the position to which he turns at the end; nullopt: he looks as in his last step
    bool enforce_move = true;
    bool far = false;  // as in WalkToPos
    static void fields(auto& r, auto&& field) {
        field("end_pos", r.end_pos);
        field("facing", r.facing);
        field("enforce_move", r.enforce_move);
        field("far", r.far);
    }
    void run(Mind& self, Ways& ways) const;
};

// An instruction that leads a villager back to the point of his path at which another program has interrupted him.
struct ReturnToWay {
    static constexpr const char* NAME = "folkmind:walk_to_pos:return";
    Vec pos;  // of his feet
    static void fields(auto& r, auto&& field) { field("pos", r.pos); }
    void run(Mind& self, const WalkRules& rules) const;
    // He hasn't gone back yet when he is interrupted again, and still has to.
    std::optional<InstructionCall> way_back(const Mind&) const { return instruction(*this); }
};

}  // namespace hearthvale
