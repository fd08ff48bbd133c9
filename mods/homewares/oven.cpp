/*
 * Turns the item in the input slot into the result of its recipe, one item at every third run of a
 * node timer. A change in the store calls start, which starts the timer if the input has a recipe.
 * Each run goes through tick, which counts in the node's metadata, lets cook_item convert an item
 * when the count is due, and redraws the form with the height of the fire. The recipes are shared
 * by all ovens, while count, form and inventory belong to the single node.
 */
#include <fmt/format.h>

#include "engine/engine.h"
#include "engine/play/chat.h"
#include "engine/world/map.h"
#include "mods/default/default.h"
#include "mods/homewares/furniture.h"
#include "mods/homewares/homewares.h"
#include "mods/homewares/modules.h"

namespace hearthvale {
namespace {

constexpr int TICKS = 3;  // runs of the timer, one a second, until an item is done

std::string oven_form(int ticks) {
    std::string fire = "default_furnace_fire_bg.png";
    // The division is in whole numbers: one tick of three shows 33 percent of the flame and two
    // show 66. At 0 only the background is left.
    if (ticks > 0) fire += fmt::format("^[lowpart:{}:default_furnace_fire_fg.png", 100 * ticks / TICKS);
    return fmt::format(
        "size[8,5]label[0,0;Oven]label[1,0.5;Uncooked Food]list[node;input;1.5,1;1,1;]image[3.5,1;1,1;{}]"
        "label[5,0.5;Cooked Food]list[node;output;5.5,1;1,1;]list[player;main;0,2.2;8,2;]"
        "exit_button[2.5,4.3;3,1;;CLOSE]",
        fire);
}

// Cooks one item, if there is room for the result.
void cook_item(const Oven& oven, Inventory& inventory) {
    const auto recipe = oven.recipes.find(inventory.get("input", 1).name);
    // Nothing has changed yet at this point, so an item without a recipe or a full output keeps
    // the input whole. With a full output, tick tries again three runs later.
    if (recipe == oven.recipes.end() || !inventory.room_for("output", recipe->second)) return;
    inventory.add("output", recipe->second);
    inventory.remove("input", ItemStack(recipe->first, 1));
}

bool tick(Homewares& homewares, Pos pos) {
    NodeMeta& meta = homewares.engine.map.meta(pos);
    // Read before cooking, so the run that uses up the last item still asks for another one. That
    // next run finds the slot empty, sets the count back to 0 and ends the timer.
    const bool cooks = !meta.inventory().empty("input");
    const int time = meta.integer("cooking_time") + 1;
    if (time % TICKS == 0) {
        if (cooks)
            cook_item(homewares.oven, meta.inventory());
        else
            homewares.engine.chat.send_all("Oven cooked nothing because there was nothing to cook.");
    }
    meta.set("formspec", oven_form(cooks ? time % TICKS : 0));
    // The count isn't reset after an item: it goes on to 4, and 4 % 3 = 1 begins the next round.
    meta.set("cooking_time", cooks ? time : 0);
    return cooks;
}

}  // namespace

void register_oven(Homewares& homewares) {
    homewares.oven.register_recipe("default:ice", "default:water_source");

    Engine& engine = homewares.engine;
    // A reference, so the handlers below also see recipes that are registered later.
    const Oven& oven = homewares.oven;
    const auto start = [&engine, &oven](Pos pos, const StackMove&) {
        NodeMeta& meta = engine.map.meta(pos);
        if (!oven.recipes.contains(meta.inventory().get("input", 1).name)) return;
        meta.set("formspec", oven_form(0));
        engine.map.start_timer(pos, 1);
    };
    homewares.add(
        {.name = "oven",
         .description = "Oven",
         .tiles = "hwr_oven_*.png",
         .boxes = sixteenths(
             {{-8, 6, -8, 8, 8, 8}, {-8, -8, -6, 8, 6, 8}, {-7, -6, -7, 7, 3, -6}, {-6, 3.5, -7.5, 6, 4.5, -6}}),
         .groups = "cracky 2, tubedevice 1, tubedevice_receiver 1"},
        [&](ItemDef& def) {
            def.is_ground_content = false;
            homewares.default_.store_things(
                def, {.lists = {{"input", 1}, {"output", 1}},
                      .form = oven_form(0),
                      .accepts = [&oven](Pos, const StackMove& move) { return oven.recipes.contains(move.stack.name); },
                      .on_change = start,
                      .blast = Store::hands_out});
            def.on_timer = [&homewares](Pos pos, double) { return tick(homewares, pos); };
        });
}

}  // namespace hearthvale
