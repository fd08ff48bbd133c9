// Threshing floors and hand mills, which make straw, seeds and flour of wheat.
#include <fmt/format.h>

#include "engine/base/random.h"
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

constexpr const char *WHEAT = "farming:wheat", *SEED = "farming:seed_wheat", *STRAW_MAT = "cottages:straw_mat";
constexpr const char *WHEAT_TEXTURE = "farming_wheat.png", *SEED_TEXTURE = "farming_wheat_seed.png";
constexpr const char* STICK_TEXTURE = "default_stick.png";
// The trailing ^ lays the texture that follows over the wood, so `ON_WOOD` has to be followed by a
// texture name. `WOOD` is the plain one.
const std::string WOOD = "cottages_junglewood.png", ON_WOOD = "cottages_junglewood.png^";

// Makes a node a machine. Its placer keeps it for himself until he shares it. `store.form` is the form without an
// owner's name.
void make_machine(Cottages& cottages, ItemDef& def, const std::string& thing, Store store) {
    // The form is copied first, because `store` is moved away below while the placement handler
    // still needs the text.
    const std::string form = store.form;
    store.infotext = translate("Public " + thing);
    // A machine that appears without a placer stays public. When a player places one,
    // `after_place_node` overwrites this with "private" and an owner.
    store.on_construct = [&cottages](Pos pos) { cottages.engine.map.meta(pos).set("public", "public"); };
    store.may_use = [&cottages](Pos pos, Actor player) { return cottages.player_can_use(pos, player); };
    store.may_dig = [&cottages](Pos pos, Actor digger) { return cottages.player_can_dig(pos, digger); };
    cottages.default_.store_things(def, std::move(store));

    def.after_place_node = [&cottages, thing, form](Pos pos, Actor placer, const ItemStack&, const Pointed&) {
        NodeMeta& meta = cottages.engine.map.meta(pos);
        // The owner is written before the form is set, because `set_form_with_owner` gets just the
        // position and the bare form, not the name.
        meta.set("owner", placer.name());
        meta.set("public", "private");
        meta.set("infotext", translate("Private " + thing + " (owned by @1)", {placer.name()}));
        cottages.set_form_with_owner(pos, form);
        return false;
    };
    // The button made by `public_button` arrives here. `thing` goes along so that the machine can
    // be named again in its text.
    def.on_receive_fields = [&cottages, thing](Pos pos, const std::string&, const Fields& fields, Actor sender) {
        cottages.switch_public(pos, fields, sender, thing);
    };
}

// ---- The threshing floor

std::string threshing_form() {
    // The names and sizes of the lists have to match those in `register_threshing_floor`: 2 by 1
    // slots for the harvest, and 2 by 2 each for straw and seeds. Below them are the first 16
    // slots of the player.
    return "size[8.5,5.7]" + form_label("0,0", "Threshing floor") + public_button("6.5,0") +
           form_label("0,0.6", "Harvested wheat:") + "list[node;harvest;0,1.1;2,1;]" +
           fmt::format("image[2.1,1.1;1,1;{}]image[2.1,2.1;1,1;{}]", WHEAT_TEXTURE, STICK_TEXTURE) +
           form_label("3.5,0.6", "Straw:") + "list[node;straw;3.5,1.1;2,2;]" +  //
           form_label("6,0.6", "Seeds:") + "list[node;seeds;6,1.1;2,2;]" +
           form_label("0,3.2", "Punch threshing floor with a stick") +
           form_label("4,3.2", "to get straw and seeds from wheat.") + "list[player;main;0,3.7;8,2;]";
}

// Returns screen elements that show how much wheat is left, and how much straw and how many seeds have been won.
std::vector<HudElement> harvest_overlay(int left, int won) {
    // Positions are fractions of the screen, so 0.5, 0.5 is its centre. Each text below shares the
    // position of the picture that it belongs to.
    const auto image = [](double x, double y, double scale, const std::string& texture) {
        return HudElement{.type = "image", .position = {x, y, 0}, .scale = {scale, scale, 0}, .text = texture};
    };
    const auto text = [](double x, double y, const std::string& said) {
        return HudElement{
            .type = "text", .position = {x, y, 0}, .scale = {100, 100, 0}, .text = said, .number = 0x00CC00};
    };
    const std::string amount = fmt::format("+ {}", won);
    // When no wheat is left, its picture becomes bare wood, with the number 0 on it. A single
    // amount serves for straw and seeds, since each wheat gives one of both.
    return {image(0.5, 0.5, 38, WOOD + "^[colorize:#888888:128"),
            image(0.4, 0.5, 15, left > 0 ? ON_WOOD + WHEAT_TEXTURE : WOOD),
            image(0.6, 0.35, 15, ON_WOOD + STRAW),
            image(0.6, 0.65, 15, ON_WOOD + SEED_TEXTURE),
            text(0.4, 0.5, std::to_string(left)),
            text(0.6, 0.35, amount + " straw"),
            text(0.6, 0.65, amount + " seeds")};
}

// Turns wheat into equal numbers of straw mats and seeds, one batch for each punch. A punch by
// somebody who may not use the floor, or without an item of the group "stick", does nothing and
// gives no message.
void thresh(Cottages& cottages, Pos pos, Actor puncher, const std::string& form) {
    Engine& engine = cottages.engine;
    if (!cottages.player_can_use(pos, puncher)) return;
    if (!engine.content.item(puncher.wielded().name).groups.contains("stick")) return;

    Inventory& inventory = engine.map.meta(pos).inventory();
    int wheat = 0;
    // Both harvest slots are added up. Empty slots are skipped first, since their name isn't that
    // of wheat and they would spoil the test.
    bool only_wheat = true;
    for (const ItemStack& stack : inventory.list("harvest")) {
        if (stack.empty()) continue;
        only_wheat &= stack.name == WHEAT;
        wheat += stack.count;
    }
    if (wheat == 0 || !only_wheat) return cottages.set_form_with_owner(pos, form);

    // A punch threshes 10 plus a random number, but no more than there is. With 25 wheat, a draw
    // of 5 threshes 15 and leaves 10; a draw of 20 would allow 30, so all 25 go.
    const int threshed = std::min(wheat, 10 + engine.random.between(0, 30));
    const ItemStack straw(STRAW_MAT, threshed), seeds(SEED, threshed);
    // Room for both products is checked before anything changes. If either list is too full, the
    // wheat stays and neither product is added.
    if (!inventory.room_for("straw", straw) || !inventory.room_for("seeds", seeds)) return;
    inventory.add("straw", straw);
    inventory.add("seeds", seeds);
    inventory.remove("harvest", ItemStack(WHEAT, threshed));
    // The overlay needs a real player. For another puncher the pointer is null, and the threshing
    // has still been done.
    if (Player* player = puncher.player()) cottages.show_briefly(*player, harvest_overlay(wheat - threshed, threshed));
}

void register_threshing_floor(Cottages& cottages) {
    const Piece floor{.name = "threshing_floor",
                      .description = "threshing floor",
                      .tiles = {ON_WOOD + WHEAT_TEXTURE, WOOD, ON_WOOD + STICK_TEXTURE},
                      .boxes = {{-0.5, -0.5, -0.5, 0.5, -0.4, 0.5},
                                {-0.5, -0.4, -0.5, -0.45, -0.2, 0.5},
                                {0.45, -0.4, -0.5, 0.5, -0.2, 0.5},
                                {-0.45, -0.4, -0.5, 0.45, -0.2, -0.45},
                                {-0.45, -0.4, 0.45, 0.45, -0.2, 0.5}},
                      .outline = Cuboid{-0.5, -0.5, -0.5, 0.5, -0.2, 0.5},
                      .groups = "cracky 2, choppy 2"};
    ItemDef def = floor.def();
    const std::string form = threshing_form();
    make_machine(cottages, def, floor.description,
                 {.lists = {{"harvest", 2}, {"straw", 4}, {"seeds", 4}},
                  .form = form,
                  .accepts = [](Pos, const StackMove& move) {
                      // From outside, just wheat gets in, and just into the harvest list. A stack
                      // from one of the floor's own lists may go to any other, so straw or seeds
                      // can end up among the harvest; this is why `thresh` looks for other items.
                      return !move.from.empty() || (move.to == "harvest" && move.stack.name == WHEAT);
                  }});
    def.on_punch = [&cottages, form](Pos pos, Node, Actor puncher, const Pointed&) {
        thresh(cottages, pos, puncher, form);
    };
    cottages.engine.content.register_node(floor.full_name(), def);
}

// ---- The hand mill

std::string mill_form() {
    // The sizes match the lists in `register_mill`: one slot for seeds and 2 by 2 for flour. The
    // player's part shows 32 slots.
    return "size[8,8]" + form_label("0,0", "Mill") + public_button("6.2,0") +
           fmt::format("image[0,1.5;1,1;{}]", SEED_TEXTURE) + form_label("1,1", "Wheat seeds:") +
           "list[node;seeds;1,1.5;1,1;]" +                                //
           form_label("4,1", "Flour:") + "list[node;flour;4,1.5;2,2;]" +  //
           form_label("0,3.5", "Punch this hand-driven mill") +
           form_label("3.5,3.5", "to convert wheat seeds into flour.") + "list[player;main;0,4;8,4;]";
}

// Grinds part of the seeds with each punch and turns the mill a step. Unlike the threshing floor
// it needs no tool in the hand.
void grind(Cottages& cottages, Pos pos, Actor puncher, const std::string& form) {
    Engine& engine = cottages.engine;
    if (!cottages.player_can_use(pos, puncher)) return;
    Inventory& inventory = engine.map.meta(pos).inventory();
    const ItemStack grain = inventory.get("seeds", 1);
    const auto product = cottages.handmill_product.find(grain.name);
    // Both cases end here, before `product` is dereferenced. An empty slot just refreshes the
    // form, while an item without a product also gets the message. Such an item can come from the
    // flour list, since moves within the mill are accepted.
    if (grain.empty() || product == cottages.handmill_product.end()) {
        if (!grain.empty()) engine.chat.send(puncher.name(), "Nothing happens...");
        return cottages.set_form_with_owner(pos, form);
    }

    // With a draw of 4, up to 5 seeds are ground. From 12 seeds that leaves 7; from 3 seeds all
    // are ground, and the message speaks of the last one.
    const int most = 1 + engine.random.between(cottages.handmill_min_per_turn, cottages.handmill_max_per_turn);
    const int ground = std::min(grain.count, most), left = grain.count - ground;
    ItemStack flour(product->second);
    // The product is a stack for one seed, so its count is multiplied: a product of 2 and 5 ground
    // seeds give 10.
    flour.count *= ground;
    // Without room for the whole result nothing is ground, and the mill doesn't turn.
    if (!inventory.room_for("flour", flour)) return;
    inventory.add("flour", flour);
    inventory.remove("seeds", ItemStack(grain.name, ground));

    const std::string& name = engine.content.item(grain.name).description;
    engine.chat.send(puncher.name(),
                     left > 0 ? translate("You have ground a @1 (@2 are left).", {name, std::to_string(left)})
                              : translate("You have ground the last @1.", {name}));
    // The facing runs 0, 1, 2, 3 and back to 0, a quarter turn for each successful punch. Swapping
    // keeps the metadata, which holds the inventory and the owner.
    const Node mill = engine.map.get(pos);
    engine.map.swap(pos, Node(mill.id, mill.param2 < 3 ? mill.param2 + 1 : 0));
}

void register_mill(Cottages& cottages) {
    const Piece mill{.name = "handmill",
                     .description = "mill, powered by punching",
                     .tiles = {"cottages_stone.png"},
                     .outline = Cuboid{-0.5, -0.5, -0.5, 0.5, 0.25, 0.5},
                     .groups = "cracky 2",
                     .turns = true};
    ItemDef def = mill.def();
    def.drawtype = DrawType::mesh;
    def.mesh = "cottages_handmill.obj";
    def.paramtype = ParamType::light;
    // The mesh has no boxes to collide with, so the outline, which ends at 0.25, serves for that
    // too.
    def.collision_box = def.selection_box;
    const std::string form = mill_form();
    make_machine(cottages, def, mill.description,
                 {.lists = {{"seeds", 1}, {"flour", 4}},
                  .form = form,
                  .accepts = [&products = cottages.handmill_product](Pos, const StackMove& move) {
                      // The products are looked up at the time of the move, through a reference,
                      // so a grain that is added to them later is accepted as well.
                      return !move.from.empty() || (move.to == "seeds" && products.contains(move.stack.name));
                  }});
    def.on_punch = [&cottages, form](Pos pos, Node, Actor puncher, const Pointed&) {
        grind(cottages, pos, puncher, form);
    };
    cottages.engine.content.register_node(mill.full_name(), def);
}

}  // namespace

void register_grain(Cottages& cottages) {
    register_threshing_floor(cottages);
    register_mill(cottages);

    Registry& content = cottages.engine.content;
    std::vector<Piece> straw{{.name = "straw_bale",
                              .description = "straw bale",
                              .tiles = {BALE},
                              .boxes = {BALE_BOX},
                              .groups = HAY,
                              .sounds = node_sound_leaves_defaults,
                              .turns = false}};
    // Straw of the farming mod takes the place of our own, and the old name leads to it. The check
    // sees just the nodes registered so far, so farming has to come first.
    if (content.is_node("farming:straw"))
        content.register_alias("cottages:straw", "farming:straw");
    else
        straw.push_back({.name = "straw",
                         .description = "straw",
                         .tiles = {STRAW},
                         .groups = HAY,
                         .sounds = node_sound_leaves_defaults});
    register_pieces(content, straw);
}

}  // namespace hearthvale
