#pragma once

#include <string>
#include <vector>

#include "engine/engine.h"
#include "engine/objects/per_player.h"
#include "engine/play/forms.h"
#include "mods/townweave/village.h"

namespace hearthvale {

class TownWeave;

// The pages on which players look up villages, their plots and who lives there. From each of them buttons and rows lead
// on.
class VillagePages {
public:
    VillagePages(Engine& engine, TownWeave& townweave);

    void list_villages_formspec(const Player& player);
    void list_plots_formspec(const Player& player, const std::string& village_id);
    // One plot. The name of the form is that by which it is reached.
    void show_house(const Player& player, const std::string& village_id, int plot_nr, const std::string& form);
    // One of those who live there. On the page of a plot without beds stands who works there or owns it: he is found at
    // home.
    void show_inhabitant(const Player& player, const std::string& village_id, int plot_nr, int bed_nr);

    // What a plot is to the people of its village.
    struct House {
        std::string purpose;
        std::vector<std::string> people;  // one for each bed, or who works there or owns it, in a line each
    };
    House describe_house(const Village& village, int plot_nr) const;

private:
    // The names of these two pages, and of the tables on them.
    static constexpr const char *HOUSE = "townweave:formspec_list_inhabitants",
                                *PERSON = "townweave:formspec_list_one_mob";

    std::string print_plot_list(const Village& village, const std::vector<int>& plots) const;
    std::string print_house_info(const Village& village, int plot_nr, const Player& player) const;
    std::string print_mob_info(const Village& village, int plot_nr, int bed_nr, const Player& player) const;
    // A line of the list of plots.
    std::vector<std::string> plot_row(const Village& village, int plot_nr) const;
    // What stands on a plot, in a word.
    std::string type_of(const VillagePlot& plot) const;
    std::string visit_button(const VillagePlot& plot, const Player& player) const;
    void visit(Player& player, const VillagePlot& plot);

    void show(const Player& player, const std::string& form, const std::string& page, Forms::OnFields on_fields);

    Engine& engine_;
    TownWeave& townweave_;
    // Ids in the order of the list of villages that somebody saw last.
    PerPlayer<std::vector<std::string>> tmp_player_village_list_;
};

}  // namespace hearthvale
