#pragma once

#include "mods/folkmind/mind/mind.h"

// Programs take a destination as a Value: a position, a type of places such as "bed_primary", or a PlaceArgument.
namespace hearthvale {

class Locations;
class Resting;

// A choice among the places that a villager remembers.
struct PlaceArgument {
    std::string place_type;
    std::string place_category;  // only needed with `try_alternative_if_used`
    int index = 1;               // counts from 1 among the places of that type
    bool use_access_node = false;
    bool try_alternative_if_used = false;
    bool mark_target_as_used = false;  // only counts with `try_alternative_if_used`
    static void fields(auto& r, auto&& field) {
        field("place_type", r.place_type);
        field("place_category", r.place_category);
        field("index", r.index);
        field("use_access_node", r.use_access_node);
        field("try_alternative_if_used", r.try_alternative_if_used);
        field("mark_target_as_used", r.mark_target_as_used);
    }
};

struct Destination {
    Vec pos;                  // where the villager goes
    std::optional<Pos> node;  // the node that he uses from `pos`, if he stands beside it
};

// Finds the destinations that programs name.
class Destinations {
public:
    Destinations(Locations& locations, Resting& resting) : locations_(locations), resting_(resting) {}

    // Returns nullopt when the villager has no such place, or when `try_alternative_if_used` finds no free one.
    // `use_access_node` only counts when `pos` is a type of places; a PlaceArgument has a field for it. With
    // `mark_target_as_used`, the place is also reserved for the villager.
    std::optional<Destination> get_pos_argument(Mind& self, const Value& pos, bool use_access_node = false) const;

private:
    Locations& locations_;
    Resting& resting_;
};

}  // namespace hearthvale
