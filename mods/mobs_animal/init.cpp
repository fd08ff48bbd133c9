/*
 * Holds the table of all animal kinds and registers those that the settings allow. The constructor
 * of `MobsAnimal` walks the table once at start: for each enabled kind it expands the varieties,
 * adjusts every species to the settings and the terrain, registers it, and then adds the kind's
 * products and extras. The behaviour itself is attached to the species as callbacks, most of which
 * are defined in the package's other sources. `pick_up` and `leave_behind` at the end are shared
 * by several kinds. The node sets and food list are defined above the table because its
 * initializers copy them.
 */
#include "engine/base/log.h"
#include "engine/base/settings.h"
#include "engine/terrain/terrain.h"
#include "mods/mobs_animal/behaviour.h"
#include "mods/mobs_animal/mobs_animal.h"

namespace hearthvale {
namespace {

// One row of the table below. A null `varieties` means that `species` is registered as it stands,
// and a null `also` means that there is nothing more to register. Both are plain function
// pointers, so a lambda used here must not capture anything; the sheep's alias is such a lambda.
struct Animal {
    // This need not match the name of the species: "warthog" registers "mobs_animal:pumba", and
    // "sheep" registers several types such as "mobs_animal:sheep_white". The same word selects the
    // products in `register_products`, so changing it affects the setting and the items alike.
    const char* kind;  // as in the setting "mobs_animal.KIND"
    Species species;
    std::vector<Species> (*varieties)(const Species&) = nullptr;  // makes the species that replace `species`
    void (*also)(Mobs&, Default&) = nullptr;                      // registers what else belongs to this kind
};

// These must stay above `ANIMALS`. Objects of one source file are initialized from top to bottom,
// and a table built first would copy empty sets. `GRASSLAND` is also read later, when the
// constructor replaces the warthog's rule.
const NodeSet GRASSLAND{"default:dirt_with_grass"}, GRASS{"group:grass"};

// The spawn rule shared by the animals of daylight. Callers vary the ground, what must be next to
// it, the chance and the heights. The chicken uses the default upper limit and gets 5 to 200,
// while the kitten passes its own and gets 5 to 50. The rat does not use this function, as it
// lives in dim light at height 0 or below.
MobSpawn by_day(const NodeSet& nodes, const NodeSet& neighbors, double chance, int min_height, int max_height = 200) {
    // Fields not named here, such as `max_light` and `on_spawn`, keep the defaults of `MobSpawn`.
    // Named fields have to follow the order of their declaration, or the code does not compile.
    return {.nodes = nodes,
            .neighbors = neighbors,
            .min_light = 14,
            .interval = 60,
            .chance = chance,
            .min_height = min_height,
            .max_height = max_height,
            .day_toggle = true};
}

// Turns an ordinary rule into one for a herd. The rule is passed by value, so the caller's own
// copy stays as it was and the result can go straight into the table.
MobSpawn with_herd(MobSpawn rule) {
    rule.active_object_count = 3;
    // `bring_herd` receives the first animal and its position and adds the companions. Because it
    // hangs on the spawn rule and not on the species, a sheep that appears in another way, for
    // example from an egg or by dyeing, does not bring a herd through this rule.
    rule.on_spawn = bring_herd;
    return rule;
}

// What cows and sheep follow. Like the node sets above, it has to be initialized before the table
// that copies it.
const std::vector<std::string> CORN{"farming:wheat", "default:grass_1", "farming:barley", "farming:oat", "farming:rye"};

// The order of the rows is the order of registration. Values left out of a row keep the defaults
// of their types. The sheep row has no species name because `sheep_of_all_colours` makes the
// finished species from it. The panda has no spawn rule, so it does not appear by itself unless a
// custom function adds one. For cows and sheep `replace_what` lists two meals: grass in the
// animal's own node becomes air, and the grassy ground one node below, at offset -1, becomes dirt.
// Both end in `graze`, which counts them.
const Animal ANIMALS[] = {
    {.kind = "chicken",
     .species = {.name = "mobs_animal:chicken",
                 .description = "Chicken",
                 .image = "mobs_chicken_inv.png",
                 .def = {.traits = {.kind = MobKind::animal,
                                    .passive = true,
                                    .collisionbox = {-0.3, -0.2, -0.3, 0.3, 0.1, 0.3},
                                    .stepheight = 0.6,
                                    .hp_min = 5,
                                    .hp_max = 10,
                                    .water_damage = 1,
                                    .lava_damage = 5,
                                    .fall_damage = false,
                                    .fall_speed = -4,
                                    .run_velocity = 3,
                                    .fear_height = 5,
                                    .runaway = true,
                                    .drops = {{"mobs:chicken_raw", 1, 1, 1}, {"mobs:chicken_feather", 1, 0, 2}}},
                         .mesh = "mobs_chicken.b3d",
                         .textures = {{"mobs_chicken.png"}, {"mobs_chicken_brown.png"}, {"mobs_chicken_black.png"}},
                         .child_texture = {"mobs_chick.png"},
                         .makes_footstep_sound = true,
                         .animation = {{"stand", {1, 29, 28}},
                                       {"stand1", {31, 69, 32}},
                                       {"walk", {71, 89, 24}},
                                       {"run", {91, 109, 24}},
                                       {"die", {104, 117, 15}}},
                         .sounds = {.random = "mobs_chicken"},
                         .armor = 200,
                         .follow = {"farming:seed_wheat", "farming:seed_cotton", "farming:seed_barley",
                                    "farming:seed_oat", "farming:seed_rye"},
                         .runaway_from = {"player", "mobs_animal:pumba"},
                         .do_custom = lay_eggs,
                         .on_rightclick = care_on_click({.capture = {30, 50, 80}})},
                 .spawn = by_day(GRASSLAND, GRASS, 8000, 5),
                 .former_name = "mobs:chicken"},
     .also = register_eggs},

    {.kind = "cow",
     .species = {.name = "mobs_animal:cow",
                 .description = "Cow",
                 .image = "mobs_cow_inv.png",
                 .def = {.traits = {.kind = MobKind::animal,
                                    .collisionbox = {-0.4, -0.2, -0.4, 0.4, 1.2, 0.4},
                                    .hp_min = 5,
                                    .hp_max = 20,
                                    .water_damage = 0.01,
                                    .lava_damage = 5,
                                    .jump_height = 6,
                                    .fear_height = 2,
                                    .pushable = true,
                                    .view_range = 8,
                                    .attack_type = AttackType::dogfight,
                                    .damage = 4,
                                    .reach = 2,
                                    .attack_npcs = false,
                                    .drops = {{"mobs:meat_raw", 1, 1, 3}, {"mobs:leather", 1, 0, 2}}},
                         .mesh = "mobs_cow.b3d",
                         .textures = {{"mobs_cow.png"}, {"mobs_cow2.png"}, {"mobs_cow3.png"}},
                         .makes_footstep_sound = true,
                         .animation = {{"stand", {0, 29, 15}},
                                       {"stand1", {35, 74, 15}},
                                       {"walk", {85, 114, 20}},
                                       {"run", {120, 139, 30}},
                                       {"punch", {145, 160, 20}},
                                       {"die", {165, 184, 10, false}}},
                         .sounds = {.random = "mobs_cow"},
                         .armor = 200,
                         .follow = CORN,
                         .replace_what = {{GRASS, "air", 0}, {GRASSLAND, "default:dirt", -1}},
                         .replace_rate = 10,
                         .on_rightclick = care_on_click({.capture = {0, 5, 60}, .fed = fed, .other = milk}),
                         .on_replace = graze},
                 .spawn = by_day(GRASSLAND, GRASS, 8000, 5),
                 .former_name = "mobs:cow"},
     .also = register_cheese},

    {.kind = "rat",
     .species = {.name = "mobs_animal:rat",
                 .description = "Rat",
                 .image = "mobs_rat_inv.png",
                 .def = {.traits = {.kind = MobKind::animal,
                                    .passive = true,
                                    .collisionbox = {-0.2, -0.2, -0.2, 0.2, 0.2, 0.2},
                                    .stepheight = 0.6,
                                    .hp_min = 1,
                                    .hp_max = 4,
                                    .fear_height = 2,
                                    .runaway = true},
                         .mesh = "mobs_rat.b3d",
                         .textures = {{"mobs_rat.png"}, {"mobs_rat2.png"}},
                         .animation = {{"stand", {120, 199}}, {"walk", {0, 89}}},
                         .speed_normal = 42,
                         .sounds = {.random = "mobs_rat"},
                         .armor = 200,
                         .on_rightclick = pick_up},
                 .spawn = MobSpawn{.nodes = {"default:stone"},
                                   .min_light = 3,
                                   .max_light = 9,
                                   .interval = 60,
                                   .chance = 8000,
                                   .max_height = 0},
                 .former_name = "mobs:rat"}},

    {.kind = "sheep",
     .species = {.def = {.traits = {.kind = MobKind::animal,
                                    .passive = true,
                                    .collisionbox = {-0.5, -0.2, -0.5, 0.5, 1.2, 0.5},
                                    .stepheight = 0.6,
                                    .hp_min = 8,
                                    .hp_max = 10,
                                    .water_damage = 0.01,
                                    .lava_damage = 5,
                                    .jump_height = 6,
                                    .fear_height = 3,
                                    .pushable = true,
                                    .view_range = 8,
                                    .runaway = true,
                                    .drops = {{"mobs:mutton_raw", 1, 1, 2}}},
                         .mesh = "mobs_sheep.b3d",
                         .gotten_texture = {"mobs_sheep_shaved.png"},
                         .gotten_mesh = "mobs_sheep.b3d",
                         .makes_footstep_sound = true,
                         .animation = {{"stand", {0, 79}}, {"walk", {81, 99}}, {"die", {110, 180, 15}}},
                         .sounds = {.random = "mobs_sheep"},
                         .armor = 200,
                         .follow = CORN,
                         .stay_near = {"farming:straw"},
                         .replace_what = {{GRASS, "air", 0}, {GRASSLAND, "default:dirt", -1}},
                         .replace_rate = 10,
                         .on_rightclick = care_on_click({.capture = {0, 5, 60}, .fed = fed, .other = shear_or_dye}),
                         .on_replace = graze},
                 .spawn = with_herd(by_day(GRASSLAND, GRASS, 8000, 0))},
     .varieties = sheep_of_all_colours,
     .also = [](Mobs& mobs, Default&) { mobs.alias_mob("mobs:sheep", "mobs_animal:sheep_white"); }},

    {.kind = "warthog",
     .species = {.name = "mobs_animal:pumba",
                 .description = "Warthog",
                 .image = "mobs_pumba_inv.png",
                 .def = {.traits = {.kind = MobKind::animal,
                                    .collisionbox = {-0.4, -0.2, -0.4, 0.4, 0.95, 0.4},
                                    .stepheight = 0.6,
                                    .hp_min = 5,
                                    .hp_max = 15,
                                    .water_damage = 0.01,
                                    .lava_damage = 5,
                                    .walk_velocity = 2,
                                    .run_velocity = 3,
                                    .jump_height = 6,
                                    .fear_height = 2,
                                    .pushable = true,
                                    .view_range = 10,
                                    .attack_type = AttackType::dogfight,
                                    .damage = 2,
                                    .reach = 2,
                                    .attack_npcs = false,
                                    .group_attack = true,
                                    .owner_loyal = true,
                                    .drops = {{"mobs:pork_raw", 1, 1, 3}}},
                         .mesh = "mobs_pumba.b3d",
                         .textures = {{"mobs_pumba.png"}},
                         .makes_footstep_sound = true,
                         .animation = {{"stand", {25, 55}},
                                       {"walk", {70, 100}},
                                       {"run", {120, 140, 30}},
                                       {"punch", {150, 170, 20}},
                                       {"die", {180, 200, 15}}},
                         .sounds = {.random = "mobs_pig", .attack = "mobs_pig_angry"},
                         .armor = 200,
                         .follow = {"default:apple", "farming:potato"},
                         .on_rightclick = care_on_click({.capture = {0, 5, 50}})},
                 .spawn = by_day({"default:dirt_with_dry_grass", "default:dry_dirt_with_dry_grass"},
                                 {"group:dry_grass"}, 8000, 0),
                 .former_name = "mobs:pumba"}},

    {.kind = "bee",
     .species = {.name = "mobs_animal:bee",
                 .description = "Bee",
                 .image = "mobs_bee_inv.png",
                 .def = {.traits = {.kind = MobKind::animal,
                                    .passive = true,
                                    .collisionbox = {-0.2, -0.01, -0.2, 0.2, 0.5, 0.2},
                                    .hp_min = 1,
                                    .hp_max = 2,
                                    .water_damage = 1,
                                    .lava_damage = 2,
                                    .fall_damage = false,
                                    .fall_speed = -3,
                                    .drops = {{"mobs:honey", 2, 1, 2}}},
                         .mesh = "mobs_bee.b3d",
                         .textures = {{"mobs_bee.png"}},
                         .animation = {{"stand", {0, 30}}, {"walk", {35, 65}}},
                         .speed_normal = 60,
                         .sounds = {.random = "mobs_bee"},
                         .armor = 200,
                         .blood_amount = 1,
                         .blood_texture = {"mobs_bee_inv.png"},
                         .on_rightclick = pick_up},
                 .spawn = by_day({"group:flower"}, {"air"}, 7000, 3),
                 .former_name = "mobs:bee"},
     .also = register_beehives},

    {.kind = "bunny",
     .species = {.name = "mobs_animal:bunny",
                 .description = "Bunny",
                 .image = "mobs_bunny_inv.png",
                 .def = {.traits = {.kind = MobKind::animal,
                                    .passive = true,
                                    .collisionbox = {-0.268, -0.2, -0.268, 0.268, 0.167, 0.268},
                                    .stepheight = 0.6,
                                    .hp_min = 1,
                                    .hp_max = 4,
                                    .water_damage = 0.01,
                                    .jump_height = 6,
                                    .fear_height = 2,
                                    .view_range = 8,
                                    .attack_type = AttackType::dogfight,
                                    .damage = 5,
                                    .reach = 1,
                                    .runaway = true,
                                    .drops = {{"mobs:rabbit_raw", 1, 1, 1}, {"mobs:rabbit_hide", 1, 0, 1}}},
                         .mesh = "mobs_bunny.b3d",
                         .textures = {{"mobs_bunny_grey.png"}, {"mobs_bunny_brown.png"}, {"mobs_bunny_white.png"}},
                         .animation = {{"stand", {1, 14}}, {"walk", {16, 27}}, {"punch", {16, 27}}},
                         .armor = 200,
                         .follow = {"farming:carrot", "default:grass_1"},
                         .runaway_from = {"mobs_animal:pumba", "player"},
                         .replace_what = {{.what = {"farming:carrot_7", "farming:carrot_8"}}},
                         .replace_rate = 10,
                         .on_spawn = dress_like_the_ground,
                         .on_rightclick = care_on_click({.feed_count = 4, .capture = {30, 50, 80}, .other = enrage})},
                 .spawn = by_day(GRASSLAND, GRASS, 8000, 5),
                 .former_name = "mobs:bunny"}},

    {.kind = "kitten",
     .species = {.name = "mobs_animal:kitten",
                 .description = "Kitten",
                 .image = "mobs_kitten_inv.png",
                 .def = {.traits = {.kind = MobKind::animal,
                                    .visual_size = {0.5, 0.5, 0.5},
                                    .collisionbox = {-0.3, -0.2, -0.3, 0.3, 0.1, 0.3},
                                    .hp_min = 5,
                                    .hp_max = 10,
                                    .water_damage = 0.01,
                                    .lava_damage = 5,
                                    .walk_velocity = 0.6,
                                    .jump = false,
                                    .fear_height = 3,
                                    .walk_chance = 15,
                                    .view_range = 8,
                                    .attack_type = AttackType::dogfight,
                                    .damage = 1,
                                    .reach = 1,
                                    .attack_animals = true,
                                    .attack_players = false,
                                    .runaway = true,
                                    .drops = {{"farming:string", 1, 0, 1}}},
                         .mesh = "mobs_kitten.b3d",
                         .textures = {{"mobs_kitten_striped.png"},
                                      {"mobs_kitten_splotchy.png"},
                                      {"mobs_kitten_ginger.png"},
                                      {"mobs_kitten_sandy.png"}},
                         .animation = {{"stand", {95, 174}}, {"walk", {0, 79}}, {"stoodup", {85, 95}}},
                         .sounds = {.random = "mobs_kitten"},
                         .armor = 200,
                         .follow = {"mobs_animal:rat", "group:food_fish_raw"},
                         .specific_attack = {"mobs_animal:rat"},
                         .do_custom = cough_up_hairball,
                         .on_rightclick = care_on_click(
                             {.feed_count = 4, .capture = {50, 50, 90}, .other = toggle_order("", "stoodup")})},
                 .spawn = by_day(GRASSLAND, GRASS, 10000, 5, 50),
                 .former_name = "mobs:kitten"},
     .also = register_hairball},

    {.kind = "penguin",
     .species = {.name = "mobs_animal:penguin",
                 .description = "Penguin",
                 .image = "mobs_penguin_inv.png",
                 .def = {.traits = {.kind = MobKind::animal,
                                    .passive = true,
                                    .visual_size = {0.25, 0.25, 0.25},
                                    .collisionbox = {-0.2, -0.1, -0.2, 0.2, 0.5, 0.2},
                                    .hp_min = 5,
                                    .hp_max = 10,
                                    .floats = false,
                                    .jump = false,
                                    .fear_height = 2,
                                    .reach = 1,
                                    .runaway = true,
                                    .drops = {{"mobs:meat_raw", 1, 1, 1}}},
                         .mesh = "mobs_penguin.b3d",
                         .textures = {{"mobs_penguin.png"}},
                         .makes_footstep_sound = true,
                         .animation = {{"stand", {1, 1}}, {"walk", {40, 79}}, {"fly", {90, 119}}},
                         .armor = 200,
                         .fly_in = {"default:water_source", "default:water_flowing"},
                         .follow = {"group:food_fish_raw"},
                         .on_rightclick = care_on_click({.feed_count = 4, .breed = false, .capture = {5, 50, 80}})},
                 .spawn = by_day({"default:snowblock"}, {"air"}, 20000, 0)}},

    {.kind = "panda",
     .species = {.name = "mobs_animal:panda",
                 .description = "Panda",
                 .image = "mobs_panda_inv.png",
                 .def = {.traits = {.kind = MobKind::animal,
                                    .collisionbox = {-0.4, -0.2, -0.4, 0.4, 0.45, 0.4},
                                    .stepheight = 0.6,
                                    .hp_min = 10,
                                    .hp_max = 24,
                                    .water_damage = 0.01,
                                    .lava_damage = 5,
                                    .walk_velocity = 0.5,
                                    .run_velocity = 1.5,
                                    .jump = false,
                                    .jump_height = 6,
                                    .fear_height = 6,
                                    .walk_chance = 5,
                                    .view_range = 8,
                                    .attack_type = AttackType::dogfight,
                                    .damage = 3,
                                    .reach = 2,
                                    .attack_npcs = false,
                                    .owner_loyal = true,
                                    .drops = {{"mobs:meat_raw", 1, 1, 2}}},
                         .mesh = "mobs_panda.b3d",
                         .textures = {{"mobs_panda.png"}},
                         .makes_footstep_sound = true,
                         .animation = {{"stand", {130, 270}},
                                       {"stand1", {0, 0}},
                                       {"stand2", {1, 1}},
                                       {"stand3", {5, 5}},
                                       {"walk", {10, 70}},
                                       {"run", {10, 70}},
                                       {"punch", {80, 120}}},
                         .sounds = {.random = "mobs_panda", .attack = "mobs_panda"},
                         .armor = 200,
                         .on_rightclick = care_on_click({.feed_count = 20, .capture = {0, 5, 50}})}}},
};

}  // namespace

// Registers everything in a fixed order. Within a kind the species come first, then the products,
// then the extras, so that an extra can refer to the species. The custom spawn function comes
// after all kinds, so it can name any enabled animal. With "mobs_animal.cow" set to false, for
// example, the loop skips the cow, its products and the cheese block, and goes on with the rat.
MobsAnimal::MobsAnimal(Engine& engine, Mobs& mobs, Default& default_) {
    // Read once before the loop, so the setting is looked up even if kittens are disabled.
    const bool hairballs = engine.settings.at_start("mobs_hairball", true, "Kittens cough up hairballs.");
    for (const Animal& animal : ANIMALS) {
        // A `std::string` is needed because the names and messages below are joined with `+`,
        // which does not work on two C strings.
        const std::string kind = animal.kind;
        // Animals are on unless the setting says otherwise. The key is built from the row, such as
        // "mobs_animal.bee", so a new row gets its own setting without more code.
        if (!engine.settings.at_start("mobs_animal." + kind, true, "There are animals of the kind " + kind + ".")) {
            engine.log.info("[Mobs_Animal] " + kind + " disabled!");
            // Skips the products and extras too. Recipes or other packages that rely on an item of
            // a disabled kind will therefore not find it here, as with the cheese when there are
            // no cows.
            continue;
        }
        // Both branches give a vector, so a kind with one species and a kind with many take the
        // same path. The loop variable is a copy on purpose: the lines below change it, while the
        // table is constant and has to keep its original values.
        for (Species species : animal.varieties ? animal.varieties(animal.species) : std::vector{animal.species}) {
            // Land of the generator "v6" has no savanna, where warthogs live otherwise.
            if (kind == "warthog" && engine.terrain.generator() == "v6")
                species.spawn = by_day(GRASSLAND, GRASS, 8000, 0);
            // Clears the callback in this copy before it is registered. `register_hairball` still
            // runs further down, since it belongs to the kind and does not depend on this setting.
            if (kind == "kitten" && !hairballs) species.def.do_custom = nullptr;
            // A custom spawn function replaces the built-in rules of all kinds. This has to come
            // after the warthog's change above, which would otherwise give that animal a rule
            // again. For sheep the herd goes with the rule, because `bring_herd` is part of it.
            if (mobs.custom_spawn_animal) species.spawn.reset();
            // Comes last in the loop body, as the changes above are made to the local copy and
            // would have no effect on a species that is already registered.
            register_species(mobs, species);
        }
        // Called once per kind and outside the loop over the species. The colours of sheep share
        // their products, and a call for every colour would register the same items repeatedly.
        register_products(engine, kind);
        // Runs when the species of the kind exist. The sheep row depends on it: its lambda makes
        // "mobs:sheep" an alias of "mobs_animal:sheep_white", which the loop has just registered.
        if (animal.also) animal.also(mobs, default_);
    }
    // The species have lost their own rules by now, so the rules set up here are the ones that
    // count. The function may be empty, and calling an empty `std::function` throws, hence the
    // test.
    if (mobs.custom_spawn_animal) mobs.custom_spawn_animal(mobs);
    engine.log.info("[MOD] Mobs Animal loaded");
}

// Used directly as the right-click callback of bees and rats, which therefore have no feeding or
// taming by hand. `force_take` lets a player take an animal that belongs to somebody else. The
// lasso has a chance of 0, while the net with 90 does better than the bare hand with 50.
// `replacewith` names the item the player receives, which is the animal's own type, such as
// "mobs_animal:rat".
void pick_up(Creature& mob, Actor clicker) {
    mob.mobs.capture_mob(mob, clicker,
                         {.hand = 50, .net = 90, .lasso = 0, .force_take = true, .replacewith = mob.type()});
}

// The caller owns `timer` and must keep it per animal, as `lay_eggs` does with the data of each
// hen. A timer shared by several animals would add up their steps and make the tries come too
// early. The caller also chooses the odds: a hen passes 100, which means one egg in about 1000
// seconds on average.
void leave_behind(Creature& mob, double& timer, double dtime, int one_in, const char* item, const char* sound) {
    constexpr double INTERVAL = 10;
    // With steps of 4 seconds the timer reads 4, 8 and then 12, and the third step makes a try.
    timer += dtime;
    if (timer < INTERVAL) return;
    // Starts again from zero and drops the surplus, which is 2 seconds in that example. One very
    // long step therefore gives a single try and not several at once. The reset comes before the
    // check for a child, so a young animal does not save up a try for the moment it grows up.
    timer = 0;
    Engine& engine = mob.mobs.engine;
    // The child is tested first, so no random number is drawn for it. An unlucky adult leaves here
    // as well and has to wait another full interval.
    if (mob.child || !engine.random.one_in(one_in)) return;
    // The item falls where the animal stands at this moment. It belongs to nobody's inventory, so
    // no player has to be near for the drop to happen.
    engine.objects.drop(mob.position(), item);
    engine.feed.play({sound}, {.at = mob.position(), .distance = 5});
}

}  // namespace hearthvale
