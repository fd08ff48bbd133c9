// The part of a plot marker's form that concerns the building: changing its materials, resetting it and removing it.
#include <algorithm>

#include "engine/play/chat.h"
#include "engine/play/forms.h"
#include "engine/world/map.h"
#include "mods/townweave/form_parts.h"
#include "mods/townweave/plot_marker.h"

namespace hearthvale {
namespace {

// Both corners belong to the box, hence the - 1: with the plot at height 10, yoff -1 and a plan 6
// high, it spans heights 9 to 14. The extra row that a plot has at high x and z is left out.
Box place_of(const VillagePlot& plot, const BuildingRecord& building) {
    const Pos corner = plot.pos.above(building.yoff);
    return {corner, corner + Pos{plot.bsizex - 1, building.plan.size.y - 1, plot.bsizez - 1}};
}

}  // namespace

bool PlotMarkerForm::may_change_buildings(Actor player) const {
    return engine_.privileges.has(player.name(), "protection_bypass");
}

// Returns nullopt if no field concerns the building, and plotmarker_formspec then goes on to the
// other pages. A click on a material comes first and only opens that row, which needs no
// privilege.
std::optional<std::string> PlotMarkerForm::building_page(const Marked& marked, Fields fields, Actor player) {
    const auto asked = [&](const char* name) { return !field_text(fields, name).empty(); };
    const bool may_change = may_change_buildings(player);
    if (asked("build_chest_replacements"))
        return material_page(marked, may_change, clicked_row(fields, "build_chest_replacements"));
    // Only with the privilege do the fields reach the material table, which can change the
    // materials. For others the same fields end at the read-only list below.
    if (may_change) {
        const MaterialTable& table = buildplan_.material_table;
        if (table.replacements_receive_fields(marked.pos, marked.village.id(), fields))
            return material_page(marked, true, 0);
        if (auto choice = table.get_formspec_group_replacement(fields, header(marked))) return choice;
    }
    if (asked("show_materials") || asked("replace_row_with") || asked("replace_row_material"))
        return material_page(marked, may_change, 0);

    if (!asked("reset_building") && !asked("remove_building")) return {};
    // info_page offers these buttons to everybody, so the privilege has to be checked here, when
    // the click arrives. Without it this refusal stays as the result.
    std::string result = "You need the 'protection_bypass' priv in order to use this function.";
    if (may_change)
        result =
            asked("remove_building") ? remove_building(marked, player.name()) : reset_building(marked, player.name());
    return header(marked) + "button[9.9,0.4;2,0.5;back;Back]" + label(3, 3, result);
}

std::string PlotMarkerForm::material_page(const Marked& marked, bool may_change, int row) const {
    const MaterialTable& table = buildplan_.material_table;
    const BuildingEntry& entry = marked.building.entry;
    return header(marked) + "button[9.9,1;2,0.5;info;Back]" +
           table.replacements_get_list_formspec(entry.vxp_path + entry.scm,
                                                table.replacements_get_current(marked.pos, marked.village.id()),
                                                {.allow_changes = may_change, .row = row});
}

std::string PlotMarkerForm::find_loss(const Marked& marked, Box box, const std::string& player) const {
    // The first test lets scaffolding of others pass, but on a plot with an owner the second one
    // still holds for whatever is kept in it.
    return buildplan_.find_loss(
        box,
        [&](Pos pos, const std::string& owner) { return owner != player && !is_scaffolding(engine_.map.name(pos)); },
        [&](Pos, const std::string& owner) { return owner == player || !marked.plot.owner.empty(); });
}

std::string PlotMarkerForm::remove_building(const Marked& marked, const std::string& player) {
    // The ground has to lie in the box, also when the building begins above it.
    const int ground = marked.pos.y - 1;
    // The box is widened before find_loss looks at it, so that the added layers are checked like
    // the rest. With the marker at height 11 the ground is 10, and a box from 13 to 18 becomes 10
    // to 18.
    Box box = place_of(marked.plot, marked.building);
    box.min.y = std::min(box.min.y, ground);
    box.max.y = std::max(box.max.y, ground);
    if (std::string loss = find_loss(marked, box, player); !loss.empty()) return loss;
    const ReplacementList list = buildplan_.material_table.replacements_get_current(marked.pos, marked.village.id());
    buildplan_.clear_area(box, ground, buildplan_.replacements.get_replacement_table(list));
    return "The plot has been cleared.";
}

std::string PlotMarkerForm::reset_building(const Marked& marked, const std::string& player) {
    const auto& [pos, plot_nr, village, plot, building] = marked;
    const Box box = place_of(plot, building);
    if (std::string loss = find_loss(marked, box, player); !loss.empty()) return loss;
    // The current replacements are passed along, so a reset keeps the materials chosen for this
    // plot. The plan is turned in quarters, so brotate 3 means 270 degrees, and a yoff of -2 means
    // that 2 layers are buried.
    const std::string error = buildplan_.place_building_from_file_or_cache(
        box.min, box.max, building.entry.vxp_path + building.entry.scm,
        buildplan_.material_table.replacements_get_current(pos, village.id()),
        {.rotate = plot.brotate * 90,
         .mirror = plot.mirror,
         .axis = building.axis,
         .keep_ground = true,
         .burried = -building.yoff},
        &building);
    // Labels are prepared only once the building has been placed; an error ends the reset before
    // that.
    if (!error.empty()) return "Error: " + error;
    labels_.prepare_metadata(village, box);
    return "The building has been reset.";
}

}  // namespace hearthvale
