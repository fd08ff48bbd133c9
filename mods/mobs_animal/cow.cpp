#include "engine/content/inventory.h"
#include "engine/play/chat.h"
#include "mods/default/sounds.h"
#include "mods/mobs_animal/behaviour.h"

namespace hearthvale {
namespace {

constexpr int MEALS = 8;

void give_again(Creature& mob) {
    mob.gotten = false;
    mob.drops = mob.def.traits.drops;
    mob.update_look();
}

}  // namespace

bool graze(Creature& mob, Pos, const std::string&, const std::string&) {
    if (++mob.food >= MEALS) {
        mob.food = 0;
        give_again(mob);
    }
    return true;
}

// The eighth meal from a hand tames the animal or makes it ready to breed. That has reset `food` before this function
// is called, so the seventh meal already brings back milk and wool.
void fed(Creature& mob) {
    if (mob.food == MEALS - 1) give_again(mob);
}

void milk(Creature& cow, Actor clicker) {
    Engine& engine = cow.mobs.engine;
    ItemStack held = clicker.wielded();
    if (held.name != "bucket:bucket_empty" || cow.child) return;
    if (cow.gotten) return engine.chat.send(clicker.name(), translate("Cow already milked!"));
    held.take();
    clicker.set_wielded(held);
    engine.objects.drop(cow.position() + Vec{0, 0.5, 0}, clicker.inventory()->add("main", "mobs:bucket_milk"));
    cow.gotten = true;
}

void register_cheese(Mobs& mobs, Default&) {
    ItemDef block;
    block.description = translate("Cheese Block");
    block.tiles = {"mobs_cheeseblock.png"};
    block.is_ground_content = false;
    block.groups = {{"oddly_breakable_by_hand", 3}};
    block.sounds = node_sound_dirt_defaults();
    mobs.engine.content.register_node("mobs:cheeseblock", block);
}

}  // namespace hearthvale
