/*
 * Moves arrows through the world from the shot until they are removed. Each step of a flying arrow
 * follows the line from its last position to the present one and passes what lies on it to one of
 * the two `meets`, which decide whether the flight ends. A hit object is punched and then carries
 * the arrow, if it survives. A hit node holds the arrow until a regular check finds air there and
 * lets it fall, after which it flies and can hit again. `on_activate` has to come first, since it
 * finds the arrow's definition and sets its lifetime.
 */
#include "engine/objects/objects.h"
#include "engine/objects/player.h"
#include "mods/archery/archery.h"

namespace hearthvale {
namespace {

constexpr double LIFETIME = 60;              // seconds
constexpr double NODE_CHECK_INTERVAL = 0.5;  // seconds between checks whether an arrow's node is still there
constexpr int MOST_STUCK = 4;     // arrows that may stick in one object, or within CROWDED_WITHIN of one node
constexpr double LIFT_SPEED = 7;  // the upward speed that a hit gives its target
constexpr double CROWDED_WITHIN = 1;

// The rotation of an arrow that sticks in this side of an object, in degrees.
struct Side {
    Vec normal;
    Vec rotation;
};
// `stick_to` looks for an exactly equal normal, so there is one entry for each direction along an
// axis.
constexpr Side SIDES[] = {
    {{1, 0, 0}, {0, -90, 0}},   {{-1, 0, 0}, {0, 90, 0}},   {{0, 1, 0}, {-90, 0, -180}},
    {{0, -1, 0}, {90, 0, 180}}, {{0, 0, 1}, {180, 0, 180}}, {{0, 0, -1}, {-180, 180, -180}},
};

// Removes the oldest arrow of `objects` when there are more than MOST_STUCK.
void thin_out(const std::vector<Object*>& objects) {
    std::vector<Object*> arrows;
    std::copy_if(objects.begin(), objects.end(), std::back_inserter(arrows),
                 [](const Object* object) { return object->type() == ShotArrow::NAME; });
    // The list must begin with the oldest. One removal is enough, because this runs each time an
    // arrow gets stuck: the fifth pushes out the first.
    if (arrows.size() > MOST_STUCK) arrows.front()->remove();
}

}  // namespace

// With a full draw of 2 seconds, 0.5 gives 0.25 and 3 gives 1. An interval of 0 or less counts as
// fully drawn, which also avoids dividing by zero.
double Arrow::strength(double draw_time) const {
    const double full = tool_capabilities.full_punch_interval;
    return full > 0 ? std::clamp(draw_time / full, 0.0, 1.0) : 1;
}

EntityDef ShotArrow::def(const Archery& archery) {
    ObjectProperties body;
    body.hp_max = 1;
    body.collisionbox = {};
    body.selectionbox = Cuboid();
    body.visual = "wielditem";
    body.visual_size = {0.2, 0.2, 0.3};
    body.wield_item = "air";
    body.static_save = false;
    // Each arrow keeps a reference to `archery`, which must therefore outlive them.
    return {.properties = body,
            .make = [&archery](Objects& objects) { return std::make_unique<ShotArrow>(objects, archery); }};
}

void ShotArrow::on_activate(const std::string& data, double seconds_away) {
    RecordEntity::on_activate(data, seconds_away);
    const auto arrow = archery_.registered_arrows.find(record.arrow);
    if (arrow == archery_.registered_arrows.end()) return remove();
    // The pointer stays valid when more arrows are registered, since a map doesn't move its
    // entries. Erasing the entry would break it.
    arrow_ = &arrow->second;
    strength_ = arrow_->strength(record.draw_time);
    // `shot_from_` stays fixed and gives the direction and distance of a hit, while `last_` moves
    // along with the flight.
    shot_from_ = last_ = position();
    lifetime_ = LIFETIME;
    change([&](ObjectProperties& p) {
        p.wield_item = "archery:arrow_node";
        p.infotext = record.arrow;
    });
}

void ShotArrow::on_death(Actor) {
    // The lifetime is full until the first step, so an arrow that dies before that leaves no item.
    if (lifetime_ < LIFETIME) objects_.drop(node_at(last_), record.arrow);
}

void ShotArrow::on_step(double dtime, const Contacts&) {
    lifetime_ -= dtime;
    // The object in which the arrow sticks may have been removed.
    if (lifetime_ <= 0 || (stuck_to_object_ && !attachment())) return remove();
    if (stuck_to_object_) return;
    if (stuck_in_) return fall_if_free(dtime);

    // The angle is in radians: equal speeds upwards and along the ground give a quarter of pi.
    rotation.x = std::atan2(velocity.y, std::hypot(velocity.x, velocity.z));
    if (!was_in_liquid_ && strength_ == 1)
        archery_.particle_effect(last_, record.is_critical_hit ? "arrow_crit" : "arrow");
    // Looking only at the present position would miss things: at 30 nodes a second, a step of 0.1
    // seconds covers 3 nodes.
    for (const RayHit& hit : objects_.ray(last_, position(), true, true)) {
        Object* const object = objects_.find(hit.what.object);
        if (object ? meets(*object, hit.point, hit.normal) : hit.what.is_node() && meets(hit.what.under, hit.point))
            return;
    }
    // `meets` notices liquid along the way, but leaving it shows only here, at the end of the
    // step.
    enter_or_leave_liquid(objects_.map.def(node_at(position())));
    last_ = position();
}

// Entering a liquid slows the arrow once, however far it flies through it.
void ShotArrow::enter_or_leave_liquid(const ItemDef& around) {
    if ((around.drawtype == DrawType::liquid) == in_liquid_) return;
    in_liquid_ = !in_liquid_;
    acceleration = {0, in_liquid_ ? -1 : -GRAVITY, 0};
    if (!in_liquid_) return;
    was_in_liquid_ = true;
    // A viscosity of 1 or less turns a speed of 30 into 5. Leaving the liquid doesn't give the
    // speed back, but entering another one slows the arrow again.
    velocity = velocity / (std::max(1, around.liquid_viscosity) * 6);
    archery_.particle_effect(last_, "bubble");
}

void ShotArrow::stop() { velocity = acceleration = {}; }

// ---- Hitting objects

bool ShotArrow::is_stopped_by(Object& target, Actor archer) const {
    // Arrows pass through the dead, through their own archer and through players whom the archer
    // can't hurt.
    if (target.hp() <= 0) return false;
    if (const Player* player = target.player()) return player->id() != archer.id() && !player->is_spared_by(archer);
    return static_cast<const Entity&>(target).stops_arrows();
}

bool ShotArrow::meets(Object& target, const Vec& point, const Vec& normal) {
    const Actor archer = archery_.archer(record);
    if (!is_stopped_by(target, archer)) return false;
    objects_.feed.play(
        target.is_player() ? Sound{"archery_arrow_successful_hit", 0.3} : Sound{"archery_arrow_hit", 0.6},
        {.to_player = record.user_name});
    // A copy, because the punch below may change or remove the target before the box is needed.
    const Cuboid body = target.properties().collisionbox;
    stop();

    double damage = 0;
    // Only groups that the target has armor for count: 4 points at strength 0.5 against armor 50
    // add 1.
    for (const auto& [group, points] : arrow_->tool_capabilities.damage_groups)
        if (const auto armor = target.armor_groups.find(group); armor != target.armor_groups.end())
            damage += points * strength_ * armor->second / 100;
    if (record.is_critical_hit) damage *= 2;

    // The groups are merged into one rounded number, so 1.5 becomes 2.
    ToolCapabilities blow{.full_punch_interval = arrow_->tool_capabilities.full_punch_interval,
                          .damage_groups = {{"fleshy", static_cast<int>(std::lround(damage))}}};
    // The punch holds a pointer to `blow`, so the knockback that is added to it further down still
    // reaches the target.
    Punch punch{.puncher = *this, .seconds = record.draw_time, .tool = &blow, .shooter = archer};
    const Vec away = (point - shot_from_).normalized();
    punch.direction = away;
    const double push = objects_.knockback(target, punch, distance(point, shot_from_), blow.damage_groups["fleshy"]);
    blow.damage_groups["knockback"] = static_cast<int>(std::lround(push));
    target.velocity += {away.x * push, LIFT_SPEED, away.z * push};
    // `knockback` was given the plain direction of the shot. The punch itself gets one with the
    // lift in it.
    punch.direction = Vec{away.x, LIFT_SPEED, away.z};
    target.punch(punch);

    if (target.removed() || target.hp() <= 0)
        remove();
    else
        stick_to(target, normal, body);
    return true;
}

void ShotArrow::stick_to(Object& target, const Vec& normal, const Cuboid& body) {
    Vec offset, angles;
    for (const Side& side : SIDES) {
        if (side.normal != normal) continue;
        for (const auto axis : {&Vec::x, &Vec::y, &Vec::z}) {
            angles.*axis = side.rotation.*axis + objects_.random.between(-10, 10);
            // On the side that was hit, the arrow sits on the surface of the box, and along the
            // other axes at a random place within it. A surface at 0.5 becomes an offset of 5.
            const double there = normal.*axis > 0   ? body.max.*axis
                                 : normal.*axis < 0 ? body.min.*axis
                                                    : objects_.random.between(body.min.*axis, body.max.*axis);
            offset.*axis = there * 10;
        }
    }
    // Attached objects are scaled with their parent. The arrow is scaled back, so that it keeps its size.
    const Vec scale = target.properties().visual_size;
    change([&](ObjectProperties& p) {
        for (const auto axis : {&Vec::x, &Vec::y, &Vec::z}) {
            // A parent scaled by 2 halves both the arrow's size and its offset. An axis with scale
            // 0 is left alone, as it can't be divided by.
            if (scale.*axis == 0) continue;
            p.visual_size.*axis /= scale.*axis;
            offset.*axis /= scale.*axis;
        }
    });
    attach(target, "", offset, angles, true);
    stuck_to_object_ = true;

    // The new arrow is attached by now and counts too.
    std::vector<Object*> hanging;
    for (const ObjectId id : target.children()) hanging.push_back(objects_.find(id));
    thin_out(hanging);
}

// ---- Hitting nodes

bool ShotArrow::meets(Pos pos, const Vec& point) {
    const ItemDef& node = objects_.map.def(pos);
    // Liquid slows the arrow here, before anything behind it on the same line is hit.
    if (node.drawtype == DrawType::liquid) enter_or_leave_liquid(node);
    if (!node.walkable) return false;

    stop();
    // The arrow moves to the point of the hit before `thin_out` looks around the node, and `last_`
    // follows so that a dropped item appears there.
    set_position(point);
    last_ = point;
    stuck_in_ = pos;
    until_node_check_ = NODE_CHECK_INTERVAL;
    thin_out(objects_.within(pos, CROWDED_WITHIN));
    objects_.feed.play({"archery_arrow_hit", 0.6}, {.at = pos, .distance = 16});
    return true;
}

void ShotArrow::fall_if_free(double dtime) {
    until_node_check_ -= dtime;
    if (until_node_check_ > 0) return;
    until_node_check_ = NODE_CHECK_INTERVAL;
    // Only air frees the arrow. If another node has taken the place of the first, the arrow stays.
    if (objects_.map.get(*stuck_in_).id != AIR) return;
    stuck_in_.reset();
    velocity = acceleration = {0, -3, 0};
}

}  // namespace hearthvale
