/*
 * Lets villagers work doors and gates by clicking on them as a player would. `UseOpenable::run`
 * wraps the mind in an `AsPlayer`, and `use` compares the command with the present state and
 * clicks only if something has to change. What the click does is up to the node's own handler.
 */
#include "mods/folkmind/ways/openables.h"

#include "engine/engine.h"
#include "engine/world/map.h"
#include "mods/doors/doors.h"
#include "mods/folkmind/hands/as_player.h"

namespace hearthvale {

bool Openables::is_open(Pos openable, std::optional<int> direction) const {
    if (const auto door = doors_.get(openable)) return door->state();
    const Node node = engine_.map.get(openable);
    const std::string& name = engine_.content.name(node.id);
    // An odd difference means that he walks across the facing of the half door: with `param2` 0,
    // it is open towards east (1) but not towards north (0).
    if (name.starts_with("cottages:half_door")) return !direction || (node.param2 - *direction) % 2 != 0;
    // What isn't named as closed counts as open, whatever node it is.
    return name.find("_close") == std::string::npos;
}

bool Openables::is_locked(Pos openable) const {
    // The owner is looked up in the node below the hidden one.
    if (engine_.map.name(openable) == "doors:hidden") openable = openable.below();
    const NodeMeta* const meta = engine_.map.find_meta(openable);
    const bool owned = meta != nullptr && !(meta->text("owner").empty() && meta->text("doors_owner").empty());
    return owned && !is_open(openable);
}

void Openables::click(Pos openable, Actor clicker) const {
    const Node node = engine_.map.get(openable);
    if (const ItemDef& def = engine_.content.node(node.id); def.on_rightclick)
        def.on_rightclick(openable, node, clicker, {}, {});
}

void UseOpenable::run(Mind& self, const Openables& openables, const Registry& content) const {
    AsPlayer actor(self, content);
    use(openables, actor);
}

void UseOpenable::use(const Openables& openables, Actor clicker) const {
    if (!pos) return;
    const Pos at = node_at(*pos);
    // OPEN on an open door and CLOSE on a closed one change nothing. Any other command always
    // clicks.
    const bool stays = (command == OPEN || command == CLOSE) && (command == OPEN) == openables.is_open(at, dir);
    if (!stays) openables.click(at, clicker);
}

void register_openables(Skills& skills, const Openables& openables, const Registry& content) {
    skills.instructions.add<UseOpenable>(openables, content);
}

}  // namespace hearthvale
