// How creatures find a way to their target, or make one.
#include "engine/play/rules.h"
#include "mods/mobs/mobs.h"

namespace hearthvale {
namespace {

constexpr double STANDS_STILL = 0.5;  // nodes between two steps
constexpr double FORGETS_AFTER = 1;
constexpr double KNOWS_FOR = 1;  // seconds for which an answer holds
constexpr double AGAIN_AFTER = 2;
constexpr int LOOKS_DOWN = 4;

}  // namespace

// Whether now is a moment to look for a way.
bool Creature::wants_way(const Vec& aim, double dtime) {
    const MobSettings& settings = mobs.settings;
    const Vec moved = position() - path_.lastpos;
    path_.lastpos = position();
    path_.stuck_timer = std::abs(moved.x) + std::abs(moved.z) < STANDS_STILL ? path_.stuck_timer + dtime : 0;

    const bool seen = objects_.line_of_sight(position() + Vec{0, 0.5, 0}, aim + Vec{0, 1.5, 0});
    const auto leave_way_soon = [&] { later(FORGETS_AFTER, [](Creature& self) { self.path_.following = false; }); };
    bool wants = false;
    if (seen != mobs.los_switcher_) {
        mobs.los_switcher_ = seen;
        wants = !seen;
        if (seen) leave_way_soon();
    }
    if (path_.stuck_timer >
        (path_.following ? settings.mob_pathfinding_stuck_path_timeout : settings.mob_pathfinding_stuck_timeout)) {
        path_.stuck_timer = 0;
        wants = true;
        if (seen) leave_way_soon();
    }
    const bool level = std::abs(position().y - aim.y) <= stepheight;
    if (level != mobs.height_switcher_) {
        mobs.height_switcher_ = level;
        wants = !level;
    }
    return wants;
}

void Creature::smart_mobs(const Object& target, const Vec& aim, double dtime) {
    if (!wants_way(aim, dtime)) return;
    const MobSettings& settings = mobs.settings;
    Pos start = node_at(position());
    const Pos goal = node_at(target.position());
    if (Pos ground; !objects_.line_of_sight(start, start.below(LOOKS_DOWN), &ground)) start.y = ground.y + 1;

    if (mobs.engine.clock.now() >= path_.good_until) {
        path_.good_until = mobs.engine.clock.later(KNOWS_FOR);
        const double highest = settings.mob_pathfinding_max_jump;
        const double high = jump && jump_height >= highest ? std::min(std::ceil(jump_height / highest), highest)
                                                           : (stepheight > 0.5 ? 1 : 0);
        path_.way = objects_.find_path(
            start, goal,
            {.search_distance = static_cast<int>(settings.mob_pathfinding_searchdistance),
             .max_jump = static_cast<int>(high),
             .max_drop = static_cast<int>(fear_height != 0 ? fear_height : settings.mob_pathfinding_max_drop)});
    }
    state.clear();
    do_attack(target);
    path_.following = !path_.way.empty();
    if (!path_.following) {
        if (pathfinding == 2 && settings.mobs_griefing) clear_way(start, goal);
        path_.stuck_timer = settings.mob_pathfinding_stuck_timeout - AGAIN_AFTER;
    } else if (start.y < goal.y && !fly) {
        do_jump();
    } else {
        mob_sound(def.sounds.war_cry);
        set_velocity(walk_velocity);
    }
}

void Creature::clear_way(Pos from, Pos to) {
    if (to.y > from.y + 1) {
        // It builds itself up.
        const ItemDef& here = objects_.content.node(standing_in);
        if ((here.buildable_to || here.group("liquid") != 0) && !mobs.engine.rules.is_protected(from, ""))
            objects_.map.set(from, objects_.content.id(mobs.fallback_node));
        can_dig_drop(from.above(static_cast<int>(std::ceil(properties().collisionbox.max.y)) + 1));
        set_position(from.above(2));
    } else if (to.y < from.y - 1) {
        can_dig_drop(from.below());
    } else {
        const Pos door = node_at(Vec(from) + yaw_to_dir(yaw()));
        can_dig_drop(door);
        can_dig_drop(door.above());
    }
}

void Creature::can_dig_drop(Pos pos) {
    const Node node = objects_.map.get(pos);
    const ItemDef& type = objects_.content.node(node.id);
    if (node.id == IGNORE || !objects_.content.traits(node.id).registered || type.drawtype == DrawType::airlike ||
        type.groups.contains("level") || type.group("unbreakable") != 0 || type.group("liquid") != 0 ||
        (type.can_dig && !type.can_dig(pos, *this)) || mobs.engine.rules.is_protected(pos, ""))
        return;
    Random& random = objects_.random;
    const Vec corner = Vec(pos) - Vec{0.5, 0.5, 0.5};
    for (const ItemStack& stack : objects_.node_drops(node))
        objects_.drop(corner + Vec{random.fraction(), random.fraction(), random.fraction()}, stack);
    objects_.map.remove(pos);
}

}  // namespace hearthvale
