#pragma once

#include <optional>

#include "engine/content/item_def.h"

namespace hearthvale {

class Engine;

// Turns nodes in place. A node's `on_rotate` decides whether and how.
class Screwdriver {
public:
    explicit Screwdriver(Engine& engine);

    static constexpr int USES = 200;

    // For `on_rotate`: never turned, or only about the axis that the node faces along.
    static std::optional<bool> disallow(Pos, Node, Actor, RotateMode, int) { return false; }
    static std::optional<bool> rotate_simple(Pos, Node, Actor, RotateMode mode, int) {
        return mode == ROTATE_FACE ? std::nullopt : std::optional(false);
    }

    // The `param2` after a turn, by its kind; upper bits, such as a colour, stay.
    static int facedir(int param2, RotateMode mode);
    int wallmounted(Pos pos, Node node, RotateMode mode) const;

    // One turn with a tool that has so many uses.
    std::optional<ItemStack> handler(ItemStack stack, Actor user, const Pointed& pointed, RotateMode mode,
                                     int uses = USES);

private:
    Engine& engine_;
};

}  // namespace hearthvale
