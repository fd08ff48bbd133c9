/*
 * Changes the timing values that are kept in the current process and in the villager's record.
 * Without a current process, an instruction interval is dropped. Negative seconds count as 0.
 */
#include "mods/folkmind/mind/pace.h"

namespace hearthvale {

bool SetInstructionInterval::run(Mind& self) const {
    if (Process* const process = self.current_process()) process->instr_interval = std::max(0.0, interval);
    return !freeze;
}

void SetProcessInterval::run(Mind& self) const { self.villager.execution.scheduler_interval = std::max(0.0, interval); }

void Wait::run(Mind& self) const {
    // With a `time` of 5, the queued reset runs after 4 seconds and the next instruction 1 second
    // after it. A `time` below 1 becomes an interval of 0 here, so the wait still takes about 1
    // second.
    self.execute(SetInstructionInterval{.interval = time - 1});
    self.enqueue(SetInstructionInterval{.interval = 1});
}

bool Freeze::run(Mind& self) const {
    if (disable_rightclick) self.villager.enable_rightclick_interaction = !*disable_rightclick;
    return !freeze;
}

void Interrupt::run(Mind& self) const { self.interrupt({new_program, new_args, interrupt_options}); }

void SetInterruptOptions::run(Mind& self) const {
    if (Process* const process = self.current_process()) process->interrupt_options = *this;
}

void register_pace(Skills& skills) {
    skills.instructions.add<SetInstructionInterval>();
    skills.instructions.add<SetProcessInterval>();
    skills.instructions.add<Wait>();
    skills.instructions.add<Freeze>();
    skills.instructions.add<Interrupt>();
    skills.instructions.add<SetInterruptOptions>();
}

}  // namespace hearthvale
