#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/describe.h"

// The people of villages, as they are stored with the plots. Plots, beds and workplaces count from 1.
namespace hearthvale {

// A person who has a bed in a village.
struct Inhabitant {
    enum class Gender { m, f };
    static constexpr int CHILD = 1, ADULT = 2, SENIOR = 3;  // generations
    static constexpr int ONE_OF_MANY = 99;  // `uniq` of servants, soldiers and the like, who aren't counted

    int bnr = 0;  // number of the bed in its house
    Pos pos;      // of the bed's head
    int p2 = 0;   // `param2` of the bed
    std::string first_name;
    std::string middle_name;  // a single letter
    Gender gender = Gender::m;
    int generation = ADULT;
    int age = 0;

    std::optional<std::string> title;      // the profession, or "guest"
    std::optional<int> uniq;               // how many in the village have this title, if there are others
    std::optional<int> works_at;           // number of the plot with the workplace; it may be the plot of the bed
    std::optional<int> workplace;          // number of the workplace on that plot
    std::optional<std::vector<int>> owns;  // numbers of the plots that belong to the household
    Value mob_id;                          // identifies the villager in the world, when a package has created one
    Value unknown;

    static void fields(auto& r, auto&& field) {
        field("bnr", r.bnr);
        field("x", r.pos.x);
        field("y", r.pos.y);
        field("z", r.pos.z);
        field("p2", r.p2);
        field("first_name", r.first_name);
        field("middle_name", r.middle_name);
        field("gender", r.gender);
        field("generation", r.generation);
        field("age", r.age);
        field("title", r.title);
        field("uniq", r.uniq);
        field("works_at", r.works_at);
        field("workplace", r.workplace);
        field("owns", r.owns);
        field("mob_id", r.mob_id);
    }
};

inline std::string_view enum_name(Inhabitant::Gender gender) { return pick_name(gender, {"m", "f"}); }

// Returns a person's role in the family, such as "daughter".
std::string get_family_function_str(const Inhabitant& person);
// Returns the first name and the initial of the middle name. nullptr stands for an unknown person.
std::string mob_get_short_name(const Inhabitant* person);
// Returns the short name, the age, and the person's work or role in the family, such as
// "Ida, age 9, baker John's daughter". The family is described by the work of `worker`: the first inhabitant of the
// house, or the person himself when he has work of his own.
std::string mob_get_full_name(const Inhabitant* person, const Inhabitant* worker);

// The work that there is on a plot.
struct Worker {
    std::string works_as;
    std::string title;            // more precise than `works_as` for some jobs
    std::optional<int> lives_at;  // number of the plot where the worker lives; it may be this one
    std::optional<int> uniq;      // how many plots in the village have work with this title, if there are others
    Value unknown;

    static void fields(auto& r, auto&& field) {
        field("works_as", r.works_as);
        field("title", r.title);
        field("lives_at", r.lives_at);
        field("uniq", r.uniq);
    }
};

}  // namespace hearthvale
