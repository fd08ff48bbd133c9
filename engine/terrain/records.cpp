/*
 * Gives the types of ores and decorations their names as text.
 */
#include "engine/terrain/records.h"

namespace hearthvale {

std::string_view enum_name(OreType type) {
    // The type's value is the index, so the names must keep the order of the enumerators.
    constexpr std::string_view names[] = {"scatter", "sheet", "blob", "stratum"};
    return names[static_cast<int>(type)];
}

std::string_view enum_name(DecorationType type) { return type == DecorationType::simple ? "simple" : "schematic"; }

}  // namespace hearthvale
