#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/random.h"
#include "engine/content/registry.h"
#include "engine/world/map.h"

namespace hearthvale {

// How many objects are active in a node's block, and in that block with the 26 around it.
struct ActiveObjects {
    int in_block = 0;
    int around = 0;
};

// What happens again and again to nodes of some types near players.
struct PeriodicAction {
    std::string label;
    NodeSet nodenames;
    NodeSet neighbors;     // one of them must be among the 26 nodes around; none given: no matter
    double interval = 10;  // seconds
    int chance = 1;        // one in so many, for each node each time
    bool catch_up = true;  // one extra run for the time in which the block was away
    std::function<void(Pos, Node, const ActiveObjects&)> action;

    static void fields(auto& r, auto&& field) {
        field("label", r.label);
        field("nodenames", r.nodenames);
        field("neighbors", r.neighbors);
        field("interval", r.interval);
        field("chance", r.chance);
        field("catch_up", r.catch_up);
        field("action", r.action);
    }
};

// What happens to nodes of some types when their block becomes active: at every load, or once.
struct LoadAction {
    std::string name;
    std::string label;
    NodeSet nodenames;  // names that nobody registers any more match too
    bool run_at_every_load = false;
    bool only_stored_before = false;  // passes over blocks made while this action was known
    std::function<void(Pos, Node)> action;

    static void fields(auto& r, auto&& field) {
        field("name", r.name);
        field("label", r.label);
        field("nodenames", r.nodenames);
        field("run_at_every_load", r.run_at_every_load);
        field("only_stored_before", r.only_stored_before);
        field("action", r.action);
    }
};

class BlockActions {
public:
    BlockActions(Map& map, Registry& content, const Clock& clock);

    void add(PeriodicAction action) {
        periodic_.push_back(std::move(action));
        revision_ = 0;
    }
    void add(LoadAction action) { at_load_.push_back(std::move(action)); }
    const std::vector<PeriodicAction>& periodic() const { return periodic_; }
    const std::vector<LoadAction>& at_load() const { return at_load_; }

    // ---- For the engine.

    std::function<ActiveObjects(BlockPos)> count_objects;
    // All packages have registered. The world keeps since when it knows each load-time action: it
    // hands over the text of its last start, or nothing when it is new, and gets the one to keep.
    std::string start(const std::optional<std::string>& known);
    // The block has become active: load-time actions, then what periodic ones missed.
    void activate(Block& block);
    // Writes down up to when actions had their turn in an awake block: it is going to sleep or to be stored.
    void stamp(Block& block) const { block.acted_until = last_step_; }
    // Runs what has come due since the last step.
    void step();

private:
    // Blocks in which an action has so many runs to do.
    struct Turn {
        std::int64_t runs;
        std::vector<Block*> blocks;
    };
    struct Drawn {
        Block* block;
        int index;
    };
    void run_in_renewed_blocks();
    void look_up_seekers();
    void seek(Map::Region& region);
    // The nodes of a set on which an action runs now, each with the chance that so many runs have. They have one of
    // `neighbors` beside them.
    void draw(const Turn& turn, const NodeSet& nodes, const NodeSet& neighbors, int chance, std::vector<Drawn>& drawn);
    void run(const PeriodicAction& action, const std::vector<Turn>& turns);
    void run(const LoadAction& action, Block& block);
    bool belongs(Node node, const NodeSet& nodes) const { return nodes.table(content_)[node.id] != 0; }
    // Whether one of the 26 nodes around belongs to a set, or may do so for any node of a block.
    bool has_neighbor(const Block& block, int index, const NodeSet& nodes) const;
    bool may_have_neighbors(const Block& block, const NodeSet& nodes) const;

    Map& map_;
    Registry& content_;
    const Clock& clock_;
    Random random_;  // its own, so that a new package's actions don't change what rules draw
    std::vector<PeriodicAction> periodic_;
    std::vector<LoadAction> at_load_;
    std::map<std::string, std::int64_t> known_since_;  // load-time actions by name
    std::int64_t last_step_ = 0;

    // For each node number the periodic actions that look for it, a bit each.
    std::vector<std::uint64_t> seekers_;
    std::size_t words_ = 0;  // so many for each number
    std::uint64_t revision_ = 0;
    std::vector<std::vector<Turn>> turns_;  // by action; memory to work in
};

}  // namespace hearthvale
