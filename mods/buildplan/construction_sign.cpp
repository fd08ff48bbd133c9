/*
 * Registers the sign node and turns the input from its form into changes of the sign's metadata.
 * Input passes through `on_receive_fields`, which checks who sent it, to `press`, which picks one
 * handler by the button and by whether a project is running. The handler changes the state and
 * returns a page or "", and from that the form is built anew, stored in the sign and shown again.
 * As the menu path, page number and chosen row lie in the metadata, handlers share their state
 * through the sign's position.
 */
#include "mods/buildplan/construction_sign.h"

#include "engine/play/chat.h"
#include "engine/play/forms.h"
#include "engine/play/rules.h"
#include "engine/world/map.h"

namespace hearthvale {
namespace {

constexpr const char* SIGN = "buildplan:build";

}  // namespace

ConstructionSign::ConstructionSign(Engine& engine, BuildPlan& buildplan) : engine_(engine), buildplan_(buildplan) {
    register_node();
}

// ---- The node

void ConstructionSign::register_node() {
    // Called by `on_construct` without an owner and by `after_place_node` with the placer's name.
    // A sign that gets no placer thus stays without an owner until somebody sends input.
    // `store_form` comes last because the form depends on the values set before it.
    const auto put_up = [this](Pos sign, const std::string& owner) {
        NodeMeta& meta = engine_.map.meta(sign);
        set_current_path(sign, {});
        meta.set("village", "ZUREZAZOVODAV");
        meta.set("village_pos", to_value(Pos{1, 2, 3}).serialize());
        meta.set("owner", owner);
        store_form(sign);
    };
    const std::string wood = "default_wood.png^[transformR90";
    ItemDef def;
    def.description = translate("Construction Sign");
    def.drawtype = DrawType::nodebox;
    // The first box is the board, 2/16 thick and ending 5/16 above the node's bottom. The other
    // two are posts behind it, 1/16 deep, which reach down to the bottom.
    def.node_box = NodeBox::of({{-0.5, -5.0 / 16, 5.0 / 16, 0.5, 0.5, 7.0 / 16},
                                {-7.0 / 16, -0.5, 7.0 / 16, -5.0 / 16, 0.5, 0.5},
                                {5.0 / 16, -0.5, 7.0 / 16, 7.0 / 16, 0.5, 0.5}});
    def.tiles = {wood, wood, wood, wood, wood, "default_wood.png^grundriss.png^[transformR90"};
    def.paramtype = ParamType::light;
    def.paramtype2 = ParamType2::facedir;
    def.legacy_facedir_simple = def.sunlight_propagates = true;
    def.groups = {{"snappy", 2}, {"choppy", 2}, {"oddly_breakable_by_hand", 2}};
    // The callbacks copy `put_up`, since the local lambda is gone once `register_node` returns.
    // They also hold `this`, so this object must exist for as long as they can be called.
    def.on_construct = [put_up](Pos sign) { put_up(sign, ""); };
    def.after_place_node = [put_up](Pos sign, Actor placer, const ItemStack&, const Pointed&) {
        put_up(sign, placer.name());
        return false;
    };
    def.on_receive_fields = [this](Pos sign, const std::string&, const Fields& fields, Actor sender) {
        on_receive_fields(sign, fields, sender);
    };
    // The list "needed" only shows what is needed: nothing can be put in or taken out.
    def.allow_metadata_inventory_put = def.allow_metadata_inventory_take = def.allow_metadata_inventory_move =
        [](Pos, const StackMove& move) { return move.from == "needed" || move.to == "needed" ? 0 : move.stack.count; };
    def.can_dig = [this](Pos sign, Actor digger) { return can_dig(sign, digger); };
    // The sign's facing decides where the building lies and how it is turned, so the sign can't be
    // rotated during a project. `has_project` is asked first, which spares the player the chat
    // message that `can_dig` may send.
    def.on_rotate = [this](Pos sign, Node, Actor user, RotateMode, int) -> std::optional<bool> {
        if (has_project(sign) || !can_dig(sign, user)) return false;
        return {};
    };
    def.on_blast = [](Pos, double) { return std::vector<ItemStack>(); };
    engine_.content.register_node(SIGN, def);
}

// Builds the form for the owner, whoever caused the change. The name is checked because another
// node may stand at the position by now.
void ConstructionSign::store_form(Pos sign) {
    NodeMeta& meta = engine_.map.meta(sign);
    if (engine_.map.name(sign) == SIGN) meta.set("formspec", update_formspec(sign, meta.text("owner")));
}

// Anybody may take a sign without an owner. The owner himself is refused once a building is
// chosen, even before a project starts, because `is_finished` needs a project; going back in the
// menu clears "building_name" and frees the sign again. A refusal also sends the reason to the
// player.
bool ConstructionSign::can_dig(Pos sign, Actor digger) const {
    const NodeMeta& meta = engine_.map.meta(sign);
    const std::string& owner = meta.text("owner");
    std::string refusal;
    if (!owner.empty() && owner != digger.name())
        refusal = "This building chest belongs to " + owner + ". You can't take it.";
    else if (!owner.empty() && !meta.text("building_name").empty() && !is_finished(sign))
        refusal = "This building chest has been assigned to a building project. You can't take it away now.";
    if (!refusal.empty()) engine_.chat.send(digger.name(), refusal);
    return refusal.empty();
}

// ---- Input

void ConstructionSign::on_receive_fields(Pos sign, Fields fields, Actor sender) {
    // A form can stay open after its sign has been removed, and its callback only knows the
    // position.
    if (engine_.map.name(sign) != SIGN) return;
    const std::string player = sender.name();
    NodeMeta& meta = engine_.map.meta(sign);
    const std::string owner = meta.text("owner");
    // The first player who sends anything to an unowned sign becomes its owner, even if he only
    // closes the form. Later, other players get through only where the protection lets them build.
    if (owner.empty()) {
        meta.set("owner", player);
    } else if (owner != player && engine_.rules.is_protected(sign, player)) {
        engine_.chat.send(player, "Sorry. This construction sign belongs to " + owner +
                                      " and only accepts input from its owner or other players who can build here.");
        return;
    }

    // Has to be read before `fields` is moved into the input below.
    const bool closes = fields.contains("quit");
    // The handler must run before `update_formspec`, so that the new form shows the state it
    // leaves behind.
    const std::string page = press({sign, sender, player, std::move(fields)});
    const std::string form = update_formspec(sign, player, page);
    meta.set("formspec", form);
    // Showing the form again after "quit" would reopen what the player has just closed. Otherwise
    // the next input from the shown form comes back to this method.
    if (!closes)
        engine_.forms.show(player, SIGN, form,
                           [this, sign](Player& reader, const Fields& sent) { on_receive_fields(sign, sent, reader); });
}

std::string ConstructionSign::press(const Input& input) {
    // States when a button counts. A form opened earlier may still send a button that no longer
    // fits: with a project running, "preview" is passed over, while "restore_backup" is accepted
    // in both states.
    enum Offered { always, before_project, during_project };
    struct Button {
        const char* name;
        std::string (ConstructionSign::*press)(const Input&);
        Offered offered = always;
    };
    // The first of these buttons that is offered at present and is among the fields counts. `change_materials` handles
    // the buttons for replacing materials. Others, such as "no_abort", only lead back to the usual page.
    static constexpr Button BUTTONS[] = {
        {"back", &ConstructionSign::go_back, before_project},
        {"selection", &ConstructionSign::select_entry, before_project},
        {"prev", &ConstructionSign::previous_page, before_project},
        {"next", &ConstructionSign::next_page, before_project},
        {"build_chest_replacements", &ConstructionSign::edit_material, before_project},
        {"replace_rest_with_air", &ConstructionSign::replace_rest_with_air, before_project},
        {"preview", &ConstructionSign::show_preview, before_project},
        {"proceed_with_scaffolding", &ConstructionSign::proceed},
        {"restore_backup", &ConstructionSign::restore_landscape},
        {"show_materials", &ConstructionSign::show_materials, during_project},
        {"abort_project", &ConstructionSign::ask_for_abort, during_project},
        {"yes_abort_project", &ConstructionSign::abort_project, during_project},
        {"set_end_pos", &ConstructionSign::set_end_pos, before_project},
        {"set_start_pos", &ConstructionSign::set_start_pos, before_project},
        {"abort_set_start_pos", &ConstructionSign::abort_set_start_pos, before_project},
        {"save_file_as", &ConstructionSign::name_saved_project, during_project},
        {"save_as", &ConstructionSign::save_as},
    };
    // Never becomes `always`, which is only a mark for table entries. It is determined before the
    // handler runs, since a handler may start or end a project.
    const Offered now = has_project(input.sign) ? during_project : before_project;
    for (const Button& button : BUTTONS)
        if (input.fields.contains(button.name) && (button.offered == now || button.offered == always))
            return (this->*button.press)(input);
    // Materials can only be changed before the project starts. During a project, an unknown button
    // just leads to the page for the present state.
    return now == before_project ? change_materials(input) : "";
}

// ---- Choosing a building

std::string ConstructionSign::go_back(const Input& input) {
    NodeMeta& meta = engine_.map.meta(input.sign);
    // While a preview is noted, the path and the chosen building stay as they are.
    if (!meta.text("preview").empty()) return {};
    std::vector<std::string> path = current_path(input.sign);
    // At the top of the menu the path is already empty, and `pop_back` on an empty vector is
    // undefined.
    if (!path.empty()) path.pop_back();
    set_current_path(input.sign, path);
    // These values belong to the entry that was just left and would otherwise carry over to the
    // next choice.
    for (const char* key : {"building_name", "replace_row", "page_nr"}) meta.set(key, "");
    return {};
}

std::string ConstructionSign::select_entry(const Input& input) {
    std::vector<std::string> path = current_path(input.sign);
    const std::vector<std::string> offered = options(path);
    const std::string& entry = field_text(input.fields, "selection");
    // Only entries that the menu offers at the present path are added, so a selection from an
    // outdated form can't lead to a path that doesn't exist.
    if (std::find(offered.begin(), offered.end(), entry) == offered.end()) return {};
    path.push_back(entry);
    set_current_path(input.sign, path);
    return {};
}

std::string ConstructionSign::previous_page(const Input& input) {
    NodeMeta& meta = engine_.map.meta(input.sign);
    // Pages count from 0: going back from 1 gives 0, and from there it stays 0.
    meta.set("page_nr", std::max(0, meta.integer("page_nr") - 1));
    return {};
}

std::string ConstructionSign::next_page(const Input& input) {
    NodeMeta& meta = engine_.map.meta(input.sign);
    meta.set("page_nr", meta.integer("page_nr") + 1);
    return {};
}

// ---- The building's materials

std::string ConstructionSign::edit_material(const Input& input) {
    // A result of 0 or less names no row and leaves the earlier choice in place.
    if (const int row = clicked_row(input.fields, "build_chest_replacements"); row > 0)
        engine_.map.meta(input.sign).set("replace_row", row);
    return {};
}

std::string ConstructionSign::replace_rest_with_air(const Input& input) {
    buildplan_.material_table.replacements_replace_rest_with_air(input.sign,
                                                                 engine_.map.meta(input.sign).text("building_name"));
    return {};
}

// The material table handles the buttons for replacing materials, since the forms of plot markers show them too.
std::string ConstructionSign::change_materials(const Input& input) {
    const MaterialTable& table = buildplan_.material_table;
    // A copy, because `input` is const and the table gets the fields in a form it may change.
    Fields fields = input.fields;
    // When the table has dealt with the input, the usual page follows. Otherwise the fields may
    // ask for the page that replaces a group of materials; if they don't, "" leads to the usual
    // page as well.
    if (table.replacements_receive_fields(input.sign, {}, fields)) return {};
    return table.get_formspec_group_replacement(fields, "").value_or("");
}

}  // namespace hearthvale
