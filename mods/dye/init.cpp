/*
 * Turns each pair of the table into a craft item: "dark_grey" gives dye:dark_grey with the image
 * dye_dark_grey.png and the group color_dark_grey.
 */
#include "engine/content/registry.h"
#include "engine/engine.h"
#include "mods/dye/dye.h"

namespace hearthvale {

Dye::Dye(Engine& engine) {
    for (const auto& [colour, english] : dyes) {
        ItemDef def;
        def.description = translate(english + " Dye");
        def.inventory_image = "dye_" + colour + ".png";
        def.groups = {{"dye", 1}, {"color_" + colour, 1}};
        engine.content.register_craftitem("dye:" + colour, def);
    }
}

}  // namespace hearthvale
