/*
 * Sets up the mod in one constructor: it creates the fields for item definitions and the form of
 * fireplaces, then hands itself to each register function in turn.
 */
#include "engine/engine.h"
#include "mods/default/default.h"
#include "mods/homewares/homewares.h"
#include "mods/homewares/modules.h"

namespace hearthvale {

// The initialisers use the parameters, because `engine` and `default_` are declared last and have
// no value yet while the others are set up.
Homewares::Homewares(Engine& engine_, Default& base)
    : table_material(engine_.content, "table_material"),
      hammered(engine_.content, "hammered"),
      upper_part(engine_.content, "upper_part"),
      fireplace_formspec("size[8,5.2]window_image[0,0;8,5.2;gui_formbg.png;true]list[node;fuel;3.5,0;1,1;]" +
                         base.get_hotbar_bg(0, 1.2) + "list[player;main;0,1.2;8,3;]exit_button[2.5,4.5;3,1;;CLOSE]"),
      engine(engine_),
      default_(base) {
    register_living_room(*this);
    register_kitchen(*this);
    register_bathroom(*this);
    register_bedroom(*this);
    register_lights(*this);
    register_garden(*this);
    register_fireplace(*this);
    register_oven(*this);
    register_fridges(*this);
    register_toaster(*this);
    register_sound_makers(*this);
    register_tools(*this);
    register_crafts(*this);
}

}  // namespace hearthvale
