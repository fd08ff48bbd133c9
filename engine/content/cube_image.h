#pragma once

#include <string>
#include <string_view>

#include "engine/base/text.h"

namespace hearthvale {

inline constexpr std::string_view CUBE_IMAGE = "[inventorycube";

// A block as inventories show it, drawn from three of its faces.
inline std::string cube_image(const std::string& top, const std::string& left, const std::string& right) {
    std::string image(CUBE_IMAGE);
    for (const std::string& face : {top, left, right}) image += "{" + replace_all(face, "^", "&");
    return image;
}

}  // namespace hearthvale
