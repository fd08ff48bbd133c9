#pragma once

#include <span>

#include "mods/folkmind/mind/mind.h"

// The ways of villagers to places, through the doors on them.
namespace hearthvale {

class FolkMind;

void register_walking(FolkMind& folkmind);

struct WalkToPos {
    static constexpr const char* NAME = "folkmind:walk_to_pos";
    Value end_pos;                      // as in places/destination.h
    bool use_access_node = true;        // he goes beside the node, and then faces it
    std::vector<std::string> walkable;  // kept from older plans; ways don't depend on it
    bool enforce_move = true;           // where there is no way, he is put there if he can stand there
    static void fields(auto& r, auto&& field) {
        field("end_pos", r.end_pos);
        field("use_access_node", r.use_access_node);
        field("walkable", r.walkable);
        field("enforce_move", r.enforce_move);
    }
    void run(Mind& self, FolkMind& folkmind) const;
};

// The instructions that lead a villager along a way from where he is, and through the doors on it. Each step is one
// instruction of a process whose interval is 1 / `speed`.
std::vector<InstructionCall> steps_along(const FolkMind& folkmind, Pos from, std::span<const PathStep> way,
                                         double speed);

// Puts a villager at the end of a way that he can't find, unless he couldn't stand there. Land that isn't loaded is
// taken for free.
void put_there(Mind& self, const FolkMind& folkmind, const Vec& end_pos);

// An instruction that finds the way and goes it, before all others of the process. When many villagers want to find
// theirs at once, it waits for its turn.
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

// An instruction that leads a villager back to the point of his way where something came between.
struct ReturnToWay {
    static constexpr const char* NAME = "folkmind:walk_to_pos:return";
    Vec pos;
    static void fields(auto& r, auto&& field) { field("pos", r.pos); }
    void run(Mind& self) const;
};

}  // namespace hearthvale
