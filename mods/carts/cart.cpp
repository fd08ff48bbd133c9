#include <numbers>

#include "engine/base/facing.h"
#include "engine/base/jobs.h"
#include "engine/objects/dropped_item.h"
#include "engine/objects/objects.h"
#include "engine/play/rules.h"
#include "mods/carts/carts.h"
#include "mods/player_api/player_api.h"

namespace hearthvale {
namespace {

// Accelerations, in nodes per second squared.
constexpr double COASTING = -0.4, HAND_BRAKE = -3, SLOPE = 4;

constexpr double PUSH = 2;             // the speed that a full punch gives
constexpr double LOADS_WITHIN = 1;     // nodes from the cart to the items that it takes along
constexpr double LONGEST_STEP = 0.05;  // seconds; longer ones are divided
// Seconds until the sound is played again, with the volume for the speed at that time.
constexpr double SOUND_INTERVAL = 1;
constexpr double SOUND_OVERLAP = 0.2;
const Vec SEAT{0, -4.5, 0};

}  // namespace

Cart::Cart(Objects& objects, Carts& carts) : RecordEntity(objects), carts_(carts) { armor_groups = {{"immortal", 1}}; }

void Cart::on_activate(const std::string& data, double seconds_away) {
    RecordEntity::on_activate(data, seconds_away);
    const Pos level = Carts::velocity_to_dir(record.old_dir);
    record.old_dir = level.above(std::clamp(record.old_dir.y, -1, 1));
    // The cart may have been stored on its way between two rails.
    constexpr double EPSILON = 1e-6;
    const Vec ahead(record.old_dir);
    const double way = position().x * ahead.x + position().z * ahead.z;
    along_ = std::max(0.0, way - std::floor(way + EPSILON));
    rail_ = node_at(position() - ahead * along_);
    velocity = {};
}

std::map<std::string, std::string> Cart::own() const {
    auto fields = RecordEntity::own();
    if (const Player* driver = carts_.player_api.rider(*this)) fields["driver"] = shown(driver->name());
    return fields;
}

// ---- People

void Cart::on_rightclick(Actor clicker) {
    Player* const player = clicker.player();
    if (!player) return;
    const Player* const driver = carts_.player_api.rider(*this);
    if (driver == player)
        carts_.player_api.release(*player);
    else if (!driver)
        carts_.player_api.ride(*player, *this, SEAT, {.animation = "stand"});
}

void Cart::on_detach_child(Object& child) {
    if (Player* player = child.player()) carts_.player_api.release(*player);
    if (auto* item = dynamic_cast<DroppedItem*>(&child)) item->set_rolls(true);
}

bool Cart::on_punch(const Punch& punch, int) {
    Player* const player = punch.puncher.player();
    if (player && player->sneaking()) {
        carts_.engine.rules.take_back(position(), NAME, *player);
        remove();
        return true;
    }
    if (speed_ == 0) record.railtype = carts_.railtype(node_at(position()));
    if (!player) {
        push(record.old_dir, PUSH);
    } else if (carts_.player_api.rider(*this) != player || speed_ <= Carts::punch_speed_max) {
        const double interval = punch.tool && punch.tool->full_punch_interval > 0 ? punch.tool->full_punch_interval : 1;
        push(Carts::velocity_to_dir(player->look()), PUSH * std::min(1.0, punch.seconds.value_or(interval) / interval));
    }
    return true;
}

void Cart::push(Pos direction, double speed) {
    const Pos rail = node_at(position());
    const Pos way = carts_.get_rail_direction(rail, direction, nullptr, Carts::Turn::none, record.railtype).direction;
    if (way == Pos{}) return;
    const int ahead = way.x * record.old_dir.x + way.z * record.old_dir.z;  // 1 ahead, -1 back, 0 to a side
    if (ahead == 0) {
        if (speed_ > 0) return;  // only a standing cart can be pushed to a side
        rail_ = rail;
        along_ = 0;
        record.old_dir = way;
    } else if (ahead < 0) {
        speed_ = -speed_;
    }
    speed_ += speed;
    if (ahead < 0 && speed_ > 0) turn_round();
    speed_ = std::min(std::abs(speed_), Carts::speed_max);
    load_items();
    follow_track();
}

void Cart::load_items() {
    for (Object* object : objects_.within(position(), LOADS_WITHIN))
        if (auto* item = dynamic_cast<DroppedItem*>(object); item && item->rolls()) {
            item->set_rolls(false);
            item->attach(*this);
        }
}

// ---- Rolling

void Cart::on_step(double dtime, const Contacts&) {
    sound(dtime);
    if (speed_ == 0) return;
    const Player* const driver = carts_.player_api.rider(*this);
    for (double left = dtime; left > 0 && speed_ > 0; left -= LONGEST_STEP)
        roll(std::min(left, LONGEST_STEP), driver ? &driver->controls : nullptr);
    follow_track();
    const auto rail = carts_.railparams.find(objects_.map.name(node_at(position())));
    if (rail != carts_.railparams.end() && rail->second.on_step) rail->second.on_step(*this, dtime);
}

void Cart::roll(double seconds, const Controls* keys) {
    if (along_ == 0 && !lead_on(keys)) return;
    const auto rail = carts_.railparams.find(objects_.map.name(node_at(Vec(rail_) + Vec(record.old_dir) * along_)));
    double change = rail == carts_.railparams.end() ? 0 : rail->second.acceleration;
    if (change == 0) change = keys && keys->down ? HAND_BRAKE : COASTING;
    speed_ = std::min(speed_ + (change - SLOPE * record.old_dir.y) * seconds, Carts::speed_max);
    if (speed_ <= 0) {
        // A cart that comes to a stop on its way up a slope rolls back.
        speed_ = record.old_dir.y > 0 ? -speed_ : 0;
        if (speed_ > 0) turn_round();
    }
    for (along_ += speed_ * seconds; along_ >= 1;) {
        const Pos next = rail_ + record.old_dir;
        if (!carts_.is_rail(next, record.railtype)) {
            along_ = speed_ = 0;  // the next rail is gone
            return;
        }
        rail_ = next;
        along_ -= 1;
        if (!lead_on(keys)) return;
    }
}

// Turns the cart in the middle of a rail towards the next one. Returns whether there is one.
bool Cart::lead_on(const Controls* keys) {
    const Carts::Way way = carts_.get_rail_direction(rail_, record.old_dir, keys, turned_, record.railtype);
    turned_ = way.turned;
    if (way.direction != Pos{}) {
        record.old_dir = way.direction;
        return true;
    }
    along_ = 0;
    // At the edge of the loaded land, the cart keeps its speed and waits for more rails.
    if (objects_.map.loaded(rail_ + record.old_dir)) speed_ = 0;
    return false;
}

void Cart::turn_round() {
    rail_ += record.old_dir;
    along_ = 1 - along_;
    record.old_dir = -record.old_dir;
}

// Puts the cart where the rails lead. The engine only moves it straight on.
void Cart::follow_track() {
    const Pos way = record.old_dir;
    set_position(Vec(rail_) + Vec(way) * along_);
    velocity = Vec(way) * speed_;
    rotation.y = (4 - dir_to_facing(way)) % 4 * std::numbers::pi / 2;
    const double leaning = way.y < 0 ? 1 : way.y > 0 ? 2 : 0;
    animation = {.first = leaning, .last = leaning, .speed = 1};
}

// ---- Sound

void Cart::sound(double dtime) {
    if ((sound_ttl_ -= dtime) > 0) return;
    sound_ttl_ = SOUND_INTERVAL;
    Feed& feed = objects_.feed;
    if (sound_) carts_.engine.jobs.after(SOUND_OVERLAP, [&feed, old = *sound_] { feed.stop(old); });
    sound_.reset();
    if (speed_ > 0)
        sound_ = feed.play({"carts_cart_moving", velocity.length() / Carts::speed_max / 2}, {.on = id(), .loop = true});
}

void Cart::silence() {
    if (sound_) objects_.feed.stop(*sound_);
    sound_.reset();
}

bool Cart::leave() {
    silence();
    return true;
}

void Cart::remove() {
    silence();
    RecordEntity::remove();
}

}  // namespace hearthvale
