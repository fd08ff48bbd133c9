/*
 * Handles what players and entities share: place, hit points and attachments. Positions change in
 * `place`, which tells `Objects` about the move and takes the children along. A blow goes from
 * `punch` through `damage_of` and `on_hit` to `set_hp`, which calls `died` at 0. `remove` cuts the
 * links to other objects and reports to `Objects`, which frees the object later.
 */
#include "engine/objects/object.h"

#include <algorithm>
#include <cmath>

#include "engine/objects/objects.h"

namespace hearthvale {
namespace {

// Returns how many hit points a blow takes. That depends on the tool, the time since the last blow and the armour.
int damage_of(const Punch& punch, const std::map<std::string, int>& armor) {
    if (punch.tool == nullptr) return 0;
    const double interval = punch.tool->full_punch_interval;
    // With an interval of 1 second, a blow after 0.25 seconds has a quarter of its force. An
    // unknown time or an interval of 0 gives full force.
    const double force = punch.seconds && interval > 0 ? std::clamp(*punch.seconds / interval, 0.0, 1.0) : 1;
    double damage = 0;
    for (const auto& [group, points] : punch.tool->damage_groups)
        if (const auto it = armor.find(group); it != armor.end()) damage += points * force * it->second / 100;
    // Clamped before rounding, so that the result fits an int. At full force, 8 points against an
    // armour value of 50 take 4.
    return static_cast<int>(std::lround(std::clamp(damage, -1e6, 1e6)));
}

}  // namespace

void Object::set_position(Vec position) {
    if (!attachment_) place(position);
}

bool Object::accepts(const Vec& value, const char* what) const {
    if (finite(value)) return true;
    objects_.log.error(fmt::format("The {} of {} #{} is no number", what, is_player() ? name() : type(), id_.number));
    return false;
}

void Object::place(Vec position) {
    if (position == position_ || !accepts(position, "new position")) return;
    const BlockPos from = BlockPos::of(node_at(position_));
    position_ = position;
    // An object without an id, or one marked as removed, must not be entered in the block lists.
    if (removed_ || !id_) return;
    objects_.moved(*this, from);
    for (const ObjectId id : children_)
        if (Object* child = objects_.find(id)) child->place(position);
}

void Object::change(const std::function<void(ObjectProperties&)>& change) {
    change(properties_);
    const Cuboid& body = properties_.collisionbox;
    const Cuboid& outline = properties_.selectionbox.value_or(body);
    for (const double edge : {body.min.x, body.min.y, body.min.z, body.max.x, body.max.y, body.max.z, outline.min.x,
                              outline.min.y, outline.min.z, outline.max.x, outline.max.y, outline.max.z})
        objects_.reach_ = std::max(objects_.reach_, std::abs(edge));
    // Lowers the hit points to a new maximum but doesn't raise them. A maximum below 1 counts as
    // 1, so this can't kill.
    hp_ = std::min(hp_, std::max(1, properties_.hp_max));
}

void Object::set_hp(int hp, Actor cause, const std::string& reason) {
    if (removed_) return;
    const bool alive = hp_ > 0;
    hp_ = std::clamp(hp, 0, std::max(1, properties_.hp_max));
    if (alive && hp_ == 0) died(cause, reason);
}

bool Object::immortal() const {
    const auto group = armor_groups.find("immortal");
    return group != armor_groups.end() && group->second != 0;
}

void Object::punch(const Punch& punch) {
    if (removed_) return;
    const int damage = immortal() ? 0 : damage_of(punch, armor_groups);
    // `on_hit` also runs for a blow without damage. It may remove the object, hence the second
    // check.
    if (on_hit(punch, damage) || removed_ || damage == 0) return;
    set_hp(hp_ - damage, punch.killer(), "punch");
}

// ---- Attachments

void Object::attach(Object& parent, const std::string& bone, Vec offset, Vec rotation, bool forced_visible) {
    if (removed_ || parent.removed_) return;
    // An object can't be attached to itself, not even through others.
    for (const Object* o = &parent; o != nullptr; o = o->attachment_ ? objects_.find(o->attachment_->parent) : nullptr)
        if (o == this) return;
    // With the same parent, the entry in `children_` stays and only the attachment is replaced.
    if (attachment_ && attachment_->parent != parent.id()) detach();
    if (!attachment_) parent.children_.push_back(id_);
    attachment_ = std::make_unique<Attachment>(parent.id(), bone, offset, rotation, forced_visible);
    velocity = {};
    place(parent.position_);
}

void Object::detach() {
    if (!attachment_) return;
    // Not `find`, since `remove` marks a parent as removed before it detaches the children.
    Object* parent = objects_.find_any(attachment_->parent);
    attachment_.reset();
    velocity = {};  // a push that it got while attached must not move it now
    if (parent == nullptr) return;
    std::erase(parent->children_, id_);
    parent->child_detached(*this);
}

void Object::remove() {
    if (removed_) return;
    // Set first, so that a second call during the steps below returns at once.
    removed_ = true;
    while (!children_.empty()) objects_.find_any(children_.front())->detach();
    detach();
    objects_.removed(*this);
}

}  // namespace hearthvale
