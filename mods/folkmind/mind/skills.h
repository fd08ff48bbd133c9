#pragma once

#include <functional>
#include <optional>
#include <string>
#include <type_traits>
#include <unordered_map>
#include <vector>

#include "engine/base/describe.h"
#include "mods/folkmind/mind/process.h"

namespace hearthvale {

class Mind;

// A skill is a program or an instruction. It is a described struct (see describe.h): its fields are the arguments, with
// their default values, `NAME` is its name, and `run` does the work:
//
//     struct Wait {
//         static constexpr const char* NAME = "folkmind:wait";
//         double time = 1;
//         static void fields(auto& r, auto&& field) { field("time", r.time); }
//         void run(Mind& self) const;
//     };
//
// `run` gets the objects that are passed when the skill is registered, such as its package, as further arguments.
//
// An instruction that needs the villager where he is may also have a function `way_back`. If another program interrupts
// him before the instruction has run, `way_back` returns the one that first has to lead him back:
//
//     std::optional<InstructionCall> way_back(const Mind& self) const;
template <class T>
concept Skill = Described<T> && requires {
    { T::NAME } -> std::convertible_to<const char*>;
};

// Returns the entries of `table` that differ from those of `usual`.
Value without_defaults(const Value& table, const Value& usual);

// Returns the arguments of a skill as they are queued and stored, without those that have their default values.
template <Skill T>
Value arguments(const T& skill) {
    static const Value usual = to_value(T{});
    return without_defaults(to_value(skill), usual);
}

template <Skill T>
InstructionCall instruction(const T& skill) {
    return {.name = T::NAME, .args = arguments(skill)};
}

template <Skill T>
ProgramCall program(const T& skill, const InterruptOptions& interrupt_options = {}) {
    return {.program_name = T::NAME, .arguments = arguments(skill), .interrupt_options = interrupt_options};
}

// Everything that villagers can do, by name. When a name is added again, the first skill stays. Unknown names are
// ignored, because villagers of older worlds may have them in their records.
class Skills {
public:
    using Function = std::function<Value(Mind&, const Value& arguments)>;
    using WayBack = std::function<std::optional<InstructionCall>(const Mind&, const Value& arguments)>;

    class Named {
    public:
        template <Skill T, class... Context>
        void add(Context&... context) {
            add(T::NAME, function<T>(context...), way_back_of<T>());
        }
        void add(const std::string& name, Function run, WayBack way_back = {});
        // Adds a skill in place of the one of that name, if there is any.
        template <Skill T, class... Context>
        void replace(Context&... context) {
            known_.erase(T::NAME);
            std::erase(names_, T::NAME);
            add<T>(context...);
        }
        const Function* find(const std::string& name) const;
        // Returns the instruction that has to run before `next` when another program has interrupted the villager.
        std::optional<InstructionCall> way_back(const Mind& self, const InstructionCall& next) const;
        const std::vector<std::string>& names() const { return names_; }  // in the order of registration

    private:
        template <Skill T, class... Context>
        static Function function(Context&... context) {
            return [&context...](Mind& self, const Value& arguments) -> Value {
                T skill;
                from_value(arguments, skill);
                if constexpr (std::is_void_v<decltype(skill.run(self, context...))>)
                    return skill.run(self, context...), Value();
                else
                    return skill.run(self, context...);
            };
        }

        template <Skill T>
        static WayBack way_back_of() {
            if constexpr (requires(const T& skill, const Mind& self) { skill.way_back(self); })
                return [](const Mind& self, const Value& arguments) {
                    T skill;
                    from_value(arguments, skill);
                    return skill.way_back(self);
                };
            return {};
        }

        std::vector<std::string> names_;
        struct Known {
            Function run;
            WayBack way_back;  // empty when the skill has no such function
        };
        std::unordered_map<std::string, Known> known_;
    };
    Named programs, instructions;

    // A function that runs once per interval, for each villager who has started the timer.
    struct Timer {
        double interval;
        Function callback;
    };
    // Returns false when there is already a timer of that name, which then stays as it is.
    bool register_timer(const std::string& name, double interval, Function callback);
    const Timer* timer(const std::string& name) const;

    // A function that runs after an event. The `type` of the event is "program" or "instruction", with the name of the
    // skill as its `subtype`, or "interaction" with the subtype "on_rightclick".
    using Callback = std::function<void(Mind&)>;
    void register_callback(const std::string& name, const std::string& type, const std::string& subtype,
                           Callback callback);
    const Callback* callback(const QueuedCallback& callback) const;
    // Returns the callbacks of a subtype, in the order of registration.
    const std::vector<QueuedCallback>& callbacks(const std::string& type, const std::string& subtype) const;

private:
    std::unordered_map<std::string, Timer> timers_;
    struct Subtype {
        std::vector<QueuedCallback> names;
        std::unordered_map<std::string, Callback> functions;
    };
    std::map<std::pair<std::string, std::string>, Subtype> callbacks_;
};

}  // namespace hearthvale
