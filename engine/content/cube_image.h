#pragma once

#include <string>
#include <string_view>

#include "engine/base/text.h"

namespace hearthvale {

inline constexpr std::string_view CUBE_IMAGE = "[inventorycube";

// Returns the image of a node for inventories: a cube of which three faces can be seen.
inline std::string cube_image(const std::string& top, const std::string& left, const std::string& right) {
    std::string image(CUBE_IMAGE);
    for (const std::string& face : {top, left, right}) image += "{" + replace_all(face, "^", "&");
    return image;
}

}  // namespace hearthvale
