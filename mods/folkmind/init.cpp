/*
 * Joins the parts of the villagers' mind into one object and ties it to the mob engine. The
 * constructor fills the shared set of skills, and villager_type makes a definition whose callbacks
 * lead back here. On each call, step looks for a reason to act, such as a push, a due timer or a
 * new hour, and only then builds the mind and runs it. When a villager becomes active again,
 * after_activate first moves his stored times past his absence and then lets him take up his day.
 */
#include "mods/folkmind/folkmind.h"

#include "engine/base/log.h"
#include "mods/folkmind/hands/clicks.h"
#include "mods/folkmind/hands/crafting.h"
#include "mods/folkmind/hands/exchange.h"
#include "mods/folkmind/hands/node_work.h"
#include "mods/folkmind/mind/leisure.h"
#include "mods/folkmind/mind/pace.h"
#include "mods/folkmind/mind/property_change.h"
#include "mods/folkmind/mind/talks.h"
#include "mods/folkmind/places/node_query.h"
#include "mods/folkmind/ways/following.h"
#include "mods/folkmind/ways/walking.h"
#include "mods/player_api/player_api.h"

namespace hearthvale {

// Members are initialized in the order of their declarations in the class, not of this list. Parts
// handed to others here, such as locations to resting and both to destinations, must be declared
// first if those constructors use them.
FolkMind::FolkMind(Engine& engine_, Mobs& mobs, Doors& doors, PlayerApi& player_api)
    : engine(engine_),
      occupations(info, skills, dialogue),
      newcomers(*this),
      ways(engine, doors),
      locations(engine, ways.walk_rules, player_api),
      resting(engine.map, player_api.seats, locations, ways.walk_rules),
      destinations(locations, resting),
      dialogue(engine),
      relationships(*this),
      talk(*this, mobs),
      trade(engine, dialogue, talk) {
    mobs.keep<Villager>();
    mobs.keep<Habits>();
    mobs.keep<Friends>();
    // Frees the resting place of a creature that is gone. The callback holds this object's
    // address, so the object must stay where it is for as long as mobs may call it.
    mobs.on_gone.add([this](Creature& creature) { resting.leave(creature); });

    // All of these add to the one shared set, which skills_of answers for creature types without a
    // set of their own.
    register_pace(skills);
    register_leisure(skills, engine);
    register_property_change(skills);
    register_posture(skills);
    register_walking(skills, ways, destinations);
    register_following(skills, ways, engine.players);
    register_openables(skills, ways.openables, engine.content);
    register_resting(skills, resting, destinations, ways.walk_rules);
    register_node_query(skills, locations, engine.map);
    register_inventory(skills);
    register_exchange(skills, engine);
    register_node_work(skills, engine);
    register_clicks(skills, engine);
    register_crafting(skills, engine);
    register_offers(skills, trade.offers);
    engine.log.info("[Mod] Folkmind loaded");
}

MobDef FolkMind::villager_type(std::vector<TextureSet> textures) {
    return {
        .traits = {.kind = MobKind::npc,
                   .order = "follow",
                   .collisionbox = {-0.20, 0, -0.20, 0.20, 1.8, 0.20},
                   .stepheight = STROLLING,
                   .hp_min = 10,
                   .hp_max = 20,
                   .lava_damage = 2,
                   .walk_velocity = 1,
                   .run_velocity = 3,
                   .jump = false,
                   .fear_height = 3,
                   .walk_chance = 20,
                   .view_range = 15,
                   .pathfinding = 2,
                   .attack_type = AttackType::dogfight,
                   .damage = 3,
                   .attack_monsters = true,
                   .group_attack = true,
                   .drops = {{"default:wood", 1, 1, 3}, {"default:apple", 2, 1, 2}, {"default:axe_stone", 5, 1, 1}}},
        .mesh = "character.b3d",
        .textures = std::move(textures),
        .child_texture = {"npc_child_male1.png"},
        .own_child_look = true,
        .makes_footstep_sound = true,
        .animation = {{"stand", {0, 79}}, {"walk", {168, 187}}, {"run", {168, 187}}, {"punch", {200, 219}}},
        .speed_normal = 30,
        .stays_awake = true,
        .do_custom =
            [this](Creature& self, double, const Contacts&) {
                // Calls for help reach villagers too, but the usual behaviour, which ends a fight, doesn't run.
                if (self.state == "attack") self.state = "stand";
                // The answer is false on every path of step, whether or not something was due.
                return step(self);
            },
        .after_activate = [this](Creature& self, const std::string&,
                                 double seconds_away) { after_activate(self, seconds_away); },
        .on_rightclick = [this](Creature& self, Actor clicker) { talk.rightclick_interaction(self, clicker); }};
}

const Skills& FolkMind::skills_of(const Creature& creature) const {
    const auto own = skills_of_types_.find(creature.type());
    return own == skills_of_types_.end() ? skills : *own->second;
}

// Relationships decay on every call, even when the villager has nothing else to do. A villager
// without finished data is set up first, and his record is then looked up again, since the earlier
// pointer may have been null.
bool FolkMind::step(Creature& self) {
    relationships.decay(self);
    const Villager* const known = villager(self);
    if (known == nullptr || !known->initialized) {
        self.tamed = false;
        self.owner.clear();
        newcomers.initialize(self);
    }
    const Villager& he = *villager(self);
    const Habits* habits = self.data<Habits>();
    if (habits == nullptr) habits = &self.change_data<Habits>();
    const bool pushed = is_pushed(self, he);
    const bool disturbed = pushed || has_resting_place_changed(self, he);
    // The cheap way out for most calls: no mind is built unless he was disturbed, something is due
    // or an hour has struck.
    if (!disturbed && Mind::nothing_due(he, engine.clock) && !habits->schedules.has_new_hour(engine.clock))
        return false;
    Npc mind = npc(self);
    // Recovery comes before the mind's step, so that the step already starts from the corrected
    // posture and movement.
    if (disturbed) recover(mind, pushed);
    mind.step();
    if (has_hours_to_keep(he, habits->schedules, engine.clock)) keep_hours(mind, self.change_data<Habits>().schedules);
    return false;
}

// Compares the actual speed with the pace he means to have, on x and z only, so falling doesn't
// count. A speed of 0 doesn't count either: with a pace of 1, being stopped by a wall is no push,
// but 0.4 is. The comparison is exact, so the stored pace must equal the velocity that was set.
bool FolkMind::is_pushed(const Creature& self, const Villager& known) {
    const auto differs = [](double now, double meant) { return now != 0 && now != meant; };
    return differs(self.velocity.x, known.pace.x) || differs(self.velocity.z, known.pace.z);
}

// Counts only while he sits or lies, because the nodes at his feet also change when he simply
// walks.
bool FolkMind::has_resting_place_changed(const Creature& self, const Villager& known) {
    return known.npc_state.movement.rests() &&
           (self.standing_in != known.stands_in || self.standing_on != known.stands_on);
}

// Handles a villager who was pushed, or around whom nodes have changed. If he sits or lies, he stands up when he was
// pushed or when his bed or seat is gone, and then repeats the latest entries of his schedule.
void FolkMind::recover(Npc& self, bool pushed) {
    // Remembers the present nodes before any return, or the same change would disturb him again at
    // the next step.
    self.villager.stands_in = self.creature.standing_in;
    self.villager.stands_on = self.creature.standing_on;
    if (!self.villager.npc_state.movement.rests()) {
        halt(self);
        if (!talks(self.villager)) walk_on(self);
        return;
    }
    // A changed node alone doesn't rouse him while his bed or seat is still there; a push does.
    if (!pushed && resting.is_on_place(self)) return;
    self.execute(Stand{});
    self.creature.change_data<Habits>().schedules.repeat_latest();
}

void FolkMind::after_activate(Creature& self, double seconds_away) {
    const Villager* const known = villager(self);
    if (known == nullptr || !known->initialized) return;
    // Older worlds have children whose box begins below the model's feet, so that they hover.
    if (const Vec hovers(0, -self.collisionbox.min.y, 0); hovers.y > 0) {
        // Raises the box and lowers the creature by the same amount, so the box stays where it was
        // in the world. With a bottom at -0.5, the box goes up by 0.5 and the position down by
        // 0.5. The bottom is then 0, and this doesn't happen again.
        self.collisionbox = self.collisionbox + hovers;
        self.update_look();
        self.set_position(self.position() - hovers);
    }
    // The timers of a villager stand still while he is away. His land may have been inactive for longer than that.
    if (known->timers_at > 0) {
        // Limits the shift so that the timers don't pass the present. At clock 1000 with timers at
        // 900, an absence of 300 counts as 100 and the timers move to 1000; an absence of 40 moves
        // them to 940. The shortened time also applies to the friendships and hours below.
        seconds_away = std::min(seconds_away, engine.clock.seconds() - known->timers_at);
        self.change_data<Villager>().timers_at += seconds_away;
    }
    // Moves the friendships' time forward in the same way, at most to the present. A time of 0 is
    // left as it is.
    if (const Friends* friends = self.data<Friends>(); friends != nullptr && friends->relationships_at > 0)
        self.change_data<Friends>().relationships_at =
            std::min(engine.clock.seconds(), friends->relationships_at + seconds_away);
    // Villagers of earlier versions who had to wait also had the order "stand", which is for other creatures.
    self.order = self.def.traits.order;
    // Built only now, so that whatever he does below starts from the moved timers.
    Npc he = npc(self);
    // After less time, the time of day alone tells which hours have struck meanwhile.
    if (self.data<Habits>() != nullptr && seconds_away > Clock::DAY_SECONDS / 2)
        strike_hours(he, self.change_data<Habits>().schedules, seconds_away);
    resting.wake_up(he);
    go_on_after_talks(he);
}

}  // namespace hearthvale
