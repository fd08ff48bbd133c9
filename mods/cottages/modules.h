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

// Returns a line of text for a form. `place` is its position in the form, such as "2.5,1".
std::string form_label(const char* place, const char* text);
// Returns the button "Public?" for the form of a machine. `Cottages::switch_public` handles it.
std::string public_button(const char* place);

}  // namespace hearthvale
