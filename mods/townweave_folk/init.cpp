/*
 * Sets up everything about the villagers in one constructor: first the mob type, then the commands
 * that restore homes, the looks of children, and at last dialogues, gifts, names and occupations.
 */
#include "mods/townweave_folk/townweave_folk.h"

#include <fmt/format.h>

#include "mods/townweave_folk/homes/commands.h"

namespace hearthvale {

// The spawn egg and the settlement get `spawner_`, so it must stay declared before them in the
// class.
TownWeaveFolk::TownWeaveFolk(Engine& engine, Mobs& mobs, TownWeave& townweave, FolkMind& folkmind,
                             const Farming& farming)
    : folkmind_(folkmind),
      townweave_(townweave),
      farming_(farming),
      spawner_(folkmind),
      workplace_marker_(engine),
      spawn_egg_(folkmind, spawner_, NPC),
      settlement_(folkmind, townweave, spawner_, NPC) {
    mobs.register_mob(NPC, folkmind.villager_type({{"npc_male1.png"}}));
    register_restore_area(folkmind);
    register_restore_plotmarkers(engine, settlement_);
    for (const char* gender : {"male", "female"})
        folkmind.info.register_texture(fmt::format("npc_child_{}1.png", gender), {gender, "child"});
    register_dialogues();
    register_gifts();
    register_names();
    register_basic();
    register_farmer();
    register_priest();
}

std::vector<Occupation::Texture> TownWeaveFolk::textures(const std::string& file, const std::string& occupation) {
    std::vector<Occupation::Texture> textures;
    // With "npc_{}{}.png" this gives 12 entries, npc_male1.png to npc_male6.png and then the six
    // female ones.
    for (const char* gender : {"male", "female"})
        for (int number = 1; number <= 6; ++number)
            textures.push_back({fmt::format(fmt::runtime(file), gender, number), {gender, "adult", occupation}});
    return textures;
}

}  // namespace hearthvale
