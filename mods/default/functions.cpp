// Functions of the package that other packages call.
#include <fmt/format.h>

#include "engine/play/building.h"
#include "engine/play/chat.h"
#include "engine/play/player_actions.h"
#include "engine/world/map.h"
#include "mods/default/default.h"

namespace hearthvale {
namespace {

// Returns the two bars of a fence between x1, z1 and x2, z2.
std::vector<Cuboid> bars(double x1, double z1, double x2, double z2) {
    // Coordinates are relative to the centre of the node, which reaches from -0.5 to 0.5. Both
    // bars are 2/16 high, centred a quarter of a node above and below the middle.
    return {{x1, 3.0 / 16, z1, x2, 5.0 / 16, z2}, {x1, -5.0 / 16, z1, x2, -3.0 / 16, z2}};
}

// Returns the collision box of a fence, which reaches `extra` above the node.
NodeBox fence_body(double extra) {
    // With an `extra` of 0.5, for example, the box ends at 1.0, half a node above the node's own
    // top, although the visible fence doesn't.
    const double top = 0.5 + extra;
    NodeBox box;
    box.type = BoxType::connected;
    // The post is a quarter of a node wide. The four boxes below fill the space from the post to
    // one side each and count only where the fence is connected on that side.
    box.fixed = {{-1.0 / 8, -0.5, -1.0 / 8, 1.0 / 8, top, 1.0 / 8}};
    box.connect_front = {{-1.0 / 8, -0.5, -0.5, 1.0 / 8, top, -1.0 / 8}};
    box.connect_left = {{-0.5, -0.5, -1.0 / 8, -1.0 / 8, top, 1.0 / 8}};
    box.connect_back = {{-1.0 / 8, -0.5, 1.0 / 8, 1.0 / 8, top, 0.5}};
    box.connect_right = {{1.0 / 8, -0.5, -1.0 / 8, 0.5, top, 1.0 / 8}};
    return box;
}

// Returns the shape of a fence: `middle`, and bars from each connected side to `gap` before the centre.
NodeBox fence_shape(std::vector<Cuboid> middle, double gap) {
    NodeBox box;
    box.type = BoxType::connected;
    box.fixed = std::move(middle);
    // The bars run from the edge of the node to `gap`, so `gap` must be half the width of
    // `middle`: 1/8 for a fence post, 1/16 for a rail. A larger value would leave a slit between
    // them.
    box.connect_front = bars(-1.0 / 16, -0.5, 1.0 / 16, -gap);
    box.connect_left = bars(-0.5, -1.0 / 16, -gap, 1.0 / 16);
    box.connect_back = bars(-1.0 / 16, gap, 1.0 / 16, 0.5);
    box.connect_right = bars(gap, -1.0 / 16, 0.5, 1.0 / 16);
    return box;
}

// The default values stand for "unset": a definition with its own drawtype or node box keeps it,
// and the two are tested separately.
void fill_shape(ItemDef& def, NodeBox shape) {
    if (def.drawtype == DrawType::normal) def.drawtype = DrawType::nodebox;
    if (def.node_box.type == BoxType::regular) def.node_box = std::move(shape);
}

// Fills in what fences and fence rails have in common.
void fill_fence(ItemDef& def, const std::string& texture, const std::string& overlay, double extra) {
    // These three are set whatever the definition says, unlike the fields below, which are filled
    // in only when they are unset.
    def.paramtype = ParamType::light;
    def.sunlight_propagates = true;
    def.is_ground_content = false;
    if (def.tiles.empty()) def.tiles = {texture};
    if (def.inventory_image.empty()) def.inventory_image = Default::framed(overlay, texture);
    if (def.wield_image.empty()) def.wield_image = Default::framed(overlay, texture);
    if (!def.collision_box) def.collision_box = fence_body(extra);
    // Added to the groups of the definition without replacing them. Fences and rails find each
    // other through "group:fence" in `connects_to`.
    def.groups["fence"] = 1;
}

}  // namespace

std::string Default::get_hotbar_bg(double x, double y) const {
    std::string form;
    for (int i = 0; i < 8; ++i) form += fmt::format("image[{:g},{:g};1,1;gui_hb_bg.png]", x + i, y);
    return form;
}

std::string Default::player_slots(double y, int rows) const {
    // The last 8 in the second list is its start index, which skips the eight hotbar slots. With y
    // = 4.25 and 3 rows, that list begins at 5.35 and shows slots 9 to 32. The extra 0.1 leaves a
    // thin gap below the hotbar.
    return get_hotbar_bg(0, y) +
           fmt::format("list[player;main;0,{:g};8,1;]list[player;main;0,{:g};8,{};8]", y, y + 1.1, rows);
}

std::string Default::gui_survival_form() const {
    return "size[8,8.5]list[player;craft;1.75,0.5;3,3;]list[player;craftpreview;5.75,1.5;1,1;]"
           "image[4.75,1.5;1,1;gui_furnace_arrow_bg.png^[transformR270]" +
           player_slots(4.25, 3) + "quick_move[player;main]quick_move[player;craft]";
}

std::string Default::store_form(const std::string& inventory, const std::string& list) const {
    // The numbered fields let `inventory` and `list` appear twice. The player's slots start at 1.1
    // and end at 1.1 + 1.1 + 2 = 4.2, exactly where the button begins, so another row would need a
    // taller form.
    return fmt::format(
        "size[8,4.7]list[{0};{1};0,0;8,1;]{2}quick_move[{0};{1}]quick_move[player;main]"
        "exit_button[2.5,4.2;3,1;;{3}]",
        inventory, list, player_slots(1.1, 2), translate("CLOSE"));
}

void Default::get_inventory_drops(Pos pos, const std::string& list, std::vector<ItemStack>& drops) const {
    const NodeMeta* meta = engine.map.find_meta(pos);
    // A node without metadata has nothing stored, so `drops` stays as it was. Otherwise stacks are
    // appended after those already in it.
    if (meta == nullptr) return;
    for (const ItemStack& stack : meta->inventory().list(list))
        if (!stack.empty()) drops.push_back(stack);
}

std::string Default::framed(const std::string& overlay, const std::string& texture) {
    // The second overlay covers the texture, then `makealpha` makes the pixels of that one colour
    // transparent. Wherever the overlay has this colour, the texture is cut away, which gives the
    // icon its outline.
    return overlay + "^" + texture + "^" + overlay + "^[makealpha:255,126,126";
}

void Default::register_fence(const std::string& name, ItemDef def, const std::string& texture) {
    fill_shape(def, fence_shape({{-1.0 / 8, -0.5, -1.0 / 8, 1.0 / 8, 0.5, 1.0 / 8}}, 1.0 / 8));
    fill_fence(def, texture, "default_fence_overlay.png", fence_collision_extra);
    if (def.connects_to.empty()) def.connects_to = {"group:fence", "group:wood", "group:tree", "group:wall"};
    engine.content.register_node(name, std::move(def));
}

void Default::register_fence_rail(const std::string& name, ItemDef def, const std::string& texture) {
    // The middle is just the short piece of both bars where the sides meet, so a rail has no post.
    // It still gets the collision box of a full fence from `fill_fence`.
    fill_shape(def, fence_shape(bars(-1.0 / 16, -1.0 / 16, 1.0 / 16, 1.0 / 16), 1.0 / 16));
    fill_fence(def, texture, "default_fence_rail_overlay.png", fence_collision_extra);
    if (def.connects_to.empty()) def.connects_to = {"group:fence", "group:wall"};
    engine.content.register_node(name, std::move(def));
}

void Default::register_mesepost(const std::string& name, ItemDef def, const std::string& texture) {
    const std::string dark = texture + "^default_mese_post_light_side_dark.png^[makealpha:0,0,0";
    const std::string lit = texture + "^default_mese_post_light_side.png^[makealpha:0,0,0";
    if (def.tiles.empty()) def.tiles = {texture, texture, dark, dark, lit, lit};
    if (def.wield_image.empty()) def.wield_image = lit;
    fill_shape(def, NodeBox::of({{-2.0 / 16, -8.0 / 16, -2.0 / 16, 2.0 / 16, 8.0 / 16, 2.0 / 16}}));
    def.paramtype = ParamType::light;
    if (!def.use_texture_alpha) def.use_texture_alpha = "opaque";
    // 0 counts as unset, so a post can be dimmer than LIGHT_MAX but not dark.
    if (def.light_source == 0) def.light_source = LIGHT_MAX;
    def.sunlight_propagates = true;
    def.is_ground_content = false;
    // Applies only when no group is given at all. A definition that names one group must list the
    // others itself.
    if (def.groups.empty()) def.groups = parse_groups("choppy 2, oddly_breakable_by_hand 2, flammable 2");
    if (!def.sounds) def.sounds = node_sound_wood_defaults();
    engine.content.register_node(name, std::move(def));
}

void Default::register_craft_metadata_copy(const std::string& result) {
    // Captures `result` by value, because the handler outlives this call. Each registration adds
    // its own handler, which ignores crafts of other items.
    engine.player_actions.on_craft.add([result](Player& player, ItemStack& crafted, const Inventory::List& grid) {
        if (crafted.name != result) return;
        // Searches from the last slot to the first and stops at the first match, so with two such
        // items in the grid the later one is copied and kept. The decrement inside the condition
        // keeps the unsigned index from running below 0.
        for (std::size_t i = grid.size(); i-- > 0;) {
            if (grid[i].name != result) continue;
            crafted.meta = grid[i].meta;
            // Puts the used item back into the crafting grid. Slots of the inventory count from 1,
            // hence the + 1.
            return player.inventory()->set("craft", static_cast<int>(i) + 1, grid[i]);
        }
    });
}

bool Default::can_interact_with_node(Actor player, Pos pos) const {
    if (!player.is_player()) return false;
    if (engine.privileges.has(player.name(), "protection_bypass")) return true;
    const NodeMeta* meta = engine.map.find_meta(pos);
    // A node without metadata is treated like one without an owner.
    const std::string owner = meta ? meta->text("owner") : "";
    if (owner.empty() || owner == player.name()) return true;

    // Only the stack in the player's hand counts, and it must be in the group "key" besides having
    // the right secret.
    const ItemStack key = player.wielded();
    return engine.content.group(key.name, "key") == 1 && key_fits(key, pos);
}

bool Default::key_fits(const ItemStack& key, Pos pos) const {
    std::string secret = key.text("secret");
    if (secret.empty()) {
        // Keys of older worlds have the secret in a JSON text.
        const auto legacy = Value::parse_json(key.text(""));
        // A text that isn't JSON, or whose "secret" isn't a string, leaves `secret` empty, and the
        // key then fits nothing.
        const std::string* text = legacy ? (*legacy)["secret"].text() : nullptr;
        if (text) secret = *text;
    }
    const NodeMeta* meta = engine.map.find_meta(pos);
    // The test for an empty secret matters: without it, a blank key would match a node whose lock
    // has no secret yet, since both texts are empty.
    return !secret.empty() && meta && secret == meta->text("key_lock_secret");
}

std::optional<std::string> Default::lock_secret(Pos pos, Actor player, const std::string& new_secret,
                                                const std::string& refusal) {
    NodeMeta& meta = engine.map.meta(pos);
    // A node without an owner is refused too, as its empty owner differs from the player's name.
    // `can_interact_with_node` lets every player in there.
    if (meta.text("owner") != player.name()) {
        engine.rules.report_violation(pos, player.name());
        engine.chat.send(player.name(), refusal);
        return {};
    }
    // An existing secret is kept, so keys made earlier still fit. Callers must use the returned
    // secret, which may differ from `new_secret`.
    if (meta.text("key_lock_secret").empty()) meta.set("key_lock_secret", new_secret);
    return meta.text("key_lock_secret");
}

}  // namespace hearthvale
