// A fridge with a freezer on top, which makes ice from buckets of water.
#include <fmt/format.h>

#include "engine/base/settings.h"
#include "engine/content/recipes.h"
#include "engine/engine.h"
#include "engine/play/rules.h"
#include "engine/world/falling.h"
#include "engine/world/map.h"
#include "mods/default/default.h"
#include "mods/homewares/furniture.h"
#include "mods/homewares/homewares.h"
#include "mods/homewares/modules.h"

namespace hearthvale {
namespace {

// Both halves share these groups. The freezer adds one more to stay out of the creative list.
constexpr const char* WOODWORK = "snappy 1, choppy 2, oddly_breakable_by_hand 2, flammable 3";

// The key ends the node names of both halves: "red" gives "homewares:fridge_red" and
// "homewares:fridge_top_red".
struct FridgeColour {
    const char* key;
    const char* description;
    const char* setting;  // the setting that can choose another tint
    const char* tint;     // in hexadecimal, such as "FF0000" for red
};
constexpr FridgeColour COLOURS[] = {
    {"black", "Darkened Fridge", "color1", "292421"}, {"blue", "Blue Fridge", "color2", "0000FF"},
    {"green", "Green Fridge", "color3", "00FF00"},    {"white", "White Fridge", "color4", "F5F5F5"},
    {"orange", "Orange Fridge", "color5", "FF6103"},  {"red", "Red Fridge", "color6", "FF0000"},
    {"yellow", "Yellow Fridge", "color7", "FFFF00"},  {"pink", "Pink Fridge", "color8", "FF69B4"},
};

// The value of a colour setting: six digits without a "#". `parse` ensures this form, but the
// tints in COLOURS are put in directly and must already have it.
struct Tint {
    std::string hex;

    static std::optional<Tint> parse(std::string_view text) {
        // The "#" is optional: "#FF0000" and "FF0000" both end as "FF0000". `register_fridges`
        // puts its own "#" before the digits.
        if (text.starts_with('#')) text.remove_prefix(1);
        // Short forms such as "F00" are refused. The text becomes part of a texture expression, in
        // which a stray "^" or ":" would have a meaning of its own.
        if (text.size() != 6 || text.find_first_not_of("0123456789abcdefABCDEF") != std::string_view::npos) return {};
        return Tint{std::string(text)};
    }
    std::string to_text() const { return hex; }
    static constexpr const char* FORM = "a colour in hexadecimal, such as \"FF0000\"";
};

// Turns one bucket of water into ice and an empty bucket, if there is room for both.
void freeze(Inventory& inventory) {
    // River water gets its turn when there is no plain water or its products don't fit. One call
    // freezes at most one bucket.
    for (const char* water : {"bucket:bucket_water", "bucket:bucket_river_water"}) {
        // The exchange is tried on a copy. If `dst` has a single free slot and the ice takes it,
        // the empty bucket may find no place. The copy is then dropped and the water is still in
        // `src`.
        Inventory frozen = inventory;
        if (frozen.remove("src", ItemStack(water, 1)).empty()) continue;
        // What `add` returns is the part that didn't fit, so both answers must be empty before the
        // copy may replace the real inventory.
        if (!frozen.add("dst", "default:ice").empty() || !frozen.add("dst", "bucket:bucket_empty").empty()) continue;
        frozen.set_changed(true);
        inventory = std::move(frozen);
        return;
    }
}

// Makes the fridge and its freezer turn together. They only turn when both are empty.
void turn_with(ItemDef& def, Engine& engine, Pos to_other, const std::string& other) {
    // `can_dig` is copied here, so it must have its final form before `turn_with` is called. A
    // check added to the definition later would not count for turning.
    def.on_rotate = [&engine, to_other, other, is_empty = def.can_dig](Pos pos, Node, Actor user, RotateMode,
                                                                       int new_param2) -> std::optional<bool> {
        if (!is_empty(pos, user)) return false;
        const Pos beside = pos + to_other;
        const Node part = engine.map.get(beside);
        // Without its other half, this node may turn alone.
        if (engine.content.name(part.id) != other) return {};
        // The other half is asked for permission and emptiness before anything is changed, so a
        // refusal leaves both facing as before.
        if (engine.rules.refuses(beside, user.name()) || !engine.content.node(part.id).can_dig(beside, user))
            return false;
        // Only the other half is turned here, to the same `new_param2`. The empty result leaves
        // the turning of this node to the caller.
        engine.map.swap(beside, Node(part.id, new_param2));
        return {};
    };
}

void add_freezer(Homewares& homewares, const FridgeColour& colour, const std::string& tint) {
    Map& map = homewares.engine.map;
    const Default& default_ = homewares.default_;
    // The sizes must agree with the slots given to `store_things` below: 1 by 1 for `src`, 4 by 2
    // for the eight slots of `dst`.
    const std::string form =
        "size[8,5.6]list[node;src;0.5,0.5;1,1;]image[2,0.5;1,1;gui_furnace_arrow_bg.png^[transformR270]"
        "list[node;dst;3.5,0;4,2;]" +
        default_.player_slots(2.3, 1) +
        "quick_move[node;dst]quick_move[player;main]quick_move[node;src]quick_move[player;main]"
        "exit_button[2.5,4.8;3,1;;CLOSE]";
    // Each "@" in the tiles is replaced by the tint. The tint must not contain a space, because
    // `add` splits the tiles at spaces.
    homewares.add({.name = std::string("fridge_top_") + colour.key,
                   .description = colour.description,
                   .tiles = replace_all("hwr_ufridge_top.png@ default_wood.png@ hwr_ufridge_right.png@ "
                                        "hwr_ufridge_left.png@ hwr_fridge_back.png@ hwr_ufridge_front.png@",
                                        "@", tint),
                   .boxes = sixteenths({{-8, -8, -6, 8, 8, 8}, {-8, -7, -7, 8, 8, -6}, {5, -5, -8, 6, 2, -7}}),
                   .groups = fmt::format("{}, not_in_creative_inventory 1", WOODWORK)},
                  [&](ItemDef& def) {
                      def.sounds = node_sound_wood_defaults();
                      // Players can put things into `src` only. What lies in `dst` was put there
                      // by `freeze`.
                      default_.store_things(def,
                                            {.lists = {{"src", 1}, {"dst", 8}},
                                             .form = form,
                                             .may_use = default_.who_may_build,
                                             .accepts = [](Pos, const StackMove& move) { return move.to == "src"; },
                                             .on_change =
                                                 [&map](Pos pos, const StackMove& move) {
                                                     // A move with an empty `to` brings nothing into the
                                                     // freezer, so there is no need to look for water
                                                     // after it.
                                                     if (!move.to.empty()) map.start_timer(pos, 1);
                                                 },
                                             .blast = Store::hands_out});
                      // The fridge isn't registered yet, so its name is put together here instead
                      // of being looked up.
                      turn_with(def, homewares.engine, {0, -1, 0}, std::string("homewares:fridge_") + colour.key);
                      def.on_timer = [&map](Pos pos, double) {
                          freeze(map.meta(pos).inventory());
                          return false;
                      };
                  });
}

void add_fridge(Homewares& homewares, const FridgeColour& colour, const std::string& tint) {
    Engine& engine = homewares.engine;
    Map& map = engine.map;
    // The freezer of this colour must be registered by now, since its id is looked up and kept for
    // the callbacks.
    const NodeId freezer = engine.content.id(std::string("homewares:fridge_top_") + colour.key);
    // The freezer on top belongs to the fridge. When the fridge is removed, an empty freezer goes with it.
    const auto has_freezer = [&map, freezer](Pos pos) { return map.get(pos.above()).id == freezer; };
    // Takes the position of the freezer, not of the fridge. A node without metadata has no
    // inventory and counts as empty.
    const auto is_empty = [&map](Pos pos) {
        const NodeMeta* meta = map.find_meta(pos);
        return !meta || (meta->inventory().empty("src") && meta->inventory().empty("dst"));
    };

    homewares.add({.name = std::string("fridge_") + colour.key,
                   .description = colour.description,
                   .tiles = "hwr_dfridge_*.png" + tint,
                   .boxes = sixteenths({{-8, -8, -6, 8, 8, 8}, {-8, -7, -7, 8, 8, -6}, {5, -2, -8, 6, 6, -7}}),
                   .groups = WOODWORK},
                  [&](ItemDef& def) {
                      def.stack_max = 1;
                      def.sounds = node_sound_wood_defaults();
                      // This has to come before the lines below, which wrap the `can_dig` that it
                      // leaves in the definition.
                      homewares.store(def, 9, 5.6);
                      // A full freezer also keeps the fridge from being dug, as it would lose its
                      // lower half. Any other node above doesn't matter.
                      def.can_dig = [=, is_own_empty = def.can_dig](Pos pos, Actor digger) {
                          return is_own_empty(pos, digger) && (!has_freezer(pos) || is_empty(pos.above()));
                      };
                      turn_with(def, engine, {0, 1, 0}, engine.content.name(freezer));
                      // The freezer may replace what can be built over. An unregistered node is
                      // refused, whatever its other traits say.
                      def.on_place = homewares.place_high([&engine](NodeId above) {
                          const NodeTraits& traits = engine.content.traits(above);
                          return traits.registered && traits.buildable_to;
                      });
                      homewares.upper_part.set(def, engine.content.name(freezer));
                      def.after_place_node = [=, &map](Pos pos, Actor, const ItemStack&, const Pointed&) {
                          // The freezer takes over the facing of the fridge just placed, so that
                          // both fronts point the same way.
                          if (!has_freezer(pos)) map.set(pos.above(), Node(freezer, map.get(pos).param2));
                          return false;
                      };
                      // Digging is refused while the freezer holds things, but a fridge can also
                      // go in other ways. A full freezer then stays, and with it its contents.
                      def.on_destruct = [=, &engine](Pos pos) {
                          if (!has_freezer(pos) || !is_empty(pos.above())) return;
                          engine.map.remove(pos.above());
                          // This follows the removal, as nodes resting on the freezer lose their
                          // support only then.
                          engine.falling.check_around(pos.above());
                      };
                  });
}

}  // namespace

// For each colour the freezer comes first, because `add_fridge` looks up its id.
void register_fridges(Homewares& homewares) {
    for (const FridgeColour& colour : COLOURS) {
        const Tint chosen = homewares.engine.settings.at_start(
            colour.setting, Tint{colour.tint}, std::string("The colour of the ") + colour.description + ".");
        // For red this gives "^[colorize:#FF0000:70". The 70 is the strength out of 255, so the
        // texture beneath still shows.
        const std::string tint = "^[colorize:#" + chosen.hex + ":70";
        add_freezer(homewares, colour, tint);
        add_fridge(homewares, colour, tint);
    }
    homewares.engine.recipes.add({.type = "shapeless", .output = "default:snowblock 3", .recipe = {{"default:ice"}}});
}

}  // namespace hearthvale
