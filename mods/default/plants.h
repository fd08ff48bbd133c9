#pragma once

#include <string>

#include "engine/content/item_def.h"

namespace hearthvale {

// Returns the definition of a plant that is drawn as two crossed textures and that bodies pass through. Its selection
// box begins at the bottom of the node; `half_width` and `top` are sixteenths of a node from the node's centre.
ItemDef plantlike(const char* description, const std::string& texture, const char* groups, double half_width,
                  double top);

}  // namespace hearthvale
