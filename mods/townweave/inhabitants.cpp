/*
 * Fills the beds of a village with invented people and later offers them for creation in the
 * world. `assign_mobs` empties the beds, has the work distributed, and then goes through the
 * plots, where a building with beds gets either a crew of men or a family. A `Household` carries
 * the beds, the work and the plots of one house through these steps. The work must be settled
 * first, since a house finds its job by searching the plots for a worker who lives there.
 */
#include "mods/townweave/inhabitants.h"

#include <algorithm>

#include "mods/townweave/jobs.h"

namespace hearthvale {

Inhabitants::Inhabitants(Random& random, VillageStore& villages, const Buildings& buildings, const Houses& houses,
                         RoadNetwork& roads)
    : random_(random), villages_(villages), buildings_(buildings), houses_(houses), roads_(roads) {}

void Inhabitants::assign_mobs(const std::string& village_id, bool force_repopulate) {
    const Village* known = villages_.find(village_id);
    // Returns before `change` when there is nothing to do, as that would cause the village to be
    // saved.
    if (known == nullptr || (known->mob_data_version && !force_repopulate)) return;
    Village& village = *villages_.change(village_id);
    for (VillagePlot& plot : village.to_add_data.bpos) {
        plot.beds.clear();
        // Without force, stored workers stay, and `assign_jobs_to_houses` passes over their plots
        // when it hands out work.
        if (!force_repopulate) continue;
        plot.worker.reset();
        plot.xdir.reset();
        plot.parent_road_plot.reset();
    }
    roads_.get_road_list(village_id, true);
    assign_jobs_to_houses(village, buildings_, random_);
    village.population = 0;
    for (int nr = 1; VillagePlot* plot = village.plot(nr); ++nr) {
        assign_mobs_to_beds(village, nr);
        village.population += static_cast<int>(plot->beds.size());
    }
    village.mob_data_version = 1;
}

// ---- The people of a house

void Inhabitants::get_new_inhabitant(Inhabitant& bed, std::optional<Gender> gender, int generation, Names& taken,
                                     const Village& village, std::optional<int> min_age) {
    // The gender must be set before the names are fetched, because the hook reads it from `bed`.
    bed.gender = gender ? *gender : random_.one_in(2) ? Gender::m : Gender::f;
    bed.generation = generation;
    const std::vector<std::string> names = get_names_list_full(bed, taken, min_age, village);
    std::vector<std::string> free;
    for (const std::string& name : names)
        if (!taken.contains(name)) free.push_back(name);
    // When all names are taken, one is used again. If the hook returns none at all, a new bed
    // keeps its empty name.
    const std::vector<std::string>& candidates = free.empty() ? names : free;
    if (!candidates.empty()) bed.first_name = random_.pick(candidates);
    taken.insert(bed.first_name);
    bed.middle_name = static_cast<char>('A' + random_.between(0, 25));
    constexpr int OLDEST[] = {0, 18, 48, 98};  // greatest age, by generation
    // `min_age` replaces the range of the generation. Without it a child is 1 to 18, an adult 19
    // to 48 and a senior 49 to 98; with a `min_age` of 48 the age is 49 to 60.
    bed.age =
        min_age ? *min_age + random_.between(1, 12) : random_.between(OLDEST[generation - 1] + 1, OLDEST[generation]);
}

// The people who live on a plot, and the work and the other plots that the village has for them.
struct Inhabitants::Household {
    const Village& village;
    int plot_nr;
    std::vector<Inhabitant>& beds;
    const Worker* job = nullptr;
    int works_at = 0;
    std::vector<int> owns = {};
    Names colleagues = {};  // first names of people who do the same work
    int next_workplace = 1;

    // Gives a person the work that is meant for this house, and the plots that belong to it.
    void take_job(Inhabitant& bed) {
        if (!owns.empty()) bed.owns = owns;
        if (job == nullptr) return;
        bed.title = job->title;
        bed.uniq = job->uniq;
        bed.works_at = works_at;
        bed.workplace = 1;
        // Workplace 1 is now taken, so `work_here` goes on with 2. When the job is on another
        // plot, the numbers in this house still start at 1.
        if (works_at == plot_nr) next_workplace = 2;
    }
    // Gives a person work in this house, of a kind that others in the village do too.
    void work_here(Inhabitant& bed, const std::string& title) {
        bed.title = title;
        bed.uniq = Inhabitant::ONE_OF_MANY;
        bed.works_at = plot_nr;
        bed.workplace = next_workplace++;
    }
};

void Inhabitants::assign_mobs_to_beds(Village& village, int plot_nr) {
    VillagePlot& plot = *village.plot(plot_nr);
    for (const BuildingRecord::Bed& bed : buildings_.dwelling(plot.btype).bed_list) {
        const BuildingRecord::Bed here = houses_.transform_coordinates(plot, bed);
        plot.beds.push_back({.bnr = static_cast<int>(plot.beds.size()) + 1, .pos = here.pos, .p2 = here.param2});
    }
    if (plot.beds.empty()) return;

    Household house{village, plot_nr, plot.beds};
    for (int nr = 1; const VillagePlot* other = village.plot(nr); ++nr) {
        if (other->belongs_to == plot_nr) house.owns.push_back(nr);
        // An empty `lives_at` differs from every number, so work without a home is passed over. If
        // several workers live here, the last one counts.
        if (!other->worker || other->worker->lives_at != plot_nr) continue;
        house.job = &*other->worker;
        house.works_at = nr;
    }
    // `uniq` is set for titles that are held more than once. Houses with higher numbers have no
    // beds yet, so names are compared just with those drawn earlier.
    if (house.job != nullptr && house.job->uniq)
        for (const VillagePlot& other : village.to_add_data.bpos)
            if (other.worker && other.worker->title == house.job->title)
                if (const Inhabitant* colleague = village.first_inhabitant(other.worker->lives_at))
                    house.colleagues.insert(colleague->first_name);

    const BuildingEntry& building = buildings_.find(plot.btype)->entry;
    if (building.typ == "castle" || building.typ == "lumberjack")
        draw_crew(house, building.typ == "castle");
    else
        draw_family(house, building);
}

void Inhabitants::draw_crew(Household& house, bool soldiers) {
    for (Inhabitant& man : house.beds) {
        get_new_inhabitant(man, Gender::m, Inhabitant::ADULT, house.colleagues, house.village);
        if (soldiers) {
            house.work_here(man, "soldier");
            continue;
        }
        if (man.bnr == 1) house.take_job(man);
        if (!man.title) house.work_here(man, "lumberjack");
        // The crew shares the plots of the first man, whose `owns` is already set because his bed
        // comes first in the loop.
        man.owns = house.beds.front().owns;
    }
}

void Inhabitants::draw_family(Household& house, const BuildingEntry& building) {
    std::vector<Inhabitant>& beds = house.beds;
    // References to elements of `beds` are used until the end, so no bed may be added or removed
    // in this method.
    Inhabitant& father = beds.front();
    get_new_inhabitant(father, Gender::m, Inhabitant::ADULT, house.colleagues, house.village);
    house.take_job(father);
    if (beds.size() == 1) return;

    Names family;  // first names, without the father's: a son may have the same
    const auto draw = [&](Inhabitant& bed, std::optional<Gender> gender, int generation,
                          std::optional<int> min_age = {}) {
        get_new_inhabitant(bed, gender, generation, family, house.village, min_age);
    };
    Inhabitant& mother = beds[1];
    draw(mother, Gender::f, Inhabitant::ADULT);

    // Both numbers lie from 3 to 7. One beyond the relatives' beds means that there is no such
    // grandparent, and if both are equal, the grandmother gets the bed. With four beds and the
    // numbers 3 and 6, bed 3 is the grandmother's and bed 4 a child's.
    const int grandmother = 2 + random_.between(1, 5), grandfather = 2 + random_.between(1, 5);
    // A negative `guests` tells how many beds the family has: with -4 and seven beds, 5 to 7 go to
    // guests, or to servants in a chateau. Otherwise the family has them all.
    const int relatives = building.guests < 0 ? -building.guests : static_cast<int>(beds.size());
    int oldest_child = 0;
    for (std::size_t i = 2; i < beds.size(); ++i) {
        Inhabitant& bed = beds[i];
        if (bed.bnr > relatives && building.typ == "chateau") {
            draw(bed, {}, Inhabitant::ADULT);
            house.work_here(bed, bed.gender == Gender::m ? "servant" : "housemaid");
        } else if (bed.bnr > relatives) {
            draw(bed, {}, random_.between(Inhabitant::CHILD, Inhabitant::SENIOR));
            bed.title = "guest";
        } else if (bed.bnr == grandmother) {
            draw(bed, Gender::f, Inhabitant::SENIOR, father.age + 18);
        } else if (bed.bnr == grandfather) {
            draw(bed, Gender::m, Inhabitant::SENIOR, father.age + 18);
        } else {
            draw(bed, {}, Inhabitant::CHILD);
            oldest_child = std::max(oldest_child, bed.age);
        }
    }
    // Parents are at least 18 years older than their children.
    for (Inhabitant* parent : {&father, &mother})
        if (oldest_child > 0 && parent->age < oldest_child + 18)
            parent->age = oldest_child + 18 + random_.between(1, 10);
    // The father may have been made older after his parents were drawn, so their ages are checked
    // again. If he went from 20 to 46, a grandmother of 43 becomes 64. Senior guests have a title
    // and keep their age.
    for (Inhabitant& bed : beds)
        if (bed.generation == Inhabitant::SENIOR && !bed.title) bed.age = std::max(bed.age, father.age + 18);
}

// ---- Villagers in the world

void Inhabitants::spawn_mobs_for_one_house(const Village& village, int plot_nr, const Box& part) const {
    const VillagePlot& plot = *village.plot(plot_nr);
    for (std::size_t i = 0; i < plot.beds.size(); ++i) {
        const Inhabitant& bed = plot.beds[i];
        // The head decides, so a bed that reaches across the edge of `part` belongs to the side
        // where its head lies.
        if (!part.contains(bed.pos)) continue;
        Value mob_id = spawn_one_mob(bed, village.id(), plot_nr, bed.bnr, plot);
        // `change` causes the village to be saved, so it is only called when there is something new.
        if (mob_id != bed.mob_id) villages_.change(village.id())->plot(plot_nr)->beds[i].mob_id = std::move(mob_id);
    }
}

void Inhabitants::part_of_village_spawned(const Village& village, const Box& part) const {
    for (int nr = 1; village.plot(nr) != nullptr; ++nr) spawn_mobs_for_one_house(village, nr, part);
}

}  // namespace hearthvale
