#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/value.h"
#include "mods/buildplan/plot.h"
#include "mods/buildplan/replacements.h"
#include "mods/townweave/inhabitant.h"

// The records of a village that are stored with the world. Fields that other packages add to them are kept in
// `unknown`.
namespace hearthvale {

struct VillagePlot : Plot {
    int road_nr = 0;  // number of the road beside the plot, or of the road that the plot is; 0 for a lone house
    int side = 0;     // which side of the road: 1 towards higher x or z, 2 towards lower; 0 for a road
    int ysize = 0;    // height of the building; 0 until a package with villagers has set it
    // Only for roads, set by `RoadNetwork::get_road_list`.
    std::optional<bool> xdir;             // whether the road runs along x
    std::optional<int> parent_road_plot;  // plot number of the road that this one branches off; 0 for the main road

    std::vector<Inhabitant> beds;   // who sleeps in each bed of the building
    std::optional<Worker> worker;   // the work that there is on this plot
    std::optional<int> belongs_to;  // plot number of the house whose people own this field, shed or the like

    // The player who has bought the plot, and the players whom the owner lets build here.
    std::string owner;  // "" while no player owns the plot
    std::vector<std::string> can_edit;
    Value unknown;

    bool is_road() const { return btype == ROAD; }
    // Returns who sleeps in a bed, or nullptr when there is no such bed. Beds count from 1; the inhabitant of the first
    // one stands for the household.
    const Inhabitant* inhabitant(int nr) const {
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

// An unpaved way between the houses of a medieval village.
struct DirtRoad : GroundArea {
    int o = 0;  // even: the way runs along x; odd: along z
    Value unknown;

    static void fields(auto& r, auto&& field) {
        GroundArea::fields(r, field);
        field("o", r.o);
    }
};

// A plant that grows on one in `p` free nodes of a village.
struct VillagePlant {
    NodeId id = AIR;
    int p = 1;

    static void fields(auto& r, auto&& field) {
        field("id", r.id);
        field("p", r.p);
    }
};

// The part of a village that lists and maps show.
struct VillageSummary {
    int vx = 0, vz = 0;  // the middle of the village
    int vs = 0;          // size, roughly its radius; for a lone house, with the land that is fitted to it
    int vh = 0;          // height of the ground
    std::string village_type;
    bool is_single_house = false;
    std::string name;
    int nr = 0;                         // villages are numbered in the order in which they were found
    std::optional<int> optimal_height;  // the `vh` that was chosen when the village was found
    std::optional<bool> artificial_snow;
    int anz_buildings = 0;                // buildings in which somebody lives or works
    std::optional<int> mob_data_version;  // set once the village has inhabitants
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
    // What is built in the village. The number of a plot is its index in `bpos`, counted from 1.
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

    std::map<std::string, bool> ownerlist;  // the players who own a plot in this village
    Plan to_add_data;
    Value unknown;

    // Returns the plot with this number, or nullptr when there is none.
    VillagePlot* plot(int nr) {
        std::vector<VillagePlot>& plots = to_add_data.bpos;
        return nr >= 1 && nr <= static_cast<int>(plots.size()) ? &plots[static_cast<std::size_t>(nr) - 1] : nullptr;
    }
    const VillagePlot* plot(int nr) const { return const_cast<Village*>(this)->plot(nr); }
    // Returns the inhabitant who stands for the household on a plot, or nullptr when nobody lives there.
    const Inhabitant* first_inhabitant(std::optional<int> plot_nr) const {
        const VillagePlot* home = plot(plot_nr.value_or(0));
        return home == nullptr ? nullptr : home->inhabitant(1);
    }

    static void fields(auto& r, auto&& field) {
        VillageSummary::fields(r, field);
        field("ownerlist", r.ownerlist);
        field("to_add_data", r.to_add_data);
    }
};

}  // namespace hearthvale
