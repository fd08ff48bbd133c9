#pragma once

#include <array>

#include "mods/folkmind/folkmind.h"
#include "mods/townweave_folk/homes/home.h"

namespace hearthvale {

// The creation of villagers who live in houses.
class Spawner {
public:
    explicit Spawner(FolkMind& folkmind) : folkmind_(folkmind) {}

    // The types of buildings in which villagers live.
    static constexpr std::array BUILDING_TYPES{"house", "farm_full", "farm_tiny", "hut", "lumberjack"};

    struct Job {
        std::string name;  // of the occupation
        Value workplace;   // as in VillagerEntry
    };
    // Draws the occupation of the next villager in a house. The first one mostly gets work of his own. Nobody is drawn
    // in a village for an occupation that needs a title.
    Job determine_npc_occupation(const std::string& building_type, const std::vector<WorkplaceEntry>& workplaces,
                                 const std::vector<VillagerEntry>& npcs, bool in_village = false) const;

    // A villager who is about to move into a house.
    struct Settler {
        NpcInfo npc_info;
        Value workplace;            // as in VillagerEntry
        std::optional<int> bed_nr;  // the number of the bed that the village has planned for him
        std::optional<Pos> bed;     // the position of that bed's head
    };
    // Creates a villager one node above `pos`, and makes the house his home. Returns nullptr if that land isn't loaded.
    Creature* spawn_npc(const std::string& type, Pos pos, Home& home, const Settler& settler);

private:
    bool is_free(const WorkplaceEntry& workplace) const;
    void assign_places(Creature& creature, Pos home_plotmarker, Home& home, const Settler& settler);
    void give_hours_of_sleep(Creature& child) const;

    FolkMind& folkmind_;
};

}  // namespace hearthvale
