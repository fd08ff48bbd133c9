#pragma once

#include <deque>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/describe.h"

// What a villager does and is about to do, as it is stored with him. Programs and instructions are stored by their
// names, with their arguments as values, so that he can go on after a restart.
namespace hearthvale {

// What may interrupt a program.
struct InterruptOptions {
    bool allow_punch = true;  // has no effect; it is only stored
    bool allow_rightclick = true;
    bool allow_schedule = true;

    static void fields(auto& r, auto&& field) {
        field("allow_punch", r.allow_punch);
        field("allow_rightclick", r.allow_rightclick);
        field("allow_schedule", r.allow_schedule);
    }
};

// A program that is to run immediately, later, or at an hour of a schedule.
struct ProgramCall {
    std::string program_name;
    Value arguments;
    InterruptOptions interrupt_options;
    bool is_state_program = false;  // it becomes the program that runs whenever nothing else is to be done
    int chance = 100;               // percent of the days on which an entry of a schedule runs
    // If set, an entry of a schedule only runs if entry number `depends.front()` of the same hour does, counted from 1.
    std::vector<int> depends;

    static void fields(auto& r, auto&& field) {
        field("program_name", r.program_name);
        field("arguments", r.arguments);
        field("interrupt_options", r.interrupt_options);
        field("is_state_program", r.is_state_program);
        field("chance", r.chance);
        field("depends", r.depends);
    }
};

struct InstructionCall {
    std::string name;
    Value args;
    std::string var_name;  // the variable of the process that gets the result; empty: none

    static void fields(auto& r, auto&& field) {
        field("name", r.name);
        field("args", r.args);
        field("var_name", r.var_name);
    }
};

// A value that is stored under a name. A process keeps its variables until it ends, a villager forever.
struct Variable {
    Value value;
    bool readonly = false;

    static void fields(auto& r, auto&& field) {
        field("value", r.value);
        field("readonly", r.readonly);
    }
};
class Variables : public std::map<std::string, Variable> {
public:
    // Returns false when there is already a variable of that name, which then stays as it is.
    bool put(const std::string& name, Value value, bool readonly = false);
    const Value& get(const std::string& name) const;  // an empty Value when there is none
    Value get_or_put_if_nil(const std::string& name, const Value& initial);
    // Returns false when there is no variable of that name, or when it is readonly.
    bool set(const std::string& name, Value value);
    Variable remove(const std::string& name);
};

enum class ProcessState { inactive, running, paused };  // inactive: its program hasn't run yet
inline std::string_view enum_name(ProcessState state) { return pick_name(state, {"inactive", "running", "paused"}); }

// A program that runs or waits to run. The program queues instructions, which then run one by one.
struct Process {
    int id = 0;
    std::string program_name;
    Value arguments;
    InterruptOptions interrupt_options;
    ProcessState state = ProcessState::inactive;
    double instr_interval = 1;  // seconds from one instruction to the next
    double instr_timer = 0;     // in seconds; the next instruction runs when this reaches `instr_interval`
    Variables variables;
    std::deque<InstructionCall> instruction_queue;
    std::shared_ptr<Process> interrupted_process;  // returns to the queue when this process is finished
    bool is_state_process = false;
    bool is_of_hour = false;  // comes from an entry of a schedule

    static void fields(auto& r, auto&& field) {
        field("id", r.id);
        field("program_name", r.program_name);
        field("arguments", r.arguments);
        field("interrupt_options", r.interrupt_options);
        field("state", r.state);
        field("instr_interval", r.instr_interval);
        field("instr_timer", r.instr_timer);
        field("variables", r.variables);
        field("instruction_queue", r.instruction_queue);
        field("interrupted_process", r.interrupted_process);
        field("is_state_process", r.is_state_process);
        field("is_of_hour", r.is_of_hour);
    }
};
using ProcessPtr = std::shared_ptr<Process>;

// A timer that a villager has started. The function that is registered under its name runs once per interval, beside
// the processes of the villager.
struct ActiveTimer {
    double value = 0;  // seconds since the function last ran, or since the start
    double interval = 0;
    Value args;
    bool remove = false;  // the timer was stopped, and is deleted in the next step

    static void fields(auto& r, auto&& field) {
        field("value", r.value);
        field("interval", r.interval);
        field("args", r.args);
        field("remove", r.remove);
    }
};

struct QueuedCallback {
    std::string name, type, subtype;

    static void fields(auto& r, auto&& field) {
        field("name", r.name);
        field("type", r.type);
        field("subtype", r.subtype);
    }
};

struct Monitor {
    struct Callbacks {
        std::vector<QueuedCallback> to_execute;
        static void fields(auto& r, auto&& field) { field("to_execute", r.to_execute); }
    };
    std::map<std::string, ActiveTimer> timer;
    Callbacks callback;

    static void fields(auto& r, auto&& field) {
        field("timer", r.timer);
        field("callback", r.callback);
    }
};

// Everything that a villager does and is about to do. The scheduler begins and ends his processes. It isn't related to
// his schedule, which only queues programs at certain hours.
struct Execution {
    int process_id = 0;                     // the last id that a process got
    std::vector<ProcessPtr> process_queue;  // only the first one runs
    ProcessPtr state_process;               // runs when nothing else is to be done
    double scheduler_interval = 1;          // seconds from one run of the scheduler to the next
    double scheduler_timer = 0;
    Monitor monitor;

    // Whether the schedule may call the villager away. The running program and those that it has interrupted decide.
    bool allows_schedule() const;

    static void fields(auto& r, auto&& field) {
        field("process_id", r.process_id);
        field("process_queue", r.process_queue);
        field("state_process", r.state_process);
        field("scheduler_interval", r.scheduler_interval);
        field("scheduler_timer", r.scheduler_timer);
        field("monitor", r.monitor);
    }
};

}  // namespace hearthvale
