// Wall signs with a short text. Everybody who may build there can write it.
#include "engine/base/log.h"
#include "engine/play/chat.h"
#include "engine/play/rules.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"

namespace hearthvale {
namespace {

constexpr std::size_t LONGEST = 512;  // bytes

void write_sign(Engine& engine, Pos pos, const Fields& fields, Actor sender) {
    const std::string player = sender.name();
    // The form's content comes from the player's side, so the right to build here is checked each
    // time it is sent.
    if (engine.rules.refuses(pos, player)) return;
    const auto field = fields.find("text");
    // A form can come back without its text, and the sign then stays as it is.
    if (field == fields.end()) return;
    const std::string text = readable_line(field->second);
    // The limit applies to the text as it will be stored: 512 bytes pass and 513 don't. Letters
    // outside of ASCII take several bytes in UTF-8, so 256 letters "é" fill a sign. A refused text
    // leaves the old one in place.
    if (text.size() > LONGEST) return engine.chat.send(player, translate("Text too long"));

    // Only the log gets the escaped form. The sign keeps the text itself.
    engine.log.action(player + " wrote \"" + escape_log(text) + "\" to the sign at " + position_text(pos));
    NodeMeta& meta = engine.map.meta(pos);
    meta.set("text", text);
    meta.set("infotext", text.empty() ? "" : translate("\"@1\"", {text}));
}

struct SignRow {
    const char* material;
    const char* description;
    const char* groups;
    SoundBuilder sounds;
};
// clang-format off
constexpr SignRow SIGNS[] = {
    {"wood", "Wooden Sign", "choppy 2, attached_node 1, flammable 2, oddly_breakable_by_hand 3", node_sound_wood_defaults},
    {"steel", "Steel Sign", "cracky 2, attached_node 1", node_sound_metal_defaults},
};
// clang-format on

}  // namespace

void register_signs(Default& default_) {
    Engine& engine = default_.engine;
    for (const SignRow& row : SIGNS) {
        const std::string material = row.material;
        ItemDef def;
        def.description = translate(row.description);
        def.tiles = {"default_sign_wall_" + material + ".png"};
        def.inventory_image = def.wield_image = "default_sign_" + material + ".png";
        def.drawtype = DrawType::nodebox;
        def.paramtype = ParamType::light;
        def.paramtype2 = ParamType2::wallmounted;
        def.sunlight_propagates = true;
        def.walkable = def.is_ground_content = false;
        def.legacy_wallmounted = true;
        def.use_texture_alpha = "opaque";
        // The board is 1/16 of a node thick, 14/16 wide and 10/16 high, and lies flat against the
        // face it hangs on.
        def.node_box = {.type = BoxType::wallmounted,
                        .wall_top = {{-0.4375, 0.4375, -0.3125, 0.4375, 0.5, 0.3125}},
                        .wall_bottom = {{-0.4375, -0.5, -0.3125, 0.4375, -0.4375, 0.3125}},
                        .wall_side = {{-0.5, -0.3125, -0.4375, -0.4375, 0.3125, 0.4375}}};
        def.groups = parse_groups(row.groups);
        def.sounds = row.sounds({});
        // `${text}` stands for the metadata field that `write_sign` sets, so the form opens with
        // the present text. The two names must stay the same.
        def.on_construct = [&engine](Pos pos) { engine.map.meta(pos).set("formspec", "field[text;;${text}]"); };
        def.on_receive_fields = [&engine](Pos pos, const std::string&, const Fields& fields, Actor sender) {
            write_sign(engine, pos, fields, sender);
        };
        engine.content.register_node("default:sign_wall_" + material, def);
    }
}

}  // namespace hearthvale
