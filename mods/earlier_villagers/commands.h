#pragma once

#include <deque>

#include "mods/folkmind/folkmind.h"

namespace hearthvale {

// The old way to tell villagers what to do: commands, which have a number and a key, and scripts of them. Each has the
// name of the instruction or program that does the same today. Most commands are that instruction; those that differ
// from it, and the scripts, stand here.
struct Commands {
    explicit Commands(FolkMind& folkmind);

    FolkMind& folkmind;
    Skills::Named known;

    // The name of a command that is given by its number or its key; any other text is a name already.
    static std::string name(const Value& command);
    const Skills::Function* find(const std::string& name) const;  // null when nobody knows it
};

// The commands that a villager was given.
struct Actions {
    struct Walking {
        bool is_walking = false;
        std::optional<Vec> target_pos;  // where his step ends, and the next command begins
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
    double action_interval = 1;      // seconds from one command to the next
    bool action_timer_lock = false;  // they wait for somebody to take it away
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

// The record of a villager who was ever given a command.
struct Commanded {
    Actions actions;
    bool freeze = false;  // the answer of his last command. True: an earlier villager also moves as other creatures do

    static void fields(auto& r, auto&& field) {
        field("actions", r.actions);
        field("freeze", r.freeze);
    }
};

// A villager at his commands. Instructions that he would queue wait among them.
class CommandedNpc : public Npc {
public:
    CommandedNpc(const Commands& commands, Creature& creature);

    using Mind::enqueue;
    using Mind::execute;
    Value execute(const std::string& name, const Value& args) override;
    // Commands that another one queues while it runs come before all that wait already.
    void enqueue(InstructionCall command) override;

    void run_next();
    // Begins with the commands that wait, if there are any, and ends his step.
    void go_on();

    Actions& actions() { return record_.actions; }

private:
    const Commands& commands_;
    Commanded& record_;
};

// Commands and scripts are given the villager as a Mind, as instructions are.
inline CommandedNpc& commanded(Mind& self) { return static_cast<CommandedNpc&>(self); }

void register_scripts(Commands& commands);

}  // namespace hearthvale
