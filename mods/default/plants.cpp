// Desert plants, papyrus, ground cover and kelp.
#include "mods/default/plants.h"

#include "engine/base/log.h"
#include "engine/play/building.h"
#include "engine/play/chat.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"

namespace hearthvale {

// The result is a plain value that the callers go on changing: they add waving, scales or
// callbacks and then register it. Both images that the player sees in the hand and the inventory
// start out as the node's own texture.
ItemDef plantlike(const char* description, const std::string& texture, const char* groups, double half_width,
                  double top) {
    // A `half_width` of 6 gives 6 / 16 = 0.375, so the box is 0.75 of a node wide. `top` is
    // measured from the centre too and may be negative: 4 puts the upper edge at 0.25, while -5
    // puts it at -0.3125, only 3/16 above the bottom.
    const double side = half_width / 16;
    ItemDef def;
    def.description = translate(description);
    def.drawtype = DrawType::plantlike;
    def.tiles = {texture};
    def.inventory_image = def.wield_image = texture;
    def.paramtype = ParamType::light;
    def.sunlight_propagates = true;
    def.walkable = false;
    def.selection_box = NodeBox::of({{-side, -0.5, -side, side, top / 16, side}});
    def.groups = parse_groups(groups);
    def.sounds = node_sound_leaves_defaults();
    return def;
}

namespace {

// A kind of low plant with several stages. Players carry the first stage, and placing it makes any of them.
struct Family {
    const char* name;  // of nodes and textures, before "_" and the stage
    const char* description;
    const char* groups;
    int stages;
    int first_top, top;      // tops of the selection boxes of the first stage and of the others
    int shown = 1;           // the stage that inventories show
    double later_scale = 1;  // `visual_scale` of the stages after the first
};

// The placing callbacks keep references to these rows, so the table must live as long as the
// program.
constexpr Family FAMILIES[] = {
    {"grass", "Grass", "snappy 3, flora 1, attached_node 1, grass 1, flammable 1", 5, -5, -3, 3},
    {"dry_grass", "Savanna Grass", "snappy 3, flammable 3, flora 1, attached_node 1, dry_grass 1", 5, -3, -1, 3},
    {"fern", "Fern", "snappy 3, flammable 3, flora 1, attached_node 1", 3, -4, -4, 1, 2},
    {"marram_grass", "Marram Grass", "snappy 3, flammable 3, attached_node 1", 3, -4, -4},
};

// `before` chooses between a node and a texture: for stage 3 of grass, "default:" gives
// "default:grass_3", and "default_" with ".png" after it gives "default_grass_3.png".
std::string stage_name(const char* before, const Family& family, int stage, const char* after = "") {
    return before + std::string(family.name) + "_" + std::to_string(stage) + after;
}

// Places a separate stack of one item of a random stage, so the player's own stack keeps the name
// of the first stage.
std::optional<ItemStack> place_any_stage(Engine& engine, const Family& family, ItemStack stack, Actor placer,
                                         const Pointed& pointed) {
    // The node that is pointed at gets the click first. If it uses the click, nothing is planted.
    if (engine.building.right_click(stack, placer, pointed)) return stack;
    const ItemStack one(stage_name("default:", family, engine.random.between(1, family.stages)), 1);
    // An empty stack comes back only when the single item was used up. When placing is refused,
    // the item comes back and the player loses nothing.
    if (engine.building.place_node(one, placer, pointed).stack.empty()) stack.take();
    return stack;
}

void register_family(Engine& engine, const Family& family) {
    for (int stage = 1; stage <= family.stages; ++stage) {
        ItemDef def = plantlike(family.description, stage_name("default_", family, stage, ".png"), family.groups, 6,
                                stage == 1 ? family.first_top : family.top);
        def.waving = 1;
        def.buildable_to = true;
        // Only the first stage is meant to be carried, so it alone gets the placing callback and
        // the picture of the `shown` stage. For grass that picture is "default_grass_3.png",
        // although the node itself is drawn with stage 1.
        if (stage == 1) {
            def.inventory_image = def.wield_image = stage_name("default_", family, family.shown, ".png");
            def.on_place = [&engine, &family](ItemStack stack, Actor placer, const Pointed& pointed) {
                return place_any_stage(engine, family, std::move(stack), placer, pointed);
            };
        } else {
            def.visual_scale = family.later_scale;
            def.groups["not_in_creative_inventory"] = 1;
            // Whatever stage came up, digging it gives the first stage again, so the items stack
            // and can be planted anew.
            def.drop = stage_name("default:", family, 1);
        }
        engine.content.register_node(stage_name("default:", family, stage), def);
    }
}

void register_single_plants(Default& default_) {
    Registry& content = default_.engine.content;

    ItemDef shrub = plantlike("Dry Shrub", "default_dry_shrub.png", "snappy 3, flammable 3, attached_node 1", 6, 4);
    shrub.waving = 1;
    shrub.buildable_to = true;
    shrub.paramtype2 = ParamType2::meshoptions;
    shrub.place_param2 = 4;
    content.register_node("default:dry_shrub", shrub);

    ItemDef junglegrass =
        plantlike("Jungle Grass", "default_junglegrass.png", "snappy 3, flora 1, attached_node 1, flammable 1", 6, 8);
    junglegrass.waving = 1;
    junglegrass.buildable_to = true;
    junglegrass.visual_scale = 1.69;
    content.register_node("default:junglegrass", junglegrass);

    // Each node that is dug calls this function again. The first call digs the whole column, so the others do nothing.
    default_.dig_up = {[&engine = default_.engine, digging = false](Pos pos, Node node, Actor digger) mutable {
        // `digger` is tested first, so a call without one returns before it can set the flag. The
        // lambda is `mutable` because the flag lives in it between calls.
        if (!digger || std::exchange(digging, true)) return;
        // Climbs while the next node is of the same kind and can be dug. It stops at the first
        // other node or at the first dig that fails, and leaves the rest standing.
        for (pos = pos.above(); engine.map.get(pos).id == node.id && engine.building.dig(pos, digger);)
            pos = pos.above();
        // Without this reset, the next column that is cut would keep all its upper nodes.
        digging = false;
    }};
    ItemDef papyrus = plantlike("Papyrus", "default_papyrus.png", "snappy 3, flammable 2", 6, 8);
    papyrus.after_dig_node = [&default_](Pos pos, Node old, const NodeMeta&, Actor digger) {
        default_.dig_up(pos, old, digger);
    };
    content.register_node("default:papyrus", papyrus);
}

// Grows a large cactus out of its seedling. It needs light, and the seedling vanishes when it doesn't stand on sand.
void grow_seedling(Default& default_, Pos pos) {
    Engine& engine = default_.engine;
    Map& map = engine.map;
    // This is decided only when the ground is loaded, so a seedling at the edge of the loaded map
    // isn't removed for ground that can't be read.
    if (map.loaded(pos.below()) && map.def(pos.below()).group("sand") == 0) return map.remove(pos);
    // Unknown light counts as 0. At light 12 the seedling waits for another 300, and at 13 it
    // grows.
    if (!map.loaded(pos.below()) || map.light(pos).value_or(0) < 13) return map.start_timer(pos, 300);
    engine.log.action("A large cactus seedling grows into a large cactus at " + position_text(pos));
    default_.grow_large_cactus(pos);
}

void register_cacti(Default& default_) {
    Engine& engine = default_.engine;

    ItemDef cactus;
    cactus.description = translate("Cactus");
    cactus.tiles = {"default_cactus_top.png", "default_cactus_top.png", "default_cactus_side.png"};
    cactus.paramtype2 = ParamType2::facedir;
    cactus.groups = {{"choppy", 3}};
    cactus.sounds = node_sound_wood_defaults();
    cactus.on_place = std::bind_front(&Building::place_rotated, &engine.building);
    engine.content.register_node("default:cactus", cactus);

    ItemDef seedling = plantlike("Large Cactus Seedling", "default_large_cactus_seedling.png",
                                 "choppy 3, dig_immediate 3, attached_node 1", 5, 8);
    seedling.sounds = node_sound_wood_defaults();
    seedling.on_place = [&default_](ItemStack stack, Actor placer, const Pointed& pointed) {
        // The box is relative to the place of the seedling. It is the space checked for protection
        // before planting, and its lowest corner is the one from which `grow_large_cactus` places
        // its plan.
        return default_.sapling_on_place(std::move(stack), placer, pointed, "default:large_cactus_seedling",
                                         {{-2, -1, -2}, {2, 5, 2}}, 4);
    };
    // In this time, five common cacti together grow by about 14 nodes, as many as a large one has on average.
    seedling.on_construct = [&engine](Pos pos) { engine.map.start_timer(pos, engine.random.between(1859, 3719)); };
    seedling.on_timer = [&default_](Pos pos, double) {
        grow_seedling(default_, pos);
        // The result is the same in each case, because `grow_seedling` starts the next timer
        // itself when the seedling has to wait.
        return false;
    };
    engine.content.register_node("default:large_cactus_seedling", seedling);
}

// Turns sand into sand with kelp where the water is deep enough.
std::optional<ItemStack> place_kelp(Engine& engine, ItemStack stack, Actor placer, const Pointed& pointed) {
    if (!pointed.is_node() || engine.building.right_click(stack, placer, pointed)) return stack;
    // The kelp takes the place of the sand node itself, not of the water in front of it.
    const Pos sand = pointed.under;
    if (engine.map.name(sand) != "default:sand") return stack;
    const int height = engine.random.between(4, 6);
    // Looks at the node that the tip will reach. With a height of 5 that is the fifth node above
    // the sand, so in water five nodes deep heights 4 and 5 succeed and 6 fails. Another try may
    // then draw a lower height.
    const ItemDef& above = engine.map.def(sand.above(height));
    // The first test rules out flowing water, the second other liquids such as lava.
    if (above.liquidtype != LiquidType::source || above.group("water") == 0) return stack;

    const std::string player = placer.name();
    // The plant spans several nodes, so both its root and its tip must be free of protection.
    if (engine.rules.is_protected(sand, player) || engine.rules.is_protected(sand.above(height), player)) {
        engine.chat.send(player, translate("Node is protected"));
        engine.rules.report_violation(sand, player);
        return stack;
    }
    // The whole plant is this one node, and its height is kept in param2: heights 4, 5 and 6 give
    // 64, 80 and 96. The node is set directly, so the item has to be taken from the stack by hand
    // below.
    engine.map.set(sand, Node(engine.content.id("default:sand_with_kelp"), 16 * height));
    if (!engine.rules.is_creative(player)) stack.take();
    return stack;
}

void register_kelp(Engine& engine) {
    Tile plant("default_kelp.png");
    plant.tileable_vertical = true;
    ItemDef def;
    def.description = translate("Kelp");
    def.drawtype = DrawType::plantlike_rooted;
    def.tiles = {"default_sand.png"};
    def.special_tiles = {plant};
    def.inventory_image = "default_kelp.png";
    def.waving = 1;
    def.paramtype = ParamType::light;
    def.paramtype2 = ParamType2::leveled;  // the height of the kelp in sixteenths of a node
    def.groups = {{"snappy", 3}};
    // The second box is the stalk, a quarter of a node wide. It reaches three nodes above the sand
    // whatever the height of the plant.
    def.selection_box = NodeBox::of({FULL_NODE, {-2.0 / 16, 0.5, -2.0 / 16, 2.0 / 16, 3.5, 2.0 / 16}});
    // This must name the same node that `after_destruct` puts back, or the player would briefly
    // see something else after digging.
    def.node_dig_prediction = "default:sand";
    def.node_placement_prediction = "";
    def.sounds = node_sound_sand_defaults(
        node_sounds({.dig = Sound{"default_dig_snappy", 0.2}, .dug = Sound{"default_grass_footstep", 0.25}}));
    def.on_place = [&engine](ItemStack stack, Actor placer, const Pointed& pointed) {
        return place_kelp(engine, std::move(stack), placer, pointed);
    };
    // Digging removes the sand together with the kelp, so the sand is put back here. Its id is
    // looked up once, at registration.
    def.after_destruct = [&map = engine.map, sand = engine.content.id("default:sand")](Pos pos, Node) {
        map.set(pos, sand);
    };
    engine.content.register_node("default:sand_with_kelp", def);
}

}  // namespace

void register_plants(Default& default_) {
    register_cacti(default_);
    register_single_plants(default_);
    // The loop variable has to be a reference to the row. `register_family` stores its address in
    // a callback, and a copy would be gone after each turn of the loop.
    for (const Family& family : FAMILIES) register_family(default_.engine, family);
    register_kelp(default_.engine);
}

}  // namespace hearthvale
