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
    const auto put_up = [this](Pos sign, const std::string& owner) {
        NodeMeta& meta = engine_.map.meta(sign);
        set_current_path(sign, {});
        meta.set("village", "ZUREZAZOVODAV");
        meta.set("village_pos", to_value(Pos{1, 2, 3}).serialize());
        meta.set("owner", owner);
        meta.set("formspec", update_formspec(sign, owner, {}));
    };
    const std::string wood = "default_wood.png^[transformR90";
    ItemDef def;
    def.description = translate("Construction Sign");
    def.drawtype = DrawType::nodebox;
    def.node_box = NodeBox::of({{-0.5, -5.0 / 16, 5.0 / 16, 0.5, 0.5, 7.0 / 16},
                                {-7.0 / 16, -0.5, 7.0 / 16, -5.0 / 16, 0.5, 0.5},
                                {5.0 / 16, -0.5, 7.0 / 16, 7.0 / 16, 0.5, 0.5}});
    def.tiles = {wood, wood, wood, wood, wood, "default_wood.png^grundriss.png^[transformR90"};
    def.paramtype = ParamType::light;
    def.paramtype2 = ParamType2::facedir;
    def.legacy_facedir_simple = def.sunlight_propagates = true;
    def.groups = {{"snappy", 2}, {"choppy", 2}, {"oddly_breakable_by_hand", 2}};
    def.on_construct = [put_up](Pos sign) { put_up(sign, ""); };
    def.after_place_node = [put_up](Pos sign, Actor placer, const ItemStack&, const Pointed&) {
        put_up(sign, placer.name());
        return false;
    };
    def.on_receive_fields = [this](Pos sign, const std::string&, const Fields& fields, Actor sender) {
        on_receive_fields(sign, fields, sender);
    };
    // It only shows what is needed.
    def.allow_metadata_inventory_put = def.allow_metadata_inventory_take = def.allow_metadata_inventory_move =
        [](Pos, const StackMove& move) { return move.from == "needed" || move.to == "needed" ? 0 : move.stack.count; };
    def.can_dig = [this](Pos sign, Actor digger) { return can_dig(sign, digger); };
    def.on_rotate = [this](Pos sign, Node, Actor user, RotateMode, int) -> std::optional<bool> {
        if (!can_dig(sign, user)) return false;
        return {};
    };
    def.on_blast = [](Pos, double) { return std::vector<ItemStack>(); };
    engine_.content.register_node(SIGN, def);
}

bool ConstructionSign::can_dig(Pos sign, Actor digger) const {
    const NodeMeta& meta = engine_.map.meta(sign);
    const std::string& owner = meta.text("owner");
    std::string refusal;
    if (!owner.empty() && owner != digger.name())
        refusal = "This building chest belongs to " + owner + ". You can't take it.";
    else if (!owner.empty() && !meta.text("building_name").empty())
        refusal = "This building chest has been assigned to a building project. You can't take it away now.";
    if (!refusal.empty()) engine_.chat.send(digger.name(), refusal);
    return refusal.empty();
}

// ---- Input

void ConstructionSign::on_receive_fields(Pos sign, Fields fields, Actor sender) {
    if (engine_.map.name(sign) != SIGN) return;
    const std::string player = sender.name();
    NodeMeta& meta = engine_.map.meta(sign);
    const std::string owner = meta.text("owner");
    if (owner.empty()) {
        meta.set("owner", player);
    } else if (owner != player && engine_.rules.is_protected(sign, player)) {
        engine_.chat.send(player, "Sorry. This construction sign belongs to " + owner +
                                      " and only accepts input from its owner or other players who can build here.");
        return;
    }

    // A project isn't left through the menu.
    const bool project = !meta.text("backup").empty();
    const std::string error = !project && choose(sign, fields) ? "" : carry_out(sign, player, fields);
    const std::string form = update_formspec(sign, player, fields, error);
    meta.set("formspec", form);
    if (!fields.contains("quit"))
        engine_.forms.show(player, SIGN, form,
                           [this, sign](Player& reader, const Fields& sent) { on_receive_fields(sign, sent, reader); });
}

bool ConstructionSign::choose(Pos sign, Fields& fields) {
    NodeMeta& meta = engine_.map.meta(sign);
    std::vector<std::string> path = current_path(sign);
    if (fields.contains("back")) {
        if (!meta.text("preview").empty()) {
            meta.set("preview", "");
            return true;
        }
        if (!path.empty()) path.pop_back();
        set_current_path(sign, path);
        meta.set("building_name", "");
        for (const char* key : {"replace_row", "page_nr"}) meta.set(key, "0");
    } else if (fields.contains("selection")) {
        const std::vector<std::string> offered = options(path);
        const std::string& entry = field_text(fields, "selection");
        if (std::find(offered.begin(), offered.end(), entry) == offered.end()) return true;
        path.push_back(entry);
        set_current_path(sign, path);
    } else if (fields.contains("prev")) {
        meta.set("page_nr", std::max(0, meta.integer("page_nr") - 1));
    } else if (fields.contains("next")) {
        meta.set("page_nr", meta.integer("page_nr") + 1);
    } else if (fields.contains("build_chest_replacements")) {
        if (const int row = clicked_row(fields, "build_chest_replacements"); row > 0) meta.set("replace_row", row);
    } else if (fields.contains("replace_rest_with_air")) {
        buildplan_.material_table.replacements_replace_rest_with_air(sign, meta.text("building_name"));
    } else {
        return buildplan_.material_table.replacements_receive_fields(sign, {}, fields);
    }
    return true;
}

std::string ConstructionSign::carry_out(Pos sign, const std::string& player, const Fields& fields) {
    if (fields.contains("proceed_with_scaffolding")) {
        proceed(sign, player);
    } else if (fields.contains("restore_backup")) {
        restore_landscape(sign, player);
    } else if (fields.contains("yes_abort_project")) {
        if (const auto box = project_box(sign)) buildplan_.remove_scaffolding(*box, sign);
        engine_.map.meta(sign).set("backup", "");
    } else if (fields.contains("set_end_pos")) {
        end_pos_list_[player] = {sign, facing(sign), {}};
    } else if (fields.contains("set_start_pos")) {
        return set_start_pos(sign, player);
    } else if (fields.contains("abort_set_start_pos")) {
        if (const auto mark = end_pos_list_.find(player); mark != end_pos_list_.end()) mark->second.start.reset();
    } else if (fields.contains("save_as")) {
        save_as(sign, player, fields);
    }
    return {};
}

}  // namespace hearthvale
