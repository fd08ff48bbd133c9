// Rails, and where they lead.
#include "engine/base/facing.h"
#include "engine/content/cube_image.h"
#include "engine/objects/objects.h"
#include "engine/play/building.h"
#include "mods/carts/carts.h"
#include "mods/default/sounds.h"

namespace hearthvale {
namespace {

struct Row {
    const char* name;
    const char* description;
    const char* suffix;  // suffix of the texture names
    // With 0, `Cart::roll` falls back on coasting or the hand brake. Another value replaces both,
    // so on a powered rail a cart goes from 4 to the limit of 7 in 0.6 seconds.
    double acceleration;
};
constexpr Row RAILS[] = {
    {"carts:rail", "Rail", "", 0},
    {"carts:powerrail", "Powered Rail", "_pwr", 5},
    {"carts:brakerail", "Brake Rail", "_brk", -3},
};

}  // namespace

Carts::Carts(Engine& engine_, PlayerApi& player_api_) : engine(engine_), player_api(player_api_) {
    for (const Row& row : RAILS) {
        ItemDef def;
        def.description = translate(row.description);
        // The order is the one that `register_rail` expects of the tiles. The second powered one
        // is "carts_rail_curved_pwr.png".
        for (const char* shape : {"straight", "curved", "t_junction", "crossing"})
            def.tiles.emplace_back(std::string("carts_rail_") + shape + row.suffix + ".png");
        register_rail(row.name, def, {.acceleration = row.acceleration});
    }
    // This has to follow the loop, which registers the rail and gives it the tiles. The first tile
    // is the straight rail.
    engine.content.override_item("carts:rail",
                                 [](ItemDef& def) { def.inventory_image = def.wield_image = def.tiles.front().name; });
    engine.content.register_alias("default:rail", "carts:rail");

    ObjectProperties body;
    body.visual = "mesh";
    body.mesh = "carts_cart.b3d";
    body.textures = {"carts_cart.png"};
    // This function and `on_place` below keep `this`, so the object must stay at its address for
    // as long as the engine may call them.
    engine.objects.register_entity(Cart::NAME, {.properties = body, .make = [this](Objects& objects) {
                                                    return std::make_unique<Cart>(objects, *this);
                                                }});

    ItemDef item;
    item.description = translate("Cart") + "\n" + translate("(Sneak+Click to pick up)");
    item.inventory_image = cube_image("carts_cart_top.png", "carts_cart_front.png", "carts_cart_side.png");
    item.wield_image = "carts_cart_front.png";
    item.on_place = [this](ItemStack stack, Actor placer, const Pointed& pointed) {
        return put_on_rail(std::move(stack), placer, pointed);
    };
    engine.content.register_craftitem(Cart::NAME, item);
}

// `is_rail` tests that `rail` isn't zero, while the rating of `connect_to_raillike` is the type
// itself, here 1.
Groups Carts::get_rail_groups() {
    return parse_groups("dig_immediate 2, attached_node 1, rail 1, connect_to_raillike 1");
}

// The caller's draw type, light, walkability and selection box are overwritten, but his sounds are
// kept if he gives any. Registering a name again replaces its parameters.
void Carts::register_rail(const std::string& name, ItemDef def, RailParams params) {
    def.drawtype = DrawType::raillike;
    def.paramtype = ParamType::light;
    def.sunlight_propagates = true;
    def.walkable = def.is_ground_content = false;
    def.selection_box = NodeBox::of({{-0.5, -0.5, -0.5, 0.5, -0.5 + 1.0 / 16, 0.5}});
    def.groups.merge(get_rail_groups());
    if (!def.sounds) def.sounds = node_sound_metal_defaults();
    engine.content.register_node(name, def);
    railparams[name] = std::move(params);
}

int Carts::railtype(Pos pos) const { return engine.map.def(pos).group("connect_to_raillike"); }

bool Carts::is_rail(Pos pos, int type) const {
    return engine.map.def(pos).group("rail") != 0 && (type == 0 || railtype(pos) == type);
}

Pos Carts::velocity_to_dir(const Vec& velocity) { return facing_to_dir(dir_to_facing(velocity)); }

// The slope of `direction` is dropped, so each rail is judged afresh. For a cart moving along (0,
// 0, 1), left is (-1, 0, 0). The way back is never tried, which is why a dead end gives zero.
Carts::Way Carts::get_rail_direction(Pos rail, Pos direction, const Controls* keys, Turn turned, int type) const {
    const Pos ahead{direction.x, 0, direction.z}, left{-direction.z, 0, direction.x};
    const auto towards = [&](Pos side) {
        // A level rail wins over one that leads up, and that over one that leads down.
        for (const int rise : {0, 1, -1})
            if (is_rail(rail + side.above(rise), type)) return side.above(rise);
        return Pos{};
    };
    // Holding both keys counts as holding none.
    const Turn held = !keys || keys->left == keys->right ? Turn::none : keys->left ? Turn::left : Turn::right;
    if (held != Turn::none && held != turned) {
        const Pos side = held == Turn::left ? left : -left, way = towards(side);
        // Where the held side is the only way on, the track merely bends. The key then isn't used
        // up and still counts at the next real junction.
        const bool junction = towards(ahead) != Pos{} || towards(-side) != Pos{};
        if (way != Pos{}) return {way, junction ? held : Turn::none};
    }
    // Without a fresh key the cart prefers straight on, then left, then right. A key that has been
    // used stays remembered while it is held; letting go or changing keys clears it, so the next
    // press counts again.
    for (const Pos side : {ahead, left, -left})
        if (const Pos way = towards(side); way != Pos{}) return {way, held == turned ? held : Turn::none};
    return {};
}

// Returns nullopt if no cart could be placed. A click that the pointed node handles itself comes
// first and returns the stack.
std::optional<ItemStack> Carts::put_on_rail(ItemStack stack, Actor placer, const Pointed& pointed) {
    if (engine.building.right_click(stack, placer, pointed)) return stack;
    if (!pointed.is_node()) return {};
    // The player may point at the rail itself or at the ground below it.
    const Pos place = is_rail(pointed.under) ? pointed.under : pointed.above;
    // The cart is added before the item is taken, so a failure costs the player nothing.
    if (!is_rail(place) || !engine.objects.add(Cart::NAME, place)) return {};
    engine.feed.play({"default_place_node_metal", 0.5}, {.at = pointed.above});
    if (!engine.rules.is_creative(placer.name())) stack.take();
    return stack;
}

}  // namespace hearthvale
