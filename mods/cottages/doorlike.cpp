// Nodes that open and close. Their name or their facing is their whole state, so they need no metadata.
#include <array>

#include "engine/base/clock.h"
#include "engine/engine.h"
#include "engine/play/building.h"
#include "engine/world/block_actions.h"
#include "mods/cottages/cottages.h"
#include "mods/cottages/modules.h"
#include "mods/cottages/piece.h"
#include "mods/default/default.h"

namespace hearthvale {
namespace {

// ---- Shutters

constexpr const char *OPEN = "cottages:window_shutter_open", *CLOSED = "cottages:window_shutter_closed";
constexpr int FOLLOWERS = 3;  // the highest number of shutters that follow above, and below
constexpr double MORNING = 0.2, EVENING = 0.805;

bool is_day(const Engine& engine) {
    const double time = engine.clock.time_of_day();
    return time >= MORNING && time <= EVENING;
}

// Opens or closes a shutter. Up to FOLLOWERS shutters directly above it and as many below follow, but none beyond the
// first one that was in another state.
void operate_shutter(Engine& engine, Pos pos, const std::string& state) {
    const NodeId before = engine.map.get(pos).id, now = engine.content.id(state);
    const auto operate = [&](Pos shutter) {
        const Node node = engine.map.get(shutter);
        if (node.id != before) return false;
        engine.map.swap(shutter, Node(now, node.param2));
        return true;
    };
    operate(pos);
    for (const int way : {-1, 1})
        for (int i = 1; i <= FOLLOWERS; ++i)
            if (!operate(pos + Pos{0, way * i, 0})) break;
}

void register_shutters(Engine& engine) {
    const auto to = [&engine](const char* state) {
        return [&engine, state](Pos pos, Node, Actor) { operate_shutter(engine, pos, state); };
    };
    const Piece shutters[] = {
        {.name = "window_shutter_open",
         .description = "opened window shutters",
         .tiles = {PLANKS},
         .boxes = {{-0.9, -0.5, 0.4, -0.45, 0.5, 0.5}, {0.45, -0.5, 0.4, 0.9, 0.5, 0.5}},
         .outline = Cuboid{-0.9, -0.5, 0.4, 0.9, 0.5, 0.5},
         .on_rightclick = to(CLOSED)},
        {.name = "window_shutter_closed",
         .description = "closed window shutters",
         .tiles = {PLANKS},
         .boxes = {{-0.5, -0.5, 0.4, -0.05, 0.5, 0.5}, {0.05, -0.5, 0.4, 0.5, 0.5, 0.5}},
         .outline = Cuboid{-0.5, -0.5, 0.4, 0.5, 0.5, 0.5},
         .state_of = "window_shutter_open",
         .on_rightclick = to(OPEN)},
    };
    register_pieces(engine.content, shutters);

    // Each shutter has a chance to move, so that not all windows of a street open at once.
    engine.actions.add(PeriodicAction{
        .label = "Open window shutters in the morning",
        .nodenames = {CLOSED},
        .interval = 20,
        .chance = 3,
        .action =
            [&engine](Pos pos, Node, int) {
                if (is_day(engine)) operate_shutter(engine, pos, OPEN);
            },
    });
    engine.actions.add(PeriodicAction{
        .label = "Close window shutters in the evening",
        .nodenames = {OPEN},
        .interval = 20,
        .chance = 2,
        .action =
            [&engine](Pos pos, Node, int) {
                if (!is_day(engine)) operate_shutter(engine, pos, CLOSED);
            },
    });
}

// ---- Half doors and gates

// The quarter turn that a half door has after it swings, by the one that it had before. The axis stays the same.
using Swing = std::array<int, 4>;

// The top of the collision box: too high for animals to step over, but players can jump over it.
constexpr double HALF_DOOR_TOP = 0.7;

// Swings a half door. An identical one on top of it, with the same facing, swings with it. The upper one can also swing
// alone.
void swing(Map& map, Pos pos, Node door, const Swing& turns) {
    const Node swung(door.id, door.param2 / 4 * 4 + turns[door.param2 % 4]);
    map.swap(pos, swung);
    if (map.get(pos.above()) == door) map.swap(pos.above(), swung);
}

void register_half_doors(Engine& engine) {
    const auto swinging = [&map = engine.map](const Swing& turns) {
        return [&map, turns](Pos pos, Node node, Actor) { swing(map, pos, node, turns); };
    };
    const Piece doors[] = {
        {.name = "half_door",
         .description = "half door",
         .tiles = {PLANKS},
         .boxes = {{-0.5, -0.5, 0.4, 0.48, 0.5, 0.5}},
         .body = {{-0.5, -0.5, 0.4, 0.48, HALF_DOOR_TOP, 0.5}},
         .on_rightclick = swinging({3, 2, 1, 0})},
        {.name = "half_door_inverted",
         .description = "half door inverted",
         .tiles = {PLANKS},
         .boxes = {{-0.5, -0.5, -0.5, 0.48, 0.5, -0.4}},
         .body = {{-0.5, -0.5, -0.5, 0.48, HALF_DOOR_TOP, -0.4}},
         .on_rightclick = swinging({1, 0, 3, 2})},
    };
    register_pieces(engine.content, doors);
}

void register_gates(Cottages& cottages) {
    Engine& engine = cottages.engine;
    const auto to = [&engine](const char* state) {
        return [&engine, state](Pos pos, Node node, Actor) {
            engine.map.swap(pos, Node(engine.content.id(state), node.param2));
        };
    };
    const double top = 0.5 + cottages.default_.fence_collision_extra;
    const Piece gates[] = {
        {.name = "gate_closed",
         .description = "closed fence gate",
         .tiles = {FURNITURE},
         .boxes = {{-0.85, -0.25, -0.02, 0.85, -0.05, 0.02},
                   {-0.85, 0.15, -0.02, 0.85, 0.35, 0.02},
                   {-0.8, -0.05, -0.02, -0.6, 0.15, 0.02},
                   {-0.15, -0.05, -0.02, 0.15, 0.15, 0.02},
                   {0.6, -0.05, -0.02, 0.8, 0.15, 0.02}},
         .outline = Cuboid{-0.85, -0.25, -0.1, 0.85, 0.35, 0.1},
         .body = {{-0.85, -0.5, -1.0 / 8, 0.85, top, 1.0 / 8}},  // too high for animals to step over
         .on_rightclick = to("cottages:gate_open")},
        // The open gate lies on the ground, so that it needs no room at its side.
        {.name = "gate_open",
         .description = "opened fence gate",
         .tiles = {FURNITURE},
         .boxes = {{-0.85, -0.5, -0.25, 0.85, -0.46, -0.05},
                   {-0.85, -0.5, 0.15, 0.85, -0.46, 0.35},
                   {-0.8, -0.5, -0.05, -0.6, -0.46, 0.15},
                   {-0.15, -0.5, -0.05, 0.15, -0.46, 0.15},
                   {0.6, -0.5, -0.05, 0.8, -0.46, 0.15}},
         .outline = Cuboid{-0.85, -0.5, -0.25, 0.85, -0.3, 0.35},
         .state_of = "gate_closed",
         .on_rightclick = to("cottages:gate_closed")},
    };
    register_pieces(engine.content, gates);
}

// ---- Hatches

// A frame with cross bars, two hinges at the back and a handle at the front. It lies at the bottom of the node.
const std::vector<Cuboid> HATCH{{-0.49, -0.55, -0.49, -0.3, -0.45, 0.49},  {0.3, -0.55, -0.49, 0.49, -0.45, 0.49},
                                {-0.3, -0.55, -0.49, 0.3, -0.45, -0.3},    {-0.3, -0.55, 0.3, 0.3, -0.45, 0.49},
                                {-0.075, -0.55, -0.3, 0.075, -0.45, 0.3},  {-0.3, -0.55, -0.075, 0.3, -0.45, 0.075},
                                {-0.45, -0.57, 0.45, -0.35, -0.43, 0.525}, {0.35, -0.57, 0.45, 0.45, -0.43, 0.525},
                                {-0.15, -0.6, -0.45, 0.15, -0.4, -0.35}};

// The facing after a swing, by the facing before it. Another swing leads back.
constexpr int HATCH_FACINGS[] = {10, 19, 4, 13, 2, 18, 22, 14, 20, 16, 0, 12, 11, 3, 7, 21, 9, 23, 5, 1, 8, 15, 6, 17};

}  // namespace

void Cottages::register_hatch(const std::string& name, const std::string& description, const std::string& texture) {
    const Piece hatch{.description = description,
                      .tiles = {texture},
                      .boxes = HATCH,
                      .outline = Cuboid{-0.5, -0.55, -0.5, 0.5, -0.45, 0.5},
                      .on_rightclick = [&map = engine.map](Pos pos, Node node, Actor) {
                          map.swap(pos, Node(node.id, HATCH_FACINGS[node.param2 % std::size(HATCH_FACINGS)]));
                      }};
    ItemDef def = hatch.def();
    def.on_place = [&building = engine.building](ItemStack stack, Actor placer, const Pointed& pointed) {
        return building.place_rotated(std::move(stack), placer, pointed);
    };
    engine.content.register_node(name, def);
}

void register_doorlike(Cottages& cottages) {
    register_shutters(cottages.engine);
    register_half_doors(cottages.engine);
    register_gates(cottages);
    cottages.register_hatch("cottages:hatch_wood", "wooden hatch", PLANKS);
    cottages.register_hatch("cottages:hatch_steel", "metal hatch", "cottages_steel_block.png");
}

}  // namespace hearthvale
