#pragma once

#include "engine/content/item_def.h"

// The sounds of materials, which all packages share. Each function adds the sounds that `table` doesn't have yet and
// returns `table` itself. Without one, it returns a new table.
namespace hearthvale {

NodeSoundsPtr node_sound_defaults(NodeSoundsPtr table = {});
NodeSoundsPtr node_sound_stone_defaults(NodeSoundsPtr table = {});
NodeSoundsPtr node_sound_dirt_defaults(NodeSoundsPtr table = {});
NodeSoundsPtr node_sound_sand_defaults(NodeSoundsPtr table = {});
NodeSoundsPtr node_sound_gravel_defaults(NodeSoundsPtr table = {});
NodeSoundsPtr node_sound_wood_defaults(NodeSoundsPtr table = {});
NodeSoundsPtr node_sound_leaves_defaults(NodeSoundsPtr table = {});
NodeSoundsPtr node_sound_glass_defaults(NodeSoundsPtr table = {});
NodeSoundsPtr node_sound_ice_defaults(NodeSoundsPtr table = {});
NodeSoundsPtr node_sound_metal_defaults(NodeSoundsPtr table = {});
NodeSoundsPtr node_sound_water_defaults(NodeSoundsPtr table = {});
NodeSoundsPtr node_sound_snow_defaults(NodeSoundsPtr table = {});

// Returns a table of these sounds, which the functions above can complete.
NodeSoundsPtr node_sounds(NodeSounds own);

using SoundBuilder = NodeSoundsPtr (*)(NodeSoundsPtr);

}  // namespace hearthvale
