#pragma once

#include "mods/folkmind/mind/mind.h"

namespace hearthvale {

class Locations;
class Map;

void register_node_query(Skills& skills, Locations& locations, const Map& map);

// A program that looks for nodes around the villager, remembers one of them as his place "calculated_target_pos", and
// runs the programs that are listed for it.
struct NodeQuery {
    static constexpr const char* NAME = "folkmind:node_query";
    std::vector<std::string> nodes;
    double range = 0;
    std::optional<double> vertical_range_limit;
    std::vector<std::string> walkable_nodes;
    bool prefer_last_acted_upon_node = false;  // prefers a node of the same name as the one of the last run
    std::map<std::string, std::vector<ProgramCall>> on_found_executables;  // by the name of the node
    std::vector<ProgramCall> on_not_found_executables;
    int count = 0;  // `state_program_on_finished` takes over after more runs than this
    bool randomize_execution_count = false;
    int min_count = 0, max_count = 0;  // with `randomize_execution_count`, each run draws `count` between these
    std::optional<ProgramCall> state_program_on_finished;
    static void fields(auto& r, auto&& field) {
        field("nodes", r.nodes);
        field("range", r.range);
        field("vertical_range_limit", r.vertical_range_limit);
        field("walkable_nodes", r.walkable_nodes);
        field("prefer_last_acted_upon_node", r.prefer_last_acted_upon_node);
        field("on_found_executables", r.on_found_executables);
        field("on_not_found_executables", r.on_not_found_executables);
        field("count", r.count);
        field("randomize_execution_count", r.randomize_execution_count);
        field("min_count", r.min_count);
        field("max_count", r.max_count);
        field("state_program_on_finished", r.state_program_on_finished);
    }
    void run(Mind& self, Locations& locations, const Map& map) const;
};

}  // namespace hearthvale
