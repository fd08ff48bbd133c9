#pragma once

#include "mods/folkmind/backup/commands.h"
#include "mods/folkmind/backup/hours.h"

namespace hearthvale {

// What is kept with an earlier villager beside all that others have. His text calls the field `schedules`, and his
// gender `sex`.
struct EarlierVillager {
    Hours hours;
    static void fields(auto& r, auto&& field) { field("earlier_schedules", r.hours); }
};

void register_hours(Commands& commands);

// Villagers of an earlier kind: at their hours they follow the old commands. All else they have from today's.
class EarlierVillagers {
public:
    EarlierVillagers(FolkMind& folkmind, Mobs& mobs);

    static constexpr const char* NPC = "folkmind:npc";

    Commands commands;

    // Draws who he is. By those who live in his house, if that is given, and otherwise as a grown one whose texture
    // tells his sex. His hours stay as they are.
    void initialize(Creature& self, const NpcStats* npc_stats = nullptr, const std::string& occupation_name = {});

private:
    void register_npc(Mobs& mobs);
    bool step(Creature& self, double dtime);
    void after_activate(Creature& self, double seconds_away);
    void keep_hours(Creature& self, double dtime);

    FolkMind& folkmind_;
};

}  // namespace hearthvale
