// What creatures do by themselves: look for targets, flee, follow, wander and stand.
#include "engine/objects/players.h"
#include "engine/play/chat.h"
#include "mods/mobs/mobs.h"

namespace hearthvale {
namespace {

const Vec EYES{0, 1, 0};  // added to both ends of a line of sight
constexpr double LOOKS_AT_PLAYERS_WITHIN = 3;
constexpr int ESCAPE_TIME = 3;      // seconds
constexpr int FLEEING_TIME = 5;     // runs of the main timer for which a creature flees after a punch
constexpr int SEEN_HEAD_START = 3;  // runs by which it flees for a shorter time when it only sees a danger

}  // namespace

// ---- Targets

void Creature::do_attack(const Object& target) {
    // A creature that already fights keeps its target, whoever else is proposed.
    if (state == "attack" || state == "die") return;
    attack = target.id();
    state = "attack";
    if (objects_.random.between(1, 100) < 90) mob_sound(def.sounds.war_cry);
}

// Players are targets for monsters alone, and they are matched under the name "player". Other
// creatures can be targets for every kind, unless they are of the same type or their kind is
// spared. What is neither player nor creature fails the cast and is left alone.
bool Creature::is_target(const Object& other) const {
    const auto specified = [&](const std::string& name) {
        return def.specific_attack.empty() || mobs.check_for(name, def.specific_attack);
    };
    if (other.is_player())
        return kind == MobKind::monster && attack_players && objects_.enable_damage && notices(other) &&
               !mobs.engine.privileges.has(other.name(), "peaceful_player") && specified("player");
    const auto* creature = dynamic_cast<const Creature*>(&other);
    if (creature == nullptr || creature->type() == type()) return false;
    const bool spared = (creature->kind == MobKind::animal && !attack_animals) ||
                        (creature->kind == MobKind::monster && !attack_monsters) ||
                        (creature->kind == MobKind::npc && !attack_npcs);
    return !spared && specified(creature->type());
}

template <class F>
Object* Creature::nearest_seen(F&& wanted) const {
    Object* nearest = nullptr;
    // One more than the range, so that an object right at its edge still counts: with a range of
    // 10, a distance of 10 is below 11.
    double best = view_range + 1;
    for (Object* other : objects_.within(position(), view_range)) {
        const double far = distance(other->position(), position());
        // A distance of 0 leaves out the creature itself. The line of sight is tested last, and
        // just for objects that would be nearer than the best so far.
        if (far == 0 || far >= best || !wanted(*other)) continue;
        if (!line_of_sight(position() + EYES, other->position() + EYES)) continue;
        nearest = other;
        best = far;
    }
    return nearest;
}

void Creature::general_attack() {
    if (passive || state == "runaway" || state == "attack" || day_docile() || mobs.settings.enable_peaceful_player)
        return;
    const Object* target = nearest_seen([&](const Object& other) { return is_target(other); });
    // A higher `attack_chance` makes attacks rarer: at 5 about 95 of 100 draws succeed, at 100
    // none.
    if (target != nullptr && objects_.random.between(1, 100) > attack_chance) do_attack(*target);
}

// ---- Fleeing

void Creature::run_from(const Vec& danger) {
    yaw_to_pos(danger, 3);
    // The speed isn't set here: `run` does that when `do_states` next finds this state.
    state = "runaway";
    following = {};
}

// A feared object that it sees comes first. Feared nodes are searched for when there is none, and
// they count without a line of sight.
void Creature::do_runaway_from() {
    if (def.runaway_from.empty()) return;
    const Object* threat = nearest_seen([&](const Object& other) {
        if (other.is_player() && (!notices(other) || other.name() == owner)) return false;
        return other.type() != type() && mobs.check_for(other.type(), def.runaway_from.names());
    });
    std::optional<Vec> danger;
    if (threat != nullptr)
        danger = threat->position();
    else if (const auto node =
                 objects_.map.find_near(node_at(position()), static_cast<int>(view_range), def.runaway_from, true))
        danger = *node;
    if (!danger) return;
    run_from(*danger);
    // `run` counts up before it compares with 5, so from 3 the creature runs at 4 and 5 and stops
    // at 6. Each new sighting sets the count back to 3, which keeps it running while the danger is
    // near.
    runaway_timer_ = SEEN_HEAD_START;
}

// Makes the creature run for land when it stands among water, fire or lava that harms it. Returns whether it does.
bool Creature::escape() {
    // The pause set below keeps the creature on its course for a while, instead of picking a new
    // spot in each run.
    if (pause_timer > 0 || !is_node_dangerous(standing_in)) return false;
    const Pos here = node_at(position());
    const Map& map = objects_.map;
    const bool among = (water_damage > 0 && map.find_near(here, 1, mobs.water_)) ||
                       (fire_damage > 0 && map.find_near(here, 1, mobs.fire_)) ||
                       (lava_damage > 0 && map.find_near(here, 1, mobs.lava_));
    if (!among) return false;
    // The search reaches 5 nodes to each side and from the creature's own height to 2 above it. If
    // it finds no land, the creature runs on in the direction it faces.
    const std::vector<Pos> land = map.find_under_air({here - Pos{5, 0, 5}, here + Pos{5, 2, 5}}, mobs.land_);
    if (!land.empty()) yaw_to_pos(objects_.random.pick(land));
    pause_timer = ESCAPE_TIME;
    following = {};
    set_velocity(run_velocity);
    set_animation("walk");
    return true;
}

// ---- Following

bool Creature::wants_to_follow(const Player& player) const {
    // An `npc` with an owner and this order ignores food altogether. The others, and an `npc`
    // without an owner, go by what the player holds.
    if (kind == MobKind::npc && order == "follow" && state != "attack" && !owner.empty()) return player.name() == owner;
    return !horny && follow_holding(player);
}

void Creature::follow_flop() {
    if (!following && state != "attack" && state != "runaway")
        for (const Player* player : mobs.engine.players.connected())
            if (distance(player->position(), position()) < view_range && notices(*player)) {
                following = player->id();
                break;
            }
    const Player* player = objects_.player(following);
    // Tested anew in each call, so the creature gives up as soon as the player puts the food away
    // or gets out of range.
    if (player != nullptr && wants_to_follow(*player) && distance(player->position(), position()) <= view_range) {
        yaw_to_pos(player->position());
        // While this is set, `stand` returns at once, so the creature neither turns nor wanders
        // off beside the player.
        follow_stop = order == "stand" || distance(player->position(), position()) < reach;
        set_velocity(follow_stop ? 0 : walk_velocity);
        if (follow_stop)
            set_animation("stand");
        else if (walk_chance != 0)
            set_animation("walk");
        return;
    }
    following = {};
    follow_stop = false;

    // What follows is for creatures with `fly` that follow nobody at the moment.
    if (!fly) return;
    if (attempt_flight_correction()) {
        if (state == "flop") state = "stand";
        return;
    }
    // `do_states` has no case for this state, so apart from `escape` it leaves the creature alone
    // until a flight correction succeeds.
    state = "flop";
    // A callback that returns true takes the place of the fall below.
    if (def.on_flop && def.on_flop(*this)) return;
    velocity = {0, -5, 0};
    set_animation("stand");
}

// ---- Wandering

void Creature::do_states() {
    // Getting out of danger comes before whatever the state demands.
    if (escape()) return;
    if (state == "stand")
        stand();
    else if (state == "walk")
        walk();
    else if (state == "runaway")
        run();
}

void Creature::halt() {
    set_velocity(0);
    state = "stand";
    set_animation("stand", true);
}

void Creature::look_around() {
    const double turned = yaw() + objects_.random.between(-0.5, 0.5);
    set_yaw(turned, 8);
}

void Creature::stand() {
    if (follow_stop) return;
    Random& random = objects_.random;
    if (randomly_turn && random.one_in(4)) {
        const std::vector<Object*> near = objects_.within(position(), LOOKS_AT_PLAYERS_WITHIN);
        const auto player =
            std::find_if(near.begin(), near.end(), [&](const Object* o) { return o->is_player() && notices(*o); });
        if (player != near.end())
            yaw_to_pos((*player)->position());
        else
            look_around();
    }
    set_velocity(0);
    set_animation("stand");
    // With a `walk_chance` of 0 the creature never sets off from here, and with 100 just the
    // order, a fence or a cliff holds it back. The test is `!= false` here but `== true` in `walk`
    // and `run`, so a value that is neither would hold a standing creature without stopping a
    // moving one.
    if (order == "stand" || facing_fence || at_cliff != false || random.between(1, 100) > walk_chance) return;
    set_velocity(walk_velocity);
    state = "walk";
    set_animation("walk");
}

void Creature::walk() {
    Random& random = objects_.random;
    if (randomly_turn && random.between(1, 100) <= 30) {
        look_around();
        if (!following) attempt_flight_correction(true);
    }
    if (facing_fence || at_cliff == true || random.between(1, 100) <= stand_chance) {
        // A creature that has to keep flying isn't halted but goes on at the velocity it has.
        if (!fly || !keep_flying) halt();
        return;
    }
    set_velocity(walk_velocity);
    // Ground under water doesn't count, so a swimmer close to the bottom can still show "fly".
    const bool on_ground =
        objects_.content.traits(standing_on).walkable && objects_.content.node(standing_in).group("water") == 0;
    set_animation(def.animation.contains("fly") && !on_ground && flight_check() ? "fly" : "walk");
}

void Creature::run() {
    // The count is reset on stopping, so that the next flight gets its full time.
    if (++runaway_timer_ > FLEEING_TIME || at_cliff == true || order == "stand") {
        runaway_timer_ = 0;
        set_velocity(0);
        state = "stand";
        set_animation("stand");
    } else {
        set_velocity(run_velocity);
        set_animation("walk");
    }
}

}  // namespace hearthvale
