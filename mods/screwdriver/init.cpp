/*
 * Registers a tool whose two kinds of click turn a node, one about its present axis and one to
 * another axis. Both lead to `handler`, which computes a new `param2`, lets the node object, swaps
 * it and wears the tool. The callbacks keep a pointer to this object, so it has to stay in place
 * as long as the tool can be used.
 */
#include "engine/base/facing.h"
#include "engine/engine.h"
#include "engine/play/building.h"
#include "mods/screwdriver/screwdriver.h"

namespace hearthvale {

Screwdriver::Screwdriver(Engine& engine) : engine_(engine) {
    const auto turn = [this](RotateMode mode) {
        return [this, mode](ItemStack stack, Actor user, const Pointed& pointed) {
            return handler(std::move(stack), user, pointed, mode);
        };
    };
    ItemDef def;
    def.description = translate("Screwdriver") + "\n" + translate("(left-click rotates face, long tap rotates axis)");
    def.inventory_image = "screwdriver.png";
    def.groups = {{"tool", 1}};
    def.on_use = turn(ROTATE_FACE);
    def.on_place = turn(ROTATE_AXIS);
    engine.content.register_tool("screwdriver:screwdriver", def);
    for (const char* older : {"1", "2", "3", "4"})
        engine.content.register_alias(std::string("screwdriver:screwdriver") + older, "screwdriver:screwdriver");
}

int Screwdriver::facedir(int param2, RotateMode mode) {
    // The lower five bits are the axis (0 to 5) times 4 plus the turn about it (0 to 3). For 37
    // the rest is 32 and the rotation 5, so axis 1 and turn 1: by face it becomes 38, by axis 40.
    const int rotation = param2 % 32, rest = param2 - rotation;
    // 24 to 31 are no rotations, so they start again at 0.
    if (rotation >= 24) return rest;
    const int axis = rotation / 4;
    return rest + (mode == ROTATE_FACE ? axis * 4 + (rotation + 1) % 4 : (axis + 1) % 6 * 4);
}

int Screwdriver::wallmounted(Pos pos, Node node, RotateMode mode) const {
    // The index is the present wall, the value the next one. `face` swaps 0 and 1 or goes round
    // the sides 2, 5, 3, 4, while `axis` visits all six as 0, 3, 4, 2, 5, 1. The unused 6 and 7
    // lead to 0.
    constexpr int face[] = {1, 0, 5, 4, 2, 3, 0, 0}, axis[] = {3, 0, 5, 4, 2, 1, 0, 0};
    const auto next = [&](int wall) { return (mode == ROTATE_FACE ? face : axis)[wall]; };
    const auto holds = [&](int wall) { return engine_.map.def(pos + wall_to_dir(wall)).walkable; };
    const int rest = node.param2 / 8 * 8;
    int wall = next(node.param2 % 8);
    // Skips walls that can't hold the node. Six steps in all lead back to the start on the `axis`
    // cycle and between 0 and 1, so the loop ends even if nothing holds.
    if (engine_.content.node(node.id).group("attached_node") != 0)
        for (int tries = 0; tries < 5 && !holds(wall); ++tries) wall = next(wall);
    return rest + wall;
}

std::optional<ItemStack> Screwdriver::handler(ItemStack stack, Actor user, const Pointed& pointed, RotateMode mode,
                                              int uses) {
    if (!pointed.is_node()) return {};
    const Pos pos = pointed.under;
    if (engine_.rules.refuses(pos, user.name())) return {};

    const Node node = engine_.map.get(pos);
    const ItemDef& def = engine_.content.node(node.id);
    std::optional<int> turned;
    if (def.paramtype2 == ParamType2::facedir || def.paramtype2 == ParamType2::colorfacedir)
        turned = facedir(node.param2, mode);
    if (def.paramtype2 == ParamType2::wallmounted || def.paramtype2 == ParamType2::colorwallmounted)
        turned = wallmounted(pos, node, mode);
    if (def.type != ItemKind::node || (!turned && !def.on_rotate)) return stack;

    // A node that has `on_rotate` but no direction in its `param2` is offered its present value.
    const int proposal = turned.value_or(node.param2);
    bool done = false;
    if (def.on_rotate) {
        const std::optional<bool> answer = def.on_rotate(pos, node, user, mode, proposal);
        // An empty answer isn't equal to false: it accepts the proposal, while true means that the
        // node has done the turning itself.
        if (answer == false) return stack;
        done = answer.has_value();
    } else if (def.can_dig && !def.can_dig(pos, user)) {
        return stack;
    }
    if (!done && proposal != node.param2) {
        // `swap` keeps the metadata of the node. The check comes after it, as it has to see the
        // turned node.
        engine_.map.swap(pos, Node(node.id, proposal));
        engine_.falling.check_around(pos);
    }
    // Also reached if `param2` came out unchanged, so such a use costs wear as well.
    engine_.building.wear(stack, ItemStack::wear_of_use(uses), user, pos);
    return stack;
}

}  // namespace hearthvale
