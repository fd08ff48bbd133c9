// Crops: sowing them, and the steps in which they grow.
#include "engine/engine.h"
#include "engine/play/building.h"
#include "engine/world/block_actions.h"
#include "mods/default/sounds.h"
#include "mods/farming/farming.h"

namespace hearthvale {
namespace {

// Returns what a plant yields when it is dug at `step`. The riper the plant, the more likely is each of the four drops.
Drop yield(const Farming::Crop& crop, int step, int steps) {
    // With 8 steps this gives 8 at step 1, 8 - 21 / 7 = 5 at step 4 and 1 at step 8. The division
    // is between whole numbers. A plant with a single step is ripe at once and gets 1, which also
    // avoids dividing by zero.
    const int rarity = steps > 1 ? 8 - (step - 1) * 7 / (steps - 1) : 1;
    return DropTable{
        .items = {
            {{crop.harvest}, rarity}, {{crop.harvest}, 2 * rarity}, {{crop.seed}, rarity}, {{crop.seed}, 2 * rarity}}};
}

}  // namespace

// Registers the seed node, the harvest item, one node for each step and the action that starts
// missing timers. Without at least one step nothing is registered and the result is empty. The
// name is split at its colon: "farming:wheat" gives the seed "farming:seed_wheat", the steps
// "farming:wheat_1" and so on, and the harvest "farming:wheat" itself.
std::optional<Farming::Crop> Farming::register_plant(const std::string& name, PlantDef plant) {
    if (plant.steps < 1) return {};
    const std::size_t colon = name.find(':');
    const std::string package = name.substr(0, colon), pname = name.substr(colon + 1);
    const std::string picture = package + "_" + pname;
    if (plant.harvest_description.empty()) {
        plant.harvest_description = pname;
        char& first = plant.harvest_description.front();
        if (first >= 'a' && first <= 'z') first = static_cast<char>(first - 'a' + 'A');
    }
    // Stored only after the harvest description has been filled in, so the entry holds the final
    // text.
    registered_plants[pname] = plant;

    Registry& content = engine_.content;
    const Crop crop{package + ":seed_" + pname, name};
    const auto step_name = [&](int step) { return name + "_" + std::to_string(step); };

    ItemDef growing;  // what the seed and all steps have in common
    growing.paramtype = ParamType::light;
    growing.place_param2 = plant.place_param2;
    growing.walkable = false;
    growing.selection_box = NodeBox::of({{-0.5, -0.5, -0.5, 0.5, -5.0 / 16, 0.5}});
    minlight.set(growing, plant.minlight);
    maxlight.set(growing, plant.maxlight);
    // Returning false ends this timer. If the plant is to go on growing, grow_plant has already
    // started another one with a newly drawn time.
    growing.on_timer = [this](Pos pos, double) {
        grow_plant(pos);
        return false;
    };

    ItemDef seed = growing;
    seed.description = plant.description;
    seed.tiles = {plant.inventory_image};
    seed.inventory_image = seed.wield_image = plant.inventory_image;
    seed.drawtype = DrawType::signlike;
    seed.paramtype2 = ParamType2::wallmounted;
    seed.sunlight_propagates = true;
    seed.groups = parse_groups("seed 1, snappy 3, attached_node 1, flammable 2");
    for (const std::string& group : plant.fertility) seed.groups[group] = 1;
    fertility.set(seed, plant.fertility);
    seed.sounds = node_sound_dirt_defaults(node_sounds({.dig = Sound{"", 0},
                                                        .dug = Sound{"default_grass_footstep", 0.2},
                                                        .place = Sound{"default_place_node", 0.25}}));
    // The seed and the steps form a chain through next_plant, which grow_plant follows one link at
    // a time.
    next_plant.set(seed, step_name(1));
    // The name is copied into the function, since `crop` is gone by the time a seed is placed. A
    // click that right_click has dealt with plants nothing.
    seed.on_place = [this, name = crop.seed](ItemStack stack, Actor placer,
                                             const Pointed& pointed) -> std::optional<ItemStack> {
        if (engine_.building.right_click(stack, placer, pointed)) return stack;
        return place_seed(std::move(stack), placer, pointed, name);
    };
    content.register_node(crop.seed, seed);

    ItemDef harvest;
    harvest.description = plant.harvest_description;
    harvest.inventory_image = picture + ".png";
    harvest.groups = plant.groups;
    content.register_craftitem(crop.harvest, harvest);

    // The seed and all steps but the last, which are the nodes that need a timer. With three steps
    // these are the seed, step 1 and step 2.
    std::vector<std::string> unripe{crop.seed};
    for (int i = 1; i <= plant.steps; ++i) {
        ItemDef step = growing;
        step.description = plant.harvest_description;
        step.drawtype = DrawType::plantlike;
        step.waving = 1;
        step.buildable_to = true;
        step.tiles = {picture + "_" + std::to_string(i) + ".png"};
        step.paramtype2 = plant.paramtype2;
        step.groups = parse_groups("snappy 3, flammable 2, plant 1, not_in_creative_inventory 1, attached_node 1");
        step.groups[pname] = i;
        step.drop = yield(crop, i, plant.steps);
        step.sounds = node_sound_leaves_defaults();
        // The last step gets no next plant, and that is how grow_plant knows that it is ripe.
        if (i < plant.steps) {
            next_plant.set(step, step_name(i + 1));
            unripe.push_back(step_name(i));
        }
        content.register_node(step_name(i), step);
    }

    // Plants that were generated with new land or come from older worlds may have no timer yet.
    engine_.actions.add(LoadAction{
        .name = package + ":start_nodetimer_" + pname,
        .nodenames = unripe,
        .run_at_every_load = true,
        .action =
            [this](Pos pos, Node) {
                // This runs at every load, so a running timer must be left alone. Otherwise a
                // plant whose land is often loaded would have its wait begin again each time.
                if (!engine_.map.timer_left(pos)) tick_again(pos);
            },
    });
    return crop;
}

// Plants a seed on top of tilled ground and starts its timer. The stack comes back unchanged if
// the seed can't go there, and the result is empty if either place is refused to the player.
std::optional<ItemStack> Farming::place_seed(ItemStack stack, Actor placer, const Pointed& pointed,
                                             const std::string& plantname) {
    if (!pointed.is_node()) return stack;
    const Pos under = pointed.under, above = pointed.above;
    const std::string player = placer.name();
    if (engine_.rules.refuses(under, player) || engine_.rules.refuses(above, player)) return {};
    Map& map = engine_.map;
    // The seed must go on the top face, into a place that can be built over. Soil of at least 2
    // means a field: dry ones have 2 and wet ones 3, while untilled desert sand has 1 and is
    // turned down.
    if (above != under.above() || !map.def(above).buildable_to || map.def(under).group("soil") < 2) return stack;

    engine_.log.action(escape_log(player) + " places node " + plantname + " at " + position_text(above));
    map.set(above, Node(engine_.content.id(plantname), 1));
    tick(above);
    if (!engine_.rules.is_creative(player)) stack.take();
    return stack;
}

// The wait before each regular step. A plant with 8 steps needs 8 of these waits from seed to
// ripe, so 1328 to 2288 in all if nothing holds it up.
void Farming::tick(Pos pos) const { engine_.map.start_timer(pos, engine_.random.between(166, 286)); }
// The shorter wait before another try, when a plant couldn't grow or had no timer.
void Farming::tick_again(Pos pos) { engine_.map.start_timer(pos, engine_.random.between(40, 80)); }

// Takes the plant one step further if its surroundings allow it. A seed only asks for ground of a
// fitting group, whereas later steps need wet soil and light within the plant's limits.
void Farming::grow_plant(Pos pos) {
    Map& map = engine_.map;
    const ItemDef& plant = map.def(pos);
    const std::string& next = next_plant[plant];
    if (next.empty()) return;
    const ItemDef& ground = map.def(pos.below());
    if (plant.group("seed") != 0) {
        // Ground that isn't loaded can't be judged. Trying again later keeps the seed from being
        // given up as standing on barren ground.
        if (!map.loaded(pos.below())) return tick_again(pos);
        const auto fertile = [&](const std::string& group) { return ground.group(group) != 0; };
        const std::vector<std::string>& wanted = fertility[plant];
        // On barren ground no new timer is started, so the seed rests until the load action finds
        // it without one.
        if (std::none_of(wanted.begin(), wanted.end(), fertile)) return;
    } else {
        const auto light = map.light(pos);
        // Soil 3 is a wet field. Dryness, unknown light and light outside the limits, which
        // themselves still count as enough, all merely delay the plant.
        if (ground.group("soil") < 3 || !light || *light < minlight[plant] || *light > maxlight[plant])
            return tick_again(pos);
    }
    map.swap(pos, Node(engine_.content.id(next), plant.place_param2.value_or(0)));
    // The node is looked up anew because `plant` describes the step before the swap. A plant that
    // has just become ripe gets no timer.
    if (!next_plant[map.def(pos)].empty()) tick(pos);
}

}  // namespace hearthvale
