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

// Decides who lives in the villages: families with their guests, lumberjacks and soldiers. The people of a village are
// drawn once, and then stored with its plots.
class Inhabitants {
public:
    Inhabitants(Random& random, VillageStore& villages, const Buildings& buildings, const Houses& houses,
                RoadNetwork& roads);

    // Gives a stored village its people, with their beds and their work. A village that has people already keeps them,
    // unless `force_repopulate` is set.
    void assign_mobs(const std::string& village_id, bool force_repopulate = false);

    using Names = std::set<std::string>;
    // Returns the names from which the first name of a new inhabitant is drawn. His gender and generation are already
    // set. `name_exclude` has the names of people who live with him or do the same work; the caller avoids them as long
    // as there are others.
    Hook<std::vector<std::string>(const Inhabitant&, const Names& name_exclude, std::optional<int> min_age,
                                  const Village&)>
        get_names_list_full{[](const Inhabitant& bed, const Names&, std::optional<int>, const Village&) {
            return bed.gender == Inhabitant::Gender::f ? names_female() : names_male();
        }};

    // For packages that create a villager in the world for each inhabitant. Also called when there is one already.
    // Returns the inhabitant's `mob_id`, which may be empty.
    Hook<Value(const Inhabitant&, const std::string& village_id, int plot_nr, int bed_nr, const VillagePlot&)>
        spawn_one_mob{[](const Inhabitant&, const std::string&, int, int, const VillagePlot&) { return Value(); }};
    // These call `spawn_one_mob` for the inhabitants of a plot, or of a whole village, whose beds lie in `part`.
    void spawn_mobs_for_one_house(const Village& village, int plot_nr, const Box& part = EVERYWHERE) const;
    void part_of_village_spawned(const Village& village, const Box& part) const;

private:
    using Gender = Inhabitant::Gender;
    struct Household;
    void assign_mobs_to_beds(Village& village, int plot_nr);
    void draw_crew(Household& house, bool soldiers);
    void draw_family(Household& house, const BuildingEntry& building);
    // Draws the name and the age of an inhabitant, and also the gender when none is given. Adds the name to `taken`.
    void get_new_inhabitant(Inhabitant& bed, std::optional<Gender> gender, int generation, Names& taken,
                            const Village& village, std::optional<int> min_age = {});

    Random& random_;
    VillageStore& villages_;
    const Buildings& buildings_;
    const Houses& houses_;
    RoadNetwork& roads_;
};

}  // namespace hearthvale
