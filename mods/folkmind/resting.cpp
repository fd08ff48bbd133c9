// Beds and seats.
#include "engine/base/facing.h"
#include "mods/folkmind/directions.h"
#include "mods/folkmind/folkmind.h"
#include "mods/folkmind/instructions.h"
#include "mods/folkmind/programs.h"

namespace hearthvale {
namespace {

// He sits in his bed for a moment, and then lies down or stands beside it: unless something has called him away.
struct CompleteUseBed {
    static constexpr const char* NAME = "folkmind:use_bed:complete";
    Pos bed;
    bool lies = false;
    static void fields(auto& r, auto&& field) {
        field("bed", r.bed);
        field("lies", r.lies);
    }
    void run(Mind& self, FolkMind& folkmind) const {
        const Movement& movement = self.villager.npc_state.movement;
        // He may have got up since, or rest somewhere else by now. If no place is noted for him,
        // this bed is taken to be it.
        if (!movement.rests() || movement.place.value_or(bed) != bed) return;
        if (lies)
            self.execute(Lay{});
        else
            self.execute(beside(folkmind, bed));
    }
};

}  // namespace

// Gives the sitting position, half a node from the foot half towards the head, or nothing if no
// known bed is there. He looks away from the head: a param2 of 0 gives the direction 2.
std::optional<Sit> in_bed(const FolkMind& folkmind, Pos bed) {
    const Node node = folkmind.engine.map.get(bed);
    const auto kind = folkmind.beds.find(folkmind.engine.content.name(node.id));
    if (kind == folkmind.beds.end()) return {};
    const Vec to_head = facing_to_dir(node.param2);
    return Sit{.pos = Vec(bed) + to_head * 0.5 + Vec(0, kind->second.height, 0), .dir = (node.param2 + 2) % 4};
}

std::optional<Sit> on_seat(const FolkMind& folkmind, Pos seat) {
    const Node node = folkmind.engine.map.get(seat);
    const auto kind = folkmind.sittable.find(folkmind.engine.content.name(node.id));
    if (kind == folkmind.sittable.end()) return {};
    // A param2 of 4 or more yields no forward direction here, so he sits in the middle.
    const Vec forward = node.param2 < 4 ? Vec(facing_to_dir(node.param2)) : Vec();
    return Sit{.pos = Vec(seat) + Vec(0, 1, 0) + forward * kind->second.forward, .dir = (node.param2 + 2) % 4};
}

Stand beside(const FolkMind& folkmind, Pos node) {
    // If no node next to it can be reached, he stands on top.
    const Pos at = folkmind.locations.find_orthogonal_accessible_node(node).value_or(node.above());
    return {.pos = Vec(at) - Vec(0, 0.5, 0), .dir = to_value(get_direction(Vec(node), Vec(at)))};
}

// Where he really rests counts more than the place named, which may have come to mean another one
// since he lay down.
Pos present_place(const Mind& self, Pos named) { return self.villager.npc_state.movement.place.value_or(named); }

void UseBed::run(Mind& self, FolkMind& folkmind) const {
    const auto place = get_pos_argument(self, folkmind, pos);
    if (!place) return;
    const Pos bed = action == TAKE ? node_at(place->pos) : present_place(self, node_at(place->pos));
    const auto sitting = in_bed(folkmind, bed);
    if (!sitting) return;
    if (action == TAKE) {
        // The bed must be his before he sits down. If it is refused, he stays as he is.
        if (!folkmind.take_place(self, bed, enable_usage_marking)) return;
        self.execute(*sitting);
        self.enqueue(CompleteUseBed{.bed = bed, .lies = true});
    } else if (self.villager.npc_state.movement.rests()) {
        // Getting up starts with sitting in the middle of the foot half at the same height, and
        // the queued part then puts him beside the bed.
        self.execute(Sit{.pos = Vec(bed.x, sitting->pos->y, bed.z)});
        self.enqueue(CompleteUseBed{.bed = bed});
    }
}

void UseSittable::run(Mind& self, FolkMind& folkmind) const {
    const auto place = get_pos_argument(self, folkmind, pos);
    if (!place) return;
    const Pos seat = node_at(place->pos);
    // Handled before the seat is looked up, so he can also rise from a bench that is gone.
    if (action != TAKE) {
        if (self.villager.npc_state.movement.is_sitting) self.execute(beside(folkmind, present_place(self, seat)));
        return;
    }
    const auto sitting = on_seat(folkmind, seat);
    // The kind of node is checked first, so nothing is taken that can't be sat on.
    if (sitting && folkmind.take_place(self, seat, enable_usage_marking)) self.execute(*sitting);
}

void register_resting(FolkMind& folkmind) { folkmind.skills.instructions.add<CompleteUseBed>(folkmind); }

}  // namespace hearthvale
