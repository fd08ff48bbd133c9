#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/base/describe.h"

// The schedules of earlier villagers.
namespace hearthvale {

// A command or a script, named by `action` or `task`, or else a change of the villager's record, named by `property`.
struct PlannedAction {
    Value action, task;
    std::string property;
    Value args;
    Value unknown;  // all other fields; in a check they replace missing `args`
    static void fields(auto& r, auto&& field) {
        field("action", r.action);
        field("task", r.task);
        field("property", r.property);
        field("args", r.args);
    }
};

// A check, in which the villager looks for nodes around him. He carries out the actions for one of them, or
// `none_actions` when he finds none.
struct NodeCheck {
    std::vector<std::string> nodes, walkable_nodes;
    double range = 0;
    std::map<std::string, std::vector<PlannedAction>> actions;  // by the name of the node
    std::vector<PlannedAction> none_actions;
    bool prefer_last_acted_upon_node = false;
    // How many times the check runs. With `random_execution_times`, this is drawn from `min_count` to `max_count`.
    int count = 1;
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
    bool check = false;        // whether this is a NodeCheck; `chance` and `depends` don't apply to it
    int chance = 100;          // percent
    std::vector<int> depends;  // entries of this hour, counted from 1, that have to be carried out before
    static void fields(auto& r, auto&& field) {
        PlannedAction::fields(r, field);
        NodeCheck::fields(r, field);
        field("check", r.check);
        field("chance", r.chance);
        field("depends", r.depends);
    }
};

// The check that the villager is carrying out.
struct PresentCheck : NodeCheck {
    std::string last_node_acted_upon;              // the name of the node
    int execution_count = 0, execution_times = 0;  // how many times it has run, and how many times it is to run
    static void fields(auto& r, auto&& field) {
        NodeCheck::fields(r, field);
        field("last_node_acted_upon", r.last_node_acted_upon);
        field("execution_count", r.execution_count);
        field("execution_times", r.execution_times);
    }
};

struct HourlySchedule {
    using Day = std::map<int, std::vector<HourEntry>>;  // by hour, from 0 to 23

    bool enabled = true;
    bool lock = false;                      // set when the entries of an hour are carried out, reset later in that hour
    std::map<int, Day> generic;             // by day; only day 0 is used, and it stands for every day
    std::map<std::string, Day> date_based;  // stored, but not used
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
