#pragma once

#include "mods/folkmind/mind/mind.h"

// Instructions that control when the villager's programs and instructions run, and what may interrupt them.
namespace hearthvale {

void register_pace(Skills& skills);

// An instruction that sets the seconds between two instructions of the current process.
struct SetInstructionInterval {
    static constexpr const char* NAME = "folkmind:set_instruction_interval";
    double interval = 1;
    bool freeze = false;  // has no effect except that the result is its opposite
    static void fields(auto& r, auto&& field) {
        field("interval", r.interval);
        field("freeze", r.freeze);
    }
    bool run(Mind& self) const;
};

// An instruction that sets the seconds between two runs of the scheduler, which decides what the villager does next.
// The interval lasts until the next program begins. One of more than a second already ends when a program is queued.
struct SetProcessInterval {
    static constexpr const char* NAME = "folkmind:set_process_interval";
    double interval = 1;
    static void fields(auto& r, auto&& field) { field("interval", r.interval); }
    void run(Mind& self) const;
};

// An instruction that lets `time` seconds pass before the next one. No other instructions may be queued when it runs,
// because they would run in intervals of `time` - 1 seconds.
struct Wait {
    static constexpr const char* NAME = "folkmind:wait";
    double time = 1;
    static void fields(auto& r, auto&& field) { field("time", r.time); }
    void run(Mind& self) const;
};

// An instruction that sets whether players can talk to the villager.
struct Freeze {
    static constexpr const char* NAME = "folkmind:freeze";
    bool freeze = false;                     // has no effect except that the result is its opposite
    std::optional<bool> disable_rightclick;  // nullopt: nothing changes
    static void fields(auto& r, auto&& field) {
        field("freeze", r.freeze);
        field("disable_rightclick", r.disable_rightclick);
    }
    bool run(Mind& self) const;
};

// An instruction that runs another program before the rest of the current one: `Interrupt::with(program(UseBed{...}))`.
struct Interrupt {
    static constexpr const char* NAME = "folkmind:interrupt";
    std::string new_program;
    Value new_args;
    InterruptOptions interrupt_options;
    static void fields(auto& r, auto&& field) {
        field("new_program", r.new_program);
        field("new_args", r.new_args);
        field("interrupt_options", r.interrupt_options);
    }
    static Interrupt with(const ProgramCall& call) {
        return {call.program_name, call.arguments, call.interrupt_options};
    }
    void run(Mind& self) const;
};

struct SetInterruptOptions : InterruptOptions {
    static constexpr const char* NAME = "folkmind:set_interrupt_options";
    void run(Mind& self) const;
};

}  // namespace hearthvale
