#pragma once

#include <string>

#include "engine/engine.h"
#include "mods/townweave/buildings.h"
#include "mods/townweave/places.h"
#include "mods/townweave/village_store.h"

namespace hearthvale {

// Keeps players from changing villages in which they don't live. On a plot, only its owner and the players whom the
// owner trusts may build; on a common, everybody may. Between the plots, only those players may build who may do so on
// the plot of some house. Everybody may dig leaves, snow and bones.
class Protection {
public:
    // Replaces the engine's rule of protection. The former rule still holds outside of villages, and everywhere while
    // the protection of villages is off.
    Protection(Engine& engine, const VillageStore& villages, const VillagePlaces& places, const Buildings& buildings);

    // Whether the setting "enable_village_protection" is on. It may change at any time.
    bool enabled() const { return enabled_; }

    // Returns the village to which a place belongs, or nullptr when there is none.
    const Village* get_town_at_pos(Pos pos) const;

private:
    bool forbids(const Village& village, Pos pos, const std::string& player) const;
    // Puts back the marker of a plot if it is missing and nothing else was built in its place.
    void check_plot_marker(const VillagePlot& plot, int plot_nr, const Village& village) const;

    Engine& engine_;
    const VillageStore& villages_;
    const VillagePlaces& places_;
    const Buildings& buildings_;
    const Setting<bool> enabled_;
    const NodeSet nobodys_{"group:leaves", "default:snow", "bones:bones"};
};

}  // namespace hearthvale
