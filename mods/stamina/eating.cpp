/*
 * Carries out a meal for the stamina rules: eat() checks whether the player may eat, applies the
 * points, shows crumbs and settles the inventory. Its helpers choose the crumbs' picture and
 * movement.
 */
#include "engine/base/feed.h"
#include "engine/objects/objects.h"
#include "mods/stamina/stamina.h"

namespace hearthvale {
namespace {

std::string picture(const ItemDef& item) {
    if (!item.inventory_image.empty()) return item.inventory_image;
    if (!item.wield_image.empty()) return item.wield_image;
    return item.tiles.empty() ? "blank.png" : item.tiles.front().name;
}

Particles crumbs(const Player& eater, const ItemDef& food) {
    // With an eye height of 1.625 the mouth is at about 1.5.
    const Vec mouth = eater.position() + Vec{0, eater.properties().eye_height * 0.923, 0};
    const Vec look = eater.look();
    return {.texture = picture(food),
            .amount = 5,
            .seconds = 0.1,
            .position = {mouth, mouth},
            .velocity = {look - Vec{1, 0, 1}, look + Vec{1, 0, 1}},
            .acceleration = {{0, -9, 0}, {0, -5, 0}},
            .size_min = 1,
            .size_max = 2};
}

}  // namespace

std::optional<ItemStack> Stamina::eat(int points, const ItemStack& replacement, ItemStack stack, Actor eater) {
    Player* player = eater.player();
    if (player == nullptr || stack.empty()) return stack;
    // Food without a positive value can be eaten even when full.
    if (points > 0 && get_saturation(*player) >= settings.visual_max) return stack;

    log(&Log::action, player->name() + " eats " + stack.name + " for " + std::to_string(points) + " stamina" +
                          (replacement.empty() ? "" : ", replace with " + replacement.to_text()));
    engine_.feed.play({"stamina_eat", 0.7}, {.to_player = player->name()});
    if (points > 0) {
        change_saturation(eater, points);
        set_exhaustion(*player, 0);
    } else if (points < 0) {
        poison(eater, -points, settings.poison_tick);
    }
    // The picture is looked up before take(), which may use up the last item.
    if (settings.eat_particles) engine_.feed.show(crumbs(*player, engine_.content.item(stack.name)));

    // The hand is updated before the replacement is given, so it cannot overwrite it. The empty
    // answer tells that the stack is already dealt with.
    stack.take();
    player->set_wielded(std::move(stack));
    engine_.objects.give(eater, replacement);
    return {};
}

}  // namespace hearthvale
