#pragma once

#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "mods/folkmind/mind/skills.h"
#include "mods/folkmind/villager.h"
#include "mods/folkmind/ways/body.h"

namespace hearthvale {

inline constexpr double MOMENT = 1e-6;  // in seconds; the clock has no smaller unit

// The mind of a villager, which makes him act. The villager's record has a queue of processes, of which only the first
// one runs. The program of that process queues instructions, which the villager follows one by one. When the queue of
// processes is empty, his state program runs.
//
// A Mind is created for a single call. Code that changes what a villager does has to create one first: the constructor
// adds the time that has passed to his timers, which depends on what he has done until now, and makes his next step
// look again at what is due.
class Mind {
public:
    Mind(const Skills& skills, const Clock& clock, Random& random, Villager& villager, Body& body);

    const Skills& skills;
    const Clock& clock;
    Random& random;
    Villager& villager;
    Body& body;

    // Does everything that is due.
    void step();
    // Whether it is certain that `step` would do nothing. This is called in nearly every step of the game for each
    // villager, and therefore reads only a single number of his record.
    static bool nothing_due(const Villager& villager, const Clock& clock);

    // ---- Instructions

    // Runs an instruction immediately and returns its result.
    template <Skill T>
    Value execute(const T& instruction) {
        return execute(T::NAME, arguments(instruction));
    }
    virtual Value execute(const std::string& name, const Value& args);
    // Adds an instruction to the end of the current process's queue. The result goes to the variable `var_name` of that
    // process, unless `var_name` is empty.
    template <Skill T>
    void enqueue(const T& instruction, const std::string& var_name = {}) {
        enqueue({T::NAME, arguments(instruction), var_name});
    }
    virtual void enqueue(InstructionCall instruction);
    // Inserts instructions at the front of the current process's queue.
    void enqueue_next(const std::vector<InstructionCall>& instructions);

    // ---- Programs

    // Adds a program to the end of the queue of processes.
    void enqueue_program(const ProgramCall& program);
    void set_state_program(const ProgramCall& program);  // doesn't end the current process
    // Runs a program immediately. The rest of the current process returns to the queue afterwards, unless it belongs to
    // a state program that has been replaced.
    void interrupt(const ProgramCall& program);
    // Ends all processes of a program except the current one.
    void end_other_processes(const std::string& program_name);
    // Inserts programs directly after the current process, before those that are already waiting.
    void priority_enqueue(const std::vector<ProgramCall>& programs);

    Process* current_process() const;  // null when the queue of processes is empty
    Variables* variables() const;      // of the current process; null when there is none

    // ---- Timers and callbacks

    // Starts a registered timer, with its registered interval by default. A running timer stays as it is. One that was
    // stopped stays stopped until the villager's next step has deleted it.
    void start_timer(const std::string& name, std::optional<double> interval = {}, const Value& args = {});
    void stop_timer(const std::string& name);
    // Queues all callbacks that are registered for an event. They run in the villager's next step at the earliest.
    void enqueue_callbacks(const std::string& type, const std::string& subtype);

private:
    std::vector<ProcessPtr>& queue() const { return villager.execution.process_queue; }

    ProcessPtr create_process(const ProgramCall& program);
    void hasten_scheduler();
    void run_or_resume(const ProcessPtr& process);
    void pause(Process& process);
    void finish(const ProcessPtr& process);

    void pass_time(double seconds);
    void run_monitor();
    void run_scheduler();
    void run_instruction();
    double next_due() const;
};

}  // namespace hearthvale
