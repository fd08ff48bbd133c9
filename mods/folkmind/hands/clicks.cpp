/*
 * Lets a villager hit and use things through the same hooks that serve players. Both instructions
 * wrap him in an `AsPlayer`, resolve `pointed_thing` to a `Target`, and call the hook of the
 * object or node found there. What a hook puts into the actor's inventory reaches the villager
 * only when the actor is destroyed at the end of `run`.
 */
#include "mods/folkmind/hands/clicks.h"

#include "engine/engine.h"
#include "engine/objects/objects.h"
#include "engine/world/map.h"
#include "mods/folkmind/hands/as_player.h"
#include "mods/folkmind/hands/node_work.h"

namespace hearthvale {
namespace {

// The object or the node on which the villager acts.
struct Target {
    // A node without `above`, or another type, leaves both members empty, and the click then does
    // nothing.
    Target(const PointedThing& thing, Engine& engine) {
        if (thing.type == "object") object = engine.objects.find({thing.ref});
        if (thing.type == "node" && thing.above) node = node_at(*thing.above);
    }
    Object* object = nullptr;
    std::optional<Pos> node;
};

}  // namespace

void PunchThing::run(Mind& self, Engine& engine) const {
    double& last = self.villager.npc_state.punch.last_punch_time;
    // `std::exchange` stores the present time and yields the previous one: a punch at 12 s after
    // one at 10 s counts as 2 s.
    const double since = self.clock.seconds() - std::exchange(last, self.clock.seconds());
    AsPlayer actor(self, engine.content, wielded_item);
    const Target target(pointed_thing, engine);
    if (target.object != nullptr) {
        const ItemDef& tool = engine.content.item(wielded_item.name);
        target.object->punch(
            {.puncher = actor, .seconds = since, .tool = tool.tool_capabilities ? &*tool.tool_capabilities : nullptr});
    } else if (target.node) {
        const Node node = engine.map.get(*target.node);
        // The click carries only one position of the node, so it fills both places in
        // `Pointed::node`.
        if (const ItemDef& def = engine.content.node(node.id); def.on_punch)
            def.on_punch(*target.node, node, actor, Pointed::node(*target.node, *target.node));
        else
            self.execute(Dig{.pos = *target.node, .add_to_inventory = true});
    }
}

void RightClick::run(Mind& self, Engine& engine) const {
    AsPlayer actor(self, engine.content, wielded_item);
    const Target target(pointed_thing, engine);
    // The cast also gives null when there is no object; a target never has both an object and a
    // node.
    if (auto* const entity = dynamic_cast<Entity*>(target.object)) return entity->on_rightclick(actor);
    if (!target.node) return;
    const Node node = engine.map.get(*target.node);
    if (const ItemDef& def = engine.content.node(node.id); def.on_rightclick)
        def.on_rightclick(*target.node, node, actor, wielded_item, Pointed::node(*target.node, *target.node));
}

void register_clicks(Skills& skills, Engine& engine) {
    skills.instructions.add<PunchThing>(engine);
    skills.instructions.add<RightClick>(engine);
}

}  // namespace hearthvale
