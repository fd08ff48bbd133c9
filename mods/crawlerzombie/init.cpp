/*
 * Turns a short Zombie record into a full species and registers it; the crawler itself is added
 * this way when the object is constructed. Zombies that break in get a callback, which looks for a
 * player they may attack, then for a weak barrier, then for a ladder. A barrier isn't removed at
 * once: its position waits in breaking_ until a delayed job takes it out. Callback and job both
 * point to this object, so it has to live as long as they can run.
 */
#include "engine/base/jobs.h"
#include "engine/objects/players.h"
#include "mods/crawlerzombie/crawlerzombie.h"
#include "mods/mobs/species.h"

namespace hearthvale {
namespace {

constexpr double SMELLS_WITHIN = 5;
constexpr double BREAKING_TIME = 3;
constexpr double CLIMB_SPEED = 1;  // nodes a second

const NodeSet GROUND{"default:dirt",
                     "default:dirt_with_rainforest",
                     "default:dirt_with_grass",
                     "default:dirt_with_dry_grass",
                     "default:dry_dirt_with_dry_grass",
                     "default:dirt_with_coniferous_litter",
                     "default:stone",
                     "default:ice",
                     "default:snowblock",
                     "default:dirt_with_snow",
                     "default:desert_sand",
                     "default:desert_stone"};

// Gives 25 names: glass, and six doors in four states each, such as doors:door_wood_a, because
// each state is a node of its own.
std::vector<std::string> weak_doors() {
    std::vector<std::string> names{"default:glass"};
    for (const char* door : {"door_wood", "door_glass", "pine_door", "aspen_doors", "acacia_door", "jungle_door"})
        for (const char* state : {"_a", "_b", "_c", "_d"}) names.push_back(std::string("doors:") + door + state);
    return names;
}

}  // namespace

// The fields that aren't named here keep the defaults of Zombie, such as the chance of 7000 and
// the light of at most 7.
CrawlerZombie::CrawlerZombie(Engine& engine, Mobs& mobs) : engine_(engine), mobs_(mobs), breakable_(weak_doors()) {
    register_zombie({.name = "crawlerzombie",
                     .description = "Crawler Zombie",
                     .mesh = "crawlerzombie.b3d",
                     .textures = {{"crawlerzombie.png"}},
                     .health = 10,
                     .height = 0.5,
                     .stepheight = 1.2,
                     .run_velocity = 2,
                     .reach = 2,
                     .drops = {{"default:apple", 2, 1, 1}},
                     .breaks_in = false,
                     .active_object_count = 3});
}

// The name is used twice, so "walker" becomes "walker:walker". Smallest and largest health are
// equal, so zombies of one type start equally strong. The box begins at height 0, so a zombie's
// position is that of its feet.
void CrawlerZombie::register_zombie(const Zombie& zombie) {
    Species species{.name = zombie.name + ":" + zombie.name,
                    .description = zombie.description,
                    .image = "zombies_egg.png",
                    .def = {.traits = {.kind = MobKind::monster,
                                       .collisionbox = {-0.4, 0, -0.4, 0.4, zombie.height, 0.4},
                                       .stepheight = zombie.stepheight,
                                       .hp_min = zombie.health,
                                       .hp_max = zombie.health,
                                       .lava_damage = 1,
                                       .floats = false,
                                       .run_velocity = zombie.run_velocity,
                                       .jump_height = 2,
                                       .view_range = 35,
                                       .pathfinding = 1,
                                       .attack_type = AttackType::dogfight,
                                       .damage = 3,
                                       .reach = zombie.reach,
                                       .attack_npcs = false,
                                       .group_attack = true,
                                       .drops = zombie.drops},
                            .mesh = zombie.mesh,
                            .textures = zombie.textures,
                            .makes_footstep_sound = true,
                            .animation = {{"stand", {0, 80}},
                                          {"walk", {100, 180}},
                                          {"run", {200, 240}},
                                          {"punch", {200, 240}},
                                          {"die", {280, 300}}},
                            .sounds = {.random = zombie.random_sound, .death = "zombie_death"}},
                    .spawn = MobSpawn{.nodes = GROUND,
                                      .max_light = zombie.max_light,
                                      .chance = zombie.chance,
                                      .active_object_count = zombie.active_object_count,
                                      .min_height = zombie.min_height,
                                      .max_height = 200}};
    // Without breaks_in the callback stays empty, so whoever calls do_custom has to test it first.
    if (zombie.breaks_in)
        species.def.do_custom = [this](Creature& mob, double, const Contacts&) {
            break_in(mob);
            return true;
        };
    register_species(mobs_, species);
}

void CrawlerZombie::break_in(Creature& zombie) {
    const Vec here = zombie.position();
    const std::vector<Player*>& players = engine_.players.connected();
    const auto smells = [&](const Player* player) {
        return distance(player->position(), here) <= SMELLS_WITHIN && zombie.is_target(*player);
    };
    if (std::none_of(players.begin(), players.end(), smells)) return;
    Map& map = engine_.map;
    // A barrier comes before a ladder: a zombie beside both doesn't climb until the barrier is
    // gone.
    if (const auto barrier = map.find_near(node_at(here), 1, breakable_)) {
        // The barrier is removed once, however many zombies push against it.
        if (!breaking_.insert(*barrier).second) return;
        // The job keeps the position and not the zombie, which may be gone when the time is up.
        engine_.jobs.after(BREAKING_TIME, [this, &map, pos = *barrier] {
            // The position is given free even if nothing is removed, or a barrier built there
            // later could not be broken.
            breaking_.erase(pos);
            // Looks again at this one node, as it may have been replaced meanwhile. A stone stays,
            // but a door that has changed to another listed state still goes.
            if (map.find_near(pos, 0, breakable_, true)) map.remove(pos);
        });
    } else if (map.find_near(node_at(here), 1, ladders_)) {
        // Sideways speed is set to zero too, and without acceleration gravity doesn't slow the
        // climb.
        zombie.velocity = {0, CLIMB_SPEED, 0};
        zombie.acceleration = {};
        zombie.set_animation("run");
    }
}

}  // namespace hearthvale
