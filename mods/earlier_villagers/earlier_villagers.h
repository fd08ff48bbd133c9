#pragma once

#include "mods/earlier_villagers/commands.h"
#include "mods/earlier_villagers/hours.h"

namespace hearthvale {

// What an earlier villager has in place of Habits. He is stored with the field `schedules`, and with his gender as
// `sex`.
struct EarlierVillager {
    Hours hours;
    static void fields(auto& r, auto&& field) { field("earlier_schedules", r.hours); }
};

void register_hours(Commands& commands);

// Villagers of an earlier kind, who follow the old commands at their hours. All else they have from those of today.
class EarlierVillagers {
public:
    EarlierVillagers(Engine& engine, Mobs& mobs, FolkMind& folkmind);

    static constexpr const char* NPC = "folkmind:npc";

    Commands commands;
    // Their programs and instructions are those of all villagers. Of callbacks and timers they only have that of trade.
    Skills skills;

    // Draws who a villager is: as his house needs him, if `npc_stats` tells of one, and otherwise as an adult whose
    // texture tells his sex. His hours stay as they are.
    void initialize(Creature& self, const NpcStats* npc_stats = nullptr, const std::string& occupation_name = {});

private:
    void register_npc(Mobs& mobs);
    bool step(Creature& self, double dtime);
    void after_activate(Creature& self, double seconds_away);
    void keep_hours(Creature& self, double dtime);

    FolkMind& folkmind_;
};

}  // namespace hearthvale
