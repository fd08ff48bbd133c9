/*
 * Turns the biome records into tables, so that finding the biome of a place needs no search
 * through the records. The constructor resolves node names into `biomes_`, collects in `ends_` the
 * heights at which a record begins or ends, and then gives each climate a stack of layers. `layer`
 * counts along the same `ends_`, so that list has to be complete and sorted before `add_layers`
 * runs. Callers get a number from `climate` and pass it to `at`, `mixed` or `stones`.
 */
#include "engine/terrain/biomes.h"

#include <algorithm>

#include "engine/terrain/node_names.h"

namespace hearthvale {
namespace {

double squared_distance(double heat, double humidity, double other_heat, double other_humidity) {
    const double x = heat - other_heat, y = humidity - other_humidity;
    return x * x + y * y;
}

// Returns a biome with the defaults for everything that a record may leave open.
Biome plain_biome(Registry& content) {
    Biome plain;
    plain.stone = content.id("mapgen_stone");
    plain.water = content.id("mapgen_water_source");
    plain.river_water = content.id("mapgen_river_water_source");
    plain.dungeon = content.id("mapgen_cobble");
    plain.dungeon_alt = content.id("mapgen_mossycobble");
    plain.dungeon_stair = content.id("mapgen_stair_cobble");
    return plain;
}

Biome biome_of(const BiomeDef& def, const Biome& plain, NodeNames& names) {
    Biome biome = plain;
    const auto take = [&](NodeId& id, const std::string& name) {
        if (!name.empty()) id = names.id(name);
    };
    biome.name = def.name;
    take(biome.dust, def.node_dust);
    take(biome.top, def.node_top);
    take(biome.filler, def.node_filler);
    take(biome.stone, def.node_stone);
    take(biome.water_top, def.node_water_top);
    take(biome.water, def.node_water);
    take(biome.river_water, def.node_river_water);
    take(biome.riverbed, def.node_riverbed);
    // A record's dungeon node also stands in for a missing second node or stair, so that default
    // cobble doesn't get mixed in. Without a dungeon node, the other two names are ignored and all
    // three defaults stay.
    if (!def.node_dungeon.empty()) {
        biome.dungeon = names.id(def.node_dungeon);
        biome.dungeon_alt = def.node_dungeon_alt.empty() ? biome.dungeon : names.id(def.node_dungeon_alt);
        biome.dungeon_stair = def.node_dungeon_stair.empty() ? biome.dungeon : names.id(def.node_dungeon_stair);
    }
    biome.cave_liquids = names.ids(def.node_cave_liquid);
    biome.depth_top = def.depth_top;
    biome.depth_filler = def.depth_filler;
    biome.depth_water_top = def.depth_water_top;
    biome.depth_riverbed = def.depth_riverbed;
    biome.y_min = def.y_min;
    biome.y_max = def.y_max;
    biome.vertical_blend = def.vertical_blend;
    return biome;
}

}  // namespace

Biomes::Biomes(const std::vector<BiomeDef>& defs, Registry& content, Log& log) {
    biomes_.push_back(plain_biome(content));
    std::vector<const BiomeDef*> used;
    for (const BiomeDef& def : defs) {
        NodeNames names(content);
        Biome biome = biome_of(def, biomes_.front(), names);
        if (!names.known("biome " + def.name, log)) continue;
        // Only accepted records get here, so `used[i]` belongs to `biomes_[i + 1]`. `add_layers`
        // relies on that shift.
        used.push_back(&def);
        biome.number = biomes_.size();
        biomes_.push_back(std::move(biome));
        ends_.push_back(def.y_min);
        ends_.push_back(def.y_max + 1);
    }
    std::sort(ends_.begin(), ends_.end());
    ends_.erase(std::unique(ends_.begin(), ends_.end()), ends_.end());

    for (const BiomeDef* def : used) {
        const auto same = [&](const Climate& c) {
            return c.heat == def->heat_point && c.humidity == def->humidity_point;
        };
        if (std::none_of(climates_.begin(), climates_.end(), same))
            climates_.push_back({def->heat_point, def->humidity_point, {}});
    }
    // `climate` reads `climates_[0]` unchecked, so there has to be one even without records. Its
    // only layer is then the default biome.
    if (climates_.empty()) climates_.emplace_back();
    for (Climate& climate : climates_) add_layers(climate, used);
}

void Biomes::add_layers(Climate& climate, const std::vector<const BiomeDef*>& defs) const {
    climate.layers.push_back(0);  // the default biome, below the lowest of `ends_`
    for (const int y : ends_) {
        std::size_t nearest = 0;
        double least = 0;
        for (std::size_t i = 0; i < defs.size(); ++i) {
            const double d =
                squared_distance(climate.heat, climate.humidity, defs[i]->heat_point, defs[i]->humidity_point);
            // No biome begins or ends between two neighbours in `ends_`, so testing `y` alone
            // decides for the whole layer. At equal distance the earlier record wins, and 0 means
            // that none has been found yet.
            if (y < defs[i]->y_min || y > defs[i]->y_max || (nearest != 0 && d >= least)) continue;
            nearest = i + 1;
            least = d;
        }
        climate.layers.push_back(nearest);
    }
    for (std::size_t i = 0; i < climate.layers.size(); ++i) {
        const int y_max = i < ends_.size() ? ends_[i] - 1 : 2 * WORLD_LIMIT;
        const NodeId id = biomes_[climate.layers[i]].stone;
        // Neighbouring layers with the same stone become one entry. With `ends_` of -10, 1 and 50
        // and the stones A, B, B, A, the entries are A up to -11, B up to 49 and A up to the top.
        if (climate.stones.empty() || climate.stones.back().id != id) climate.stones.push_back({y_max, id});
        climate.stones.back().y_max = y_max;
    }
}

std::vector<char> Biomes::table(const std::vector<std::string>& names) const {
    std::vector<char> table;
    for (const Biome& biome : biomes_)
        table.push_back(names.empty() || std::find(names.begin(), names.end(), biome.name) != names.end());
    return table;
}

int Biomes::climate(float heat, float humidity) const {
    std::size_t nearest = 0;
    double least = squared_distance(heat, humidity, climates_[0].heat, climates_[0].humidity);
    for (std::size_t i = 1; i < climates_.size(); ++i) {
        const double d = squared_distance(heat, humidity, climates_[i].heat, climates_[i].humidity);
        if (d >= least) continue;
        least = d;
        nearest = i;
    }
    return static_cast<int>(nearest);
}

std::size_t Biomes::layer(int y) const {
    return static_cast<std::size_t>(std::upper_bound(ends_.begin(), ends_.end(), y) - ends_.begin());
}

// With a `vertical_blend` of 2, the biome below wins one node above its top if `chance` exceeds
// 1/3, and two nodes above if it exceeds 2/3. Since a column keeps its `chance`, the two biomes
// don't alternate within it.
const Biome& Biomes::mixed(int climate, int y, double chance) const {
    const Biome& here = at(climate, y);
    const Biome& below = at(climate, here.y_min - 1);
    const int above_it = y - below.y_max;
    return above_it > 0 && above_it <= below.vertical_blend && chance * (below.vertical_blend + 1) > above_it ? below
                                                                                                              : here;
}

}  // namespace hearthvale
