#include "mods/townweave_folk/townweave_folk.h"

namespace hearthvale {

TownWeaveFolk::TownWeaveFolk(Engine&, Mobs& mobs, FolkMind& folkmind) : folkmind_(folkmind) {
    register_dialogues();
    register_gifts();
    register_names();
    register_npc(mobs);
}

void TownWeaveFolk::register_npc(Mobs& mobs) {
    mobs.register_mob(
        NPC,
        {.traits = villager_traits(),
         .mesh = "character.b3d",
         .textures = {{"npc_male1.png"}},
         .child_texture = {"npc_child_male1.png"},
         .own_child_look = true,
         .makes_footstep_sound = true,
         .animation = {{"stand", {0, 79}}, {"walk", {168, 187}}, {"run", {168, 187}}, {"punch", {200, 219}}},
         .speed_normal = 30,
         .do_custom = [this](Creature& self, double, const Moved&) { return folkmind_.step(self); },
         .after_activate = [this](Creature& self, const std::string&,
                                  double away) { folkmind_.after_activate(self, away); },
         .on_rightclick = [this](Creature& self, Actor clicker) { folkmind_.rightclick_interaction(self, clicker); }});
}

}  // namespace hearthvale
