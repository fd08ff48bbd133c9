/*
 * Registers the furniture of a cottage: beds, a bench, mats, a table, a stovepipe, a washing
 * place, a shelf and chests. Each is described as a `Piece` and turned into a node definition, and
 * the groups differ in what they add to it before it is registered. Seats and mats get a seat mark
 * and a resting pose, and a right-click on them goes to `Cottages` for sitting or sleeping. The
 * shelf and the chests get their inventory and form through `default_.store_things`. The plain
 * furniture keeps no state; the washing place just looks at the node below it.
 */
#include <fmt/format.h>

#include "engine/engine.h"
#include "engine/play/chat.h"
#include "engine/world/map.h"
#include "mods/cottages/cottages.h"
#include "mods/cottages/modules.h"
#include "mods/cottages/piece.h"
#include "mods/default/default.h"

namespace hearthvale {
namespace {

constexpr const char* WOODEN = "snappy 1, choppy 2, oddly_breakable_by_hand 2, flammable 3";
constexpr const char *BED_SIDE = "cottages_beds_bed_side.png", *MAT = "cottages_sleepingmat.png";

// The outline of a bed ends at 0.3, the top of the mattress. The posts and boards at its ends rise
// to 0.5, so they stick out of the outline.
const Cuboid MATTRESS{-0.5, 0, -0.5, 0.5, 0.3, 0.5};
const Cuboid BED{-0.5, -0.5, -0.5, 0.5, 0.3, 0.5};
// A mat is 1/16 of a node thick: -0.5 + 0.0625 = -0.4375. The pillow of the second sleeping mat
// starts at this height, so a change here has to move the pillow too.
const Cuboid THIN_MAT{-0.48, -0.5, -0.48, 0.48, -0.4375, 0.48};

// ---- Seats and beds

void register_seats(Cottages& cottages) {
    Registry& content = cottages.engine.content;
    const Seats& places = cottages.default_.player_api.seats;
    // A seat in use answers false to a rotation, and a free one gives no answer of its own. The
    // lambda refers to the seats of the player API and not to the local name `places`, so it still
    // works after this function has returned.
    const auto turn = [&places](Pos pos, Node, Actor, RotateMode, int) {
        return places.user(pos) ? std::optional(false) : std::nullopt;
    };
    const auto sit = [&cottages](Pos pos, Node node, Actor clicker) { cottages.sit_on_bench(pos, node, clicker); };
    const auto sleep = [&cottages](Pos pos, Node node, Actor clicker) { cottages.sleep_in_bed(pos, node, clicker); };
    // Both halves of a bed share the outline and the click handler; `rest.on` tells them apart.
    // The board of the bench spans 0.1 to 0.5 on the z axis, and its `forward` of 0.3 is the
    // middle of that.
    const Piece seats[] = {
        {.name = "bed_foot",
         .description = "Bed (foot region)",
         .tiles = {"cottages_beds_bed_top_bottom.png", FURNITURE, BED_SIDE},
         .boxes = {MATTRESS,
                   {-0.5, -0.5, -0.5, -0.4, 0.5, -0.4},
                   {0.4, -0.5, -0.5, 0.5, 0.5, -0.4},
                   {-0.4, 0.3, -0.5, 0.4, 0.5, -0.4}},
         .outline = BED,
         .groups = WOODEN,
         .sounds = node_sound_wood_defaults,
         .on_rightclick = sleep,
         .rest = {.on = Rest::On::bed_foot, .height = 1.4}},
        {.name = "bed_head",
         .description = "Bed (head region)",
         .tiles = {"cottages_beds_bed_top_top.png", FURNITURE, "cottages_beds_bed_side_top_r.png",
                   "cottages_beds_bed_side_top_l.png", FURNITURE, BED_SIDE},
         .boxes = {MATTRESS,
                   {-0.5, -0.5, 0.4, -0.4, 0.5, 0.5},
                   {0.4, -0.5, 0.4, 0.5, 0.5, 0.5},
                   {-0.4, 0.3, 0.4, 0.4, 0.5, 0.5}},
         .outline = BED,
         .groups = WOODEN,
         .sounds = node_sound_wood_defaults,
         .on_rightclick = sleep,
         .rest = {Rest::On::bed_head}},
        {.name = "bench",
         .description = "simple wooden bench",
         .tiles = {PLANKS},
         .boxes = {{-0.5, -0.15, 0.1, 0.5, -0.05, 0.5},
                   {-0.4, -0.5, 0.2, -0.3, -0.15, 0.4},
                   {0.3, -0.5, 0.2, 0.4, -0.15, 0.4}},
         .outline = Cuboid{-0.5, -0.5, 0, 0.5, 0, 0.5},
         .groups = WOODEN,
         .sounds = node_sound_wood_defaults,
         .on_rightclick = sit,
         .rest = {.on = Rest::On::seat, .forward = 0.3}},
    };
    for (const Piece& seat : seats) {
        ItemDef def = seat.def();
        // The mark and the pose are kept as extra fields of the definition, so they have to be set
        // before it is registered. A new kind of seat needs both.
        places.is_seat.set(def, true);
        places.rest.set(def, seat.rest);
        def.on_rotate = turn;
        content.register_node(seat.full_name(), def);
    }

    // The outline of both sleeping mats ends at -0.375, the top of the pillow, so the mat without
    // a pillow has the same one.
    const Cuboid outline{-0.48, -0.5, -0.48, 0.48, -0.375, 0.48};
    const Piece mats[] = {
        {.name = "sleeping_mat",
         .description = "sleeping mat",
         .tiles = {MAT},
         .boxes = {THIN_MAT},
         .outline = outline,
         .groups = "snappy 3",
         .sounds = node_sound_leaves_defaults,
         .on_rightclick = sleep,
         .rest = {Rest::On::bed_foot}},
        {.name = "sleeping_mat_head",
         .description = "sleeping mat with pillow",
         .tiles = {MAT},
         .boxes = {THIN_MAT, {-0.34, -0.4375, -0.12, 0.34, -0.375, 0.34}},
         .outline = outline,
         .groups = "snappy 3",
         .sounds = node_sound_leaves_defaults,
         .on_rightclick = sleep,
         .rest = {Rest::On::bed_head}},
        {.name = "straw_mat",
         .description = "layer of straw",
         .tiles = {STRAW},
         .boxes = {{-0.48, -0.5, -0.48, 0.48, -0.45, 0.48}},
         .outline = Cuboid{-0.48, -0.5, -0.48, 0.48, -0.25, 0.48},
         .groups = HAY,
         .sounds = node_sound_leaves_defaults,
         .on_rightclick = sleep,
         .rest = {Rest::On::bed_foot}},
    };
    for (const Piece& mat : mats) {
        ItemDef def = mat.def();
        // The item shows the texture of the first tile as its picture, so a mat needs at least one
        // tile.
        def.inventory_image = def.wield_image = mat.tiles.front().name;
        def.sunlight_propagates = true;
        // Of the three mats, just the one with the pillow is solid. The comparison uses the short
        // name of the piece, not the full name under which it is registered.
        def.walkable = mat.name == "sleeping_mat_head";
        places.is_seat.set(def, true);
        places.rest.set(def, mat.rest);
        content.register_node(mat.full_name(), def);
    }
}

// ---- Tables, stovepipes and washing places

void register_plain_furniture(Engine& engine) {
    const auto wash = [&engine](Pos pos, Node, Actor clicker) {
        // Just the node directly below counts, and it must be one of these two kinds of water.
        // Washing changes nothing in the world; the player gets a message either way.
        const std::string& below = engine.map.name(pos.below());
        const bool water = below == "default:water_source" || below == "default:water_flowing";
        engine.chat.send(clicker.name(),
                         water ? translate("You feel much cleaner after some washing.")
                               : translate("Sorry. This washing place is out of water. Please place it above water!"));
    };
    const Piece furniture[] = {
        {.name = "table",
         .description = "table",
         .tiles = {PLANKS},
         .boxes = {{-0.1, -0.5, -0.1, 0.1, 0.3, 0.1}, {-0.5, 0.4, -0.5, 0.5, 0.48, 0.5}},
         .outline = Cuboid{-0.5, -0.5, -0.5, 0.5, 0.4, 0.5}},
        {.name = "stovepipe",
         .description = "stovepipe",
         .tiles = {"cottages_steel_block.png"},
         .boxes = {{0.2, -0.5, 0.2, 0.45, 0.5, 0.45}}},
        {.name = "washing",
         .description = "washing place",
         .tiles = {"cottages_clay.png"},
         .boxes = {{-0.5, -0.5, -0.5, 0.5, -0.2, -0.2},
                   {-0.5, -0.5, -0.2, -0.4, 0.2, 0.5},
                   {0.4, -0.5, -0.2, 0.5, 0.2, 0.5},
                   {-0.4, -0.5, 0.4, 0.4, 0.2, 0.5},
                   {-0.4, -0.5, -0.2, 0.4, 0.2, -0.1}},
         .outline = Cuboid{-0.5, -0.5, -0.5, 0.5, 0.2, 0.5},
         .on_rightclick = wash},
    };
    register_pieces(engine.content, furniture);
}

// ---- Stores

// Returns a form with the slots of a store, in `rows` rows of eight, and with the first `player_rows` rows of the
// player's inventory.
std::string store_form(const Default& default_, int rows, int player_rows) {
    // For the shelf, with 3 rows and 2 player rows, the player's slots start at 3.1, the button
    // sits at 5.2 and the form is 5.7 high. `{:g}` keeps rounding errors of the sums out of the
    // text. The first player row is not counted in the number passed to `player_slots`, hence the
    // - 1.
    const double player_y = rows + 0.1, end = player_y + 0.1 + player_rows;
    return fmt::format(
        "size[8,{:g}]list[node;main;0,0;8,{};]{}quick_move[node;main]quick_move[player;main]"
        "exit_button[2.5,{:g};3,1;;{}]",
        end + 0.5, rows, default_.player_slots(player_y, player_rows - 1), end, translate("CLOSE"));
}

void register_stores(Cottages& cottages) {
    const Default& default_ = cottages.default_;
    Engine& engine = cottages.engine;

    const Piece shelf{.name = "shelf",
                      .description = "open storage shelf",
                      .tiles = {PLANKS},
                      .boxes = {{-0.5, -0.5, -0.3, -0.4, 0.5, 0.5},
                                {0.4, -0.5, -0.3, 0.5, 0.5, 0.5},
                                {-0.5, -0.2, -0.3, 0.5, -0.1, 0.5},
                                {-0.5, 0.3, -0.3, 0.5, 0.4, 0.5}},
                      .outline = FULL_NODE};
    ItemDef def = shelf.def();
    // An empty `from` means that a stack came from outside, so the shelf is in use. An empty `to`
    // means that a stack left it, and the text changes only if nothing remains: taking one of two
    // stacks keeps "in use". A move from slot to slot within the shelf has both names and changes
    // nothing.
    const auto show_use = [&map = engine.map](Pos pos, const StackMove& move) {
        NodeMeta& meta = map.meta(pos);
        if (move.from.empty())
            meta.set("infotext", translate("open storage shelf (in use)"));
        else if (move.to.empty() && meta.inventory().empty("main"))
            meta.set("infotext", translate("open storage shelf (empty)"));
    };
    // The 24 slots fill the 3 rows of eight in the form. The two numbers have to change together,
    // or the form no longer matches the list.
    default_.store_things(def, {.lists = {{"main", 24}},
                                .infotext = translate("open storage shelf"),
                                .form = store_form(default_, 3, 2),
                                .on_change = show_use});
    engine.content.register_node(shelf.full_name(), def);

    // Building plans use these chests to state what kind of goods a villager keeps in them.
    const std::pair<const char*, const char*> chests[] = {
        {"cottages:chest_private", "private NPC chest"},
        {"cottages:chest_work", "chest for work utils and kitchens"},
        {"cottages:chest_storage", "storage chest"},
    };
    const char *top = "default_chest_top.png", *side = "default_chest_side.png";
    for (const auto& [name, description] : chests) {
        // These pieces have no `name`, because the table above already holds the full node names.
        // The front picture is the last of the six tiles, and `turns` lets the chest be placed
        // with that side in different directions.
        ItemDef chest = Piece{.description = description,
                              .tiles = {top, top, side, side, side, "default_chest_front.png"},
                              .turns = true}
                            .def();
        // 32 slots make 4 rows of eight. With 3 player rows the form is 4 + 0.1 + 0.1 + 3 + 0.5 =
        // 7.7 high.
        default_.store_things(chest, {.lists = {{"main", 32}}, .form = store_form(default_, 4, 3)});
        engine.content.register_node(name, chest);
    }
}

}  // namespace

void register_furniture(Cottages& cottages) {
    register_seats(cottages);
    register_plain_furniture(cottages.engine);
    register_stores(cottages);
}

}  // namespace hearthvale
