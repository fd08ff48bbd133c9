// How objects move, and how nodes and other objects stop them.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/objects/objects.h"

namespace hearthvale {
namespace {

constexpr double TOUCH = 1e-6;    // nodes; boxes with a smaller distance than this touch each other
constexpr double STRIDE = 0.5;    // nodes; an object that moved farther at once would cut corners
constexpr double FARTHEST = 500;  // nodes; no physical object moves farther in one step, however fast it is
constexpr double BANK = 1.5;      // from the middle of the highest node of water to the top of a bank one node high

using Axis = double Vec::*;
constexpr Axis AXES[] = {&Vec::x, &Vec::y, &Vec::z};

Cuboid spanning(const Cuboid& body, const Vec& way) {
    Cuboid swept = body;
    for (const Axis a : AXES) {
        Vec& corner = way.*a < 0 ? swept.min : swept.max;
        corner.*a += way.*a;
    }
    return swept;
}

// Returns how deep a body reaches into a box along an axis, measured from the side by which it would enter when moving
// `forward` or back. Negative while the body is still in front of that side.
double depth(const Cuboid& body, const Cuboid& box, Axis axis, bool forward) {
    return forward ? body.max.*axis - box.min.*axis : box.max.*axis - body.min.*axis;
}

bool overlap(const Cuboid& body, const Cuboid& box) {
    return std::all_of(std::begin(AXES), std::end(AXES),
                       [&](Axis a) { return depth(body, box, a, true) > TOUCH && depth(body, box, a, false) > TOUCH; });
}

bool fits(const Cuboid& body, const std::vector<Cuboid>& boxes) {
    return std::none_of(boxes.begin(), boxes.end(), [&](const Cuboid& box) { return overlap(body, box); });
}

bool stops(const Cuboid& body, const Cuboid& box, Axis axis, double way) {
    for (const Axis a : AXES)
        if (a != axis && (depth(body, box, a, true) <= TOUCH || depth(body, box, a, false) <= TOUCH)) return false;
    const double in = depth(body, box, axis, way > 0);
    if (in <= TOUCH) return -in < std::abs(way);
    if (depth(body, box, axis, way < 0) <= TOUCH) return false;  // the box lies behind the body
    // The body is inside the box already. It is only stopped from moving deeper in from the nearest side, by which it
    // must have come in. In all other directions it can get out.
    for (const Axis a : AXES)
        if (std::min(depth(body, box, a, true), depth(body, box, a, false)) < in - TOUCH) return false;
    return true;
}

}  // namespace

double Objects::free_way(const Cuboid& body, double Vec::*axis, double way, bool* by_object) const {
    bool object = false;
    for (std::size_t i = 0; i < obstacles_.size() && way != 0; ++i) {
        const Cuboid& obstacle = obstacles_[i];
        const bool is_object = i >= node_obstacles_;
        if (!stops(body, obstacle, axis, way)) continue;
        const double gap = -depth(body, obstacle, axis, way > 0);
        // Objects that stand inside each other don't stop each other, since a crowd on one spot could never disperse
        // otherwise. Only a lower object still carries a higher one.
        const bool bears = axis == &Vec::y && -gap < depth(body, obstacle, axis, way < 0);
        if (is_object && !bears && overlap(body, obstacle)) continue;
        way = gap < TOUCH ? 0 : std::copysign(gap, way);
        object = is_object;
    }
    if (by_object != nullptr && object) *by_object = true;
    return way;
}

void Objects::look_for_obstacles(const Object& mover, const Cuboid& body, const Cuboid& region) {
    obstacles_.clear();
    boxes_.add_bodies(region, obstacles_);
    node_obstacles_ = obstacles_.size();
    const auto around_body = [&](const Cuboid& box) { return overlap(body, box); };
    const auto holds = [&](Axis a) {
        return free_way(body, a, 2 * TOUCH, nullptr) == 0 && free_way(body, a, -2 * TOUCH, nullptr) == 0;
    };
    // Somebody may stand where a chair is placed, and is then caught between its legs. Boxes that hold a body on all
    // sides are therefore ignored.
    if (std::any_of(obstacles_.begin(), obstacles_.end(), around_body) && holds(&Vec::x) && holds(&Vec::z))
        std::erase_if(obstacles_, around_body);
    node_obstacles_ = obstacles_.size();
    if (!mover.properties_.collide_with_objects) return;
    for_each_reaching(region, [&](const Object& other) {
        if (&other == &mover || !other.properties_.physical || !other.properties_.collide_with_objects ||
            other.attachment_ || other.hp_ <= 0)  // dead players stop nobody
            return;
        obstacles_.push_back(other.properties_.collisionbox + other.position_);
    });
}

bool Objects::check_footing(Object& object) {
    const Vec& pull = object.acceleration;
    const bool pulled_down = pull.x == 0 && pull.y < 0 && pull.z == 0;
    if (!object.contacts_.on_ground || object.velocity != Vec{} || !pulled_down) return false;
    const Vec feet = object.position_ + Vec{0, object.properties_.collisionbox.min.y, 0};
    if (object.footing_ == feet) return true;
    object.footing_.reset();
    const Pos below = node_at(feet - Vec{0, 2 * TOUCH, 0});
    const Node ground = map.get(below);
    const NodeTraits& traits = content.traits(ground.id);
    if (!traits.walkable) return false;
    obstacles_.clear();
    boxes_.add(below, ground, content.node(ground.id).body(), obstacles_);
    const Cuboid body = object.properties_.collisionbox + object.position_;
    const auto bears = [&](const Cuboid& box) { return !overlap(body, box) && stops(body, box, &Vec::y, -TOUCH); };
    if (std::none_of(obstacles_.begin(), obstacles_.end(), bears)) return false;
    // The footing is remembered only on nodes that fill their cube. Others, such as beds, may be turned, and objects
    // aren't told of that. For players it isn't remembered at all: they have their step before objects are told which
    // nodes have changed.
    if (traits.full_body && !object.is_player()) object.footing_ = feet;
    return true;
}

bool Objects::has_footing(const Cuboid& body, double drop) const {
    std::vector<Cuboid> boxes;
    boxes_.add_bodies(spanning(body, {0, -drop - TOUCH, 0}), boxes);
    return fits(body, boxes) &&
           std::any_of(boxes.begin(), boxes.end(), [&](const Cuboid& box) { return stops(body, box, &Vec::y, -drop); });
}

bool Objects::has_room(const Cuboid& body, const Vec& way) const {
    const Cuboid swept = spanning(body, way);
    std::vector<Cuboid> boxes;
    boxes_.add_bodies(swept, boxes);
    return fits(swept, boxes);
}

std::optional<Vec> Objects::nearest_room(const Cuboid& body, const Vec& wanted, const Cuboid& places) const {
    std::vector<Cuboid> boxes;
    boxes_.add_bodies({body.min + places.min, body.max + places.max}, boxes);
    // On each axis, the nearest room lies where it is wanted or where the body touches a box.
    const auto tries = [&](Axis a) {
        std::set<double> found{wanted.*a};
        for (const Cuboid& box : boxes)
            for (const double touching : {box.min.*a - body.max.*a, box.max.*a - body.min.*a})
                found.insert(std::clamp(touching, places.min.*a, places.max.*a));
        return found;
    };
    const std::set<double> all_x = tries(&Vec::x), all_y = tries(&Vec::y), all_z = tries(&Vec::z);
    std::optional<Vec> nearest;
    for (const double x : all_x)
        for (const double y : all_y)
            for (const double z : all_z) {
                const Vec at{x, y, z};
                if (nearest && distance(at, wanted) >= distance(*nearest, wanted)) continue;
                if (fits(body + at, boxes)) nearest = at;
            }
    return nearest;
}

bool Objects::can_stand(const Object& body, const Vec& at) const {
    return has_footing(body.properties_.collisionbox + at, TOUCH);
}

std::optional<Vec> Objects::place_to_stand(const Object& body, Pos node) const {
    const Node furniture = map.get(node);
    const ItemDef& def = content.node(furniture.id);
    std::vector<Cuboid> boxes;
    if (def.walkable) boxes_.add(node, furniture, def.body(), boxes);
    std::set<double> floors{node.y - 0.5};
    for (const Cuboid& box : boxes) floors.insert(box.max.y);
    for (const double floor : floors)
        if (const Vec at(node.x, floor - body.properties_.collisionbox.min.y, node.z); can_stand(body, at)) return at;
    return {};
}

std::optional<Vec> Objects::safe_place(const Cuboid& body, const Vec& near, const Box& feet) const {
    const auto is_safe = [&](Pos pos) {
        const ItemDef& node = map.def(pos);
        return map.loaded(pos) && node.liquidtype == LiquidType::none && node.damage_per_second <= 0;
    };
    std::optional<Vec> nearest;
    double least = INFINITY;
    feet.for_each([&](Pos pos) {
        const double far = distance(pos, near);
        if (far >= least || !is_safe(pos.below()) || !is_safe(pos) || !is_safe(pos.above())) return;
        // The ground may be lower than its node, as streets are.
        const Vec at = Vec(pos) - Vec{0, 0.5 + body.min.y, 0};
        if (!has_footing(body + at, 1)) return;
        nearest = at;
        least = far;
    });
    return nearest;
}

double Objects::step_height(const Object& object, const Cuboid& body) const {
    if (object.contacts_.on_ground) return object.properties_.stepheight;
    if (!object.climbs_out()) return 0;
    const auto carries = [&](const Vec& place) {
        const ItemDef& node = map.def(node_at(place));
        return node.climbable || node.liquidtype != LiquidType::none;
    };
    const Vec feet{(body.min.x + body.max.x) / 2, body.min.y, (body.min.z + body.max.z) / 2};
    return carries(feet) && !carries(feet + Vec{0, 0.5, 0}) ? node_at(feet).y + BANK - feet.y : 0;
}

Vec Objects::stride(Object& object, const Cuboid& body, const Vec& way, bool keeps_footing) {
    Contacts& contacts = object.contacts_;
    look_for_obstacles(object, body, spanning(body, way));
    const Vec upright{0, free_way(body, &Vec::y, way.y, &contacts.hit_object), 0};
    contacts.on_ground = way.y < 0 && upright.y != way.y;
    if (upright.y != way.y) object.velocity.y = 0;

    const auto stands = [&](const Vec& there) { return free_way(body + there, &Vec::y, -2 * TOUCH, nullptr) == 0; };
    const auto walk = [&](Vec from, bool careful) {
        for (const Axis a : {&Vec::x, &Vec::z}) {
            Vec there = from;
            there.*a += free_way(body + from, a, way.*a, &contacts.hit_object);
            if (!careful || stands(there)) from = there;
        }
        return from;
    };
    const bool careful = keeps_footing && contacts.on_ground;
    Vec gone = walk(upright, careful);
    const auto blocked = [&](Axis a) { return gone.*a != way.*a; };

    const double height = blocked(&Vec::x) || blocked(&Vec::z) ? step_height(object, body) : 0;
    if (height > 0) {
        look_for_obstacles(object, body, spanning(spanning(body, way), {0, height, 0}));
        const double up = free_way(body + upright, &Vec::y, height, nullptr);
        Vec stepped = walk(upright + Vec{0, up, 0}, false);
        bool on_object = false;  // objects don't serve as steps for others
        stepped.y += free_way(body + stepped, &Vec::y, -up, &on_object);
        const bool farther = std::abs(stepped.x) + std::abs(stepped.z) > std::abs(gone.x) + std::abs(gone.z) + TOUCH;
        const bool needs_ground = careful || !contacts.on_ground;
        if (farther && !on_object && (!needs_ground || stands(stepped))) {
            gone = stepped;
            contacts.on_ground = true;
            object.velocity.y = 0;
        }
    }
    for (const Axis a : {&Vec::x, &Vec::z}) {
        if (!blocked(a)) continue;
        object.velocity.*a = 0;
        contacts.hit_wall = true;
    }
    return gone;
}

void Objects::move(Object& object, double dtime, bool keeps_footing) {
    if (dtime <= 0) return;
    if (object.properties_.physical && check_footing(object)) {
        object.contacts_ = {.on_ground = true};
        return;
    }
    object.contacts_ = {};
    if (!object.accepts(object.velocity, "velocity")) object.velocity = {};
    if (!object.accepts(object.acceleration, "acceleration")) object.acceleration = {};
    const Vec acceleration = object.acceleration;
    const auto way_in = [&](double seconds) {
        return object.velocity * seconds + acceleration * (seconds * seconds / 2);
    };
    if (!object.properties_.physical) {
        object.place(object.position_ + way_in(dtime));
        object.velocity += acceleration * dtime;
        return;
    }
    if (!map.loaded(node_at(object.position_))) return;

    const Vec whole = way_in(dtime);
    const double longest = std::max({std::abs(whole.x), std::abs(whole.y), std::abs(whole.z)});
    const int strides = std::max(1, static_cast<int>(std::ceil(std::min(longest, FARTHEST) / STRIDE)));
    const double seconds = dtime / strides * std::min(1.0, FARTHEST / longest);

    Vec at = object.position_;
    for (int i = 0; i < strides; ++i) {
        const Vec way = way_in(seconds);
        object.velocity += acceleration * seconds;
        at += stride(object, object.properties_.collisionbox + at, way, keeps_footing);
    }
    object.place(at);
}

}  // namespace hearthvale
