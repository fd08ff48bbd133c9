/*
 * Names the ore and decoration types; each list follows the order of its enum.
 */
#include "engine/terrain/land_records.h"

namespace hearthvale {

std::string_view enum_name(OreType type) { return pick_name(type, {"scatter", "sheet", "blob", "stratum"}); }
std::string_view enum_name(DecorationType type) { return pick_name(type, {"simple", "schematic"}); }

}  // namespace hearthvale
