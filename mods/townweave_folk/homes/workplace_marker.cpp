/*
 * Registers a node whose settings live in the metadata of each placed marker. A right click leads
 * to `show_form`, which fills the form from that metadata, and the answer reaches `configure`,
 * which writes it back. The handlers hold `this`, so the object must stay in place for as long as
 * the node or an open form can call them.
 */
#include "mods/townweave_folk/homes/workplace_marker.h"

#include <fmt/format.h>

#include "engine/engine.h"
#include "engine/play/rules.h"
#include "engine/world/map.h"
#include "mods/folkmind/places/locations.h"

namespace hearthvale {
namespace {

constexpr const char* NODE = "folkmind:workplace_marker";
constexpr const char* UNCONFIGURED = "Unconfigured workplace marker";

}  // namespace

WorkplaceMarker::WorkplaceMarker(Engine& engine) : engine_(engine) {
    ItemDef marker;
    marker.description = "NPC Workplace Marker";
    marker.tiles = {"default_stone.png"};
    marker.drawtype = DrawType::nodebox;
    marker.paramtype = ParamType::light;
    marker.paramtype2 = ParamType2::facedir;
    // The box is 12/16 wide and, from -8/16 up to -5/16, only 3/16 high: a slab on the floor of
    // its node.
    marker.node_box = NodeBox::of({{-6.0 / 16, -0.5, -6.0 / 16, 6.0 / 16, -5.0 / 16, 6.0 / 16}});
    marker.groups = {{"cracky", 1}};
    marker.after_place_node = [this](Pos pos, Actor, const ItemStack&, const Pointed&) {
        engine_.map.meta(pos).set("infotext", UNCONFIGURED);
        return false;
    };
    marker.on_rightclick = [this](Pos pos, Node, Actor player, ItemStack, const Pointed&) -> std::optional<ItemStack> {
        if (!engine_.rules.refuses(pos, player.name())) show_form(pos, player);
        return {};
    };
    engine_.content.register_node(NODE, marker);
}

void WorkplaceMarker::show_form(Pos pos, Actor player) {
    const NodeMeta& meta = engine_.map.meta(pos);
    engine_.forms.show(
        player.name(), "folkmind:workplace_marker_formspec",
        fmt::format("size[7,4]label[0.5,0.2;Building type]"
                    "field[0.8,1.3;6,0.8;text;(farm_tiny, farm_full, house, church, etc.);{}]"
                    "checkbox[0.5,1.8;is_surrounding;Is surrounding building;{}]"
                    "exit_button[0.5,3;2.5,0.8;exit_btn;Proceed]exit_button[4,3;2.5,0.8;reset_btn;Reset]",
                    escape_form(meta.text("building_type")), meta.text("surrounding_workplace") == "true"),
        [this, pos](Player& sender, const Fields& fields) {
            // The rules are asked again, for the one who answers, because they may have changed
            // while the form was open.
            if (!engine_.rules.refuses(pos, sender.name())) configure(pos, fields);
        });
}

void WorkplaceMarker::configure(Pos pos, const Fields& fields) {
    if (engine_.map.name(pos) != NODE) return;  // it was dug meanwhile
    NodeMeta& meta = engine_.map.meta(pos);
    // The checkbox is stored whenever its field arrives, even without a button. This comes before
    // the reset, so that a reset in the same answer clears it too.
    if (fields.contains("is_surrounding")) meta.set("surrounding_workplace", field_text(fields, "is_surrounding"));
    if (fields.contains("reset_btn")) {
        for (const char* key : {"building_type", "surrounding_workplace", Locations::WORK_DATA}) meta.set(key, "");
        meta.set("infotext", UNCONFIGURED);
    } else if (fields.contains("text") && (fields.contains("exit_btn") || field_text(fields, "enter") == "text")) {
        // Enter in the text field counts as Proceed. Typing "church" gives the infotext "church
        // (workplace)".
        meta.set("building_type", field_text(fields, "text"));
        meta.set("infotext", field_text(fields, "text") + " (workplace)");
    }
}

}  // namespace hearthvale
