#include "engine/world/light.h"

#include <algorithm>
#include <array>
#include <bit>
#include <unordered_map>
#include <utility>

#include "engine/world/map.h"

namespace hearthvale {
namespace {

constexpr int FULL_SUN = 15;

// The six sides of a node or a block: two for each axis, first the one in its positive direction.
constexpr int SIDES = 6, UP = 2, DOWN = 3;
constexpr int opposite(int side) { return side ^ 1; }
constexpr std::array<BlockPos, SIDES> BESIDE{{{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}}};
// Returns the bit at which the coordinate along the side's axis begins in a node's index.
constexpr int coordinate_shift(int side) { return side / 2 * 4; }

// A node in one of the `Blocks`: the number of its block there, followed by the node's index in the block.
using Spot = std::uint32_t;
constexpr Spot NOWHERE = ~Spot{0};

// The blocks that have been needed so far, by number. Each remembers its neighbours, so that light spreads without
// looking up blocks in the map.
class Blocks {
public:
    using Find = std::function<Block*(BlockPos)>;

    explicit Blocks(Find find) : find_(std::move(find)) {}

    // Returns the first spot of the block at a position, or NOWHERE when there is no block.
    Spot at(BlockPos pos) {
        const auto [it, is_new] = spots_.emplace(pos, NOWHERE);
        if (!is_new) return it->second;
        Block* block = find_(pos);
        if (block == nullptr) return NOWHERE;
        entries_.push_back({block, {}});
        entries_.back().beside.fill(UNKNOWN);
        return it->second = static_cast<Spot>(entries_.size() - 1) * BLOCK_NODES;
    }
    Spot beside(Spot spot, int side) {
        const int shift = coordinate_shift(side);
        const Spot coordinate = spot >> shift & 15;
        if (side % 2 == 0 && coordinate != 15) return spot + (Spot{1} << shift);
        if (side % 2 != 0 && coordinate != 0) return spot - (Spot{1} << shift);
        const Spot block = block_beside(spot, side);
        return block == NOWHERE ? NOWHERE : block | ((spot ^ Spot{15} << shift) & (BLOCK_NODES - 1));
    }
    // Calls `f(side, spot)` for each of a node's six neighbours whose block exists.
    template <class F>
    void for_each_beside(Spot spot, F&& f) {
#pragma GCC unroll 6  // twice as fast, since the compiler then knows each side's axis
        for (int side = 0; side < SIDES; ++side)
            if (const Spot to = beside(spot, side); to != NOWHERE) f(side, to);
    }
    Spot block_beside(Spot spot, int side) {
        const std::size_t number = spot / BLOCK_NODES;
        Spot known = entries_[number].beside[static_cast<std::size_t>(side)];
        if (known == UNKNOWN) {
            const BlockPos pos = entries_[number].block->pos, step = BESIDE[static_cast<std::size_t>(side)];
            known = at({pos.x + step.x, pos.y + step.y, pos.z + step.z});
            entries_[number].beside[static_cast<std::size_t>(side)] = known;
        }
        return known;
    }
    Block& block(Spot spot) const { return *entries_[spot / BLOCK_NODES].block; }
    const Node& node(Spot spot) const { return block(spot).nodes[spot % BLOCK_NODES]; }
    Pos pos(Spot spot) const { return block(spot).pos.corner() + block_offset(static_cast<int>(spot % BLOCK_NODES)); }

    // Calls `f(Block&)` for each block that has been needed so far.
    template <class F>
    void for_each(F&& f) const {
        for (const Entry& entry : entries_) f(*entry.block);
    }

private:
    static constexpr Spot UNKNOWN = NOWHERE - 1;
    struct Entry {
        Block* block;
        std::array<Spot, SIDES> beside;
    };
    Find find_;
    std::vector<Entry> entries_;
    std::unordered_map<BlockPos, Spot> spots_;
};

// Corrects the light of some blocks. A node's light is either its own or comes from its brightest neighbour. So the
// light is right when each node fits its neighbours, and only nodes near a change have to be checked.
class Lighting {
public:
    Lighting(const Registry& content, const std::function<bool(Pos)>& open_sky, Blocks::Find find)
        : content_(content), open_sky_(open_sky), blocks_(std::move(find)) {}

    // Works out the light of those blocks that have none yet. Has to be called once for all of them, and before `join`.
    void light(std::vector<BlockPos> blocks);
    // Lets light cross the borders around an area in which it already fits together.
    void join(const Box& area);
    void node_changed(Pos pos) {
        const Spot block = blocks_.at(BlockPos::of(pos));
        if (block == NOWHERE) return;
        for (Part* part : {&sky_, &lamps_}) part->doubtful.push_back(block + static_cast<Spot>(block_index(pos)));
    }
    void finish() {
        compare_borders();
        for (Part* part : {&sky_, &lamps_}) {
            for (const Spot spot : part->doubtful)
                if (level(*part, spot) > due(*part, spot)) darken(*part, spot);
            spread_darkness(*part);
            for (const Spot spot : part->doubtful) brighten(*part, spot, due(*part, spot));
            spread_light(*part);
        }
    }
    const Blocks& blocks() const { return blocks_; }

private:
    // One of the two kinds of light: from the sky or from lamps.
    struct Part {
        struct Darkened {
            Spot spot;
            int was;
        };
        int shift;                        // its first bit in `param1`
        std::vector<Spot> doubtful = {};  // nodes whose light may be wrong, after a change to them or beside them
        std::vector<Darkened> darkened = {};
        // By the level of their light: nodes that may light their neighbours.
        std::array<std::vector<Spot>, FULL_SUN + 1> bright = {};
    };

    const NodeTraits& traits(Spot spot) const { return content_.traits(blocks_.node(spot).id); }
    int level(const Part& part, Spot spot) const { return blocks_.node(spot).param1 >> part.shift & 15; }
    void set_level(const Part& part, Spot spot, int level) {
        Block& block = blocks_.block(spot);
        std::uint8_t& param1 = block.nodes.edit()[spot % BLOCK_NODES].param1;
        param1 = static_cast<std::uint8_t>((param1 & ~(15 << part.shift)) | level << part.shift);
        block.changed = true;
    }
    // Returns the light that a node of this level gives to the neighbour `to` on one side, if light passes into it.
    static int handed_on(int level, int side, const NodeTraits& to) {
        return level == FULL_SUN && side == DOWN && to.sunlight_propagates ? FULL_SUN : level - 1;
    }
    // Returns the light that a node has without its neighbours.
    int own(const Part& part, Spot spot) {
        const NodeTraits& t = traits(spot);
        if (&part == &lamps_) return t.light_source;
        if (!t.light_passes || blocks_.beside(spot, UP) != NOWHERE || !open_sky_(blocks_.pos(spot))) return 0;
        return handed_on(FULL_SUN, DOWN, t);
    }
    int due(const Part& part, Spot spot) {
        int best = own(part, spot);
        const NodeTraits& t = traits(spot);
        if (!t.light_passes) return best;
        blocks_.for_each_beside(
            spot, [&](int side, Spot from) { best = std::max(best, handed_on(level(part, from), opposite(side), t)); });
        return best;
    }

    void darken(Part& part, Spot spot) {
        part.darkened.push_back({spot, level(part, spot)});
        set_level(part, spot, 0);
    }
    void brighten(Part& part, Spot spot, int to) {
        if (to <= level(part, spot)) return;
        set_level(part, spot, to);
        part.bright[static_cast<std::size_t>(to)].push_back(spot);
    }
    // Removes all light that may have come from the darkened nodes. `spread_light` then fills the gap with the light
    // that is left around it and the nodes' own light.
    void spread_darkness(Part& part) {
        for (std::size_t i = 0; i < part.darkened.size(); ++i) {
            const auto [spot, was] = part.darkened[i];
            blocks_.for_each_beside(spot, [&, was = was](int side, Spot to) {
                const int there = level(part, to);
                if (there == 0) return;
                if (there <= handed_on(was, side, traits(to)))
                    darken(part, to);
                else
                    part.bright[static_cast<std::size_t>(there)].push_back(to);
            });
        }
        for (const auto& [spot, _] : part.darkened) brighten(part, spot, own(part, spot));
    }
    void spread_light(Part& part) {
        // The brightest nodes come first, so that each node gets the brightest light at once.
        for (int from = FULL_SUN; from > 1; --from) {
            const auto& spots = part.bright[static_cast<std::size_t>(from)];
            for (std::size_t i = 0; i < spots.size(); ++i) {
                const Spot spot = spots[i];
                if (level(part, spot) != from) continue;
                blocks_.for_each_beside(spot, [&](int side, Spot to) {
                    if (level(part, to) >= from - (side != DOWN)) return;
                    if (const NodeTraits& t = traits(to); t.light_passes) brighten(part, to, handed_on(from, side, t));
                });
            }
        }
    }

    void light_alone(Spot block);
    void compare_borders();

    const Registry& content_;
    const std::function<bool(Pos)>& open_sky_;
    Blocks blocks_;
    // The border between a block, given by its first spot, and the next block in the positive direction of an axis.
    struct Border {
        Spot block;
        int side;
        auto operator<=>(const Border&) const = default;
    };
    std::vector<Border> borders_;
    Part sky_{0}, lamps_{4};
};

void Lighting::light(std::vector<BlockPos> blocks) {
    // Sunlight comes from above, so the highest blocks are first.
    std::sort(blocks.begin(), blocks.end(), [](BlockPos a, BlockPos b) { return a.y > b.y; });
    for (const BlockPos pos : blocks)
        if (const Spot block = blocks_.at(pos); block != NOWHERE && !blocks_.block(block).lit) {
            light_alone(block);
            join(pos.box());
        }
}

void Lighting::join(const Box& area) {
    for_each_block(area, [&](BlockPos pos) {
        for (int side = 0; side < SIDES; ++side) {
            const BlockPos step = BESIDE[static_cast<std::size_t>(side)];
            if (area.contains(BlockPos{pos.x + step.x, pos.y + step.y, pos.z + step.z}.corner())) continue;
            const Spot block = blocks_.at(pos);
            const Spot other = block == NOWHERE ? NOWHERE : blocks_.block_beside(block, side);
            if (other != NOWHERE)
                borders_.push_back(side % 2 == 0 ? Border{block, side} : Border{other, opposite(side)});
        }
    });
}

// Works out only the direct light of a block: the sun where it shines straight down, and the lamps. The light spreads
// from there in `finish`.
void Lighting::light_alone(Spot first) {
    Block& block = blocks_.block(first);
    block.lit = block.changed = true;
    bool all_clear = true, none_clear = true, lamps = false;
    for (const KindCount& kind : block.kinds) {
        const NodeTraits& t = content_.traits(kind.id);
        (t.sunlight_propagates ? none_clear : all_clear) = false;
        lamps = lamps || t.light_source != 0;
    }

    // Each row has one bit for each node along x: whether the sun shines there. Rows are ordered by z, then y.
    using Row = std::uint16_t;
    constexpr Row ALL = 0xffff;
    std::array<std::array<Row, BLOCK_SIZE>, BLOCK_SIZE> sunny;
    bool all_sunny = true, none_sunny = true;
    const Spot above = blocks_.block_beside(first, UP);
    for (Spot z = 0; z < BLOCK_SIZE; ++z) {
        Row sun = 0;
        for (Spot x = 0; x < BLOCK_SIZE; ++x) {
            const Spot top = first | z << 8 | 15 << 4 | x;
            const int given = above == NOWHERE ? own(sky_, top) : level(sky_, above | z << 8 | x);
            if (given == FULL_SUN)
                sun = static_cast<Row>(sun | 1 << x);
            else if (above == NOWHERE && given != 0)
                sky_.doubtful.push_back(top);
        }
        for (Spot y = BLOCK_SIZE; y-- > 0;) {
            if (none_clear) sun = 0;
            if (sun != 0 && !all_clear)
                for (Spot x = 0; x < BLOCK_SIZE; ++x)
                    if (!traits(first | z << 8 | y << 4 | x).sunlight_propagates)
                        sun = static_cast<Row>(sun & ~(1 << x));
            sunny[z][y] = sun;
            all_sunny = all_sunny && sun == ALL;
            none_sunny = none_sunny && sun == 0;
        }
    }
    if (block.nodes.uniform() && (all_sunny || none_sunny)) {
        Node node = block.nodes[0];
        node.param1 = all_sunny ? FULL_SUN : 0;
        block.nodes.fill(node);
    } else {
        Node* node = block.nodes.edit().data();
        for (const auto& level : sunny)
            for (const Row sun : level)
                for (int x = 0; x < BLOCK_SIZE; ++x, ++node)
                    node->param1 = static_cast<std::uint8_t>((sun >> x & 1) * FULL_SUN);
    }
    // Only nodes at the edge of the sunlight have neighbours that they can light.
    for (Spot z = 0; z < BLOCK_SIZE; ++z)
        for (Spot y = 0; y < BLOCK_SIZE; ++y) {
            const Row sun = sunny[z][y];
            const Row inside = (sun << 1 | 1) & (sun >> 1 | 1 << 15) & (z > 0 ? sunny[z - 1][y] : ALL) &
                               (z < 15 ? sunny[z + 1][y] : ALL) & (y > 0 ? sunny[z][y - 1] : ALL);
            for (unsigned edge = sun & ~inside; edge != 0; edge &= edge - 1)
                sky_.bright[FULL_SUN].push_back(first | z << 8 | y << 4 | static_cast<Spot>(std::countr_zero(edge)));
        }
    if (lamps)
        for (Spot i = 0; i < BLOCK_NODES; ++i) brighten(lamps_, first | i, traits(first | i).light_source);
}

// Finds the nodes on both sides of the borders whose light may not fit together.
void Lighting::compare_borders() {
    // Two dark nodes always fit together, and so do two in full sunlight.
    const auto agree = [](int light, int beside) { return light == beside && (light == 0 || light == FULL_SUN); };
    std::sort(borders_.begin(), borders_.end());
    borders_.erase(std::unique(borders_.begin(), borders_.end()), borders_.end());
    for (const auto [block, side] : borders_) {
        const Spot other = blocks_.block_beside(block, side);
        const BlockNodes &here = blocks_.block(block).nodes, &there = blocks_.block(other).nodes;
        if (here.uniform() && there.uniform() && agree(here[0].param1, there[0].param1)) continue;
        const int shift = coordinate_shift(side);
        const Spot last = Spot{15} << shift;
        here.read([&, block = block](auto at_here) {
            there.read([&](auto at_there) {
                for (Spot i = 0; i < BLOCK_SIZE * BLOCK_SIZE; ++i) {
                    const Spot place = i >> shift << (shift + 4) | (i & ((Spot{1} << shift) - 1));
                    const int light = at_here(place | last).param1, beside = at_there(place).param1;
                    for (Part* part : {&sky_, &lamps_}) {
                        if (agree(light >> part->shift & 15, beside >> part->shift & 15)) continue;
                        part->doubtful.push_back(block | place | last);
                        part->doubtful.push_back(other | place);
                    }
                }
            });
        });
    }
}

}  // namespace

void light_blocks(const std::vector<std::unique_ptr<Block>>& blocks, const Registry& content,
                  const std::function<bool(Pos)>& open_sky) {
    std::unordered_map<BlockPos, Block*> by_pos;
    std::vector<BlockPos> all;
    for (const auto& block : blocks) {
        block->lit = false;
        by_pos[block->pos] = block.get();
        all.push_back(block->pos);
    }
    Lighting lighting(content, open_sky, [&](BlockPos pos) {
        const auto it = by_pos.find(pos);
        return it == by_pos.end() ? nullptr : it->second;
    });
    lighting.light(std::move(all));
    lighting.finish();
}

void Light::nodes_changed(Block& block, const std::vector<Pos>& changed) {
    constexpr std::size_t MANY = 200;  // from here on, it is faster to work out the whole block again
    if (changed.size() < MANY) {
        changed_.insert(changed_.end(), changed.begin(), changed.end());
    } else {
        block.lit = false;
        added_.push_back(block.pos.box());
    }
}

void Light::settle() {
    if (changed_.empty() && added_.empty()) return;
    Lighting lighting(content_, map_.open_sky, [&](BlockPos pos) {
        Block* block = map_.block(pos);
        return block != nullptr && block->made ? block : nullptr;
    });
    std::vector<BlockPos> unlit;
    for (const Box& area : added_)
        for_each_block(area, [&](BlockPos pos) {
            if (const Block* block = map_.block(pos); block != nullptr && !block->lit) unlit.push_back(pos);
        });
    lighting.light(std::move(unlit));
    for (const Box& area : std::exchange(added_, {})) lighting.join(area);
    for (const Pos pos : std::exchange(changed_, {})) lighting.node_changed(pos);
    lighting.finish();
    lighting.blocks().for_each([&](Block& block) {
        if (block.changed) map_.mark_changed(block);
    });
}

}  // namespace hearthvale
