#include "mods/oldstone/strata.h"

#include <fmt/format.h>

#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/terrain/terrain.h"

namespace hearthvale {

struct Rock {
    const char* node;
    std::uint32_t seed;      // added to that of the chunk
    int chance;              // one attempt in so many makes a lens
    int width;               // of the largest lenses, about; from one side to the other
    int height;              // of the highest lenses, about
    int depth;               // nodes from the first stone below a random position down to the lens
    int band_min, band_max;  // the heights between which lenses start
};

struct Clay {
    const char* node;
    std::uint32_t seed;
    int chance;  // one level in so many gets patches; a level is the y coordinate right above them
    int level_min, level_max;
    bool dirt_allowed;
};

namespace {

constexpr int BOTTOM = -31000;

// Lenses only replace stone, so the first one stays where two meet.
constexpr Rock ROCKS[] = {
    {"oldstone:shale", 5, 4, 23, 7, 50, -50, 20},        {"oldstone:slate", 6, 6, 23, 5, 50, -500, 0},
    {"oldstone:schist", 7, 6, 19, 6, 50, BOTTOM, -10},   {"oldstone:basalt", 8, 5, 20, 5, 20, BOTTOM, -50},
    {"oldstone:marble", 9, 4, 25, 6, 50, BOTTOM, -75},   {"oldstone:serpentine", 10, 4, 28, 8, 50, BOTTOM, -350},
    {"oldstone:gneiss", 11, 4, 15, 5, 50, BOTTOM, -250},
};

constexpr Clay CLAYS[] = {
    {"oldstone:mud", 1, 4, 0, 2, false},
    {"oldstone:silt", 2, 4, -1, 1, true},
};

constexpr int BORDER = 16;  // nodes that a lens may reach into neighbouring chunks

}  // namespace

Strata::Strata(Map& map, Registry& content, Log& log)
    : map_(map),
      content_(content),
      log_(log),
      stone_(content.id("default:stone")),
      water_(content.id("default:water_source")),
      sand_(content.id("default:sand")),
      dirt_(content.id("default:dirt")),
      grass_(content.id("default:dirt_with_grass")) {}

void Strata::generate_strati(const NewChunk& chunk) const {
    for (const Clay& clay : CLAYS) generate_claylike(chunk, clay);
    for (const Rock& rock : ROCKS) generate_stratus(chunk, rock);
}

void Strata::generate_stratus(const NewChunk& chunk, const Rock& rock) const {
    const auto [min, max] = chunk.box;
    if (max.y < rock.band_min || min.y > rock.band_max) return;
    const int low = std::max(min.y, rock.band_min), high = std::min(max.y, rock.band_max);
    const Pos size{max.x - min.x + 1, high - low + 1, max.z - min.z + 1};
    const double volume = size.x / 45.0 * (size.y / 45.0) * (size.z / 45.0);
    const int attempts = std::max(1, static_cast<int>(volume));
    log_.info(
        fmt::format("\tblocks: {} in vol: {} ({},{},{})", attempts, static_cast<int>(volume), size.x, size.y, size.z));

    const NodeId node = content_.id(rock.node);
    const Box reach = chunk.box.grown(BORDER);
    Random random(chunk.seed + rock.seed);
    // Returns a coordinate from which a lens of that length mostly stays between `from` and `to`.
    const auto start = [&](int from, int to, int length) {
        const int last = to - length + 1;
        return last < from ? from : random.between(from, last);
    };
    const auto extent = [&](int length) { return random.between(length / 2, length) + 1; };

    for (int i = 0; i < attempts; ++i) {
        if (random.between(1, rock.chance) != 1) continue;
        Pos corner;
        corner.y = start(low, high, rock.height);
        corner.x = start(min.x, max.x, rock.width);
        corner.z = start(min.z, max.z, rock.width);
        if (const NodeId roof = map_.get(corner).id; roof != stone_ && roof != AIR) continue;
        for (int y = corner.y - 1; y >= low; --y)
            if (map_.get({corner.x, y, corner.z}).id == stone_) {
                corner.y = std::max(y - rock.depth, low);
                break;
            }

        const int reach_x = extent(rock.width);
        int reach_z = extent(rock.width);
        const int reach_y = extent(rock.height);
        std::vector<Pos> lens;
        Box around{corner, corner};
        for (int dx = 0; dx <= reach_x; ++dx) {
            reach_z = std::max(reach_z + 3 - random.between(1, 6), 1);
            for (int dz = random.between(1, 3); dz <= reach_z; ++dz) {
                const int bottom = random.between(1, 3), top = reach_y + random.between(1, 3);
                for (int dy = bottom; dy <= top; ++dy) {
                    const Pos p = corner + Pos{dx, dy, dz};
                    if (!reach.contains(p)) continue;
                    lens.push_back(p);
                    around = around.with({p, p});
                }
            }
        }
        VoxelBuffer buffer(map_, around);
        for (const Pos p : lens)
            if (buffer.get(p).id == stone_) buffer.set(p, node);
        map_.write(buffer);
    }
}

void Strata::generate_claylike(const NewChunk& chunk, const Clay& clay) const {
    // Patches lie STEP nodes apart. There is none in open water, which means water SHORE nodes away on three sides or
    // more.
    constexpr int STEP = 4, SHORE = 8;
    const auto [min, max] = chunk.box;
    if (max.y < clay.level_max + 1 || min.y > clay.level_min - 1) return;

    const NodeId node = content_.id(clay.node);
    const auto turns = [&](Pos p) {
        const NodeId id = map_.get(p).id;
        return id == sand_ || (clay.dirt_allowed && (id == dirt_ || id == grass_));
    };
    const auto is_water = [&](Pos p) { return map_.get(p).id == water_; };

    Random random(chunk.seed + clay.seed);
    const int last = (max.x - min.x) / STEP - 1;
    for (int level = clay.level_min; level <= clay.level_max; ++level) {
        if (random.between(1, clay.chance) != 1) continue;
        for (int kx = 1; kx <= last; ++kx)
            for (int kz = 1; kz <= last; ++kz) {
                const Pos above{min.x + kx * STEP + STEP / 2, level, min.z + kz * STEP + STEP / 2};
                if (!turns(above.below()) || (map_.get(above).id != AIR && !is_water(above))) continue;
                const int open = is_water(above - Pos{SHORE, 0, 0}) + is_water(above + Pos{SHORE, 0, 0}) +
                                 is_water(above - Pos{0, 0, SHORE}) + is_water(above + Pos{0, 0, SHORE});
                if (open >= 3) continue;
                for (int dx = -STEP; dx <= STEP; ++dx)
                    for (int dz = -STEP; dz <= STEP; ++dz)
                        if (const Pos p = above + Pos{dx, -1, dz}; turns(p)) map_.swap(p, node);
            }
    }
}

}  // namespace hearthvale
