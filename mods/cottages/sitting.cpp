// How players use benches, beds and mats.
#include "engine/base/facing.h"
#include "engine/engine.h"
#include "engine/play/chat.h"
#include "engine/world/map.h"
#include "mods/cottages/cottages.h"
#include "mods/default/default.h"

namespace hearthvale {
namespace {

// The two halves of a bed are separate nodes. `other_half` finds one from the other.
constexpr const char *BED_FOOT = "cottages:bed_foot", *BED_HEAD = "cottages:bed_head";
constexpr const char* MATS[] = {"cottages:sleeping_mat", "cottages:sleeping_mat_head", "cottages:straw_mat"};
constexpr double BED_SEAT = 0.4;  // height of a sitting player above the middle of the node

bool is_bed(const std::string& name) { return name == BED_FOOT || name == BED_HEAD; }
bool is_mat(const std::string& name) { return std::find(std::begin(MATS), std::end(MATS), name) != std::end(MATS); }

// Returns the second node of a place that is long enough to lie on: the other half of a bed with the same facing, or
// another mat next to this one. Returns nullopt when there is none.
std::optional<Pos> other_half(Engine& engine, Pos pos, Node node) {
    const std::string& name = engine.content.name(node.id);
    if (is_bed(name)) {
        const bool foot = name == BED_FOOT;
        // The facing of a bed points from foot to head. From the foot, the partner is one step
        // along it, and from the head one step back.
        const Pos to_head = facing_to_dir(node.param2), other = foot ? pos + to_head : pos - to_head;
        // The comparison includes the facing, so the half of another bed that merely stands next
        // to this one does not count.
        const Node wanted(engine.content.id(foot ? BED_HEAD : BED_FOOT), node.param2);
        return node.param2 < 4 && engine.map.get(other) == wanted ? std::optional(other) : std::nullopt;
    }
    // Any of the four horizontal neighbours will do, whichever way the mats face. If several are
    // mats, the last one found wins.
    std::optional<Pos> found;
    for (int facing = 0; facing < 4; ++facing)
        if (const Pos other = pos - facing_to_dir(facing); is_mat(engine.map.name(other))) found = other;
    return found;
}

}  // namespace

// A click makes the player sit down, and a click while sitting makes the player get up again.
// Benches offer no way to lie down.
void Cottages::sit_on_bench(Pos pos, Node node, Actor clicker) {
    Seats& seats = default_.player_api.seats;
    Player* const player = clicker.player();
    if (!player || !seats.is_free(*player)) return;
    const Seats::Sitter* const sitter = seats.sitters.find(player->name());
    if (sitter && sitter->posture == Seats::Sitter::sits) return seats.get_up(*player, pos);
    // The seat is moved 0.3 from the middle towards the back of the bench. A facing of 4 or more
    // is not one of the four horizontal ones, and the player then sits in the middle.
    const Vec to_back = node.param2 < 4 ? Vec(facing_to_dir(node.param2)) : Vec();
    seats.sit_down(*player, {pos}, Vec(pos) + to_back * 0.3);
}

// Repeated clicks lead from standing to sitting, then to lying, and back to standing. Where there
// is no second half or something is above the clicked node, lying is left out and the second click
// makes the player stand up.
void Cottages::sleep_in_bed(Pos pos, Node node, Actor clicker) {
    Seats& seats = default_.player_api.seats;
    Player* const player = clicker.player();
    if (!player || !seats.is_free(*player)) return;
    const auto say = [&](const std::string& text) { engine.chat.send(player->name(), text); };

    const Seats::Sitter* const sitter = seats.sitters.find(player->name());
    if (sitter && sitter->posture == Seats::Sitter::lies) {
        seats.get_up(*player, pos);
        return say("That was enough sleep for now. You stand up again.");
    }

    // Only the node above the clicked half is checked, and anything except air counts as an
    // obstacle.
    const bool narrow = engine.map.get(pos.above()).id != AIR;
    const auto other = other_half(engine, pos, node);
    if (sitter && other && !narrow) {
        seats.lie_down(*player);
        return say("You lie down and take a nap. A long tap will wake you up.");
    }
    if (sitter) {
        seats.get_up(*player, pos);
        return say("That was enough sitting around for now. You stand up again.");
    }

    // This comes after the cases for players who already sit or lie, so they can still get up when
    // something was built above them.
    if (narrow) return say("This place is too narrow for sleeping. At least for you!");

    const bool bed = is_bed(engine.content.name(node.id));
    // Without a second half, the place counts as its own partner and the middle is the node
    // itself. For halves at x = 3 and x = 4 the middle is 3.5.
    const Pos half = other.value_or(pos);
    const Vec middle = (Vec(pos) + Vec(half)) * 0.5;
    // When the player could not sit down, no message follows.
    if (!seats.sit_down(*player, {pos, half}, middle + Vec{0, bed ? BED_SEAT : 0, 0})) return;
    say(other
            ? std::string("Aaah! What a comftable ") + (bed ? "bed" : "mat") + ". A second long tap will let you sleep."
            : "Comftable, but not good enough for a nap. Right-click again if you want to get back up.");
}

}  // namespace hearthvale
