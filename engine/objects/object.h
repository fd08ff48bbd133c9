#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/actor.h"
#include "engine/base/describe.h"
#include "engine/base/object_id.h"
#include "engine/content/item_def.h"

namespace hearthvale {

class Objects;

inline constexpr double GRAVITY = 9.81;

struct ObjectProperties {
    // How it moves, which each step reads.
    bool physical = false;             // stopped by nodes
    bool collide_with_objects = true;  // and by other physical objects
    Cuboid collisionbox = FULL_NODE;
    double stepheight = 0;
    double spin = 0;                     // radians a second
    std::optional<double> faces_motion;  // degrees

    int hp_max = 10;
    int breath_max = 0;
    std::optional<Cuboid> selectionbox;  // what rays meet; the collision box when left out
    bool pointable = true;
    double eye_height = 1.625;
    std::string visual = "sprite";
    std::string mesh;
    std::string wield_item;
    std::vector<std::string> textures;
    Vec visual_size{1, 1, 1};
    bool is_visible = true;
    bool makes_footstep_sound = false;
    std::string nametag;
    std::string nametag_color;
    std::string infotext;
    int glow = 0;
    bool static_save = true;  // stored with the world

    static void fields(auto& r, auto&& field) {
        field("hp_max", r.hp_max);
        field("breath_max", r.breath_max);
        field("physical", r.physical);
        field("collide_with_objects", r.collide_with_objects);
        field("collisionbox", r.collisionbox);
        field("selectionbox", r.selectionbox);
        field("pointable", r.pointable);
        field("stepheight", r.stepheight);
        field("eye_height", r.eye_height);
        field("visual", r.visual);
        field("mesh", r.mesh);
        field("wield_item", r.wield_item);
        field("textures", r.textures);
        field("visual_size", r.visual_size);
        field("is_visible", r.is_visible);
        field("makes_footstep_sound", r.makes_footstep_sound);
        field("spin", r.spin);
        field("faces_motion", r.faces_motion);
        field("nametag", r.nametag);
        field("nametag_color", r.nametag_color);
        field("infotext", r.infotext);
        field("glow", r.glow);
        field("static_save", r.static_save);
    }
};

struct Animation {
    double first = 0;
    double last = 0;
    double speed = 15;
    double blend = 0;
    bool loop = true;

    bool operator==(const Animation&) const = default;
    static void fields(auto& r, auto&& field) {
        field("first", r.first);
        field("last", r.last);
        field("speed", r.speed);
        field("blend", r.blend);
        field("loop", r.loop);
    }
};

// How an object hangs on another one. Offsets count ten units to a node, angles are degrees.
struct Attachment {
    ObjectId parent;
    std::string bone;
    Vec offset;
    Vec rotation;
    bool forced_visible = false;

    static void fields(auto& r, auto&& field) {
        field("parent", r.parent.number);
        field("bone", r.bone);
        field("offset", r.offset);
        field("rotation", r.rotation);
        field("forced_visible", r.forced_visible);
    }
};

// One blow. Who gives none of time, tool or direction leaves them out.
struct Punch {
    Actor puncher;
    std::optional<double> seconds;  // since his last one
    const ToolCapabilities* tool = nullptr;
    std::optional<Vec> direction;
    std::optional<Actor> shooter;  // when an arrow punches: by now he may be nobody

    Actor killer() const { return shooter && *shooter ? *shooter : puncher; }
};

// What the body met in the last step.
struct Moved {
    bool on_ground = false;
    bool hit_wall = false;
    bool hit_object = false;
};

// What players and entities have in common. Removal only marks an object, so that a rule can go on
// using it until the end of the step; rules that keep one keep its id.
// What each step reads stands together at the beginning, since it comes from slow memory where there are many objects.
class Object : public Acting {
public:
    explicit Object(Objects& objects) : objects_(objects) {}

    ObjectId id() const final { return id_; }
    // The name of the entity type; "player" of players.
    virtual const std::string& type() const = 0;

    Vec position() const final { return position_; }
    // At once. What hangs on another object stays with it; a player gets free first.
    virtual void set_position(Vec position);

    Vec velocity;
    Vec acceleration;
    Vec rotation;  // x pitch, y yaw, z roll, in radians
    double yaw() const { return rotation.y; }
    Vec look() const override { return yaw_to_dir(rotation.y); }
    Vec eyes() const { return position_ + Vec{0, properties_.eye_height, 0}; }

    const ObjectProperties& properties() const { return properties_; }
    // Changes some of them: object.change([](ObjectProperties& p) { p.glow = 3; });
    void change(const std::function<void(ObjectProperties&)>& change);

    int hp() const { return hp_; }
    // Reaching 0 kills, with the callbacks of that.
    void set_hp(int hp, Actor cause = {}, const std::string& reason = "set_hp");

    bool immortal() const;  // by its `armor_groups`: nothing hurts it

    // Runs the callbacks of being hit, then takes the damage, unless a callback has dealt with it.
    void punch(const Punch& punch);

    void attach(Object& parent, const std::string& bone = "", Vec offset = {}, Vec rotation = {},
                bool forced_visible = false);
    void detach();
    const Attachment* attachment() const { return attachment_.get(); }   // null when it is free
    const std::vector<ObjectId>& children() const { return children_; }  // in attaching order

    // Marks it as gone. What hangs on it gets free.
    virtual void remove();
    bool removed() const { return removed_; }

    const Moved& moved() const { return moved_; }

protected:
    friend class Objects;

    // Whether it gets out of a liquid or off a ladder over a bank one node high.
    virtual bool climbs_out() const { return false; }
    // True: the blow is dealt with. `damage` is what it would take away.
    virtual bool on_hit(const Punch&, int /*damage*/) { return false; }
    virtual void died(Actor /*killer*/, const std::string& /*reason*/) {}
    virtual void child_detached(Object& /*child*/) {}

    Objects& objects_;
    int hp_ = 1;

private:
    void place(Vec position);
    // What is no number never enters the world: it is reported.
    bool accepts(const Vec& value, const char* what) const;

    ObjectId id_;
    Vec position_;
    bool removed_ = false;
    Moved moved_;
    std::optional<Vec> footing_;  // where its feet stood on a whole node, unless nodes have changed near it
    std::unique_ptr<const Attachment> attachment_;
    ObjectProperties properties_;
    std::vector<ObjectId> children_;

public:
    std::map<std::string, int> armor_groups{{"fleshy", 100}};  // percent of each kind of damage; `immortal`
    Animation animation;
    std::string texture_modifier;
};

}  // namespace hearthvale
