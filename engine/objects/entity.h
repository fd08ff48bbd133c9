#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/objects/object.h"
#include "engine/world/block.h"

namespace hearthvale {

// How an entity reacts to an explosion: whether it is hurt and pushed, and which items it leaves behind.
struct BlastAnswer {
    bool damage = true;
    bool knockback = true;
    std::vector<ItemStack> items;
};

// An object of a registered type. Packages derive their entities from this class and override its callbacks. Each
// non-const callback except `on_rested` may remove the entity.
class Entity : public Object {
public:
    using Object::Object;

    const std::string& type() const final { return type_; }

    // Called when the entity has come into the world. A new entity gets the text that was given to `Objects::add`. One
    // that comes back from storage gets its own `static_data` and the number of seconds for which it was away.
    virtual void on_activate(const std::string& /*data*/, double /*seconds_away*/) {}
    virtual void on_step(double /*dtime*/, const Contacts&) {}
    // Returns for how many seconds the entity has nothing to do as long as it lies still on the ground and nobody comes
    // near it. It may get no steps for that time. `on_rested` is then told how long the rest was.
    virtual double idle() const { return 0; }
    virtual void on_rested(double /*seconds*/) {}
    // Returns whether the entity has dealt with the blow itself, so that it loses no hit points.
    virtual bool on_punch(const Punch&, int /*damage*/) { return false; }
    virtual void on_rightclick(Actor /*clicker*/) {}
    virtual void on_death(Actor /*killer*/) {}
    virtual void on_detach_child(Object& /*child*/) {}
    virtual BlastAnswer on_blast(double /*damage*/) { return {}; }
    // Whether arrows hit the entity. They fly through all other entities.
    virtual bool stops_arrows() const { return false; }

    // Returns the state of the entity as a text for storage. This must not change anything.
    virtual std::string static_data() const { return {}; }
    // Returns the same text for saves, which ask for it again and again. An entity with a large state keeps the text
    // until its state changes.
    virtual SharedText saved_data() const { return static_data(); }
    // Called when the entity falls asleep or the game stops. It may change its state here. Returns false when the
    // entity is to be removed for good instead of being stored.
    virtual bool leave() { return true; }
    // Whether the entity is removed for good, instead of being stored, when it moves out of the active area by itself.
    virtual bool gets_lost() const { return false; }

    // Returns the entity's own fields as texts for display.
    virtual std::map<std::string, std::string> own() const { return {}; }

private:
    friend class Objects;

    bool on_hit(const Punch& punch, int damage) final { return on_punch(punch, damage); }
    void died(Actor killer, const std::string& reason) final;
    void child_detached(Object& child) final { on_detach_child(child); }

    std::string type_;
    double rests_since_ = 0;
    double rests_until_ = 0;  // 0 while the entity gets steps

    std::optional<StoredObject> stored_;  // the entity as its block was last stored with it
    double stored_at_ = 0;                // the time of that
    bool rests_since_stored_ = false;     // whether the entity has been at rest ever since
};

struct EntityDef {
    std::string name;
    ObjectProperties properties;
    std::function<std::unique_ptr<Entity>(Objects&)> make;
    bool stays_awake = false;  // also outside the active area, as long as the land there is in memory

    static void fields(auto& r, auto&& field) {
        field("name", r.name);
        field("properties", r.properties);
    }
};

}  // namespace hearthvale
