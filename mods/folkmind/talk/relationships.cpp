/*
 * Keeps the points, phase and timers of friendships and lets talks, gifts and time change them.
 * Changes to stored friendships begin in friends(), which first applies the time that has passed,
 * so that later steps see current points and timers. Talks and gifts then go through
 * update_relationship(), which redraws the villager's favorites and lines when the phase changes.
 * Items are registered beforehand; their hints and responses become tagged dialogues, and the
 * reaction to a gift finds the responses by the same tags.
 */
#include "mods/folkmind/talk/relationships.h"

#include "engine/objects/player.h"
#include "mods/folkmind/folkmind.h"
#include "mods/folkmind/ways/following.h"

namespace hearthvale {
namespace {

constexpr double LIMITS[] = {10, 25, 45, 70, 100};  // points up to which each phase lasts
// The points from which a villager may marry. In "phase6", time alone doesn't lower the points below this.
constexpr double MARRIAGE_POINTS = LIMITS[4];
constexpr double ITEM_GIFT_EFFECT = 2.5;
constexpr const char* RING = "folkmind:marriage_ring";
// The shortest and the longest time between two looks at a villager's friendships, in seconds. The shortest one spares
// work for villagers with many friends, who may lose points a little late.
constexpr double SHORTEST_LOOK = 120, LONGEST_LOOK = 720;

// Returns the friendship with a player, or nullptr when they have never met.
auto* find(auto& friends, const std::string& player) {
    const auto known = std::find_if(friends.begin(), friends.end(),
                                    [&](const Relationship& relationship) { return relationship.name == player; });
    return known == friends.end() ? nullptr : &*known;
}

int phase_number(double points) {
    // lower_bound() finds the first limit that isn't below the points, so a limit still belongs to
    // its phase: 10 points give 1, 10.2 give 2, 100 give 5 and anything above gives 6. Negative
    // points give 1.
    return static_cast<int>(std::lower_bound(std::begin(LIMITS), std::end(LIMITS), points) - LIMITS) + 1;
}

void take_one(Player& player) {
    ItemStack held = player.wielded();
    held.take();
    player.set_wielded(held);
}

}  // namespace

void Relationship::pass_time(double seconds) {
    // An interval of 0 would take no time off `seconds`, and the loop would never end.
    const double decrease_interval = std::max(1.0, relationship_decrease_interval);
    // The timers fill one after another. With a gift_interval of 100, a decrease interval of 50
    // and empty timers, 300 seconds go as 100, 100 and 50 for the first loss and 50 for a second,
    // because the first two timers stay full. The phase isn't changed here, but by the next
    // update_relationship().
    while (seconds > 0) {
        const auto fill = [&](double& timer, double interval) {
            const double part = std::clamp(interval - timer, 0.0, seconds);
            timer += part;
            seconds -= part;
        };
        fill(gift_timer_value, gift_interval);
        fill(talk_timer_value, gift_interval);
        fill(relationship_decrease_timer_value, decrease_interval);
        if (relationship_decrease_timer_value < decrease_interval) return;
        relationship_decrease_timer_value = 0;
        if (phase != "phase6")
            points -= 1;
        else if (points - 0.5 >= MARRIAGE_POINTS)
            points -= 0.5;
    }
}

double Relationship::time_to_loss() const {
    // Adds up what is left of the three timers, since pass_time() fills them in turn. A timer past
    // its interval counts as 0 and doesn't shorten the others.
    return std::max(0.0, gift_interval - gift_timer_value) + std::max(0.0, gift_interval - talk_timer_value) +
           std::max(0.0, relationship_decrease_interval - relationship_decrease_timer_value);
}

Relationships::Relationships(FolkMind& folkmind) : folkmind_(folkmind) {
    ItemDef ring;
    ring.description = translate("Marriage Ring");
    ring.inventory_image = "marriage_ring.png";
    folkmind.engine.content.register_craftitem(RING, ring);
}

// ---- What villagers like

void Relationships::register_favorite_item(const std::string& item_name, const std::string& phase, Gender gender,
                                           GiftLines lines) {
    constexpr std::string_view PHASES[] = {"phase1", "phase2", "phase3", "phase4", "phase5", "phase6"};
    // Items with an unknown phase are dropped together with their lines. An empty phase has to be
    // kept out too, since it marks disliked items in gift_items_.
    if (std::find(std::begin(PHASES), std::end(PHASES), phase) != std::end(PHASES))
        register_item({std::move(lines), item_name, phase, gender}, gift_tag::LIKED);
}

void Relationships::register_disliked_item(const std::string& item_name, Gender gender, GiftLines lines) {
    register_item({std::move(lines), item_name, "", gender}, gift_tag::UNLIKED);
}

void Relationships::register_item(GiftItem item, const char* item_type) {
    const auto add = [&](const std::vector<std::string>& texts, const char* dialogue_type) {
        Info::Tags tags{item.item_name, std::string(enum_name(item.gender)), dialogue_type, item_type};
        // LineNumbers names a line by its tags in their order, so moving a tag would give the line
        // a new number in existing worlds.
        if (!item.phase.empty()) tags.insert(tags.begin(), item.phase);
        for (const std::string& text : texts) folkmind_.dialogue.register_dialogue({.text = text, .tags = tags});
    };
    add(item.hints, gift_tag::HINT);
    add(item.responses, gift_tag::RESPONSE);
    gift_items_.push_back(std::move(item));
}

std::pair<std::string, std::string> Relationships::draw_two(Gender gender, const std::string& phase) const {
    std::vector<std::string> fitting;
    for (const GiftItem& item : gift_items_)
        if (item.gender == gender && item.phase == phase) fitting.push_back(item.item_name);
    // Without fitting items both names are empty, which matches no gift. Otherwise the two draws
    // are independent and may give the same item.
    if (fitting.empty()) return {};
    Random& random = folkmind_.engine.random;
    const std::string first = random.pick(fitting);
    return {first, random.pick(fitting)};
}

GiftData::Favorites Relationships::select_random_favorite_items(Gender gender, const std::string& phase) const {
    const auto [first, second] = draw_two(gender, phase);
    return {first, second};
}

GiftData::Disliked Relationships::select_random_disliked_items(Gender gender) const {
    const auto [first, second] = draw_two(gender, "");
    return {first, second};
}

// ---- Friends

std::string Relationships::get_relationship_phase_by_points(double points) {
    return "phase" + std::to_string(phase_number(points));
}

std::string Relationships::get_relationship_phase(const Creature& self, const std::string& player) {
    const Friends* const known = self.data<Friends>();
    const Relationship* const relationship = known == nullptr ? nullptr : find(known->relationships, player);
    return relationship == nullptr ? "" : relationship->phase;
}

void Relationships::decay(Creature& self) const {
    const Friends* const known = self.data<Friends>();
    if (known != nullptr && !known->relationships.empty() && folkmind_.engine.clock.seconds() >= known->decays_at)
        friends(self);
}

std::vector<Relationship>& Relationships::friends(Creature& self) const {
    const double now = folkmind_.engine.clock.seconds();
    Friends& known = self.change_data<Friends>();
    double next_loss = INFINITY;
    for (Relationship& relationship : known.relationships) {
        // Before the first look there is no stored time, and the whole age of the world would
        // count as time without contact.
        if (known.relationships_at > 0) relationship.pass_time(now - known.relationships_at);
        next_loss = std::min(next_loss, relationship.time_to_loss());
    }
    known.relationships_at = now;
    // A loss due in 30 seconds is looked at after 120, and with one due in 2000 seconds the next
    // look is already after 720. pass_time() makes up for a delay, so no loss is forgotten.
    known.decays_at = now + std::clamp(next_loss, SHORTEST_LOOK, LONGEST_LOOK);
    return known.relationships;
}

void Relationships::update_relationship(Villager& self, Relationship& relationship, double modifier) const {
    relationship.points += modifier;
    const std::string phase = get_relationship_phase_by_points(relationship.points);
    // Within a phase only the points change. With 24 points a gift worth 2.5 leads to 26.5 and
    // from "phase2" to "phase3", so the villager gets new favorites and lines. His disliked items
    // stay.
    if (std::exchange(relationship.phase, phase) == phase) return;
    self.gift_data.favorite_items = select_random_favorite_items(self.gender, phase);
    folkmind_.dialogue.select_random_dialogues_for_npc(self, phase);
    folkmind_.occupations.keep_first_line(self);
}

void Relationships::dialogue_relationship_update(Npc& self, const std::string& player) const {
    std::vector<Relationship>& known = friends(self.creature);
    Relationship* relationship = find(known, player);
    // A first talk counts at once. Later the talk timer has to be full, and it only runs once the
    // gift timer is full, so a recent gift also delays the next talk that counts.
    if (relationship == nullptr)
        relationship = &known.emplace_back(Relationship{.name = player});
    else if (relationship->talk_timer_value < relationship->gift_interval)
        return;
    update_relationship(self.villager, *relationship, self.villager.is_married_to == player ? 1 : 0.2);
    relationship->talk_timer_value = relationship->relationship_decrease_timer_value = 0;
}

Dialogue Relationships::married_npc_dialogue() const {
    // The false keeps "Let's talk!" from showing this same menu again.
    const auto talk = [this](Npc& self, Player& player) { folkmind_.talk.start_dialogue(self, player, false); };
    const auto wait = [this](Npc& self, Player& player) {
        self.creature.change_data<Habits>().schedules.repeat_undone(self.villager.execution);
        stay_here(self);
        folkmind_.talk.chat(self.villager, player.name(), translate("Ok dear, I will wait here for you."));
    };
    const auto come = [this](Npc& self, Player& player) {
        follow_player(self, player.name());
        folkmind_.talk.chat(self.villager, player.name(), translate("Ok, let's go!"));
    };
    return {.text = "Hi darling!",
            .responses = Responses{
                {"Let's talk!", talk}, {"Honey, can you wait for me here?", wait}, {"Please, come with me!", come}}};
}

// ---- Gifts

bool Relationships::receive_gift(Npc& self, Player& player, const std::string& item) const {
    // The player may have changed what he holds since the form named the item.
    const ItemStack held = player.wielded();
    if (held.empty() || held.name != item) return false;
    Villager& villager = self.villager;
    const auto say = [&](const char* text) { folkmind_.talk.chat(villager, player.name(), text); };

    std::vector<Relationship>& everybody = friends(self.creature);
    Relationship* const known = find(everybody, player.name());
    Relationship& relationship =
        known != nullptr ? *known : everybody.emplace_back(Relationship{.name = player.name()});
    // A villager married to somebody else refuses everything. A friendship that was created just
    // above stays even if the gift is refused.
    const bool is_taken = !villager.is_married_to.empty() && villager.is_married_to != player.name();
    if (is_taken || relationship.gift_timer_value < relationship.gift_interval) {
        say("Thanks, but I don't need anything for now");
        return false;
    }

    // 100 points are enough to propose, though "phase6" begins above them. Without the ring, a
    // player who isn't the owner only gets the advice to go further, and keeps the item.
    if (relationship.points < MARRIAGE_POINTS) {
        take_from_friend(self, player, relationship);
    } else if (item == RING) {
        propose(self, player, relationship);
    } else if (self.creature.owner == player.name()) {
        take_from_spouse(self, player, relationship);
    } else {
        say("Thank you my love, but I think that you have given me");
        say("enough gifts for now. Maybe we should go a step further");
    }
    // Each branch leads here, also when a proposal fails or the player keeps the item, so he has
    // to wait before the next offer.
    relationship.gift_timer_value = relationship.relationship_decrease_timer_value = 0;
    return true;
}

void Relationships::propose(Npc& self, Player& player, Relationship& relationship) const {
    // Draws from 6 to 10 refuse, which is half of them, and the ring stays with the player.
    if (folkmind_.engine.random.between(1, 10) >= 6)
        return folkmind_.talk.chat(self.villager, player.name(), "Dear, I feel the same as you. But maybe not yet...");
    folkmind_.talk.chat(self.villager, player.name(), "Oh, oh you make me so happy! Yes! I will marry you!");
    take_one(player);
    self.creature.mobs.effect(self.creature.position() + Vec(0, 1, 0),
                              {.amount = 20, .texture = "heart.png", .min_size = 4, .max_size = 4});
    update_relationship(self.villager, relationship, 100);
    self.creature.owner = self.villager.is_married_to = player.name();
}

void Relationships::take_from_spouse(Npc& self, Player& player, Relationship& relationship) const {
    const std::string item = player.wielded().name;
    const auto& [favorites, disliked, hints] = self.villager.gift_data;
    // An item that is both disliked and a favorite counts as disliked here, while
    // take_from_friend() checks the favorites first. Disliked gifts cost 0.5 points, all others
    // bring 1.25.
    const bool is_disliked = item == disliked.dis1 || item == disliked.dis2;
    if (is_disliked || item == favorites.fav1 || item == favorites.fav2)
        show_receive_gift_reaction(self, relationship, item, !is_disliked, relationship.phase);
    else
        folkmind_.talk.chat(self.villager, player.name(), "Thank you honey!");
    take_one(player);
    update_relationship(self.villager, relationship, is_disliked ? -0.5 : ITEM_GIFT_EFFECT / 2);
}

void Relationships::take_from_friend(Npc& self, Player& player, Relationship& relationship) const {
    const std::string item = player.wielded().name;
    const auto& [favorites, disliked, hints] = self.villager.gift_data;
    // The favorites bring 5 and 2.5 points, the disliked items cost 5 and 2.5. This is worked out
    // before update_relationship(), which may replace the favorites.
    const double modifier = item == favorites.fav1   ? 2 * ITEM_GIFT_EFFECT
                            : item == favorites.fav2 ? ITEM_GIFT_EFFECT
                            : item == disliked.dis1  ? -2 * ITEM_GIFT_EFFECT
                            : item == disliked.dis2  ? -ITEM_GIFT_EFFECT
                                                     : 0;
    // The gift may begin a new phase, in which the villager likes other items. His thanks are those of the old phase.
    const std::string phase = relationship.phase;
    update_relationship(self.villager, relationship, modifier);
    // Items without an effect are refused with draws from 7 to 10, and the ring is refused each
    // time. The return then skips take_one(), so the player keeps the item.
    if (modifier != 0) {
        show_receive_gift_reaction(self, relationship, item, modifier > 0, phase);
    } else if (item == RING || folkmind_.engine.random.between(1, 10) >= 7) {
        return folkmind_.talk.chat(self.villager, player.name(), "Thank you, but no, I have no use for this.");
    } else {
        folkmind_.talk.chat(self.villager, player.name(), "Thanks. I will find some use for this.");
    }
    take_one(player);
}

void Relationships::show_receive_gift_reaction(Npc& self, const Relationship& relationship, const std::string& item,
                                               bool liked, const std::string& phase) const {
    // Hearts follow the points after the gift: "phase3" gives 2, "phase4" 4, "phase5" 6 and
    // "phase6" 8. Earlier phases give 0 or less, and so no effect.
    const int hearts = 2 * (phase_number(relationship.points) - 2);
    if (!liked || hearts > 0)
        self.creature.mobs.effect(
            self.creature.position() + Vec(0, 1, 0),
            {.amount = liked ? hearts : 8, .texture = liked ? "heart.png" : "default_item_smoke.png"});
    // These are the tags that register_item() has set. Responses to disliked items have no phase
    // tag, so the phase is left empty for them.
    for (const int line : folkmind_.dialogue.get_dialogues_for_gift_item(item, gift_tag::RESPONSE,
                                                                         liked ? gift_tag::LIKED : gift_tag::UNLIKED,
                                                                         self.villager.gender, liked ? phase : ""))
        folkmind_.talk.chat(self.villager, relationship.name, folkmind_.dialogue.find(line)->text);
}

}  // namespace hearthvale
