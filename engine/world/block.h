#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/node.h"
#include "engine/base/shared_text.h"
#include "engine/base/vec.h"
#include "engine/world/node_meta.h"

namespace hearthvale {

inline constexpr int BLOCK_SIZE = 16;
inline constexpr int BLOCK_NODES = BLOCK_SIZE * BLOCK_SIZE * BLOCK_SIZE;

// The place of a map block: a cube of 16 nodes a side, with its lower corner at 16 times this.
struct BlockPos {
    int x = 0;
    int y = 0;
    int z = 0;

    auto operator<=>(const BlockPos&) const = default;

    static constexpr BlockPos of(Pos p) { return {p.x >> 4, p.y >> 4, p.z >> 4}; }
    constexpr Pos corner() const { return {x * BLOCK_SIZE, y * BLOCK_SIZE, z * BLOCK_SIZE}; }
    constexpr Box box() const { return {corner(), corner() + Pos{15, 15, 15}}; }
};

// Whether any of its nodes exists.
constexpr bool in_world(BlockPos pos) { return !pos.box().cut(Box::around({}, WORLD_LIMIT)).empty(); }

// Where a node lies in its block: x grows fastest, then y, then z.
constexpr int block_index(Pos p) { return (p.x & 15) | (p.y & 15) << 4 | (p.z & 15) << 8; }
constexpr Pos block_offset(int index) { return {index & 15, index >> 4 & 15, index >> 8}; }

// Calls f(BlockPos) for each block that holds a part of the box, by x, then y, then z.
template <class F>
void for_each_block(const Box& box, F&& f) {
    const BlockPos first = BlockPos::of(box.min), last = BlockPos::of(box.max);
    Box{{first.x, first.y, first.z}, {last.x, last.y, last.z}}.for_each([&](Pos p) { f(BlockPos{p.x, p.y, p.z}); });
}

// Light in `param1`: what comes from the sky and what lamps give, 0 to 15 each.
constexpr int sky_light(std::uint8_t param1) { return param1 & 15; }
constexpr int lamp_light(std::uint8_t param1) { return param1 >> 4; }

struct NodeTimer {
    std::int64_t started = 0;  // by the clock, in microseconds
    std::int64_t due = 0;
};

// An entity while it is put away with its block.
struct StoredObject {
    std::string type;
    Vec position;
    Vec velocity;
    Vec rotation;
    int hp = 1;
    SharedText data;

    static void fields(auto& r, auto&& field) {
        field("type", r.type);
        field("position", r.position);
        field("velocity", r.velocity);
        field("rotation", r.rotation);
        field("hp", r.hp);
        field("data", r.data);
    }
};

// The nodes of a block, by index. Land at rest takes little memory: while all nodes are alike, their light
// included, that of one, as in most of the sky; else a byte for each, as long as there are few kinds.
class BlockNodes {
public:
    using All = std::array<Node, BLOCK_NODES>;

    BlockNodes() = default;
    BlockNodes(BlockNodes&&) = default;
    BlockNodes& operator=(BlockNodes&&) = default;
    // Packed ones are shared until one of the two changes, so that this is quick.
    BlockNodes(const BlockNodes& other);

    const Node& operator[](std::size_t index) const {
        return all_ ? (*all_)[index] : packed_ ? packed_->kinds[packed_->places[index]] : one_;
    }
    // Answers f(at), where at(index) reads a node. For loops: where the nodes lie is looked up once.
    template <class F>
    auto read(F&& f) const {
        if (all_) return f([all = all_->data()](std::size_t index) { return all[index]; });
        if (packed_) return f([packed = packed_.get()](std::size_t i) { return packed->kinds[packed->places[i]]; });
        return f([one = one_](std::size_t) { return one; });
    }
    // Whether the whole row along x in which a node lies is known to be like it, as most rows are.
    bool uniform_row(std::size_t index) const {
        if (all_) return false;
        const std::size_t first = index & ~std::size_t{15};
        return !packed_ || std::memcmp(&packed_->places[first], &packed_->places[first + 1], 15) == 0;
    }
    // To change some of them. Until it is packed again, the block takes its full size.
    All& edit() { return all_ ? *all_ : unpack(); }
    void fill(Node node);
    void pack();
    bool uniform() const { return !all_ && !packed_; }
    std::size_t bytes() const { return all_ ? sizeof(All) : packed_ ? sizeof(Packed) : sizeof(Node); }

    struct Packed {
        std::array<std::uint8_t, BLOCK_NODES> places;  // of each node among the kinds
        std::array<Node, 256> kinds;
    };
    // Where they lie now: both null while all are alike.
    const Packed* packed() const { return packed_.get(); }
    const All* all() const { return all_.get(); }
    void set(std::shared_ptr<const Packed> packed);

private:
    All& unpack();

    Node one_;
    std::shared_ptr<const Packed> packed_;
    std::unique_ptr<All> all_;
};

// How many nodes of one type a block holds.
struct KindCount {
    NodeId id;
    std::uint16_t count;
};

// What most visitors read stands together at the beginning, since it comes from slow memory where there is much land.
struct Block {
    BlockPos pos;
    // False while the terrain here isn't made: the nodes other than IGNORE hang over from a
    // neighbouring chunk and wait for it.
    bool made = false;
    // Its nodes' light is worked out. The map does it for blocks that come without.
    bool lit = false;
    bool active = false;   // set it through the map once the block is there
    bool changed = false;  // since it was stored; in the map, `mark_changed` says so
    BlockNodes nodes;
    std::vector<KindCount> kinds;  // in no order

    std::map<std::uint16_t, std::unique_ptr<NodeMeta>> metas;  // by index
    std::map<std::uint16_t, NodeTimer> timers;
    std::vector<StoredObject> objects;  // only while the block is inactive
    bool noted = false;                 // the map's list of what may have to be stored has it
    std::uint64_t last_change = 0;      // the map's number of it
    int stirred = 0;                    // so many nodes have changed since liquids looked for that
    std::int64_t left = 0;              // when a player was last near
    // Up to when block actions had their turn here, in a sleeping block; -1 in one that is just being made.
    std::int64_t acted_until = -1;
    bool fresh = true;  // load-time actions run here as in a new block, also while it is active

    // Whether one of its nodes is in a table of a set.
    bool holds(const std::vector<char>& wanted) const {
        return std::any_of(kinds.begin(), kinds.end(), [&](const KindCount& kind) { return wanted[kind.id]; });
    }
    // True when the block had no such node before or has none any more.
    bool count(NodeId id, int change);
    void count_all();
};

}  // namespace hearthvale

template <>
struct std::hash<hearthvale::BlockPos> {
    std::size_t operator()(hearthvale::BlockPos p) const noexcept {
        return std::hash<hearthvale::Pos>{}({p.x, p.y, p.z});
    }
};
