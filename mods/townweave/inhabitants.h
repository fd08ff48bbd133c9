#pragma once

#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/base/hook.h"
#include "engine/base/random.h"
#include "mods/townweave/buildings.h"
#include "mods/townweave/houses.h"
#include "mods/townweave/people_names.h"
#include "mods/townweave/road_network.h"
#include "mods/townweave/village_store.h"

namespace hearthvale {

// Who lives in the villages: families with their guests, lumberjacks, soldiers. They are drawn once and then stored
// with the plots.
class Inhabitants {
public:
    Inhabitants(Random& random, VillageStore& villages, const Buildings& buildings, const Houses& houses,
                RoadNetwork& roads);

    // Gives a stored village its people, with work and beds. One that has its own keeps them, unless
    // `force_repopulate`.
    void assign_mobs(const std::string& village_id, bool force_repopulate = false);

    using Names = std::set<std::string>;
    // The names from which somebody gets his, whose gender and generation are known. Those of people who live with him
    // or do the same work are left out of them.
    Hook<std::vector<std::string>(const Inhabitant&, const Names& name_exclude, std::optional<int> min_age,
                                  const Village&)>
        get_names_list_full{[](const Inhabitant& bed, const Names&, std::optional<int>, const Village&) {
            return bed.gender == Inhabitant::Gender::f ? names_female() : names_male();
        }};

    // Brings an inhabitant into the world; answers who he is there, or nothing.
    Hook<Value(const Inhabitant&, const std::string& village_id, int plot_nr, int bed_nr, const VillagePlot&)>
        spawn_one_mob{[](const Inhabitant&, const std::string&, int, int, const VillagePlot&) { return Value(); }};
    // The same for all whose beds lie in a box.
    void spawn_mobs_for_one_house(const Village& village, int plot_nr, const Box& part = EVERYWHERE) const;
    void part_of_village_spawned(const Village& village, const Box& part) const;

private:
    using Gender = Inhabitant::Gender;
    struct Household;
    void assign_mobs_to_beds(Village& village, int plot_nr);
    void draw_crew(Household& house, bool soldiers);
    void draw_family(Household& house, const BuildingEntry& building);
    // Names somebody and gives him an age. Without a gender it is drawn. His name joins those that are taken.
    void get_new_inhabitant(Inhabitant& bed, std::optional<Gender> gender, int generation, Names& taken,
                            const Village& village, std::optional<int> min_age = {});

    Random& random_;
    VillageStore& villages_;
    const Buildings& buildings_;
    const Houses& houses_;
    RoadNetwork& roads_;
};

}  // namespace hearthvale
