#include "mods/townweave/jobs.h"

#include <algorithm>
#include <map>

namespace hearthvale {
namespace {

struct Job {
    std::string works_as;
    std::vector<std::string> titles = {};  // one is drawn as the worker's title; if empty, that is `works_as`
};

// The job that there is in a building, by the building's type.
const std::map<std::string, Job> jobs_in_buildings{
    {"mill", {"miller"}},
    {"bakery", {"baker"}},
    {"church", {"priest"}},
    {"tower", {"guard"}},
    {"school", {"schoolteacher"}},
    {"library", {"librarian"}},
    {"tavern", {"barkeeper"}},
    {"pub", {"barkeeper"}},
    {"inn", {"innkeeper"}},
    {"hotel", {"innkeeper"}},
    {"forge",
     {"smith", {"blacksmith", "blacksmith", "blacksmith", "coppersmith", "coppersmith", "tinsmith", "goldsmith"}}},
    {"shop",
     {"shopkeeper",
      {"shopkeeper", "shopkeeper", "shopkeeper", "seed seller", "flower seller", "ore seller", "fruit trader",
       "wood trader"}}},
    {"charachoal", {"charachoal burner"}},
    {"trader", {"trader"}},
    {"chateau", {"landlord"}},
    {"sawmill", {"sawmill owner"}},
    {"forrest", {"lumberjack"}},
    {"village_square", {"major"}},
    {"townhall", {"major"}},
    {"horsestable", {"horsekeeper"}},
};

// Jobs for houses whose people aren't needed in one of those buildings.
const std::vector<std::string> random_jobs{
    "stonemason",  "stoneminer", "carpenter", "toolmaker", "doormaker", "furnituremaker", "stairmaker", "cooper",
    "wheelwright", "saddler",    "roofer",    "iceman",    "potterer",  "bricklayer",     "dyemaker",   "glassmaker"};

using Numbers = std::vector<int>;  // plot numbers

// Returns the first list that isn't empty; when all are empty, the first one.
Numbers& first_of(std::initializer_list<Numbers*> lists) {
    const auto found = std::find_if(lists.begin(), lists.end(), [](const Numbers* list) { return !list->empty(); });
    return found == lists.end() ? **lists.begin() : **found;
}

void count_titles(std::vector<VillagePlot>& plots) {
    std::map<std::string, int> holders;
    for (const VillagePlot& plot : plots)
        if (plot.worker) ++holders[plot.worker->title];
    for (VillagePlot& plot : plots)
        if (plot.worker && holders[plot.worker->title] > 1) plot.worker->uniq = holders[plot.worker->title];
}

}  // namespace

void assign_jobs_to_houses(Village& village, const Buildings& buildings, Random& random) {
    Numbers full_farms, houses, huts, homes, workplaces, sheds, fields;
    for (int nr = 1; VillagePlot* plot = village.plot(nr); ++nr) {
        const BuildingRecord* building = buildings.find(plot->btype);
        if (building == nullptr || building->entry.typ.empty() || plot->worker) continue;
        const std::string& typ = building->entry.typ;
        const bool has_beds = !buildings.dwelling(plot->btype).bed_list.empty();
        if (const auto job = jobs_in_buildings.find(typ); job != jobs_in_buildings.end()) {
            const auto& [works_as, titles] = job->second;
            plot->worker = Worker{works_as, titles.empty() ? works_as : random.pick(titles)};
            if (has_beds)
                plot->worker->lives_at = nr;
            else
                workplaces.push_back(nr);
        } else if (has_beds) {
            (typ == "farm_full" ? full_farms : typ == "hut" ? huts : houses).push_back(nr);
            homes.push_back(nr);
        } else if (typ == "shed" || typ == "wagon") {
            sheds.push_back(nr);
        } else if (typ == "field" || typ == "pasture") {
            fields.push_back(nr);
        }
    }

    const auto give_away = [&](const Numbers& goods, const Numbers& owners) {
        if (owners.empty()) return;
        for (const int nr : goods) village.plot(nr)->belongs_to = random.pick(owners);
    };
    give_away(sheds, homes);
    give_away(fields, first_of({&full_farms, &houses, &huts}));

    for (const int nr : workplaces) {
        Numbers& free = first_of({&huts, &houses, &full_farms});
        if (free.empty()) break;
        const auto home = free.begin() + random.between(0, static_cast<int>(free.size()) - 1);
        village.plot(nr)->worker->lives_at = *home;
        free.erase(home);
    }
    for (const int nr : full_farms) village.plot(nr)->worker = Worker{"farmer", "farmer", nr};
    for (const Numbers* left : {&houses, &huts})
        for (const int nr : *left) {
            const std::string& job = random.pick(random_jobs);
            village.plot(nr)->worker = Worker{job, job, nr};
        }
    // A house has no work of its own when somebody who lives there works on another plot. Workers who were kept may
    // live in a house that was just given work of its own.
    for (int nr = 1; const VillagePlot* plot = village.plot(nr); ++nr) {
        const int home = plot->worker ? plot->worker->lives_at.value_or(nr) : nr;
        if (home != nr && village.plot(home) != nullptr) village.plot(home)->worker.reset();
    }
    count_titles(village.to_add_data.bpos);
}

}  // namespace hearthvale
