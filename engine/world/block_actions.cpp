#include "engine/world/block_actions.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace hearthvale {
namespace {

// How often an interval has ended after one moment and up to another. It counts from the world's
// beginning, so that a long interval ends also for who never plays that long at a time.
std::int64_t runs_between(std::int64_t after, std::int64_t until, double interval) {
    const auto length = std::max<std::int64_t>(1, std::llround(interval * Clock::SECOND));
    return until / length - after / length;
}

}  // namespace

BlockActions::BlockActions(Map& map, Registry& content, const Clock& clock)
    : map_(map), content_(content), clock_(clock) {}

std::string BlockActions::start(const std::optional<std::string>& known) {
    last_step_ = clock_.now();
    random_.reseed(static_cast<std::uint64_t>(clock_.now()));  // another sequence after each start
    if (known) from_value(Value::parse(*known).value_or(Value()), known_since_);
    // A new world has always known what it begins with.
    for (const LoadAction& action : at_load_) known_since_.emplace(action.name, known ? clock_.now() : -1);
    return to_value(known_since_).serialize();
}

void BlockActions::activate(Block& block) {
    const bool fresh = std::exchange(block.fresh, false);
    const std::int64_t acted_until = std::exchange(block.acted_until, last_step_);
    const bool is_new = acted_until < 0;
    for (const LoadAction& action : at_load_) {
        const bool is_older = !is_new && acted_until <= known_since_.at(action.name);
        if (action.run_at_every_load || is_older || (fresh && !action.only_stored_before)) run(action, block);
    }
    if (is_new) return;
    for (const PeriodicAction& action : periodic_)
        if (action.catch_up) run(action, {&block}, runs_between(acted_until, last_step_, action.interval));
}

void BlockActions::step() {
    const std::int64_t before = std::exchange(last_step_, clock_.now());
    std::vector<Block*> active;
    bool work = std::any_of(periodic_.begin(), periodic_.end(), [&](const PeriodicAction& action) {
        return runs_between(before, last_step_, action.interval) > 0;
    });
    for (const auto& [_, block] : map_.blocks()) {
        if (block->active) active.push_back(block.get());
        work = work || (block->active && block->fresh);
        // For a new one it is the time at which it was made.
        if (block->active || (block->made && block->acted_until < 0)) block->acted_until = last_step_;
    }
    if (!work) return;  // most steps fall between all intervals
    std::sort(active.begin(), active.end(), [](const Block* a, const Block* b) { return a->pos < b->pos; });

    for (Block* block : active) {
        if (!std::exchange(block->fresh, false)) continue;
        for (const LoadAction& action : at_load_)
            if (!action.run_at_every_load && !action.only_stored_before) run(action, *block);
    }
    for (const PeriodicAction& action : periodic_) {
        const std::int64_t runs = runs_between(before, last_step_, action.interval);
        run(action, active, action.catch_up ? runs : std::min<std::int64_t>(runs, 1));
    }
}

std::vector<BlockActions::Drawn> BlockActions::draw(const std::vector<Block*>& blocks, const NodeSet& nodes, int chance,
                                                    std::int64_t runs) {
    std::vector<Drawn> drawn;
    const std::vector<char>& wanted = nodes.table(content_);
    // Drawing for each node takes long where one in thousands is meant. So the nodes of all blocks
    // in question count as one row, and the next one is drawn by how far away it is.
    const double missed = static_cast<double>(runs) * std::log1p(-1.0 / std::max(1, chance));
    const auto passed_over = [&] {
        return chance <= 1 ? 0 : static_cast<std::int64_t>(std::log(1 - random_.fraction()) / missed);
    };
    std::int64_t next = passed_over();
    for (Block* block : blocks) {
        if (std::none_of(block->kinds.begin(), block->kinds.end(), [&](KindCount k) { return wanted[k.id]; })) continue;
        for (; next < BLOCK_NODES; next += 1 + passed_over())
            if (wanted[block->nodes[static_cast<std::size_t>(next)].id])
                drawn.push_back({block, static_cast<int>(next)});
        next -= BLOCK_NODES;
    }
    return drawn;
}

void BlockActions::run(const PeriodicAction& action, const std::vector<Block*>& blocks, std::int64_t runs) {
    if (runs <= 0) return;
    const Block* counted = nullptr;
    ActiveObjects objects;
    // All are drawn before the first callback, so that nothing spreads on within one run.
    for (const auto& [block, index] : draw(blocks, action.nodenames, action.chance, runs)) {
        const Node node = block->nodes[static_cast<std::size_t>(index)];
        const Pos pos = block->pos.corner() + block_offset(index);
        // An earlier callback may have changed it.
        if (!belongs(node, action.nodenames) || !has_neighbor(pos, action.neighbors)) continue;
        if (std::exchange(counted, block) != block) objects = count_objects(block->pos);
        action.action(pos, node, objects);
    }
}

void BlockActions::run(const LoadAction& action, Block& block) {
    for (const auto& [_, index] : draw({&block}, action.nodenames, 1, 1)) {
        const Node node = block.nodes[static_cast<std::size_t>(index)];
        if (belongs(node, action.nodenames)) action.action(block.pos.corner() + block_offset(index), node);
    }
}

bool BlockActions::has_neighbor(Pos pos, const NodeSet& nodes) const {
    if (nodes.empty()) return true;
    const std::vector<char>& wanted = nodes.table(content_);
    for (int z = -1; z <= 1; ++z)
        for (int y = -1; y <= 1; ++y)
            for (int x = -1; x <= 1; ++x)
                if (const Pos side{x, y, z}; side != Pos{} && wanted[map_.get(pos + side).id]) return true;
    return false;
}

}  // namespace hearthvale
