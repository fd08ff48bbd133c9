/*
 * Keeps the blocks that are in memory and gives access to their nodes, metadata, timers and light.
 * Blocks enter through `take_in` and are then announced to the light and the `area_changed`
 * callback. Single nodes are changed through `write_node` and whole areas through `write`; both
 * keep the counts of node types, the light and the change numbers in line with the nodes. The
 * change numbers come from one counter, so a caller can remember a number and ask later whether an
 * area has changed since. Metadata that is removed lives on until `end_step`.
 */
#include "engine/world/map.h"

#include <algorithm>

#include "engine/world/light.h"
#include "engine/world/voxel_buffer.h"

namespace hearthvale {

Map::Map(Registry& content, const Clock& clock)
    : content_(content), clock_(clock), light_(std::make_unique<Light>(*this, content)) {}
// Defaulted here, where light.h is included, because deleting the `Light` needs its full type.
Map::~Map() = default;

// ---- Blocks

Block& Map::add_block(std::unique_ptr<Block> block) {
    Block& added = take_in(std::move(block));
    if (added.made) announce(added.pos.box());
    return added;
}

// Takes in the whole group before announcing any of it, so that the light and the callback already
// find the neighbouring blocks.
void Map::add_blocks(std::vector<std::unique_ptr<Block>> blocks) {
    if (blocks.empty()) return;
    std::vector<BlockPos> places;
    Box area = blocks.front()->pos.box();
    for (auto& block : blocks) {
        const Box box = take_in(std::move(block)).pos.box();
        places.push_back(BlockPos::of(box.min));
        area = area.with(box);
    }
    // Two blocks side by side fill their common box and are announced as one area. Two that touch
    // only at a corner span a box of eight blocks, so they are announced one by one.
    if (area.volume() == places.size() * BLOCK_NODES)
        announce(area);
    else  // the blocks don't fill the area
        for (const BlockPos pos : places) announce(pos.box());
}

// To be called when blocks have come into memory, with an area as `Light::area_added` needs it.
void Map::announce(Box area) {
    light_->area_added(area);
    if (area_changed) area_changed(area);
}

// Puts a block into the map without announcing it, and replaces a block that is already at its
// position.
Block& Map::take_in(std::unique_ptr<Block> block) {
    Block& added = *block;
    added.last_change = ++changes_;
    if (added.acted_until < 0) added.acted_until = clock_.later(0);
    // Objects, metadata and timers from before the land was made stay.
    if (Block* waiting = this->block(added.pos)) {
        // `active_` holds plain pointers to blocks, so the old block has to leave it before it is
        // removed.
        set_active(*waiting, false);
        std::move(waiting->objects.begin(), waiting->objects.end(), std::back_inserter(added.objects));
        // `merge` doesn't move an entry whose index is already taken, so where both blocks have
        // one, that of the arriving block stays.
        added.metas.merge(waiting->metas);
        added.timers.merge(waiting->timers);
        blocks_.remove(added.pos);
    }
    blocks_.add(std::move(block));
    arrived_.push_back(added.pos);
    if (added.changed) note(added);
    // The flag is cleared first, because `set_active` returns at once when the block already has
    // the wanted state, and the block would then be missing from `active_`.
    if (std::exchange(added.active, false)) set_active(added, true);
    kinds_changed(added);
    return added;
}

void Map::remove_block(BlockPos pos) {
    Block* leaving = block(pos);
    if (leaving == nullptr) return;
    set_active(*leaving, false);
    blocks_.remove(pos);
}

// Each region lists its active blocks in order of position, and its entry goes when the last of
// them does. `by_action` is emptied whenever the list changes.
void Map::set_active(Block& block, bool active) {
    if (std::exchange(block.active, active) == active) return;
    const auto region = active_.try_emplace(Map::region(block.pos)).first;
    region->second.by_action.clear();
    std::vector<Block*>& blocks = region->second.blocks;
    const auto place = std::lower_bound(blocks.begin(), blocks.end(), &block,
                                        [](const Block* a, const Block* b) { return a->pos < b->pos; });
    if (active)
        blocks.insert(place, &block);
    else
        blocks.erase(place);
    if (blocks.empty()) active_.erase(region);
}

// Returns the block in memory, or else brings in the stored one, which announces it and so can run
// callbacks. Returns null when there is neither.
Block* Map::load(BlockPos pos) {
    if (Block* here = block(pos)) return here;
    auto stored = load_stored ? load_stored(pos) : nullptr;
    if (!stored) return nullptr;
    return &add_block(std::move(stored));
}

// ---- Nodes

Node Map::get(Pos pos) const {
    const Block* b = block(BlockPos::of(pos));
    return b != nullptr && b->made ? b->nodes[static_cast<std::size_t>(block_index(pos))] : Node();
}

// A block that isn't in memory counts as changed. With a `last_change` of 7, a block has changed
// since 6 but not since 7.
bool Map::changed_since(std::uint64_t changes, const Box& box) const {
    bool changed = false;
    for_each_block(box, [&](BlockPos pos) {
        const Block* b = block(pos);
        changed = changed || b == nullptr || b->last_change > changes;
    });
    return changed;
}

void Map::mark_nodes_changed(Block& b) {
    mark_changed(b);
    // The flag lets a block into `renewed_` only once, however many of its nodes change before the
    // flag is cleared.
    if (!making_land || std::exchange(b.new_to_actions, true)) return;
    if (b.active) renewed_.push_back(b.pos);
}

// To be called when a block has gained or lost types of nodes.
void Map::kinds_changed(const Block& block) {
    // This reads `block.kinds`, so the counts have to be up to date before the call.
    blocks_.set_reaches_out(block.pos, std::any_of(block.kinds.begin(), block.kinds.end(), [&](const KindCount& kind) {
                                return content_.traits(kind.id).oversized;
                            }));
    if (block.active) active_.at(region(block.pos)).by_action.clear();
}

void Map::write_node(Block& b, Pos pos, Node node) {
    const auto index = static_cast<std::size_t>(block_index(pos));
    const Node old = b.nodes[index];
    // Comes before the comparison, so writing an equal node marks the block too.
    mark_nodes_changed(b);
    if (old == node) return;
    // `param1` holds the light, which belongs to the position and not to the node that is written.
    node.param1 = old.param1;
    b.nodes.edit()[index] = node;
    b.last_change = ++changes_;
    // A change of `param2` alone ends here, without new counts, light or `node_changed`. That is
    // why `Liquids::flow` calls `wake` itself.
    if (old.id == node.id) return;
    // Both counts must be updated, so the calls aren't placed in the condition, where `||` could
    // skip the second.
    const bool old_gone = b.count(old.id, -1), is_new = b.count(node.id, 1);
    if (old_gone || is_new) kinds_changed(b);
    if (!content_.traits(old.id).same_light(content_.traits(node.id))) light_->node_changed(pos);
    if (node_changed) node_changed(pos);
}

// Replaces a node with all that belongs to it: `on_destruct` runs while the old node is still
// there, then its metadata and timer go, and `after_destruct` and `on_construct` follow. Does
// nothing for IGNORE or where the position isn't loaded.
void Map::set(Pos pos, Node node) {
    if (node.id == IGNORE || !loaded(pos)) return;
    Block* b = block(BlockPos::of(pos));
    const Node old = get(pos);
    const ItemDef& old_def = content_.node(old.id);
    if (old_def.on_destruct) old_def.on_destruct(pos);

    const auto index = static_cast<std::uint16_t>(block_index(pos));
    write_node(*b, pos, node);
    if (const auto meta = b->metas.find(index); meta != b->metas.end()) {
        // Moved and not deleted, so that a reference from `meta` stays valid until the end of the
        // step.
        removed_metas_.push_back(std::move(meta->second));
        b->metas.erase(meta);
    }
    b->timers.erase(index);

    if (old_def.after_destruct) old_def.after_destruct(pos, old);
    const ItemDef& def = content_.node(node.id);
    // `after_destruct` may have put another node here, which then had its own `on_construct`.
    if (def.on_construct && get(pos).id == node.id) def.on_construct(pos);
}

// Unlike `set`, this keeps metadata and timer and doesn't call the callbacks of the node
// definitions.
void Map::swap(Pos pos, Node node) {
    if (node.id != IGNORE && loaded(pos)) write_node(*block(BlockPos::of(pos)), pos, node);
}

// ---- Metadata

NodeMeta& Map::meta(Pos pos) {
    Block* b = load(BlockPos::of(pos));
    if (b == nullptr) {
        // There is no block that could keep the metadata, so it is dropped at the end of the step.
        removed_metas_.push_back(std::make_unique<NodeMeta>(content_));
        return *removed_metas_.back();
    }
    note(*b);  // the caller may change the metadata until the end of the step
    auto& meta = b->metas[static_cast<std::uint16_t>(block_index(pos))];
    // `operator[]` adds a null pointer when the position had no metadata.
    if (!meta) meta = std::make_unique<NodeMeta>(content_);
    return *meta;
}

// Doesn't load the block, and treats empty metadata as none, so a mere call of `meta` doesn't make
// a position count as having some.
const NodeMeta* Map::find_meta(Pos pos) const {
    const Block* b = block(BlockPos::of(pos));
    if (b == nullptr) return nullptr;
    const auto it = b->metas.find(static_cast<std::uint16_t>(block_index(pos)));
    return it == b->metas.end() || it->second->empty() ? nullptr : it->second.get();
}

std::vector<Pos> Map::with_meta(Box box) const {
    std::vector<Pos> found;
    blocks_.for_each_in(box, [&](const Block& b) {
        const Box part = b.pos.box().intersection(box);
        // The bounds only narrow the search. Indexes between those of the two corners can also
        // belong to nodes outside the part, so each position is checked again.
        const auto end = b.metas.upper_bound(static_cast<std::uint16_t>(block_index(part.max)));
        for (auto it = b.metas.lower_bound(static_cast<std::uint16_t>(block_index(part.min))); it != end; ++it)
            if (const Pos pos = b.pos.corner() + block_offset(it->first); !it->second->empty() && part.contains(pos))
                found.push_back(pos);
    });
    std::sort(found.begin(), found.end(), [](Pos a, Pos b) { return Pos{a.z, a.y, a.x} < Pos{b.z, b.y, b.x}; });
    return found;
}

// ---- Timers

void Map::start_timer(Pos pos, double seconds) {
    Block* b = block(BlockPos::of(pos));
    if (b == nullptr) return;
    const NodeTimer timer{clock_.now(), clock_.later(seconds)};
    b->timers[static_cast<std::uint16_t>(block_index(pos))] = timer;
    // An earlier timer at this position keeps its entry in the queue. `run_timers` skips that
    // entry, as its times no longer match those in the block.
    timers_.push({timer.due, pos, timer.started});
    mark_changed(*b);
}

void Map::stop_timer(Pos pos) {
    Block* b = block(BlockPos::of(pos));
    if (b != nullptr && b->timers.erase(static_cast<std::uint16_t>(block_index(pos))) != 0) mark_changed(*b);
}

// Gives 0 for a timer that has run out but still waits for its turn, and nullopt where there is
// none.
std::optional<double> Map::timer_left(Pos pos) const {
    const Block* b = block(BlockPos::of(pos));
    if (b == nullptr) return {};
    const auto it = b->timers.find(static_cast<std::uint16_t>(block_index(pos)));
    if (it == b->timers.end()) return {};
    return static_cast<double>(std::max<std::int64_t>(0, it->second.due - clock_.now())) / Clock::SECOND;
}

// `run_timers` drops the queue entries of inactive blocks, while the timers stay in the block.
// Here they are queued again.
void Map::wake_timers(const Block& block) {
    for (const auto& [index, timer] : block.timers)
        timers_.push({timer.due, block.pos.corner() + block_offset(index), timer.started});
}

void Map::run_timers() {
    // Timers that were started together would always run out together, so they are spread over several steps.
    constexpr std::size_t FEW = 200, STEPS = 10;
    if (run_out_.empty()) at_once_ = FEW;
    for (; !timers_.empty() && timers_.top().at <= clock_.now(); timers_.pop()) run_out_.push_back(timers_.top());
    // The number only grows until the backlog is gone. With 5000 timers it is 501, which takes ten
    // steps; with 1000 it stays at 200, which takes five.
    at_once_ = std::max(at_once_, run_out_.size() / STEPS + 1);
    for (std::size_t left = at_once_; left > 0 && !run_out_.empty(); --left) {
        const auto [at, pos, started] = run_out_.front();
        run_out_.pop_front();
        Block* b = block(BlockPos::of(pos));
        if (b == nullptr || !b->active) continue;
        const auto index = static_cast<std::uint16_t>(block_index(pos));
        // The timer may have been stopped or started again since.
        const auto it = b->timers.find(index);
        if (it == b->timers.end() || it->second.due != at || it->second.started != started) continue;
        // Erased before the callback runs, so that a timer found afterwards is one the callback
        // has started.
        b->timers.erase(it);
        mark_changed(*b);
        const ItemDef& def = this->def(pos);
        if (!def.on_timer) continue;
        const double elapsed = static_cast<double>(clock_.now() - started) / Clock::SECOND;
        // Repeats with the original length, not the elapsed time. A timer set for 5 seconds that
        // runs after 5.2 gets 5 again, counted from now.
        if (def.on_timer(pos, elapsed) && !b->timers.contains(index))
            start_timer(pos, static_cast<double>(at - started) / Clock::SECOND);
    }
}

// ---- Searches

void Map::for_each_in(Box box, const NodeSet& nodes, const std::function<void(Pos)>& f) const {
    const std::vector<char>& wanted = nodes.table(content_);
    // Blocks that are missing or not made have no nodes to search, so their positions are reported
    // here when IGNORE is wanted.
    if (wanted[IGNORE])
        for_each_block(box, [&](BlockPos at) {
            if (const Block* b = block(at); b == nullptr || !b->made) at.box().intersection(box).for_each(f);
        });
    blocks_.for_each_in(box, [&](const Block& b) {
        if (!b.made || !b.holds(wanted)) return;
        const Box part = b.pos.box().intersection(box);
        b.nodes.read([&](auto node_at) {
            for (int z = part.min.z; z <= part.max.z; ++z)
                for (int y = part.min.y; y <= part.max.y; ++y) {
                    const auto row = static_cast<std::size_t>(block_index({part.min.x, y, z}));
                    // One look is enough for a row of equal nodes.
                    if (b.nodes.uniform_row(row) && !wanted[node_at(row).id]) continue;
                    for (int x = part.min.x; x <= part.max.x; ++x)
                        if (wanted[node_at(static_cast<std::size_t>(block_index({x, y, z}))).id]) f(Pos{x, y, z});
                }
        });
    });
}

// Searches a cube, so radius 2 also finds a node at offset (2, 2, 2), whose squared distance is
// 12. Of equally near nodes the smallest position wins, whatever order the blocks are visited in.
std::optional<Pos> Map::find_near(Pos centre, int radius, const NodeSet& nodes, bool with_centre) const {
    std::optional<Pos> best;
    int best_distance = 0;
    for_each_in(Box::around(centre, radius), nodes, [&](Pos p) {
        if (p == centre && !with_centre) return;
        const Pos d = p - centre;
        const int distance = d.x * d.x + d.y * d.y + d.z * d.z;
        if (best && (distance > best_distance || (distance == best_distance && p > *best))) return;
        best = p;
        best_distance = distance;
    });
    return best;
}

std::vector<Pos> Map::find_in(Box box, const NodeSet& nodes) const {
    std::vector<Pos> found;
    for_each_in(box, nodes, [&](Pos p) { found.push_back(p); });
    // The search goes block by block, so its order depends on the block borders until it is
    // sorted.
    std::sort(found.begin(), found.end());
    return found;
}

std::vector<Pos> Map::find_under_air(Box box, const NodeSet& nodes) const {
    auto found = find_in(box, nodes);
    std::erase_if(found, [&](Pos p) { return get(p.above()).id != AIR; });
    return found;
}

std::map<NodeId, int> Map::count_in(Box box) const {
    std::map<NodeId, int> counts;
    box.for_each([&](Pos p) { ++counts[get(p).id]; });
    return counts;
}

// ---- Light

void Map::settle_light() { light_->settle(); }

std::optional<int> Map::light(Pos pos, double time_of_day) const {
    // Comes first because it settles the light, which `param1` is read from afterwards.
    const auto natural = natural_light(pos, time_of_day);
    return natural ? std::optional(std::max(*natural, lamp_light(get(pos).param1))) : std::nullopt;
}

std::optional<int> Map::natural_light(Pos pos, double time_of_day) const {
    light_->settle();
    const Node node = get(pos);
    if (node.id == IGNORE) return {};
    // At night there is 4/15 of the daylight and by day all of it, with a linear change between them.
    const double noon_distance = std::abs(time_of_day - 0.5);
    // The factor is full from 0.25 to 0.75 and lowest before 0.2 and after 0.8. At 0.225 it is
    // 9.5/15, so a sky light of 15 gives 9.
    const double daylight = std::clamp((0.3 - noon_distance) / 0.05, 0.0, 1.0) * 11 / 15 + 4.0 / 15;
    // The small addition evens out rounding errors, so that a full 15 stays 15.
    return static_cast<int>(sky_light(node.param1) * daylight + 1e-9);
}

// ---- Buffers

void Map::write(const VoxelBuffer& buffer) {
    const BlockNodes nothing;
    std::vector<Box> changed;
    for_each_block(buffer.area(), [&](BlockPos at) {
        const Box part = at.box().intersection(buffer.area());
        Block* b = block(at);
        // Loads a block only if the buffer has something to put there. After loading, the nodes
        // are compared again, as the stored ones may already be equal.
        if (b == nullptr && buffer.differs(nothing, part)) b = load(at);
        if (!buffer.differs(b != nullptr ? b->nodes : nothing, part)) return;
        if (b == nullptr) {
            auto waiting = std::make_unique<Block>();
            waiting->pos = at;
            b = &add_block(std::move(waiting));
        }
        BlockNodes::All& nodes = b->nodes.edit();
        std::vector<Pos> other_light;
        for (int z = part.min.z; z <= part.max.z; ++z)
            for (int y = part.min.y; y <= part.max.y; ++y) {
                std::size_t from = buffer.index({part.min.x, y, z});
                for (int x = part.min.x; x <= part.max.x; ++x, ++from) {
                    const Node node(buffer.ids[from], buffer.param2[from]);
                    Node& place = nodes[static_cast<std::size_t>(block_index({x, y, z}))];
                    // IGNORE in the buffer leaves the node as it is.
                    if (node.id == IGNORE || place == node) continue;
                    if (b->made && !content_.traits(place.id).same_light(content_.traits(node.id)))
                        other_light.push_back({x, y, z});
                    // `param1` isn't copied, so the light stays until `Light` works it out anew.
                    place.id = node.id;
                    place.param2 = node.param2;
                }
            }
        b->last_change = ++changes_;
        mark_nodes_changed(*b);
        // The loop changed nodes without counting them, and `kinds_changed` needs the new counts.
        b->count_all();
        kinds_changed(*b);
        light_->nodes_changed(*b, other_light);
        changed.push_back(part);
    });
    if (!area_changed) return;
    // Called when the whole buffer is written, so that a callback doesn't see half of it.
    // `node_changed` isn't called for these nodes.
    for (const Box& part : changed) area_changed(part);
}

// References to metadata removed during the step, or handed out where no block was found, end
// here.
void Map::end_step() { removed_metas_.clear(); }

}  // namespace hearthvale
