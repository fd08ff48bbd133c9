#include "engine/world/block_actions.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <utility>

namespace hearthvale {
namespace {

// Returns how many intervals have ended after one moment and up to another. They are counted from the world's
// beginning, so that a long interval also ends for somebody who never plays that long at a time.
std::int64_t runs_between(std::int64_t after, std::int64_t until, double interval) {
    const auto length = std::max<std::int64_t>(1, std::llround(interval * Clock::SECOND));
    return until / length - after / length;
}

// Returns by how much an action's intervals are shifted in a region. If they all ended at the same time, the actions
// for the land of many players would all run in the same step. In the middle of the world, the shift is 0.
std::int64_t shift(BlockPos region, std::size_t action) {
    return static_cast<std::int64_t>(std::hash<BlockPos>{}(region) * (action + 1) % (3600 * Clock::SECOND));
}

}  // namespace

BlockActions::BlockActions(Map& map, Registry& content, const Clock& clock)
    : map_(map), content_(content), clock_(clock) {}

std::string BlockActions::start(const std::optional<std::string>& known) {
    last_step_ = clock_.now();
    random_.reseed(static_cast<std::uint64_t>(clock_.now()));  // other random numbers after each start
    if (known) from_value(Value::parse(*known).value_or(Value()), known_since_);
    // In a new world, the actions that exist at its first start have always been known.
    for (const LoadAction& action : at_load_) known_since_.emplace(action.name, known ? clock_.now() : -1);
    return to_value(known_since_).serialize();
}

void BlockActions::activate(Block& block) {
    const bool fresh = std::exchange(block.new_to_actions, false);
    const std::int64_t acted_until = std::exchange(block.acted_until, last_step_);
    for (const LoadAction& action : at_load_) {
        const bool is_older = acted_until <= known_since_.at(action.name);
        if (action.run_at_every_load || is_older || (fresh && !action.only_stored_before)) run(action, block);
    }
    const BlockPos region = Map::region(block.pos);
    for (std::size_t i = 0; i < periodic_.size(); ++i) {
        const std::int64_t shifted = shift(region, i);
        const auto runs = runs_between(acted_until + shifted, last_step_ + shifted, periodic_[i].interval);
        if (runs > 0 && periodic_[i].catch_up && block.holds(periodic_[i].nodenames.table(content_)))
            run(periodic_[i], {{runs, {&block}}});
    }
}

void BlockActions::step() {
    const std::int64_t before = std::exchange(last_step_, clock_.now());
    run_in_renewed_blocks();
    look_up_actions();
    due_runs_.resize(periodic_.size());
    for (auto& [pos, region] : map_.active())
        for (std::size_t i = 0; i < periodic_.size(); ++i) {
            const std::int64_t shifted = shift(pos, i);
            const std::int64_t runs = runs_between(before + shifted, last_step_ + shifted, periodic_[i].interval);
            if (runs == 0) continue;
            if (region.by_action.empty()) find_blocks(region);
            std::vector<DueRuns>& due_runs = due_runs_[i];
            const std::int64_t counted = periodic_[i].catch_up ? runs : 1;
            if (due_runs.empty() || due_runs.back().runs != counted) due_runs.push_back({counted, {}});
            due_runs.back().blocks.insert(due_runs.back().blocks.end(), region.by_action[i].begin(),
                                          region.by_action[i].end());
        }
    for (std::size_t i = 0; i < periodic_.size(); ++i)
        if (const auto due_runs = std::exchange(due_runs_[i], {}); !due_runs.empty()) run(periodic_[i], due_runs);
}

void BlockActions::find_blocks(Map::Region& region) {
    region.by_action.resize(periodic_.size());
    for (Block* block : region.blocks)
        for (std::size_t word = 0; word < words_; ++word) {
            std::uint64_t actions = 0;
            for (const KindCount& kind : block->kinds) actions |= actions_by_node_[kind.id * words_ + word];
            for (; actions != 0; actions &= actions - 1)
                region.by_action[word * 64 + static_cast<std::size_t>(std::countr_zero(actions))].push_back(block);
        }
}

void BlockActions::run_in_renewed_blocks() {
    std::vector<BlockPos> renewed = map_.take_renewed();
    std::sort(renewed.begin(), renewed.end());
    for (const BlockPos pos : renewed) {
        Block* block = map_.block(pos);
        if (block == nullptr || !block->active || !std::exchange(block->new_to_actions, false)) continue;
        for (const LoadAction& action : at_load_)
            if (!action.run_at_every_load && !action.only_stored_before) run(action, *block);
    }
}

void BlockActions::look_up_actions() {
    if (std::exchange(revision_, content_.revision()) != content_.revision()) actions_by_node_.clear();
    words_ = (periodic_.size() + 63) / 64;
    const std::size_t size = content_.node_count() * words_;
    if (actions_by_node_.size() == size) return;
    for (auto& [_, region] : map_.active()) region.by_action.clear();
    const std::size_t known = actions_by_node_.size() / words_;
    actions_by_node_.resize(size, 0);
    for (std::size_t i = 0; i < periodic_.size(); ++i) {
        const std::vector<char>& wanted = periodic_[i].nodenames.table(content_);
        for (std::size_t id = known; id < content_.node_count(); ++id)
            if (wanted[id]) actions_by_node_[id * words_ + i / 64] |= std::uint64_t{1} << i % 64;
    }
}

void BlockActions::draw(const DueRuns& due, const NodeSet& nodes, const NodeSet& neighbors, int chance,
                        std::vector<Drawn>& drawn) {
    const std::vector<char>& wanted = nodes.table(content_);
    // When the chance is one in thousands, a random number for each node takes too long. So the nodes of all blocks are
    // treated as one row, and each random number says how many nodes to skip until the next one that is chosen.
    const double missed = static_cast<double>(due.runs) * std::log1p(-1.0 / std::max(1, chance));
    const auto passed_over = [&] {
        return chance <= 1 ? 0 : static_cast<std::int64_t>(std::log(1 - random_.fraction()) / missed);
    };
    std::int64_t next = passed_over();
    for (Block* block : due.blocks) {
        bool first = true;
        for (; next < BLOCK_NODES; next += 1 + passed_over()) {
            if (!wanted[block->nodes[static_cast<std::size_t>(next)].id]) continue;
            // In most blocks, no node has such a neighbour: leaves, for example, are mostly far from any fire.
            if (std::exchange(first, false) && !may_have_neighbors(*block, neighbors)) {
                next = BLOCK_NODES + passed_over();
                break;
            }
            if (const auto index = static_cast<int>(next); has_neighbor(*block, index, neighbors))
                drawn.push_back({block, index});
        }
        next -= BLOCK_NODES;
    }
}

void BlockActions::run(const PeriodicAction& action, const std::vector<DueRuns>& due_runs) {
    // All nodes are chosen before the first callback, so that nothing spreads further within the same run.
    std::vector<Drawn> drawn;
    for (const DueRuns& due : due_runs) draw(due, action.nodenames, action.neighbors, action.chance, drawn);
    const Block* counted = nullptr;
    int objects_around = 0;
    for (const auto& [block, index] : drawn) {
        const Node node = block->nodes[static_cast<std::size_t>(index)];
        const Pos pos = block->pos.corner() + block_offset(index);
        // An earlier callback may have changed the node or its neighbours.
        if (!belongs(node, action.nodenames) || !has_neighbor(*block, index, action.neighbors)) continue;
        if (std::exchange(counted, block) != block) objects_around = count_objects(block->pos);
        action.action(pos, node, objects_around);
    }
}

void BlockActions::run(const LoadAction& action, Block& block) {
    if (!block.holds(action.nodenames.table(content_))) return;
    std::vector<Drawn> drawn;
    draw({1, {&block}}, action.nodenames, {}, 1, drawn);
    for (const auto& [_, index] : drawn) {
        const Node node = block.nodes[static_cast<std::size_t>(index)];
        if (belongs(node, action.nodenames)) action.action(block.pos.corner() + block_offset(index), node);
    }
}

bool BlockActions::has_neighbor(const Block& block, int index, const NodeSet& nodes) const {
    if (nodes.empty()) return true;
    const std::vector<char>& wanted = nodes.table(content_);
    const Pos pos = block.pos.corner() + block_offset(index);
    bool found = false;
    for_each_block(Box::around(pos, 1), [&](BlockPos at) {
        if (found) return;
        const Block* near = at == block.pos ? &block : map_.block(at);
        const bool known = near != nullptr && near->made;
        at.box().intersection(Box::around(pos, 1)).for_each([&](Pos p) {
            const NodeId id = known ? near->nodes[static_cast<std::size_t>(block_index(p))].id : IGNORE;
            found = found || (wanted[id] && p != pos);
        });
    });
    return found;
}

bool BlockActions::may_have_neighbors(const Block& block, const NodeSet& nodes) const {
    if (nodes.empty()) return true;
    const std::vector<char>& wanted = nodes.table(content_);
    if (block.holds(wanted)) return true;
    bool found = false;
    for_each_block(block.pos.box().grown(1), [&](BlockPos at) {
        if (found) return;
        const Block* near = map_.block(at);
        found = near != nullptr && near->made ? near->holds(wanted) : wanted[IGNORE] != 0;
    });
    return found;
}

}  // namespace hearthvale
