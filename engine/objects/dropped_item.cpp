/*
 * Lets item stacks lie in the world: they fall, slow down on the ground, join equal stacks, get
 * out of walls and go to players who come near or punch them. `Objects::drop` creates one from the
 * text of a stack, and `on_activate` reads either that or the stored record. `on_step` ages the
 * item and looks around at intervals, until it lies still and alone; from then on `idle` tells how
 * long it can do without steps, and `on_rested` adds the time it missed. Each change of the stack
 * goes through `set_item`, which ends that state.
 */
#include "engine/objects/dropped_item.h"

#include <algorithm>

#include "engine/base/serialized.h"
#include "engine/objects/objects.h"
#include "engine/objects/player.h"

namespace hearthvale {
namespace {

constexpr double LIFETIME = 900;  // seconds
// Seconds for which no player picks a new item up in passing, so that whoever throws it doesn't get it back at once.
constexpr double PICKUP_DELAY = 1;
constexpr double LOOK_INTERVAL = 0.25;
// Speed lost per second on the ground: an item rolling at 2 stops after 0.2 seconds.
constexpr double ITEM_GRIP = 10;
constexpr double JOINS_WITHIN = 1;
constexpr std::size_t MOST_SEEN = 50;  // how many objects of a block an item looks at each time
constexpr double PICKED_WITHIN = 1.5;

// The part of a dropped item that is stored with the world.
struct ItemRecord {
    std::string itemstring;
    double age = 0;

    static void fields(auto& r, auto&& field) {
        field("itemstring", r.itemstring);
        field("age", r.age);
    }
};

// Brings a speed closer to 0 but not past it: 0.3 with a change of 0.5 gives 0, not -0.2, so that
// an item really comes to rest.
double slower(double speed, double change) {
    return speed > 0 ? std::max(0.0, speed - change) : std::min(0.0, speed + change);
}

}  // namespace

EntityDef DroppedItem::def() {
    ObjectProperties p;
    p.hp_max = 1;
    p.physical = true;
    p.collide_with_objects = false;
    p.collisionbox = {-0.3, -0.3, -0.3, 0.3, 0.3, 0.3};
    p.visual = "wielditem";
    p.visual_size = {0.4, 0.4, 0.4};
    p.spin = 1.5;
    return {.properties = p, .make = [](Objects& objects) { return std::make_unique<DroppedItem>(objects); }};
}

DroppedItem::DroppedItem(Objects& objects) : Entity(objects) {
    armor_groups = {{"immortal", 1}};
    acceleration = {0, -GRAVITY, 0};
}

void DroppedItem::set_item(std::optional<ItemStack> stack) {
    if (stack) item_ = std::move(*stack);
    // Another stack may be able to join what the old one couldn't, so the item has to look around
    // again.
    alone_ = false;
    full_ = item_.count >= objects_.content.stack_max(item_.name);
    change([&](ObjectProperties& p) { p.wield_item = item_.name; });
}

void DroppedItem::set_rolls(bool rolls) {
    change([&](ObjectProperties& p) { p.physical = rolls; });
    velocity = {};
    acceleration = {0, rolls ? -GRAVITY : 0, 0};
}

void DroppedItem::on_activate(const std::string& data, double) {
    // Data that isn't a table, such as the plain text from `Objects::drop`, counts as the item
    // string itself, with age 0.
    ItemRecord record{data};
    if (const auto stored = Value::parse(data); stored && stored->is_table()) from_value(*stored, record);
    age_ = record.age;
    // For example, number 13 leaves 5 after division by 8, so it starts with 0.25 * 5 / 8 =
    // 0.15625 seconds already counted.
    since_look_ = LOOK_INTERVAL * (id().number % 8) / 8;  // so that items don't all look around in the same step
    ItemStack item(record.itemstring);
    item.name = objects_.content.resolve(item.name);
    set_item(std::move(item));
}

std::string DroppedItem::static_data() const { return serialized(ItemRecord{item_.to_text(), age_}); }

std::map<std::string, std::string> DroppedItem::own() const { return shown_fields(ItemRecord{item_.to_text(), age_}); }

void DroppedItem::on_step(double dtime, const Contacts& contacts) {
    age_ += dtime;
    if (item_.empty() || age_ > LIFETIME) return remove();
    if (!rolls()) return;
    if (contacts.on_ground) {
        velocity.x = slower(velocity.x, ITEM_GRIP * dtime);
        velocity.z = slower(velocity.z, ITEM_GRIP * dtime);
    }
    since_look_ += dtime;
    if (since_look_ < LOOK_INTERVAL) return;
    since_look_ = 0;
    leave_wall();
    const bool rests = contacts.on_ground && velocity == Vec{};
    if (rests && alone_) return;
    // Set before the search: if another stack does join, `set_item` takes it back. Otherwise the
    // next look ends at the line above.
    alone_ = rests;
    if (!full_) join_others();
}

// An age of 100 gives 800 seconds, just what is left of its life. 0 stands for an item that still
// needs its steps.
double DroppedItem::idle() const { return alone_ ? LIFETIME - age_ : 0; }

void DroppedItem::on_rested(double seconds) {
    age_ += seconds;
    since_look_ = LOOK_INTERVAL;  // looks around in the next step, since a wall may have been built there
}

void DroppedItem::join_others() {
    for (Object* near : objects_.some_within(position(), JOINS_WITHIN, MOST_SEEN, looks_++)) {
        auto* other = dynamic_cast<DroppedItem*>(near);
        if (other == nullptr || other == this) continue;
        // The lower id takes the other in, whichever of the two is looking. This item may be the
        // one that disappears, and then the loop must end.
        other->id() < id() ? join(*other, *this) : join(*this, *other);
        if (removed()) return;
    }
}

// Searches around players instead of letting each item search, and so also reaches items that
// rest. Dead players get nothing.
void Objects::pick_up_items(double dtime) {
    since_picked_up_ += dtime;
    if (since_picked_up_ < LOOK_INTERVAL) return;
    since_picked_up_ = 0;
    for (const auto& [_, player] : players_) {
        if (player->removed() || player->hp() <= 0) continue;
        for (Object* near : within(player->position(), PICKED_WITHIN))
            if (auto* item = dynamic_cast<DroppedItem*>(near);
                item != nullptr && item->rolls() && item->age_ >= PICKUP_DELAY)
                item->give_to(*player->inventory());
    }
}

// Pushes the item out of a solid node that was placed where it lies, by the nearest free side.
void DroppedItem::leave_wall() {
    const auto solid = [&](Pos p) {
        const NodeTraits& node = objects_.content.traits(objects_.map.get(p).id);
        return node.walkable && node.full_body;
    };
    const Pos wall = node_at(position());
    if (!solid(wall)) return;
    Vec out;
    for (const Pos side : {Pos{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}, {0, 1, 0}, {0, -1, 0}}) {
        // How far the item must move for its box to clear the wall on this side. 0.2 from the
        // centre towards +x, it needs 0.5 + 0.3 - 0.2 = 0.6 that way and 1.0 the other way.
        // `max.x` serves all axes, since the box is a cube.
        const double way = 0.5 + properties().collisionbox.max.x - (position() - wall).dot(side);
        // The small margin lets the earlier side win a tie, so sideways goes before up, and up
        // before down. With all six sides solid, `out` stays zero and the item where it is.
        if (!solid(wall + side) && (out == Vec{} || way < out.length() - 1e-6)) out = Vec(side) * way;
    }
    set_position(position() + out);
}

void DroppedItem::join(DroppedItem& older, DroppedItem& other) {
    if (!older.rolls() || !other.rolls() || !other.item_.alike(older.item_)) return;
    ItemStack both = older.item_;
    both.count += other.item_.count;
    // Stacks join whole or not at all: with a limit of 99, 60 and 50 stay apart.
    if (both.count > older.objects_.content.stack_max(both.name)) return;
    // Time spent at rest is added to the age only afterwards, so both rests end before the ages
    // are compared.
    older.objects_.end_rest(older);
    older.objects_.end_rest(other);
    // The younger age counts, so that what was dropped last doesn't vanish early.
    older.age_ = std::min(older.age_, other.age_);
    other.remove();
    older.set_item(std::move(both));
}

// If 4 of 10 fit, the item stays with 6. If nothing fits, it isn't touched, so it can go on
// resting.
void DroppedItem::give_to(Inventory& inventory) {
    const ItemStack rest = inventory.add("main", item_);
    if (rest.empty())
        remove();
    else if (rest.count != item_.count)
        set_item(rest);
}

// Unlike picking up in passing, this asks neither for the item's age nor whether it rolls.
bool DroppedItem::on_punch(const Punch& punch, int) {
    if (Inventory* inventory = punch.puncher.inventory(); inventory != nullptr && !item_.empty()) give_to(*inventory);
    return true;
}

DroppedItem* Objects::drop(Vec position, ItemStack stack) {
    return stack.empty() ? nullptr : dynamic_cast<DroppedItem*>(add(DroppedItem::TYPE, position, stack.to_text()));
}

// Only what the inventory can't take lands on the ground; an empty rest makes `drop` do nothing. A
// receiver without an inventory gets the whole stack at his feet.
void Objects::give(Actor receiver, ItemStack stack) {
    Inventory* inventory = receiver.inventory();
    drop(receiver.position(), inventory ? inventory->add("main", std::move(stack)) : std::move(stack));
}

}  // namespace hearthvale
