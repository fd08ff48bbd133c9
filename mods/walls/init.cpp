/*
 * Registers three stone walls that differ only in name and texture. The constructor goes through
 * the table and `register_` builds each node, with one box to be seen and a plainer, higher one to
 * collide with. Both come from `wall_box`, so their arms point the same ways.
 */
#include "engine/content/registry.h"
#include "engine/engine.h"
#include "mods/default/default.h"
#include "mods/walls/walls.h"

namespace hearthvale {
namespace {

constexpr std::array<const char*, 3> WALLS[] = {
    {"walls:cobble", "Cobblestone Wall", "default_cobble.png"},
    {"walls:mossycobble", "Mossy Cobblestone Wall", "default_mossycobble.png"},
    {"walls:desertcobble", "Desert Cobblestone Wall", "default_desert_cobble.png"},
};

// Returns a post with an arm towards each neighbour that the wall joins. `arm` is half the width of an arm.
NodeBox wall_box(double arm, double arm_top, double post_top) {
    NodeBox box;
    box.type = BoxType::connected;
    box.fixed = {{-0.25, -0.5, -0.25, 0.25, post_top, 0.25}};
    // Each arm begins at the side of the post, 0.25 from the middle, and ends at 0.5, the border
    // of the node, where it meets the neighbour.
    box.connect_front = {{-arm, -0.5, -0.5, arm, arm_top, -0.25}};
    box.connect_left = {{-0.5, -0.5, -arm, -0.25, arm_top, arm}};
    box.connect_back = {{-arm, -0.5, 0.25, arm, arm_top, 0.5}};
    box.connect_right = {{0.25, -0.5, -arm, 0.5, arm_top, arm}};
    return box;
}

}  // namespace

Walls::Walls(Engine& engine, const Default& default_) : engine_(engine), default_(default_) {
    for (const auto& [name, description, texture] : WALLS)
        register_(name, translate(description), {texture}, node_sound_stone_defaults());
}

// The arms are 6/16 wide and end at 3/8, which is 1/8 below the top of the post.
NodeBox Walls::shape() { return wall_box(3.0 / 16, 3.0 / 8, 0.5); }

NodeBox Walls::body(const Default& default_) {
    // An extra of 0.5 would put the top at 1, half a node above the wall. Post and arms get the
    // same height and width here, so there is no lower step to climb.
    const double top = 0.5 + default_.fence_collision_extra;
    return wall_box(0.25, top, top);
}

void Walls::register_(const std::string& wall_name, const std::string& wall_desc, std::vector<Tile> wall_textures,
                      NodeSoundsPtr wall_sounds) {
    ItemDef def;
    def.description = wall_desc;
    def.tiles = std::move(wall_textures);
    def.sounds = std::move(wall_sounds);
    // The group "wall" is what lets walls join each other through `connects_to` below.
    def.groups = parse_groups("cracky 3, wall 1, stone 2");
    def.drawtype = DrawType::nodebox;
    def.node_box = shape();
    def.collision_box = body(default_);
    def.connects_to = {"group:wall", "group:stone", "group:fence"};
    def.paramtype = ParamType::light;
    def.is_ground_content = false;
    engine_.content.register_node(wall_name, def);
}

}  // namespace hearthvale
