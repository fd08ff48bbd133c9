#pragma once

#include <vector>

#include "mods/townweave/places.h"
#include "mods/townweave/village.h"

namespace hearthvale {

// The use that villages make of each column in a square of land.
class VillageArea {
public:
    enum class Use : std::uint8_t {
        none,
        blend,  // slope between the village's height and the land around
        area,   // level land around the houses
        core,   // free land between the houses
        road,
        road_border,
        plot,
        plot_border,
        dirt_road,
    };
    struct Column {
        Use use = Use::none;
        std::uint8_t village = 0;  // index in the list of villages
        float blend = 0;           // 0: the village's height, 1: the height that the land had
        bool cliff = false;        // whether the column keeps its old height if that would change little

        bool level() const { return use > Use::blend; }
    };

    // Marks the columns that villages use. Where they overlap, plots and roads come before free land, and villages
    // before lone houses. Of two villages, the later one in the list comes first; of two lone houses, the earlier one.
    // Without `blend`, only lone houses have slopes around them.
    VillageArea(Box square, const std::vector<const Village*>& villages, const VillagePlaces& places,
                const Noise& roughness, bool blend);

    const Column& at(int x, int z) const { return columns_[index(x, z)]; }
    bool contains(int x, int z) const {
        return x >= square_.min.x && x <= square_.max.x && z >= square_.min.z && z <= square_.max.z;
    }
    // Returns a box around all columns that villages use, at any height; an empty box when there are none.
    Box used_land() const { return used_land_; }

    // Returns how many nodes from its middle a village may change the land.
    static int reach(const VillageSummary& village);

private:
    std::size_t index(int x, int z) const {
        return static_cast<std::size_t>(x - square_.min.x + square_.size().x * (z - square_.min.z));
    }
    template <class F>
    void for_each_column(Box part, F&& f);
    void mark_plots(const Village& village, std::uint8_t number);
    void mark_inside_village_area(const Village& village, std::uint8_t number, const std::vector<float>& outline,
                                  bool blend);
    void mark_single_house_area(const Village& house, std::uint8_t number, const std::vector<float>& roughness);

    Box square_;  // only x and z matter
    std::vector<Column> columns_;
    Box used_land_{{WORLD_LIMIT, -WORLD_LIMIT, WORLD_LIMIT}, {-WORLD_LIMIT, WORLD_LIMIT, -WORLD_LIMIT}};
};

}  // namespace hearthvale
