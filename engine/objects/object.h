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
    // Movement. These fields come first, since each step reads them.
    bool physical = false;             // nodes stop the object
    bool collide_with_objects = true;  // it and other physical objects that have this stop each other
    Cuboid collisionbox = FULL_NODE;
    double stepheight = 0;
    double spin = 0;  // radians per second
    // If set, the object faces the direction in which it moves, plus this many degrees.
    std::optional<double> faces_motion;

    int hp_max = 10;
    int breath_max = 0;
    std::optional<Cuboid> selectionbox;  // the box that rays hit; the collision box if left out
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

// How an object is attached to another one. An offset of 10 is the length of a node; the rotation is in degrees.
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

// One blow. Without `seconds`, it has its full force. Without a tool, it takes no hit points.
struct Punch {
    Actor puncher;
    std::optional<double> seconds;  // since the puncher's last blow
    const ToolCapabilities* tool = nullptr;
    std::optional<Vec> direction;
    std::optional<Actor> shooter;  // who shot the arrow that punches; nobody if he is gone by now

    Actor killer() const { return shooter && *shooter ? *shooter : puncher; }
};

// The kinds of obstacles that stopped an object in its last step.
struct Contacts {
    bool on_ground = false;
    bool hit_wall = false;
    bool hit_object = false;
};

// The common base of players and entities. `remove` only marks an object, so that pointers to it stay valid until the
// end of the step. Code that needs an object for longer keeps its id.
// The fields that each step reads stand at the beginning, close together: with many objects, they come from slow
// memory.
class Object : public Acting {
public:
    explicit Object(Objects& objects) : objects_(objects) {}

    ObjectId id() const final { return id_; }
    // The name of the entity type; "player" for players.
    virtual const std::string& type() const = 0;

    Vec position() const final { return position_; }
    // Moves the object to another place at once. An attached entity stays with its parent instead; an attached player
    // is detached first.
    virtual void set_position(Vec position);

    Vec velocity;
    Vec acceleration;
    Vec rotation;  // x pitch, y yaw, z roll, in radians
    double yaw() const { return rotation.y; }
    Vec look() const override { return yaw_to_dir(rotation.y); }
    Vec eyes() const { return position_ + Vec{0, properties_.eye_height, 0}; }

    const ObjectProperties& properties() const { return properties_; }
    // Changes some properties, for example: object.change([](ObjectProperties& p) { p.glow = 3; });
    void change(const std::function<void(ObjectProperties&)>& change);

    int hp() const { return hp_; }
    // An object whose hit points reach 0 dies, and the callbacks for its death run.
    void set_hp(int hp, Actor cause = {}, const std::string& reason = "set_hp");

    bool immortal() const;  // whether nothing hurts it, according to its `armor_groups`

    // Runs the callbacks for the blow, and then takes hit points away unless a callback has dealt with the blow.
    void punch(const Punch& punch);

    void attach(Object& parent, const std::string& bone = "", Vec offset = {}, Vec rotation = {},
                bool forced_visible = false);
    void detach();
    const Attachment* attachment() const { return attachment_.get(); }   // null when it isn't attached
    const std::vector<ObjectId>& children() const { return children_; }  // in the order in which they were attached

    // Marks the object as removed, and detaches it and its children.
    virtual void remove();
    bool removed() const { return removed_; }

    const Contacts& contacts() const { return contacts_; }

protected:
    friend class Objects;

    // Whether the object can leave a liquid or a ladder over a bank one node high.
    virtual bool climbs_out() const { return false; }
    // Returns true when the object has dealt with the blow itself, so that it loses no hit points. `damage` is what it
    // would lose.
    virtual bool on_hit(const Punch&, int /*damage*/) { return false; }
    virtual void died(Actor /*killer*/, const std::string& /*reason*/) {}
    virtual void child_detached(Object& /*child*/) {}

    Objects& objects_;
    int hp_ = 1;

private:
    void place(Vec position);
    // Whether all parts of `value` are finite numbers. If not, logs an error about `what`, and the caller must not
    // use the value.
    bool accepts(const Vec& value, const char* what) const;

    ObjectId id_;
    Vec position_;
    bool removed_ = false;
    Contacts contacts_;
    // Where its feet last stood on a node that fills its cube. It is forgotten when nodes near the object change.
    std::optional<Vec> footing_;
    std::unique_ptr<const Attachment> attachment_;
    ObjectProperties properties_;
    std::vector<ObjectId> children_;

public:
    // The percentage of each kind of damage that the object takes. If "immortal" isn't 0, nothing hurts it.
    std::map<std::string, int> armor_groups{{"fleshy", 100}};
    Animation animation;
    std::string texture_modifier;
};

}  // namespace hearthvale
