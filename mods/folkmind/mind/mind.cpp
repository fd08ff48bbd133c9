#include "mods/folkmind/mind/mind.h"

#include <algorithm>
#include <cmath>

#include "mods/folkmind/mind/talks.h"
#include "mods/folkmind/ways/posture.h"

namespace hearthvale {
namespace {

constexpr int LAST_PROCESS_ID = 10000;
constexpr double OFF_COURSE = 0.2;  // in nodes; a walker who ends a step farther than this from its target is put there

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

void Mind::step() {
    end_expired_talks(*this);
    run_monitor();
    if (!talks(villager)) {
        run_scheduler();
        run_instruction();
    }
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
    villager.wakes_at = 0;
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
        halt(*this);
        villager.npc_state.movement.walking.is_walking = false;
    }
    queue().insert(queue().begin(), next);
    run_or_resume(next);
    if (talks(villager)) halt(*this);
}

// The first instruction ahead that needs the villager where he is now says how he gets back there.
void Mind::pause(Process& process) {
    process.state = ProcessState::paused;
    auto& ahead = process.instruction_queue;
    for (const InstructionCall& next : ahead)
        if (auto way_back = skills.instructions.way_back(*this, next)) return ahead.push_front(std::move(*way_back));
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

}  // namespace hearthvale
