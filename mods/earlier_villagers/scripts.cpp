// Scripts of commands. Each has the name of the program that does the same today; only for StraightWalk there is none.
#include "mods/earlier_villagers/scripts.h"
#include "mods/earlier_villagers/commands.h"
#include "mods/folkmind/mind/leisure.h"
#include "mods/folkmind/mind/pace.h"
#include "mods/folkmind/ways/directions.h"
#include "mods/folkmind/ways/following.h"
#include "mods/folkmind/ways/walking.h"

namespace hearthvale {
namespace {

// WalkScript uses this as the walking speed and, as 1 / 2 = 0.5 seconds, for the time between
// commands, so that a step of one node is done when the next command is due.
constexpr double NODES_A_SECOND = 2;

// Searches the path once and queues the whole walk as commands: the shorter interval, a WalkStep
// for each node after the first with doors opened and closed around it, a final Stand, and the
// longer interval again. `execute` acts at once, while `enqueue` leaves a command for later.
struct WalkScript : WalkToPos {
    void run(Mind& self, const Commands& commands) const {
        FolkMind& folkmind = commands.folkmind;
        const auto end = folkmind.destinations.get_pos_argument(self, end_pos, use_access_node);
        if (!end) return;
        const Pos start = node_at(self.body.position()), goal = node_at(end->pos);
        const bool faces = use_access_node && end->node;
        const Value facing = faces ? to_value(get_direction(end->pos, Vec(*end->node))) : Value();
        if (start == goal) {
            if (faces) self.enqueue(Stand{.dir = facing});
            return;
        }
        // When the path search has to wait, the script queues itself again with the same
        // arguments. It then starts over, from wherever he stands by that time.
        if (const double wait = folkmind.ways.searches.wait(); wait > 0) {
            self.execute(SetInstructionInterval{.interval = wait});
            return self.enqueue(*this);
        }
        const std::vector<PathStep> way = folkmind.ways.pathfinder.find_path(start, goal, self.body.walker());
        // A way of one node or none has no step to take. With `enforce_move` he is put at the
        // destination; otherwise he stays where he is.
        if (way.size() < 2) {
            if (enforce_move) put_there(self, folkmind.ways.walk_rules, end->pos);
            self.execute(SetInstructionInterval{.interval = 1});
            return;
        }

        commanded(self).actions().walking.target_pos = folkmind.ways.walk_rules.feet_at(way.front().node);
        self.enqueue(SetInstructionInterval{.interval = 1 / NODES_A_SECOND, .freeze = true});
        // The first node is where he starts, so a way of four nodes gives three steps.
        for (std::size_t i = 1; i < way.size(); ++i) {
            const bool last = i + 1 == way.size();
            const Vec here(way[i - 1].node), next(way[i].node);
            const auto direction = get_direction(here, last ? end->pos : next);
            const Value dir = to_value(direction);
            // Whether a door is open is asked now, while planning, and not when he reaches it. One
            // that is open now is neither opened nor closed by him, and one on the last node is
            // left alone.
            const bool shut =
                !last && way[i].type == PathStep::openable && !folkmind.ways.openables.is_open(way[i].node, direction);
            if (shut) {
                self.enqueue(Stand{.dir = dir});
                self.enqueue(UseOpenable{.pos = next, .command = OPEN, .dir = direction});
            }
            self.enqueue(WalkStep{
                .dir = dir, .speed = NODES_A_SECOND, .target_pos = folkmind.ways.walk_rules.feet_at(way[i].node)});
            if (shut) {
                // Directions run from 0 to 3, so adding 2 modulo 4 turns him round: 3 becomes 1.
                // He looks back the way he came before he closes the door.
                self.enqueue(Stand{.dir = direction ? Value((*direction + 2) % 4) : Value()});
                self.enqueue(UseOpenable{.pos = next, .command = CLOSE});
            }
            if (last) self.enqueue(Stand{.dir = faces ? facing : dir});
        }
        // Without this, later commands would keep the walk's interval of half a second.
        self.enqueue(SetInstructionInterval{.interval = 1, .freeze = true});
    }
};

// The villager stops. With `acknowledge_nearby_objs`, he also turns to the players, animals and villagers near him. His
// next command then follows half a second later. When nothing is near him, it follows after `obj_search_interval`
// seconds.
struct IdleScript {
    static constexpr const char* NAME = Idle::NAME;
    bool acknowledge_nearby_objs = false;
    double obj_search_interval = 5, obj_search_radius = 5;
    static void fields(auto& r, auto&& field) {
        field("acknowledge_nearby_objs", r.acknowledge_nearby_objs);
        field("obj_search_interval", r.obj_search_interval);
        field("obj_search_radius", r.obj_search_radius);
    }
    void run(Mind& self, const Commands& commands) const {
        if (self.body.velocity().length() > 0) self.execute(Stand{});
        if (!acknowledge_nearby_objs) return;
        const Vec here = self.body.position();
        const std::vector<Object*> near = commands.folkmind.engine.objects.within(here, obj_search_radius);
        // The search also finds the villager himself, so a single result means that he is alone.
        if (near.size() <= 1) self.execute(SetInstructionInterval{.interval = obj_search_interval});
        for (const Object* object : near) {
            const auto* const creature = dynamic_cast<const Creature*>(object);
            const bool is_known =
                object->is_player() ||
                (creature != nullptr && (creature->kind == MobKind::animal || FolkMind::villager(*creature)));
            if (!is_known || object->id() == self.body.id() || object->hp() <= 0) continue;
            self.execute(SetInstructionInterval{.interval = 0.5});
            // With several of them near him, the last in the list decides where he finally looks.
            self.execute(Rotate{.yaw = dir_to_yaw(object->position() - here)});
        }
    }
};

// Plans the steps of the program Follow as commands. Those that are still waiting from before are removed first.
struct FollowScript : Follow {
    void run(Mind& self) const {
        std::erase_if(commanded(self).actions().queue,
                      [](const InstructionCall& c) { return c.name.starts_with(NAME); });
        // A speed of 2 gives half a second. The floor of 0.1 keeps a speed of 0 from dividing by
        // zero and limits the interval to 10 seconds.
        self.execute(SetInstructionInterval{.interval = 1 / std::max(speed, 0.1), .freeze = true});
        self.body.set_stepheight(CLIMBING);
        go_on(self);
    }
};

}  // namespace

// One call can queue both commands: at a distance of 2 he steps and then turns, at 5 he only
// steps, and at 0.5 he only turns.
void StraightWalk::run(Mind& self) const {
    const Vec here = self.body.position();
    const double far = distance(here, end_pos);
    const Value dir = to_value(get_direction(here, end_pos));
    if (far > 1) self.enqueue(WalkStep{.dir = dir, .speed = 1});
    if (far < NEAR) self.enqueue(Stand{.dir = dir});
}

void register_scripts(Commands& commands) {
    commands.known.replace<WalkScript>(std::as_const(commands));
    commands.known.replace<StraightWalk>();
    commands.known.replace<IdleScript>(std::as_const(commands));
    commands.known.replace<FollowScript>();
}

}  // namespace hearthvale
