#pragma once

#include "mods/folkmind/ways/posture.h"

// Beds and seats of villagers.
namespace hearthvale {

class Creature;
class FolkMind;
class Npc;
class PlayerApi;

void register_resting(FolkMind& folkmind);

enum PostureCommand { TAKE = 1, GET_UP = 2 };  // lie or sit down, or get up

struct UseBed {
    static constexpr const char* NAME = "folkmind:use_bed";
    Value pos;  // as in destination.h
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

// Who of the villagers has which bed or seat, and how he uses it. A villager's record names the one that he has, and
// `PlayerApi::seats` knows of it as long as he sits or lies there.
class Resting {
public:
    Resting(FolkMind& folkmind, PlayerApi& player_api) : folkmind_(folkmind), player_api_(player_api) {}

    // How a villager sits in a bed before he lies, on a seat, and how he stands beside either. Nothing when that node
    // is no bed or seat.
    std::optional<Sit> in_bed(Pos bed) const;
    std::optional<Sit> on_seat(Pos seat) const;
    Stand beside(Pos node) const;  // a bench beside a bed is a place to get up to

    // The villager sits or lies on a node, where nobody else can then. False: somebody else does.
    bool take(Mind& self, Pos place, bool mark);
    // The villager is on his way to a node, so that others look for another one.
    void reserve(Mind& self, Pos place);
    void leave(Creature& creature);
    // The same for a bed or seat that the villager was only on his way to.
    void give_up(Creature& creature);
    // The place that a villager gets up from: the one that he has, whichever he was told.
    static Pos present_place(const Mind& self, Pos named);

    // The villager's land is active again. He gets up when somebody has taken his place meanwhile.
    void wake_up(Npc& self);
    // Whether the bed or seat is still there on which the villager sits or lies.
    bool is_on_place(const Npc& self) const;

private:
    std::vector<Pos> nodes_of(Pos place) const;
    void keep(Mind& self, Pos place, bool mark);

    FolkMind& folkmind_;
    PlayerApi& player_api_;
};

}  // namespace hearthvale
