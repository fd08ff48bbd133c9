#include "mods/folkmind/mind/mind.h"

#include <algorithm>
#include <cmath>

#include "mods/folkmind/places/resting.h"
#include "mods/folkmind/ways/following.h"
#include "mods/folkmind/ways/posture.h"
#include "mods/folkmind/ways/walking.h"

namespace hearthvale {
namespace {

constexpr int LAST_PROCESS_ID = 10000;
constexpr double MOMENT = 1e-6;     // in seconds; the clock has no smaller unit
constexpr double QUICKEST = 0.1;    // in seconds; the rest of a walking step takes at least this long
constexpr double OFF_COURSE = 0.2;  // in nodes; a walker who ends a step farther than this from its target is put there

bool talks(const Villager& villager) { return villager.npc_state.is_in_dialogue; }
// Whether timers and callbacks run. They stand still while a new state program waits for its first run.
bool is_monitored(const Execution& execution) {
    return !execution.state_process || execution.state_process->state != ProcessState::inactive;
}
const Process* running(const Execution& execution) {
    if (execution.process_queue.empty()) return nullptr;
    const Process* const first = execution.process_queue.front().get();
    return first->state == ProcessState::running ? first : nullptr;
}
// Whether the scheduler has something to do.
bool is_scheduled(const Execution& execution) {
    if (execution.process_queue.empty()) return execution.state_process != nullptr;
    const Process* const process = running(execution);
    return process == nullptr || process->instruction_queue.empty();
}
bool has_instruction(const Villager& villager) {
    const Process* const process = running(villager.execution);
    return process != nullptr &&
           (!process->instruction_queue.empty() || villager.npc_state.movement.walking.is_walking);
}

bool leads_to_bed(const ProgramCall& entry) {
    return entry.program_name == UseBed::NAME && entry.arguments["action"] == Value(TAKE);
}

ProcessPtr process_for(const ProgramCall& program) {
    auto process = std::make_shared<Process>();
    process->program_name = program.program_name;
    process->arguments = program.arguments;
    process->interrupt_options = program.interrupt_options;
    return process;
}

// Adds time to a timer. A timer for which nothing waits starts over after each interval.
void pass(double& timer, double interval, double seconds, bool waited_for) {
    timer += seconds;
    if (!waited_for && timer >= interval) timer = interval > 0 ? std::fmod(timer, interval) : 0;
}

}  // namespace

Mind::Mind(const Skills& skills_, const Clock& clock_, Random& random_, Villager& villager_, Body& body_)
    : skills(skills_), clock(clock_), random(random_), villager(villager_), body(body_) {
    if (villager.timers_at > 0) pass_time(std::max(0.0, clock.seconds() - villager.timers_at));
    villager.timers_at = clock.seconds();
    villager.wakes_at = 0;
}

bool Mind::nothing_due(const Villager& villager, const Clock& clock) {
    return clock.seconds() + MOMENT < villager.wakes_at;
}

bool Mind::is_held(const Villager& villager) {
    const auto& queue = villager.execution.process_queue;
    if (!queue.empty() && !queue.front()->interrupt_options.allow_schedule) return true;
    const auto waits = villager.flags.find(WAITS);
    return waits != villager.flags.end() && waits->second == Value(true);
}

void Mind::pass_time(double seconds) {
    Execution& execution = villager.execution;
    if (is_monitored(execution))
        for (auto& [name, timer] : execution.monitor.timer) timer.value += seconds;
    if (talks(villager)) return;
    pass(execution.scheduler_timer, execution.scheduler_interval, seconds, is_scheduled(execution));
    if (running(execution) != nullptr) {
        Process& process = *execution.process_queue.front();
        pass(process.instr_timer, process.instr_interval, seconds, has_instruction(villager));
    }
}

void Mind::step(Schedules* schedules) {
    end_expired_talks();
    run_monitor();
    if (!talks(villager)) {
        run_scheduler();
        run_instruction();
    }
    if (schedules != nullptr) queue_due_entries(*schedules);
    villager.wakes_at = next_due();
}

double Mind::next_due() const {
    const Execution& execution = villager.execution;
    double seconds = INFINITY;
    const auto due_in = [&](double interval, double timer) { seconds = std::min(seconds, interval - timer); };
    if (is_monitored(execution)) {
        if (!execution.monitor.callback.to_execute.empty()) return 0;
        for (const auto& [name, timer] : execution.monitor.timer)
            due_in(timer.remove ? 0 : timer.interval, timer.value);
    }
    if (talks(villager)) {
        for (const auto& [player, until] : villager.talks_until) due_in(until, villager.timers_at);
    } else {
        if (is_scheduled(execution)) due_in(execution.scheduler_interval, execution.scheduler_timer);
        if (has_instruction(villager)) {
            const Process& process = *execution.process_queue.front();
            due_in(process.instr_interval, process.instr_timer);
        }
    }
    return villager.timers_at + seconds;
}

// ---- Processes

Process* Mind::current_process() const { return queue().empty() ? nullptr : queue().front().get(); }

Variables* Mind::variables() const {
    Process* const process = current_process();
    return process == nullptr ? nullptr : &process->variables;
}

ProcessPtr Mind::create_process(const ProgramCall& program) {
    int& id = villager.execution.process_id;
    id = id >= LAST_PROCESS_ID ? 0 : id + 1;
    ProcessPtr process = process_for(program);
    process->id = id;
    return process;
}

void Mind::set_state_program(const ProgramCall& program) {
    ProcessPtr& state = villager.execution.state_process;
    state = process_for(program);
    state->is_state_process = true;
    hasten_scheduler();
}

void Mind::enqueue_program(const ProgramCall& program) {
    if (program.is_state_program) set_state_program(program);
    queue().push_back(program.is_state_program ? villager.execution.state_process : create_process(program));
    hasten_scheduler();
}

void Mind::priority_enqueue(const std::vector<ProgramCall>& programs) {
    std::size_t place = queue().empty() ? 0 : 1;
    for (const ProgramCall& program : programs) {
        if (program.is_state_program) set_state_program(program);
        queue().insert(queue().begin() + static_cast<std::ptrdiff_t>(place++),
                       program.is_state_program ? villager.execution.state_process : create_process(program));
    }
    hasten_scheduler();
}

// Makes the scheduler run within a second, because there is something new to do. For a sleeping villager, it usually
// runs less often.
void Mind::hasten_scheduler() {
    double& interval = villager.execution.scheduler_interval;
    interval = std::min(interval, 1.0);
}

void Mind::interrupt(const ProgramCall& program) {
    const ProcessPtr next = create_process(program);
    if (!queue().empty()) {
        const ProcessPtr present = queue().front();
        queue().erase(queue().begin());
        if (present->state == ProcessState::running && present->instruction_queue.empty()) {
            next->interrupted_process = std::move(present->interrupted_process);  // `present` has nothing left to do
        } else {
            if (present->state == ProcessState::running) pause(*present);
            next->interrupted_process = present;
        }
        halt();
        villager.npc_state.movement.walking.is_walking = false;
    }
    queue().insert(queue().begin(), next);
    run_or_resume(next);
    if (talks(villager)) halt();
}

// If the villager is walking along a path, the process will lead him back to it when it goes on.
void Mind::pause(Process& process) {
    process.state = ProcessState::paused;
    auto& ahead = process.instruction_queue;
    const auto next = std::find_if(ahead.begin(), ahead.end(), [](const InstructionCall& call) {
        return call.name == PlanWalk::NAME || call.name == ReturnToWay::NAME ||
               (call.name == WalkStep::NAME && !call.args["target_pos"].is_nothing());
    });
    const Movement::Walking& walking = villager.npc_state.movement.walking;
    if (walking.is_walking && walking.target_pos)
        ahead.push_front(instruction(ReturnToWay{*walking.target_pos}));
    else if (next != ahead.end() && next->name == WalkStep::NAME)
        ahead.push_front(instruction(ReturnToWay{body.position()}));
}

void Mind::end_other_processes(const std::string& program_name) {
    const auto without = [&](ProcessPtr& process) {
        while (process && process->program_name == program_name) process = process->interrupted_process;
    };
    for (const ProcessPtr& first : queue())
        for (Process* process = first.get(); process != nullptr; process = process->interrupted_process.get())
            without(process->interrupted_process);
    std::for_each(queue().begin() + 1, queue().end(), without);
    std::erase(queue(), nullptr);
}

// Makes a process run. A paused process goes on with its instructions, and any other runs its program.
void Mind::run_or_resume(const ProcessPtr& process) {
    const bool goes_on = process->state == ProcessState::paused;
    process->state = ProcessState::running;
    if (goes_on) return;
    villager.execution.scheduler_interval = 1;
    const auto* const run = skills.programs.find(process->program_name);
    if (run == nullptr) return;
    body.give_up_place();  // a program that needs the bed or seat takes it again
    enqueue_callbacks("program", process->program_name);
    (*run)(*this, process->arguments);
}

// Ends the first process. The process that it had interrupted returns to the end of the queue, unless it belongs to a
// state program that has been replaced. If it belongs to an entry of a schedule, it returns to the front of the queue
// instead, because the next entries wait for it.
void Mind::finish(const ProcessPtr& process) {
    const ProcessPtr& state = villager.execution.state_process;
    queue().erase(queue().begin());
    const ProcessPtr back = std::move(process->interrupted_process);
    if (back && (!back->is_state_process || back == state))
        queue().insert(back->is_of_hour ? queue().begin() : queue().end(), back);
    if (process->is_state_process && queue().empty()) queue().push_back(state);
    if (!queue().empty()) run_or_resume(queue().front());
}

void Mind::run_scheduler() {
    Execution& execution = villager.execution;
    if (execution.scheduler_timer + MOMENT < execution.scheduler_interval) return;
    execution.scheduler_timer = 0;
    if (queue().empty()) {
        if (!execution.state_process) return;
        queue().push_back(execution.state_process);
        return run_or_resume(queue().front());
    }
    const ProcessPtr process = queue().front();
    if (process->state != ProcessState::running) {
        run_or_resume(process);
        if (process->is_state_process) return;  // a state program runs once per run of the scheduler
    }
    if (process == queue().front() && process->instruction_queue.empty()) finish(process);
}

// ---- Instructions

void Mind::enqueue(InstructionCall instruction) {
    if (Process* const process = current_process()) process->instruction_queue.push_back(std::move(instruction));
}

void Mind::enqueue_next(const std::vector<InstructionCall>& instructions) {
    if (Process* const process = current_process())
        process->instruction_queue.insert(process->instruction_queue.begin(), instructions.begin(), instructions.end());
}

Value Mind::execute(const std::string& name, const Value& args) {
    const auto* const run = skills.instructions.find(name);
    if (run == nullptr) return {};
    enqueue_callbacks("instruction", name);
    return (*run)(*this, args);
}

void Mind::run_instruction() {
    if (!has_instruction(villager)) return;
    const ProcessPtr process = queue().front();
    if (process->instr_timer + MOMENT < process->instr_interval) return;
    process->instr_timer = 0;

    const Movement::Walking& walking = villager.npc_state.movement.walking;
    if (walking.is_walking && walking.target_pos && (*walking.target_pos - body.position()).length() > OFF_COURSE)
        body.set_position(*walking.target_pos);

    if (process->instruction_queue.empty()) return;
    // The instruction leaves the queue before it runs, because it may change the queue.
    const InstructionCall call = std::move(process->instruction_queue.front());
    process->instruction_queue.pop_front();
    Value result = execute(call.name, call.args);
    if (!call.var_name.empty() && !process->variables.set(call.var_name, result))
        process->variables.put(call.var_name, std::move(result));
}

// ---- Timers and callbacks

void Mind::start_timer(const std::string& name, std::optional<double> interval, const Value& args) {
    if (const auto* timer = skills.timer(name))
        villager.execution.monitor.timer.try_emplace(name, ActiveTimer{0, interval.value_or(timer->interval), args});
}

void Mind::stop_timer(const std::string& name) {
    auto& timers = villager.execution.monitor.timer;
    if (const auto timer = timers.find(name); timer != timers.end()) timer->second.remove = true;
}

void Mind::enqueue_callbacks(const std::string& type, const std::string& subtype) {
    auto& waiting = villager.execution.monitor.callback.to_execute;
    const auto& callbacks = skills.callbacks(type, subtype);
    waiting.insert(waiting.end(), callbacks.begin(), callbacks.end());
}

void Mind::run_monitor() {
    if (!is_monitored(villager.execution)) return;
    Monitor& monitor = villager.execution.monitor;
    // Callbacks may start and stop timers. The iterator stays valid, because the timers are in a map.
    for (auto it = monitor.timer.begin(); it != monitor.timer.end();) {
        auto& [name, timer] = *it;
        const auto* const known = skills.timer(name);
        if (timer.remove || known == nullptr) {
            it = monitor.timer.erase(it);
            continue;
        }
        if (timer.value + MOMENT >= timer.interval) {
            timer.value = 0;
            known->callback(*this, Value(timer.args));
        }
        ++it;
    }
    const auto queued = std::exchange(monitor.callback.to_execute, {});
    for (auto it = queued.rbegin(); it != queued.rend(); ++it)
        if (const auto* callback = skills.callback(*it)) (*callback)(*this);
}

// Queues the entries of the schedule that are due, including those that the villager has missed because he was held up
// or because his land was inactive.
void Mind::queue_due_entries(Schedules& schedules) {
    constexpr int HALF_A_DAY = 12;
    const int now = hour_of(clock);
    const int last = std::exchange(schedules.lock, now);
    const auto day = schedules.generic.find(0);
    if (last < 0 || day == schedules.generic.end()) {
        schedules.missed_since = -1;
        return;
    }
    for (int hour = last % 24; hour != now;) {
        hour = (hour + 1) % 24;
        if (const auto entries = day->second.find(hour);
            entries != day->second.end() && std::any_of(entries->second.begin(), entries->second.end(), leads_to_bed))
            villager.flags.erase(WAITS);
    }
    if (is_held(villager)) {
        if (schedules.missed_since < 0) schedules.missed_since = last;
        return;
    }
    int since = std::exchange(schedules.missed_since, -1);
    if (since < 0) {
        // The villager was active all the time, so he can't have missed that much: the clock was set back.
        if ((now - last + 24) % 24 > HALF_A_DAY) return;
        since = last;
    }
    const std::vector<ProgramCall> due = due_entries(day->second, since, now, random);
    if (due.empty()) return;

    // The due entries come directly after the current process. Those of earlier hours that haven't begun are dropped,
    // because they would call the villager away again from where the due entries lead him.
    const std::ptrdiff_t first = queue().empty() ? 0 : 1;
    std::erase_if(queue(), [&](const ProcessPtr& waiting) {
        return waiting->is_of_hour && waiting->state == ProcessState::inactive && waiting != queue().front();
    });
    priority_enqueue(due);
    std::for_each(queue().begin() + first, queue().begin() + first + std::ssize(due),
                  [](const ProcessPtr& process) { process->is_of_hour = true; });
}

// ---- Talk

void Mind::begin_talk(const std::string& player, double seconds) {
    halt();
    double& until = villager.talks_until[player];
    until = std::max(until, clock.seconds() + seconds);
    villager.npc_state.is_in_dialogue = true;
}

void Mind::end_talk(const std::string& player) {
    villager.talks_until.erase(player);
    if (villager.talks_until.empty()) resume_after_talks();
}

void Mind::end_expired_talks() {
    if (!talks(villager)) return;
    std::erase_if(villager.talks_until, [&](const auto& talk) { return talk.second <= clock.seconds() + MOMENT; });
    if (villager.talks_until.empty()) resume_after_talks();
}

void Mind::turn_to_partner(const Vec& pos) {
    if (villager.npc_state.movement.rests()) return;
    if (!villager.yaw_before_interaction) villager.yaw_before_interaction = body.yaw();
    body.set_yaw(dir_to_yaw(pos - body.position()));
}

// The villager looks where he looked before the talks, and walks on.
void Mind::resume_after_talks() {
    villager.npc_state.is_in_dialogue = false;
    const auto yaw = std::exchange(villager.yaw_before_interaction, {});
    if (yaw && !villager.npc_state.movement.rests()) body.set_yaw(*yaw);
    walk_on();
}

// Stops the body. The record still says that the villager walks, so that `walk_on` can continue the step.
void Mind::halt() {
    const Vec speed = body.velocity();
    if (speed.x == 0 && speed.z == 0) return;
    body.set_velocity({0, speed.y, 0});
    body.animate(STANDING);
}

// Walks the rest of the current step in the time that is left for it.
void Mind::walk_on() {
    const Movement::Walking& walking = villager.npc_state.movement.walking;
    const Process* const process = running(villager.execution);
    if (!walking.is_walking || !walking.target_pos || process == nullptr) return;
    const double left = std::max(QUICKEST, process->instr_interval - process->instr_timer);
    const Vec way = *walking.target_pos - body.position();
    body.set_velocity({way.x / left, 0, way.z / left});
    body.set_yaw(dir_to_yaw(way));
    body.animate(WALKING);
}

void Mind::regain_balance() {
    halt();
    if (!talks(villager)) walk_on();
}

void Mind::wake_up() {
    const Movement& movement = villager.npc_state.movement;
    if (movement.rests()) {
        body.set_yaw(movement.yaw);
        body.animate(movement.is_sitting ? SITTING : LYING);
    }
    resume_after_talks();  // talks end when the land becomes inactive
}

}  // namespace hearthvale
