#include "engine/engine.h"
#include "mods/homewares/homewares.h"
#include "mods/homewares/modules.h"

namespace hearthvale {

Homewares::Homewares(Engine& engine_, Default& base)
    : table_material(engine_.content, "table_material"),
      hammered(engine_.content, "hammered"),
      engine(engine_),
      default_(base) {
    register_living_room(*this);
    register_kitchen(*this);
    register_bathroom(*this);
    register_toys(*this);
    register_lights(*this);
    register_garden(*this);
    register_tools(*this);
    register_crafts(*this);
}

}  // namespace hearthvale
