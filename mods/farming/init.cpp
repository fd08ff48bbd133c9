/*
 * Registers the content of farming while Farming is built: soils, straw, wild plants and hoes
 * first, then wheat and cotton through register_plant, and what is made of them. The parts are
 * tied together by item names. Grass, jungle grass and wild cotton drop the seeds of the two
 * crops, and the terrain is told to grow the wild cotton that was registered before. The grasses
 * are overridden rather than made here, so they have to exist before Farming is built.
 */
#include "engine/engine.h"
#include "engine/play/rules.h"
#include "engine/terrain/terrain.h"
#include "mods/default/plants.h"
#include "mods/default/sounds.h"
#include "mods/farming/farming.h"
#include "mods/stairs/stairs.h"

namespace hearthvale {

// The item fields are declared before engine_ and so are built before it, which is why they take
// the parameter and not the member. They have to be ready when the body starts to register items.
Farming::Farming(Engine& engine, Stairs& stairs)
    : soil(engine.content, "soil"),
      next_plant(engine.content, "next_plant"),
      fertility(engine.content, "fertility"),
      minlight(engine.content, "minlight"),
      maxlight(engine.content, "maxlight"),
      engine_(engine) {
    register_soils();
    register_straw(stairs);
    register_wild_plants();
    register_hoes();

    // Of the three items made with this, bread alone passes an `on_use` and can be eaten; flour
    // and string get an empty function.
    const auto craftitem = [&](const char* name, const char* description, const char* image, const char* groups,
                               ItemDef::Use on_use = {}) {
        ItemDef def;
        def.description = translate(description);
        def.inventory_image = image;
        def.groups = parse_groups(groups);
        def.on_use = std::move(on_use);
        engine.content.register_craftitem(name, def);
    };
    // Wheat sprouts on grassland alone. From then on it needs light of 13 or 14, since maxlight
    // keeps its default. Its 8 steps are the nodes farming:wheat_1 to farming:wheat_8.
    register_plant("farming:wheat", {.description = translate("Wheat Seed"),
                                     .harvest_description = translate("Wheat"),
                                     .inventory_image = "farming_wheat_seed.png",
                                     .steps = 8,
                                     .minlight = 13,
                                     .fertility = {"grassland"},
                                     .groups = parse_groups("food_wheat 1, flammable 4"),
                                     .place_param2 = 3,
                                     .paramtype2 = ParamType2::meshoptions});
    craftitem("farming:flour", "Flour", "farming_flour.png", "food_flour 1, flammable 1");
    craftitem("farming:bread", "Bread", "farming_bread.png", "food_bread 1, flammable 2", engine.rules.eating(5));
    // Unlike wheat, cotton also sprouts on desert soil. It sets no place_param2, so that field
    // stays empty.
    register_plant("farming:cotton", {.description = translate("Cotton Seed"),
                                      .harvest_description = translate("Cotton"),
                                      .inventory_image = "farming_cotton_seed.png",
                                      .steps = 8,
                                      .minlight = 13,
                                      .fertility = {"grassland", "desert"},
                                      .groups = parse_groups("flammable 4")});
    engine.terrain.add(DecorationDef{
        .name = "farming:cotton_wild",
        .place_on = {"default:dry_dirt_with_dry_grass"},
        .sidelen = 16,
        .noise_params = NoiseParams{-0.1, 0.1, {50, 50, 50}, 4242, 3, 0.7, ""},
        .biomes = {"savanna"},
        .y_min = 1,
        .y_max = 31000,
        .decoration = {"farming:cotton_wild"},
    });
    craftitem("farming:string", "String", "farming_string.png", "flammable 2");
}

void Farming::register_straw(Stairs& stairs) {
    ItemDef straw;
    straw.description = translate("Straw");
    straw.tiles = {"farming_straw.png"};
    straw.is_ground_content = false;
    // The negative percentage makes a fall onto straw hurt 30 percent less. The material for
    // stairs and slabs below has no such group.
    straw.groups = parse_groups("snappy 3, flammable 4, fall_damage_add_percent -30");
    straw.sounds = node_sound_leaves_defaults();
    engine_.content.register_node("farming:straw", straw);

    const StairMaterial material{
        .subname = "straw",
        .recipeitem = "farming:straw",
        .groups = parse_groups("snappy 3, flammable 4"),
        .images = {"farming_straw.png"},
        .sounds = node_sound_leaves_defaults(),
        .worldaligntex = true,
    };
    stairs.register_stair(material, translate("Straw Stair"));
    stairs.register_stair_inner(material, "", translate("Inner Straw Stair"));
    stairs.register_stair_outer(material, "", translate("Outer Straw Stair"));
    stairs.register_slab(material, translate("Straw Slab"));
}

// Makes grass and jungle grass sometimes drop seeds, and registers wild cotton.
void Farming::register_wild_plants() {
    Registry& content = engine_.content;
    // At most one item drops and the entries are tried in order, so the seed has to come first.
    // The other entry has no rarity and would win every time if it stood before it. With a rarity
    // of 5, one grass in five gives a seed and the other four give grass.
    const auto hides_seed = [&](const std::string& plant, const char* seed, int rarity, const char* otherwise) {
        content.override_item(plant, [&](ItemDef& def) {
            def.drop = DropTable{.max_items = 1, .items = {{{seed}, rarity}, {{otherwise}, {}}}};
        });
    };
    // All five heights share the same second entry, so a dug default:grass_4 turns into
    // default:grass_1 when it gives no seed.
    for (int i = 1; i <= 5; ++i)
        hides_seed("default:grass_" + std::to_string(i), "farming:seed_wheat", 5, "default:grass_1");
    hides_seed("default:junglegrass", "farming:seed_cotton", 8, "default:junglegrass");

    ItemDef cotton =
        plantlike("Wild Cotton", "farming_cotton_wild.png", "snappy 3, attached_node 1, flammable 4", 6, 5);
    cotton.waving = 1;
    // Other nodes can be placed right into wild cotton, without digging it up first.
    cotton.buildable_to = true;
    cotton.drop = "farming:seed_cotton";
    content.register_node("farming:cotton_wild", cotton);
}

}  // namespace hearthvale
