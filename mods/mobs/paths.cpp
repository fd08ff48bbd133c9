// How creatures find a way to their target, or clear one.
#include "engine/play/building.h"
#include "mods/mobs/fight.h"

namespace hearthvale {
namespace {

constexpr double LEAST_MOVE = 0.5;   // nodes in a step; a creature that moves less may be stuck
constexpr double LEAVING_DELAY = 1;  // seconds from when it sees its target until it leaves its way
// Serves both the shared list and each creature's own `good_until`. A creature can take over a way
// that is almost this old and keep it as long again, so it may act on one nearly two seconds old.
constexpr double WAY_LIFETIME = 1;   // seconds
constexpr double RETRY_DELAY = 2;
constexpr int LOOK_DEPTH = 4;

}  // namespace

// Attackers gather in the same places while their target stays where it is, so they share the ways that are found.
std::vector<Pos> Mobs::find_way(Pos from, Pos to, const PathOptions& options) {
    // Expired ways go first, so the lookup below can't return one and the list doesn't keep
    // growing.
    std::erase_if(ways_, [&](const Way& known) { return engine.clock.now() >= known.until; });
    const auto known = std::find_if(ways_.begin(), ways_.end(), [&](const Way& way) {
        // The search distance isn't compared, because `smart_mobs` takes it from the constant
        // settings. An empty way is shared too, which spares others from repeating a failed
        // search.
        return way.from == from && way.to == to && way.options.max_jump == options.max_jump &&
               way.options.max_drop == options.max_drop;
    });
    if (known != ways_.end()) return known->way;
    ways_.push_back({from, to, options, engine.objects.find_path(from, to, options), engine.clock.later(WAY_LIFETIME)});
    return ways_.back().way;
}

// Whether the creature has to look for a way in this step.
bool Fight::wants_way(const Vec& aim, double dtime) {
    const MobSettings& settings = mobs_.settings;
    const Vec moved = self_.position() - path_.lastpos;
    path_.lastpos = self_.position();
    // Only sideways movement counts, so a creature that jumps or falls on the spot still adds to
    // its timer.
    path_.stuck_timer = std::abs(moved.x) + std::abs(moved.z) < LEAST_MOVE ? path_.stuck_timer + dtime : 0;

    const bool seen = engine_.objects.line_of_sight(self_.position() + Vec{0, 0.5, 0}, aim + Vec{0, 1.5, 0});
    bool wants = false, leaves_way = false;
    // Acts only when the view differs from the last one recorded. Losing sight asks for a way, and
    // regaining it schedules leaving the way.
    if (seen != mobs_.los_switcher_) {
        mobs_.los_switcher_ = seen;
        wants = !seen;
        leaves_way = seen;
    }
    if (path_.stuck_timer >
        (path_.following ? settings.mob_pathfinding_stuck_path_timeout : settings.mob_pathfinding_stuck_timeout)) {
        path_.stuck_timer = 0;
        wants = true;
        leaves_way = seen;
    }
    if (leaves_way) path_.left_at = engine_.clock.later(LEAVING_DELAY);
    const bool level = std::abs(self_.position().y - aim.y) <= self_.stepheight;
    // This assigns `wants` anew, so a change back to level height cancels a wish from the checks
    // above.
    if (level != mobs_.height_switcher_) {
        mobs_.height_switcher_ = level;
        wants = !level;
    }
    return wants;
}

void Fight::smart_mobs(const Object& target, const Vec& aim, double dtime) {
    if (!wants_way(aim, dtime)) return;
    const MobSettings& settings = mobs_.settings;
    Pos start = node_at(self_.position());
    const Pos goal = node_at(target.position());
    // Starts the search on the ground when the creature is in the air: if the ray down meets a
    // node at y 9, the start is at y 10. With nothing within the depth, the start stays where it
    // is.
    if (Pos ground; !engine_.objects.line_of_sight(start, start.below(LOOK_DEPTH), &ground)) start.y = ground.y + 1;

    if (engine_.clock.now() >= path_.good_until) {
        path_.good_until = engine_.clock.later(WAY_LIFETIME);
        const double highest = settings.mob_pathfinding_max_jump;
        // With a limit of 4, a jump height of 6 gives ceil(6 / 4) = 2 nodes. Below the limit, the
        // step height alone decides between one node and none.
        const double high = self_.jump && self_.jump_height >= highest
                                ? std::min(std::ceil(self_.jump_height / highest), highest)
                                : (self_.stepheight > 0.5 ? 1 : 0);
        path_.way = mobs_.find_way(
            start, goal,
            {.search_distance = static_cast<int>(settings.mob_pathfinding_searchdistance),
             .max_jump = static_cast<int>(high),
             .max_drop =
                 static_cast<int>(self_.fear_height != 0 ? self_.fear_height : settings.mob_pathfinding_max_drop)});
    }
    self_.state.clear();
    self_.do_attack(target);
    path_.following = !path_.way.empty();
    if (!path_.following) {
        if (self_.pathfinding == 2 && settings.mobs_griefing) clear_way(start, goal);
        // Brings the next try forward: with a timeout of 3 the timer restarts at 1, so a creature
        // that stays stuck asks again after about two seconds.
        path_.stuck_timer = settings.mob_pathfinding_stuck_timeout - RETRY_DELAY;
    } else if (start.y < goal.y && !self_.fly) {
        self_.do_jump();
    } else {
        self_.mob_sound(self_.def.sounds.war_cry);
        self_.set_velocity(self_.walk_velocity);
    }
}

void Fight::clear_way(Pos from, Pos to) {
    // From y 10, a goal at 12 or higher builds up, one at 8 or lower digs down, and those from 9
    // to 11 dig ahead.
    if (to.y > from.y + 1) {
        // The creature places a node under itself to get higher.
        const ItemDef& here = engine_.content.node(self_.standing_in);
        if ((here.buildable_to || here.group("liquid") != 0) && !engine_.rules.is_protected(from, ""))
            engine_.map.set(from, engine_.content.id(mobs_.fallback_node));
        // Makes headroom before the creature is lifted. A body whose top is at 0.8 clears the node
        // two above `from`.
        can_dig_drop(from.above(static_cast<int>(std::ceil(self_.properties().collisionbox.max.y)) + 1));
        self_.set_position(from.above(2));
    } else if (to.y < from.y - 1) {
        can_dig_drop(from.below());
    } else {
        const Pos door = node_at(Vec(from) + self_.forward());
        // Two nodes, one above the other, make the opening.
        can_dig_drop(door);
        can_dig_drop(door.above());
    }
}

// Removes the node and scatters its drops, or does nothing if one of the conditions below forbids
// it. The creature itself is passed to `can_dig` as the digger.
void Fight::can_dig_drop(Pos pos) {
    const Node node = engine_.map.get(pos);
    const ItemDef& type = engine_.content.node(node.id);
    if (node.id == IGNORE || !engine_.content.traits(node.id).registered || type.drawtype == DrawType::airlike ||
        type.groups.contains("level") || type.group("unbreakable") != 0 || type.group("liquid") != 0 ||
        (type.can_dig && !type.can_dig(pos, self_)) || engine_.rules.is_protected(pos, ""))
        return;
    Random& random = engine_.random;
    const Vec corner = Vec(pos) - Vec{0.5, 0.5, 0.5};
    // The drops depend on the node and its metadata, so they are worked out before the node is
    // removed.
    for (const ItemStack& stack : engine_.building.drops(pos, node, engine_.map.find_meta(pos)))
        engine_.objects.drop(corner + Vec{random.fraction(), random.fraction(), random.fraction()}, stack);
    engine_.map.remove(pos);
}

}  // namespace hearthvale
