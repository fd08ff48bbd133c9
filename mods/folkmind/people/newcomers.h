#pragma once

#include <optional>
#include <string>
#include <utility>

#include "mods/folkmind/people/info.h"
#include "mods/folkmind/villager.h"

namespace hearthvale {

class Creature;
class FolkMind;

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

// What is decided about a new villager before the rest is drawn.
struct NpcInfo {
    std::string occupation_name;
    std::optional<Gender> gender;
    std::optional<Age> age;
    std::string name;
    Info::Tags name_tags;  // used when `name` is empty, to draw a name that has these tags
};

// The creation of villagers: draws their names and looks, their tastes, their lines, and what they have with them.
class Newcomers {
public:
    explicit Newcomers(FolkMind& folkmind) : folkmind_(folkmind) {}

    // Makes a creature a villager. `npc_stats` counts those who already live in his house; null if nobody does.
    void initialize(Creature& self, const NpcStats* npc_stats = nullptr, const NpcInfo& npc_info = {}) const;
    std::pair<Gender, Age> draw_gender_and_age(const NpcStats* npc_stats) const;

private:
    std::string get_random_texture(const Villager& villager) const;
    std::string get_random_name(Gender gender, const Info::Tags& tags) const;

    FolkMind& folkmind_;
};

}  // namespace hearthvale
