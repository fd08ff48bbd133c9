// The texts on the pages of a plot and of an inhabitant.
#include <fmt/format.h>

#include "engine/play/chat.h"
#include "mods/townweave/form_parts.h"
#include "mods/townweave/townweave.h"
#include "mods/townweave/village_pages.h"

namespace hearthvale {
namespace {

// Builds the form texts that describe one plot or one inhabitant of a village. The plot page turns
// the state of a plot into a sentence and a table of people, while the inhabitant page works out
// family relations from the beds of the same house. Both put the village id and the plot number
// into hidden fields and offer buttons to the neighbouring entry where there is one. They read
// villages, houses and buildings without changing them, and expect the caller to pass numbers that
// exist.
std::string front_of(const VillagePlot& plot, int bed_nr = 0) {
    return position_text(get_pos_in_front_of_house(plot, bed_nr).pos);
}

}  // namespace

std::string VillagePages::visit_button(const VillagePlot& plot, const Player& player) const {
    // Returns an empty text for players without the privilege, so callers can append the result
    // without a check of their own.
    if (!engine_.privileges.has(player.name(), "teleport")) return "";
    // The hidden field carries the target along with the button, so the place in front of the
    // house is already fixed when the form is drawn.
    return "button[7,0;2,0.5;teleport_to;Visit]" + hidden_field("pos2str", "Pos", front_of(plot));
}

std::string VillagePages::print_plot_list(const Village& village, const std::vector<int>& plots) const {
    std::string text;
    // Numbers without a plot are skipped. The comma depends on the text so far, not on the
    // position in the list, so {99, 3, 5} without a plot 99 starts with "Nr. 3" and has one comma.
    for (const int nr : plots)
        if (const VillagePlot* plot = village.plot(nr))
            text += fmt::format("{}Nr. {} ({})", text.empty() ? "" : ", ", nr, type_of(*plot));
    return text;
}

// ---- A plot

VillagePages::House VillagePages::describe_house(const Village& village, int plot_nr) const {
    // The plot has to exist, as the pointer is used without a check. Numbers start at 1.
    const VillagePlot& plot = *village.plot(plot_nr);
    std::string purpose;
    std::vector<std::string> people;
    // The order of the cases matters. A plot that belongs to another is described by its owner
    // even if it has a worker, and a worker's plot with beds counts as a home, where the work
    // shows up in the rows of the people.
    if (plot.is_road()) {
        purpose = "is a road.";
    } else if (plot.belongs_to) {
        const Inhabitant* owner = village.first_inhabitant(plot.belongs_to);
        purpose = owner == nullptr ? "WARNING: NO ONE owns this plot." : "belongs to:";
        // The second argument is the person whose trade explains the first. Passing the owner
        // twice describes the owner by their own trade.
        if (owner != nullptr) people.push_back(mob_get_full_name(owner, owner) + " owns this plot");
    } else if (plot.beds.empty() && plot.worker) {
        const Inhabitant* worker = village.first_inhabitant(plot.worker->lives_at);
        purpose = worker == nullptr ? "WARNING: NO WORKER assigned to this plot." : "provides work:";
        // The worker was found through lives_at, so the check for null has to come before lives_at
        // is dereferenced.
        if (worker != nullptr)
            people.push_back(fmt::format("{} who lives at the {} on plot {}, works here",
                                         mob_get_full_name(worker, worker),
                                         type_of(*village.plot(*plot.worker->lives_at)), *plot.worker->lives_at));
    } else if (plot.beds.empty()) {
        purpose = "provides neither work nor housing.";
    } else {
        purpose = "is inhabitated by " +
                  (plot.beds.size() == 1 ? "only one person:" : std::to_string(plot.beds.size()) + " people:");
        for (const Inhabitant& bed : plot.beds) {
            // People with work of their own are described by it, the others by their relation to
            // the first inhabitant, as in "baker John's daughter".
            std::string row =
                fmt::format("{}. {}", bed.bnr, mob_get_full_name(&bed, bed.works_at ? &bed : plot.inhabitant(1)));
            // An empty works_at equals no plot number and becomes 0 in the next test, which stands
            // for no plot. Such a row ends after the name.
            if (bed.works_at == plot_nr)
                row += " who lives and works here";
            else if (const VillagePlot* work = village.plot(bed.works_at.value_or(0)))
                row += fmt::format(" who works at the {} on plot {}", type_of(*work), *bed.works_at);
            people.push_back(std::move(row));
        }
    }
    // Gives the table a row for roads, for plots without work or housing, and for those whose
    // owner or worker wasn't found.
    if (people.empty()) people.emplace_back("- nobody lives or works here permanently -");
    return {std::move(purpose), std::move(people)};
}

std::string VillagePages::print_house_info(const Village& village, int plot_nr, const Player& player) const {
    const VillagePlot& plot = *village.plot(plot_nr);
    const auto [purpose, people] = describe_house(village, plot_nr);
    const std::string heading =
        fmt::format("Plot Nr. {} [{}]  at road nr. {} {}", plot_nr, type_of(plot), plot.road_nr, purpose);
    std::string owned;
    // Owned plots are kept with the first inhabitant. Without one, or without property, the label
    // stays blank.
    if (const Inhabitant* head = plot.inhabitant(1); head != nullptr && head->owns)
        owned = "The family also owns the plot(s) " + print_plot_list(village, *head->owns) + ".";
    std::string entrances;
    for (const Pos door : townweave_.houses.get_front_doors(plot)) entrances += position_text(door) + " ";
    // Prev is left out on plot 1 and Next when there is no plot after this one, so the buttons
    // lead to plots that exist. The hidden fields tell which plot a pressed button refers to.
    return "size[12,5]exit_button[10,0;2,0.5;quit;Exit]button[3.5,0;3.5,0.5;back_to_plotlist;Back to plotlist]" +
           hidden_field("village_id", "VillageID", village.id()) +
           hidden_field("plot_nr", "HouseNr", std::to_string(plot_nr)) +
           label(0, 0, "Location: " + position_text(plot.pos)) + visit_button(plot, player) +
           "button[6,4.5;2,0.5;back_to_plotlist;Back]" + (plot_nr > 1 ? "button[8,4.5;2,0.5;prev;Prev]" : "") +
           (village.plot(plot_nr + 1) == nullptr ? "" : "button[10,4.5;2,0.5;next;Next]") + label(0, 0.5, heading) +
           label(0, 4, owned) + label(0, 4.5, "Entrances: " + (entrances.empty() ? "- unknown -" : entrances)) +
           table({0, 1, 12, 3}, HOUSE, "l", people);
}

// ---- An inhabitant

std::string VillagePages::print_mob_info(const Village& village, int plot_nr, int bed_nr, const Player& player) const {
    // Both the plot and the bed have to exist, as neither pointer is checked. Beds are numbered
    // from 1, like plots.
    const VillagePlot& plot = *village.plot(plot_nr);
    const Inhabitant& person = *plot.inhabitant(bed_nr);
    const Dwelling& dwelling = townweave_.buildings.dwelling(plot.btype);
    std::vector<std::string> rows;  // a heading and its text, in turn
    // The table has two columns, so cells have to be added in pairs. A single one would shift
    // every row after it.
    const auto add = [&](const std::string& heading, const std::string& text) {
        rows.push_back(heading);
        rows.push_back(text);
    };

    // The grandparents and children of the family. Guests and servants aren't part of it; they have a title.
    const Inhabitant *grandfather = nullptr, *grandmother = nullptr;
    std::string children;
    for (const Inhabitant& bed : plot.beds) {
        if (bed.title) continue;
        // If two seniors had the same gender, the later bed would win.
        if (bed.generation == Inhabitant::SENIOR)
            (bed.gender == Inhabitant::Gender::m ? grandfather : grandmother) = &bed;
        if (bed.generation == Inhabitant::CHILD) children += (children.empty() ? "" : ", ") + mob_get_short_name(&bed);
    }
    if (children.empty()) children = "- none -";
    // Adds the row even if the relative is null, and leaves the wording of that case to
    // mob_get_short_name.
    const auto add_relative = [&](const std::string& heading, const Inhabitant* relative) {
        add(heading, mob_get_short_name(relative));
    };

    // A title also marks a trade, so the head of the family with a job has of_family false. That
    // is why the adult case below asks for bed 1 instead.
    const bool man = person.gender == Inhabitant::Gender::m, of_family = !person.title;
    add("First name:", person.first_name);
    add("Middle initial:", person.middle_name + ".");
    add("Gender:", man ? "male" : "female");
    add("Age:", std::to_string(person.age));
    if (person.generation == Inhabitant::CHILD) {
        add("Generation:", "child");
        if (of_family) {
            add_relative("Father:", plot.inhabitant(1));
            add_relative("Mother:", plot.inhabitant(2));
            add_relative("Grandfather:", grandfather);
            add_relative("Grandmother:", grandmother);
        }
    } else if (person.generation == Inhabitant::SENIOR) {
        add("Generation:", "senior");
        if (of_family) {
            // Seniors are shown as parents of the first inhabitant, so the children of the house
            // are their grandchildren.
            add_relative(man ? "Father of:" : "Mother of:", plot.inhabitant(1));
            add(man ? "Grandfather of:" : "Grandmother of:", children);
            add_relative(man ? "Husband of:" : "Wife of:", man ? grandmother : grandfather);
        }
    } else {
        add("Generation:", "adult");
        // A man in another bed gets no family rows, nor does a woman with a title, such as a
        // housemaid.
        if (man && bed_nr == 1) {
            add_relative("Father:", grandfather);
            add_relative("Mother:", grandmother);
            add("Father of:", children);
            // In a house of workers the second bed belongs to somebody with a title, who is no
            // wife.
            if (plot.inhabitant(2) != nullptr && !plot.inhabitant(2)->title)
                add_relative("Husband of:", plot.inhabitant(2));
        } else if (!man && of_family) {
            add("Mother of:", children);
            add_relative("Wife of:", plot.inhabitant(1));
        }
    }

    add("Lives in:", fmt::format("{} on plot {} at {}", type_of(plot), plot_nr, front_of(plot)));
    add("Sleeps in bed at:",
        fmt::format("{}, {} [{}/{}]", position_text(person.pos), person.p2, person.bnr, dwelling.bed_list.size()));
    // The list may be shorter than the number of beds, and an entry may be empty. Bed 3 uses index
    // 2, if the list has at least three entries.
    if (bed_nr <= static_cast<int>(dwelling.stand_next_to_bed_list.size()))
        if (const auto& beside = dwelling.stand_next_to_bed_list[static_cast<std::size_t>(bed_nr) - 1])
            add("Gets up from bed to:", position_text(townweave_.houses.transform_coordinates(plot, *beside)));
    add("Has a spawner at:", front_of(plot, bed_nr));

    const VillagePlot* work = village.plot(person.works_at.value_or(0));
    if (work != nullptr && person.workplace) {
        const auto& workplaces = townweave_.buildings.dwelling(work->btype).workplace_list;
        // Workplaces count from 1. A negative number becomes a huge one in this cast, so the test
        // for too large numbers catches it as well. Number 2 of 3 shows the position at index 1
        // and "[2/3]", while 0 or 4 gives "no specific one".
        const auto number = static_cast<std::size_t>(*person.workplace);
        if (!workplaces.empty())
            add("Preferred workplace:", number < 1 || number > workplaces.size()
                                            ? "no specific one"
                                            : fmt::format("{} [{}/{}]",
                                                          position_text(townweave_.houses.transform_coordinates(
                                                              *work, workplaces[number - 1].pos)),
                                                          number, workplaces.size()));
    }
    add("Profession:", person.title.value_or("- none -"));
    // The empty heading makes this a second line of the profession. Guests are tested first, since
    // they aren't counted; a missing uniq or one of 0 means that nobody else has the trade.
    if (person.title)
        add("", *person.title == "guest"      ? "(just visiting)"
                : person.uniq.value_or(0) < 1 ? "(the only one in this village)"
                                              : "(one amongst several in this village)");
    add("Works at:",
        work == nullptr ? "-" : fmt::format("{} on plot {} at {}", type_of(*work), *person.works_at, front_of(*work)));
    if (person.owns) add("Is owner of:", print_plot_list(village, *person.owns) + ".");
    // Fields without a value get no row. Texts are shown as they are, other values in the form
    // that shown gives them.
    const auto add_other = [&](const std::string& name, const Value& value) {
        if (!value.is_nothing()) add(name + ":", value.text() != nullptr ? *value.text() : shown(value));
    };
    add_other("mob_id", person.mob_id);
    // Shows extra data that the person carries, as long as its key is a text. Entries with other
    // keys are passed over.
    for (const auto& [key, value] : person.unknown.entries())
        if (const auto* name = std::get_if<std::string>(&key)) add_other(*name, value);

    // As on the plot page, Prev and Next are drawn where a neighbouring bed exists, and the hidden
    // fields also hold the bed number.
    return "size[12,7.5]exit_button[10,0;2,0.5;quit;Exit]"
           "button[3.5,0;3.5,0.5;back_to_houselist;Back to all inhabitants of house]" +
           hidden_field("village_id", "VillageID", village.id()) +
           hidden_field("plot_nr", "HouseNr", std::to_string(plot_nr)) +
           hidden_field("bed_nr", "BedNr", std::to_string(bed_nr)) +
           label(0, 0, "Location: " + position_text(plot.pos)) + visit_button(plot, player) +
           "button[6,7;2,0.5;back_to_houselist;Back]" + (bed_nr > 1 ? "button[8,7;2,0.5;prev;Prev]" : "") +
           (plot.inhabitant(bed_nr + 1) == nullptr ? "" : "button[10,7;2,0.5;next;Next]") +
           label(0, 0.5,
                 fmt::format("Information about inhabitant nr. {}: {} ({}):", bed_nr, mob_get_short_name(&person),
                             person.title.value_or("- no profession -"))) +
           table({0, 1, 12, 5.8}, PERSON, "ll", rows);
}

}  // namespace hearthvale
