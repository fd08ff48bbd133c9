#pragma once

#include <cmath>

#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "mods/folkmind/mind/skills.h"
#include "mods/folkmind/villager.h"
#include "mods/folkmind/ways/body.h"

namespace hearthvale {

// A mind makes a villager act. His record says what he is about to do: a queue of processes, of which the first runs.
// Its program queues instructions, which he follows one by one. When the queue is empty, his state program runs.
//
// A mind is made for one call, and brings the villager's timers up to now: whoever changes a villager does it through
// one.
class Mind {
public:
    Mind(const Skills& skills, const Clock& clock, Random& random, Villager& villager, Body& body);

    const Skills& skills;
    const Clock& clock;
    Random& random;
    Villager& villager;
    Body& body;

    // The villager's land is active again: he takes up the pose and the step in which he was.
    void wake_up();
    // Does all that is due. `schedules` are those of the villager when they strike, and otherwise null.
    void step(Schedules* schedules = nullptr);
    // Whether a step would do nothing, as long as no hour strikes. This is asked in each step of each villager, so it
    // reads no more than one number.
    static bool nothing_due(const Villager& villager, const Clock& clock);
    // Whether the villager keeps no hours now: he follows a player, or waits for one.
    static bool is_held(const Villager& villager);
    // Something has pushed the body. The villager stands still, or goes on with his step.
    void regain_balance();

    // ---- Instructions

    // Runs an instruction at once and answers its result.
    template <Skill T>
    Value execute(const T& instruction) {
        return execute(T::NAME, arguments(instruction));
    }
    virtual Value execute(const std::string& name, const Value& args);
    // Puts an instruction behind the others of the present process. Its result goes to the variable `var_name` of that
    // process, where one is named.
    template <Skill T>
    void enqueue(const T& instruction, const std::string& var_name = {}) {
        enqueue({T::NAME, arguments(instruction), var_name});
    }
    virtual void enqueue(InstructionCall instruction);
    // Puts instructions before all others of the present process.
    void enqueue_next(const std::vector<InstructionCall>& instructions);

    // ---- Programs

    // Puts a program behind all others.
    void enqueue_program(const ProgramCall& program);
    void set_state_program(const ProgramCall& program);
    // Runs a program now. The present process comes back when that program is through.
    void interrupt(const ProgramCall& program);
    // Ends all processes of a program but the present one.
    void replace_former(const std::string& program_name);
    // Puts programs right behind the present process, before all that waits already.
    void priority_enqueue(const std::vector<ProgramCall>& programs);

    Process* current_process() const;  // null when the villager has nothing to do
    Variables* variables() const;      // those of the current process

    // ---- Beside the processes

    // Starts a registered timer. Without an interval, the registered one counts.
    void start_timer(const std::string& name, std::optional<double> interval = {}, const Value& args = {});
    void stop_timer(const std::string& name);
    // All callbacks that are registered for such an event run in the villager's next step.
    void enqueue_callbacks(const std::string& type, const std::string& subtype);

    // The villager stands still as long as he talks with somebody, and then goes on. A talk that nobody ends is over
    // after so many seconds.
    void begin_talk(const std::string& player, double seconds = INFINITY);
    void end_talk(const std::string& player);
    // Turns to a player until the talk is over, unless the villager sits or lies.
    void turn_to_partner(const Vec& pos);

private:
    std::vector<ProcessPtr>& queue() const { return villager.execution.process_queue; }

    ProcessPtr create_process(const ProgramCall& program);
    void look_soon();
    void take_up(const ProcessPtr& process);
    void put_off(Process& process);
    void finish(const ProcessPtr& process);

    void pass_time(double seconds);
    void run_monitor();
    void run_scheduler();
    void run_instruction();
    void keep_hours(Schedules& schedules);
    double next_due() const;

    void halt();
    void end_short_talks();
    void go_on();
    void walk_on();
};

}  // namespace hearthvale
