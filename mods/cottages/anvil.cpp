/*
 * Lets players repair worn tools by putting them on an anvil and punching it with a steel hammer.
 * The anvil's inventory holds the workpiece and, for its owner, a hammer, and its metadata names
 * the owner, which is written when the anvil is placed and read whenever a slot is guarded.
 * Putting things in, taking them out and punching reach the helpers through handlers in the node's
 * definition. A blow reads the workpiece from the inventory, shows its condition to the player,
 * and writes back the repaired tool and the worn hammer.
 */
#include <fmt/format.h>

#include "engine/engine.h"
#include "engine/objects/player.h"
#include "engine/play/chat.h"
#include "engine/world/map.h"
#include "mods/cottages/cottages.h"
#include "mods/cottages/modules.h"
#include "mods/cottages/piece.h"
#include "mods/default/default.h"

namespace hearthvale {
namespace {

constexpr const char* HAMMER = "cottages:hammer";
constexpr const char* HAMMER_TEXTURE = "cottages_tool_steelhammer.png";

// The result stops at zero: a tool with a wear of 12000 goes to 7000, then 2000, then 0, and so
// takes three blows.
constexpr int REPAIRED = 5000;    // wear that a blow removes from the workpiece
constexpr int HAMMER_WEAR = 100;  // wear that a blow adds to the hammer
constexpr int CONDITION = 40;     // length of the bar that shows the condition of a tool

// The list names `input` and `hammer` must match those that `register_anvil` creates and `accepts`
// checks.
std::string anvil_form() {
    return "size[8,8]" + form_label("0,0", "Anvil") + fmt::format("image[7,1.5;1,1;{}]", HAMMER_TEXTURE) +
           form_label("2.5,1", "Workpiece:") + "list[node;input;2.5,1.5;1,1;]" +  //
           form_label("6,0", "Optional") + form_label("6,0.4", "storage for") + form_label("6,0.8", "your hammer") +
           "list[node;hammer;6,1.5;1,1;]" +  //
           form_label("0,3", "Punch anvil with hammer to") + form_label("0,3.4", "repair tool in workpiece-slot.") +
           "list[player;main;0,4;8,4;]";
}

// Whether the player has placed the anvil. Only he may use its slot for a hammer. Everybody may put in a workpiece,
// hammer it and take it out.
bool is_owner(const Cottages& cottages, Pos pos, Actor player) {
    return cottages.engine.map.meta(pos).text("owner") == player.name();
}

// A stack that comes from another slot of the anvil is judged by the owner alone, without a look
// at the item. `hammer` therefore checks the workpiece again for forbidden tools and zero wear.
bool accepts(const Cottages& cottages, Pos pos, const StackMove& move) {
    const bool owner = is_owner(cottages, pos, move.player);
    if (!move.from.empty()) return owner;
    if (move.to == "hammer") return owner && move.stack.name == HAMMER;

    // Always returns false, so that a refusal can be sent and returned in one expression.
    const auto refuse = [&](const std::string& reason) {
        cottages.engine.chat.send(move.player.name(), translate(reason));
        return false;
    };
    if (move.stack.wear == 0) return refuse("The workpiece slot is for damaged tools only.");
    const auto forbidden = cottages.forbid_repair.find(move.stack.name);
    // The right side runs only for a forbidden tool: it sends the reason and makes the result
    // false.
    return forbidden == cottages.forbid_repair.end() || refuse(forbidden->second);
}

// Returns screen elements that show the tool and, if it is worn, a red bar below it. The green part of the bar is the
// tool's condition.
std::vector<HudElement> tool_overlay(const ItemDef& tool, int wear) {
    std::vector<HudElement> overlay;
    // An item without an inventory image, such as a node, is shown by its first tile. If it has no
    // tiles either, the picture is left out.
    const std::string image =
        !tool.inventory_image.empty() || tool.tiles.empty() ? tool.inventory_image : tool.tiles.front().name;
    if (!image.empty())
        overlay.push_back({.type = "image", .position = {0.5, 0.5, 0}, .scale = {15, 15, 0}, .text = image});
    if (wear == 0) return overlay;
    const auto bar = [](const char* colour, int units) {
        return HudElement{.type = "statbar",
                          .position = {0.5, 0.65, 0},
                          .offset = {-320, 0, 0},
                          .size = {32, 32, 0},
                          .text = fmt::format("default_cloud.png^[colorize:{}:256", colour),
                          .number = units};
    };
    // The red bar has the full length, and the green one covers the part that is still good.
    overlay.push_back(bar("#ff0000", CONDITION));
    // One unit stands for MAX_WEAR / 40 of wear. The division rounds down, so a tool with less
    // wear than one unit still shows all 40, and one with ten units of wear shows 30.
    overlay.push_back(bar("#00ff00", CONDITION - wear / (ItemStack::MAX_WEAR / CONDITION)));
    return overlay;
}

// `tool` and `workpiece` are copies, so changes only count once they are written back with
// `set_wielded` and `set`.
void hammer(Cottages& cottages, Pos pos, Actor smith, const std::string& form) {
    Engine& engine = cottages.engine;
    ItemStack tool = smith.wielded();
    if (tool.name != HAMMER) return;
    Inventory& inventory = engine.map.meta(pos).inventory();
    ItemStack workpiece = inventory.get("input", 1);
    if (workpiece.empty()) return cottages.set_form_with_owner(pos, form);
    if (const auto forbidden = cottages.forbid_repair.find(workpiece.name); forbidden != cottages.forbid_repair.end())
        return engine.chat.send(smith.name(), translate(forbidden->second));

    // Shown before the repair, so the bar gives the condition that the tool had when the blow
    // fell. A smith who isn't a player sees nothing but still repairs.
    if (Player* player = smith.player())
        cottages.show_briefly(*player, tool_overlay(engine.content.item(workpiece.name), workpiece.wear));
    // Comes after the overlay, so a whole tool is still shown, but the blow doesn't wear the
    // hammer.
    if (workpiece.wear == 0) return;
    workpiece.wear = std::max(0, workpiece.wear - REPAIRED);
    inventory.set("input", 1, workpiece);
    tool.add_wear(HAMMER_WEAR);
    smith.set_wielded(tool);
}

}  // namespace

// The handlers keep a reference to `cottages`, which must outlive the node's registration. The
// form is built once and copied into them.
void register_anvil(Cottages& cottages) {
    Engine& engine = cottages.engine;

    ItemDef hammer_def;
    hammer_def.description = translate("Steel hammer for repairing tools on the anvil");
    hammer_def.inventory_image = HAMMER_TEXTURE;
    hammer_def.tool_capabilities = {
        .full_punch_interval = 0.8,
        .max_drop_level = 1,
        .groupcaps = {{"cracky", {.times = {{2, 2.0}, {3, 1.2}}, .uses = 30, .maxlevel = 1}}},
        .damage_groups = {{"fleshy", 6}}};
    engine.content.register_tool(HAMMER, hammer_def);

    // The boxes are stacked from the foot at -0.5 to the top at 0.1, each beginning at the height
    // where the one below ends.
    const Piece anvil{.name = "anvil",
                      .description = "anvil",
                      .tiles = {"cottages_stone.png"},
                      .boxes = {{-0.5, -0.5, -0.3, 0.5, -0.4, 0.3},
                                {-0.35, -0.4, -0.25, 0.35, -0.3, 0.25},
                                {-0.3, -0.3, -0.15, 0.3, -0.1, 0.15},
                                {-0.35, -0.1, -0.2, 0.35, 0.1, 0.2}},
                      .groups = "cracky 2"};
    ItemDef def = anvil.def();
    const std::string form = anvil_form();
    cottages.default_.store_things(
        def, {.lists = {{"input", 1}, {"hammer", 1}},
              .infotext = translate("Anvil"),
              .form = form,
              .accepts = [&cottages](Pos pos, const StackMove& move) { return accepts(cottages, pos, move); },
              .may_dig = [&cottages](Pos pos, Actor digger) { return cottages.player_can_dig(pos, digger); }});
    // Gives the whole stack or nothing. Anybody may take the workpiece, but only the owner the
    // hammer.
    def.allow_metadata_inventory_take = [&cottages](Pos pos, const StackMove& move) {
        return move.from == "input" || is_owner(cottages, pos, move.player) ? move.stack.count : 0;
    };
    def.after_place_node = [&cottages, form](Pos pos, Actor placer, const ItemStack&, const Pointed&) {
        NodeMeta& meta = cottages.engine.map.meta(pos);
        // `is_owner` compares with this name, so until it is set the hammer slot isn't tied to the
        // placer.
        meta.set("owner", placer.name());
        meta.set("infotext", translate("Anvil (owned by @1)", {placer.name()}));
        cottages.set_form_with_owner(pos, form);
        return false;
    };
    // Punches with any item arrive here; `hammer` ignores those without the steel hammer.
    def.on_punch = [&cottages, form](Pos pos, Node, Actor puncher, const Pointed&) {
        hammer(cottages, pos, puncher, form);
    };
    engine.content.register_node(anvil.full_name(), def);
}

}  // namespace hearthvale
