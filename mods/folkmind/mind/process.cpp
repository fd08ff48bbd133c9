/*
 * Keeps values under names and decides whether the schedule may cut in. Looking up or removing an
 * unknown name gives an empty result, while put() and set() return whether they took effect.
 */
#include "mods/folkmind/mind/process.h"

namespace hearthvale {

bool Variables::put(const std::string& name, Value value, bool readonly) {
    return try_emplace(name, Variable{std::move(value), readonly}).second;
}

const Value& Variables::get(const std::string& name) const {
    static const Value nothing;
    const auto found = find(name);
    return found == end() ? nothing : found->second.value;
}

Value Variables::get_or_put_if_nil(const std::string& name, const Value& initial) {
    if (const Value& known = get(name); !known.is_nothing()) return known;
    put(name, initial);
    return initial;
}

bool Variables::set(const std::string& name, Value value) {
    const auto found = find(name);
    if (found == end() || found->second.readonly) return false;
    found->second.value = std::move(value);
    return true;
}

Variable Variables::remove(const std::string& name) {
    auto removed = extract(name);
    return removed ? std::move(removed.mapped()) : Variable{};
}

bool Execution::allows_schedule() const {
    const Process* process = process_queue.empty() ? nullptr : process_queue.front().get();
    // A single process in the chain that forbids it ends the walk early, and the answer is false.
    // An empty queue allows the schedule. Processes further back in the queue aren't asked.
    while (process != nullptr && process->interrupt_options.allow_schedule)
        process = process->interrupted_process.get();
    return process == nullptr;
}

}  // namespace hearthvale
