/*
 * Registers hedges, a birdbath, stone paths, an outdoor lamp, a doorbell and a trampoline. A hedge
 * is a pair of nodes whose names differ by the ending "_full", and its callbacks change one into
 * the other as hedges are placed or dug above. The path has one shape that players hold and picks
 * the shape to place at random. Lamp and doorbell are pairs of states: the lamp changes at a right
 * click, while the doorbell returns by a timer. `register_garden` sets up all of these and passes
 * each kind of hedge to `register_hedge`.
 */
#include "engine/base/random.h"
#include "engine/content/recipes.h"
#include "engine/engine.h"
#include "engine/play/building.h"
#include "engine/world/map.h"
#include "mods/default/sounds.h"
#include "mods/homewares/furniture.h"
#include "mods/homewares/homewares.h"
#include "mods/homewares/modules.h"

namespace hearthvale {
namespace {

constexpr const char* STONE = "cracky 2, oddly_breakable_by_hand 5, furniture 1";

// ---- Hedges

constexpr std::string_view FULL = "_full";  // ends the name of a hedge on which another one stands

// "homewares:apple_hedge_full" becomes "homewares:apple_hedge", and a name without the ending is
// returned as it is. Code that adds the ending trims first, so it never appears twice.
std::string trimmed_hedge(const std::string& name) {
    return name.ends_with(FULL) ? name.substr(0, name.size() - FULL.size()) : name;
}

// Returns the box of a hedge of that height, with arms towards its neighbours.
NodeBox hedge_box(double top) {
    // The core is 10 sixteenths wide. The arms fill the remaining 3 sixteenths on each side up to
    // the edge of the node, where they meet the neighbour. Front is -z and left is -x.
    constexpr double HALF = 5.0 / 16;
    return {.type = BoxType::connected,
            .fixed = {{-HALF, -0.5, -HALF, HALF, top, HALF}},
            .connect_front = {{-HALF, -0.5, -0.5, HALF, top, -HALF}},
            .connect_left = {{-0.5, -0.5, -HALF, -HALF, top, HALF}},
            .connect_back = {{-HALF, -0.5, HALF, HALF, top, 0.5}},
            .connect_right = {{HALF, -0.5, -HALF, 0.5, top, HALF}}};
}

struct LeafKind {
    const char* name;
    const char* description;
    const char* leaves;  // their name in `default`
};
constexpr LeafKind HEDGES[] = {
    {"homewares:apple_hedge", "Apple Hedge", "leaves"},
    {"homewares:jungle_hedge", "Jungle Hedge", "jungleleaves"},
    {"homewares:pine_hedge", "Pine Hedge", "pine_needles"},
    {"homewares:acacia_hedge", "Acacia Hedge", "acacia_leaves"},
    {"homewares:aspen_hedge", "Aspen Hedge", "aspen_leaves"},
};

// ---- Other things for the garden

void add_birdbath(Homewares& homewares) {
    homewares.add({.name = "birdbath",
                   .description = "Birdbath",
                   .tiles = "default_stone.png default_water_source_animated.png",
                   .groups = STONE,
                   .mesh = "FM_birdbath.obj"},
                  [](ItemDef& def) {
                      // The water is the last word of the tiles. A tile added after it would get
                      // the animation instead.
                      def.tiles.back().animation = {16, 16, 2};
                  });
}

// A stone path has several shapes. Each stone that is placed gets a random one.
void add_stone_path(Homewares& homewares) {
    constexpr int SHAPES = 4;
    Engine& engine = homewares.engine;
    // The name has no prefix, as `Furniture` expects it. `on_place` adds the prefix for the item.
    const auto name = [](int shape) { return "stone_path_" + std::to_string(shape); };
    // Shapes 2 to 4 are states of shape 1, so they yield shape 1 when dug and stay out of the
    // creative list.
    for (int shape = 1; shape <= SHAPES; ++shape)
        homewares.add({.name = name(shape),
                       .description = "Stone Path",
                       .tiles = "default_stone.png",
                       .boxes = {{-0.5, -0.5, -0.5, 0.5, -0.4, 0.5}},
                       .groups = STONE,
                       .state_of = shape == 1 ? "" : name(1),
                       .mesh = "FM_" + name(shape) + ".obj"},
                      [&](ItemDef& def) {
                          // Shape 1 is the one that players hold, so it alone needs the random
                          // choice.
                          if (shape != 1) return;
                          def.on_place = [&engine, name](ItemStack stack, Actor placer, const Pointed& pointed) {
                              if (engine.building.right_click(stack, placer, pointed)) return stack;
                              // The stone to place may be another item than the one in hand, such
                              // as "homewares:stone_path_3". It is therefore placed from a stack
                              // of its own.
                              const ItemStack one("homewares:" + name(engine.random.between(1, SHAPES)), 1);
                              const Placed placed = engine.building.place_node(one, placer, pointed);
                              // The hand gives up a stone only if a node was placed and the single
                              // stone was used up. Otherwise its stack stays whole.
                              if (placed.pos && placed.stack.empty()) stack.take();
                              return stack;
                          };
                      });
}

void add_outdoor_lamp(Homewares& homewares) {
    // The tiles expand to plain stone, stone with the light over it and plain stone again, for
    // top, bottom and sides. So the light is on the underside.
    const Furniture off{.name = "outdoor_lamp",
                        .description = "Outdoor Lamp",
                        .tiles = "default_stone.png: ^ ^hwr_light_off.png ^",
                        .boxes = sixteenths({{-2, 4, -2, 2, 8, 2}}),
                        .groups = "choppy 2, oddly_breakable_by_hand 2"};
    // The copy keeps the boxes and groups, so the lamp doesn't change its shape when it is
    // switched.
    Furniture on = off;
    on.name = "outdoor_lamp_on";
    on.description = "Outdoor Lamp On";
    on.tiles = "default_stone.png: ^ ^hwr_light_on.png ^";
    on.light = 14;
    homewares.add_switch(off, on);
}

// A right click makes the doorbell ring for a second. Nobody hears or sees it: only the node's name and description
// change.
void add_doorbell(Homewares& homewares) {
    Map& map = homewares.engine.map;
    // The callbacks need full names for `become`, while `Furniture` takes them without the prefix.
    const std::string rests = "homewares:doorbell", rings = "homewares:doorbell_ring";
    Furniture bell{.name = "doorbell",
                   .description = "Doorbell",
                   .tiles =
                       "hwr_db_top.png hwr_db_top.png hwr_db_right.png hwr_db_left.png default_wood.png "
                       "hwr_db_front.png",
                   .boxes = sixteenths({{-2, -6, 7, 2, -2, 8}, {-1, -5, 6, 1, -3, 7}}),
                   .groups = STONE};
    homewares.add(bell, [&](ItemDef& def) {
        def.on_rightclick = [&homewares, &map, rings](Pos pos, Node, Actor, ItemStack,
                                                      const Pointed&) -> std::optional<ItemStack> {
            homewares.become(pos, rings);
            // The timer ends after the swap, so it is the `on_timer` of the ringing bell that
            // answers. The resting bell has none.
            map.start_timer(pos, 1);
            return {};
        };
    });
    // The resting bell is already registered, so the same value can be changed for the second
    // state. A ringing bell has no right click, and digging it yields the resting one.
    bell.name = "doorbell_ring";
    bell.description = "Doorbell (ring)";
    bell.state_of = "doorbell";
    homewares.add(bell, [&](ItemDef& def) {
        def.on_timer = [&homewares, rests](Pos pos, double) {
            homewares.become(pos, rests);
            return false;
        };
    });
}

}  // namespace

void Homewares::register_hedge(const std::string& name, const Hedge& hedge) {
    // Whether any kind of hedge stands at `pos`.
    const auto is_hedge = [this](Pos pos) { return engine.map.def(pos).group("hedge") == 1; };
    // The name is read from the map, so a hedge of another kind grows into its own full form and
    // not into that of `name`.
    const auto grow = [this](Pos pos) {
        engine.map.set(pos, engine.content.id(trimmed_hedge(engine.map.name(pos)) + std::string(FULL)));
    };

    ItemDef def;
    def.description = hedge.description;
    def.tiles = {hedge.texture};
    def.drawtype = DrawType::nodebox;
    def.paramtype = ParamType::light;
    def.waving = 1;
    def.node_box = hedge_box(5.0 / 16);
    def.connects_to = {"group:fence", "group:wood", "group:tree", "group:hedge"};
    // Groups given by the caller replace these entirely. Without "hedge 1" among them, `is_hedge`
    // doesn't recognise the hedge and its neighbours don't grow for it.
    def.groups = hedge.groups.value_or(parse_groups("snappy 3, flammable 2, leaves 1, hedge 1"));
    def.sounds = hedge.sounds ? hedge.sounds : node_sound_leaves_defaults();
    def.light_source = hedge.light_source;
    // The hedge below loses what stood on it and goes back to its low form. Being set before the
    // copy is made, this works for full hedges too.
    def.after_dig_node = [=, this](Pos pos, Node, const NodeMeta&, Actor) {
        if (is_hedge(pos.below()))
            engine.map.set(pos.below(), engine.content.id(trimmed_hedge(engine.map.name(pos.below()))));
    };

    // The copy is made before `after_place_node` is set, so the full form goes without it. Digging
    // a full hedge yields the normal one.
    ItemDef full = def;
    full.node_box = hedge_box(0.5);
    if (!hedge.groups) full.groups["not_in_creative_inventory"] = 1;
    full.drop = name;

    // A hedge placed between two others makes the one below grow and grows itself, because one
    // stands on it. The upper one stays as it was.
    def.after_place_node = [=](Pos pos, Actor, const ItemStack&, const Pointed&) {
        if (is_hedge(pos.below())) grow(pos.below());
        if (is_hedge(pos.above())) grow(pos);
        return false;
    };
    engine.content.register_node(name, def);
    engine.content.register_node(name + std::string(FULL), full);
    // Six blocks of the material in two rows make four hedges.
    const std::vector<std::string> row(3, hedge.material);
    engine.recipes.add({.output = name + " 4", .recipe = {row, row}});
}

void register_garden(Homewares& homewares) {
    // The leaves name both texture and material: "pine_needles" gives "default_pine_needles.png"
    // and "default:pine_needles". Unlike those of `Furniture`, the names in HEDGES include the
    // prefix.
    for (const LeafKind& kind : HEDGES)
        homewares.register_hedge(kind.name, {.description = kind.description,
                                             .texture = std::string("default_") + kind.leaves + ".png",
                                             .material = std::string("default:") + kind.leaves});
    add_birdbath(homewares);
    add_stone_path(homewares);
    add_outdoor_lamp(homewares);
    add_doorbell(homewares);
    // The legs end at -5, where the carried box begins. Both values must change together, or a gap
    // or an overlap appears.
    homewares.add({"trampoline", "Trampoline", "hwr_trampoline_top.png default_coal_block.png hwr_trampoline_side.png",
                   on_legs(8, 5, -5, {{-8, -5, -8, 8, 0, 8}}),
                   "cracky 3, oddly_breakable_by_hand 1, fall_damage_add_percent -80, bouncy 90"});
}

}  // namespace hearthvale
