#include "mods/folkmind/mind/leisure.h"

#include "engine/engine.h"
#include "engine/objects/objects.h"
#include "mods/folkmind/mind/pace.h"
#include "mods/folkmind/ways/directions.h"
#include "mods/folkmind/ways/posture.h"
#include "mods/mobs/creature.h"

namespace hearthvale {
namespace {

constexpr double BREAK = 5;   // seconds between two looks around
constexpr double SLEEP = 60;  // the same for one who sits or lies, and neither wanders nor turns to others

// Villagers closer than this stand in the same place, and one of them steps aside. This happens because whole families
// walk to the same destination.
constexpr double SAME_PLACE = 0.5;

// The timers and variables of a villager who turns to others. He stops doing so when nobody has talked to him for a
// while (BURNOUT), and starts again some time later (REVERSAL).
constexpr const char* BURNOUT = "folkmind:idle:acknowledge_burnout";
constexpr const char* REVERSAL = "folkmind:idle:burnout_reversal";
// In the data of the villager: how often players have clicked on him since BURNOUT last ran.
constexpr const char* TALKS = "interaction_count_since_ack";
// In the variables of the process: whether BURNOUT may be started.
constexpr const char* MAY_BURN_OUT = "start_acknowledge_burnout";

bool happens(Mind& self, int of_101) { return self.random.between(0, 100) < of_101; }

struct Acknowledge {
    static constexpr const char* NAME = "folkmind:idle:acknowledge_objects";
    double obj_search_radius = 4;
    double acknowledge_burnout = 0;
    static void fields(auto& r, auto&& field) {
        field("obj_search_radius", r.obj_search_radius);
        field("acknowledge_burnout", r.acknowledge_burnout);
    }
    bool run(Mind& self, Engine& engine) const {
        for (const Object* object : engine.objects.within(self.body.position(), obj_search_radius)) {
            if (object->id() == self.body.id() || object->hp() <= 0) continue;
            const auto* const creature = dynamic_cast<const Creature*>(object);
            const bool is_villager = creature != nullptr && creature->data<Villager>() != nullptr;
            if (!object->is_player() && !is_villager && (creature == nullptr || creature->kind != MobKind::animal))
                continue;
            if (is_villager && distance(object->position(), self.body.position()) < SAME_PLACE) {
                if (self.body.id() < object->id() || self.villager.npc_state.movement.rests()) continue;
                self.enqueue(WalkStep{.dir = "random_orthogonal", .start_pos = self.body.position()});
                self.enqueue(Stand{});
                return true;
            }
            self.execute(Rotate{.yaw = dir_to_yaw(object->position() - self.body.position())});
            Variables* const variables = self.variables();
            if (acknowledge_burnout > 0 && variables != nullptr &&
                variables->get_or_put_if_nil(MAY_BURN_OUT, true) == Value(true)) {
                variables->set(MAY_BURN_OUT, false);
                self.start_timer(BURNOUT, acknowledge_burnout, Value::Table{{"reversal_timeout", acknowledge_burnout}});
            }
            return true;
        }
        return false;
    }
};

bool is_at_leisure(const Mind& self) {
    const ProcessPtr& state = self.villager.execution.state_process;
    return state && (state->program_name == Idle::NAME || state->program_name == Wander::NAME);
}

Value burn_out(Mind& self, const Value& args) {
    const bool heeds = is_at_leisure(self) &&
                       self.villager.execution.state_process->arguments["acknowledge_nearby_objs"] == Value(true);
    if (heeds && self.villager.data.get(TALKS).number().value_or(0) > 0) {
        self.villager.data.set(TALKS, 0);
        return {};
    }
    self.stop_timer(BURNOUT);
    if (!heeds) return {};
    self.start_timer(REVERSAL, args["reversal_timeout"].number(), args);
    self.set_state_program(program(Wander{.idle_chance = 0}));
    return {};
}

Value recover(Mind& self, const Value&) {
    self.stop_timer(REVERSAL);
    if (!is_at_leisure(self)) return {};
    if (Variables* const variables = self.variables()) variables->set(MAY_BURN_OUT, true);
    self.set_state_program(program(Idle{.acknowledge_nearby_objs = true}));
    return {};
}

}  // namespace

void Idle::run(Mind& self) const {
    if (self.body.velocity().length() > 0) self.execute(Stand{});
    if (acknowledge_nearby_objs) {
        if (self.execute(Acknowledge{obj_search_radius, max_acknowledge_time}) == Value(true)) return;
    } else {
        self.stop_timer(BURNOUT);
        self.stop_timer(REVERSAL);
    }
    if (happens(self, wander_chance))
        self.set_state_program(program(Wander{
            .acknowledge_nearby_objs = acknowledge_nearby_objs, .max_radius = max_wandering_radius, .idle_chance = 0}));
    else if (wander_chance <= 0 && !acknowledge_nearby_objs && self.villager.npc_state.movement.rests())
        self.execute(SetProcessInterval{SLEEP});
    else
        self.execute(Wait{BREAK});
}

void Wander::run(Mind& self) const {
    if (acknowledge_nearby_objs && self.execute(Acknowledge{obj_search_radius, max_acknowledge_time}) == Value(true))
        return self.set_state_program(program(Idle{.acknowledge_nearby_objs = true}));

    if (happens(self, chance)) {
        const Vec here = self.body.position();
        Vec begun = here;
        from_value(self.variables()->get_or_put_if_nil("init_pos", to_value(node_at(here))), begun);
        // He climbs only on the way back. Otherwise he would get onto roofs and trees, and not down again.
        const bool turns_back = distance(here, begun) >= max_radius;
        self.body.set_stepheight(turns_back ? CLIMBING : STROLLING);
        if (!turns_back)
            self.enqueue(WalkStep{.dir = "random_orthogonal", .speed = speed, .start_pos = here});
        else if (const auto back = free_yaw(self.body, dir_to_yaw(begun - here));
                 back && distance(here + yaw_to_dir(*back), begun) < distance(here, begun))
            self.enqueue(WalkStep{.yaw = *back, .speed = speed});
        self.enqueue(Stand{});
    }
    if (happens(self, idle_chance))
        self.set_state_program(program(Idle{.acknowledge_nearby_objs = acknowledge_nearby_objs}));
}

void register_leisure(Skills& skills, Engine& engine) {
    skills.programs.add<Idle>();
    skills.programs.add<Wander>();
    skills.instructions.add<Acknowledge>(engine);
    skills.register_timer(BURNOUT, 5, burn_out);
    skills.register_timer(REVERSAL, 5, recover);
    skills.register_callback("interactions_since_ack", "interaction", "on_rightclick", [](Mind& self) {
        const double talks = self.villager.data.get_or_put_if_nil(TALKS, 0).number().value_or(0);
        self.villager.data.set(TALKS, talks + 1);
    });
}

}  // namespace hearthvale
