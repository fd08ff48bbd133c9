/*
 * Registers a kind of villager who follows older commands at his hours, while FolkMind runs the
 * rest of his life. The constructor tells the mobs which extra data to keep with a creature and
 * registers the furnace and the hours before the mob itself. On activation a creature that isn't
 * set up yet is initialized, then FolkMind and his commands take up again. In each step his hours
 * come first, then FolkMind, and the result tells whether he may also move as an ordinary mob.
 */
#include "mods/folkmind/backup/earlier_villagers.h"

#include "mods/folkmind/backup/furnace.h"
#include "mods/folkmind/inventory.h"

namespace hearthvale {
namespace {

const std::vector<std::string> CHILDREN{"npc_child_male1.png", "npc_child_female1.png"};

// 14 and 11 looks, each a set with one texture. The names have to tell the sex, since sex_of reads
// it from them.
std::vector<TextureSet> grown_textures() {
    std::vector<TextureSet> textures;
    for (int i = 1; i <= 14; ++i) textures.push_back({"npc_male" + std::to_string(i) + ".png"});
    for (int i = 1; i <= 11; ++i) textures.push_back({"npc_female" + std::to_string(i) + ".png"});
    return textures;
}

// Looks for "female", as "male" is also found inside "npc_female3.png".
Gender sex_of(const std::string& texture) {
    return texture.find("female") == std::string::npos ? Gender::male : Gender::female;
}

// The list must not be empty. It is passed by value because those of the other sex are erased from
// it; if none remain, the first of the full list is used.
std::string random_texture(Random& random, std::vector<std::string> textures, Gender sex) {
    const std::string first = textures.front();
    std::erase_if(textures, [&](const std::string& texture) { return sex_of(texture) != sex; });
    return textures.empty() ? first : random.pick(textures);
}

}  // namespace

// commands is declared before folkmind_ and so built first. It therefore takes the parameter, as
// the member isn't bound yet.
EarlierVillagers::EarlierVillagers(FolkMind& folkmind, Mobs& mobs) : commands(folkmind), folkmind_(folkmind) {
    mobs.keep<Commanded>();
    mobs.keep<EarlierVillager>();
    register_furnace(folkmind);
    register_hours(commands);
    register_npc(mobs);
}

void EarlierVillagers::register_npc(Mobs& mobs) {
    mobs.register_mob(
        NPC,
        {.traits = {.kind = MobKind::npc,
                    .order = "follow",
                    .collisionbox = {-0.20, 0, -0.20, 0.20, 1.8, 0.20},
                    .stepheight = 0.6,
                    .hp_min = 10,
                    .hp_max = 20,
                    .lava_damage = 2,
                    .walk_velocity = 1,
                    .run_velocity = 3,
                    .jump = false,
                    .fear_height = 3,
                    .walk_chance = 20,
                    .view_range = 15,
                    .pathfinding = 2,
                    .attack_type = AttackType::dogfight,
                    .damage = 3,
                    .attack_monsters = true,
                    .group_attack = true,
                    .drops = {{"default:wood", 1, 1, 3}, {"default:apple", 2, 1, 2}, {"default:axe_stone", 5, 1, 1}}},
         .mesh = "character.b3d",
         .textures = grown_textures(),
         .child_texture = {CHILDREN.front()},
         .own_child_look = true,
         .makes_footstep_sound = true,
         .animation = {{"stand", {0, 79}}, {"walk", {168, 187}}, {"run", {168, 187}}, {"punch", {200, 219}}},
         .speed_normal = 30,
         .stored_as = {{"gender", "sex"}, {"earlier_schedules", "schedules"}},
         .do_custom = [this](Creature& self, double dtime, const Moved&) { return step(self, dtime); },
         .after_activate = [this](Creature& self, const std::string&, double away) { after_activate(self, away); },
         .on_rightclick =
             [this](Creature& self, Actor clicker) {
                 // Without command data there are no options that could forbid the talk, so it is
                 // allowed.
                 const Commanded* const told = self.data<Commanded>();
                 if (told == nullptr || told->actions.execution.options.allow_rightclick_interaction)
                     folkmind_.rightclick_interaction(self, clicker);
             }});
}

// Works in two directions: without npc_stats his sex follows from the texture he has, and with
// them a texture is drawn to fit the age and sex that FolkMind gave him.
void EarlierVillagers::initialize(Creature& self, const NpcStats* npc_stats, const std::string& occupation_name) {
    Random& random = folkmind_.engine.random;
    NpcInfo info{.occupation_name = occupation_name};
    if (npc_stats == nullptr && !self.base_texture.empty()) info.gender = sex_of(self.base_texture.front());
    folkmind_.initialize(self, npc_stats, info);

    Npc he = folkmind_.npc(self);
    Villager& villager = he.villager;
    villager.schedules = {};  // his own hours count
    if (npc_stats != nullptr) {
        // Whoever isn't an adult draws from the child textures. This must come after FolkMind's
        // initialize, which sets what is read here.
        std::vector<std::string> textures = CHILDREN;
        if (villager.age == Age::adult) {
            textures.clear();
            for (const TextureSet& texture : self.def.textures) textures.push_back(texture.front());
        }
        villager.selected_texture = random_texture(random, textures, villager.gender);
        self.base_texture = {villager.selected_texture};
        self.update_look();
    }
    // One or two presents of 1 to 5 items each. A draw that yields no favourite is skipped, so he
    // may end up with none.
    for (int presents = random.between(1, 2); presents > 0; --presents)
        if (const auto liked = folkmind_.relationships.select_random_favorite_items(villager.gender, "phase1").fav1;
            !liked.empty())
            add_item_to_inventory(villager, {liked, random.between(1, 5)});
    folkmind_.set_trading_status(he, villager.trader_data.trader_status);
    // From here on he has Commanded data. step reads it without a check, and after_activate takes
    // its absence as a sign that he must be initialized.
    self.change_data<Commanded>();
}

void EarlierVillagers::after_activate(Creature& self, double seconds_away) {
    const Villager* const known = FolkMind::villager(self);
    const bool is_new = known == nullptr || !known->initialized;
    // A villager who is known but lacks command data is initialized below as well, yet keeps his
    // owner.
    if (is_new) {
        self.tamed = false;
        self.owner.clear();
    }
    if (is_new || self.data<Commanded>() == nullptr) initialize(self);
    // The order counts: the data must exist before FolkMind wakes him, and his commands go on
    // last, on a villager who is ready.
    folkmind_.after_activate(self, seconds_away);
    CommandedNpc(commands, self).go_on();
}

// Who has nothing to do moves as other creatures do where his last command has set him free.
bool EarlierVillagers::step(Creature& self, double dtime) {
    keep_hours(self, dtime);
    folkmind_.step(self);
    const NpcState& state = FolkMind::villager(self)->npc_state;
    // Here freeze being true is what sets him free. Talk or rest still holds him in place.
    return self.data<Commanded>()->freeze && !state.is_in_dialogue && !state.movement.rests();
}

}  // namespace hearthvale
