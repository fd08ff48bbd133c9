#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/describe.h"

// Who lives in villages, as it is stored with their plots. Plots, beds and workplaces count from 1.
namespace hearthvale {

// Somebody who has a bed in a house.
struct Inhabitant {
    enum class Gender { m, f };
    static constexpr int CHILD = 1, ADULT = 2, SENIOR = 3;  // generations
    static constexpr int ONE_OF_MANY = 99;

    int bnr = 0;  // the number of his bed in that house
    Pos pos;      // where his head lies, ...
    int p2 = 0;   // ... and how
    std::string first_name;
    std::string middle_name;  // its first letter
    Gender gender = Gender::m;
    int generation = ADULT;
    int age = 0;

    std::optional<std::string> title;      // what he is by profession; a guest is one too
    std::optional<int> uniq;               // so many in the village have the same, if it isn't he alone
    std::optional<int> works_at;           // a plot, perhaps his own, ...
    std::optional<int> workplace;          // ... and where he stands there
    std::optional<std::vector<int>> owns;  // plots that belong to his house
    Value mob_id;                          // who he is in the world, if a package has brought him there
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

// How texts name somebody; null is somebody unknown. His family is described by the work of `worker`: the first of the
// house, or himself when he has work of his own.
std::string get_family_function_str(const Inhabitant& person);
std::string mob_get_short_name(const Inhabitant* person);
std::string mob_get_full_name(const Inhabitant* person, const Inhabitant* worker);

// The work that a plot has for somebody.
struct Worker {
    std::string works_as;
    std::string title;            // the same, or more exactly; it serves his household as a kind of family name
    std::optional<int> lives_at;  // the plot of his home, perhaps this one
    std::optional<int> uniq;      // so many plots of the village have the same title, if there are others
    Value unknown;

    static void fields(auto& r, auto&& field) {
        field("works_as", r.works_as);
        field("title", r.title);
        field("lives_at", r.lives_at);
        field("uniq", r.uniq);
    }
};

}  // namespace hearthvale
