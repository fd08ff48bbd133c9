#pragma once

#include <cmath>

#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/objects/object.h"
#include "mods/folkmind/pathfinder.h"
#include "mods/folkmind/skills.h"
#include "mods/folkmind/villager.h"

namespace hearthvale {

// How the player's model, which villagers share, moves.
inline constexpr Animation STANDING{.first = 0, .last = 79, .speed = 30};
inline constexpr Animation SITTING{.first = 81, .last = 160, .speed = 30};
inline constexpr Animation LYING{.first = 162, .last = 166, .speed = 30};
inline constexpr Animation WALKING{.first = 168, .last = 187, .speed = 30};
inline constexpr Animation WORKING{.first = 189, .last = 198, .speed = 30};

// What a mind can do with a body. Its place is that of its feet.
class Body {
public:
    virtual ~Body() = default;

    virtual ObjectId id() const = 0;
    virtual Vec position() const = 0;
    virtual void set_position(const Vec& feet) = 0;
    virtual Vec velocity() const = 0;
    virtual void set_velocity(const Vec& velocity) = 0;
    virtual double yaw() const = 0;
    virtual void set_yaw(double yaw) = 0;
    virtual void animate(const Animation& animation) = 0;
    virtual void set_stepheight(double height) = 0;
    // Whether there is room for him, and a floor, and nothing that hurts.
    virtual bool can_stand(const Vec& feet) const = 0;
    // He is up: what he sat or lay on, or was on his way to, is free again.
    virtual void leave_place() = 0;
    virtual Walker walker() const { return {}; }  // for the ways that it can go
};

// What makes a villager act. His record says what he is about to do: a queue of processes, of which the first runs. Its
// program queues instructions, which he follows one by one. When nothing else is to be done, he goes on with his state
// program. A mind is made for one call, and brings his timers up to now: whoever changes a villager does it through
// one.
class Mind {
public:
    Mind(const Skills& skills, const Clock& clock, Random& random, Villager& villager, Body& body);

    const Skills& skills;
    const Clock& clock;
    Random& random;
    Villager& villager;
    Body& body;

    // He was put away, and takes up the pose and the step in which he was.
    void wake_up();
    // Does all that is due. It is given his schedules when a new hour has struck.
    void step(Schedules* schedules = nullptr);
    // Whether a step would do nothing. It reads no more than this.
    static bool rests(const Villager& villager, const Clock& clock);
    // Whether a new hour has struck for him.
    static bool strikes(const Schedules& schedules, const Clock& clock);

    // ---- Instructions

    // At once. Answers its result.
    template <Skill T>
    Value execute(const T& instruction) {
        return execute(T::NAME, arguments(instruction));
    }
    virtual Value execute(const std::string& name, const Value& args);
    // When its turn comes, in the process that runs now. A variable of that process may get its result.
    template <Skill T>
    void enqueue(const T& instruction, const std::string& var_name = {}) {
        enqueue({T::NAME, arguments(instruction), var_name});
    }
    virtual void enqueue(InstructionCall instruction);
    // Before all that his present process has queued.
    void enqueue_next(const std::vector<InstructionCall>& instructions);

    // ---- Programs

    void enqueue_program(const ProgramCall& program);
    void set_state_program(const ProgramCall& program);
    // It runs now. What he was at comes back when it is through.
    void interrupt(const ProgramCall& program);
    // Of several processes of a program, only the present one stays.
    void replace_former(const std::string& program_name);
    // Right behind what he is at, before all that waits already.
    void priority_enqueue(const std::vector<ProgramCall>& programs);

    Process* current_process() const;  // null when he has nothing to do
    Variables* variables() const;      // those of the current process

    // ---- Beside the processes

    // Without an interval, the registered one counts.
    void start_timer(const std::string& name, std::optional<double> interval = {}, const Value& args = {});
    void stop_timer(const std::string& name);
    // All callbacks that follow such an event run in his next step.
    void enqueue_callbacks(const std::string& type, const std::string& subtype);

    // As long as he talks with somebody he stands still, and then goes on. A talk that nobody ends is over after so
    // many seconds.
    void begin_talk(const std::string& player, double seconds = INFINITY);
    void end_talk(const std::string& player);
    // Until he goes on with what he was at. Who sits or lies stays as he is.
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
