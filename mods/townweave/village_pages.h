#pragma once

#include <string>
#include <vector>

#include "engine/engine.h"
#include "engine/objects/per_player.h"
#include "engine/play/forms.h"
#include "mods/townweave/village.h"

namespace hearthvale {

class TownWeave;

// The forms in which players look up villages, their plots and the people who live there. Buttons and rows of tables
// lead from one page to the next.
class VillagePages {
public:
    VillagePages(Engine& engine, TownWeave& townweave);

    void list_villages_formspec(const Player& player);
    void list_plots_formspec(const Player& player, const std::string& village_id);
    // Shows the page of a plot. `form` is the name of the form, which depends on where the player came from.
    void show_house(const Player& player, const std::string& village_id, int plot_nr, const std::string& form);
    // Shows the page of an inhabitant. For a plot without beds, this is the person who works there or owns the plot.
    void show_inhabitant(const Player& player, const std::string& village_id, int plot_nr, int bed_nr);

    // The use of a plot for the people of its village.
    struct House {
        std::string purpose;
        // A line for each person who lives there, or else works there or owns it. If there is nobody, one line says so.
        std::vector<std::string> people;
    };
    House describe_house(const Village& village, int plot_nr) const;

private:
    // The forms for a plot and for an inhabitant. Each has a table of the same name.
    static constexpr const char *HOUSE = "townweave:formspec_list_inhabitants",
                                *PERSON = "townweave:formspec_list_one_mob";

    std::string print_plot_list(const Village& village, const std::vector<int>& plots) const;
    std::string print_house_info(const Village& village, int plot_nr, const Player& player) const;
    std::string print_mob_info(const Village& village, int plot_nr, int bed_nr, const Player& player) const;
    // Returns the cells of a plot's row in the list of plots.
    std::vector<std::string> plot_row(const Village& village, int plot_nr) const;
    // Returns in one word what stands on a plot, such as "house".
    std::string type_of(const VillagePlot& plot) const;
    std::string visit_button(const VillagePlot& plot, const Player& player) const;
    void visit(Player& player, const VillagePlot& plot);

    void show(const Player& player, const std::string& form, const std::string& page, Forms::OnFields on_fields);

    Engine& engine_;
    TownWeave& townweave_;
    // The ids of the villages in the list that a player saw last, in its order.
    PerPlayer<std::vector<std::string>> tmp_player_village_list_;
};

}  // namespace hearthvale
