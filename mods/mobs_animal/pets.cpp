// Kittens and bunnies.
#include <array>

#include "mods/mobs_animal/behaviour.h"

namespace hearthvale {
namespace {

// What a hairball may contain. An empty name stands for a hairball without an item.
constexpr std::array HAIRBALL_ITEMS{
    "default:stick",
    "default:coal_lump",
    "default:dry_shrub",
    "flowers:rose",
    "mobs_animal:rat",
    "default:grass_1",
    "farming:seed_wheat",
    "dye:green",
    "",
    "farming:seed_cotton",
    "default:flint",
    "default:sapling",
    "dye:white",
    "",
    "default:clay_lump",
    "default:paper",
    "default:dry_grass_1",
    "dye:red",
    "",
    "farming:string",
    "mobs:chicken_feather",
    "default:acacia_bush_sapling",
    "",
    "default:bush_sapling",
    "default:copper_lump",
    "default:iron_lump",
    "",
    "dye:black",
    "dye:brown",
    "default:obsidian_shard",
    "default:tin_lump",
};

// Kept for each kitten under the type that register_hairball passes to keep; cough_up_hairball
// reaches the timer through change_data.
struct Kitten {
    double hairball_timer = 0;
    static void fields(auto& r, auto&& field) { field("hairball_timer", r.hairball_timer); }
};

struct Coat {
    NodeSet ground;
    const char* texture;
};

}  // namespace

// Hands leave_behind the timer inside the kitten's own kept data, so each kitten counts for itself
// and the count carries on from one call to the next.
bool cough_up_hairball(Creature& kitten, double dtime, const Contacts&) {
    leave_behind(kitten, kitten.change_data<Kitten>().hairball_timer, dtime, 250, "mobs:hairball",
                 "default_dig_snappy");
    return true;
}

void register_hairball(Mobs& mobs, Default&) {
    Engine& engine = mobs.engine;
    mobs.keep<Kitten>();
    ItemDef hairball;
    hairball.description = translate("Hairball");
    hairball.inventory_image = "mobs_hairball.png";
    // The handler holds the engine by reference, so the engine must outlive this item definition.
    hairball.on_use = [&engine](ItemStack hairballs, Actor user, const Pointed&) {
        const Vec place = user.position() + user.look() + Vec{0, 1.5, 0};
        const std::string item = engine.random.pick(HAIRBALL_ITEMS);
        // The picked name may belong to no registered item. Then nothing drops, but the sound
        // still plays and the hairball is still used up.
        if (engine.content.find(item) != nullptr) engine.objects.drop(place, item);
        engine.feed.play({"default_place_node_hard"}, {.at = place, .distance = 5});
        hairballs.take();
        return hairballs;
    };
    engine.content.register_craftitem("mobs:hairball", hairball);
}

bool dress_like_the_ground(Creature& bunny) {
    // The order matters, because the loop stops at the first coat whose ground is near: a bunny
    // with both snow and stone beside it turns white, not grey. Without a match it keeps the look
    // it had.
    const Coat coats[] = {
        {{"default:snow", "default:snowblock", "default:dirt_with_snow"}, "mobs_bunny_white.png"},
        {{"default:desert_sand", "default:desert_stone"}, "mobs_bunny_brown.png"},
        {{"default:stone", "default:gravel"}, "mobs_bunny_grey.png"},
    };
    const Pos ground = node_at(bunny.position()).below();
    for (const Coat& coat : coats)
        if (bunny.mobs.engine.map.find_near(ground, 1, coat.ground, true)) {
            bunny.base_texture = {coat.texture};
            bunny.update_look();
            break;
        }
    return true;
}

void enrage(Creature& bunny, Actor clicker) {
    if (clicker.wielded().name != "mobs:lava_orb") return;
    bunny.mobs.use_up(clicker);
    // The same creature goes on as a monster, so whatever is not set here stays as it was. Health
    // is set together with its maximum, so the bunny starts at a full 20 even if it was hurt.
    bunny.kind = MobKind::monster;
    bunny.health = bunny.hp_max = 20;
    bunny.passive = bunny.runaway = false;
    bunny.base_texture = {"mobs_bunny_evil.png"};
    bunny.update_look();
}

}  // namespace hearthvale
