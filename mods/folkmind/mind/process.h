#pragma once

#include <deque>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/describe.h"

// What a villager does and is about to do, as it is stored with him. Programs and instructions stand in it by their
// names, and their arguments as values: never as functions, so that he goes on after a restart.
namespace hearthvale {

// What may come in between while a program runs.
struct InterruptOptions {
    bool allow_punch = true;
    bool allow_rightclick = true;
    bool allow_schedule = true;

    static void fields(auto& r, auto&& field) {
        field("allow_punch", r.allow_punch);
        field("allow_rightclick", r.allow_rightclick);
        field("allow_schedule", r.allow_schedule);
    }
};

// A program that is to run: now, later or at an hour.
struct ProgramCall {
    std::string program_name;
    Value arguments;
    InterruptOptions interrupt_options;
    bool is_state_program = false;  // it runs from then on whenever nothing else is to be done
    // These two count for an entry of an hour:
    int chance = 100;          // percent of the days
    std::vector<int> depends;  // it only comes if the entry of that hour came whose number stands first here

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
    std::string var_name;  // the variable of the process that gets the result; none when empty

    static void fields(auto& r, auto&& field) {
        field("name", r.name);
        field("args", r.args);
        field("var_name", r.var_name);
    }
};

// A value under a name. A process remembers its variables as long as it lasts, a villager his own for good.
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
    // False: there is one of that name, which stays.
    bool put(const std::string& name, Value value, bool readonly = false);
    const Value& get(const std::string& name) const;  // nothing when there is none
    Value get_or_put_if_nil(const std::string& name, const Value& initial);
    // False: there is none of that name, or it is for reading only.
    bool set(const std::string& name, Value value);
    Variable remove(const std::string& name);
};

enum class ProcessState { inactive, running, paused };  // inactive: its program hasn't run yet
inline std::string_view enum_name(ProcessState state) { return pick_name(state, {"inactive", "running", "paused"}); }

// A program at work. When it runs, it queues instructions, which then run one by one.
struct Process {
    int id = 0;
    std::string program_name;
    Value arguments;
    InterruptOptions interrupt_options;
    ProcessState state = ProcessState::inactive;
    double instr_interval = 1;  // seconds from one instruction to the next
    double instr_timer = 0;
    Variables variables;
    std::deque<InstructionCall> instruction_queue;
    std::shared_ptr<Process> interrupted_process;  // comes back when this one is through
    bool is_state_process = false;
    bool is_of_hour = false;  // an entry of an hour began it; those of the next hour replace it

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

// A timer that a villager has started. The registered function of its name runs again and again, beside his processes.
struct ActiveTimer {
    double value = 0;  // seconds since the function last ran
    double interval = 0;
    Value args;
    bool remove = false;  // the timer was stopped, and goes when timers are looked at next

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

struct Execution {
    int process_id = 0;                     // the last that was given
    std::vector<ProcessPtr> process_queue;  // only the first one runs
    ProcessPtr state_process;               // runs when nothing else is to be done
    double scheduler_interval = 1;
    double scheduler_timer = 0;
    Monitor monitor;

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
