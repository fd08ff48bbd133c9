// Torches: one item that becomes one of three nodes, depending on the face against which it is placed.
#include "engine/base/facing.h"
#include "engine/play/building.h"
#include "engine/world/block_actions.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"

namespace hearthvale {
namespace {

// 0 is the ceiling and 1 the floor; other values mean a side. Placing and the load action share
// this, so both choose the same node for a direction.
const char* torch_for_wall(int wall) {
    return wall == 0 ? "default:torch_ceiling" : wall == 1 ? "default:torch" : "default:torch_wall";
}

std::optional<ItemStack> place_torch(Engine& engine, ItemStack stack, Actor placer, const Pointed& pointed) {
    // When the pointed node handles the right click itself, no torch is placed.
    if (!pointed.is_node() || engine.building.right_click(stack, placer, pointed)) return stack;
    const Pointed face = engine.building.resting_face(pointed);
    // The difference points from the torch to the node that holds it. On a floor it is (0, -1, 0),
    // which gives 1 and so "default:torch".
    const int wall = dir_to_wall(face.under - face.above);
    stack.name = torch_for_wall(wall);
    stack = engine.building.place_node(stack, placer, pointed, wall).stack;
    // The stack was renamed for placing, so a player would otherwise be left with
    // "default:torch_wall" after using a wall. An empty stack stays as it is.
    if (!stack.empty()) stack.name = "default:torch";
    return stack;
}

// The torch drops as an item in any case, but the sound is left out when the liquid is an igniter.
void drown_torch(Engine& engine, Pos pos, Node liquid) {
    engine.objects.drop(pos, "default:torch");
    if (engine.content.node(liquid.id).group("igniter") <= 0)
        engine.feed.play({"default_cool_lava", 0.1}, {.at = pos, .distance = 16});
}

}  // namespace

void register_torches(Default& default_) {
    Engine& engine = default_.engine;

    Tile flame("default_torch_on_floor_animated.png");
    flame.animation = {16, 16, 3.3};
    // The three nodes are copies of this, so a change here reaches only the copies made after it.
    ItemDef common;
    common.drawtype = DrawType::mesh;
    common.tiles = {flame};
    common.use_texture_alpha = "clip";
    common.paramtype = ParamType::light;
    common.paramtype2 = ParamType2::wallmounted;
    common.sunlight_propagates = common.floodable = true;
    common.walkable = false;
    common.light_source = 12;
    // All three nodes drop the same item, the one whose on_place chooses the node.
    common.drop = "default:torch";
    common.groups = parse_groups("choppy 2, dig_immediate 3, flammable 1, attached_node 1, torch 1");
    common.sounds = node_sound_wood_defaults();
    common.on_flood = [&engine](Pos pos, Node, Node liquid) { drown_torch(engine, pos, liquid); };
    // Nothing is turned, since the mesh belongs to the node and not to `param2`: a floor torch
    // turned towards a side would keep the wrong shape.
    common.on_rotate = [](Pos, Node, Actor, RotateMode, int) { return false; };

    ItemDef floor = common;
    floor.description = translate("Torch");
    floor.inventory_image = floor.wield_image = "default_torch_on_floor.png";
    floor.mesh = "torch_floor.obj";
    floor.selection_box =
        NodeBox{.type = BoxType::wallmounted, .wall_bottom = {{-1.0 / 8, -0.5, -1.0 / 8, 1.0 / 8, 2.0 / 16, 1.0 / 8}}};
    floor.on_place = [&engine](ItemStack stack, Actor placer, const Pointed& pointed) {
        return place_torch(engine, std::move(stack), placer, pointed);
    };
    engine.content.register_node("default:torch", floor);

    // The floor torch is already copied and registered, so it stays in the creative inventory, and
    // only the other two nodes are hidden.
    common.groups["not_in_creative_inventory"] = 1;
    ItemDef wall = common;
    wall.mesh = "torch_wall.obj";
    wall.selection_box =
        NodeBox{.type = BoxType::wallmounted, .wall_side = {{-0.5, -0.5, -1.0 / 8, -1.0 / 8, 1.0 / 8, 1.0 / 8}}};
    engine.content.register_node("default:torch_wall", wall);

    ItemDef ceiling = common;
    ceiling.mesh = "torch_ceiling.obj";
    ceiling.selection_box =
        NodeBox{.type = BoxType::wallmounted, .wall_top = {{-1.0 / 8, -1.0 / 16, -5.0 / 16, 1.0 / 8, 0.5, 1.0 / 8}}};
    engine.content.register_node("default:torch_ceiling", ceiling);

    // Converts torches under older names, and "default:torch" nodes that hang on a wall or
    // ceiling, to the node that fits their `param2`. That value is kept. A floor torch with 1
    // becomes "default:torch" again, so repeating this does no harm.
    engine.actions.add(LoadAction{
        .name = "default:3dtorch",
        .nodenames = {"default:torch", "torches:floor", "torches:wall"},
        .action =
            [&engine](Pos pos, Node node) {
                engine.map.swap(pos, Node(engine.content.id(torch_for_wall(node.param2)), node.param2));
            },
    });
}

}  // namespace hearthvale
