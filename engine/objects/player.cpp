/*
 * Builds a player with his body and inventory lists, decides what a blow does to him, and turns
 * him into a stored record and back. Moves, punches and deaths are reported through callbacks in
 * `objects_`, which may be unset. `load` works on a player who has been constructed already; what
 * has no place in the record, such as controls and screen elements, isn't restored.
 */
#include "engine/objects/player.h"

#include <cmath>

#include "engine/objects/objects.h"

namespace hearthvale {
namespace {

struct PlayerRecord {
    Vec position;
    double yaw = 0;
    double pitch = 0;
    int hp = 20;
    int breath = 10;
    std::map<std::string, Inventory::List> lists;
    std::vector<std::string> privileges;
    Texts meta;

    static void fields(auto& r, auto&& field) {
        field("position", r.position);
        field("yaw", r.yaw);
        field("pitch", r.pitch);
        field("hp", r.hp);
        field("breath", r.breath);
        field("lists", r.lists);
        field("privileges", r.privileges);
        field("meta", r.meta);
    }
};

}  // namespace

Player::Player(Objects& objects, std::string name, const Registry& content)
    : Object(objects), name_(std::move(name)), inventory_(content) {
    change([](ObjectProperties& p) {
        p.hp_max = 20;
        p.breath_max = 10;
        p.physical = true;
        p.collisionbox = {-0.3, 0, -0.3, 0.3, 1.75, 0.3};
        p.stepheight = 0.6;
        p.visual = "upright_sprite";
        p.textures = {"player.png", "player_back.png"};
        p.visual_size = {1, 2, 1};
        p.makes_footstep_sound = true;
    });
    hp_ = 20;
    for (const auto& [list, slots] :
         {std::pair{"main", MAIN_SLOTS}, {"craft", 9}, {"craftpreview", 1}, {"craftresult", 1}})
        inventory_.set_size(list, slots);
}

const std::string& Player::type() const {
    static const std::string type = "player";
    return type;
}

void Player::set_position(Vec position) {
    // The callback runs first, so it still sees the old place and what the player is attached to.
    // A player without an id, or one already removed, is moved without it.
    if (id() && !removed()) {
        if (objects_.player_taken_away) objects_.player_taken_away(*this);
        detach();
    }
    Object::set_position(position);
}

void Player::set_wield_slot(int slot) {
    if (slot >= 1 && slot <= HOTBAR) wield_slot_ = slot;
}

Vec Player::look() const { return yaw_to_dir(yaw()) * std::cos(pitch) + Vec{0, std::sin(pitch), 0}; }

int Player::add_hud(HudElement element) {
    // Numbers aren't given again after `remove_hud`, so an old one can't reach a newer element.
    hud_.emplace(next_hud_, std::move(element));
    return next_hud_++;
}

HudElement* Player::hud(int id) {
    const auto it = hud_.find(id);
    return it == hud_.end() ? nullptr : &it->second;
}

// True means that no hit points are taken. The callback hears of blows between players even when
// `enable_pvp` is off, and with `enable_damage` off the player is still pushed.
bool Player::on_hit(const Punch& punch, int damage) {
    if (objects_.player_punched && objects_.player_punched(*this, punch, damage)) return true;
    if (is_spared_by(punch.killer())) return true;
    push(punch, damage);
    return !objects_.enable_damage;
}

bool Player::is_spared_by(Actor attacker) const { return attacker.player() != nullptr && !objects_.enable_pvp; }

void Player::push(const Punch& punch, int damage) {
    if (attachment() || (!punch.direction && !punch.puncher)) return;
    // Without a given direction, the push leads away from the puncher. Direction (1, 0, 0) with
    // strength 4 adds (4, 2, 0) to the velocity.
    const Vec direction = punch.direction.value_or(position() - punch.puncher.position()).normalized();
    const double strength = objects_.knockback(*this, punch, distance(punch.puncher.position(), position()), damage);
    // The push also goes upwards, since the ground would hold the player otherwise.
    if (strength > 0) velocity += (direction + Vec{0, 0.5, 0}) * strength;
}

void Player::died(Actor killer, const std::string& reason) {
    if (objects_.player_died) objects_.player_died(*this, killer, reason);
}

Value Player::save() const {
    // These values must keep the order of the members in `PlayerRecord`.
    return to_value(PlayerRecord{
        position(), yaw(), pitch, hp_, breath, inventory_.lists(), {privileges.begin(), privileges.end()}, meta_});
}

void Player::load(const Value& value) {
    PlayerRecord record;
    from_value(value, record);
    set_position(record.position);
    rotation.y = record.yaw;
    pitch = record.pitch;
    // With a maximum of 20, a stored 25 becomes 20, while 0 stays 0: who left dead comes back
    // dead.
    hp_ = std::clamp(record.hp, 0, properties().hp_max);
    breath = record.breath;
    for (auto& [name, stacks] : record.lists) {
        // An item may have become an alias of another since it was stored.
        for (ItemStack& stack : stacks) stack.name = objects_.content.resolve(stack.name);
        inventory_.set_list(name, std::move(stacks));
    }
    privileges = {record.privileges.begin(), record.privileges.end()};
    meta_ = std::move(record.meta);
}

}  // namespace hearthvale
