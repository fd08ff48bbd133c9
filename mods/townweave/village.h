#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/value.h"
#include "mods/buildplan/plot.h"
#include "mods/buildplan/replacements.h"
#include "mods/townweave/inhabitant.h"

// What is stored of a village. Other packages keep there what they know of it, under names of their own.
namespace hearthvale {

struct VillagePlot : Plot {
    int road_nr = 0;  // the road on which it stands, or which it is; 0 for a lone house
    int side = 0;     // 1 beside higher x or z of its road, 2 on the other; 0 for a road
    int ysize = 0;    // how high its building is, once villagers have looked at it
    // Of roads, once somebody has asked for them.
    std::optional<bool> xdir;             // whether it runs along x
    std::optional<int> parent_road_plot;  // plot number of the road that it leaves; 0 for the main road

    std::vector<Inhabitant> beds;   // one for each bed of the building
    std::optional<Worker> worker;   // who is needed here
    std::optional<int> belongs_to;  // the plot of the house whose people own this field, shed or the like

    // The player who has bought it, and whom he lets build here.
    std::string owner;  // "": it is for sale
    std::vector<std::string> can_edit;
    Value unknown;

    bool is_road() const { return btype == ROAD; }
    // Who sleeps in a bed, by its number; null when there is none. The first stands for the whole house.
    const Inhabitant* bed(int nr) const {
        return nr >= 1 && nr <= static_cast<int>(beds.size()) ? &beds[static_cast<std::size_t>(nr) - 1] : nullptr;
    }

    static void fields(auto& r, auto&& field) {
        Plot::fields(r, field);
        field("road_nr", r.road_nr);
        field("side", r.side);
        field("ysize", r.ysize);
        field("xdir", r.xdir);
        field("parent_road_plot", r.parent_road_plot);
        field("beds", r.beds);
        field("worker", r.worker);
        field("belongs_to", r.belongs_to);
        field("owner", r.owner);
        field("can_edit", r.can_edit);
    }
};

// A way between the houses of a medieval village.
struct DirtRoad : GroundArea {
    int o = 0;  // even: it runs along x
    Value unknown;

    static void fields(auto& r, auto&& field) {
        GroundArea::fields(r, field);
        field("o", r.o);
    }
};

// Grows on one in `p` free places.
struct VillagePlant {
    NodeId id = AIR;
    int p = 1;

    static void fields(auto& r, auto&& field) {
        field("id", r.id);
        field("p", r.p);
    }
};

// What lists and maps tell of a village.
struct VillageSummary {
    int vx = 0, vz = 0;  // the middle
    int vs = 0;          // how far it reaches; of a lone house, with the land that was made to fit
    int vh = 0;          // the height of its ground
    std::string village_type;
    bool is_single_house = false;
    std::string name;
    int nr = 0;                         // in the order in which they were found
    std::optional<int> optimal_height;  // once the land around has been seen
    std::optional<bool> artificial_snow;
    int anz_buildings = 0;                // in which somebody lives or works
    std::optional<int> mob_data_version;  // once its people are known
    int population = 0;

    std::string id() const { return std::to_string(vx) + ":" + std::to_string(vz); }
    const std::string& shown_name() const {
        static const std::string unknown = "unknown";
        return name.empty() ? unknown : name;
    }

    static void fields(auto& r, auto&& field) {
        field("vx", r.vx);
        field("vz", r.vz);
        field("vs", r.vs);
        field("vh", r.vh);
        field("village_type", r.village_type);
        field("is_single_house", r.is_single_house);
        field("name", r.name);
        field("nr", r.nr);
        field("optimal_height", r.optimal_height);
        field("artificial_snow", r.artificial_snow);
        field("anz_buildings", r.anz_buildings);
        field("mob_data_version", r.mob_data_version);
        field("population", r.population);
    }
};

struct Village : VillageSummary {
    // What is built there. A plot's number is its place in the list, from 1 on.
    struct Plan {
        std::vector<VillagePlot> bpos;
        ReplacementList replacements;
        std::vector<DirtRoad> dirt_roads;
        std::vector<VillagePlant> plantlist;

        static void fields(auto& r, auto&& field) {
            field("bpos", r.bpos);
            field("replacements", r.replacements);
            field("dirt_roads", r.dirt_roads);
            field("plantlist", r.plantlist);
        }
    };

    std::map<std::string, bool> ownerlist;  // players who own a plot here
    Plan to_add_data;
    Value unknown;

    // By its number; null when there is none.
    VillagePlot* plot(int nr) {
        std::vector<VillagePlot>& plots = to_add_data.bpos;
        return nr >= 1 && nr <= static_cast<int>(plots.size()) ? &plots[static_cast<std::size_t>(nr) - 1] : nullptr;
    }
    const VillagePlot* plot(int nr) const { return const_cast<Village*>(this)->plot(nr); }
    // Who stands for the house on a plot: the first who lives there. Null where nobody does.
    const Inhabitant* first_at(std::optional<int> plot_nr) const {
        const VillagePlot* home = plot(plot_nr.value_or(0));
        return home == nullptr ? nullptr : home->bed(1);
    }

    static void fields(auto& r, auto&& field) {
        VillageSummary::fields(r, field);
        field("ownerlist", r.ownerlist);
        field("to_add_data", r.to_add_data);
    }
};

}  // namespace hearthvale
