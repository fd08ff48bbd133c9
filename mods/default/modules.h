#pragma once

#include "engine/base/vec.h"

namespace hearthvale {

class Default;

// Each function registers the content of one source file.
void register_minerals(Default& default_);
void register_liquids(Default& default_);
void register_trees(Default& default_);
void register_plants(Default& default_);
void register_building_blocks(Default& default_);
void register_decaying_leaves(Default& default_);  // the leaves of the trees and bushes above
void register_growth(Default& default_);
void register_natural_actions(Default& default_);
void register_chests(Default& default_);
void register_furnace(Default& default_);
void register_bookshelf(Default& default_);
void register_signs(Default& default_);
void register_torches(Default& default_);
void register_tools(Default& default_);
void register_keys(Default& default_);
void register_item_entity(Default& default_);
void register_craftitems(Default& default_);
void register_books(Default& default_);

// The greatest and the least height of a node in the world.
inline constexpr int TOP = WORLD_LIMIT, BOTTOM = -WORLD_LIMIT;
// Registers the content of new land. Calls those of the functions below it that belong to the world's generator.
void register_mapgen(Default& default_);
void register_biomes(Default& default_);
void register_ores(Default& default_);
void register_decorations(Default& default_);
void register_mgv6_ores(Default& default_);
void register_mgv6_decorations(Default& default_);

}  // namespace hearthvale
