/*
 * Turns the value with which a program names its goal into a position. It tries a plain position
 * first, then a text as a type of places, then a PlaceArgument; the last two search the places
 * that the villager remembers. Each reading that finds nothing ends in nullopt, so callers must
 * check the result.
 */
#include "mods/folkmind/places/destination.h"

#include "mods/folkmind/places/locations.h"
#include "mods/folkmind/places/resting.h"

namespace hearthvale {

std::optional<Destination> Destinations::get_pos_argument(Mind& self, const Value& pos, bool use_access_node) const {
    Vec position;
    if (from_value(pos, position)) return Destination{position, {}};

    const auto found = [](const Place& place, bool beside) {
        return beside ? Destination{place.access_node, place.pos} : Destination{place.pos, {}};
    };
    if (const std::string* const type = pos.text()) {
        const std::vector<Place> places = Locations::get_by_type(self.villager, *type);
        if (places.empty()) return {};
        // A place that he owns goes first; without one, the first in the list is taken.
        const auto own = std::find_if(places.begin(), places.end(),
                                      [](const Place& place) { return place.status == Place::Status::owned; });
        return found(own == places.end() ? places.front() : *own, use_access_node);
    }

    PlaceArgument wanted;
    if (!from_value(pos, wanted) || wanted.place_type.empty()) return {};
    const std::vector<Place> places = Locations::get_by_type(self.villager, wanted.place_type);
    // With two places, 1 and 2 pass, while 0 and 3 give nullopt. This check has to come before the
    // index is used below.
    if (wanted.index < 1 || std::cmp_greater(wanted.index, places.size())) return {};
    Place place = places[static_cast<std::size_t>(wanted.index) - 1];
    if (wanted.try_alternative_if_used) {
        const auto unused =
            locations_.find_unused_place(self.villager, wanted.place_category, wanted.place_type, place);
        if (!unused) return {};
        place = *unused;
        if (wanted.mark_target_as_used) resting_.reserve(self, place.pos);
        locations_.add_shared_accessible_place(self.villager, place.pos, place_type::CALCULATED_TARGET);
    }
    return found(place, wanted.use_access_node);
}

}  // namespace hearthvale
