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

// An action that runs again and again on nodes of some types near players.
struct PeriodicAction {
    std::string label;
    NodeSet nodenames;
    NodeSet neighbors;     // one of the 26 nodes around must be one of these; no condition when empty
    double interval = 10;  // seconds
    int chance = 1;        // each time, each node has a chance of one in so many
    bool catch_up = true;  // when a block becomes active, one run makes up for all that it missed
    // `objects_around` is the number of active objects in the node's map block and the 26 around it.
    std::function<void(Pos, Node, int objects_around)> action;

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

// An action that runs on nodes of some types when their block becomes active, either each time or only once.
struct LoadAction {
    std::string name;
    std::string label;
    NodeSet nodenames;  // these can also be names that are no longer registered
    bool run_at_every_load = false;
    bool only_stored_before = false;  // skips blocks that were made when this action already existed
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

    std::function<int(BlockPos)> count_objects;  // in a block and the 26 around it
    // To be called when all packages have registered. The world remembers since when it has known each load action: it
    // stores the returned text, and hands it over as `known` at the next start. For a new world, `known` is nullopt.
    std::string start(const std::optional<std::string>& known);
    // To be called when a block has become active. Runs its load actions, and the periodic actions with `catch_up` that
    // it has missed.
    void activate(Block& block);
    // To be called before an active block becomes inactive or is stored.
    void note_acted_until(Block& block) const { block.acted_until = last_step_; }
    // Runs the actions that have become due since the last step.
    void step();

private:
    // How many runs of an action are due in these blocks. They are done as a single one.
    struct DueRuns {
        std::int64_t runs;
        std::vector<Block*> blocks;
    };
    struct Drawn {
        Block* block;
        int index;
    };
    void run_in_renewed_blocks();
    void look_up_actions();
    void find_blocks(Map::Region& region);
    // Adds to `drawn` the nodes on which an action runs. They are chosen at random from the nodes of a set that have
    // one of `neighbors` around them. The chance of each is that of being chosen at least once in `due.runs` runs.
    void draw(const DueRuns& due, const NodeSet& nodes, const NodeSet& neighbors, int chance,
              std::vector<Drawn>& drawn);
    void run(const PeriodicAction& action, const std::vector<DueRuns>& due_runs);
    void run(const LoadAction& action, Block& block);
    bool belongs(Node node, const NodeSet& nodes) const { return nodes.table(content_)[node.id] != 0; }
    // Whether one of the 26 nodes around a node belongs to a set, and whether this is possible for any node of a block.
    // Both return true for an empty set.
    bool has_neighbor(const Block& block, int index, const NodeSet& nodes) const;
    bool may_have_neighbors(const Block& block, const NodeSet& nodes) const;

    Map& map_;
    Registry& content_;
    const Clock& clock_;
    Random random_;  // separate, so that actions of new packages don't change the random numbers that other rules get
    std::vector<PeriodicAction> periodic_;
    std::vector<LoadAction> at_load_;
    std::map<std::string, std::int64_t> known_since_;  // by the name of the load action
    std::int64_t last_step_ = 0;

    // For each node number, one bit for each periodic action, which is set if the action runs on that node type.
    std::vector<std::uint64_t> actions_by_node_;
    std::size_t words_ = 0;  // how many elements of `actions_by_node_` each node number has
    std::uint64_t revision_ = 0;
    std::vector<std::vector<DueRuns>> due_runs_;  // by action; only used in `step`
};

}  // namespace hearthvale
