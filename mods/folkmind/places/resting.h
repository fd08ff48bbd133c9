#pragma once

#include "mods/folkmind/ways/posture.h"

// How villagers use beds and seats.
namespace hearthvale {

class Creature;
class Destinations;
class Locations;
class Map;
class Resting;
class Seats;

void register_resting(Skills& skills, Resting& resting, const Destinations& destinations, const WalkRules& rules);

enum PostureCommand { TAKE = 1, GET_UP = 2 };  // lie or sit down, or get up

// The arguments of `UseBed` and `UseSittable`.
struct UsePlace {
    Value pos;  // a destination, see destination.h
    int action = GET_UP;
    bool enable_usage_marking = true;  // the node is marked as used when he takes it, and as free when he leaves it
    static void fields(auto& r, auto&& field) {
        field("pos", r.pos);
        field("action", r.action);
        field("enable_usage_marking", r.enable_usage_marking);
    }
};

struct UseBed : UsePlace {
    static constexpr const char* NAME = "folkmind:use_bed";
    void run(Mind& self, Resting& resting, const Destinations& destinations) const;
};

struct UseSittable : UsePlace {
    static constexpr const char* NAME = "folkmind:use_sittable";
    void run(Mind& self, Resting& resting, const Destinations& destinations, const WalkRules& rules) const;
};

// Returns the destination of a villager who wants to sit down: a free one of his seats, which is reserved for him. It
// is then his CALCULATED_TARGET.
Value free_seat();

// The beds and seats of villagers: who has which one, and how he uses it. The record of a villager names the one that
// he has (`Movement::place`), and `Seats` knows about it while he sits or lies there.
class Resting {
public:
    Resting(const Map& map, Seats& seats, Locations& locations, const WalkRules& rules)
        : map_(map), seats_(seats), locations_(locations), rules_(rules) {}

    // Returns how a villager sits in a bed before he lies down, or nullopt when the node is no bed.
    std::optional<Sit> in_bed(Pos bed) const;
    // Returns how a villager sits on a seat, or nullopt when the node is no seat.
    std::optional<Sit> on_seat(Pos seat) const;
    // Returns how a villager stands up beside a bed or a seat. He may step onto a bench that is beside his bed.
    Stand beside(Pos node) const;

    // Lets a villager have a bed or a seat, so that nobody else can use it. Returns false when somebody else sits or
    // lies there. With `mark`, the node is also marked as used.
    bool take(Mind& self, Pos place, bool mark);
    // Reserves a bed, a seat or another node that the villager is going to use, by marking it as used.
    void reserve(Mind& self, Pos place);
    void leave(Creature& creature);
    // Gives up a bed or a seat that the villager is still on his way to. One on which he sits or lies stays his.
    void give_up(Creature& creature);
    // Returns the place from which a villager gets up: the one that he has, or `named` when he has none.
    static Pos present_place(const Mind& self, Pos named);

    // Has to be called when the villager's land becomes active again. He sits or lies as before, or stands up if
    // somebody has taken his place.
    void wake_up(Mind& self);
    // Whether the bed or seat on which the villager sits or lies still exists. Also true when he sits or lies
    // elsewhere, or when the land there isn't loaded.
    bool is_on_place(const Mind& self) const;

private:
    std::vector<Pos> nodes_of(Pos place) const;
    void keep(Mind& self, Pos place, bool mark);

    const Map& map_;
    Seats& seats_;
    Locations& locations_;
    const WalkRules& rules_;
};

}  // namespace hearthvale
