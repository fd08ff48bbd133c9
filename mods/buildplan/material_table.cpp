/*
 * Lets players exchange the materials of a building, one by one or a family at a time. A list of
 * replacements, read from the village or the node, is combined with the building's statistic into
 * rows, and these become a form. The fields that come back change the list, which is then stored
 * again. Choosing a family takes two pages; hidden fields carry the old family or material along,
 * so that nothing has to be remembered here between calls.
 */
#include "mods/buildplan/material_table.h"

#include <algorithm>
#include <set>

#include "engine/play/forms.h"
#include "engine/world/map.h"
#include "mods/buildplan/buildplan.h"

namespace hearthvale {
namespace {

// The kinds of material for which players can choose another family.
struct Group {
    // A pointer to member, so that the same code serves wood, fruit and roofs; it is applied as
    // `replacements.*group.group`.
    MaterialGroup Replacements::*group;
    const char* set;        // the field that asks for the choice; it contains the old family
    const char* selection;  // the field that contains the choice
    const char* heading;
    const char* remark;
};
constexpr Group GROUPS[] = {
    {&Replacements::wood, "set_wood", "wood_selection", "Select replacement for @1.",
     "Trees, saplings and other blocks will be replaced accordingly as well."},
    {&Replacements::farming, "set_farming", "farming_selection", "Select the fruit the farm is going to grow:", ""},
    {&Replacements::roof, "set_roof", "roof_selection", "Select a roof type for the house:", ""},
};

// Changes an existing entry in place and appends one only if there is none, so a material chosen
// twice doesn't get two entries.
void set_target(ReplacementList& list, const std::string& material, const std::string& target) {
    bool known = false;
    for (auto& [from, to] : list)
        if (from == material) to = target, known = true;
    if (!known) list.emplace_back(material, target);
}

// Returns the family to which a material belongs, or "" when there is none or when it has been offered already.
std::string family_of(const MaterialGroup& group, const std::string& material, const std::set<std::string>& offered) {
    std::string family;
    // The loop has no early exit, so the last family that matches wins. The members of a family
    // offered before are passed over, but its own name still matches, and the check at the end
    // then gives "". Each name in `all` needs an entry in `data`, as `at` throws otherwise.
    for (const std::string& type : group.all) {
        const std::vector<std::string>& members = group.data.at(type);
        if (type == material ||
            (!offered.contains(type) && std::find(members.begin(), members.end(), material) != members.end()))
            family = type;
    }
    return offered.contains(family) ? "" : family;
}

}  // namespace

// ---- The list of replacements

ReplacementList MaterialTable::replacements_get_current(Pos node, const std::string& village) const {
    if (const ReplacementList* list = village_list(village)) return *list;
    // Stays empty, so that nothing is replaced, if the node has no metadata or its text can't be
    // parsed.
    ReplacementList list;
    if (const NodeMeta* meta = engine_.map.find_meta(node))
        if (const auto data = Value::parse(meta->text("replacements"))) from_value(*data, list);
    return list;
}

void MaterialTable::replacements_set_current(Pos node, const std::string& village, const ReplacementList& list) const {
    if (ReplacementList* stored = change_village_list(village)) *stored = list;
    engine_.map.meta(node).set("replacements", to_value(list).serialize());
}

// ---- The table of materials

std::vector<MaterialTable::Row> MaterialTable::rows(const BuildChest::Building& building,
                                                    const ReplacementList& list) const {
    const auto& global = buildplan_.replacements.global_replacement_table;
    std::vector<Row> rows;
    for (const auto& [name, count] : building.statistic) {
        const std::string& material = building.record->plan.names[static_cast<std::size_t>(name)];
        if (count <= 0 || material == "air" || keeps(material)) continue;
        Row& row = rows.emplace_back(Row{material, count, material});
        for (const auto& [from, to] : list)
            if (from == material) row.target = to;
        // The global table goes one step on from the result of the list: if the list turns a into
        // b and this table b into c, the row shows c.
        if (const auto further = global.find(row.target); further != global.end()) row.target = further->second;
        // Air counts as defined, so an unknown node can be settled by leaving it out.
        row.defined = row.target == "air" || buildplan_.replacements.node_defined(row.target) != nullptr;
    }
    return rows;
}

bool MaterialTable::all_defined(const std::vector<Row>& rows) {
    return std::all_of(rows.begin(), rows.end(), [](const Row& row) { return row.defined; });
}

std::string MaterialTable::replacements_get_list_formspec(const std::string& key, const ReplacementList& list,
                                                          const Options& options) const {
    if (!buildplan_.build_chest.building.contains(key)) return {};
    const BuildChest::Building* building = buildplan_.build_chest.read_building(key);
    if (building == nullptr) return "label[2,2;Error: Unable to read building file.]";

    std::string cells, buttons;
    // One set for each group, so that a family gets a single button however many of its materials
    // are in the table.
    std::set<std::string> offered[std::size(GROUPS)];
    int count = 0;
    const std::vector<Row> table = rows(*building, list);
    for (const Row& row : table) {
        const bool same = row.target == row.material && row.defined;
        const bool known = buildplan_.replacements.node_defined(row.material) != nullptr;
        if (!cells.empty()) cells += ',';
        // Eight cells a row, to fit `tablecolumns` below: four times a colour and its text. A
        // material that stays as it is shows only its count and target, and a target that doesn't
        // exist shows as "?".
        cells += fmt::format("#fff,{},{},{},#fff,{},{},{}", row.count,
                             same    ? "#0ff"
                             : known ? "#0f0"
                                     : "#ff0",
                             same ? "" : escape_form(row.material), same ? "" : "-->", row.defined ? "#0f0" : "#ff0",
                             row.defined ? escape_form(row.target) : "?");
        if (!options.allow_changes) continue;
        for (std::size_t i = 0; i < std::size(GROUPS); ++i) {
            const std::string family = family_of(buildplan_.replacements.*GROUPS[i].group, row.material, offered[i]);
            if (family.empty()) continue;
            offered[i].insert(family);
            // `count` runs on through all groups, so the buttons form one column: the first is at
            // 3.7, the second at 4.6.
            buttons += fmt::format("button[9.9,{:.1f};3.0,0.5;{};{}]", 2.8 + 0.9 * ++count, GROUPS[i].set,
                                   escape_form(family));
        }
    }
    std::string form =
        "tableoptions[color=#ff8000;background=#0368;border=true;highlight=#aaaaaaaa;highlight_text=#7fffff]"
        "tablecolumns[color;text,width=1,align=right;color;text,width=5;color;text,width=1;color;text,width=5]"
        "table[0.5,2.7;9.4,6.8;build_chest_replacements;" +
        cells + "]";
    if (!options.allow_changes)
        return form +
               "label[0.5,2.1;Materials and replacements used:]button[9.9,0.4;2,0.5;back_from_show_materials;Back]";

    if (options.project) {
        // The button for going on appears only when each target exists; until then there is one
        // that suggests air instead.
        form += all_defined(table) ? "button[9.9,9.0;2.0,0.5;proceed_with_scaffolding;Proceed]"
                                   : "button[9.9,9.0;3.2,0.5;replace_rest_with_air;Suggest air for unknown]";
        form += "button[9.9,1.0;2.0,0.5;preview;Preview]";
    }
    if (!buttons.empty()) form += buttons + "label[9.9,2.8;Replace by type:]";
    // Rows count from 1, so 3 edits `table[2]`, while 0 or a number past the end adds no input.
    // The hidden field holds the material's name, so the answer doesn't depend on the row's
    // number.
    if (options.row >= 1 && options.row <= static_cast<int>(table.size())) {
        const Row& row = table[static_cast<std::size_t>(options.row - 1)];
        form += fmt::format(
            "label[0.5,2.1;Replace {}]label[6.5,2.1;with:]field[7.5,2.4;4,0.5;replace_row_with;;{}]{}"
            "button[11.1,2.1;1,0.5;store_replacement;Store]",
            escape_form(row.material), row.target == row.material ? "" : escape_form(row.target),
            hidden_field("replace_row_material", "", row.material));
    }
    return form;
}

std::optional<std::string> MaterialTable::get_formspec_group_replacement(const Fields& fields,
                                                                         const std::string& form) const {
    for (const Group& group : GROUPS) {
        const std::string& old_type = field_text(fields, group.set);
        // The first group whose field has text is shown. That text is the old family, which the
        // page's hidden field hands on to the second step.
        if (old_type.empty()) continue;
        std::string page = form;
        page += fmt::format("label[1,2.2;{}]label[1,2.5;{}]{}", translate(group.heading, {escape_form(old_type)}),
                            translate(group.remark), hidden_field(group.set, "", old_type));
        const std::vector<std::string>& found = (buildplan_.replacements.*group.group).found;
        // Eight pictures a row: index 10 lies at x 3, y 4 and is labelled 11. The label comes back
        // as the selection, and `replacements_apply_for_group` looks it up in `found` again, so
        // both have to count in the same order.
        for (std::size_t i = 0; i < found.size(); ++i)
            page += fmt::format("item_image_button[{},{};1,1;{};{};{}]", i % 8 + 1, 3 + i / 8, found[i],
                                group.selection, i + 1);
        return page;
    }
    return {};
}

// ---- Changes

bool MaterialTable::replacements_receive_fields(Pos node, const std::string& village, Fields& fields) const {
    const std::string &material = field_text(fields, "replace_row_material"),
                      &with = field_text(fields, "replace_row_with");
    // The result is true even if `replacements_apply` then refuses the new material. With an empty
    // name, the groups are tried instead.
    if (fields.contains("store_replacement") && !material.empty() && !with.empty()) {
        replacements_apply(node, material, with, village);
        return true;
    }
    for (const Group& group : GROUPS) {
        if (!fields.contains(group.selection)) continue;
        replacements_apply_for_group(node, buildplan_.replacements.*group.group, field_text(fields, group.selection),
                                     field_text(fields, group.set), village);
        // Removed only after the call, which still needs the old family from it.
        fields.erase(group.set);
        return true;
    }
    return false;
}

void MaterialTable::replacements_apply(Pos node, const std::string& old_material, const std::string& new_material,
                                       const std::string& village) const {
    // Reset before the checks, so that a refused name ends the editing of the row as well.
    engine_.map.meta(node).set("replace_row", "0");
    const bool provided = buildplan_.replacements.node_defined(new_material) != nullptr &&
                          !buildplan_.substitutes.get_what_player_can_provide(new_material).empty();
    if (new_material != "air" && !provided) return;
    ReplacementList list = replacements_get_current(node, village);
    set_target(list, old_material, new_material);
    replacements_set_current(node, village, list);
}

void MaterialTable::replacements_apply_for_group(Pos node, const MaterialGroup& group, const std::string& selected,
                                                 const std::string& old_type, const std::string& village) const {
    // Text that is no number becomes 0 and is refused, like other numbers outside 1 to the size of
    // `found`.
    const int number = parse_int(selected).value_or(0);
    if (number < 1 || number > static_cast<int>(group.found.size())) return;
    const Replacements& names = buildplan_.replacements;
    // Only the last choice for a family counts. So first, all materials that any choice for it replaces become those of
    // the plan again. If the family itself was chosen, they stay so.
    ReplacementList replaced;
    for (const std::string& type : group.found) names.replace_material(replaced, group, old_type, type);
    const ReplacementTable replaceable(replaced.begin(), replaced.end());
    ReplacementList list = replacements_get_current(node, village);
    // Entries for these materials go however they came into the list, also those set row by row;
    // the others stay.
    std::erase_if(list, [&](const auto& pair) { return replaceable.contains(pair.first); });
    names.replace_material(list, group, old_type, group.found[static_cast<std::size_t>(number - 1)]);
    replacements_set_current(node, village, list);
}

void MaterialTable::replacements_replace_rest_with_air(Pos node, const std::string& key) const {
    const BuildChest::Building* building = buildplan_.build_chest.read_building(key);
    if (building == nullptr) return;
    ReplacementList list = replacements_get_current(node);
    // The rows are worked out once, before the loop, so the changes to `list` don't affect them.
    // No village is given, so only the node's own list is read and stored.
    for (const Row& row : rows(*building, list))
        if (!row.defined) set_target(list, row.material, "air");
    replacements_set_current(node, {}, list);
}

}  // namespace hearthvale
