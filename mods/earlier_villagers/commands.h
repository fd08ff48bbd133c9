#pragma once

#include <deque>

#include "mods/folkmind/folkmind.h"

namespace hearthvale {

// The commands with which packages told villagers what to do in earlier versions, and scripts that consist of commands.
// A command has a number and a key, such as 3 and "WALK_STEP". Both stand for the name of the instruction or program
// that does the same today. A command without an entry in `known` runs that instruction.
struct Commands {
    explicit Commands(FolkMind& folkmind);

    FolkMind& folkmind;
    Skills::Named known;

    // Returns the name for a command given by its number or key. Any other text is returned unchanged; for any other
    // value, the name is "".
    static std::string name(const Value& command);
    const Skills::Function* find(const std::string& name) const;  // nullptr for an unknown name
};

// The commands that a villager still has to carry out, and the settings for carrying them out.
struct Actions {
    struct Walking {
        bool is_walking = false;
        std::optional<Vec> target_pos;  // where his present step ends and the next command begins
        static void fields(auto& r, auto&& field) {
            field("is_walking", r.is_walking);
            field("target_pos", r.target_pos);
        }
    };
    struct Options {
        bool allow_rightclick_interaction = true;
        bool allow_scheduler_interruption = true;
        static void fields(auto& r, auto&& field) {
            field("allow_rightclick_interaction", r.allow_rightclick_interaction);
            field("allow_scheduler_interruption", r.allow_scheduler_interruption);
        }
    };
    struct Execution {
        Options options;
        static void fields(auto& r, auto&& field) { field("options", r.options); }
    };
    std::deque<InstructionCall> queue;
    double action_interval = 1;      // seconds between two commands
    bool action_timer_lock = false;  // while true, no command runs
    Walking walking;
    Execution execution;

    static void fields(auto& r, auto&& field) {
        field("queue", r.queue);
        field("action_interval", r.action_interval);
        field("action_timer_lock", r.action_timer_lock);
        field("walking", r.walking);
        field("execution", r.execution);
    }
};

// The data of an earlier villager, or of any other who has been given a command at least once.
struct Commanded {
    Actions actions;
    // Despite its name, true means that an earlier villager also moves by himself, as other creatures do. This is so
    // after a command that returned true, and after one that returned nothing while no other command was waiting.
    bool freeze = false;

    static void fields(auto& r, auto&& field) {
        field("actions", r.actions);
        field("freeze", r.freeze);
    }
};

// A villager who carries out commands. Instructions that are queued for him wait among his commands.
class CommandedNpc : public Npc {
public:
    CommandedNpc(const Commands& commands, Creature& creature);

    using Mind::enqueue;
    using Mind::execute;
    Value execute(const std::string& name, const Value& args) override;
    // Commands that are queued by a running command come before all others.
    void enqueue(InstructionCall command) override;

    void run_next();
    // Makes the villager finish his step and carry out the waiting commands, if there are any.
    void go_on();

    Actions& actions() { return record_.actions; }

private:
    const Commands& commands_;
    Commanded& record_;
};

// Commands and scripts get the villager as a Mind, as instructions do. It is always a CommandedNpc.
inline CommandedNpc& commanded(Mind& self) { return static_cast<CommandedNpc&>(self); }

void register_scripts(Commands& commands);

}  // namespace hearthvale
