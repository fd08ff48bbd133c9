#pragma once

#include <vector>

#include "mods/townweave/places.h"
#include "mods/townweave/village.h"

namespace hearthvale {

// What each column of a square of land belongs to, as far as villages reach.
class VillageArea {
public:
    enum class Use : std::uint8_t {
        none,
        blend,  // between a village's height and that of the land around
        area,   // level land around the houses
        core,   // free places between them
        road,
        road_border,
        plot,
        plot_border,
        dirt_road,
    };
    struct Column {
        Use use = Use::none;
        std::uint8_t village = 0;  // place in the list
        float blend = 0;           // 0: the village's height, 1: that of the land
        bool cliff = false;        // the land keeps its shape, where it isn't too high

        bool level() const { return use > Use::blend; }
    };

    // Marks what the villages take. Plots come before free land, villages before lone houses, and later villages
    // before earlier ones.
    VillageArea(Box square, const std::vector<const Village*>& villages, const VillagePlaces& places,
                const Noise& roughness, bool blend);

    const Column& at(int x, int z) const { return columns_[index(x, z)]; }
    bool contains(int x, int z) const {
        return x >= square_.min.x && x <= square_.max.x && z >= square_.min.z && z <= square_.max.z;
    }
    // The columns that belong to villages lie in it, at any height; empty when there are none.
    Box taken() const { return taken_; }

    // So far from its middle a village may change the land.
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

    Box square_;  // its height doesn't count
    std::vector<Column> columns_;
    Box taken_{{WORLD_LIMIT, -WORLD_LIMIT, WORLD_LIMIT}, {-WORLD_LIMIT, WORLD_LIMIT, -WORLD_LIMIT}};
};

}  // namespace hearthvale
