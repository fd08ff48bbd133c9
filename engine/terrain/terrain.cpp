#include "engine/terrain/terrain.h"

#include <algorithm>
#include <cstdlib>
#include <set>
#include <thread>

#include "engine/base/errors.h"
#include "engine/terrain/chunk_queue.h"
#include "engine/terrain/default_biomes.h"

namespace hearthvale {
namespace {

constexpr int MOST_CORES = 64;

std::vector<std::pair<Pos, Node>> nodes_of(const Block& waiting) {
    std::vector<std::pair<Pos, Node>> found;
    waiting.nodes.read([&](auto node_at) {
        for (std::size_t i = 0; i < BLOCK_NODES; ++i)
            if (const Node node = node_at(i); node.id != IGNORE)
                found.emplace_back(waiting.pos.corner() + block_offset(static_cast<int>(i)), node);
    });
    return found;
}

}  // namespace

Terrain::Terrain(Map& map, Registry& content, Settings& settings, Log& log, std::uint64_t seed, std::string generator)
    : map_(map),
      content_(content),
      log_(log),
      seed_(seed),
      generator_(std::move(generator)),
      cores_(static_cast<int>(std::clamp<double>(
          settings.at_start("terrain_cores", 0.0, "So many cores make new land, at most 64; with 0, all but two."), 0,
          MOST_CORES))) {
    if (cores_ == 0) cores_ = std::clamp(static_cast<int>(std::thread::hardware_concurrency()) - 2, 1, MOST_CORES);
    for (const char* known : {"hills", "flat", "v6", "bare"})
        if (generator_ == known) return;
    throw WorldError("There is no map generator " + quote(generator_));
}

Terrain::~Terrain() = default;

void Terrain::start() {
    LandRecords used;
    if (generator_ != "bare") {
        used = records_;
        add_default_biomes(used);
    }
    maker_ = std::make_unique<LandMaker>(seed_, generator_, used, content_, log_);
    queue_ = std::make_unique<ChunkQueue>(*maker_, cores_);
    map_.open_sky = [this](Pos pos) { return open_sky(pos); };
    on_start(seed_);
}

// ---- Chunks

void Terrain::emerge(Box box) {
    std::vector<BlockPos> blocks;
    for_each_block(box, [&](BlockPos pos) { blocks.push_back(pos); });
    emerge_blocks(blocks);
}

void Terrain::emerge_blocks(const std::vector<BlockPos>& blocks) {
    for (const BlockPos pos : blocks)
        if (missing(pos)) queue_->ask(chunk_corner(pos.corner()));
    // Chunks that were asked for before come first. The callbacks of a chunk may emerge further blocks, and thereby
    // take chunks from the queue themselves.
    for (const BlockPos pos : blocks)
        while (queue_->holds(chunk_corner(pos.corner()))) enter(*queue_->take(true));
}

bool Terrain::missing(BlockPos pos) {
    if (!in_world(pos) || queue_->holds(chunk_corner(pos.corner()))) return false;
    const Block* block = map_.load(pos);
    return block == nullptr || !block->made;
}

bool Terrain::request(BlockPos pos) {
    if (!missing(pos)) return true;
    if (queue_->full()) return false;
    queue_->ask(chunk_corner(pos.corner()));
    return true;
}

bool Terrain::enter_next() {
    const auto land = queue_->take(false);
    if (!land) return false;
    enter(*land);
    map_.settle_light();
    return true;
}

void Terrain::enter(NewLand& land) {
    NewChunk chunk{.box = land.box(), .seed = maker_->chunk_seed(land.box().min)};
    std::vector<std::unique_ptr<Block>> blocks;
    std::vector<std::pair<BlockPos, std::vector<std::pair<Pos, Node>>>> hanging;
    for (auto& block : land.blocks) {
        const BlockPos pos = block->pos;
        const Block* waiting = map_.load(pos);
        if (waiting != nullptr && waiting->made) continue;
        if (waiting != nullptr) hanging.emplace_back(pos, nodes_of(*waiting));
        blocks.push_back(std::move(block));
    }
    map_.add_blocks(std::move(blocks));
    for (const auto& [pos, nodes] : hanging) write_free(pos, nodes, chunk.hanging);
    for (const auto& [pos, nodes] : land.beyond) write_free(pos, nodes, chunk.beyond);
    if (generator_ == "bare") return;

    for (const Column& column : land.columns()) chunk.heightmap.push_back(column.ground);
    const bool within_another = std::exchange(map_.making_land, true);
    on_generated(chunk);
    map_.making_land = within_another;
}

// Writes nodes that lie in one block, but only where the land isn't made yet or the node there is `buildable_to`. Of
// all liquids, only the sea and the rivers are replaced, since others may lie in the ditches of a village.
void Terrain::write_free(BlockPos pos, const std::vector<std::pair<Pos, Node>>& nodes, std::vector<Pos>& written) {
    if (nodes.empty()) return;
    map_.load(pos);
    Box area{nodes.front().first, nodes.front().first};
    for (const auto& [p, node] : nodes) area = area.with({p, p});
    VoxelBuffer buffer(map_, area);
    const auto in_sea = [this](Pos p) { return p.y <= WATER_LEVEL && p.y > heightmap(p, 1).front(); };
    for (const auto& [p, node] : nodes) {
        const NodeId there = buffer.get(p).id;
        const NodeTraits& traits = content_.traits(there);
        const bool is_free = traits.buildable_to && (traits.liquid == LiquidType::none || in_sea(p));
        if (there != IGNORE && !is_free) continue;
        buffer.set(p, node);
        written.push_back(p);
    }
    map_.write(buffer);
}

// ---- Places

std::vector<int> Terrain::heightmap(Pos corner, int size) const {
    return maker_->relief().heights(corner.x, corner.z, size);
}

bool Terrain::open_sky(Pos pos) const {
    const Pos corner = BlockPos::of({pos.x, 0, pos.z}).corner();
    if (heights_.empty() || corner != heights_corner_) {
        heights_ = heightmap(corner, BLOCK_SIZE);
        heights_corner_ = corner;
    }
    const int ground = heights_[static_cast<std::size_t>((pos.x & 15) + (pos.z & 15) * BLOCK_SIZE)];
    return pos.y >= std::max(ground, WATER_LEVEL);
}

Vec Terrain::start_place() {
    // Searches squares of columns in rings around the middle of the world. A dry column is tried only when no column of
    // a later ring can be nearer.
    constexpr int SIDE = 64, RINGS = 16;
    std::set<std::pair<int, Pos>> dry;  // by the square of the distance
    for (int ring = 0; ring < RINGS; ++ring) {
        for (int square_z = -ring; square_z <= ring; ++square_z)
            for (int square_x = -ring; square_x <= ring; square_x += std::abs(square_z) == ring ? 1 : 2 * ring) {
                const int x = square_x * SIDE - SIDE / 2, z = square_z * SIDE - SIDE / 2;
                const std::vector<int> heights = heightmap({x, 0, z}, SIDE);
                for (int i = 0; i < SIDE * SIDE; ++i)
                    if (const Pos p{x + i % SIDE, heights[static_cast<std::size_t>(i)], z + i / SIDE};
                        p.y > WATER_LEVEL)
                        dry.emplace(p.x * p.x + p.z * p.z, p);
            }
        const int seen = ring * SIDE + SIDE / 2;
        for (; !dry.empty() && dry.begin()->first < seen * seen; dry.erase(dry.begin()))
            if (const auto ground = open_ground(dry.begin()->second)) return Vec(*ground) + Vec(0, 0.5, 0);
    }
    return {0, WATER_LEVEL + 0.5, 0};
}

// Returns the top node of the ground at `near` if it has room around it: nearly level ground under the open sky,
// without trees, roofs, holes or water. Otherwise returns nullopt. Packages may have raised or lowered the ground by up
// to `MOVED` nodes.
std::optional<Pos> Terrain::open_ground(Pos near) {
    constexpr int MOVED = 12, ROOM = 2, NONE = -2 * WORLD_LIMIT;
    const Box room{near - Pos{ROOM, MOVED, ROOM}, near + Pos{ROOM, MOVED, ROOM}};
    emerge(room);
    const auto height = [&](int x, int z) {
        for (int y = room.max.y; y >= room.min.y; --y) {
            const NodeId id = map_.get({x, y, z}).id;
            const NodeTraits& node = content_.traits(id);
            if (node.walkable && content_.node(id).is_ground_content && y < room.max.y) return y;
            if (node.walkable || node.liquid != LiquidType::none) break;
        }
        return NONE;
    };
    near.y = height(near.x, near.z);
    if (near.y == NONE) return {};
    for (int z = room.min.z; z <= room.max.z; ++z)
        for (int x = room.min.x; x <= room.max.x; ++x)
            if (std::abs(height(x, z) - near.y) > 1) return {};
    return near;
}

}  // namespace hearthvale
