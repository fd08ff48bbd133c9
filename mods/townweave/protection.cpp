/*
 * Hooks villages into the engine's rules on who may change a node. Each of the three rules finds
 * the village with get_town_at_pos, and for protection forbids then decides by plot and player.
 * While the setting is off, they leave everything to the former rule. Asking whether a node is
 * protected can also change the map, as forbids puts back plot markers and changes soil.
 */
#include "mods/townweave/protection.h"

#include <algorithm>

#include "engine/play/chat.h"
#include "engine/play/rules.h"
#include "engine/world/map.h"

namespace hearthvale {

Protection::Protection(Engine& engine, const VillageStore& villages, const VillagePlaces& places,
                       const Buildings& buildings)
    : engine_(engine),
      villages_(villages),
      places_(places),
      buildings_(buildings),
      enabled_(engine.settings, "enable_village_protection", false,
               "Only who lives in a village may change it, and players can buy its plots.") {
    engine.rules.is_protected.replace([this](auto former) {
        // The former rule is kept by value because this function outlives the constructor. It
        // still decides outside villages, but the bypass privilege is looked at before it.
        return [this, former](Pos pos, const std::string& player) {
            if (!enabled()) return former(pos, player);
            if (engine_.privileges.has(player, "protection_bypass")) return false;
            const Village* village = get_town_at_pos(pos);
            return village == nullptr ? former(pos, player) : forbids(*village, pos, player);
        };
    });
    engine.rules.is_free_to_dig.add([this](Pos pos) {
        // The table lookup comes first, so the village is searched for only when the node is of
        // the right kind.
        return nobodys_.table(engine_.content)[engine_.map.get(pos).id] != 0 && enabled() &&
               get_town_at_pos(pos) != nullptr;
    });
    engine.rules.on_protection_violation.add([this](Pos pos, const std::string& player) {
        if (!enabled()) return;
        const Village* village = get_town_at_pos(pos);
        engine_.chat.send(player, village == nullptr
                                      ? "Error: This area does not belong to a village."
                                      : translate("You are inside of the area of the village @1. The inhabitants do "
                                                  "not allow you any modifications.",
                                                  {village->name}));
    });
}

const Village* Protection::get_town_at_pos(Pos pos) const {
    constexpr int DEPTH = 10, HEIGHT = 40;
    for (const Village* village : villages_.around(pos)) {
        // Both limits are exclusive: with vh 5, heights -4 to 44 belong to the village. This cheap
        // test also spares the noise for nodes far above or below.
        const int up = pos.y - village->vh;
        if (up > -DEPTH && up < HEIGHT && places_.inside_village_area(pos.x, pos.z, *village)) return village;
    }
    return nullptr;
}

bool Protection::forbids(const Village& village, Pos pos, const std::string& player) const {
    const auto builds_on = [&](const VillagePlot& plot) {
        return !player.empty() &&  // creatures and explosions have no player's name, and plots for sale have no owner
               (plot.owner == player ||
                std::find(plot.can_edit.begin(), plot.can_edit.end(), player) != plot.can_edit.end());
    };
    // Gathers whether the player has a say in the village as a whole, which counts only if no plot
    // contains the position. The loop therefore goes through all plots until one does.
    bool lives_here = false;
    for (int nr = 1; const VillagePlot* plot = village.plot(nr); ++nr) {
        const BuildingRecord* building = buildings_.find(plot->btype);
        // A plot is one node longer and wider than its building, at high x and z.
        const Pos within = pos - plot->pos;
        // Height isn't compared, so a plot covers its whole column within the village. With bsizex
        // 10, x runs from 0 to 10, which is 11 nodes.
        if (within.x >= 0 && within.x <= plot->bsizex && within.z >= 0 && within.z <= plot->bsizez) {
            check_plot_marker(*plot, nr, village);
            // Anybody may build on common land, even without living in the village. On other plots
            // only the owner and those he trusts may, and living elsewhere in the village doesn't
            // help.
            const bool common = building != nullptr && building->entry.typ == "allmende";
            return !common && !builds_on(*plot);
        }
        // Only a building with inhabitants gives a say outside the plots.
        if (building == nullptr || building->entry.inh <= 0 || !builds_on(*plot)) continue;
        lives_here = true;
        // Where a player of the village works on a field, its soil becomes ordinary soil, which needs water.
        if (engine_.map.name(pos.below()) == "townweave:soil")
            engine_.map.swap(pos.below(), engine_.content.known_id("farming:soil_wet"));
    }
    return !lives_here;
}

void Protection::check_plot_marker(const VillagePlot& plot, int plot_nr, const Village& village) const {
    if (plot.is_road()) return;
    const Pos pos = get_pos_in_front_of_house(plot).pos;
    // Leaves alone whatever can't simply be built over, so a marker is set only where its place is
    // free.
    if (!engine_.map.def(pos).buildable_to) return;
    engine_.map.set(pos, Node(engine_.content.known_id("townweave:plotmarker"), plot.o));
    NodeMeta& meta = engine_.map.meta(pos);
    // plotmarker_formspec finds the village and the plot by these two entries, so their names and
    // the count from 1 must match there.
    meta.set("village_id", village.id());
    meta.set("plot_nr", plot_nr);
}

}  // namespace hearthvale
