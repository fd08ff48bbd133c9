/*
 * Keeps two deprecated calls working: each logs a message and hands its work to the engine, and a
 * name that is not a node is passed over without a change.
 */
#include "engine/base/log.h"
#include "engine/play/rules.h"
#include "mods/default/default.h"

namespace hearthvale {

void Default::register_falling_node(const std::string& name) {
    engine.log.error("WARNING: default.register_falling_node is deprecated");
    if (engine.content.is_node(name))
        engine.content.override_item(name, [](ItemDef& def) { def.groups["falling_node"] = 1; });
}

std::optional<Pos> Default::intersects_protection(Box box, const std::string& player, double interval) const {
    engine.log.warning("default.intersects_protection is deprecated");
    return engine.rules.protected_in(box, player, interval);
}

}  // namespace hearthvale
