/*
 * Registers flowers, mushrooms and waterlilies as nodes, and lets the first two spread or die as
 * time goes by. The constructor first registers the decorations that suit the terrain generator,
 * then the nodes. Each periodic action calls a function member, which the constructor sets to the
 * matching spreading method. Waterlilies have no such action; their logic runs when a player
 * places one. The callbacks hold the address of this object, so it must stay where it is for as
 * long as the engine may call them.
 */
#include "mods/flowers/flowers.h"

#include "engine/base/random.h"
#include "engine/engine.h"
#include "engine/play/building.h"
#include "engine/play/chat.h"
#include "engine/terrain/terrain.h"
#include "engine/world/block_actions.h"
#include "mods/default/plants.h"
#include "mods/default/sounds.h"

namespace hearthvale {
namespace {

// Old name first, present name second. The green chrysanthemum and the black tulip have no old
// name here.
constexpr std::pair<const char*, const char*> FLOWER_ALIASES[] = {
    {"flowers:flower_rose", "flowers:rose"},
    {"flowers:flower_tulip", "flowers:tulip"},
    {"flowers:flower_dandelion_yellow", "flowers:dandelion_yellow"},
    {"flowers:flower_geranium", "flowers:geranium"},
    {"flowers:flower_viola", "flowers:viola"},
    {"flowers:flower_dandelion_white", "flowers:dandelion_white"},
};
// Three old names lead to each mushroom, so spores and fertile ones turn into the plain mushroom.
constexpr std::pair<const char*, const char*> MUSHROOM_ALIASES[] = {
    {"flowers:mushroom_spores_brown", "flowers:mushroom_brown"},
    {"flowers:mushroom_spores_red", "flowers:mushroom_red"},
    {"flowers:mushroom_fertile_brown", "flowers:mushroom_brown"},
    {"flowers:mushroom_fertile_red", "flowers:mushroom_red"},
    {"mushroom:brown_natural", "flowers:mushroom_brown"},
    {"mushroom:red_natural", "flowers:mushroom_red"},
};

}  // namespace

// The first field makes both the node name and the texture: "rose" gives flowers:rose and
// flowers_rose.png. The third becomes a group of the node, and the last two go to plantlike as
// half width and top.
const std::vector<Flowers::Flower> Flowers::datas = {
    {"rose", "Red Rose", "color_red", 2, 5},
    {"tulip", "Orange Tulip", "color_orange", 2, 3},
    {"dandelion_yellow", "Yellow Dandelion", "color_yellow", 4, -2},
    {"chrysanthemum_green", "Green Chrysanthemum", "color_green", 4, -1},
    {"geranium", "Blue Geranium", "color_blue", 2, 2},
    {"viola", "Viola", "color_violet", 5, -1},
    {"dandelion_white", "White Dandelion", "color_white", 5, -2},
    {"tulip_black", "Black Tulip", "color_black", 2, 3},
};

Flowers::Flowers(Engine& engine)
    : flower_spread([this](Pos pos, Node node) { spread_flower(pos, node); }),
      mushroom_spread([this](Pos pos, Node node) { spread_mushroom(pos, node); }),
      engine_(engine) {
    if (engine.terrain.generator() == "v6")
        register_mgv6_decorations();
    else
        register_decorations();
    register_flowers();
    register_mushrooms();
    register_waterlilies();
}

void Flowers::register_flowers() {
    for (const auto& [old_name, name] : FLOWER_ALIASES) engine_.content.register_alias(old_name, name);
    for (const Flower& flower : datas) {
        ItemDef def =
            plantlike(flower.description, std::string("flowers_") + flower.name + ".png",
                      "snappy 3, flower 1, flora 1, attached_node 1, flammable 1", flower.half_width, flower.top);
        def.groups[flower.colour] = 1;
        def.waving = 1;
        // Lets other nodes be placed straight into the flower's spot; place_waterlily asks for the
        // same trait.
        def.buildable_to = true;
        engine_.content.register_node(std::string("flowers:") + flower.name, def);
    }
    // Chosen by group, so flora registered elsewhere spreads and withers by the same rules.
    engine_.actions.add(PeriodicAction{
        .label = "Flower spread",
        .nodenames = {"group:flora"},
        .interval = 13,
        .chance = 300,
        .action = [this](Pos pos, Node node, int) { flower_spread(pos, node); },
    });
}

// One run for one plant. On desert sand it withers, without soil or light it rests, and otherwise
// it adds up to three of its kind near by. With three flora around, a run may bring them to six,
// and then further runs add nothing until some are gone.
void Flowers::spread_flower(Pos pos, Node flower) {
    Map& map = engine_.map;
    const ItemDef& ground = map.def(pos.below());
    // Plain default:sand is left out, so a flower there isn't turned into a shrub and goes on to
    // the soil check.
    if (ground.group("sand") == 1 && ground.name != "default:sand")
        return map.set(pos, engine_.content.id("default:dry_shrub"));
    // Where no light can be read, it counts as dark and nothing grows.
    if (ground.group("soil") == 0 || map.light(pos).value_or(0) < 13) return;

    const Box near = Box::around(pos, 4);
    // The box includes the plant itself, so a plant in the flora group leaves room for two others
    // before spreading stops.
    if (map.find_in(near, flora_).size() > 3) return;
    const std::vector<Pos> soils = map.find_under_air(near, soil_);
    // The list isn't renewed between draws, so the same soil may come up twice and fewer than
    // three are added. Two soils give two draws, and an empty list none, which keeps pick from
    // being called on it.
    for (std::size_t i = 0; i < std::min<std::size_t>(3, soils.size()); ++i) {
        const Pos soil = engine_.random.pick(soils);
        // The new spot needs light of its own and the very soil that the parent stands on: from
        // grass a flower doesn't go to bare dirt.
        if (map.light(soil.above()).value_or(0) >= 13 && map.name(soil) == ground.name)
            map.set(soil.above(), flower.id);
    }
}

void Flowers::register_mushrooms() {
    // The two differ in more than looks: only the brown one is in the group food_mushroom, so
    // whatever asks for that group won't take the red one.
    const auto mushroom = [&](const std::string& colour, const char* description, const char* groups, int eaten,
                              double half_width, double top) {
        const std::string name = "mushroom_" + colour;
        ItemDef def = plantlike(description, "flowers_" + name + ".png", groups, half_width, top);
        def.buildable_to = true;
        def.on_use = engine_.rules.eating(eaten);
        engine_.content.register_node("flowers:" + name, def);
    };
    mushroom("red", "Red Mushroom", "mushroom 1, snappy 3, attached_node 1, flammable 1", -5, 4, -1);
    mushroom("brown", "Brown Mushroom", "mushroom 1, food_mushroom 1, snappy 3, attached_node 1, flammable 1", 1, 3,
             -2);
    engine_.actions.add(PeriodicAction{
        .label = "Mushroom spread",
        .nodenames = {"flowers:mushroom_brown", "flowers:mushroom_red"},
        .interval = 11,
        .chance = 150,
        .action = [this](Pos pos, Node node, int) { mushroom_spread(pos, node); },
    });
    for (const auto& [old_name, name] : MUSHROOM_ALIASES) engine_.content.register_alias(old_name, name);
}

// Spreading goes by the light that a spot would have at noon, so that at night no mushroom moves
// to where the sun will reach. The light of the moment decides only whether it dies.
void Flowers::spread_mushroom(Pos pos, Node mushroom) {
    constexpr double NOON = 0.5;
    constexpr int DARK = 3, FULL_SUN = 15;
    Map& map = engine_.map;
    if (map.light(pos, NOON).value_or(0) > DARK) {
        // At a noon light of 10 it neither spreads nor dies. An unknown light is not equal to 15,
        // so it doesn't remove the mushroom either.
        if (map.light(pos) == FULL_SUN) map.remove(pos);
        return;
    }
    // Ground from two below to one above the mushroom, so a new one stands at most one node lower
    // or two higher.
    const std::vector<Pos> grounds = map.find_under_air({pos + Pos{-1, -2, -1}, pos + Pos{1, 1, 1}}, soil_or_trunk_);
    if (grounds.empty()) return;
    const Pos place = engine_.random.pick(grounds).above();
    // Unknown light counts as full sun here, unlike above, so nothing is planted where the light
    // can't be read.
    if (map.light(place, NOON).value_or(FULL_SUN) <= DARK) map.set(place, mushroom.id);
}

void Flowers::register_waterlilies() {
    ItemDef def;
    def.description = translate("Waterlily");
    def.drawtype = DrawType::nodebox;
    def.paramtype = ParamType::light;
    def.paramtype2 = ParamType2::facedir;
    def.tiles = {"flowers_waterlily.png", "flowers_waterlily_bottom.png"};
    def.inventory_image = def.wield_image = "flowers_waterlily.png";
    def.use_texture_alpha = "clip";
    // Without this the water couldn't be pointed at, and place_waterlily needs it as the node
    // under the pointer.
    def.liquids_pointable = true;
    def.walkable = false;
    def.buildable_to = true;
    def.floodable = true;
    def.groups = parse_groups("snappy 3, flower 1, flammable 1");
    def.sounds = node_sound_leaves_defaults();
    def.node_placement_prediction = "";
    // A sheet 1/64 thick, from -31/64 to -30/64, which lies 1/64 above the bottom of its node.
    def.node_box = NodeBox::of({{-0.5, -31.0 / 64, -0.5, 0.5, -15.0 / 32, 0.5}});
    def.selection_box = NodeBox::of({{-7.0 / 16, -0.5, -7.0 / 16, 7.0 / 16, -15.0 / 32, 7.0 / 16}});
    def.on_place = [this](ItemStack stack, Actor placer, const Pointed& pointed) {
        return place_waterlily(std::move(stack), placer, pointed);
    };
    engine_.content.register_node("flowers:waterlily", def);

    // A separate node for water with waves, on which the waterlily moves.
    def.waving = 3;
    // The same def is changed from here on, so the plain waterlily has to be registered first.
    // Digging a waving one yields the plain item, and players need just one kind.
    def.drop = "flowers:waterlily";
    def.groups["not_in_creative_inventory"] = 1;
    engine_.content.register_node("flowers:waterlily_waving", def);
}

// Each refusal gives the stack back with nothing taken from it. One is taken only after the lily
// is in the map.
std::optional<ItemStack> Flowers::place_waterlily(ItemStack stack, Actor placer, const Pointed& pointed) {
    // The node pointed at may have a use for the click; if so, nothing is placed.
    if (!pointed.is_node() || engine_.building.right_click(stack, placer, pointed)) return stack;
    const ItemDef& water = engine_.map.def(pointed.under);
    // Flowing water fails the first test and lava the second.
    if (water.liquidtype != LiquidType::source || water.group("water") <= 0) return stack;
    if (!engine_.map.def(pointed.above).buildable_to) return stack;
    const std::string player = placer.name();
    // Asked for the spot of the lily, which may be protected when the water isn't.
    if (engine_.rules.is_protected(pointed.above, player)) {
        engine_.chat.send(player, translate("Node is protected"));
        engine_.rules.report_violation(pointed.above, player);
        return stack;
    }
    const char* name = water.waving == 3 ? "flowers:waterlily_waving" : "flowers:waterlily";
    // The second value is the facedir, so 0 to 3 turns the lily one of four ways.
    engine_.map.set(pointed.above, Node(engine_.content.id(name), engine_.random.between(0, 3)));
    if (!engine_.rules.is_creative(player)) stack.take();
    return stack;
}

}  // namespace hearthvale
