/*
 * Makes a villager out of a creature. Gender and age come first, because look, gifts and name
 * depend on them; the counts of a house steer that draw, and values given in the info override it.
 * The record is filled apart and then stored in the creature, after which occupation and trade
 * offers are set up on the stored one.
 */
#include "mods/folkmind/people/newcomers.h"

#include "mods/folkmind/folkmind.h"

namespace hearthvale {
namespace {

constexpr Vec CHILD_SIZE{0.65, 0.65, 0.65};
constexpr Cuboid CHILD_BOX{-0.10, 0, -0.10, 0.10, 0.90, 0.10};

}  // namespace

// Everyone is counted twice, within the gender and for the whole house by age.
void NpcStats::add(Gender gender, Age age) {
    OfGender& alike = gender == Gender::male ? male : female;
    ++alike.total;
    ++(age == Age::adult ? alike.adult : alike.child);
    ++(age == Age::adult ? adult_total : child_total);
}

void Newcomers::initialize(Creature& self, const NpcStats* npc_stats, const NpcInfo& npc_info) const {
    Random& random = folkmind_.engine.random;
    Villager villager;

    const auto [gender, age] = draw_gender_and_age(npc_stats);
    villager.gender = npc_info.gender.value_or(gender);
    villager.age = npc_info.age.value_or(age);
    if (villager.age == Age::child) {
        self.child = true;
        self.visual_size = CHILD_SIZE;
        self.collisionbox = CHILD_BOX;
    }
    // An adult drawn without a house's counts keeps the texture the creature already has.
    if (npc_stats != nullptr || villager.age == Age::child) {
        villager.selected_texture = get_random_texture(villager);
        self.base_texture = {villager.selected_texture};
    }

    villager.gift_data = {folkmind_.relationships.select_random_favorite_items(villager.gender, "phase1"),
                          folkmind_.relationships.select_random_disliked_items(villager.gender)};
    // One draw decides both, with a chance of 70 percent; children get neither.
    villager.can_have_relationship = villager.can_receive_gifts = !self.child && random.between(1, 10) > 3;
    folkmind_.dialogue.select_random_dialogues_for_npc(villager, "phase1");
    // He needs money before the trade offers are made below: with none in his inventory he would
    // offer to buy nothing.
    add_item_to_inventory(villager,
                          {folkmind_.trade.prices.get_currency_itemstring(Tier::tier3), random.between(5, 10)});
    villager.trader_data.trader_status = folkmind_.trade.offers.get_random_trade_status();
    // A child gets no occupation, even if the info names one.
    if (villager.age == Age::adult) villager.occupation_name = npc_info.occupation_name;

    villager.npc_name = npc_info.name.empty() ? get_random_name(villager.gender, npc_info.name_tags) : npc_info.name;
    villager.npc_id = std::to_string(random.between(1000, 9999)) + ":" + villager.npc_name;
    villager.initialized = true;

    villager.timers_at = folkmind_.engine.clock.seconds();
    // Has to come before `npc`, because that mind works on the record stored in the creature. The
    // local one is moved from and of no use afterwards.
    self.change_data<Villager>() = std::move(villager);
    // Habits and friends of an earlier life in this creature are dropped too.
    self.change_data<Habits>() = {};
    self.change_data<Friends>() = {};
    self.remove_ok = false;
    self.nametag.clear();
    self.update_look();
    self.update_tag();
    Npc he = folkmind_.npc(self);
    folkmind_.occupations.initialize_occupation_values(he, he.villager.occupation_name);
    folkmind_.trade.offers.generate_trade_offers_by_status(he.villager);
}

// The gender that is rarer in the house is more likely. So is a child when the number of adults is even and more than
// twice that of the children. The first two are mostly adults.
std::pair<Gender, Age> Newcomers::draw_gender_and_age(const NpcStats* npc_stats) const {
    if (npc_stats == nullptr) return {folkmind_.engine.random.one_in(2) ? Gender::male : Gender::female, Age::adult};
    const int men = npc_stats->male.total, women = npc_stats->female.total;
    const int adults = npc_stats->adult_total;
    const int male_chance = women == men ? 50 : women > men ? 75 : 25;
    // With 2 adults and no child, 2 / 2 is more than 0, so a child has 75 percent. With 2 adults
    // and 1 child, or with 3 adults, an adult has 60.
    const int adult_chance = adults < 2 ? 85 : adults % 2 == 0 && adults / 2 > npc_stats->child_total ? 25 : 60;
    const Gender gender = folkmind_.engine.random.between(1, 100) <= male_chance ? Gender::male : Gender::female;
    return {gender, folkmind_.engine.random.between(1, 100) <= adult_chance ? Age::adult : Age::child};
}

std::string Newcomers::get_random_texture(const Villager& villager) const {
    const std::string gender(enum_name(villager.gender));
    // Both tags must match. Without such a texture the default goes by gender alone, so children
    // and adults share it.
    const auto fitting = folkmind_.info.get_textures({gender, std::string(enum_name(villager.age))});
    return fitting.empty() ? "default_" + gender + ".png" : folkmind_.engine.random.pick(fitting);
}

std::string Newcomers::get_random_name(Gender gender, const Info::Tags& tags) const {
    Info::Tags wanted = tags;
    // The gender joins the given tags and all must match. There is no second search with fewer
    // tags, so one tag that no name has leads to "Anonymous".
    wanted.emplace_back(enum_name(gender));
    const auto fitting = folkmind_.info.get_names(wanted);
    return fitting.empty() ? "Anonymous" : folkmind_.engine.random.pick(fitting);
}

}  // namespace hearthvale
