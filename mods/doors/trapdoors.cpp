// Trapdoors and fence gates: one node each, whose type says whether it is open.
#include "engine/play/rules.h"
#include "mods/default/default.h"
#include "mods/doors/doors.h"

namespace hearthvale {

bool Doors::trapdoor_toggle(Pos pos, Actor clicker) {
    const Node node = engine_.map.get(pos);
    const ItemDef& def = engine_.content.node(node.id);
    replace_old_owner_information(pos);
    if (clicker && !default_.can_interact_with_node(clicker, pos)) return false;
    const bool open = def.name.ends_with("_open");
    engine_.feed.play({open ? def.sound_close : def.sound_open, 0.3}, {.at = pos, .distance = 10});
    const std::string other = open ? def.name.substr(0, def.name.size() - 5) : def.name + "_open";
    engine_.map.swap(pos, Node(engine_.content.id(other), node.param2));
    return true;
}

void Doors::register_trapdoor(std::string name, ItemDef def, const std::string& tile_front,
                              const std::string& tile_side) {
    if (name.find(':') == std::string::npos) name = "doors:" + name;
    if (!def.sounds) def.sounds = node_sound_wood_defaults();
    if (def.sound_open.empty()) def.sound_open = "doors_door_open";
    if (def.sound_close.empty()) def.sound_close = "doors_door_close";
    def.on_rightclick = [this](Pos pos, Node, Actor clicker, ItemStack, const Pointed&) -> std::optional<ItemStack> {
        trapdoor_toggle(pos, clicker);
        return {};
    };
    def.drawtype = DrawType::nodebox;
    def.paramtype = ParamType::light;
    def.paramtype2 = ParamType2::facedir;
    def.is_ground_content = false;
    def.use_texture_alpha = "clip";
    if (def.protected_) {
        lock(def, translate("You do not own this trapdoor."));
        def.after_place_node = [this, description = def.description](Pos pos, Actor placer, const ItemStack&,
                                                                     const Pointed&) {
            own(pos, placer, description);
            return engine_.rules.is_creative(placer.name());
        };
    } else {
        def.on_blast = [this, name](Pos pos, double) {
            engine_.map.remove(pos);
            return std::vector<ItemStack>{name};
        };
    }

    ItemDef open = def;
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
    engine_.content.register_node(name + "_open", open);

    def.node_box = NodeBox::of({{-0.5, -0.5, -0.5, 0.5, -6.0 / 16, 0.5}});
    def.selection_box = def.node_box;
    def.tiles = {tile_front, tile_front + "^[transformFY", tile_side};
    engine_.content.register_node(name, def);
    registered_trapdoors.insert({name, name + "_open"});
}

void Doors::register_fencegate(const std::string& name, ItemDef def, Tile texture) {
    const double top = 0.5 + Default::fence_collision_extra(engine_.settings);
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
    def.selection_box = NodeBox::of({{-0.5, -0.5, -0.25, 0.5, 0.5, 0.25}});
    // Whoever clicks opens and closes it.
    def.on_rightclick = [this](Pos pos, Node node, Actor, ItemStack, const Pointed&) -> std::optional<ItemStack> {
        const ItemDef& gate = engine_.content.node(node.id);
        engine_.map.swap(pos, Node(engine_.content.id(gate.gate), node.param2));
        engine_.feed.play({gate.sound_open + gate.sound_close, 0.3}, {.at = pos, .distance = 8});
        return {};
    };

    ItemDef open = def;
    def.mesh = "doors_fencegate_closed.obj";
    def.gate = name + "_open";
    def.sound_open = "doors_fencegate_open";
    def.collision_box = NodeBox::of({{-0.5, -0.5, -1.0 / 8, 0.5, top, 1.0 / 8}});
    engine_.content.register_node(name + "_closed", def);

    open.mesh = "doors_fencegate_open.obj";
    open.gate = name + "_closed";
    open.sound_close = "doors_fencegate_close";
    open.groups["not_in_creative_inventory"] = 1;
    open.collision_box =
        NodeBox::of({{-0.5, -0.5, -1.0 / 8, -3.0 / 8, top, 1.0 / 8}, {-0.5, -3.0 / 8, -0.5, -3.0 / 8, 3.0 / 8, 0}});
    engine_.content.register_node(name + "_open", open);
}

}  // namespace hearthvale
