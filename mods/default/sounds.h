#pragma once

#include "engine/content/item_def.h"

// The sounds of materials, so that all packages sound alike. Each builder fills in what a table
// doesn't have yet and answers that very table; without one it makes a new one.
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

// A table with some entries of its own, for a builder to fill up.
NodeSoundsPtr node_sounds(NodeSounds own);

using SoundBuilder = NodeSoundsPtr (*)(NodeSoundsPtr);

}  // namespace hearthvale
