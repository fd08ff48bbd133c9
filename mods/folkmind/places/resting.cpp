/*
 * Puts villagers into beds and onto seats and gets them up again. A program resolves its place,
 * asks Resting which posture fits the node, and claims the node before it executes that posture. A
 * claim is kept twice: Seats holds who occupies which nodes, and the villager's Movement holds his
 * place and whether he marked it as used in Locations. Using a bed takes two stages, so the second
 * has to check that he is still there.
 */
#include "mods/folkmind/places/resting.h"

#include "engine/base/facing.h"
#include "engine/world/map.h"
#include "mods/folkmind/mind/pace.h"
#include "mods/folkmind/places/destination.h"
#include "mods/folkmind/places/locations.h"
#include "mods/folkmind/ways/directions.h"
#include "mods/folkmind/ways/walking.h"
#include "mods/mobs/creature.h"
#include "mods/player_api/seats.h"

namespace hearthvale {
namespace {

// How far below the middle of a solid node the feet of a villager have to be, so that he doesn't suffocate in it.
constexpr double BELOW_CEILING = 0.8;

// The second part of UseBed. After the villager has sat in the bed for a moment, he lies down or stands up beside it,
// unless he has left the bed meanwhile.
struct CompleteUseBed {
    static constexpr const char* NAME = "folkmind:use_bed:complete";
    Pos bed;
    bool lies = false;
    static void fields(auto& r, auto&& field) {
        field("bed", r.bed);
        field("lies", r.lies);
    }
    void run(Mind& self, const Resting& resting) const {
        const Movement& movement = self.villager.npc_state.movement;
        // The place is compared too, because he may rest somewhere else by now. Without a recorded
        // place, value_or falls back to this bed and the check passes.
        if (!movement.rests() || movement.place.value_or(bed) != bed) return;
        if (lies)
            self.execute(Lay{});
        else
            self.execute(resting.beside(bed));
    }
};

}  // namespace

// ---- Programs

void UseBed::run(Mind& self, Resting& resting, const Destinations& destinations) const {
    const auto place = destinations.get_pos_argument(self, pos);
    if (!place) return;
    // Whoever gets up leaves the bed he has, even if the argument names another one.
    const Pos bed = action == TAKE ? node_at(place->pos) : Resting::present_place(self, node_at(place->pos));
    // Needed for getting up as well, since the height at which he sits up comes from it.
    const auto sitting = resting.in_bed(bed);
    if (!sitting) return;
    if (action == TAKE) {
        // The claim comes before any movement, so he stays as he was when the bed is occupied.
        if (!resting.take(self, bed, enable_usage_marking)) return;
        self.execute(*sitting);
        self.enqueue(CompleteUseBed{.bed = bed, .lies = true});
    } else if (Movement& movement = self.villager.npc_state.movement; movement.rests()) {
        // The flag can only be cleared here. Once it is false, leave doesn't touch the mark in
        // Locations.
        movement.is_marked = movement.is_marked && enable_usage_marking;
        // He sits up over the middle of the bed node, not half a node towards the head, but keeps
        // the height that in_bed lowered for the ceiling.
        self.execute(Sit{.pos = Vec(bed.x, sitting->pos->y, bed.z)});
        self.enqueue(CompleteUseBed{.bed = bed});
    }
}

void UseSittable::run(Mind& self, Resting& resting, const Destinations& destinations, const WalkRules& rules) const {
    const auto place = destinations.get_pos_argument(self, pos);
    if (!place) return;
    const Pos seat = node_at(place->pos);
    // Unlike with a bed, the node isn't asked for its posture first, so he can also get up when
    // the seat is gone.
    if (action != TAKE) {
        Movement& movement = self.villager.npc_state.movement;
        movement.is_marked = movement.is_marked && enable_usage_marking;
        if (movement.is_sitting) self.execute(resting.beside(Resting::present_place(self, seat)));
        return;
    }
    const auto sitting = resting.on_seat(seat);
    if (!sitting) return;
    if (resting.take(self, seat, enable_usage_marking)) {
        self.execute(*sitting);
    } else if (const auto free = destinations.get_pos_argument(self, free_seat())) {
        // Somebody else sits there, so he goes to another seat.
        WalkToPos{.end_pos = to_value(free->pos)}.run(self, rules, destinations);
        // The copy keeps the action and the marking and changes only the place: free->pos is where
        // he walks, free->node what he sits on. It is queued after the walk, so that he arrives
        // first.
        UseSittable other = *this;
        other.pos = to_value(*free->node);
        self.enqueue(Interrupt::with(program(other)));
    }
}

Value free_seat() {
    return to_value(PlaceArgument{.place_type = "sit",
                                  .place_category = "sittable",
                                  .use_access_node = true,
                                  .try_alternative_if_used = true,
                                  .mark_target_as_used = true});
}

void register_resting(Skills& skills, Resting& resting, const Destinations& destinations, const WalkRules& rules) {
    skills.programs.add<UseBed>(resting, destinations);
    skills.programs.add<UseSittable>(resting, destinations, rules);
    skills.instructions.add<CompleteUseBed>(resting);
}

// ---- Places

std::optional<Sit> Resting::in_bed(Pos bed) const {
    const Node node = map_.get(bed);
    const Rest& rest = seats_.rest[node.id];
    if (!rest.is_bed()) return {};
    const Vec to_head = facing_to_dir(node.param2);
    double height = rest.height;
    // The lowest ceiling over either half decides. A blocked node directly above allows a height
    // of at most 1 - 0.8 = 0.2, one that is two above at most 1.2.
    for (const Pos half : nodes_of(bed))
        for (const int up : {1, 2})
            if (!rules_.is_free(half.above(up))) height = std::min(height, up - BELOW_CEILING);
    // He faces away from the head, two quarter turns from the node's facing: a param2 of 1 gives
    // 3.
    return Sit{.pos = Vec(bed) + to_head * 0.5 + Vec(0, height, 0), .dir = (node.param2 + 2) % 4};
}

std::optional<Sit> Resting::on_seat(Pos seat) const {
    const Node node = map_.get(seat);
    const Rest& rest = seats_.rest[node.id];
    if (!rest.is_seat()) return {};
    // With a param2 of 4 or more there is no shift, and he sits over the middle of the node.
    const Vec forward = node.param2 < 4 ? Vec(facing_to_dir(node.param2)) : Vec();
    return Sit{.pos = Vec(seat) + Vec(0, rest.height, 0) + forward * rest.forward, .dir = (node.param2 + 2) % 4};
}

Stand Resting::beside(Pos node) const {
    const bool is_bed = seats_.rest[map_.get(node).id].is_bed();
    // For a seat the set stays empty, so getting up from one doesn't count on stepping onto the
    // next.
    const NodeSet benches = is_bed ? locations_.nodes.sittable : NodeSet();
    const std::optional<Pos> side = locations_.find_orthogonal_accessible_node(node, benches);
    if (!side && !rules_.is_free(node.above())) return {};  // he has no room, and stands up in his place
    const Pos at = side.value_or(node.above());
    // Positions of nodes are their middles, so the feet go half a node lower: a node at height 9
    // is stood in at 8.5.
    Vec feet = Vec(at) - Vec(0, 0.5, 0);
    // The board of a bench fills the half of its node to which it faces, so the villager stands in the other half.
    if (const Node there = map_.get(at); seats_.rest[there.id].is_seat() && there.param2 < 4)
        feet = feet - Vec(facing_to_dir(there.param2)) * 0.3;
    return {.pos = feet, .dir = to_value(get_direction(Vec(node), Vec(at)))};
}

// The place of a bed is the half from which param2 points to the other. Once that node is gone,
// only the place itself is returned.
std::vector<Pos> Resting::nodes_of(Pos place) const {
    const Node node = map_.get(place);
    if (!seats_.rest[node.id].is_bed()) return {place};
    return {place, place + facing_to_dir(node.param2)};
}

bool Resting::take(Mind& self, Pos place, bool mark) {
    if (!seats_.take(self.body.id(), nodes_of(place))) return false;
    keep(self, place, mark);
    return true;
}

void Resting::reserve(Mind& self, Pos place) {
    // He has to get up before keep overwrites his place, or he would rest on one node while his
    // record names another. Seats isn't told of the reservation.
    if (self.villager.npc_state.movement.rests()) self.execute(Stand{});
    keep(self, place, true);
}

void Resting::keep(Mind& self, Pos place, bool mark) {
    std::optional<Pos>& present = self.villager.npc_state.movement.place;
    bool& is_marked = self.villager.npc_state.movement.is_marked;
    // Only a mark that he made himself is removed, and not when he takes the same place again.
    if (present && *present != place && is_marked) locations_.mark_place_used(*present, false);
    if (mark) locations_.mark_place_used(place, true);
    present = place;
    is_marked = mark;
}

void Resting::leave(Creature& creature) {
    // Released before the record is looked at, so it also happens for a creature that has no
    // villager record or no place in it.
    seats_.leave(creature.id());
    const Villager* const known = creature.data<Villager>();
    if (known == nullptr || !known->npc_state.movement.place) return;
    if (known->npc_state.movement.is_marked) locations_.mark_place_used(*known->npc_state.movement.place, false);
    // The flag is_marked may keep its old value, since it counts only while there is a place, and
    // keep sets both together.
    creature.change_data<Villager>().npc_state.movement.place.reset();
}

void Resting::give_up(Creature& creature) {
    const Movement& movement = creature.data<Villager>()->npc_state.movement;
    if (!movement.place || movement.rests()) return;
    const Rest& rest = seats_.rest[map_.get(*movement.place).id];
    // Other reserved nodes stay his, because reserve also accepts nodes that are neither bed nor
    // seat.
    if (rest.is_bed() || rest.is_seat()) leave(creature);
}

Pos Resting::present_place(const Mind& self, Pos named) {
    return self.villager.npc_state.movement.place.value_or(named);
}

void Resting::wake_up(Mind& self) {
    const Movement& movement = self.villager.npc_state.movement;
    if (!movement.rests()) return;
    self.body.set_yaw(movement.yaw);
    self.body.animate(movement.is_sitting ? SITTING : LYING);
    // The claim comes last, so that Stand replaces the restored posture if it is refused.
    if (movement.place && !seats_.take(self.body.id(), nodes_of(*movement.place))) self.execute(Stand{});
}

bool Resting::is_on_place(const Mind& self) const {
    const std::optional<Pos>& place = self.villager.npc_state.movement.place;
    // In land that isn't loaded, a missing bed can't be told from an existing one, so he stays.
    if (!place || !map_.loaded(*place)) return true;
    const Rest& rest = seats_.rest[map_.get(*place).id];
    return rest.is_bed() || rest.is_seat();
}

}  // namespace hearthvale
