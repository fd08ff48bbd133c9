/*
 * Carries out a player's left clicks, right clicks and drops. Each action first asks `may_act`,
 * then looks at the wielded item, whose own callback comes before the usual digging, punching,
 * placing or dropping. Such a callback may return a stack, which `take_in_hand` puts into the
 * hand. `dig` builds on `punch`, and `place` hands clicks on objects to `click`.
 */
#include "engine/play/player_actions.h"

#include "engine/objects/dropped_item.h"

namespace hearthvale {
namespace {

constexpr double THROW_SPEED = 5;

// Puts the stack that an item's action returns into the player's hand. With nullopt, the hand stays as it is.
void take_in_hand(Player& player, std::optional<ItemStack> stack) {
    if (stack) player.set_wielded(std::move(*stack));
}

}  // namespace

PlayerActions::PlayerActions(Map& map, Registry& content, Recipes& recipes, Objects& objects, Building& building,
                             Forms& forms)
    : map_(map), content_(content), recipes_(recipes), objects_(objects), building_(building), forms_(forms) {}

// ---- Left clicks

Dug PlayerActions::dig(Player& player, const Pointed& pointed) {
    if (!may_act(player))
        return {false, player.name() + (player.hp() > 0 ? " lacks the privilege interact" : " is dead")};
    // Kept from before the punch, which may put another stack into the hand; the check below is
    // about the item that was clicked with.
    const ItemDef& item = wielded(player);
    punch(player, pointed);
    if (item.on_use) return {false, item.name + " doesn't dig, wield another slot"};
    return pointed.is_node() ? building_.dig(pointed.under, player) : Dug();
}

void PlayerActions::punch(Player& player, const Pointed& pointed, std::optional<double> seconds) {
    if (!may_act(player)) return;
    const ItemDef& item = wielded(player);
    if (item.on_use) return use(player, pointed);
    if (pointed.is_node()) {
        const Node node = map_.get(pointed.under);
        const ItemDef& def = content_.node(node.id);
        if (def.on_punch) def.on_punch(pointed.under, node, player, pointed);
    } else if (Object* object = objects_.find(pointed.object)) {
        const auto& hand = content_.item("").tool_capabilities;
        // The item's own capabilities count first, then the hand's, then an empty set, so the
        // object gets a valid pointer in any case.
        const auto& tool = item.tool_capabilities ? item.tool_capabilities : hand;
        static const ToolCapabilities nothing;
        const ToolCapabilities& used = tool ? *tool : nothing;
        object->punch({player, seconds.value_or(used.full_punch_interval), &used,
                       (object->position() - player.position()).normalized()});
    }
}

void PlayerActions::use(Player& player, const Pointed& pointed) {
    if (!may_act(player)) return;
    if (const auto& on_use = wielded(player).on_use) take_in_hand(player, on_use(player.wielded(), player, pointed));
}

// ---- Right clicks

PlayerActions::Result PlayerActions::place(Player& player, const Pointed& pointed) {
    if (!may_act(player)) return Result::refused;
    // Callbacks don't report what they did, so the counts and the hand are noted here and compared
    // at the end.
    const int clicks = building_.clicks_taken(), forms = forms_.times_opened();
    const auto nodes = map_.changes();
    const auto objects = objects_.count();
    const ItemStack stack = player.wielded();

    const ItemDef& item = wielded(player);
    if (Object* object = objects_.find(pointed.object)) {
        click(player, *object);
    } else if (!pointed.is_node()) {
        if (item.on_secondary_use) take_in_hand(player, item.on_secondary_use(stack, player, pointed));
    } else if (player.sneaking() || map_.def(pointed.under).on_rightclick ||
               !forms_.show_node_form(player, pointed.under)) {
        // Reached when the player sneaks, when the node has its own `on_rightclick`, or when it
        // had no form to show. Otherwise its form has been shown and nothing is placed.
        take_in_hand(player, item.on_place ? item.on_place(stack, player, pointed)
                                           : building_.place_item(stack, player, pointed));
    }

    // A click that was taken comes before any change: if a form opens and nodes change too, the
    // result is still `clicked`.
    if (building_.clicks_taken() != clicks || forms_.times_opened() != forms) return Result::clicked;
    const bool changed = map_.changes() != nodes || objects_.count() != objects || player.wielded() != stack;
    return changed ? Result::changed : Result::refused;
}

void PlayerActions::click(Player& player, Object& object) {
    if (!may_act(player)) return;
    const Pointed pointed = Pointed::at_object(object.id());
    if (const auto& act = wielded(player).on_secondary_use)
        take_in_hand(player, act(player.wielded(), player, pointed));
    if (Entity* entity = objects_.entity(object.id())) entity->on_rightclick(player);
}

void PlayerActions::drop(Player& player, int count) {
    if (!may_act(player)) return;
    if (const auto& on_drop = wielded(player).on_drop)
        return take_in_hand(player, on_drop(player.wielded(), player, {}));
    ItemStack stack = player.wielded();
    DroppedItem* thrown = objects_.drop(player.eyes(), stack.take(count));
    // The hand is written last, so a failed drop keeps all items. `stack` is a copy that `take`
    // has already made smaller, from 10 to 9 for a count of 1.
    if (!thrown) return;
    thrown->velocity = player.look() * THROW_SPEED;
    player.set_wielded(std::move(stack));
}

}  // namespace hearthvale
