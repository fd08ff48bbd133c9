/*
 * Registers bows and arrows as items and carries a shot from loading to flight. Placing or
 * secondary use of an undrawn bow runs `load`, which queues `charge`; that turns the held item
 * into its `_charged` twin and writes the arrow's name and the time of the click into it. Using
 * the twin runs `shoot`, which reads both back, works out the strength and launches a `ShotArrow`
 * entity. Separately, `aim` slows players who hold DRAWN. The callbacks capture `this`, so the
 * object must keep its address for as long as the engine can call them.
 */
#include "engine/base/clock.h"
#include "engine/base/jobs.h"
#include "engine/base/random.h"
#include "engine/content/recipes.h"
#include "engine/objects/players.h"
#include "engine/play/building.h"
#include "mods/archery/archery.h"
#include "mods/playerphysics/playerphysics.h"

namespace hearthvale {
namespace {

constexpr double SPEED = 30;  // nodes per second, for a fully drawn shot
// Both the item name that `aim` looks for and the key of the speed factor, so `aim` and the join
// callback work on the same factor. It must equal the `name_charged` that `register_bow` makes
// from "bow_wood".
constexpr const char* DRAWN = "archery:bow_wood_charged";
constexpr double AIM_INTERVAL = 0.5;

struct Effect {
    const char* type;
    Particles particles;  // `position` is relative to the point where the effect is shown
};
const std::array<double, 3> FRAMES{8, 8, 1};
// Rows are found by `type` in `particle_effect`; a type without a row shows nothing.
const Effect EFFECTS[] = {
    {"arrow",
     {.texture = "archery_arrow_particle.png",
      .amount = 1,
      .seconds = 0.1,
      .size_min = 2,
      .size_max = 2,
      .glow = 1,
      .animation = FRAMES}},
    {"arrow_crit",
     {.texture = "archery_arrow_particle.png^[colorize:#B22222:127",
      .amount = 3,
      .seconds = 0.1,
      .lifetime_min = 0.5,
      .lifetime_max = 0.5,
      .size_min = 2,
      .size_max = 2,
      .glow = 1,
      .animation = FRAMES}},
    {"bubble",
     {.texture = "bubble.png",
      .amount = 1,
      .seconds = 1,
      .velocity = {{1, 1, 0}, {1, 1, 0}},
      .acceleration = {{1, 1, 1}, {1, 1, 1}},
      .lifetime_min = 0.2,
      .lifetime_max = 0.5,
      .size_min = 0.5,
      .size_max = 1}},
    {"arrow_tipped",
     {.texture = "archery_arrow_tipped_particle.png^[colorize:#008000:127",
      .amount = 5,
      .seconds = 1,
      .position = {{-0.5, -0.5, -0.5}, {0.5, 0.5, 0.5}},
      .velocity = {{-0.4, 0.4, -0.4}, {0.4, 0.6, 0.4}},
      .acceleration = {{0.2, 0.4, 0.2}, {0.4, 0.6, 0.4}},
      .lifetime_min = 0.4,
      .lifetime_max = 0.8,
      .size_min = 4,
      .size_max = 6,
      .glow = 1,
      .animation = FRAMES}},
};

// The node type that gives arrow entities their look. It is never placed in the world.
ItemDef arrow_node() {
    const std::string tile = "archery_arrow_tile_";
    ItemDef def;
    def.drawtype = DrawType::nodebox;
    // Two flat plates that cross along the z axis form the shaft, and a full square at z = -0.5
    // closes one end.
    def.node_box = NodeBox::of(
        {{-0.1875, 0, -0.5, 0.1875, 0, 0.5}, {0, -0.1875, -0.5, 0, 0.1875, 0.5}, {-0.5, -0.5, -0.5, 0.5, 0.5, -0.5}});
    def.tiles = {tile + "point_top.png",  tile + "point_bottom.png", tile + "point_right.png",
                 tile + "point_left.png", tile + "tail.png",         tile + "tail.png"};
    def.groups = {{"not_in_creative_inventory", 1}};
    def.paramtype = ParamType::light;
    def.sunlight_propagates = true;
    def.collision_box = def.selection_box = NodeBox::of({Cuboid()});
    return def;
}

}  // namespace

Archery::Archery(Engine& engine, PlayerPhysics& playerphysics) : engine_(engine), playerphysics_(playerphysics) {
    engine.objects.register_entity(ShotArrow::NAME, ShotArrow::def(*this));
    register_bow("bow_wood", {.description = "Wooden Bow",
                              .uses = 385,
                              .crit_chance = 10,
                              .recipe = {{"", "default:stick", "farming:string"},
                                         {"default:stick", "", "farming:string"},
                                         {"", "default:stick", "farming:string"}}});
    // The interval of 1 is also the drawing time: `load` plays its second sound after 1 second,
    // and `shoot` assumes a draw of 1 second when the real one is unknown.
    register_arrow("arrow", {.description = "Arrow",
                             .inventory_image = "archery_arrow.png",
                             .craft = {{"default:flint"}, {"group:stick"}, {"group:wool"}},
                             .tool_capabilities = {.full_punch_interval = 1, .damage_groups = {{"fleshy", 2}}}});
    engine.recipes.add({.type = "fuel", .recipe = {{"archery:bow_wood"}}, .burntime = 3});
    engine.recipes.add({.type = "fuel", .recipe = {{"archery:arrow"}}, .burntime = 1});
    engine.content.register_node("archery:arrow_node", arrow_node());

    // The factor of a player who left with a drawn bow is still stored, but has no effect when he joins. `aim` slows
    // him again once the factor is removed.
    engine.players.on_join.add(
        [this](Player& player) { playerphysics_.remove_physics_factor(player, "speed", DRAWN); });
    engine.on_step.add([this](double dtime) { aim(dtime); });
}

// Turns one bow into two tools, undrawn and drawn. Returns false only for an empty name; a name
// that is used again replaces the entry in `registered_bows`.
bool Archery::register_bow(const std::string& short_name, Bow bow) {
    if (short_name.empty()) return false;
    bow.name = "archery:" + short_name;
    bow.name_charged = bow.name + "_charged";
    if (bow.description.empty()) bow.description = short_name;

    ItemDef def;
    def.description = bow.description;
    def.inventory_image = bow.inventory_image;
    def.groups = {{"bow", 1}, {"flammable", 1}};
    def.on_place = def.on_secondary_use = [this](ItemStack stack, Actor user, const Pointed& pointed) {
        return load(std::move(stack), user, pointed);
    };
    engine_.content.register_tool(bow.name, def);

    // The definition is reused, so the description and the groups carry over. The two handlers are
    // cleared because `load` expects the undrawn name: for a drawn bow it would look up a name
    // that ends in "_charged_charged".
    def.inventory_image = bow.inventory_image_charged;
    def.groups["not_in_creative_inventory"] = 1;
    def.on_place = def.on_secondary_use = {};
    def.on_use = [this](ItemStack stack, Actor user, const Pointed&) { return shoot(std::move(stack), user); };
    engine_.content.register_tool(bow.name_charged, def);

    if (!bow.recipe.empty()) engine_.recipes.add({.output = bow.name, .recipe = bow.recipe});
    // Comes last because the move empties `bow`. The key is the drawn name, which `load` forms
    // with the suffix and `shoot` finds on the stack itself.
    registered_bows[bow.name_charged] = std::move(bow);
    return true;
}

bool Archery::register_arrow(const std::string& short_name, Arrow arrow) {
    if (short_name.empty()) return false;
    arrow.name = "archery:" + short_name;
    if (arrow.description.empty()) arrow.description = short_name;

    ItemDef def;
    def.description = arrow.description;
    def.inventory_image = arrow.inventory_image;
    def.groups = {{"arrow", 1}, {"flammable", 1}};
    engine_.content.register_craftitem(arrow.name, def);

    // The output joins name and count, so a `craft_count` of 4 gives "archery:arrow 4".
    if (!arrow.craft.empty())
        engine_.recipes.add({.output = arrow.name + " " + std::to_string(arrow.craft_count), .recipe = arrow.craft});
    registered_arrows[arrow.name] = std::move(arrow);
    return true;
}

// ---- Loading

std::optional<ItemStack> Archery::load(ItemStack stack, Actor user, const Pointed& pointed) {
    // The thing that was clicked comes first: if `right_click` handles the click, no arrow is
    // loaded.
    if (engine_.building.right_click(stack, user, pointed)) return stack;
    const Inventory* const inventory = user.inventory();
    if (!inventory || !registered_bows.contains(stack.name + "_charged")) return {};
    const Inventory::List& carried = inventory->list("main");
    // Takes the first arrow in list order, whatever its type. It isn't removed yet; `charge` does
    // that.
    const auto arrow = std::find_if(carried.begin(), carried.end(), [&](const ItemStack& item) {
        return !item.empty() && registered_arrows.contains(item.name);
    });
    if (arrow == carried.end()) return {};

    // The result of this click is put into the hand after this function, so the bow can only be charged later.
    engine_.jobs.after(0, [this, player = user.name(), bow = stack.name, name = arrow->name,
                           now = engine_.clock.now()] { charge(player, bow, name, now); });
    const double interval = registered_arrows[arrow->name].tool_capabilities.full_punch_interval;
    // Holds the player's name instead of a pointer, since he may leave during the interval. The
    // sound is left out if he no longer wields the drawn bow.
    engine_.jobs.after(interval, [this, player = user.name(), charged = stack.name + "_charged"] {
        const Player* const archer = engine_.players.find(player);
        if (archer && archer->wielded().name == charged)
            engine_.feed.play({"archery_bow_loaded", 0.6}, {.to_player = player});
    });
    engine_.feed.play({"archery_bow_load", 0.6}, {.to_player = user.name()});
    return stack;
}

// Finishes what `load` began, with everything checked again, as the player may have changed his
// item or lost the arrow in between. Of two queued calls for the same bow, the second finds the
// drawn name in the hand and returns, so only one arrow is spent.
void Archery::charge(const std::string& player, const std::string& bow, const std::string& arrow, std::int64_t loaded) {
    Player* const archer = engine_.players.find(player);
    // A player who has left gives an empty stack, whose name can't match `bow`, so the next line
    // returns before it uses the null pointer.
    ItemStack held = archer ? archer->wielded() : ItemStack();
    if (held.name != bow || !archer->items().contains("main", arrow)) return;
    if (!engine_.rules.is_creative(player)) archer->inventory()->remove("main", arrow);
    // Only the name and two texts change, so the wear of the bow is kept. `loaded` is the time of
    // the click, not of this call.
    held.name = bow + "_charged";
    held.set_text("arrow", arrow);
    held.set_text("time_load", std::to_string(loaded));
    archer->set_wielded(std::move(held));
}

// ---- Shooting

std::optional<ItemStack> Archery::shoot(ItemStack stack, Actor user) {
    // Must be read before the text is cleared below. If the arrow, the bow or the archer's object
    // isn't found, the stack goes back unchanged and still drawn.
    const auto found_arrow = registered_arrows.find(stack.text("arrow"));
    const auto found_bow = registered_bows.find(stack.name);
    const Object* const archer = engine_.objects.find(user.id());
    if (found_arrow == registered_arrows.end() || found_bow == registered_bows.end() || !archer) return stack;
    const Arrow& arrow = found_arrow->second;
    const Bow& bow = found_bow->second;

    Shot shot{.arrow = arrow.name, .user_name = user.name()};
    // Without a valid `time_load` in the past, the time of drawing isn't known, and the bow counts as fully drawn.
    const auto loaded = parse_number(stack.text("time_load"));
    const bool known = loaded && *loaded <= static_cast<double>(engine_.clock.now());
    // The difference is converted to seconds: a click that lies half of `Clock::SECOND` back gives
    // a `draw_time` of 0.5.
    shot.draw_time = known ? (static_cast<double>(engine_.clock.now()) - *loaded) / Clock::SECOND
                           : arrow.tool_capabilities.full_punch_interval;
    const double strength = arrow.strength(shot.draw_time);
    // A critical hit needs a known drawing time and full strength, so the assumed time above can't
    // produce one. A `crit_chance` of 1 or less switches critical hits off.
    shot.is_critical_hit = known && bow.crit_chance > 1 && strength == 1 && engine_.random.one_in(bow.crit_chance);

    stack.set_text("arrow", "");
    stack.name = bow.name;
    // The shot travels as serialized text in the entity's start data. If no entity can be added,
    // the bow comes back undrawn, without wear or sound.
    Entity* const flying = engine_.objects.add(ShotArrow::NAME, archer->eyes(), to_value(shot).serialize());
    if (!flying) return stack;
    const Vec look = user.look();
    // Strength scales the speed only: 0.5 gives 15 nodes per second and 1 gives 30. The
    // acceleration below is the same for both; its horizontal part points against the look and
    // slows the arrow.
    flying->velocity = look * (SPEED * strength);
    flying->acceleration = {-3 * look.x, -10, -3 * look.z};
    flying->rotation.y = dir_to_yaw(look);

    // The lower bound of 1 prevents a division by zero; a bow with 0 `uses` takes the full
    // MAX_WEAR in one shot.
    engine_.building.wear(stack, ItemStack::MAX_WEAR / std::max(1, bow.uses), user, user.position());
    engine_.feed.play({shot.is_critical_hit ? "archery_bow_shoot_crit" : "archery_bow_shoot", 0.3},
                      {.at = user.position(), .distance = 10});
    return stack;
}

// Searches by name on each call, so a shot that outlives its archer's stay yields an empty `Actor`
// instead of a dangling pointer.
Actor Archery::archer(const Shot& shot) const {
    Player* const archer = engine_.players.find(shot.user_name);
    return archer ? *archer : Actor();
}

void Archery::particle_effect(const Vec& at, const std::string& type) const {
    for (const Effect& effect : EFFECTS) {
        if (effect.type != type) continue;
        Particles particles = effect.particles;
        // Shifts the relative box to the given point: "arrow_tipped" at (10, 5, 10) spawns between
        // (9.5, 4.5, 9.5) and (10.5, 5.5, 10.5).
        particles.position = {at + particles.position.min, at + particles.position.max};
        engine_.feed.show(particles);
    }
}

// Adds up step times and checks the players once the sum exceeds AIM_INTERVAL, so slowing down and
// recovering can lag behind the change of item by about half a second.
void Archery::aim(double dtime) {
    since_aim_ += dtime;
    if (since_aim_ <= AIM_INTERVAL) return;
    since_aim_ = 0;
    for (Player* player : engine_.players.connected()) {
        const bool draws = player->wielded().name == DRAWN;
        // The stored factor doubles as the memory of who is slowed. If it agrees with the wielded
        // item, nothing is sent; otherwise factor and field of view change together.
        if (draws == playerphysics_.get_physics_factor(*player, "speed", DRAWN).has_value()) continue;
        if (draws)
            playerphysics_.add_physics_factor(*player, "speed", DRAWN, 0.25);
        else
            playerphysics_.remove_physics_factor(*player, "speed", DRAWN);
        player->fov = {.value = draws ? 0.9 : 1, .is_multiplier = true, .transition_time = 0.4};
    }
}

}  // namespace hearthvale
