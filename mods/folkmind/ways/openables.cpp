#include "mods/folkmind/ways/openables.h"

#include "engine/engine.h"
#include "engine/world/map.h"
#include "mods/doors/doors.h"
#include "mods/folkmind/folkmind.h"
#include "mods/folkmind/hands/as_player.h"

namespace hearthvale {

bool Openables::is_open(Pos openable, std::optional<int> direction) const {
    if (const auto door = doors_.get(openable)) return door->state();
    const Node node = engine_.map.get(openable);
    const std::string& name = engine_.content.name(node.id);
    if (name.starts_with("cottages:half_door")) return !direction || (node.param2 - *direction) % 2 != 0;
    return name.find("_close") == std::string::npos;
}

void Openables::click(Pos openable, Actor clicker) const {
    const Node node = engine_.map.get(openable);
    if (const ItemDef& def = engine_.content.node(node.id); def.on_rightclick)
        def.on_rightclick(openable, node, clicker, {}, {});
}

void UseOpenable::run(Mind& self, const Openables& openables) const {
    AsPlayer actor(self);
    use(openables, actor);
}

void UseOpenable::use(const Openables& openables, Actor clicker) const {
    const Pos at = node_at(pos);
    if (command == 0 || (command == OPEN) != openables.is_open(at, dir)) openables.click(at, clicker);
}

void register_openables(FolkMind& folkmind) {
    folkmind.skills.instructions.add<UseOpenable>(std::as_const(folkmind.openables));
}

}  // namespace hearthvale
