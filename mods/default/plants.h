#pragma once

#include <string>

#include "engine/content/item_def.h"

namespace hearthvale {

// A plant of crossed pictures that people walk through. Its outline stands on the ground; its half
// width and its top are sixteenths of a node from the middle.
ItemDef plantlike(const char* description, const std::string& texture, const char* groups, double half_width,
                  double top);

}  // namespace hearthvale
