// The pages of a construction sign's form.
#include "engine/play/forms.h"
#include "engine/world/map.h"
#include "mods/buildplan/construction_sign.h"

namespace hearthvale {
namespace {

// Puts together the text of the sign's form from a header and one page below it. update_formspec
// chooses the page: that of a running project, one that the caller hands in, the form for saving,
// the materials of a known building or the menu. What the player has chosen so far lies in the
// sign's metadata, such as the path through the menu and the page number, so each call builds the
// form anew from there. When the menu has narrowed down to one building, menu_page takes it and
// goes on to its materials.
constexpr const char* SAVE = "save a building";
constexpr int MAX_OPTIONS = 24;  // on one page
// The 24 options fill three columns of 8. A fourth column would start at 12.5 and run out of the
// form, which is 13 wide.
constexpr int ROWS = 8;

}  // namespace

std::string ConstructionSign::update_formspec(Pos sign, const std::string& player, const std::string& page) {
    NodeMeta& meta = engine_.map.meta(sign);
    const std::string key = meta.text("building_name");
    const bool known = buildplan_.build_chest.read_building(key) != nullptr;
    std::string form = header(sign) + buildplan_.build_chest.show_size_data(key);
    // A running project comes before the menu: there is no way back to the choice of a building
    // from here, and a page handed in replaces just the project's own.
    if (has_project(sign)) return form + (page.empty() ? project_page(sign) : page);

    const std::vector<std::string> path = current_path(sign);
    if (!path.empty()) form += "button[9.9,0.4;2,0.5;back;Back]";
    if (!page.empty()) return form + page;
    // Reached when no special page is shown, so the side chosen for the preview is forgotten.
    meta.set("preview", "");
    if (!path.empty() && path.front() == SAVE) return form + update_formspec_save_building(sign, player);
    return form + (known ? material_page(sign, true) : menu_page(sign));
}

std::string ConstructionSign::header(Pos sign) const {
    const NodeMeta& meta = engine_.map.meta(sign);
    // If the stored position can't be read, `village` keeps its default value, and the distance is
    // measured from there.
    Pos village;
    from_value(Value::parse(meta.text("village_pos")).value_or(Value()), village);
    // Names and positions are escaped, since brackets or semicolons in them would otherwise be
    // read as parts of the form. The distance is cut to whole metres, so 12.9 shows as 12.
    return fmt::format(
        "size[13,10]label[3.3,0;Building box]"
        "label[0.3,0.4;Located at:]label[3.3,0.4;{}, which is {} m away]label[7.3,0.4;from the village center]"
        "label[0.3,0.8;Part of village:]label[3.3,0.8;{}]label[7.3,0.8;located at {}]"
        "label[0.3,1.2;Owned by:]label[3.3,1.2;{}]label[3.3,1.6;Click on a menu entry to select it:]",
        escape_form(position_text(sign)), static_cast<int>(distance(sign, village)), escape_form(meta.text("village")),
        escape_form(position_text(village)), escape_form(meta.text("owner")));
}

std::string ConstructionSign::material_page(Pos sign, bool allow_changes) const {
    const NodeMeta& meta = engine_.map.meta(sign);
    const MaterialTable& table = buildplan_.material_table;
    return table.replacements_get_list_formspec(
        meta.text("building_name"), table.replacements_get_current(sign),
        {.allow_changes = allow_changes, .row = meta.integer("replace_row"), .project = true});
}

// The same page as during the choice of a building, but without the means to change materials.
std::string ConstructionSign::show_materials(const Input& input) { return material_page(input.sign, false); }

std::string ConstructionSign::show_preview(const Input& input) {
    NodeMeta& meta = engine_.map.meta(input.sign);
    const BuildChest::Building* building = buildplan_.build_chest.read_building(meta.text("building_name"));
    // update_formspec treats the empty result as no page given and shows its usual one.
    if (building == nullptr) return {};
    const std::string& side = field_text(input.fields, "preview");
    // The side is kept in the metadata until update_formspec returns to a usual page of a sign
    // without a project.
    meta.set("preview", side);
    return preview_image_formspec(buildplan_.replacements, *building->record, building->preview,
                                  buildplan_.material_table.replacements_get_current(input.sign), side);
}

std::string ConstructionSign::project_page(Pos sign) const {
    const NodeMeta& meta = engine_.map.meta(sign);
    // While the landscape is being restored, the same fields appear with other texts and in
    // another order, and the project can be aborted.
    const bool restoring = meta.integer("is_restore") == 1;
    const auto button = [](int row, const char* field, const char* text) {
        // Row 0 lies at 3 and row 4 at 7. Row 4 is left free by both variants for the button that
        // saves the building.
        return fmt::format("button[9,{};4,0.5;{};{}]", 3 + row, field, text);
    };
    std::string form = restoring ? button(0, "restore_backup", "Check landscape restauration state/update") +
                                       button(1, "proceed_with_scaffolding", "Switch back to planned project") +
                                       button(2, "show_materials", "Show materials used") +
                                       button(3, "abort_project", "Abort this project and select new")
                                 : button(0, "proceed_with_scaffolding", "Check project status/update") +
                                       button(1, "restore_backup", "Restore original landscape") +
                                       button(2, "show_materials", "Show materials used");
    form += button(4, "save_file_as", "Save current building as..");
    // The list shows the sign's own "needed" inventory. Its 8 x 6 slots match the 48 that the
    // scaffolding's set-up stores there.
    return form + fmt::format(
                      "label[0.3,2.5;Materails needed to complete project:]list[node:{},{},{};needed;0.3,3;8,6;]"
                      "label[0.3,9.2;{} blocks need to be digged/removed]",
                      sign.x, sign.y, sign.z, meta.integer("nodes_to_dig"));
}

// ---- The menu

std::vector<std::string> ConstructionSign::current_path(Pos sign) const {
    std::vector<std::string> path;
    // Missing or unreadable data gives an empty path, which means the top of the menu.
    from_value(Value::parse(engine_.map.meta(sign).text("current_path")).value_or(Value()), path);
    return path;
}

void ConstructionSign::set_current_path(Pos sign, const std::vector<std::string>& path) const {
    engine_.map.meta(sign).set("current_path", to_value(path).serialize());
}

std::vector<std::string> ConstructionSign::options(const std::vector<std::string>& path) const {
    // Follows the path down from the top. An entry that isn't in the menu is passed over, and the
    // search stays at the level reached.
    const BuildChest::Menu* level = &buildplan_.build_chest.menu;
    for (const std::string& entry : path)
        if (const auto below = level->find(entry); below != level->end()) level = &below->second;
    std::vector<std::string> options;
    for (const auto& [entry, below] : *level) options.push_back(entry);
    // At the end of a branch the building itself is the one option. For a path of "houses" and
    // "hut" with nothing below "hut", the result is just "hut", which menu_page then takes as the
    // choice.
    if (options.empty() && !path.empty() && buildplan_.build_chest.building.contains(path.back()))
        options.push_back(path.back());
    return options;
}

std::string ConstructionSign::menu_page(Pos sign) {
    const std::vector<std::string> entries = options(current_path(sign));
    // A single building needs no click. This also holds for a level of the menu that has just one
    // entry, if that is a building.
    if (entries.size() == 1 && buildplan_.build_chest.building.contains(entries[0])) {
        // The result is an error text to show in place of the materials. If there is none, the
        // page goes on with the building.
        const std::string error = get_start_pos(sign, entries[0]);
        if (!error.empty()) return "label[3,3;Error reading building data:]label[3,3.5;" + error + "]";
        return buildplan_.build_chest.show_size_data(entries[0]) + material_page(sign, true);
    }

    std::string form;
    const int count = static_cast<int>(entries.size());
    int first = 0;
    if (count > MAX_OPTIONS) {
        const int page = engine_.map.meta(sign).integer("page_nr");
        // Pages count from 0. Of 50 entries, page 1 starts at index 24 and shows "25-48/50" with
        // both buttons. Page 2 shows "49-50/50" without "next".
        first = MAX_OPTIONS * page;
        form += fmt::format("label[5.5,9.2;Showing {}-{}/{}]", first + 1, std::min(first + MAX_OPTIONS, count), count);
        if (page > 0) form += "button[3.5,9.2;1.5,0.5;prev;prev]";
        if (first + MAX_OPTIONS < count) form += "button[8.5,9.2;1.5,0.5;next;next]";
    }
    const int last = std::min(first + MAX_OPTIONS, count);
    for (int i = first; i < last; ++i) {
        // Fills the columns from top to bottom: the eleventh entry of a page has offset 10 and
        // comes to column 1, row 2, at 4.5 and 4.1.
        const int column = (i - first) / ROWS, row = (i - first) % ROWS;
        // Up to 8 entries form one column in the middle of the form. The lowest row lies at 8.1,
        // above the page buttons at 9.2.
        const double x = last - first <= ROWS ? 4.5 : 0.5 + 4 * column;
        form += fmt::format("button[{},{:.1f};4,0.5;selection;{}]", x, 2.5 + 0.8 * row,
                            escape_form(entries[static_cast<std::size_t>(i)]));
    }
    return form;
}

}  // namespace hearthvale
