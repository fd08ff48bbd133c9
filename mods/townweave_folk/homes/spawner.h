#pragma once

#include <array>

#include "mods/folkmind/folkmind.h"
#include "mods/townweave_folk/homes/home.h"

namespace hearthvale {

// Brings villagers into houses.
class Spawner {
public:
    explicit Spawner(FolkMind& folkmind) : folkmind_(folkmind) {}

    // The buildings in which villagers live.
    static constexpr std::array BUILDING_TYPES{"house", "farm_full", "farm_tiny", "hut", "lumberjack"};

    struct Job {
        std::string name;  // of the occupation
        Value workplace;   // as in a VillagerEntry
    };
    // Draws the occupation of the next villager in a house. Mostly the first one has work of his own. In a village, an
    // occupation with a title is for those whom the village calls so; `title` is "" for its other people.
    Job determine_npc_occupation(const std::string& building_type, const std::vector<WorkplaceEntry>& workplaces,
                                 const std::vector<VillagerEntry>& npcs,
                                 const std::optional<std::string>& title = {}) const;

    // Somebody who comes to live in a house.
    struct Settler {
        NpcInfo npc_info;
        Value workplace;            // as in a VillagerEntry
        std::optional<int> bed_nr;  // the bed for which the village has written him down, ...
        std::optional<Pos> bed;     // ... and where his head lies there
    };
    // Puts a villager one node above a place, and makes the house his home. Null: that land isn't active.
    Creature* spawn_npc(const std::string& type, Pos pos, Home& home, const Settler& settler);

private:
    bool is_free(const WorkplaceEntry& workplace) const;
    void assign_places(Creature& creature, Pos home_plotmarker, Home& home, const Settler& settler);
    void give_hours_of_sleep(Creature& child) const;

    FolkMind& folkmind_;
};

}  // namespace hearthvale
