#pragma once

#include <functional>
#include <string>
#include <type_traits>
#include <unordered_map>
#include <vector>

#include "engine/base/describe.h"
#include "mods/folkmind/mind/process.h"

namespace hearthvale {

class Mind;

// A program or an instruction is a described struct. Its fields are what it is given, with what counts when they are
// left out, and it has a name and a function that does it:
//
//     struct Wait {
//         static constexpr const char* NAME = "folkmind:wait";
//         double time = 1;
//         static void fields(auto& r, auto&& field) { field("time", r.time); }
//         void run(Mind& self) const;
//     };
//
// What is given with it when it is registered, such as the package that it belongs to, comes as further arguments.
template <class T>
concept Skill = Described<T> && requires {
    { T::NAME } -> std::convertible_to<const char*>;
};

// The entries of a table that aren't the same in the usual one.
Value unusual(const Value& table, const Value& usual);

// What a skill is given, as it is queued and stored.
template <Skill T>
Value arguments(const T& skill) {
    static const Value usual = to_value(T{});
    return unusual(to_value(skill), usual);
}

template <Skill T>
InstructionCall instruction(const T& skill) {
    return {.name = T::NAME, .args = arguments(skill)};
}

template <Skill T>
ProgramCall program(const T& skill, const InterruptOptions& interrupt_options = {}) {
    return {.program_name = T::NAME, .arguments = arguments(skill), .interrupt_options = interrupt_options};
}

// All that villagers can do, by name. Who registers a name first keeps it, and a name that nobody knows does nothing:
// villagers of older worlds may speak of it.
class Skills {
public:
    using Function = std::function<Value(Mind&, const Value& arguments)>;

    class Named {
    public:
        template <Skill T, class... Context>
        void add(Context&... context) {
            add(T::NAME, function<T>(context...));
        }
        void add(const std::string& name, Function run);
        // In place of the one of that name, if there is any.
        template <Skill T, class... Context>
        void replace(Context&... context) {
            functions_.erase(T::NAME);
            std::erase(names_, T::NAME);
            add<T>(context...);
        }
        const Function* find(const std::string& name) const;
        const std::vector<std::string>& names() const { return names_; }  // as they were registered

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

        std::vector<std::string> names_;
        std::unordered_map<std::string, Function> functions_;
    };
    Named programs, instructions;

    // Runs again and again while it is started for a villager.
    struct Timer {
        double interval;
        Function callback;
    };
    bool register_timer(const std::string& name, double interval, Function callback);
    const Timer* timer(const std::string& name) const;

    // Runs after a program or an instruction of that subtype, or an interaction: "on_rightclick".
    using Callback = std::function<void(Mind&)>;
    void register_callback(const std::string& name, const std::string& type, const std::string& subtype,
                           Callback callback);
    const Callback* callback(const QueuedCallback& callback) const;
    // Those of a subtype, in order of registration.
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
