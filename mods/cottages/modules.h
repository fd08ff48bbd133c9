#pragma once

#include <string>

namespace hearthvale {

class Cottages;

// What the package registers, a file each.
void register_furniture(Cottages& cottages);
void register_doorlike(Cottages& cottages);
void register_roads(Cottages& cottages);
void register_roofs(Cottages& cottages);
void register_building_material(Cottages& cottages);
void register_grain(Cottages& cottages);
void register_anvil(Cottages& cottages);
void register_well(Cottages& cottages);
void register_barrels(Cottages& cottages);
void register_hay(Cottages& cottages);

// Parts of their forms, at "x,y": a line, and the button for `switch_public`.
std::string form_label(const char* place, const char* text);
std::string public_button(const char* place);

}  // namespace hearthvale
