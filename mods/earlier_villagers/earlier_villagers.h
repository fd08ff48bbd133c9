#pragma once

#include "mods/earlier_villagers/commands.h"
#include "mods/earlier_villagers/hours.h"

namespace hearthvale {

// The schedule of an earlier villager, which replaces the Habits of today's villagers. It is stored in the field
// `schedules`, and the villager's gender in the field `sex`.
struct EarlierVillager {
    HourlySchedule hours;
    static void fields(auto& r, auto&& field) { field("earlier_schedules", r.hours); }
};

void register_hours(Commands& commands);

// Villagers who carry out the old commands at the hours of their schedule. In most other respects they are like today's
// villagers.
class EarlierVillagers {
public:
    EarlierVillagers(Engine& engine, Mobs& mobs, FolkMind& folkmind);

    static constexpr const char* NPC = "folkmind:npc";

    Commands commands;
    // All programs and instructions of today's villagers. Of their callbacks and timers, it only has the timer that
    // renews the offers of casual traders.
    Skills skills;

    // Draws who a villager is. If `npc_stats` describes the other people in his house, he is drawn to suit them.
    // Otherwise he is an adult whose gender follows from his texture. His schedule doesn't change.
    void initialize(Creature& self, const NpcStats* npc_stats = nullptr, const std::string& occupation_name = {});

private:
    void register_npc(Mobs& mobs);
    bool step(Creature& self, double dtime);
    void after_activate(Creature& self, double seconds_away);
    void keep_hours(Creature& self, double dtime);

    FolkMind& folkmind_;
};

}  // namespace hearthvale
