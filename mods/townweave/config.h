#pragma once

#include <map>
#include <string>

#include "engine/base/log.h"

namespace hearthvale {

// The importance of a log line. The log shows lines up to the level in `VillageConfig::DEBUG_LEVEL`.
enum DebugLevel {
    DEBUG_LEVEL_NONE = -1,
    DEBUG_LEVEL_NORMAL = 0,  // which villages were found where, and serious errors
    DEBUG_LEVEL_WARNING = 1,
    DEBUG_LEVEL_INFO = 2,
    DEBUG_LEVEL_TIMING = 3,  // how long each part of the work on a chunk takes
};

// The settings of the village generator. Sizes are in nodes; a square of land is one column of chunks, 80 nodes a side.
// Packages that load later may change the settings, since they are read at every use. The few settings that have to be
// set before this package loads stand under a heading of their own.
struct VillageConfig {
    // ---- How many villages and lone houses there are.

    bool ENABLE_VILLAGES = true;
    int INVERSE_HOUSE_DENSITY = 4;  // one in this many squares gets a lone house, if there is room; 0: none
    int VILLAGE_CHANCE = 28;        // chance, out of 400, that a square has a village, if no other one is near
    int VILLAGE_CHECK_RADIUS = 2;   // villages are more than this many squares apart
    int VILLAGE_CHECK_COUNT = 1;    // only squares whose numbers in x and z are multiples of this may have a village
    int MAX_HEIGHT_TREATED = 64;    // chunks whose lower corner is higher have no villages

    // ---- How villages are laid out.

    std::string FIRST_VILLAGE_TYPE = "medieval";
    int FIRST_ROADSIZE = 3;   // roads of types without a `roadsize_list` have widths from 1 to twice this number
    int BIG_ROAD_CHANCE = 1;  // per cent: chance at each branch that it and later ones get the next greater width
    // A village has roads only when people live or work in more buildings than this.
    int MINIMAL_BUILDUNGS_FOR_ROAD_PLACEMENT = 4;
    bool medieval_subtype = false;  // medieval villages have fields instead of houses at their edge

    // ---- The land around villages.

    bool ENABLE_TERRAIN_BLEND = true;
    int artificial_snow_probability = 10;  // one village in this many lies in snow, small ones never; 0: none
    bool PLACE_WATER_FOR_FARMING = false;

    int DEBUG_LEVEL = DEBUG_LEVEL_NONE;

    // ---- To be set before this package loads, since it registers nodes by them.

    bool USE_DEFAULT_3D_TORCHES = true;  // false: villages get torches that don't melt snow
    bool use_normal_unsafe_lava = false;

    // ---- For players who visit villages or buy plots.

    // The list of villages shows those nearer than this, with the distances along x and z added up. Players with the
    // privilege "townweave" see all.
    int VILLAGE_DETECT_RANGE = 400;
    bool REQUIRE_PRIV_FOR_TELEPORT = false;
    std::string MAP_BACKGROUND_IMAGE = "default_grass.png";

    // How rare trees are in a village, by their sapling; 25 for a sapling that isn't listed. One free node in this
    // number times `VillageType::sapling_divisor` gets a tree.
    std::map<std::string, int> sapling_probability{
        {"default:sapling", 25}, {"default:junglesapling", 40}, {"default:pine_sapling", 30}};

    // The price of a plot, by the type of its building, unless the building has a price of its own.
    std::map<std::string, std::string> prices{
        {"empty", "default:copper_ingot 1"},
        // Buildings in which people live.
        {"tent", "default:copper_ingot 1"},
        {"hut", "default:copper_ingot 1"},
        {"farm_full", "default:gold_ingot 4"},
        {"farm_tiny", "default:gold_ingot 2"},
        {"lumberjack", "default:gold_ingot 2"},
        {"house", "default:gold_ingot 2"},
        {"house_large", "default:gold_ingot 4"},
        {"tavern", "default:gold_ingot 12"},
        {"trader", "default:gold_ingot 2"},
        // Buildings for everybody.
        {"well", "default:gold_ingot 1"},
        {"village_square", "default:goldblock 1"},
        {"secular", "default:goldblock 2"},
        {"church", "default:goldblock 10"},
        // Buildings in which people work.
        {"tower", "default:copper_ingot 1"},
        {"shed", "default:copper_ingot 2"},
        {"pit", "default:copper_ingot 3"},
        {"mill", "default:gold_ingot 10"},
        {"forge", "default:gold_ingot 10"},
        {"bakery", "default:gold_ingot 10"},
        {"shop", "default:gold_ingot 20"},
        {"sawmill", "default:gold_ingot 30"},
        // Other buildings, and land.
        {"wagon", "default:tree 10"},
        {"bench", "default:tree 4"},
        {"pasture", "default:copper_ingot 2"},
        {"field", "default:copper_ingot 2"},
        {"chateau", "default:diamondblock 5"},
        // For packages that add a town in which players start. Nobody can buy the plot in its middle, "spawn".
        {"empty6x12", "default:mese_crystal 72"},
        {"empty8x8", "default:mese_crystal 64"},
        {"empty16x16", "default:mese 56"},
        {"empty5x5", "default:mese_crystal 12"},
        {"spawn", "townweave:not_for_sale 99"},
    };
};

// Writes the log lines of the village generator that are important enough.
class VillageLog {
public:
    VillageLog(Log& log, const VillageConfig& config) : log_(log), config_(config) {}

    void print(DebugLevel level, const std::string& text) const {
        if (level <= config_.DEBUG_LEVEL) log_.info("[townweave] " + text);
    }

private:
    Log& log_;
    const VillageConfig& config_;
};

}  // namespace hearthvale
