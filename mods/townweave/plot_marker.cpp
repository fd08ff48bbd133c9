/*
 * Runs the form of a plot marker, from looking at a plot to buying it, naming trusted players and
 * giving it up. Everything enters through plotmarker_formspec, which looks up village, plot and
 * building from the marker's metadata and shows the first page that answers the fields. The
 * callback that show registers leads back there, so between two pages only the marker's position
 * is remembered. The ownership pages carry out what was asked while they are being built, and both
 * buying and abandoning go through set_owner.
 */
#include "mods/townweave/plot_marker.h"

#include <fmt/format.h>

#include "engine/objects/objects.h"
#include "engine/play/chat.h"
#include "engine/play/forms.h"
#include "engine/world/map.h"
#include "mods/townweave/form_parts.h"
#include "mods/townweave/protection.h"
#include "mods/townweave/village_pages.h"

namespace hearthvale {
namespace {

constexpr const char *FORM = "townweave:formspec_plotmarker", *PEOPLE = "people";
constexpr const char* EXIT = "exit_button[6,2.5;2,0.5;abort;Exit]";

// Returns a hidden field that tells to which marker a page belongs.
std::string position_field(Pos pos) { return hidden_field("pos2str", "Pos", position_text(pos)); }

}  // namespace

PlotMarkerForm::PlotMarkerForm(Engine& engine, const VillageConfig& config, VillageStore& villages,
                               const Buildings& buildings, const Protection& protection, VillagePages& pages,
                               BuildPlan& buildplan, const Labels& labels)
    : engine_(engine),
      config_(config),
      villages_(villages),
      buildings_(buildings),
      protection_(protection),
      pages_(pages),
      buildplan_(buildplan),
      labels_(labels) {}

// Checks the marker anew on each call, because the node may have been replaced while the form was
// open. In that case nothing is shown.
void PlotMarkerForm::plotmarker_formspec(Pos pos, const Fields& fields, Actor player) {
    const NodeMeta* meta = engine_.map.find_meta(pos);
    if (meta == nullptr || engine_.map.name(pos) != "townweave:plotmarker") return;
    const std::string& village_id = meta->text("village_id");
    const int plot_nr = meta->integer("plot_nr");
    const Village* village = villages_.find(village_id);
    // An unknown village leaves plot null as well, so the one check below covers both failures.
    const VillagePlot* plot = village == nullptr ? nullptr : village->plot(plot_nr);
    if (plot == nullptr)
        return engine_.chat.send(player.name(), "Error. This plot marker is not configured correctly." +
                                                    Value(Value::Table{{1.0, village_id}, {2.0, plot_nr}}).serialize());
    const BuildingRecord* building = buildings_.find(plot->btype);
    if (building == nullptr)
        return engine_.chat.send(player.name(), "Error. Unknown building. btype: " +
                                                    (plot->is_road() ? "road" : std::to_string(plot->btype)));

    // These pages need a real Player, so other actors skip them. Rows of the table count from 1,
    // and a lower number means that no inhabitant was chosen.
    if (const Player* reader = player.player()) {
        if (fields.contains("inhabitants"))
            return pages_.show_house(*reader, village_id, plot_nr, "townweave:plot_mob_list");
        if (const int number = clicked_row(fields, PEOPLE); number >= 1)
            return pages_.show_inhabitant(*reader, village_id, plot_nr, number);
    }
    // Marked holds references into the stores and serves only for this call.
    const Marked marked{pos, plot_nr, *village, *plot, *building};
    // The order decides which page wins if several fields are set. Fields that no page asks for,
    // such as the Back button of info_page, end at the ownership page, and so does a right click
    // without fields.
    if (const auto page = building_page(marked, fields, player)) return show(marked, *page, player);
    if (fields.contains("info")) return show(marked, info_page(marked, player), player);
    show(marked, ownership_page(marked, fields, player), player);
}

void PlotMarkerForm::show(const Marked& marked, const std::string& page, Actor player) {
    // Only the position is copied into the callback, since the references in marked may no longer
    // hold when the player answers.
    engine_.forms.show(player.name(), FORM, page, [this, pos = marked.pos](Player& reader, const Fields& fields) {
        // The button for abandoning is an exit button, so its field arrives together with quit.
        // Without the exception the form would close and the plot would stay with its owner.
        const bool closes = fields.contains("quit") && !fields.contains("abandon");
        if (!closes) plotmarker_formspec(pos, fields, reader);
    });
}

// ---- About the building

std::string PlotMarkerForm::header(const Marked& marked) const {
    const auto& [pos, plot_nr, village, plot, building] = marked;
    const Pos middle{village.vx, village.vh, village.vz};
    const char* const nobody = protection_.enabled() ? "- for sale -" : "- the village community -";
    // The distance is measured in all three dimensions and cut to whole metres, so 12.9 is shown
    // as 12.
    return "size[13,10]" +
           label(3.3, 0, translate("Plot No.: @1, with @2", {std::to_string(plot_nr), building.entry.scm})) +
           label(0.3, 0.4, "Located at:") +
           label(3.3, 0.4,
                 fmt::format("{}, which is {} m away", position_text(pos),
                             static_cast<int>(distance(Vec(pos), Vec(middle))))) +
           label(7.3, 0.4, "from the village center") + label(0.3, 0.8, "Part of village:") +
           label(3.3, 0.8, village.name.empty() ? "- name unknown -" : village.name) +
           label(7.3, 0.8, "located at " + position_text(middle)) + label(0.3, 1.2, "Owned by:") +
           label(3.3, 1.2, plot.owner.empty() ? nobody : plot.owner) +
           label(3.3, 1.6, "Click on a menu entry to select it:") + position_field(pos);
}

std::string PlotMarkerForm::info_page(const Marked& marked, Actor player) const {
    // Everybody gets the same buttons, and only the wording about materials depends on the
    // privilege. building_page decides what a click may do.
    return header(marked) +
           "button[9.9,0.4;2,0.5;back;Back]button[3,3;5,0.5;create_backup;Create backup of current stage]"
           "button[3,4;5,0.5;show_materials;" +
           (may_change_buildings(player) ? "Change materials used" : "Show materials used") +
           "]button[3,5;5,0.5;reset_building;Reset building]button[3,6;5,0.5;remove_building;Remove building]";
}

// ---- The owner

std::string PlotMarkerForm::ownership_page(const Marked& marked, const Fields& fields, Actor player) {
    const std::string owner = marked.plot.owner;
    const std::string which = "button[7,0;1,0.5;info;Info]button[5,0;2,0.5;inhabitants;Who lives here]" +
                              label(0, 0, "Plot No.: " + std::to_string(marked.plot_nr)) + label(0, 0.5, "Building:") +
                              label(1.5, 0.5, marked.building.entry.scm + (marked.plot.mirror ? " (mirrored)" : "")) +
                              position_field(marked.pos);
    // Returns before any field about buying, trusting or abandoning is read, so none of them has
    // an effect while protection is off.
    if (!protection_.enabled())
        return "size[8,5.5]" + which + label(0, 1, "Plots are not for sale here:") +
               label(0, 1.5, "the setting enable_village_protection is off.") + EXIT +
               table({0, 3, 8, 2.5}, PEOPLE, "l", pages_.describe_house(marked.village, marked.plot_nr).people);
    const std::string page = "size[8,3]" + which;
    // From here on the cases narrow down: a plot without an owner can be bought, a stranger is
    // only told whose it is, and just the owner gets to the trusted players and own_plot.
    if (owner.empty()) return page + plot_for_sale(marked, fields, player);
    if (owner != player.name()) return page + label(0, 1, owner + " owns this plot.") + EXIT;
    if (fields.contains("add_remove")) {
        std::string names;
        // Puts one name on each line, which is how own_plot reads them back. The text is escaped
        // because characters with a meaning in forms would otherwise break the page.
        for (const std::string& name : marked.plot.can_edit) names += name + "\n";
        return "size[8,3]" + position_field(marked.pos) +
               fmt::format("text_area[0,0;8,2.5;ownerplayers;Trusted Players;{}]", escape_form(names)) +
               "button[3,2.5;2,0.5;savetrustees;Save]";
    }
    return page + own_plot(marked, fields, player);
}

// The building's own price comes first, then the usual one for its typ, then two gold ingots.
// Buying and abandoning both ask here, so a player gets back what he paid as long as the prices
// stay the same.
std::string PlotMarkerForm::price(const BuildingRecord& building) const {
    if (!building.entry.price.empty()) return building.entry.price;
    const auto usual = config_.prices.find(building.entry.typ);
    return usual == config_.prices.end() ? "default:gold_ingot 2" : usual->second;
}

void PlotMarkerForm::set_owner(const Marked& marked, const std::string& player) {
    Village& village = *villages_.change(marked.village.id());
    VillagePlot& plot = *village.plot(marked.plot_nr);
    // Has to come before the new owner is written, as the old name is the key. Because
    // plot_for_sale refuses a second plot in the same village, this doesn't take away an entry
    // that another bought plot still needs. For a plot that was for sale the name is empty and
    // nothing is erased.
    village.ownerlist.erase(plot.owner);
    plot.owner = player;
    // Those whom the former owner trusted must not keep their rights under the next one.
    plot.can_edit.clear();
    if (!player.empty()) village.ownerlist[player] = true;
    const std::vector<std::string> what{std::to_string(marked.plot_nr), marked.building.entry.scm, player};
    engine_.map.meta(marked.pos)
        .set("infotext", translate(player.empty() ? "Plot No. @1 with @2" : "Plot No. @1 with @2 (owned by @3)", what));
}

std::string PlotMarkerForm::plot_for_sale(const Marked& marked, const Fields& fields, Actor player) {
    const ItemStack cost(price(marked.building));
    std::string refusal;
    // All checks come before the payment, so a refusal costs nothing. It is shown on the normal
    // page below, where the player can try again.
    if (fields.contains("buy")) {
        Inventory* inventory = player.inventory();
        if (marked.village.ownerlist.contains(player.name())) {
            refusal = "Sorry. You already have a plot in this village.";
        } else if (inventory == nullptr || !inventory->contains("main", cost)) {
            refusal = "Sorry. You are not able to pay the price.";
        } else {
            inventory->remove("main", cost);
            set_owner(marked, player.name());
            return label(0, 1, "Congratulations! You have bought this plot.") + EXIT;
        }
    }
    return label(0, 1, "You can buy this plot for") + label(3.8, 1, std::to_string(cost.count) + " x ") +
           fmt::format("item_image_button[4.5,0.8;1,1;{};price;]", cost.name) +
           (marked.building.entry.inh > 0 ? label(0, 1.5, "Owners of this plot count as village inhabitants.") : "") +
           label(0, 2, refusal) + "button[2,2.5;2,0.5;buy;Buy plot]" + EXIT;
}

std::string PlotMarkerForm::own_plot(const Marked& marked, const Fields& fields, Actor player) {
    if (fields.contains("abandon")) {
        // The price depends on the building and not on the owner, so it can still be asked for
        // after the plot has been given up.
        set_owner(marked, "");
        engine_.objects.give(player, price(marked.building));
        return label(0, 1, "You have abandoned this plot.") + EXIT;
    }
    if (fields.contains("savetrustees")) {
        // The list sent replaces the old one as a whole, so leaving a name out withdraws the
        // trust, and an empty text withdraws it from all. Lines are trimmed and blank ones
        // dropped: "anna", "" and " bob " give anna and bob. Afterwards the usual page follows.
        std::vector<std::string> names;
        for (const std::string& line : split(field_text(fields, "ownerplayers"), '\n'))
            if (const std::string_view name = trim(line); !name.empty()) names.emplace_back(name);
        villages_.change(marked.village.id())->plot(marked.plot_nr)->can_edit = std::move(names);
    }
    return label(0, 1, "This is your plot. You have bought it.") +
           "button[0,2.5;3,0.5;add_remove;Add/Remove Players]exit_button[3,2.5;2,0.5;abandon;Abandon plot]" +
           (marked.building.entry.inh > 0 ? label(0, 1.5, "You are allowed to modify the common village area.") : "") +
           EXIT;
}

}  // namespace hearthvale
