#pragma once

#include <array>
#include <map>
#include <optional>
#include <set>
#include <string>

#include "engine/content/inventory.h"
#include "engine/objects/object.h"

namespace hearthvale {

// The keys that a player holds down.
struct Controls {
    bool up = false, down = false, left = false, right = false;
    bool jump = false, sneak = false, aux = false;  // aux: the special key
    bool dig = false, place = false;

    bool walking() const { return up || down || left || right; }

    static void fields(auto& r, auto&& field) {
        field("up", r.up);
        field("down", r.down);
        field("left", r.left);
        field("right", r.right);
        field("jump", r.jump);
        field("sneak", r.sneak);
        field("aux", r.aux);
        field("dig", r.dig);
        field("place", r.place);
    }
};

// Factors that change how a player moves. They aren't stored: when he comes back, each of them is 1 again.
struct Physics {
    double speed = 1;
    double jump = 1;
    double gravity = 1;
};

struct FieldOfView {
    double value = 0;  // degrees, or a factor if `is_multiplier` is set; 0 for the player's own setting
    bool is_multiplier = false;
    double transition_time = 0;

    static void fields(auto& r, auto&& field) {
        field("value", r.value);
        field("is_multiplier", r.is_multiplier);
        field("transition_time", r.transition_time);
    }
};

// Something drawn on a player's screen.
struct HudElement {
    std::string type;  // "image", "text", "statbar"
    Vec position;      // 0 to 1 across the screen
    Vec offset;        // pixels
    Vec alignment;
    Vec scale;
    Vec size;
    std::string name;
    std::string text;   // the text that it shows, or the image
    std::string text2;  // the background image of a status bar
    int number = 0;     // colour or value
    int item = 0;       // the background's length
    int direction = 0;
    int z_index = 0;

    static void fields(auto& r, auto&& field) {
        field("type", r.type);
        field("position", r.position);
        field("offset", r.offset);
        field("alignment", r.alignment);
        field("scale", r.scale);
        field("size", r.size);
        field("name", r.name);
        field("text", r.text);
        field("text2", r.text2);
        field("number", r.number);
        field("item", r.item);
        field("direction", r.direction);
        field("z_index", r.z_index);
    }
};

class Player final : public Object {
public:
    static constexpr int HOTBAR = 8;
    static constexpr int MAIN_SLOTS = 32;

    Player(Objects& objects, std::string name, const Registry& content);

    const std::string& type() const override;
    bool is_player() const override { return true; }
    std::string name() const override { return name_; }
    Player* player() override { return this; }
    void set_position(Vec position) override;

    Inventory* inventory() override { return &inventory_; }
    const Inventory& items() const { return inventory_; }
    void set_wield_slot(int slot);  // 1 to HOTBAR
    ItemStack wielded() const override { return inventory_.get("main", wield_slot_); }
    void set_wielded(ItemStack stack) override { inventory_.set("main", wield_slot_, std::move(stack)); }

    // `rotation.y` is the direction in which the player looks, and `pitch` the angle upwards, in radians.
    double pitch = 0;
    Vec look() const override;
    bool sneaking() const override { return controls.sneak; }

    Controls controls;
    Physics physics;
    bool held = false;  // the player stays where he is, whatever pushes him
    FieldOfView fov;
    std::array<Vec, 2> eye_offset;  // first person, third person
    int breath = 10;
    // Four ranges of frames: standing, walking, digging, walking and digging.
    std::array<Animation, 4> local_animation;

    // Texts that packages keep with the player. They are stored with him.
    const std::string& meta(const std::string& key) const { return meta_.text(key); }
    void set_meta(const std::string& key, std::string text) { meta_.set(key, std::move(text)); }
    const Texts& metas() const { return meta_; }

    std::string form_prefix;
    int form_version = 4;  // the version of the form language that the player's screen understands
    std::string inventory_form;
    std::string hotbar_image;
    std::string hotbar_selected_image;
    std::map<std::string, bool> hud_flags;  // only those that were set, such as "wielditem" or "minimap"

    int add_hud(HudElement element);
    HudElement* hud(int id);  // null when there is no such element
    void remove_hud(int id) { hud_.erase(id); }
    const std::map<int, HudElement>& huds() const { return hud_; }

    std::set<std::string> privileges{"interact"};

    void suffer(int points, const std::string& reason);  // takes hit points away, unless nothing can hurt the player
    bool is_spared_by(Actor attacker) const;             // whether `enable_pvp` is off and the attacker is a player

    // Does nothing: players leave through `Players::leave`.
    void remove() override {}

    // Lets the player walk, fall, swim and climb according to his controls, and breathe.
    void step(double dtime);

    // The part of the player that is stored with the world.
    Value save() const;
    void load(const Value& record);

private:
    bool climbs_out() const override { return controls.jump && hp_ > 0; }
    bool on_hit(const Punch& punch, int damage) override;
    void died(Actor killer, const std::string& reason) override;
    void push(const Punch& punch, int damage);
    void walk(double dtime);
    void land(double speed);
    void breathe(double dtime);

    std::string name_;
    Inventory inventory_;
    int wield_slot_ = 1;
    Texts meta_;
    std::map<int, HudElement> hud_;
    int next_hud_ = 0;
    Vec walk_velocity_;  // the horizontal part of `velocity` that comes from walking
    double until_breath_ = 0;
    double until_choking_ = 0;
    double until_harm_ = 0;
};

}  // namespace hearthvale
