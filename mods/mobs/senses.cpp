// What creatures notice of the world around them.
#include "engine/objects/players.h"
#include "mods/mobs/mobs.h"

namespace hearthvale {

// Gives `otherwise` for a node whose type isn't registered, so that callers choose what an unknown
// node counts as.
NodeId Mobs::node_ok(const Vec& at, NodeId otherwise) const {
    const NodeId id = engine.map.get(node_at(at)).id;
    return engine.content.traits(id).registered ? id : otherwise;
}

// Half a node beyond the body's side: with `max.x` of 0.4, the point lies 0.9 nodes in front of
// the middle.
Vec Creature::ahead() const { return position() + forward() * (properties().collisionbox.max.x + 0.5); }

void Creature::get_nodes() {
    const Vec here = position();
    const Vec front = ahead();
    const double y = feet();
    const NodeId otherwise = objects_.content.known_id(mobs.fallback_node);
    // Unknown nodes at the feet count as air, while those in front count as the fallback node.
    standing_in = mobs.node_ok({here.x, y + 0.25, here.z}, AIR);
    standing_on = mobs.node_ok({here.x, y - 0.25, here.z}, AIR);
    looking_at = mobs.node_ok({front.x, y + 0.25, front.z}, otherwise);
    looking_above = mobs.node_ok({front.x, y + 1.25, front.z}, otherwise);
    const std::string& name = objects_.content.name(looking_at);
    // Any part of the name will do, so "default:fence_wood" counts as a fence.
    const auto is = [&](const char* what) { return name.find(what) != std::string::npos; };
    facing_fence = is("fence") || is("gate") || is("wall");
}

// A damage of 0 makes the creature immune to that group, but a node with `damage_per_second` of
// its own stays dangerous.
bool Creature::is_node_dangerous(NodeId node) const {
    return (water_damage > 0 && in(node, mobs.water_)) || (lava_damage > 0 && in(node, mobs.lava_)) ||
           (fire_damage > 0 && in(node, mobs.fire_)) || objects_.content.node(node).damage_per_second > 0;
}

// Looks down from the feet, just ahead, for something to land on. With feet at height 10 and a
// `fear_height` of 3, it checks heights 10 to 7 and reports a cliff if all are passable. A ridden
// creature, or one with a `fear_height` of 0, sees none.
bool Creature::is_at_cliff() const {
    if (driver() != nullptr || fear_height == 0) return false;
    const Vec front = ahead();
    const Pos top = node_at({front.x, feet(), front.z});
    const Pos bottom = node_at({front.x, feet() - fear_height, front.z});
    for (Pos pos = top; pos.y >= bottom.y; pos = pos.below()) {
        const NodeId id = objects_.map.get(pos).id;
        // Must come before the test for liquid, or harmful lava would pass as a landing place.
        if (is_node_dangerous(id)) return true;
        const NodeTraits& node = objects_.content.traits(id);
        if (node.walkable || node.liquid != LiquidType::none) return false;
    }
    return true;
}

bool Creature::line_of_sight(const Vec& from, const Vec& to) const {
    if (objects_.line_of_sight(from, to)) return true;
    // The first test failed, but nodes that one can walk through don't block the view, so only
    // walkable ones among the hits count.
    const std::vector<RayHit> hits = objects_.ray(from, to, false);
    return std::none_of(hits.begin(), hits.end(), [&](const RayHit& hit) {
        return objects_.content.traits(objects_.map.get(hit.what.under).id).walkable;
    });
}

bool Creature::is_invisible(const std::string& player) const {
    return !ignore_invisibility && mobs.invis.contains(player);
}

bool Creature::notices(const Object& player) const { return player.hp() > 0 && !is_invisible(player.name()); }

bool Creature::follow_holding(const Player& player) const {
    return notices(player) && mobs.check_for(player.wielded().name, def.follow);
}

bool Creature::day_docile() const {
    const double time = mobs.engine.clock.time_of_day();
    // Both bounds are excluded: at exactly 0.2 or 0.8 the creature is no longer docile.
    return docile_by_day && time > 0.2 && time < 0.8;
}

}  // namespace hearthvale
