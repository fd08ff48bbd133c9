#include "mods/townweave_folk/townweave_folk.h"

#include <fmt/format.h>

namespace hearthvale {

TownWeaveFolk::TownWeaveFolk(Engine&, Mobs& mobs, TownWeave& townweave, FolkMind& folkmind)
    : folkmind_(folkmind), settlement_(folkmind, townweave, NPC) {
    register_dialogues();
    register_gifts();
    register_names();
    register_basic();
    register_farmer();
    register_priest();
    folkmind.spawner.register_spawn_egg(NPC);
    register_npc(mobs);
}

std::vector<Occupation::Texture> TownWeaveFolk::textures(const std::string& file, const std::string& occupation) {
    std::vector<Occupation::Texture> textures;
    for (const char* gender : {"male", "female"})
        for (int number = 1; number <= 6; ++number)
            textures.push_back({fmt::format(fmt::runtime(file), gender, number), {gender, "adult", occupation}});
    return textures;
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
