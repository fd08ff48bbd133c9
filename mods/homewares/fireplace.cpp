/*
 * Burns the fuel in fireplaces. Once a second, a periodic action calls burn() for each cold or lit
 * fireplace. All progress is in the node's metadata: fuel_totaltime is the burning time of the
 * current piece and fuel_time the part already used. While the second is smaller there is a fire,
 * and otherwise the next piece is taken or the fire goes out.
 */
#include <fmt/format.h>

#include "engine/content/recipes.h"
#include "engine/engine.h"
#include "engine/world/block_actions.h"
#include "mods/default/default.h"
#include "mods/homewares/furniture.h"
#include "mods/homewares/homewares.h"
#include "mods/homewares/modules.h"

namespace hearthvale {
namespace {

constexpr const char *COLD = "homewares:fireplace", *LIT = "homewares:fireplace_on";
// A stick with a burning time of 1 thus lasts four seconds.
constexpr double STEP = 0.25;  // seconds of the fuel's burning time that are used up in one second

void burn(Homewares& homewares, Pos pos, Node node) {
    Engine& engine = homewares.engine;
    NodeMeta& meta = engine.map.meta(pos);
    // A new fireplace starts with 0 for both, so its first run finds nothing burning and looks for
    // fuel.
    for (const char* key : {"fuel_totaltime", "fuel_time"})
        if (meta.text(key).empty()) meta.set(key, 0.0);

    const double total = meta.number("fuel_totaltime");
    double burnt = meta.number("fuel_time");
    if (burnt < total) meta.set("fuel_time", burnt += STEP);
    // Checked again after the step, so that the run that uses up a piece also takes the next one,
    // and the fire doesn't go out in between.
    if (burnt < total) {
        engine.feed.play({"fire_small", 0.07});
        // Rounding down keeps the text from showing 100% while there is still fuel burning.
        meta.set("infotext", fmt::format("Fireplace active: {:.0f}%", std::floor(burnt / total * 100)));
        if (node.id != engine.content.id(LIT)) homewares.become(pos, LIT);
        return;
    }

    // The changed stack has to be written back below, or the piece would burn without being used
    // up.
    ItemStack fuel = meta.inventory().get("fuel", 1);
    const double next = engine.recipes.fuel(fuel).seconds;
    // The piece is only taken here. A cold fireplace is lit by the next run, a second later.
    if (next > 0) {
        meta.set("fuel_totaltime", next);
        meta.set("fuel_time", 0.0);
        fuel.take();
        meta.inventory().set("fuel", 1, fuel);
    } else if (node.id == engine.content.id(LIT)) {
        // A cold fireplace without fuel is left alone and keeps its text.
        meta.set("infotext", "Put more wood in the fireplace!");
        homewares.become(pos, COLD);
    }
}

}  // namespace

void register_fireplace(Homewares& homewares) {
    // Both states get the same lists and form, as the stored items stay when one turns into the
    // other.
    const auto store = [&](ItemDef& def) {
        homewares.default_.store_things(def, {.lists = {{"fuel", 1}, {.name = "main", .slots = 16, .used = false}},
                                              .infotext = "Fireplace",
                                              .form = homewares.fireplace_formspec});
    };
    homewares.add({.name = "fireplace",
                   .description = "Fireplace",
                   .tiles = "default_brick.png xpanes_bar.png",
                   .groups = "cracky 2, oddly_breakable_by_hand 6, furniture 1",
                   .mesh = "FM_fireplace_off.obj"},
                  store);
    homewares.add({.name = "fireplace_on",
                   .description = "Fireplace",
                   .tiles = "default_brick.png xpanes_bar.png default_tree.png fire_basic_flame_animated.png",
                   .groups = "cracky 2, oddly_breakable_by_hand 3, furniture 1",
                   .state_of = "fireplace",
                   .mesh = "FM_fireplace_on.obj",
                   .light = Default::LIGHT_MAX},
                  [&](ItemDef& def) {
                      // The flames have to stay the last tile, since that is the one animated
                      // here.
                      def.tiles.back().animation = {16, 16, 1};
                      store(def);
                      def.on_construct = {};  // a fireplace keeps its metadata when it is lit
                  });
    homewares.engine.actions.add(
        PeriodicAction{.label = "Burn what lies in fireplaces",
                       .nodenames = {COLD, LIT},
                       .interval = 1,
                       .action = [&homewares](Pos pos, Node node, int) { burn(homewares, pos, node); }});
}

}  // namespace hearthvale
