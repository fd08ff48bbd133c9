// Dropped items that burn in lava and fire if they are flammable.
#include "engine/base/random.h"
#include "engine/objects/dropped_item.h"
#include "engine/objects/objects.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"

namespace hearthvale {
namespace {

constexpr double IGNITE_INTERVAL = 10;  // seconds

// A dropped item that looks at the node it lies in about every ten seconds and may burn up there.
// The time counts in `on_step` while it is being stepped and in `on_rested` for the time it has
// rested.
class BurningItem final : public DroppedItem {
public:
    using DroppedItem::DroppedItem;

    void set_item(std::optional<ItemStack> stack) override {
        // The base class goes first, because the next line reads the new item through `item()`.
        DroppedItem::set_item(std::move(stack));
        flammable_ = objects_.content.group(item().name, "flammable");
    }

    void on_step(double dtime, const Contacts& contacts) override {
        DroppedItem::on_step(dtime, contacts);
        // The step of the base class may already have removed the item.
        if (flammable_ == 0 || removed()) return;
        ignite_timer_ += dtime;
        if (ignite_timer_ <= IGNITE_INTERVAL) return;
        ignite_timer_ = 0;

        const Node node = objects_.map.get(node_at(position()));
        // The block isn't loaded. The timer has been reset, so the next look comes after another
        // full interval.
        if (node.id == IGNORE) return;
        const ItemDef& def = objects_.content.node(node.id);
        // Lava burns any flammable item outright. Elsewhere the item survives only if the draw is
        // 0: with flammable 3 and igniter 1, it is drawn from 0 to 3. A node without the igniter
        // group gives 0 and does no harm.
        const int chance = flammable_ * def.group("igniter");
        if (def.group("lava") > 0 || (chance > 0 && objects_.random.between(0, chance) > 0)) burn_up();
    }

    // Never longer than the time to the next look: with 4 s on the timer, at most 6. Items that
    // can't burn rest as long as the base class allows.
    double idle() const override {
        return flammable_ == 0 ? DroppedItem::idle() : std::min(DroppedItem::idle(), IGNITE_INTERVAL - ignite_timer_);
    }
    void on_rested(double seconds) override {
        DroppedItem::on_rested(seconds);
        ignite_timer_ += seconds;
    }

private:
    void burn_up() {
        const Vec at = position();
        remove();
        objects_.feed.play({"default_item_smoke"}, {.at = at, .distance = 8});
        objects_.feed.show({.texture = "default_item_smoke.png",
                            .amount = 3,
                            .seconds = 0.1,
                            .position = {at + Vec{-0.1, 0.1, -0.1}, at + Vec{0.1, 0.2, 0.1}},
                            .velocity = {{0, 2.5, 0}, {0, 2.5, 0}},
                            .acceleration = {{-0.15, -0.02, -0.15}, {0.15, -0.01, 0.15}},
                            .lifetime_min = 4,
                            .lifetime_max = 6,
                            .size_min = 5,
                            .size_max = 5,
                            .collides = true});
    }

    int flammable_ = 0;
    double ignite_timer_ = 0;
};

}  // namespace

// Registers the type of dropped items again with a copy of its definition in which only `make`
// differs. The type must therefore have been registered before.
void register_item_entity(Default& default_) {
    Objects& objects = default_.engine.objects;
    EntityDef def = *objects.entity_def(DroppedItem::TYPE);
    def.make = [](Objects& in) { return std::make_unique<BurningItem>(in); };
    objects.register_entity(DroppedItem::TYPE, def);
}

}  // namespace hearthvale
