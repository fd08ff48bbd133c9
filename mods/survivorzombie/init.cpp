/*
 * Adds one kind of zombie by handing a description of its looks, drops and spawning to
 * `CrawlerZombie` when the object is built.
 */
#include "mods/crawlerzombie/crawlerzombie.h"
#include "mods/survivorzombie/survivorzombie.h"

namespace hearthvale {

// These zombies also appear by day, in the shade.
SurvivorZombie::SurvivorZombie(Engine&, CrawlerZombie& zombies) {
    // The object keeps no state, so this registration is its whole effect.
    zombies.register_zombie({.name = "survivorzombie",
                             .description = "Survivor Zombie",
                             .textures = {{"survivorzombie.png"}},
                             .drops = {{"default:coal_lump", 2, 1, 1}, {"default:apple", 2, 1, 1}},
                             .random_sound = "zombie_angry",
                             .chance = 5000,
                             .max_light = 14,
                             .min_height = 0});
}

}  // namespace hearthvale
