#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <queue>
#include <utility>
#include <vector>

#include "engine/base/clock.h"
#include "engine/content/registry.h"
#include "engine/world/block_table.h"

namespace hearthvale {

class Light;
class VoxelBuffer;

// The nodes in memory, with their metadata and timers. Reading loads nothing: a place that isn't
// in memory reads as IGNORE, and writing there does nothing.
class Map {
public:
    Map(Registry& content, const Clock& clock);
    ~Map();

    Node get(Pos pos) const;
    // Whether its nodes can be read and set.
    bool loaded(Pos pos) const {
        const Block* b = block(BlockPos::of(pos));
        return b != nullptr && b->made && in_world(pos);
    }
    const std::string& name(Pos pos) const { return content_.name(get(pos).id); }
    const ItemDef& def(Pos pos) const { return content_.node(get(pos).id); }

    // Puts another node there, with all callbacks, which may change further nodes: `on_destruct` of
    // the old node while its metadata still reads; then the node is written and metadata and timer
    // are gone; then `after_destruct`; then `on_construct` of the new node, unless the place no
    // longer holds it. IGNORE can't be put anywhere.
    void set(Pos pos, Node node);
    void remove(Pos pos) { set(pos, AIR); }
    // Changes type and `param2` only: no callbacks, and metadata and timer stay.
    void swap(Pos pos, Node node);

    std::uint64_t changes() const { return changes_; }  // grows whenever a node becomes another one
    // Whether that may have happened near a place since `changes()` answered this.
    bool changed_since(std::uint64_t changes, const Box& box) const;

    // The node's metadata, made when it has none. It stays valid until the end of the step, even
    // when the node goes. Of a place that isn't in memory, its stored block is loaded.
    NodeMeta& meta(Pos pos);
    const NodeMeta* find_meta(Pos pos) const;   // null when the node has none
    std::vector<Pos> with_meta(Box box) const;  // by z, then y, then x

    // One timer a node; starting it again replaces it. It runs out in the next step at the earliest.
    void start_timer(Pos pos, double seconds);
    void stop_timer(Pos pos);
    std::optional<double> timer_left(Pos pos) const;

    // The nearest node of the set within `radius` on each axis: by straight distance, among equals
    // the lowest x, then y, then z.
    std::optional<Pos> find_near(Pos centre, int radius, const NodeSet& nodes, bool with_centre = false) const;
    std::vector<Pos> find_in(Box box, const NodeSet& nodes) const;  // by x, then y, then z
    // The same in any order, one by one, while nothing changes them: much faster where many are found.
    void for_each_in(Box box, const NodeSet& nodes, const std::function<void(Pos)>& f) const;
    std::vector<Pos> find_under_air(Box box, const NodeSet& nodes) const;
    std::map<NodeId, int> count_in(Box box) const;

    // The light at a place, 0 to 15, or the sky's part of it alone: now, or at a time of day. Nothing
    // where nothing is loaded.
    std::optional<int> light(Pos pos) const { return light(pos, clock_.time_of_day()); }
    std::optional<int> light(Pos pos, double time_of_day) const;
    std::optional<int> natural_light(Pos pos) const { return natural_light(pos, clock_.time_of_day()); }
    std::optional<int> natural_light(Pos pos, double time_of_day) const;

    // Writes a buffer's nodes without callbacks; metadata and timers stay, light follows, and
    // liquids wake up. What lies in terrain that isn't made yet waits there.
    void write(const VoxelBuffer& buffer);

    // ---- For the rooms of the engine.

    Block* block(BlockPos pos) const { return blocks_.find(pos); }
    // Whether boxes of nodes in a block reach out of their cells.
    bool reaches_out(BlockPos pos) const { return blocks_.reaches_out(pos); }
    std::vector<Block*> blocks() const { return blocks_.all(); }  // in no order
    // In place of a waiting one, if there is. Its light joins that of its neighbours.
    Block& add_block(std::unique_ptr<Block> block);
    // The same for new land that was lit together.
    void add_blocks(std::vector<std::unique_ptr<Block>> blocks);
    // Those that have come into memory since the last call.
    std::vector<BlockPos> take_arrived() { return std::exchange(arrived_, {}); }
    // Loads a stored block that isn't in memory; null when there is none.
    Block* load(BlockPos pos);
    std::function<std::unique_ptr<Block>(BlockPos)> load_stored;

    void remove_block(BlockPos pos);

    struct Region {
        std::vector<Block*> blocks;  // the awake ones, by place
        // For each periodic action those of them that hold its nodes. It is gone when blocks or what they hold have
        // changed; `BlockActions` looks again then.
        std::vector<std::vector<Block*>> sought;
    };
    using Regions = std::map<BlockPos, Region>;
    Regions& active() { return active_; }
    void set_active(Block& block, bool active);
    // A region has 16 blocks a side. The one in the middle of the world reaches as far to all sides.
    static constexpr BlockPos region(BlockPos p) { return {(p.x + 8) >> 4, (p.y + 8) >> 4, (p.z + 8) >> 4}; }

    void mark_changed(Block& block) {
        block.changed = true;
        note(block);
    }
    // What may have to be stored, the oldest first. Who stores a block takes back its `noted`.
    struct Noted {
        std::int64_t since;
        BlockPos pos;
    };
    std::deque<Noted>& noted() { return noted_; }

    // Whether the sun reaches a place when nothing above it is in memory.
    std::function<bool(Pos)> open_sky = [](Pos) { return true; };
    // Works out the light of all that has changed. Reading light does so by itself; call it before
    // blocks are stored.
    void settle_light();

    // While the callbacks of a new chunk run: blocks into which they write count as new again.
    bool making_land = false;
    // Awake blocks to which that has happened since the last call.
    std::vector<BlockPos> take_renewed() { return std::exchange(renewed_, {}); }
    // Told after a node's type has changed by any way but a buffer.
    std::function<void(Pos)> node_changed;
    // Told after a buffer was written or a block has come into memory.
    std::function<void(Box)> area_changed;

    void run_timers();
    // The block has become active: its timers run out from now on.
    void wake_timers(const Block& block);
    void end_step();  // frees what was kept until now

private:
    Block& take_in(std::unique_ptr<Block> block);
    void arrived(Box area);
    void write_node(Block& block, Pos pos, Node node);
    void holds_others(const Block& block);
    void changed_by_game(Block& block);
    void note(Block& block) {
        if (!std::exchange(block.noted, true)) noted_.push_back({clock_.now(), block.pos});
    }
    struct Due {
        std::int64_t at;
        Pos pos;
        std::int64_t started;
        auto operator<=>(const Due&) const = default;
    };

    Registry& content_;
    const Clock& clock_;
    BlockTable blocks_;
    Regions active_;
    std::vector<BlockPos> arrived_, renewed_;
    std::deque<Noted> noted_;
    std::uint64_t changes_ = 0;
    // All timers of active blocks, the next to run out on top. Some have been stopped meanwhile.
    std::priority_queue<Due, std::vector<Due>, std::greater<>> timers_;
    std::deque<Due> run_out_;  // they have their turn, a part in each step,
    std::size_t at_once_ = 0;  // so many
    std::vector<std::unique_ptr<NodeMeta>> removed_metas_;
    std::unique_ptr<Light> light_;
};

}  // namespace hearthvale
