#pragma once

#include <optional>

#include "engine/content/item_def.h"

namespace hearthvale {

class Engine;

// Turns nodes in place. A node with `on_rotate` decides itself whether and how it turns.
class Screwdriver {
public:
    explicit Screwdriver(Engine& engine);

    static constexpr int USES = 200;

    // Functions for a node's `on_rotate`, which prevent all turns or all but those about the current axis.
    static std::optional<bool> disallow(Pos, Node, Actor, RotateMode, int) { return false; }
    static std::optional<bool> rotate_simple(Pos, Node, Actor, RotateMode mode, int) {
        return mode == ROTATE_FACE ? std::nullopt : std::optional(false);
    }

    // These return the `param2` after a turn. Its upper bits, such as a colour, stay as they are.
    static int facedir(int param2, RotateMode mode);
    int wallmounted(Pos pos, Node node, RotateMode mode) const;

    // Turns the node that is pointed at. The tool wears out after `uses` turns.
    std::optional<ItemStack> handler(ItemStack stack, Actor user, const Pointed& pointed, RotateMode mode,
                                     int uses = USES);

private:
    Engine& engine_;
};

}  // namespace hearthvale
