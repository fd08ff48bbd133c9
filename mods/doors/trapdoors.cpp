// Trapdoors and fence gates. Each is a single node, whose type tells whether it is open.
#include "engine/play/rules.h"
#include "mods/default/default.h"
#include "mods/doors/doors.h"

namespace hearthvale {
namespace {

// This suffix is what marks a node as open: swing reads it to choose the sound, trapdoor_toggle
// adds or removes it, and both register methods append it to the name.
const std::string OPENED = "_open";

}  // namespace

void Doors::swing(Pos pos, Node node, const std::string& other, double heard_within) {
    const ItemDef& def = engine_.content.node(node.id);
    // The name is that of the node before the swap, so an open one gets the closing sound.
    const std::string& sound = def.name.ends_with(OPENED) ? sound_close[def] : sound_open[def];
    engine_.feed.play({sound, 0.3}, {.at = pos, .distance = heard_within});
    // Passing param2 on keeps the facing, which both register methods store there by choosing
    // facedir.
    engine_.map.swap(pos, Node(engine_.content.id(other), node.param2));
}

// Returns false without swinging anything if the name is not in registered_trapdoors or the
// clicker may not interact here. Without a clicker, the permission check is skipped.
bool Doors::trapdoor_toggle(Pos pos, Actor clicker) {
    const Node node = engine_.map.get(pos);
    const std::string& name = engine_.content.name(node.id);
    if (!registered_trapdoors.contains(name)) return false;
    replace_old_owner_information(pos);
    if (clicker && !default_.can_interact_with_node(clicker, pos)) return false;
    // "doors:trapdoor" becomes "doors:trapdoor_open"; the latter loses its last 5 characters and
    // is closed again.
    swing(pos, node, name.ends_with(OPENED) ? name.substr(0, name.size() - OPENED.size()) : name + OPENED, 10);
    return true;
}

void Doors::register_trapdoor(std::string name, ItemDef def, const std::string& tile_front,
                              const std::string& tile_side) {
    if (name.find(':') == std::string::npos) name = "doors:" + name;
    complete(def, name, translate("You do not own this trapdoor."));
    def.on_rightclick = [this](Pos pos, Node, Actor clicker, ItemStack, const Pointed&) -> std::optional<ItemStack> {
        trapdoor_toggle(pos, clicker);
        return {};
    };
    def.drawtype = DrawType::nodebox;
    def.paramtype = ParamType::light;
    def.paramtype2 = ParamType2::facedir;
    def.is_ground_content = false;
    def.use_texture_alpha = "clip";

    // The copy is taken after the shared fields and the click handler are set, but before the box
    // and tiles, in which the two states differ.
    ItemDef open = def;
    // The open leaf stands upright at the +z side and is 0.5 - 6/16 = 2/16 thick, just like the
    // closed one at the bottom of the node.
    open.node_box = NodeBox::of({{-0.5, -0.5, 6.0 / 16, 0.5, 0.5, 0.5}});
    open.selection_box = open.node_box;
    open.tiles = {tile_side,
                  tile_side + "^[transform2",
                  tile_side + "^[transform3",
                  tile_side + "^[transform1",
                  tile_front + "^[transform46",
                  tile_front + "^[transform6"};
    open.drop = name;
    open.groups["not_in_creative_inventory"] = 1;
    engine_.content.register_node(name + OPENED, open);

    def.node_box = NodeBox::of({{-0.5, -0.5, -0.5, 0.5, -6.0 / 16, 0.5}});
    def.selection_box = def.node_box;
    def.tiles = {tile_front, tile_front + "^[transformFY", tile_side};
    engine_.content.register_node(name, def);
    registered_trapdoors.insert({name, name + OPENED});
}

void Doors::register_fencegate(const std::string& name, ItemDef def, Tile texture) {
    const double top = 0.5 + default_.fence_collision_extra;
    if (!texture.backface_culling) texture.backface_culling = true;
    def.tiles = {texture};
    def.drawtype = DrawType::mesh;
    def.paramtype = ParamType::light;
    def.paramtype2 = ParamType2::facedir;
    def.sunlight_propagates = true;
    def.is_ground_content = false;
    def.drop = name + "_closed";
    def.connect_sides = {"left", "right"};
    def.groups["fence"] = 1;
    if (!def.sounds) def.sounds = node_sound_wood_defaults();
    sound_open.set(def, "doors_fencegate_open");
    sound_close.set(def, "doors_fencegate_close");
    def.selection_box = NodeBox::of({{-0.5, -0.5, -0.25, 0.5, 0.5, 0.25}});
    // Anybody may open and close a gate.
    def.on_rightclick = [this](Pos pos, Node node, Actor, ItemStack, const Pointed&) -> std::optional<ItemStack> {
        // The partner is looked up by the clicked node, so one handler serves both states.
        swing(pos, node, gate[node.id], 8);
        return {};
    };

    ItemDef open = def;
    def.mesh = "doors_fencegate_closed.obj";
    // Set after the copy, so that each state leads to the other: closed to open here, open to
    // closed below.
    gate.set(def, name + OPENED);
    def.collision_box = NodeBox::of({{-0.5, -0.5, -1.0 / 8, 0.5, top, 1.0 / 8}});
    engine_.content.register_node(name + "_closed", def);

    open.mesh = "doors_fencegate_open.obj";
    gate.set(open, name + "_closed");
    open.groups["not_in_creative_inventory"] = 1;
    // Both boxes keep to x from -0.5 to -3/8, which leaves 7/8 of the width free to walk through.
    open.collision_box =
        NodeBox::of({{-0.5, -0.5, -1.0 / 8, -3.0 / 8, top, 1.0 / 8}, {-0.5, -3.0 / 8, -0.5, -3.0 / 8, 3.0 / 8, 0}});
    engine_.content.register_node(name + OPENED, open);
}

}  // namespace hearthvale
