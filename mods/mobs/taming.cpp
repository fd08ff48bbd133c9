// What players do with creatures: feed, tame, name, protect and catch them.
#include <fmt/format.h>

#include "engine/content/inventory.h"
#include "engine/play/chat.h"
#include "engine/play/forms.h"
#include "mods/mobs/mobs.h"

namespace hearthvale {
namespace {

constexpr double HEALTH_PER_MEAL = 4;
constexpr const char* NAMETAG = "mobs:nametag";

// Returns "cow" for "mobs_animal:cow".
std::string short_name(const Creature& mob) { return mob.type().substr(mob.type().find(':') + 1); }

}  // namespace

void Mobs::tell(Actor player, const std::string& text, const std::vector<std::string>& values) const {
    engine.chat.send(player.name(), translate(text, values));
}

// A creature without an owner belongs to nobody, so only players with the privilege pass.
bool Mobs::belongs_to(const Creature& mob, Actor player) const {
    return mob.owner == player.name() || engine.privileges.has(player.name(), "protection_bypass");
}

void Mobs::use_up(Actor player) const {
    if (is_creative(player.name())) return;
    // `held` is a copy, so it has to be put back into the hand for the loss to count.
    ItemStack held = player.wielded();
    held.take();
    player.set_wielded(held);
}

// ---- Feeding and taming

bool Mobs::feed_tame(Creature& mob, Actor clicker, int feed_count, bool breed, bool tame) {
    // Returns true if the click was spent on food or on the naming form, which tells the caller
    // not to try anything else.
    const Player* player = clicker.player();
    if (player == nullptr || mob.state == "die") return false;
    if (mob.follow_holding(*player)) {
        use_up(clicker);
        // Food is used up even at full health, because the meal still counts toward taming and
        // breeding.
        mob.health = std::min(mob.health + HEALTH_PER_MEAL, mob.hp_max);
        mob.fed(clicker.name(), feed_count, breed, tame);
        return true;
    }
    if (clicker.wielded().name == NAMETAG && belongs_to(mob, clicker)) {
        show_nametag_form(mob, clicker.name());
        return true;
    }
    // This only informs. The result stays false, so the same click can still go on to a rune or a
    // catch.
    if (!mob.def.follow.empty() && clicker.sneaking())
        tell(clicker, "@1 follows:\n- @2", {short_name(mob), fmt::to_string(fmt::join(mob.def.follow, "\n- "))});
    return false;
}

void Creature::fed(const std::string& player, int feed_count, bool breed, bool tame) {
    // Meals of the young aren't counted, so feeding neither tames them nor makes them ready to
    // breed. At 100 of 1200, a meal adds 110.
    if (child) {
        // Each meal takes away a tenth of the time until it is grown.
        hornytimer += (Mobs::CHILD_GROW_TIME - hornytimer) / 10;
        return;
    }
    // With a `feed_count` of 3, the first meal leaves a countdown of 2. The last one starts the
    // count anew and clears the countdown.
    _breed_countdown = feed_count - ++food;
    if (food >= feed_count) {
        food = 0;
        _breed_countdown = {};
        // Only a creature whose timer is at 0 becomes ready, but one that is ready already stays
        // so.
        horny = horny || (breed && hornytimer == 0);
        if (tame) {
            if (!tamed) mobs.engine.chat.send(player, translate("@1 has been tamed!", {short_name(*this)}));
            tamed = true;
            // Whoever completes the meals becomes the owner only if there is none, so strangers
            // can't take over a creature by feeding it.
            if (owner.empty()) owner = player;
        }
        mob_sound(def.sounds.random);
    }
    update_tag();
}

// ---- Names

void Mobs::show_nametag_form(const Creature& mob, const std::string& player) {
    // The form may stay open for long, so the callback keeps the creature's id rather than a
    // reference, which could dangle. All conditions are checked again when the answer comes: the
    // creature within reach, the right to it, and the tag still in the hand. The tag is used up
    // only when a name is set.
    engine.forms.show(player, "mobs_nametag",
                      fmt::format("size[8,4]field[0.5,1;7.5,0;name;{};{}]exit_button[2.5,3.5;3,1;mob_rename;{}]",
                                  translate("Enter name:"), escape_form(mob.nametag), translate("Rename")),
                      [this, id = mob.id()](Player& sender, const Fields& fields) {
                          Creature* named = within_reach(id, sender);
                          const auto name = fields.find("name");
                          if (named == nullptr || !belongs_to(*named, sender) || name == fields.end() ||
                              name->second.empty() || sender.wielded().name != NAMETAG)
                              return;
                          named->nametag = cut_utf8(name->second, LONGEST_NAME);
                          named->update_tag();
                          use_up(sender);
                      });
}

// ---- Runes

bool Mobs::protect(Creature& mob, Actor clicker) {
    // Any click with a rune returns true, even a refused one, so that the caller doesn't go on to
    // a catch. Only other items and dying creatures give false.
    const std::string rune = clicker.wielded().name;
    const int level = rune == "mobs:protector" ? 1 : rune == "mobs:protector2" ? 2 : 0;
    if (level == 0 || mob.state == "die") return false;
    if (!mob.tamed) {
        tell(clicker, "Not tamed!");
    } else if (mob.protected_ >= level) {
        tell(clicker, "Already protected!");
    } else {
        use_up(clicker);
        mob.protected_ = level;
        if (level == 2) mob.fire_damage = 0;
        effect(mob.position() + Vec{0, mob.properties().collisionbox.min.y + 0.5, 0},
               {.amount = 25, .texture = "mobs_protect_particle.png", .max_size = 4, .gravity = 15});
        mob.mob_sound("mobs_spell");
    }
    return true;
}

// ---- Catching

void Mobs::take_away(Creature& mob, Actor player, ItemStack stack) {
    engine.objects.give(player, std::move(stack));
    mob.mob_sound("default_place_node_hard");
    mob.remove();
}

// Checks neither owner, tool nor luck; that is up to the caller. The egg carries the creature's
// state, so that health and name return when it is placed.
void Mobs::force_capture(Creature& mob, Actor clicker) {
    if (mob.state == "die") return;
    ItemStack egg(mob.type() + "_set", 1);
    egg.set_text("", mob.clean_staticdata());
    take_away(mob, clicker, std::move(egg));
}

// True means that the click is settled: the creature is caught, there is no room, or this tool has
// a chance of 0. False lets the caller do something else, as after a miss.
bool Mobs::capture_mob(Creature& mob, Actor clicker, const Capture& capture) {
    const Inventory* inventory = clicker.inventory();
    if (!clicker.is_player() || inventory == nullptr || mob.state == "die") return false;
    const struct {
        const char* tool;
        int wear;
        // Unset and 0 differ: both catch nothing, but unset returns false and 0 returns true.
        std::optional<int> chance;
    } ways[] = {{"", 0, capture.hand}, {"mobs:net", 4000, capture.net}, {"mobs:lasso", 650, capture.lasso}};
    ItemStack held = clicker.wielded();
    const auto way = std::find_if(std::begin(ways), std::end(ways), [&](const auto& w) { return held.name == w.tool; });
    if (way == std::end(ways)) return false;

    if (!capture.force_take && !mob.tamed) {
        tell(clicker, "Not tamed!");
        return false;
    }
    if (!capture.force_take && !belongs_to(mob, clicker)) {
        tell(clicker, "@1 is owner!", {mob.owner});
        return false;
    }
    // An empty `replacewith` means that the player gets the creature's egg instead of another
    // item.
    const ItemStack other(capture.replacewith, 1);
    // Checked before the tool is worn, so a full inventory costs nothing.
    if (!inventory->room_for("main", other.empty() ? ItemStack(mob.type(), 1) : other)) return true;
    // The wear comes before the draw, so a miss costs as much as a catch.
    if (way->wear != 0) {
        held.add_wear(way->wear);
        clicker.set_wielded(held);
    }
    if (!way->chance) return false;
    if (*way->chance == 0) return true;
    // With a chance of 30, the numbers 1 to 30 catch and 31 to 100 miss; 100 always catches.
    if (engine.random.between(1, 100) > *way->chance) {
        tell(clicker, "Missed!");
        mob.mob_sound("mobs_swing");
        return false;
    }
    if (other.empty())
        force_capture(mob, clicker);
    else
        take_away(mob, clicker, other);
    return true;
}

}  // namespace hearthvale
