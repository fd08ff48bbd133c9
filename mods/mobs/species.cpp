/*
 * Turns a table entry into a registered creature type, and builds the click handlers that such
 * entries share. The handlers own copies of their settings, so they may outlive the tables they
 * were made from.
 */
#include "mods/mobs/species.h"

namespace hearthvale {

// The type comes first, because `Mobs::spawn` ignores rules for types it doesn't know.
void register_species(Mobs& mobs, const Species& species) {
    mobs.register_mob(species.name, species.def);
    if (species.spawn) {
        MobSpawn rule = *species.spawn;
        rule.name = species.name;
        mobs.spawn(std::move(rule));
    }
    mobs.register_egg(species.name, translate(species.description), species.image, species.addegg);
    if (!species.former_name.empty()) mobs.alias_mob(species.former_name, species.name);
}

std::function<void(Creature&, Actor)> care_on_click(MobCare care) {
    return [care = std::move(care)](Creature& mob, Actor clicker) {
        Mobs& mobs = mob.mobs;
        const Player* const player = clicker.player();
        // Has to be asked before `feed_tame`, which may use up the food in the hand. `feed_tame`
        // also returns true when it opens the naming form, and that is no meal.
        const bool is_meal = player != nullptr && mob.follow_holding(*player);
        if (mobs.feed_tame(mob, clicker, care.feed_count, care.breed, true)) {
            if (is_meal && care.fed) care.fed(mob);
        } else if (!mobs.protect(mob, clicker) && !mobs.capture_mob(mob, clicker, care.capture) && care.other) {
            care.other(mob, clicker);
        }
    };
}

std::function<void(Creature&, Actor)> toggle_order(std::string order, std::string animation) {
    return [order = std::move(order), animation = std::move(animation)](Creature& mob, Actor clicker) {
        // A click by anyone but the owner does nothing.
        if (mob.owner != clicker.name()) return;
        if (mob.order == "stand") {
            mob.order = order;
            mob.set_animation(animation);
        } else {
            mob.order = "stand";
            mob.velocity = {};
            mob.halt();
        }
    };
}

}  // namespace hearthvale
