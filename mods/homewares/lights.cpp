// Lamps, a fan, blinds and curtains.
#include <fmt/format.h>

#include "engine/engine.h"
#include "engine/world/falling.h"
#include "engine/world/map.h"
#include "mods/homewares/furniture.h"
#include "mods/homewares/homewares.h"
#include "mods/homewares/modules.h"

namespace hearthvale {
namespace {

// The light of the lamps in this file while they are on. The fan, which also switches, gives none.
constexpr int BRIGHT = 14;
constexpr const char* HANGING = "choppy 2, oddly_breakable_by_hand 2";

void add_ceiling_lights(Homewares& homewares) {
    const std::vector<Cuboid> light = sixteenths({{-4, 7, -4, 4, 8, 4}, {-1, 5, -1, 1, 7, 1}, {-3, -1, -3, 3, 5, 3}});
    homewares.add_switch({"light", "Ceiling Light", "hwr_light.png", light, HANGING}, {.name = "light_on",
                                                                                       .description = "Ceiling Light",
                                                                                       .tiles = "hwr_light.png",
                                                                                       .boxes = light,
                                                                                       .groups = HANGING,
                                                                                       .light = BRIGHT});

    // In whole nodes, not in sixteenths as above: the rod goes up to the ceiling at 0.5, and the
    // shade hangs down to -0.5.
    const std::vector<Cuboid> lamp = {{-0.05, -0.2, -0.05, 0.05, 0.5, 0.05}, {-0.3, -0.5, -0.3, 0.3, -0.2, 0.3}};
    homewares.add_switch({"ceiling_lamp", "Ceiling Lamp", "default_stone.png: ^ ^hwr_light_off.png ^", lamp, HANGING},
                         {.name = "ceiling_lamp_on",
                          .description = "Ceiling Lamp On",
                          .tiles = "default_stone.png: ^ ^hwr_light_on.png ^",
                          .boxes = lamp,
                          .groups = HANGING,
                          .light = BRIGHT});
}

void add_fan(Homewares& homewares) {
    const Furniture off{.name = "fan_off",
                        .description = "Fan",
                        .tiles = "default_coral_skeleton.png: ^ ^ ^ ^ hwr_fan_off.png",
                        .boxes = {{-0.5, -0.5, -0.2, 0.5, 0.5, 0.2}},
                        .groups = BURNING,
                        .opaque = true};
    Furniture on = off;
    on.name = "fan_on";
    on.description = "Fan (on)";
    on.tiles = "default_coral_skeleton.png: ^ ^ ^ ^ hwr_fan_on.png";
    // `add_switch` runs this for both states, so the texture has to tell which definition it is.
    // Only the last tile of the running fan is animated.
    homewares.add_switch(off, on, [](ItemDef& def) {
        if (def.tiles.back().name == "hwr_fan_on.png") def.tiles.back().animation = {16, 16, 0.3};
    });
}

void add_table_lamp(Homewares& homewares, const Hue& hue) {
    // The tint colours what stands before it in a texture. The layer that follows it, such as
    // `hwr_ls_top.png`, therefore keeps its own colours.
    const std::string key = hue.key, tint = std::string("^[colorize:") + hue.lamp;
    const Furniture off{
        .name = "lamp_off_" + key,
        .description = std::string(hue.name) + " Lamp",
        .tiles = "hwr_lt.png hwr_lb_middle.png" + tint + "^hwr_lb.png hwr_ls.png" + tint + "^hwr_ls_top.png",
        .boxes = sixteenths({{-5, -8, -5, 5, -7, 5}, {-4, -7, -4, 4, 0, 4}, {-6, 0, -6, 6, 8, 6}}),
        .groups = BURNING_FITTED,
        .family = "lamp_off_",
        .turns = false,
        .opaque = true};
    Furniture on = off;
    on.name = "lamp_" + key;
    // Each state is a family of its own, so dye turns `lamp_red` into `lamp_blue` and
    // `lamp_off_red` into `lamp_off_blue`. One shared family would mix up the two states.
    on.family = "lamp_";
    on.light = BRIGHT;
    homewares.add_switch(off, on);
}

// ---- The floor lamp, two nodes high

constexpr const char *FOOT = "homewares:lamp_1", *SHADE = "homewares:lamp_2_off", *LIT_SHADE = "homewares:lamp_2_on";

// The foot is the item that a player places, and it puts the shade on top of itself. From then on
// both parts belong together: digging either one removes the other too, lit or not. A click
// switches the shade and leaves the foot as it is.
void add_floor_lamp(Homewares& homewares) {
    Engine& engine = homewares.engine;
    Map& map = engine.map;
    const char* const groups = "cracky 2, oddly_breakable_by_hand 3";
    const auto is_shade = [&map](Pos pos) { return map.name(pos) == SHADE || map.name(pos) == LIT_SHADE; };
    // Removes a part of the lamp. Nobody gets an item for it.
    const auto take_away = [&engine, &map](Pos pos) {
        map.remove(pos);
        // Comes after the removal, so that the check already finds the gap.
        engine.falling.check_around(pos);
    };

    homewares.add({.name = "lamp_1",
                   .description = "lamp",
                   .tiles = "default_stone.png",
                   .boxes = sixteenths({{-4, -8, -4, 4, -6, 4}, {-1, -6, -1, 1, 8, 1}}),
                   .groups = groups,
                   .turns = false},
                  [&](ItemDef& def) {
                      homewares.upper_part.set(def, SHADE);
                      // Doesn't rely on `on_place`, as a node can also be set directly. Over air
                      // it adds the shade. If something other than an unlit shade is above, such
                      // as stone, the foot removes itself, so that it doesn't stand alone.
                      def.on_construct = [&engine, &map](Pos pos) {
                          const Pos above = pos.above();
                          if (map.get(above).id == AIR) map.set(above, engine.content.id(SHADE));
                          if (map.name(above) != SHADE) map.remove(pos);
                      };
                      // Accepts the same two cases as `on_construct`. If it accepted more, the
                      // foot would be placed and vanish at once, and the item could be lost with
                      // it.
                      def.on_place = homewares.place_high(
                          [&engine](NodeId above) { return above == AIR || engine.content.name(above) == SHADE; });
                      // Copies the two helpers, because they are local and the handler outlives
                      // them. The references inside them lead to the engine and its map, which
                      // live on.
                      def.on_dig = [=](Pos pos, Node, Actor) {
                          take_away(pos);
                          // Whatever else has got above the foot is left alone.
                          if (is_shade(pos.above())) take_away(pos.above());
                          return true;
                      };
                  });

    // The shade is kept out of the creative inventory, as it comes with the foot.
    const Furniture off{.name = "lamp_2_off",
                        .description = "lamp2",
                        .tiles = "hwr_lt.png hwr_lt.png default_stone.png^hwr_ls_top.png",
                        .boxes = sixteenths({{-1, -8, -1, 1, 3, 1}, {-6, 0, -6, 6, 8, 6}}),
                        .groups = fmt::format("{}, not_in_creative_inventory 1", groups),
                        .turns = false};
    Furniture on = off;
    on.name = "lamp_2_on";
    on.light = BRIGHT;
    // Applies to both shades, so that a lit one takes its foot along as well.
    homewares.add_switch(off, on, [&](ItemDef& def) {
        // The map is named on its own, because `=` would copy the object to which the reference
        // leads.
        def.on_dig = [=, &map](Pos pos, Node, Actor) {
            take_away(pos);
            if (map.name(pos.below()) == FOOT) take_away(pos.below());
            return true;
        };
    });
}

// ---- Windows

void add_blinds(Homewares& homewares) {
    std::vector<Cuboid> slats;
    // Five slats of 0.1 with gaps of the same height: the first from 0.4 to 0.5, the next from 0.2
    // to 0.3, the last from -0.4 to -0.3.
    for (const double top : {0.5, 0.3, 0.1, -0.1, -0.3}) slats.emplace_back(-0.5, top - 0.1, 0.4, 0.5, top, 0.5);
    homewares.add({"blinds", "Blinds", "hwr_blinds.png", slats, BURNING_FITTED},
                  [](ItemDef& def) { def.sunlight_propagates = true; });
}

// Tall curtains also hang in the node below, whatever stands there.
void add_curtains(Homewares& homewares, const Hue& hue) {
    const std::string key = hue.key, name = hue.name, wool = "wool_" + key + ".png";
    const Cuboid rail{-0.5, 0.4, 0.35, 0.5, 0.5, 0.5}, valance{-0.5, 0.3, 0.4, 0.5, 0.5, 0.5};

    const std::string tiles = "default_acacia_tree.png " + wool + "^hwr_curtainb.png " + wool + "^hwr_curtains.png";
    // Open and closed curtains have different families, so that dye changes the colour and leaves
    // them open or closed.
    homewares.add_switch({.name = "curtains_" + key,
                          .description = name + " Curtains",
                          .tiles = tiles,
                          .boxes = {rail,
                                    valance,
                                    {-0.5, -0.1, 0.4, -0.2, 0.3, 0.5},
                                    {0.2, -0.1, 0.4, 0.5, 0.3, 0.5},
                                    {-0.5, -0.5, 0.4, -0.35, -0.1, 0.5},
                                    {0.35, -0.5, 0.4, 0.5, -0.1, 0.5}},
                          .groups = BURNING_FITTED,
                          .family = "curtains_"},
                         {.name = "curtains_closed_" + key,
                          .description = name + " Closed Curtains",
                          .tiles = tiles,
                          .boxes = {rail, {-0.5, -0.5, 0.4, 0.5, 0.5, 0.5}},
                          .groups = BURNING_FITTED,
                          .family = "curtains_closed_"});
    // The boxes go down to -1.5, a whole node below the lower edge at -0.5. No second node is
    // placed for that, unlike with the floor lamp.
    homewares.add_switch({.name = "curtains_2_tall_" + key,
                          .description = name + " Tall Curtains",
                          .tiles = wool,
                          .boxes = {valance,
                                    {-0.5, -0.7, 0.4, -0.2, 0.3, 0.5},
                                    {0.2, -0.7, 0.4, 0.5, 0.3, 0.5},
                                    {-0.5, -1.5, 0.4, -0.35, -0.7, 0.5},
                                    {0.35, -1.5, 0.4, 0.5, -0.7, 0.5}},
                          .groups = BURNING_FITTED,
                          .family = "curtains_2_tall_"},
                         {.name = "curtains_2_tall_closed_" + key,
                          .description = name + " Closed Tall Curtains",
                          .tiles = wool,
                          .boxes = {{-0.5, -1.5, 0.4, 0.5, 0.5, 0.5}},
                          .groups = BURNING,
                          .family = "curtains_2_tall_closed_"});
}

}  // namespace

void register_lights(Homewares& homewares) {
    add_ceiling_lights(homewares);
    add_fan(homewares);
    add_floor_lamp(homewares);
    add_blinds(homewares);
    // No hue is skipped here, unlike in the kitchens, so each one needs a colour for lamps.
    for (const Hue& hue : HUES) {
        add_table_lamp(homewares, hue);
        add_curtains(homewares, hue);
    }
}

}  // namespace hearthvale
