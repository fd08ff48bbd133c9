/*
 * Adds one kind of mob, NPC, whose mind comes from folkmind but who also obeys commands and keeps
 * hours. The constructor fills the skills and hands them to folkmind before it registers the mob,
 * whose callbacks lead back into this object. A creature first passes through after_activate,
 * which initializes him if he is new, and from then on through step. Both step and the right click
 * read his Commanded data without a check for null, so initialize has to have created it by then.
 */
#include "mods/earlier_villagers/earlier_villagers.h"
#include "mods/earlier_villagers/furnace.h"
#include "mods/folkmind/mind/talks.h"
#include "mods/folkmind/ways/following.h"

namespace hearthvale {
namespace {

std::vector<TextureSet> grown_textures() {
    std::vector<TextureSet> textures;
    for (int i = 1; i <= 14; ++i) textures.push_back({"npc_male" + std::to_string(i) + ".png"});
    for (int i = 1; i <= 11; ++i) textures.push_back({"npc_female" + std::to_string(i) + ".png"});
    return textures;
}

Gender sex_of(const std::string& texture) {
    // Every name with "female" also contains "male", so the search has to be for the longer word:
    // "npc_female3.png" gives female, and a name with neither word gives male.
    return texture.find("female") == std::string::npos ? Gender::male : Gender::female;
}

std::string random_texture(Random& random, const std::vector<TextureSet>& textures, Gender sex) {
    std::vector<std::string> fitting;
    for (const TextureSet& texture : textures)
        if (sex_of(texture.front()) == sex) fitting.push_back(texture.front());
    return random.pick(fitting);
}

}  // namespace

EarlierVillagers::EarlierVillagers(Engine&, Mobs& mobs, FolkMind& folkmind) : commands(folkmind), folkmind_(folkmind) {
    mobs.keep<Commanded>();
    mobs.keep<EarlierVillager>();
    register_furnace(folkmind);
    register_hours(commands);
    // The programs and instructions of folkmind go in first, then the offers; use_skills comes
    // after both so that it gets the filled set.
    skills.programs = folkmind.skills.programs;
    skills.instructions = folkmind.skills.instructions;
    register_offers(skills, folkmind.trade.offers);
    folkmind.use_skills(NPC, skills);
    register_npc(mobs);
}

void EarlierVillagers::register_npc(Mobs& mobs) {
    MobDef npc = folkmind_.villager_type(grown_textures());
    npc.stored_as = {{"gender", "sex"}, {"earlier_schedules", "schedules"}};
    npc.do_custom = [this](Creature& self, double dtime, const Contacts&) { return step(self, dtime); };
    npc.after_activate = [this](Creature& self, const std::string&, double away) { after_activate(self, away); };
    npc.on_rightclick = [this](Creature& self, Actor clicker) {
        if (self.data<Commanded>()->actions.execution.options.allow_rightclick_interaction)
            folkmind_.talk.rightclick_interaction(self, clicker);
    };
    mobs.register_mob(NPC, std::move(npc));
}

void EarlierVillagers::initialize(Creature& self, const NpcStats* npc_stats, const std::string& occupation_name) {
    Random& random = folkmind_.engine.random;
    NpcInfo info{.occupation_name = occupation_name};
    // Without stats, the gender follows the texture that the creature already wears. With stats it
    // is the other way round: a texture is picked further down to fit the gender.
    if (npc_stats == nullptr && !self.base_texture.empty()) info.gender = sex_of(self.base_texture.front());
    folkmind_.newcomers.initialize(self, npc_stats, info);

    Npc he = folkmind_.npc(self);
    Villager& villager = he.villager;
    self.change_data<Habits>() = {};  // he follows the schedule of EarlierVillager instead
    if (npc_stats != nullptr) {
        const std::vector<TextureSet> children{{"npc_child_male1.png"}, {"npc_child_female1.png"}};
        villager.selected_texture =
            random_texture(random, villager.age == Age::child ? children : self.def.textures, villager.gender);
        self.base_texture = {villager.selected_texture};
        self.update_look();
    }
    // The number of rounds is drawn once and is at most two. A round that finds no favourite item
    // still counts, so he may end up without a present.
    for (int presents = random.between(1, 2); presents > 0; --presents)
        if (const auto liked = folkmind_.relationships.select_random_favorite_items(villager.gender, "phase1").fav1;
            !liked.empty())
            add_item_to_inventory(villager, {liked, random.between(1, 5)});
    folkmind_.trade.offers.set_trading_status(he, villager.trader_data.trader_status);
    self.change_data<Commanded>();
}

void EarlierVillagers::after_activate(Creature& self, double seconds_away) {
    const Villager* const known = FolkMind::villager(self);
    // Data that exists but isn't marked as initialized still counts as new. A known villager who
    // merely lacks Commanded is initialized below as well, but keeps his owner.
    const bool is_new = known == nullptr || !known->initialized;
    if (is_new) {
        self.tamed = false;
        self.owner.clear();
    }
    if (is_new || self.data<Commanded>() == nullptr) initialize(self);
    folkmind_.after_activate(self, seconds_away);
}

// Returns whether the villager also moves as other creatures do. The result of his last command has to allow it, and he
// never does so while he talks, waits for a player, sits or lies.
bool EarlierVillagers::step(Creature& self, double dtime) {
    keep_hours(self, dtime);
    // A villager who moves as other creatures do changes his own velocity. `pace` follows it, so that this doesn't
    // count as a push.
    if (const Vec& pace = FolkMind::villager(self)->pace;
        self.data<Commanded>()->freeze && (pace.x != self.velocity.x || pace.z != self.velocity.z))
        self.change_data<Villager>().pace = self.velocity;
    folkmind_.step(self);
    if (self.child) self.hornytimer = 0;  // so that children never grow up
    // He is looked up after folkmind's step, so that the answer fits what he does now. A true
    // `freeze` is what lets him move as other creatures do.
    const Villager& he = *FolkMind::villager(self);
    return self.data<Commanded>()->freeze && !talks(he) && !waits(he) && !he.npc_state.movement.rests();
}

}  // namespace hearthvale
