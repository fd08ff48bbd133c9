#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/objects/object.h"
#include "engine/world/block.h"

namespace hearthvale {

// What an explosion does to an entity, and what it leaves behind.
struct BlastAnswer {
    bool damage = true;
    bool knockback = true;
    std::vector<ItemStack> items;
};

// An object of a registered type. Packages derive from it; what they override are its callbacks.
// Every one of them may remove the entity.
class Entity : public Object {
public:
    using Object::Object;

    const std::string& type() const final { return type_; }

    // It has come into the world: new, with the text that its maker gave, or back from storage with
    // its own text, after so many seconds.
    virtual void on_activate(const std::string& /*data*/, double /*seconds_away*/) {}
    virtual void on_step(double /*dtime*/, const Moved&) {}
    // For how many seconds it has nothing to do while it lies still on the ground and nobody comes near. It may get no
    // steps for so long, and is told afterwards how long it was.
    virtual double idle() const { return 0; }
    virtual void on_rested(double /*seconds*/) {}
    // Answers whether the blow is dealt with, so that it takes no hit points.
    virtual bool on_punch(const Punch&, int /*damage*/) { return false; }
    virtual void on_rightclick(Actor /*clicker*/) {}
    virtual void on_death(Actor /*killer*/) {}
    virtual void on_detach_child(Object& /*child*/) {}
    virtual BlastAnswer on_blast(double /*damage*/) { return {}; }
    // Whether arrows hit it; they fly through all else.
    virtual bool stops_arrows() const { return false; }

    // Its state as a text, for storing. Nothing may change by it.
    virtual std::string static_data() const { return {}; }
    // The same for saves, which ask again and again: who has much to tell keeps the text until it would be another one.
    virtual SharedText saved_data() const { return static_data(); }
    // It leaves the active area or the game stops. It may change its state; false: it goes for good.
    virtual bool leave() { return true; }

    // Its own fields, as a curious person sees them.
    virtual std::map<std::string, std::string> own() const { return {}; }

private:
    friend class Objects;

    bool on_hit(const Punch& punch, int damage) final { return on_punch(punch, damage); }
    void died(Actor killer, const std::string& reason) final;
    void child_detached(Object& child) final { on_detach_child(child); }

    std::string type_;
    double rests_since_ = 0;
    double rests_until_ = 0;  // 0: it has its steps

    std::optional<StoredObject> stored_;  // as its block was last stored with it,
    double stored_at_ = 0;                // when that was,
    bool rests_since_stored_ = false;     // and whether it has lain still since
};

struct EntityDef {
    std::string name;
    ObjectProperties properties;
    std::function<std::unique_ptr<Entity>(Objects&)> make;

    static void fields(auto& r, auto&& field) {
        field("name", r.name);
        field("properties", r.properties);
    }
};

}  // namespace hearthvale
