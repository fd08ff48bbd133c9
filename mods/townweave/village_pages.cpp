// The lists of villages and plots, and the buttons that lead from page to page.
#include "mods/townweave/village_pages.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "engine/play/chat.h"
#include "mods/townweave/form_parts.h"
#include "mods/townweave/townweave.h"

namespace hearthvale {
namespace {

// Each name serves twice, for the form and for the table in it, so `clicked_row` looks for clicks
// under the same name that `show` was given.
constexpr const char *VILLAGES = "townweave:formspec_list_villages", *PLOTS = "townweave:formspec_list_plots";

}  // namespace

VillagePages::VillagePages(Engine& engine, TownWeave& townweave)
    : engine_(engine), townweave_(townweave), tmp_player_village_list_(engine.players) {}

// The handler can run after the calling method has returned, so it must hold ids and numbers by
// value instead of references to the caller's variables.
void VillagePages::show(const Player& player, const std::string& form, const std::string& page,
                        Forms::OnFields on_fields) {
    engine_.forms.show(player.name(), form, page, [this, on_fields](Player& reader, const Fields& fields) {
        // The exit button is named `quit`; its answer stops here, so no handler opens another page
        // after it.
        if (!fields.contains("quit")) on_fields(reader, fields);
    });
}

std::string VillagePages::type_of(const VillagePlot& plot) const {
    if (plot.is_road()) return "road";
    const BuildingRecord* building = townweave_.buildings.find(plot.btype);
    // A building without a record shows its bare number.
    return building == nullptr ? std::to_string(plot.btype) : building->entry.typ;
}

// ---- All villages

void VillagePages::list_villages_formspec(const Player& player) {
    constexpr int ALL = 1'000'000;
    const int reach = engine_.privileges.has(player.name(), "townweave") ? ALL : townweave_.config.VILLAGE_DETECT_RANGE;
    // Filled in step with the rows of the table: the first row below the heading belongs to
    // `listed[0]`. The handler below and the buttons for the previous and next village rely on
    // this order.
    std::vector<std::string>& listed = tmp_player_village_list_[player];
    listed.clear();
    std::vector<std::string> cells;
    const auto add = [&](std::initializer_list<std::string> row) { cells.insert(cells.end(), row); };
    // A row has eleven cells, one for each letter in the layout `rrcccrrrrcr`. One cell more or
    // less would shift all that follow.
    add({"Nr", "Dist", "Name of village", "Population", "Type of village", "_X_", "_H_", "_Z_", "Size", "#Buildings",
         ""});
    for (const VillageSummary* village : townweave_.villages.by_number()) {
        const double dx = std::abs(village->vx - player.position().x), dz = std::abs(village->vz - player.position().z);
        // The limit applies to the sum of both distances, while the table shows the straight line.
        // With 300 and 400 nodes, 700 is compared with `reach` and the cell says 500.
        if (dx + dz >= reach) continue;
        listed.push_back(village->id());
        const auto number = [](int n) { return std::to_string(n); };
        add({number(village->nr), number(static_cast<int>(std::hypot(dx, dz))), village->shown_name(),
             village->population == 0 ? "-" : number(village->population), village->village_type, number(village->vx),
             number(village->vh), number(village->vz), number(village->vs), number(village->anz_buildings),
             village->is_single_house ? "" : "village"});
    }
    const std::string page =
        "size[12,10]exit_button[10,0;2,0.5;quit;Exit]" + table({0, 1, 12, 8.5}, VILLAGES, "rrcccrrrrcr", cells);
    show(player, VILLAGES, page, [this](Player& reader, const Fields& fields) {
        const std::vector<std::string>& villages = tmp_player_village_list_[reader];
        const int number = clicked_row(fields, VILLAGES) - 1;  // the first row is the heading
        // The second row of the table gives 1, which is `villages[0]`; a click on the heading
        // gives 0 and does nothing.
        if (number >= 1 && number <= static_cast<int>(villages.size()))
            list_plots_formspec(reader, villages[static_cast<std::size_t>(number) - 1]);
    });
}

// ---- The plots of a village

std::vector<std::string> VillagePages::plot_row(const Village& village, int plot_nr) const {
    // `plot_nr` must be the number of a plot that exists, as must each number handed to `at`.
    const VillagePlot& plot = *village.plot(plot_nr);
    const auto at = [&](int nr) { return fmt::format("{} on plot {}", type_of(*village.plot(nr)), nr); };
    const auto road_name = [&](const VillagePlot& road) { return "road nr. " + std::to_string(road.road_nr); };

    std::string inhabitants = "-", job = "-", owner = "-", comment = "-";
    // The first case that fits decides: somebody lives here, then somebody who lives elsewhere
    // works here, then the plot belongs to a house, then it is a road.
    if (const Inhabitant* head = plot.inhabitant(1)) {
        inhabitants = std::to_string(plot.beds.size());
        job = head->title.value_or("-");
        owner = head->first_name;
        if (head->works_at && *head->works_at != plot_nr && village.plot(*head->works_at) != nullptr)
            comment = "works at the " + at(*head->works_at);
    } else if (const Inhabitant* worker = plot.worker ? village.first_inhabitant(plot.worker->lives_at) : nullptr) {
        job = worker->title.value_or("-");
        owner = worker->first_name;
        comment = "lives in the " + at(*plot.worker->lives_at);
    } else if (plot.belongs_to) {
        const Inhabitant* possessor = village.first_inhabitant(plot.belongs_to);
        comment = fmt::format("owned by {} [plot {}]",
                              possessor == nullptr ? "" : possessor->title.value_or("?") + " " + possessor->first_name,
                              *plot.belongs_to);
    } else if (plot.is_road()) {
        const VillagePlot* parent = village.plot(plot.parent_road_plot.value_or(0));
        // Without a value in `parent_road_plot`, the road is a stump; 0 finds no plot and means
        // the main road. A road with number 3 that branches off the main road becomes `road nr. 3,
        // sideroad of the main road`.
        comment = !plot.parent_road_plot ? "road stump"
                  : parent == nullptr    ? "main road"
                                         : road_name(plot) + ", sideroad of " +
                                            (parent->parent_road_plot == 0 ? "the main road" : road_name(*parent));
    }
    return {std::to_string(plot_nr), type_of(plot), inhabitants, job, owner, comment};
}

void VillagePages::list_plots_formspec(const Player& player, const std::string& village_id) {
    const Village* village = townweave_.villages.find(village_id);
    if (village == nullptr) return;
    // Sets `parent_road_plot`, on which the comments of the road rows depend, so this must come
    // before the rows are made.
    townweave_.roads.get_road_list(village_id);

    const std::vector<std::string>& listed = tmp_player_village_list_[player];
    // In a list of A, B and C, the page of B leads back to A and on to C. A village that isn't in
    // the reader's list gets neither button.
    const auto here = std::find(listed.begin(), listed.end(), village_id);
    const std::string previous = here == listed.end() || here == listed.begin() ? "" : *(here - 1),
                      next = here == listed.end() || here + 1 == listed.end() ? "" : *(here + 1);
    std::vector<std::string> cells{"PlotNr", "Type of building", "#Inhab.", "Job", "Owner", "Comment"};
    for (int nr = 1; village->plot(nr) != nullptr; ++nr)
        for (std::string& cell : plot_row(*village, nr)) cells.push_back(std::move(cell));

    const std::string page = "size[12,10]" + hidden_field("village_id", "VillageID", village_id) +
                             "exit_button[10,0;2,0.5;quit;Exit]"
                             "button[6,0;4,0.5;back_to_villagelist;Back to village list]" +
                             table({0, 1, 12, 8.2}, PLOTS, "rccccc", cells) +
                             "button[6,9.5;2,0.5;back_to_villagelist;Back]" +
                             (previous.empty() ? "" : "button[8,9.5;2,0.5;prev;Prev]") +
                             (next.empty() ? "" : "button[10,9.5;2,0.5;next;Next]");
    show(player, PLOTS, page, [=, this](Player& reader, const Fields& fields) {
        // Row 2 of the table is plot 1, since every plot has a row. A number past the last plot is
        // turned away in `show_house`.
        if (const int number = clicked_row(fields, PLOTS) - 1; number >= 1)
            show_house(reader, village_id, number, HOUSE);
        else if (fields.contains("back_to_villagelist"))
            list_villages_formspec(reader);
        else if (fields.contains("prev"))
            list_plots_formspec(reader, previous);
        else if (fields.contains("next"))
            list_plots_formspec(reader, next);
    });
}

// ---- A plot and an inhabitant

void VillagePages::visit(Player& player, const VillagePlot& plot) {
    // Tested at the click, so a button on the page alone doesn't let a player travel.
    if (engine_.privileges.has(player.name(), "teleport"))
        player.set_position(townweave_.room_to_stand(get_pos_in_front_of_house(plot).pos.above()));
    else
        engine_.chat.send(player.name(), "Sorry. You do not have the teleport privilege.");
}

void VillagePages::show_house(const Player& player, const std::string& village_id, int plot_nr,
                              const std::string& form) {
    const Village* village = townweave_.villages.find(village_id);
    if (village == nullptr || village->plot(plot_nr) == nullptr) return;
    townweave_.inhabitants.spawn_mobs_for_one_house(*village, plot_nr);
    // The buttons find the village again by its id. Here row 1 of the table is bed 1, with no
    // heading taken off. The previous and next buttons may lead to a number without a plot, such
    // as 0; then `show_house` returns early and no new page comes up.
    show(player, form, print_house_info(*village, plot_nr, player), [=, this](Player& reader, const Fields& fields) {
        if (fields.contains("teleport_to"))
            visit(reader, *townweave_.villages.find(village_id)->plot(plot_nr));
        else if (const int number = clicked_row(fields, HOUSE); number >= 1)
            show_inhabitant(reader, village_id, plot_nr, number);
        else if (fields.contains("back_to_plotlist"))
            list_plots_formspec(reader, village_id);
        else if (fields.contains("prev"))
            show_house(reader, village_id, plot_nr - 1, form);
        else if (fields.contains("next"))
            show_house(reader, village_id, plot_nr + 1, form);
    });
}

// The village and the plot must exist, since neither is tested here.
void VillagePages::show_inhabitant(const Player& player, const std::string& village_id, int plot_nr, int bed_nr) {
    const Village& village = *townweave_.villages.find(village_id);
    const VillagePlot& plot = *village.plot(plot_nr);
    if (plot.inhabitant(bed_nr) == nullptr) {
        // With no such bed, the home of the worker is tried first, then the house that owns the
        // plot. For a field on plot 7 that belongs to plot 3, this shows bed 1 of plot 3, and the
        // buttons then work from plot 3. The inner call goes no deeper, because somebody was found
        // for bed 1.
        for (const std::optional<int> home : {plot.worker ? plot.worker->lives_at : std::nullopt, plot.belongs_to})
            if (village.first_inhabitant(home) != nullptr) return show_inhabitant(player, village_id, *home, 1);
        return;
    }
    show(player, PERSON, print_mob_info(village, plot_nr, bed_nr, player),
         [=, this](Player& reader, const Fields& fields) {
             if (fields.contains("teleport_to"))
                 visit(reader, *townweave_.villages.find(village_id)->plot(plot_nr));
             else if (fields.contains("back_to_houselist"))
                 show_house(reader, village_id, plot_nr, HOUSE);
             else if (fields.contains("prev"))
                 show_inhabitant(reader, village_id, plot_nr, bed_nr - 1);
             else if (fields.contains("next"))
                 show_inhabitant(reader, village_id, plot_nr, bed_nr + 1);
         });
}

}  // namespace hearthvale
