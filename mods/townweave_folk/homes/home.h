#pragma once

#include <optional>
#include <string>
#include <vector>

#include "mods/folkmind/people/newcomers.h"
#include "mods/folkmind/places/locations.h"

// Houses as villagers live in them.
namespace hearthvale {

// What is remembered of a villager who has come to live in a house, however he fares.
struct VillagerEntry {
    static constexpr int ALIVE = 1;

    int status = ALIVE;
    std::string name;  // of his type
    std::string id;
    Gender gender = Gender::male;
    Age age = Age::adult;
    std::string occupation;
    Value workplace;  // its position; an empty record for the basic occupation
    int born_day = 0;
    std::optional<int> bed_nr;  // the bed for which the village has written him down

    static void fields(auto& r, auto&& field) {
        field("status", r.status);
        field("name", r.name);
        field("id", r.id);
        field("gender", r.gender);
        field("age", r.age);
        field("occupation", r.occupation);
        field("workplace", r.workplace);
        field("born_day", r.born_day);
        field("bed_nr", r.bed_nr);
    }
};

// The way into a house. Where it has no door, the opening stands for one.
struct Entrance {
    Pos door, inside, outside;
    static void fields(auto& r, auto&& field) {
        field("door", r.door);
        field("inside", r.inside);
        field("outside", r.outside);
    }
};

struct Home {
    std::string building_type;
    std::optional<Entrance> entrance;
    NodeData node_data;
    std::vector<VillagerEntry> npcs;

    NpcStats npc_stats() const {
        NpcStats stats;
        for (const VillagerEntry& npc : npcs) stats.add(npc.gender, npc.age);
        return stats;
    }
};

}  // namespace hearthvale
