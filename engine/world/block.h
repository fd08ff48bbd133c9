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

// The position of a map block, a cube of 16 nodes a side. Its lower corner is the node at 16 times this position.
struct BlockPos {
    int x = 0;
    int y = 0;
    int z = 0;

    auto operator<=>(const BlockPos&) const = default;

    static constexpr BlockPos of(Pos p) { return {p.x >> 4, p.y >> 4, p.z >> 4}; }
    constexpr Pos corner() const { return {x * BLOCK_SIZE, y * BLOCK_SIZE, z * BLOCK_SIZE}; }
    constexpr Box box() const { return {corner(), corner() + Pos{15, 15, 15}}; }
};

// Whether at least one node of the block exists.
constexpr bool in_world(BlockPos pos) { return !pos.box().intersection(Box::around({}, WORLD_LIMIT)).empty(); }

// The index of a node within its block. x counts fastest, then y, then z.
constexpr int block_index(Pos p) { return (p.x & 15) | (p.y & 15) << 4 | (p.z & 15) << 8; }
constexpr Pos block_offset(int index) { return {index & 15, index >> 4 & 15, index >> 8}; }

// Calls `f(BlockPos)` for each block that has nodes in the box, sorted by x, then y, then z.
template <class F>
void for_each_block(const Box& box, F&& f) {
    const BlockPos first = BlockPos::of(box.min), last = BlockPos::of(box.max);
    Box{{first.x, first.y, first.z}, {last.x, last.y, last.z}}.for_each([&](Pos p) { f(BlockPos{p.x, p.y, p.z}); });
}

// `param1` holds two kinds of light, that of the sky and that of lamps, each from 0 to 15.
constexpr int sky_light(std::uint8_t param1) { return param1 & 15; }
constexpr int lamp_light(std::uint8_t param1) { return param1 >> 4; }

struct NodeTimer {
    std::int64_t started = 0;  // both in microseconds, as in `Clock::now`
    std::int64_t due = 0;
};

// An entity in the form in which it is stored. Inactive blocks keep their entities like this.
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

// The nodes of a block, by index. Blocks that don't change are packed to save memory: if all nodes are equal, including
// their light, as in most of the sky, only one is kept, and if there are at most 256 different ones, each takes a byte.
class BlockNodes {
public:
    using All = std::array<Node, BLOCK_NODES>;

    BlockNodes() = default;
    BlockNodes(BlockNodes&&) = default;
    BlockNodes& operator=(BlockNodes&&) = default;
    // Copying packed nodes is quick, since they are shared until one of the copies changes.
    BlockNodes(const BlockNodes& other);

    const Node& operator[](std::size_t index) const {
        return all_ ? (*all_)[index] : packed_ ? packed_->kinds[packed_->places[index]] : one_;
    }
    // Returns `f(at)`, where `at(index)` returns a node. In loops this is faster than `operator[]`, because it looks up
    // only once in which form the nodes are kept.
    template <class F>
    auto read(F&& f) const {
        if (all_) return f([all = all_->data()](std::size_t index) { return all[index]; });
        if (packed_) return f([packed = packed_.get()](std::size_t i) { return packed->kinds[packed->places[i]]; });
        return f([one = one_](std::size_t) { return one; });
    }
    // Whether the nodes in this node's row along x are known to be all equal, as they are in most rows. Always false
    // while the nodes aren't packed.
    bool uniform_row(std::size_t index) const {
        if (all_) return false;
        const std::size_t first = index & ~std::size_t{15};
        return !packed_ || std::memcmp(&packed_->places[first], &packed_->places[first + 1], 15) == 0;
    }
    // Returns the nodes for changing them. Until `pack` is called, the block takes its full size.
    All& edit() { return all_ ? *all_ : unpack(); }
    void fill(Node node);
    void pack();
    bool uniform() const { return !all_ && !packed_; }
    std::size_t bytes() const { return all_ ? sizeof(All) : packed_ ? sizeof(Packed) : sizeof(Node); }

    struct Packed {
        std::array<std::uint8_t, BLOCK_NODES> places;  // for each node, its index in `kinds`
        std::array<Node, 256> kinds;
    };
    // The nodes in the form in which they are kept. At most one of these isn't null, and both are null while one node
    // stands for all.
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

// A map block. The fields that are read most often come first and lie together: where there is a lot of land, reading a
// block means waiting for slow memory.
struct Block {
    BlockPos pos;
    // False as long as the land here hasn't been made. Until then, the block holds only nodes that were written here
    // ahead, such as those of trees that reach over from land beside it, and IGNORE everywhere else.
    bool made = false;
    // Whether the light of the nodes has been worked out. The map does it for blocks that come without light.
    bool lit = false;
    // Whether the block's timers, actions and objects run, as they do near players. For a block in the map, change this
    // with `Map::set_active`.
    bool active = false;
    bool changed = false;  // since it was stored; for a block in the map, set it with `Map::mark_changed`
    BlockNodes nodes;
    std::vector<KindCount> kinds;  // in no order

    std::map<std::uint16_t, std::unique_ptr<NodeMeta>> metas;  // by the node's index
    std::map<std::uint16_t, NodeTimer> timers;
    std::vector<StoredObject> objects;  // only while the block is inactive
    bool maybe_changed = false;         // whether the block's entry in `Map::maybe_changed` still counts
    std::uint64_t last_change = 0;      // the value of `Map::changes` when the nodes came into memory or last changed
    int changes_for_liquids = 0;        // changes to nodes since Liquids last looked, counted up to a limit
    std::int64_t left_at = 0;           // the time from which `ActiveArea::UNLOAD_DELAY` counts
    // For an inactive block: until when block actions have run in it. -1 in a block that is just being made.
    std::int64_t acted_until = -1;
    bool new_to_actions = true;  // load actions still have to run as in a new block

    // Whether the block has nodes of a set. `wanted` is the table of that set.
    bool holds(const std::vector<char>& wanted) const {
        return std::any_of(kinds.begin(), kinds.end(), [&](const KindCount& kind) { return wanted[kind.id]; });
    }
    // Adds `change` to the count of a node type. Returns true when the block had no such nodes before or has none left.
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
