/*
 * Registers the beehive, which fills with honey by day when enough flowers grow near it, and a
 * honey block. A periodic action calls `make_honey`, which adds to the inventory in the hive's
 * metadata; players can take from that list but put nothing in.
 */
#include "engine/base/clock.h"
#include "engine/objects/players.h"
#include "engine/world/block_actions.h"
#include "engine/world/node_meta.h"
#include "mods/default/default.h"
#include "mods/mobs_animal/behaviour.h"

namespace hearthvale {
namespace {

constexpr int FULL = 12;
constexpr int STING = 4;
constexpr std::size_t FLOWERS = 4;  // the bees of a hive make honey only with this many around it

// Adds at most one honey per call. The tests run from cheap to costly, so the search for flowers
// comes last.
void make_honey(Engine& engine, Pos hive) {
    const double time = engine.clock.time_of_day() * 24000;
    if (time < 5500 || time > 18500) return;
    Inventory& inventory = engine.map.meta(hive).inventory();
    if (inventory.get("beehive", 1).count >= FULL) return;
    // The box spans 9 by 7 by 9 nodes with the hive in the middle. A flower with a node on top of
    // it does not count.
    const Pos reach{4, 3, 4};
    if (engine.map.find_under_air({hive - reach, hive + reach}, {"group:flower"}).size() >= FLOWERS)
        inventory.add("beehive", "mobs:honey");
}

}  // namespace

void register_beehives(Mobs& mobs, Default& default_) {
    Engine& engine = mobs.engine;
    ItemDef hive;
    hive.description = translate("Beehive");
    hive.drawtype = DrawType::plantlike;
    hive.tiles = {"mobs_beehive.png"};
    hive.inventory_image = "mobs_beehive.png";
    hive.paramtype = ParamType::light;
    hive.sunlight_propagates = true;
    hive.groups = parse_groups("oddly_breakable_by_hand 3, flammable 1, disable_suffocation 1");
    hive.sounds = node_sound_defaults();
    // `accepts` refuses every move into the list; the honey gets there through `make_honey`, which
    // writes to the inventory directly.
    default_.store_things(hive,
                          {.lists = {{"beehive", 1}},
                           .form = "size[8,6]image[3,0.8;0.8,0.8;mobs_bee_inv.png]list[node;beehive;4,0.5;1,1;]" +
                                   default_.player_slots(1.9, 3) + "quick_move[node;beehive]quick_move[player;main]",
                           .accepts = [](Pos, const StackMove&) { return false; }});
    // One hive in four comes with a bee when it is placed.
    hive.after_place_node = [&engine](Pos pos, Actor, const ItemStack&, const Pointed&) {
        if (engine.random.one_in(4)) engine.objects.add("mobs_animal:bee", pos);
        return false;
    };
    hive.on_punch = [](Pos, Node, Actor puncher, const Pointed&) {
        // The puncher may be something other than a player, in which case nobody is stung.
        if (Player* stung = puncher.player()) stung->suffer(STING, "sting");
    };
    engine.content.register_node("mobs:beehive", hive);
    engine.actions.add(PeriodicAction{
        .label = "Honey",
        .nodenames = {"mobs:beehive"},
        .interval = 12,
        .chance = 6,
        .catch_up = false,
        .action = [&engine](Pos pos, Node, int) { make_honey(engine, pos); },
    });

    ItemDef block;
    block.description = translate("Honey Block");
    block.tiles = {"mobs_honey_block.png"};
    block.groups = parse_groups("snappy 3, flammable 2");
    block.sounds = node_sound_dirt_defaults();
    engine.content.register_node("mobs:honey_block", block);
}

}  // namespace hearthvale
