#include "mods/earlier_villagers/commands.h"

#include "mods/earlier_villagers/furnace.h"
#include "mods/folkmind/hands/exchange.h"
#include "mods/folkmind/hands/node_work.h"
#include "mods/folkmind/mind/pace.h"
#include "mods/folkmind/ways/directions.h"
#include "mods/folkmind/ways/walking.h"

namespace hearthvale {
namespace {

// The index in this list, from 0 on, is the number of a command.
constexpr struct {
    std::string_view key;
    const char* name;
} COMMANDS[] = {
    {"SET_INTERVAL", SetInstructionInterval::NAME},
    {"FREEZE", Freeze::NAME},
    {"ROTATE", Rotate::NAME},
    {"WALK_STEP", WalkStep::NAME},
    {"STAND", Stand::NAME},
    {"SIT", Sit::NAME},
    {"LAY", Lay::NAME},
    {"PUT_ITEM", PutItem::NAME},
    {"TAKE_ITEM", TakeItem::NAME},
    {"CHECK_ITEM", CheckItem::NAME},
    {"USE_OPENABLE", UseOpenable::NAME},
    {"USE_FURNACE", UseFurnace::NAME},
    {"USE_BED", UseBed::NAME},
    {"USE_SITTABLE", UseSittable::NAME},
    {"WALK_TO_POS", WalkToPos::NAME},
    {"DIG", Dig::NAME},
    {"PLACE", PlaceNode::NAME},
};

// The name of the process in which commands run. There is no such program: the instruction NextCommand runs one command
// after the other.
constexpr const char* AT_COMMANDS = "folkmind:commands";

// A villager who is farther than this from the end of his last step was called away in between. He walks back to it.
constexpr double LONGEST_STEP = 4;

struct NextCommand {
    static constexpr const char* NAME = "folkmind:commands:next";
    static void fields(auto&, auto&&) {}
    void run(Mind& self, const Commands& commands) const {
        CommandedNpc(commands, static_cast<Npc&>(self).creature).run_next();
    }
};

Process* process_of_commands(const Villager& villager) {
    for (const ProcessPtr& first : villager.execution.process_queue)
        for (Process* process = first.get(); process != nullptr; process = process->interrupted_process.get())
            if (process->program_name == AT_COMMANDS) return process;
    return nullptr;
}

// ---- Commands that differ from the instructions of the same name

struct SetActionInterval : SetInstructionInterval {
    bool run(Mind& self) const {
        const double seconds = commanded(self).actions().action_interval = std::max(0.0, interval);
        if (Process* const process = process_of_commands(self.villager)) process->instr_interval = seconds;
        return !freeze;
    }
};

// Releases the bed or seat of a villager who is about to walk or stand. A place that he has reserved but not reached
// yet stays his.
void get_up(Mind& self) {
    Movement& movement = self.villager.npc_state.movement;
    const Animation& pose = commanded(self).creature.animation;
    if (pose != SITTING && pose != LYING) return;
    const Vec away = movement.place ? self.body.position() - Vec(*movement.place) : Vec();
    if (std::hypot(away.x, away.z) >= 1) return;
    self.body.leave_place();
    movement.is_sitting = movement.is_laying = false;
}

// The villager stops when `dir` is no direction, or when every direction that it allows is blocked.
struct CommandedStep : WalkStep {
    void run(Mind& self) const {
        const auto towards = direction(self, start_pos.value_or(self.body.position()));
        const Vec way = towards ? direction_step(*towards) : dir.is_nothing() ? yaw_to_dir(yaw) : Vec();
        get_up(self);
        self.body.set_yaw(towards ? direction_yaw(*towards) : yaw);
        self.body.set_velocity(way * speed);
        self.body.animate(WALKING);
        if (!target_pos) return;
        commanded(self).actions().walking = {true, target_pos};
        commanded(self).go_on();
    }
};

// Puts the villager into a pose. Unlike after the instructions, his record doesn't say that he stands, sits or lies.
void take_pose(Mind& self, const std::optional<Vec>& pos, const Value& dir, const Animation& animation) {
    if (!dir.is_nothing()) Rotate{.dir = dir}.run(self);
    self.body.set_velocity({});
    if (pos) self.body.set_position(*pos);
    self.body.animate(animation);
    self.villager.npc_state.movement.yaw = self.body.yaw();
}

struct CommandedStand : Stand {
    void run(Mind& self) const {
        get_up(self);
        commanded(self).actions().walking.is_walking = false;
        take_pose(self, pos, dir, STANDING);
    }
};
struct CommandedSit : Sit {
    void run(Mind& self) const { take_pose(self, pos, dir, SITTING); }
};
struct CommandedLay : Lay {
    void run(Mind& self) const { take_pose(self, pos, {}, LYING); }
};

// The villager clicks as a creature and not as a player. Gates open to him all the same, but doors don't.
struct CommandedUseOpenable : UseOpenable {
    void run(Mind& self, const Openables& openables) const { use(openables, commanded(self).creature); }
};

// Runs the script with the name of the program that would have interrupted the villager.
struct RunScript : Interrupt {
    void run(Mind& self) const { self.execute(new_program, new_args); }
};

// ---- Commands that queue several others

// Plans how the villager uses a bed or a seat, or gets up from it. His record states the result before the queued
// commands have run.
template <class Program>
struct PlanRest : Program {
    static void fields(auto& r, auto&& field) {
        field("pos", r.pos);
        field("command", r.action);
        field("enable_usage_marking", r.enable_usage_marking);
    }
    void run(Mind& self, FolkMind& folkmind) const {
        constexpr bool LIES = std::same_as<Program, UseBed>;
        const bool takes = this->action == TAKE;
        Movement& movement = self.villager.npc_state.movement;
        const auto place = folkmind.destinations.get_pos_argument(self, this->pos);
        if (!place) return;
        const Pos at = takes ? node_at(place->pos) : Resting::present_place(self, node_at(place->pos));
        const auto sitting = LIES ? folkmind.resting.in_bed(at) : folkmind.resting.on_seat(at);
        if (!sitting) return;
        if (takes) {
            if (!folkmind.resting.take(self, at, this->enable_usage_marking)) return;
            self.enqueue(*sitting);
            if (LIES) self.enqueue(Lay{});
        } else {
            if (!movement.rests()) return;
            if (LIES) self.enqueue(Sit{.pos = Vec(at.x, sitting->pos->y, at.z)});
            self.enqueue(folkmind.resting.beside(at));
            self.body.leave_place();
        }
        movement.is_laying = takes && LIES;
        movement.is_sitting = takes && !LIES;
    }
};

struct PlanUseFurnace : UseFurnace {
    // Runs `Stand` at once, so that a villager who rests gets up. Queues all other instructions as commands.
    struct Planner : CommandedNpc {
        using CommandedNpc::CommandedNpc;
        Value execute(const std::string& name, const Value& args) override {
            if (name == Stand::NAME) return CommandedNpc::execute(name, args);
            enqueue({name, args});
            return {};
        }
    };
    Value run(Mind& self, const Commands& commands) const {
        Planner planner(commands, commanded(self).creature);
        return UseFurnace::run(planner, commands.folkmind);
    }
};

}  // namespace

Commands::Commands(FolkMind& folkmind_) : folkmind(folkmind_) {
    folkmind.skills.instructions.add<NextCommand>(std::as_const(*this));
    known.add<SetActionInterval>();
    known.add<CommandedStep>();
    known.add<CommandedStand>();
    known.add<CommandedSit>();
    known.add<CommandedLay>();
    known.add<CommandedUseOpenable>(folkmind.ways.openables);
    known.add<RunScript>();
    known.add<PlanRest<UseBed>>(folkmind);
    known.add<PlanRest<UseSittable>>(folkmind);
    known.add<PlanUseFurnace>(std::as_const(*this));
    register_scripts(*this);
}

std::string Commands::name(const Value& command) {
    if (const std::string* const text = command.text()) {
        for (const auto& row : COMMANDS)
            if (row.key == *text) return row.name;
        return *text;
    }
    for (std::size_t number = 0; number < std::size(COMMANDS); ++number)
        if (command == Value(static_cast<double>(number))) return COMMANDS[number].name;
    return "";
}

const Skills::Function* Commands::find(const std::string& name) const {
    const auto* const own = known.find(name);
    return own != nullptr ? own : folkmind.skills.instructions.find(name);
}

CommandedNpc::CommandedNpc(const Commands& commands, Creature& creature_)
    : Npc(commands.folkmind, creature_), commands_(commands), record_(creature_.change_data<Commanded>()) {
    if (process_of_commands(villager) != nullptr) return;
    // No process would run the commands that may still be waiting, for example after a player has told the villager to
    // stay where he is. They are dropped.
    actions().queue.clear();
    actions().walking = {};
}

Value CommandedNpc::execute(const std::string& name, const Value& args) {
    const auto* const run = commands_.find(name);
    return run == nullptr ? Value() : (*run)(*this, args);
}

void CommandedNpc::enqueue(InstructionCall command) {
    actions().queue.push_back(std::move(command));
    go_on();
}

void CommandedNpc::go_on() {
    if (actions().queue.empty() && !actions().walking.is_walking) return;
    Process* process = process_of_commands(villager);
    if (process == nullptr) {
        interrupt({.program_name = AT_COMMANDS});
        process = current_process();
        process->instr_interval = actions().action_interval;
    }
    // It comes behind the steps of a path that a command may have planned.
    auto& ahead = process->instruction_queue;
    if (std::none_of(ahead.begin(), ahead.end(), [](const auto& call) { return call.name == NextCommand::NAME; }))
        ahead.push_back(instruction(NextCommand{}));
}

void CommandedNpc::run_next() {
    Actions& told = actions();
    if (told.action_timer_lock) return go_on();
    if (std::exchange(told.walking.is_walking, false) && told.walking.target_pos) {
        const Vec there = *told.walking.target_pos;
        if (distance(body.position(), there) < LONGEST_STEP)
            execute(Stand{.pos = there});
        else
            told.queue.push_front(instruction(WalkToPos{.end_pos = to_value(there)}));
    }
    if (told.queue.empty()) return;

    const InstructionCall call = std::move(told.queue.front());
    told.queue.pop_front();
    const auto waiting = std::exchange(told.queue, {});
    const Value result = execute(call.name, call.args);
    told.queue.insert(told.queue.end(), waiting.begin(), waiting.end());
    if (!call.var_name.empty() && !variables()->set(call.var_name, result)) variables()->put(call.var_name, result);
    record_.freeze = result == Value(true) || (result.is_nothing() && told.queue.empty());
    go_on();
}

}  // namespace hearthvale
