// Bread is cut into slices, which are toasted two at a time.
#include <fmt/format.h>

#include "engine/content/recipes.h"
#include "engine/engine.h"
#include "engine/play/rules.h"
#include "engine/world/map.h"
#include "mods/homewares/furniture.h"
#include "mods/homewares/homewares.h"
#include "mods/homewares/modules.h"

namespace hearthvale {
namespace {

// A toaster goes through these four nodes in a circle. Using slices on the empty one loads it, a
// punch starts the toasting, the timer finishes it, and a punch on the finished one hands out the
// toast and leaves the toaster empty.
constexpr const char *EMPTY = "homewares:toaster", *LOADED = "homewares:toaster_with_breadslice",
                     *TOASTING = "homewares:toaster_toasting_breadslice", *DONE = "homewares:toaster_with_toast";
constexpr double SECONDS = 6;

const std::vector<Cuboid> HOUSING = sixteenths({{-5, -8, -3, 5, -1, 3}, {5, -4, -1, 6, -3, 1}});
// The same housing with the lever 3 lower, its box going from -4 down to -7.
const std::vector<Cuboid> PRESSED = sixteenths({{-5, -8, -3, 5, -1, 3}, {5, -7, -1, 6, -6, 1}});
// Two slices stand in the housing, each reaching 2 above its top, from y = -1 to 1.
const std::vector<Cuboid> FILLED = with(HOUSING, sixteenths({{-4, -1, -2, 4, 1, -1}, {-4, -1, 1, 4, 1, 2}}));

// Loads two slices into an empty toaster, and eats one when pointing at anything else. The caller
// gets the changed stack, or an empty result if the toaster can't be loaded.
std::optional<ItemStack> use_slice(Engine& engine, ItemStack stack, Actor user, const Pointed& pointed) {
    // Whether a node is pointed at has to be tested first, since only then is there a position to
    // look up.
    if (!pointed.is_node() || engine.map.name(pointed.under) != EMPTY)
        return engine.rules.eat(2, {}, stack, user, pointed);
    // A single slice or a protected toaster ends here: nothing is taken, and the slice isn't eaten
    // either.
    if (engine.rules.refuses(pointed.under, user.name()) || stack.count < 2) return {};
    stack.take(2);
    // Taking over param2 keeps the toaster facing the same way.
    engine.map.set(pointed.under, Node(engine.content.id(LOADED), engine.map.get(pointed.under).param2));
    return stack;
}

void add_items(Engine& engine) {
    ItemDef slice;
    slice.description = translate("Slice of Bread");
    slice.inventory_image = "hwr_breadslice.png";
    slice.groups = {{"flammable", 2}};
    slice.on_use = [&engine](ItemStack stack, Actor user, const Pointed& pointed) {
        return use_slice(engine, std::move(stack), user, pointed);
    };
    engine.content.register_craftitem("homewares:breadslice", slice);

    ItemDef toast;
    toast.description = translate("Toast");
    toast.inventory_image = "hwr_toast.png";
    toast.groups = {{"flammable", 2}};
    toast.on_use = engine.rules.eating(3);
    engine.content.register_craftitem("homewares:toast", toast);

    // The knife is replaced by itself and so survives the crafting. One bread gives two slices,
    // just enough for one load.
    engine.recipes.add({.type = "shapeless",
                        .output = "homewares:breadslice 2",
                        .recipe = {{"farming:bread", "homewares:knife"}},
                        .replacements = {{"homewares:knife", "homewares:knife"}}});
}

}  // namespace

void register_toaster(Homewares& homewares) {
    Engine& engine = homewares.engine;
    Map& map = engine.map;
    add_items(engine);

    // The empty toaster needs no handler of its own, because loading starts from the slice's
    // on_use.
    homewares.add({"toaster", "Toaster", "hwr_toas_*.png", HOUSING});

    // The states of a toaster in use. Only the one with toast can be dug.
    const auto full = [](ItemDef& def) {
        def.walkable = false;
        def.is_ground_content = false;
    };
    const char* const hidden = "not_in_creative_inventory 1";
    homewares.add({"toaster_with_breadslice", translate("Toaster with Breadslice"),
                   "hwr_toas_top_bread.png hwr_toas_bottom.png hwr_toas_right_bread.png hwr_toas_left_bread.png "
                   "hwr_toas_back_bread.png hwr_toas_front_bread.png",
                   FILLED, hidden},
                  [&](ItemDef& def) {
                      full(def);
                      def.diggable = false;
                      def.on_punch = [&](Pos pos, Node, Actor, const Pointed&) {
                          // Setting the node is enough to begin toasting, as the on_construct of
                          // the toasting state starts the timer.
                          map.set(pos, Node(engine.content.id(TOASTING), map.get(pos).param2));
                          engine.feed.play({"toaster"}, {.at = pos, .distance = 5});
                      };
                  });
    homewares.add({"toaster_toasting_breadslice", translate("Toaster Toasting Slice of Bread"),
                   "hwr_toas_top_bread_on.png hwr_toas_bottom.png hwr_toas_right_bread.png "
                   "hwr_toas_left_toast_side.png hwr_toas_back_side.png hwr_toas_front_side.png",
                   PRESSED, hidden},
                  [&](ItemDef& def) {
                      full(def);
                      def.diggable = false;
                      // Blasts throw out toasters while they toast, and players place them again.
                      def.on_construct = [&map](Pos pos) { map.start_timer(pos, SECONDS); };
                      // One run finishes the toast, so the timer isn't repeated.
                      def.on_timer = [&homewares](Pos pos, double) {
                          homewares.become(pos, DONE);
                          return false;
                      };
                  });
    homewares.add({"toaster_with_toast", translate("Toaster with Toast"),
                   "hwr_toas_top_toast.png hwr_toas_bottom.png hwr_toas_right_toast.png hwr_toas_left_toast.png "
                   "hwr_toas_back_toast.png hwr_toas_front_toast.png",
                   FILLED, fmt::format("snappy 3, {}", hidden)},
                  [&](ItemDef& def) {
                      full(def);
                      def.on_punch = [&homewares](Pos pos, Node, Actor puncher, const Pointed&) {
                          // Two pieces, one for each slice that use_slice took.
                          const ItemStack toast("homewares:toast", 2);
                          Inventory* const inventory = puncher.inventory();
                          // A puncher without an inventory, or with no room for both pieces,
                          // changes nothing, and the toast waits in the toaster. The toaster is
                          // emptied only after the toast has been handed over, so none gets lost.
                          if (!inventory || !inventory->room_for("main", toast)) return;
                          inventory->add("main", toast);
                          homewares.become(pos, EMPTY);
                      };
                  });
}

}  // namespace hearthvale
