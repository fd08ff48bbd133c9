// Keys. A skeleton key becomes a key to the lock on which the lock's owner uses it.
#include <fmt/format.h>

#include "engine/base/random.h"
#include "engine/objects/objects.h"
#include "engine/play/building.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"

namespace hearthvale {
namespace {

// Uses the key on the node that the player clicks. If the node has an `on_rightclick`, that runs instead, unless
// he sneaks.
std::optional<ItemStack> place_key(Default& default_, ItemStack key, Actor placer, const Pointed& pointed) {
    Engine& engine = default_.engine;
    // The node's own right click was run, so the lock isn't touched.
    if (engine.building.right_click(key, placer, pointed)) return key;
    if (!pointed.is_node()) return {};
    // Only nodes whose definition has such a handler react to a key.
    if (const auto& use = default_.on_key_use[engine.map.def(pointed.under)]) use(pointed.under, placer);
    return {};
}

// Offers a new secret to the node's handler, which checks the user and returns the secret that the
// key shall carry, or nothing to refuse. Until then nothing has been taken from the stack, so each
// early return leaves it as it was.
std::optional<ItemStack> cut_key(Default& default_, ItemStack stack, Actor user, const Pointed& pointed) {
    if (!pointed.is_node()) return {};
    Engine& engine = default_.engine;
    const ItemDef& def = engine.map.def(pointed.under);
    const auto& use = default_.on_skeleton_key_use[def];
    if (!use) return {};

    std::string new_secret;
    // Four groups of four hex digits, padded with zeros: 255 becomes "00ff". The secret thus
    // always has 16 characters.
    for (int i = 0; i < 4; ++i) new_secret += fmt::format("{:04x}", engine.random.between(0, 0xffff));
    const auto secret = use(pointed.under, user, new_secret);
    if (!secret) return {};

    ItemStack key("default:key");
    // Takes the handler's answer and not `new_secret`, since the two may differ.
    key.set_text("secret", *secret);
    key.set_text("description", translate("Key to @1's @2", {user.name(), def.description}));
    // One skeleton key is used up. If it was the last, the new key takes its place in the hand. Of
    // three, two stay there and the key is given to the user separately.
    stack.take();
    if (stack.empty()) return key;
    engine.objects.give(user, key);
    return stack;
}

}  // namespace

void register_keys(Default& default_) {
    Engine& engine = default_.engine;
    ItemDef key;
    key.description = translate("Key");
    key.inventory_image = "default_key.png";
    key.groups = {{"key", 1}, {"not_in_creative_inventory", 1}};
    key.on_place = [&default_](ItemStack stack, Actor placer, const Pointed& pointed) {
        return place_key(default_, std::move(stack), placer, pointed);
    };
    engine.content.register_tool("default:key", key);

    ItemDef skeleton;
    skeleton.description = translate("Skeleton Key");
    skeleton.inventory_image = "default_key_skeleton.png";
    skeleton.on_use = [&default_](ItemStack stack, Actor user, const Pointed& pointed) {
        return cut_key(default_, std::move(stack), user, pointed);
    };
    engine.content.register_craftitem("default:skeleton_key", skeleton);
}

}  // namespace hearthvale
