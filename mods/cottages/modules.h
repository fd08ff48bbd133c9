#pragma once

#include <string>

namespace hearthvale {

class Cottages;

// Each of these functions registers the content of one file.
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

// Return parts of a work place's form, at the position "x,y": a line of text, and the button for `switch_public`.
std::string form_label(const char* place, const char* text);
std::string public_button(const char* place);

}  // namespace hearthvale
