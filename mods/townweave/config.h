#pragma once

#include <map>
#include <string>

#include "engine/base/log.h"

namespace hearthvale {

// How important a line of the log is; NONE silences all.
enum DebugLevel {
    DEBUG_LEVEL_NONE = -1,
    DEBUG_LEVEL_NORMAL = 0,  // which village was found where, and what is badly wrong
    DEBUG_LEVEL_WARNING = 1,
    DEBUG_LEVEL_INFO = 2,
    DEBUG_LEVEL_TIMING = 3,  // how long each step takes
};

// What villages are like, in numbers. Sizes are in nodes, and villages are looked for in squares of 80.
// Packages that load later may change it; every use reads it anew, but for what is marked.
struct VillageConfig {
    // ---- How many there are.

    bool ENABLE_VILLAGES = true;
    int INVERSE_HOUSE_DENSITY = 4;  // a lone house in one of so many chunks; 0: none
    int VILLAGE_CHANCE = 28;        // of 400 squares hold a village, if no neighbour does
    int VILLAGE_CHECK_RADIUS = 2;   // squares in which neighbours count
    int VILLAGE_CHECK_COUNT = 1;    // only each such square may hold one
    int MAX_HEIGHT_TREATED = 64;    // chunks that begin higher are left alone

    // ---- How they are laid out.

    std::string FIRST_VILLAGE_TYPE = "medieval";
    int FIRST_ROADSIZE = 3;
    int BIG_ROAD_CHANCE = 1;                       // per cent: a branch is as wide as the road that it leaves
    int MINIMAL_BUILDUNGS_FOR_ROAD_PLACEMENT = 4;  // roads need more houses in which somebody lives or works
    bool medieval_subtype = false;                 // fields instead of houses at the edge of medieval villages

    // ---- What the land around looks like.

    bool ENABLE_TERRAIN_BLEND = true;
    int artificial_snow_probability = 10;  // one village in so many lies in snow
    bool PLACE_WATER_FOR_FARMING = false;

    int DEBUG_LEVEL = DEBUG_LEVEL_NONE;

    // ---- Read while the package loads.

    bool USE_DEFAULT_3D_TORCHES = true;  // false: torches of its own that melt no snow
    bool use_normal_unsafe_lava = false;

    // ---- For those who live there and own plots.

    int VILLAGE_DETECT_RANGE = 400;
    bool REQUIRE_PRIV_FOR_TELEPORT = false;
    std::string MAP_BACKGROUND_IMAGE = "default_grass.png";

    // A free place beside a village gets a tree once in so many; 25 for what isn't listed.
    std::map<std::string, int> sapling_probability{
        {"default:sapling", 25}, {"default:junglesapling", 40}, {"default:pine_sapling", 30}};

    // What a plot costs, by the type of its building.
    std::map<std::string, std::string> prices{
        {"empty", "default:copper_ingot 1"},
        // Somebody lives there.
        {"tent", "default:copper_ingot 1"},
        {"hut", "default:copper_ingot 1"},
        {"farm_full", "default:gold_ingot 4"},
        {"farm_tiny", "default:gold_ingot 2"},
        {"lumberjack", "default:gold_ingot 2"},
        {"house", "default:gold_ingot 2"},
        {"house_large", "default:gold_ingot 4"},
        {"tavern", "default:gold_ingot 12"},
        {"trader", "default:gold_ingot 2"},
        // For everybody.
        {"well", "default:gold_ingot 1"},
        {"village_square", "default:goldblock 1"},
        {"secular", "default:goldblock 2"},
        {"church", "default:goldblock 10"},
        // Somebody works there.
        {"tower", "default:copper_ingot 1"},
        {"shed", "default:copper_ingot 2"},
        {"pit", "default:copper_ingot 3"},
        {"mill", "default:gold_ingot 10"},
        {"forge", "default:gold_ingot 10"},
        {"bakery", "default:gold_ingot 10"},
        {"shop", "default:gold_ingot 20"},
        {"sawmill", "default:gold_ingot 30"},
        // Decoration, and land.
        {"wagon", "default:tree 10"},
        {"bench", "default:tree 4"},
        {"pasture", "default:copper_ingot 2"},
        {"field", "default:copper_ingot 2"},
        {"chateau", "default:diamondblock 5"},
        // The town where everybody starts; its middle is for nobody.
        {"empty6x12", "default:mese_crystal 72"},
        {"empty8x8", "default:mese_crystal 64"},
        {"empty16x16", "default:mese 56"},
        {"empty5x5", "default:mese_crystal 12"},
        {"spawn", "townweave:not_for_sale 99"},
    };
};

// What the village generator tells about its work.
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
