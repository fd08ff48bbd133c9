/*
 * Each player who talks has an end time in `talks_until`, while one flag marks the villager as in
 * dialogue. When the last entry goes, ended or expired, the flag falls, his old yaw returns and he
 * walks on.
 */
#include "mods/folkmind/mind/talks.h"

#include "mods/folkmind/ways/posture.h"

namespace hearthvale {

bool talks(const Villager& villager) { return villager.npc_state.is_in_dialogue; }

void begin_talk(Mind& self, const std::string& player, double seconds) {
    halt(self);
    double& until = self.villager.talks_until[player];
    // A new entry starts at 0, and a repeated call can lengthen a talk but not shorten it.
    until = std::max(until, self.clock.seconds() + seconds);
    self.villager.npc_state.is_in_dialogue = true;
}

void end_talk(Mind& self, const std::string& player) {
    self.villager.talks_until.erase(player);
    if (self.villager.talks_until.empty()) go_on_after_talks(self);
}

void end_expired_talks(Mind& self) {
    // Without this, an empty map would make him walk on at each call.
    if (!talks(self.villager)) return;
    std::erase_if(self.villager.talks_until,
                  [&](const auto& talk) { return talk.second <= self.clock.seconds() + MOMENT; });
    if (self.villager.talks_until.empty()) go_on_after_talks(self);
}

void turn_to_partner(Mind& self, const Vec& pos) {
    if (self.villager.npc_state.movement.rests()) return;
    // Kept from the first turn only, so that a second partner doesn't overwrite it.
    if (!self.villager.yaw_before_interaction) self.villager.yaw_before_interaction = self.body.yaw();
    self.body.set_yaw(dir_to_yaw(pos - self.body.position()));
}

void go_on_after_talks(Mind& self) {
    self.villager.npc_state.is_in_dialogue = false;
    const auto yaw = std::exchange(self.villager.yaw_before_interaction, {});
    if (yaw && !self.villager.npc_state.movement.rests()) self.body.set_yaw(*yaw);
    walk_on(self);
}

}  // namespace hearthvale
