/*
 * Registers one block of wool for each dye, and two older-style names as aliases of such blocks.
 */
#include "engine/content/registry.h"
#include "engine/engine.h"
#include "mods/default/sounds.h"
#include "mods/dye/dye.h"
#include "mods/wool/wool.h"

namespace hearthvale {

Wool::Wool(Engine& engine, const Dye& dye) {
    // The colour "blue" gives the node "wool:blue" with the texture "wool_blue.png", so each dye
    // needs a texture of that name.
    for (const auto& [colour, english] : dye.dyes) {
        ItemDef def;
        def.description = translate(english + " Wool");
        def.tiles = {"wool_" + colour + ".png"};
        def.is_ground_content = false;
        def.groups = parse_groups("snappy 2, choppy 2, oddly_breakable_by_hand 3, flammable 3, wool 1");
        def.sounds = node_sound_defaults();
        engine.content.register_node("wool:" + colour, def);
    }
    // The aliases lead somewhere only while the dyes include blue and yellow.
    engine.content.register_alias("wool:dark_blue", "wool:blue");
    engine.content.register_alias("wool:gold", "wool:yellow");
}

}  // namespace hearthvale
