#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/base/describe.h"

// What earlier villagers do at which hour.
namespace hearthvale {

// A command or a script, given as `action` or `task`, or else a change of his own record.
struct PlannedAction {
    Value action, task;
    std::string property;
    Value args;
    Value unknown;  // in a check it counts as `args` where there are none
    static void fields(auto& r, auto&& field) {
        field("action", r.action);
        field("task", r.task);
        field("property", r.property);
        field("args", r.args);
    }
};

// He looks for nodes around him and does what is to be done with one of them, or what is to be done without any.
struct NodeCheck {
    std::vector<std::string> nodes, walkable_nodes;
    double range = 0;
    std::map<std::string, std::vector<PlannedAction>> actions;  // by the node's name
    std::vector<PlannedAction> none_actions;
    bool prefer_last_acted_upon_node = false;
    int count = 1;  // so many times, or with `random_execution_times` from `min_count` to `max_count`
    bool random_execution_times = false;
    int min_count = 0, max_count = 0;
    static void fields(auto& r, auto&& field) {
        field("nodes", r.nodes);
        field("walkable_nodes", r.walkable_nodes);
        field("range", r.range);
        field("actions", r.actions);
        field("none_actions", r.none_actions);
        field("prefer_last_acted_upon_node", r.prefer_last_acted_upon_node);
        field("count", r.count);
        field("random_execution_times", r.random_execution_times);
        field("min_count", r.min_count);
        field("max_count", r.max_count);
    }
};

struct HourEntry : PlannedAction, NodeCheck {
    bool check = false;        // it is a check, which always takes place
    int chance = 100;          // percent of the days
    std::vector<int> depends;  // only when all these entries of the hour took place
    static void fields(auto& r, auto&& field) {
        PlannedAction::fields(r, field);
        NodeCheck::fields(r, field);
        field("check", r.check);
        field("chance", r.chance);
        field("depends", r.depends);
    }
};

struct PresentCheck : NodeCheck {
    std::string last_node_acted_upon;
    int execution_count = 0, execution_times = 0;
    static void fields(auto& r, auto&& field) {
        NodeCheck::fields(r, field);
        field("last_node_acted_upon", r.last_node_acted_upon);
        field("execution_count", r.execution_count);
        field("execution_times", r.execution_times);
    }
};

struct Hours {
    using Day = std::map<int, std::vector<HourEntry>>;

    bool enabled = true;
    bool lock = false;                      // the present hour was looked at
    std::map<int, Day> generic;             // 0 counts every day; nobody follows the others
    std::map<std::string, Day> date_based;  // nor these
    std::optional<PresentCheck> current_check_params;
    static void fields(auto& r, auto&& field) {
        field("enabled", r.enabled);
        field("lock", r.lock);
        field("generic", r.generic);
        field("date_based", r.date_based);
        field("current_check_params", r.current_check_params);
    }
};

}  // namespace hearthvale
