/*
 * Supplies the engine's default rules for protection, creative building, drops and eating, as
 * hooks that can be replaced. The helpers call the hooks rather than the defaults, so a
 * replacement also governs them.
 */
#include "engine/play/rules.h"

#include <algorithm>

namespace hearthvale {

// The functions for the hooks are made before the settings they read. That works because they
// reach them through `this` and run later.
Rules::Rules(Objects& objects, Settings& settings, bool creative)
    : is_protected([](Pos, const std::string&) { return false; }),
      is_creative([this](const std::string&) { return creative_mode_; }),
      handle_node_drops([this](Pos pos, const std::vector<ItemStack>& drops, Actor digger) {
          const bool fall = node_drop_ && !is_creative("");
          Inventory* inventory = fall ? nullptr : digger.inventory();
          // What the inventory has no room for is left over from `add` and falls at the node.
          // Without an inventory, the whole stack falls.
          for (const ItemStack& stack : drops) objects_.drop(pos, inventory ? inventory->add("main", stack) : stack);
      }),
      eat([this](int points, const ItemStack& replacement, ItemStack stack, Actor eater, const Pointed& pointed) {
          if (auto answer = on_eat.oldest_first(points, replacement, stack, eater, pointed)) return answer;
          Player* player = eater.player();
          if (!player || stack.empty()) return std::optional(std::move(stack));
          player->set_hp(player->hp() + points, eater, "eat");
          stack.take();
          // The last item makes room for the replacement in the hand itself. Otherwise the hand
          // keeps the rest, and the replacement is given separately.
          if (stack.empty()) return std::optional(replacement);
          objects_.give(eater, replacement);
          return std::optional(std::move(stack));
      }),
      objects_(objects),
      creative_mode_(settings, "creative_mode", creative, "Players build and dig without using anything up."),
      node_drop_(settings, "node_drop", false, "What is dug falls to the ground instead of into the digger's hands.") {}

void Rules::report_violation(Pos pos, const std::string& player) {
    if (!player.empty()) objects_.feed.add(ViolationEvent{player, pos});
    on_protection_violation(pos, player);
}

std::optional<Pos> Rules::protected_in(Box box, const std::string& player, double interval) const {
    // The interval is limited before the cast, since a larger number might not fit an int. A step
    // of at least 1 keeps the loops moving. From 0 to 9 with an interval of 4, the points are 0,
    // 4, 8 and 9.
    const int step = std::max(1, static_cast<int>(std::min(interval, 2.0 * WORLD_LIMIT)));
    // The last point always lies on the far face, however near it is to the one before.
    const auto next = [step](int c, int last) { return c == last ? last + 1 : std::min(c + step, last); };
    for (int x = box.min.x; x <= box.max.x; x = next(x, box.max.x))
        for (int y = box.min.y; y <= box.max.y; y = next(y, box.max.y))
            for (int z = box.min.z; z <= box.max.z; z = next(z, box.max.z))
                if (is_protected({x, y, z}, player)) return Pos{x, y, z};
    return {};
}

void Rules::take_back(const Vec& at, const ItemStack& item, Player& player) const {
    Inventory& carried = *player.inventory();
    if (is_creative(player.name()) && carried.contains("main", item)) return;
    objects_.drop(at, carried.add("main", item));
}

ItemDef::Use Rules::eating(int points, const ItemStack& replacement) const {
    // Calls the hook at the time of eating, so food made earlier follows later replacements.
    return [this, points, replacement](ItemStack stack, Actor eater, const Pointed& pointed) {
        return eat(points, replacement, std::move(stack), eater, pointed);
    };
}

}  // namespace hearthvale
