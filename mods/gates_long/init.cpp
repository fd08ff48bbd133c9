/*
 * Registers each type of gate as two nodes, a closed and an open one, that replace each other. A
 * click swaps one for the other, and a periodic action swaps open ones back. Both ways go through
 * the same small function, which keeps param2 and with it the direction of the gate. The
 * constructor does this for the types in the table, and register_gate does it for one more.
 */
#include "engine/content/registry.h"
#include "engine/engine.h"
#include "engine/world/block_actions.h"
#include "mods/default/default.h"
#include "mods/gates_long/gates_long.h"

namespace hearthvale {
namespace {

constexpr const char* GATES[][3] = {
    {"wood", "wooden", "default_wood.png"},       {"junglewood", "junglewood", "default_junglewood.png"},
    {"pine", "pine", "default_pine_wood.png"},    {"acacia", "acacia", "default_acacia_wood.png"},
    {"aspen", "aspen", "default_aspen_wood.png"}, {"tree", "tree", "default_tree.png^[transformR90"},
};

// This is the interval of an action for all open gates of a type, not a timer for each gate: one
// that is opened 3 seconds after a run closes 2 seconds later.
constexpr double LONGEST_OPEN = 5;  // seconds

// Two wings with two rails and two uprights each. Two short bars join them in the middle.
const std::vector<Cuboid> CLOSED{
    {-0.85, -0.25, -0.02, -0.005, -0.05, 0.02}, {-0.85, 0.15, -0.02, -0.005, 0.35, 0.02},
    {0.005, -0.25, -0.02, 0.85, -0.05, 0.02},   {0.005, 0.15, -0.02, 0.85, 0.35, 0.02},
    {-0.80, -0.05, -0.02, -0.60, 0.15, 0.02},   {-0.25, -0.05, -0.02, -0.05, 0.15, 0.02},
    {0.60, -0.05, -0.02, 0.80, 0.15, 0.02},     {0.05, -0.05, -0.02, 0.25, 0.15, 0.02},
    {-0.15, 0.32, -0.01, 0.15, 0.38, 0.01},     {-0.15, -0.28, -0.01, 0.15, -0.22, 0.01},
};
// The same wings, swung back on their hinges.
const std::vector<Cuboid> OPEN{
    {-0.87, -0.25, -0.02, -0.83, -0.05, 0.85}, {-0.87, 0.15, -0.02, -0.83, 0.35, 0.85},
    {0.83, -0.25, -0.02, 0.87, -0.05, 0.85},   {0.83, 0.15, -0.02, 0.87, 0.35, 0.85},
    {-0.87, -0.05, 0.60, -0.83, 0.15, 0.80},   {-0.87, -0.05, 0.05, -0.83, 0.15, 0.25},
    {0.83, -0.05, 0.60, 0.87, 0.15, 0.80},     {0.83, -0.05, 0.05, 0.87, 0.15, 0.25},
    {-0.86, 0.32, 0.53, -0.84, 0.38, 0.83},    {-0.86, -0.28, 0.53, -0.84, -0.22, 0.83},
};
// These don't move with the wings, so both states get the same four.
const std::vector<Cuboid> HINGES{
    {-0.91, -0.24, -0.015, -0.84, -0.06, 0.015},
    {-0.91, 0.16, -0.015, -0.84, 0.34, 0.015},
    {0.84, -0.24, -0.015, 0.91, -0.06, 0.015},
    {0.84, 0.16, -0.015, 0.91, 0.34, 0.015},
};

NodeBox hinged(std::vector<Cuboid> wings) {
    wings.insert(wings.end(), HINGES.begin(), HINGES.end());
    return NodeBox::of(std::move(wings));
}

}  // namespace

GatesLong::GatesLong(Engine& engine, const Default& default_) : engine_(engine), default_(default_) {
    for (const auto& [type, description, texture] : GATES) register_gate(type, description, {texture});
}

void GatesLong::register_gate(const std::string& type, const std::string& description, const std::vector<Tile>& tiles) {
    const std::string closed_name = "gates_long:fence_gate_closed_" + type, open_name = "gates_long:gate_open_" + type;
    // Both numbers are needed before either node is registered, because each node's click handler
    // leads to the other.
    const NodeId closed_id = engine_.content.id(closed_name), open_id = engine_.content.id(open_name);
    const auto becomes = [&map = engine_.map](NodeId id) {
        return [&map, id](Pos pos, Node node, const auto&...) { map.swap(pos, Node(id, node.param2)); };
    };
    // The handler outlives this call, so it holds its own copy of the swapping function and refers
    // to no local variable.
    const auto clicked = [&](NodeId id) {
        return [turn = becomes(id)](Pos pos, Node node, Actor, ItemStack, const Pointed&) {
            turn(pos, node);
            return std::optional<ItemStack>();
        };
    };

    ItemDef closed;
    closed.drawtype = DrawType::nodebox;
    closed.tiles = tiles;
    closed.paramtype = ParamType::light;
    closed.paramtype2 = ParamType2::facedir;
    closed.is_ground_content = false;
    closed.groups = parse_groups("snappy 2, choppy 2, oddly_breakable_by_hand 2");
    // The copy is taken before the closed gate gets its boxes. Later, its high collision box would
    // be copied too, and block the open gate.
    ItemDef open = closed;

    closed.description = description + " fence gate (closed)";
    closed.node_box = hinged(CLOSED);
    closed.selection_box = NodeBox::of({{-0.85, -0.25, -0.1, 0.85, 0.35, 0.1}});
    // Like that of a fence, the collision box reaches above the rails, so that nobody steps over them.
    const double top = 0.5 + default_.fence_collision_extra;
    // The box also reaches down to the ground, although the lowest rail is at -0.25, so that
    // nothing slips under it.
    closed.collision_box = NodeBox::of({{-0.85, -0.5, -1.0 / 8, 0.85, top, 1.0 / 8}});
    closed.on_rightclick = clicked(open_id);
    engine_.content.register_node(closed_name, closed);

    open.description = description + " fence gate (open)";
    open.node_box = hinged(OPEN);
    // This spans the opening between the wings, so that a click into the gap also hits the gate.
    open.selection_box = NodeBox::of({{-0.90, -0.25, 0, 0.90, 0.35, 0.50}});
    open.groups["not_in_creative_inventory"] = 1;
    // Whoever digs an open gate gets the closed one, which is the one to be placed.
    open.drop = closed_name;
    open.on_rightclick = clicked(closed_id);
    engine_.content.register_node(open_name, open);

    engine_.actions.add(PeriodicAction{
        .label = "Long gates close: " + type,
        .nodenames = {open_name},
        .interval = LONGEST_OPEN,
        .action = becomes(closed_id),
    });
}

}  // namespace hearthvale
