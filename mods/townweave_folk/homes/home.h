#pragma once

#include <optional>
#include <string>
#include <vector>

#include "mods/folkmind/people/newcomers.h"
#include "mods/folkmind/places/locations.h"

// The houses in which villagers live.
namespace hearthvale {

// What is remembered of a villager who has moved into a house, even after he has died or gone away.
struct VillagerEntry {
    static constexpr int ALIVE = 1;

    int status = ALIVE;
    std::string name;  // of his type of creature
    std::string id;
    Gender gender = Gender::male;
    Age age = Age::adult;
    std::string occupation;
    Value workplace;  // the position of his workplace; nothing or an empty record when his occupation gives him none
    int born_day = 0;
    std::optional<int> bed_nr;  // the number of the bed that the village has planned for him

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

// The entrance of a house. If it has no door, `door` is the same place as `inside`.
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

// Returns what is stored with the plot marker of a villager's home, or nullptr when he has none in memory.
inline const NodeMeta* find_home_marker(const Map& map, const Villager& self) {
    const auto homes = Locations::get_by_type(self, place_type::HOME_PLOTMARKER);
    return homes.empty() ? nullptr : map.find_meta(homes.front().pos);
}

}  // namespace hearthvale
