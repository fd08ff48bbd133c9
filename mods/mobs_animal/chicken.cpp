/*
 * Gives hens their egg laying and makes the egg an item that can be placed as a node or thrown. A
 * throw creates an arrow object, and its callbacks either strike what it hits or let a chick hatch
 * on a node. The laying timer is kept per hen in `Hen`, which `register_eggs` makes known to the
 * mobs module.
 */
#include "engine/objects/players.h"
#include "mods/mobs_animal/behaviour.h"

namespace hearthvale {
namespace {

constexpr const char* THROWN_EGG = "mobs_animal:egg_entity";
constexpr double EGG_VELOCITY = 19;
constexpr double EGG_GRAVITY = 9;
constexpr double EGG_DRAG = 3;

struct Hen {
    double egg_timer = 0;
    static void fields(auto& r, auto&& field) { field("egg_timer", r.egg_timer); }
};

void strike(Actor puncher, const MobArrow& egg, Object& hit) {
    // Static because the punch receives a pointer to it.
    static const ToolCapabilities EGG{.full_punch_interval = 1, .damage_groups = {{"fleshy", 1}}};
    hit.punch({.puncher = puncher, .seconds = 1, .tool = &EGG, .shooter = egg.shooter()});
}

// One egg in ten hatches. The chick needs room above the node that the egg has hit.
void hatch(const MobArrow& egg, Pos hit) {
    Engine& engine = egg.mobs.engine;
    if (!engine.random.one_in(10)) return;
    const Pos place = hit.above();
    const NodeId node = engine.map.get(place).id;
    const NodeTraits& traits = engine.content.traits(node);
    // Unloaded, unregistered and solid nodes leave no room, so the egg is lost without a chick.
    if (node == IGNORE || !traits.registered || traits.walkable) return;
    Value chick = Value::table();
    chick.set("child", true);
    chick.set("tamed", true);
    chick.set("owner", egg.playername);
    // The chick starts from this serialized state, so it is a tame child of the thrower from the
    // beginning.
    engine.objects.add("mobs_animal:chicken", place, chick.serialize());
}

// Returns nothing if the thrower's object or the flying egg is missing. An egg is taken from the
// stack after the launch, so a failed throw costs none.
std::optional<ItemStack> throw_egg(Engine& engine, ItemStack eggs, Actor thrower) {
    const Object* shooter = engine.objects.find(thrower.id());
    if (shooter == nullptr) return {};
    engine.feed.play({"default_place_node_hard"}, {.at = thrower.position(), .distance = 5});
    auto* egg = dynamic_cast<MobArrow*>(engine.objects.add(THROWN_EGG, shooter->eyes()));
    if (egg == nullptr) return {};
    const Vec look = thrower.look();
    egg->launch(*shooter, look * EGG_VELOCITY);
    // The drag opposes the horizontal look. For a level throw along z the egg starts at 19, is
    // slowed by 3 a second and falls with 9.
    egg->acceleration = {look.x * -EGG_DRAG, -EGG_GRAVITY, look.z * -EGG_DRAG};
    eggs.take();
    return eggs;
}

}  // namespace

// A try every ten seconds at one in 100 makes about one egg in 1000 seconds.
bool lay_eggs(Creature& hen, double dtime, const Contacts&) {
    leave_behind(hen, hen.change_data<Hen>().egg_timer, dtime, 100, "mobs:egg", "default_place_node_hard");
    return true;
}

void register_eggs(Mobs& mobs, Default&) {
    Engine& engine = mobs.engine;
    mobs.keep<Hen>();
    ArrowDef thrown;
    thrown.visual_size = {0.5, 0.5, 0.5};
    thrown.textures = {"mobs_chicken_egg.png"};
    thrown.hit_player = [](MobArrow& egg, Player& player) {
        const Actor thrower = egg.shooter();
        // If the shooter can no longer be found, the egg itself counts as the puncher.
        strike(thrower ? thrower : egg, egg, player);
    };
    thrown.hit_mob = [](MobArrow& egg, Creature& mob) { strike(egg, egg, mob); };
    thrown.hit_node = [](MobArrow& egg, Pos pos, const std::string&) { hatch(egg, pos); };
    mobs.register_arrow(THROWN_EGG, std::move(thrown));

    ItemDef egg;
    egg.description = translate("Chicken Egg");
    egg.tiles = {"mobs_chicken_egg.png"};
    egg.inventory_image = egg.wield_image = "mobs_chicken_egg.png";
    egg.groups = parse_groups("food_egg 1, snappy 2, dig_immediate 3");
    egg.drawtype = DrawType::plantlike;
    egg.visual_scale = 0.7;
    egg.paramtype = ParamType::light;
    egg.sunlight_propagates = true;
    egg.walkable = false;
    egg.selection_box = NodeBox::of({{-0.2, -0.5, -0.2, 0.2, 0, 0.2}});
    egg.on_use = [&engine](ItemStack eggs, Actor thrower, const Pointed&) {
        return throw_egg(engine, std::move(eggs), thrower);
    };
    engine.content.register_node("mobs:egg", egg);
}

}  // namespace hearthvale
