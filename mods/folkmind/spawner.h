#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "engine/content/item_def.h"
#include "mods/folkmind/locations.h"

namespace hearthvale {

class Creature;
class FolkMind;
struct NpcInfo;

// How many villagers live in a house.
struct NpcStats {
    struct OfGender {
        int total = 0, adult = 0, child = 0;
        static void fields(auto& r, auto&& field) {
            field("total", r.total);
            field("adult", r.adult);
            field("child", r.child);
        }
    };
    OfGender male, female;
    int adult_total = 0, child_total = 0;

    void add(Gender gender, Age age);

    static void fields(auto& r, auto&& field) {
        field("male", r.male);
        field("female", r.female);
        field("adult_total", r.adult_total);
        field("child_total", r.child_total);
    }
};

// What a house remembers of a villager who has come to live there, however he fares.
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
    std::optional<int> bed_nr;  // of whom the village has written down for that bed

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

// A house as villagers move in.
struct Home {
    std::string building_type;
    std::optional<Entrance> entrance;
    NodeData node_data;
    std::vector<VillagerEntry> npcs;
    NpcStats npc_stats;
};

// Brings villagers into houses, and lets players do so.
class Spawner {
public:
    explicit Spawner(FolkMind& folkmind);

    // The buildings in which villagers live.
    static constexpr std::array BUILDING_TYPES{"house", "farm_full", "farm_tiny", "hut", "lumberjack"};

    struct Job {
        std::string name;  // of the occupation
        Value workplace;   // as in a VillagerEntry
    };
    // What the next one in a house does. Mostly the first has work of his own.
    Job determine_npc_occupation(const std::string& building_type, const std::vector<WorkplaceEntry>& workplaces,
                                 const std::vector<VillagerEntry>& npcs) const;

    // Somebody stands one node above a place, and the house is his home. Null: that land isn't awake.
    Creature* spawn_npc(const std::string& type, Pos pos, Home& home, const NpcInfo& npc_info);

    // An item with which players bring villagers of a type to any house.
    void register_spawn_egg(const std::string& type);

private:
    void assign_places(Creature& creature, Pos home_plotmarker, Home& home, const NpcInfo& npc_info);
    void give_hours_of_sleep(Creature& child) const;

    void register_workplace_marker();
    void register_restore_area();
    NodeData scan(const Vec& from, const Vec& to);
    void show_egg_form(Actor player, const std::string& type, Pos pos);
    bool use_egg(const std::string& type, Pos pos, const Fields& fields);
    void show_marker_form(Pos pos, Actor player);
    void configure_marker(Pos pos, const Fields& fields);

    FolkMind& folkmind_;
};

}  // namespace hearthvale
