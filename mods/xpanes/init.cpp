/*
 * Gives every pane two nodes, a flat sheet and a post with arms, and swaps one for the other as
 * its surroundings change. Placing, digging and loading all lead to `update_around`, which lets
 * `update_pane` count the joined sides and choose the node and its direction. Steel bar doors and
 * trapdoors are registered here too, but take no part in this.
 */
#include "engine/base/facing.h"
#include "engine/engine.h"
#include "engine/play/building.h"
#include "engine/world/block_actions.h"
#include "mods/default/sounds.h"
#include "mods/doors/doors.h"
#include "mods/xpanes/xpanes.h"

namespace hearthvale {
namespace {

// Half the thickness of a pane, which is thus 1/16 of a node.
constexpr double THIN = 1.0 / 32;
// The end of a flat pane's name. `update_pane` tells the shapes apart by it, so no name given to
// `register_pane` may end with it.
constexpr std::string_view FLAT = "_flat";
constexpr SoundBuilder GLASS = node_sound_glass_defaults, METAL = node_sound_metal_defaults;

struct Row {
    const char* name;
    const char* description;
    const char* face;
    const char* edge;
    SoundBuilder sounds;
    const char* groups;
};
// clang-format off
constexpr Row PANES[] = {
    {"pane", "Glass Pane", "default_glass.png", "xpanes_edge.png", GLASS, "snappy 2, cracky 3, oddly_breakable_by_hand 3"},
    {"obsidian_pane", "Obsidian Glass Pane", "default_obsidian_glass.png", "xpanes_edge_obsidian.png", GLASS, "snappy 2, cracky 3"},
    {"bar", "Steel Bars", "xpanes_bar.png", "xpanes_bar_top.png", METAL, "cracky 2"},
};
// clang-format on

}  // namespace

Xpanes::Xpanes(Engine& engine, Doors& doors)
    : engine_(engine), joined_{"group:pane", "group:stone", "group:glass", "group:wood", "group:tree"} {
    for (const Row& row : PANES) {
        ItemDef def;
        def.description = translate(row.description);
        def.inventory_image = def.wield_image = row.face;
        def.groups = parse_groups(row.groups);
        def.sounds = row.sounds({});
        register_pane(row.name, def, row.face, row.edge);
    }
    register_doors(doors);

    // These handlers run for any node, not only panes, since stone or wood beside a pane changes
    // its shape as well.
    engine.building.on_node_placed.add([this](Pos pos, Node, Actor, Node, const ItemStack&, const Pointed&) {
        update_around(pos);
        return false;
    });
    // The dug pane is gone by now, so only its neighbours are updated.
    engine.building.on_node_dug.add([this](Pos pos, Node, Actor) { update_around(pos); });
    engine.actions.add(LoadAction{
        .name = "xpanes:gen2",
        .nodenames = {"group:pane"},
        .action = [this](Pos pos, Node) { update_around(pos); },
    });
}

void Xpanes::register_pane(const std::string& name, ItemDef def, const std::string& face, const std::string& edge) {
    const std::string full = "xpanes:" + name, flat_name = full + std::string(FLAT);
    // The names from "xpanes:pane_1" to "xpanes:pane_15" all become the flat pane. Its real shape
    // follows from the neighbours when it is updated.
    for (int i = 1; i <= 15; ++i) engine_.content.register_alias(full + "_" + std::to_string(i), flat_name);

    // Without this group neither `update_pane` nor the load action would find the pane.
    def.groups["pane"] = 1;
    def.drawtype = DrawType::nodebox;
    def.paramtype = ParamType::light;
    def.is_ground_content = false;
    def.sunlight_propagates = true;
    // Both shapes drop the flat one, so that players carry a single kind of item.
    def.drop = flat_name;
    if (!def.use_texture_alpha) def.use_texture_alpha = "clip";

    // The copy is taken before the post is hidden from the creative inventory, so the flat pane
    // stays visible there.
    ItemDef flat = def;
    flat.paramtype2 = ParamType2::facedir;
    flat.tiles = {edge, edge, edge, edge, face, face};
    flat.node_box = NodeBox::of({{-0.5, -0.5, -THIN, 0.5, 0.5, THIN}});
    flat.selection_box = flat.node_box;
    flat.connect_sides = {"left", "right"};
    engine_.content.register_node(flat_name, flat);

    def.groups["not_in_creative_inventory"] = 1;
    def.tiles = {edge, edge, face};
    def.node_box = {.type = BoxType::connected,
                    .fixed = {{-THIN, -0.5, -THIN, THIN, 0.5, THIN}},
                    .connect_front = {{-THIN, -0.5, -0.5, THIN, 0.5, -THIN}},
                    .connect_left = {{-0.5, -0.5, -THIN, -THIN, 0.5, THIN}},
                    .connect_back = {{-THIN, -0.5, THIN, THIN, 0.5, 0.5}},
                    .connect_right = {{THIN, -0.5, -THIN, 0.5, 0.5, THIN}}};
    def.connects_to = joined_.names();
    engine_.content.register_node(full, def);
}

void Xpanes::register_doors(Doors& doors) {
    ItemDef common;
    doors.protected_.set(common, true);
    common.sounds = node_sound_metal_defaults();
    doors.sound_open.set(common, "xpanes_steel_bar_door_open");
    doors.sound_close.set(common, "xpanes_steel_bar_door_close");
    common.groups = parse_groups("node 1, cracky 1, level 2");

    ItemDef door = common;
    door.description = translate("Steel Bar Door");
    Tile tile("xpanes_door_steel_bar.png");
    tile.backface_culling = true;
    door.tiles = {tile};
    door.inventory_image = "xpanes_item_steel_bar.png";
    doors.register_("xpanes:door_steel_bar", door);

    ItemDef trapdoor = common;
    trapdoor.description = translate("Steel Bar Trapdoor");
    trapdoor.inventory_image = trapdoor.wield_image = "xpanes_trapdoor_steel_bar.png";
    trapdoor.groups["door"] = 1;
    doors.register_trapdoor("xpanes:trapdoor_steel_bar", trapdoor, "xpanes_trapdoor_steel_bar.png",
                            "xpanes_trapdoor_steel_bar_side.png");
}

void Xpanes::update_around(Pos pos) {
    update_pane(pos);
    // One round is enough and its order doesn't matter: an update changes the shape of a pane but
    // not whether others join it.
    for (int facing = 0; facing < 4; ++facing) update_pane(pos + facing_to_dir(facing));
}

void Xpanes::update_pane(Pos pos) {
    const Node node = engine_.map.get(pos);
    const ItemDef& def = engine_.content.node(node.id);
    if (def.group("pane") <= 0) return;

    const std::vector<char>& joined = joined_.table(engine_.content);
    bool joins[4];
    // `last` starts with the present direction, which a pane without neighbours therefore keeps.
    int count = 0, last = node.param2;
    for (int facing = 0; facing < 4; ++facing) {
        joins[facing] = joined[engine_.map.get(pos + facing_to_dir(facing)).id] != 0;
        if (!joins[facing]) continue;
        ++count;
        last = facing;
    }
    // Of two joined sides, 0 and 2 are opposite, and so are 1 and 3. In both cases `joins[0]`
    // equals `joins[2]`, whereas at a corner, such as 0 and 1, they differ.
    const bool straight = count < 2 || (count == 2 && joins[0] == joins[2]);
    const std::string name = def.name.ends_with(FLAT) ? def.name.substr(0, def.name.size() - FLAT.size()) : def.name;
    // The sheet lies across its facing, so it is turned a quarter from the side it joins. Side 1
    // alone gives 2, and sides 1 and 3 give (3 + 1) % 4 = 0.
    const int facing = count == 0 ? last : (last + 1) % 4;
    const Node now = straight ? Node(engine_.content.id(name + std::string(FLAT)), facing) : engine_.content.id(name);
    // Most updates change nothing, and then the map isn't written.
    if (now != node) engine_.map.swap(pos, now);
}

}  // namespace hearthvale
