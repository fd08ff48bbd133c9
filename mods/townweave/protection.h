#pragma once

#include <string>

#include "engine/engine.h"
#include "mods/townweave/buildings.h"
#include "mods/townweave/places.h"
#include "mods/townweave/village_store.h"

namespace hearthvale {

// Keeps players from changing villages in which they don't live. On a plot builds who owns it and whom he trusts,
// between the plots who lives in one of the houses. Leaves, snow and bones may be dug by anybody.
class Protection {
public:
    // Takes over the engine's rule, which it asks outside of villages.
    Protection(Engine& engine, const VillageStore& villages, const VillagePlaces& places, const Buildings& buildings);

    // By the setting "enable_village_protection", at any time.
    bool enabled() const { return enabled_; }

    // Null where no village is.
    const Village* get_town_at_pos(Pos pos) const;

private:
    bool forbids(const Village& village, Pos pos, const std::string& player) const;
    // Puts back a marker that is gone, where nothing else stands.
    void check_plot_marker(const VillagePlot& plot, int plot_nr, const Village& village) const;

    Engine& engine_;
    const VillageStore& villages_;
    const VillagePlaces& places_;
    const Buildings& buildings_;
    const Setting<bool> enabled_;
    const NodeSet nobodys_{"group:leaves", "default:snow", "bones:bones"};
};

}  // namespace hearthvale
