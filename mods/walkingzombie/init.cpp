/*
 * Adds one more kind of zombie by handing its description, two textures and a drop of coal to the
 * mod that runs zombies.
 */
#include "mods/crawlerzombie/crawlerzombie.h"
#include "mods/walkingzombie/walkingzombie.h"

namespace hearthvale {

WalkingZombie::WalkingZombie(Engine&, CrawlerZombie& zombies) {
    zombies.register_zombie({.name = "walkingzombie",
                             .description = "Walking Zombie",
                             .textures = {{"walkingzombie2.png"}, {"walkingzombie.png"}},
                             .drops = {{"default:coal_lump", 2, 1, 1}}});
}

}  // namespace hearthvale
