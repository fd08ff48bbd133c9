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

// The nodes in memory, with their metadata and timers. Reading nodes never loads land: a position that isn't in memory
// reads as IGNORE, and `set` does nothing there.
class Map {
public:
    Map(Registry& content, const Clock& clock);
    ~Map();

    Node get(Pos pos) const;
    // Whether the node at this position can be read and set.
    bool loaded(Pos pos) const {
        const Block* b = block(BlockPos::of(pos));
        return b != nullptr && b->made && in_world(pos);
    }
    const std::string& name(Pos pos) const { return content_.name(get(pos).id); }
    const ItemDef& def(Pos pos) const { return content_.node(get(pos).id); }

    // Replaces a node, with all callbacks, which may change further nodes. First, `on_destruct` of the old node is
    // called, which can still read the metadata. Then the new node is written, and the metadata and timer are removed.
    // Then come `after_destruct` of the old node and, unless the node has been replaced again, `on_construct` of the
    // new one. IGNORE can't be set.
    void set(Pos pos, Node node);
    void remove(Pos pos) { set(pos, AIR); }
    // Changes only the type and `param2` of a node, without callbacks. Metadata and timer stay.
    void swap(Pos pos, Node node);

    std::uint64_t changes() const { return changes_; }  // grows whenever nodes change
    // Whether nodes in or near the box may have changed since `changes()` returned this number.
    bool changed_since(std::uint64_t changes, const Box& box) const;

    // Returns the node's metadata, which is created if there is none. It stays valid until the end of the step, even if
    // the node is removed. If the position isn't in memory, its stored block is loaded.
    NodeMeta& meta(Pos pos);
    const NodeMeta* find_meta(Pos pos) const;   // null when the node has none or an empty one
    std::vector<Pos> with_meta(Box box) const;  // sorted by z, then y, then x

    // Each node can have one timer, and starting it again replaces it. It runs out in the next step at the earliest.
    void start_timer(Pos pos, double seconds);
    void stop_timer(Pos pos);
    std::optional<double> timer_left(Pos pos) const;

    // Returns the node of the set that is nearest to `centre` in a straight line, among those within `radius` on each
    // axis. A tie goes to the lowest x, then y, then z. The node at `centre` only counts with `with_centre`.
    std::optional<Pos> find_near(Pos centre, int radius, const NodeSet& nodes, bool with_centre = false) const;
    std::vector<Pos> find_in(Box box, const NodeSet& nodes) const;  // sorted by x, then y, then z
    // Calls `f` for each node that `find_in` would return, in any order. `f` must not change nodes. For many nodes this
    // is much faster than `find_in`.
    void for_each_in(Box box, const NodeSet& nodes, const std::function<void(Pos)>& f) const;
    std::vector<Pos> find_under_air(Box box, const NodeSet& nodes) const;
    std::map<NodeId, int> count_in(Box box) const;

    // These return the light at a position, from 0 to 15, now or at a time of day. `natural_light` leaves out the light
    // of lamps. The result is nullopt when the position isn't in memory.
    std::optional<int> light(Pos pos) const { return light(pos, clock_.time_of_day()); }
    std::optional<int> light(Pos pos, double time_of_day) const;
    std::optional<int> natural_light(Pos pos) const { return natural_light(pos, clock_.time_of_day()); }
    std::optional<int> natural_light(Pos pos, double time_of_day) const;

    // Writes the nodes of a buffer, without callbacks. Metadata and timers stay, light is updated, and liquids start to
    // flow. Nodes in land that hasn't been made yet are kept, and put into it later where it leaves room.
    void write(const VoxelBuffer& buffer);

    // ---- For other parts of the engine.

    Block* block(BlockPos pos) const { return blocks_.find(pos); }
    // Whether the block has nodes whose boxes reach out of their unit cubes.
    bool reaches_out(BlockPos pos) const { return blocks_.reaches_out(pos); }
    std::vector<Block*> blocks() const { return blocks_.all(); }  // in no order
    // Adds a block, in place of one that isn't `made` if there is one. Light then crosses the borders around it.
    Block& add_block(std::unique_ptr<Block> block);
    // Adds blocks of new land whose light was worked out together.
    void add_blocks(std::vector<std::unique_ptr<Block>> blocks);
    // Returns the positions of all blocks that have come into memory since the last call.
    std::vector<BlockPos> take_arrived() { return std::exchange(arrived_, {}); }
    // Returns a block, after loading it if it isn't in memory. Returns nullptr when it isn't stored either.
    Block* load(BlockPos pos);
    std::function<std::unique_ptr<Block>(BlockPos)> load_stored;

    void remove_block(BlockPos pos);

    struct Region {
        std::vector<Block*> blocks;  // the active ones, sorted by position
        // For each periodic action, the blocks that hold its nodes. This list is emptied whenever it may be out of
        // date, and `BlockActions` then fills it again.
        std::vector<std::vector<Block*>> by_action;
    };
    using Regions = std::map<BlockPos, Region>;
    Regions& active() { return active_; }
    void set_active(Block& block, bool active);
    // Returns the region of a block. Regions are cubes of 16 blocks a side, and the middle one is centred on 0,0,0.
    static constexpr BlockPos region(BlockPos p) { return {(p.x + 8) >> 4, (p.y + 8) >> 4, (p.z + 8) >> 4}; }

    void mark_changed(Block& block) {
        block.changed = true;
        note(block);
    }
    // Blocks that may have to be stored, with the time since when. The one that has waited longest comes first. Whoever
    // stores a block has to reset `Block::maybe_changed`.
    struct MaybeChanged {
        std::int64_t since;
        BlockPos pos;
    };
    std::deque<MaybeChanged>& maybe_changed() { return maybe_changed_; }

    // Whether sunlight reaches a position above which nothing is in memory.
    std::function<bool(Pos)> open_sky = [](Pos) { return true; };
    // Works out the light after changes. Functions that return light call it themselves. It has to be called before
    // blocks are stored.
    void settle_light();

    // True while the callbacks for a new chunk run. Blocks that these change become `new_to_actions` again.
    bool making_land = false;
    // Returns the active blocks that have become `new_to_actions` again since the last call.
    std::vector<BlockPos> take_renewed() { return std::exchange(renewed_, {}); }
    // Called after the type of a node has changed, except through a buffer.
    std::function<void(Pos)> node_changed;
    // Called after a buffer has been written or a block has come into memory.
    std::function<void(Box)> area_changed;

    void run_timers();
    // To be called when a block has become active: its timers can run out from then on.
    void wake_timers(const Block& block);
    void end_step();  // frees metadata of removed nodes

private:
    Block& take_in(std::unique_ptr<Block> block);
    void announce(Box area);
    void write_node(Block& block, Pos pos, Node node);
    void kinds_changed(const Block& block);
    void mark_nodes_changed(Block& block);
    void note(Block& block) {
        if (!std::exchange(block.maybe_changed, true)) maybe_changed_.push_back({clock_.now(), block.pos});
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
    std::deque<MaybeChanged> maybe_changed_;
    std::uint64_t changes_ = 0;
    // Timers, the next one to run out on top. Some may have been stopped since, or belong to inactive blocks.
    std::priority_queue<Due, std::vector<Due>, std::greater<>> timers_;
    std::deque<Due> run_out_;  // timers that have run out; each step handles a part of them
    std::size_t at_once_ = 0;  // how many of them in a step
    std::vector<std::unique_ptr<NodeMeta>> removed_metas_;
    std::unique_ptr<Light> light_;
};

}  // namespace hearthvale
