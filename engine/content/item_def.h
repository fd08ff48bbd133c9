#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "engine/base/actor.h"
#include "engine/base/describe.h"
#include "engine/base/feed.h"
#include "engine/base/item_stack.h"
#include "engine/base/node.h"
#include "engine/base/pointed.h"
#include "engine/base/vec.h"

namespace hearthvale {

class NodeMeta;

using Groups = std::map<std::string, int, std::less<>>;
using Fields = std::map<std::string, std::string>;  // the values that a player has sent with a form, by field

// Reads groups with their ratings from a text such as "cracky 3, stone 1". Throws LoadError for an invalid text.
Groups parse_groups(std::string_view text);

enum class ItemKind { none, node, tool, craftitem };
// clang-format off
enum class DrawType {
    normal, airlike, liquid, flowingliquid, glasslike, glasslike_framed, glasslike_framed_optional,
    allfaces, allfaces_optional, torchlike, signlike, plantlike, plantlike_rooted, firelike,
    fencelike, raillike, nodebox, mesh
};
enum class ParamType { none, light };
enum class ParamType2 {
    none, facedir, colorfacedir, wallmounted, colorwallmounted, flowingliquid, leveled, degrotate,
    meshoptions, color, glasslikeliquidlevel
};
// clang-format on
enum class LiquidType { none, source, flowing };
enum class BoxType { regular, fixed, leveled, wallmounted, connected };

std::string_view enum_name(ItemKind);
std::string_view enum_name(DrawType);
std::string_view enum_name(ParamType);
std::string_view enum_name(ParamType2);
std::string_view enum_name(LiquidType);
std::string_view enum_name(BoxType);

// The texture of one face of a node. `ItemDef::tiles` lists the faces in the order top, bottom, right (+x), left (-x),
// back (+z), front (-z); in a shorter list, the last entry counts for all further faces.
struct Tile {
    std::string name;
    std::optional<bool> backface_culling;
    std::optional<std::string> align_style;
    std::optional<bool> tileable_vertical;
    // For a texture whose frames lie below each other: the width and height of one, and the seconds for all.
    std::optional<std::array<double, 3>> animation;

    Tile() = default;
    Tile(std::string name_) : name(std::move(name_)) {}
    Tile(const char* name_) : name(name_) {}

    static void fields(auto& r, auto&& field) {
        field("name", r.name);
        field("backface_culling", r.backface_culling);
        field("align_style", r.align_style);
        field("tileable_vertical", r.tileable_vertical);
        field("animation", r.animation);
    }
    std::string to_shown() const;  // only the name when nothing else is set
};

// `dig` plays while a player digs, and `dug` when the node is gone. Without `dig`, the program that shows the game
// chooses the sound of digging.
struct NodeSounds {
    std::optional<Sound> footstep;
    std::optional<Sound> dig;
    std::optional<Sound> dug;
    std::optional<Sound> place;

    static void fields(auto& r, auto&& field) {
        field("footstep", r.footstep);
        field("dig", r.dig);
        field("dug", r.dug);
        field("place", r.place);
    }
};
// Several node types may share the same sounds.
using NodeSoundsPtr = std::shared_ptr<NodeSounds>;

struct ToolSounds {
    std::string breaks;
    std::string use;

    static void fields(auto& r, auto&& field) {
        field("breaks", r.breaks);
        field("use", r.use);
    }
};

// The shape of a node: the boxes with which it is drawn, pointed at or collided with.
struct NodeBox {
    BoxType type = BoxType::regular;
    std::vector<Cuboid> fixed;
    // Only for `connected`: the boxes towards a neighbour that connects, at -z, -x, +z and +x.
    std::vector<Cuboid> connect_front, connect_left, connect_back, connect_right;
    // Only for `wallmounted`.
    std::vector<Cuboid> wall_top, wall_bottom, wall_side;

    static NodeBox of(std::vector<Cuboid> boxes) {
        NodeBox box;
        box.type = BoxType::fixed;
        box.fixed = std::move(boxes);
        return box;
    }
    static void fields(auto& r, auto&& field) {
        field("type", r.type);
        field("fixed", r.fixed);
        field("connect_front", r.connect_front);
        field("connect_left", r.connect_left);
        field("connect_back", r.connect_back);
        field("connect_right", r.connect_right);
        field("wall_top", r.wall_top);
        field("wall_bottom", r.wall_bottom);
        field("wall_side", r.wall_side);
    }
};

struct DropEntry {
    std::vector<std::string> items;
    std::optional<int> rarity;  // the chance is one in `rarity`; without it, the items always drop

    static void fields(auto& r, auto&& field) {
        field("items", r.items);
        field("rarity", r.rarity);
    }
};
// Items that a node may drop. Each entry has its own chance. With `max_items`, the entries are tried in order until
// that many of them have dropped.
struct DropTable {
    std::optional<int> max_items;
    std::vector<DropEntry> items;

    static void fields(auto& r, auto&& field) {
        field("max_items", r.max_items);
        field("items", r.items);
    }
};
// What a node drops: an item, given as text, or a DropTable. With "", it drops nothing. Without a `Drop`, it drops
// itself.
using Drop = std::variant<std::string, DropTable>;

// How a tool digs the nodes of one group. Nodes that the tool can't dig are dug as with the bare hand.
struct GroupCap {
    std::map<int, double> times;  // seconds by the node's rating; the tool can't dig nodes of a missing rating
    int uses = 0;                 // 0: the tool doesn't wear
    int maxlevel = 0;             // the tool can't dig nodes of a higher group "level"; `uses` counts for this level

    static void fields(auto& r, auto&& field) {
        field("times", r.times);
        field("uses", r.uses);
        field("maxlevel", r.maxlevel);
    }
};
struct ToolCapabilities {
    double full_punch_interval = 1.4;
    int max_drop_level = 0;
    std::map<std::string, GroupCap> groupcaps;
    std::map<std::string, int> damage_groups;

    static void fields(auto& r, auto&& field) {
        field("full_punch_interval", r.full_punch_interval);
        field("max_drop_level", r.max_drop_level);
        field("groupcaps", r.groupcaps);
        field("damage_groups", r.damage_groups);
    }
};

// A stack that moves into, out of or within an inventory. Slots count from 1.
struct StackMove {
    std::string from;  // the list that it leaves; "" when it comes from outside the inventory
    int from_slot = 0;
    std::string to;  // the list that it goes to; "" when it leaves the inventory
    int to_slot = 0;
    ItemStack stack;  // only the items that move
    Actor player;
};

enum RotateMode { ROTATE_FACE = 1, ROTATE_AXIS = 2 };

// The definition of anything that can be held or placed. A node type is an item too, so all kinds share this record;
// which of the fields are used depends on `type`. Callbacks get the position and the node as they were when the event
// began. A package that needs another field adds an ItemField.
struct ItemDef {
    // The returned stack replaces the one in the hand. With nullopt, the hand stays as it is.
    using Use = std::function<std::optional<ItemStack>(ItemStack, Actor, const Pointed&)>;
    using Click = std::function<std::optional<ItemStack>(Pos, Node, Actor, ItemStack, const Pointed&)>;
    // For the inventory in the node's metadata. Guards return how many of the items may move.
    using StackGuard = std::function<int(Pos, const StackMove&)>;
    using StackEvent = std::function<void(Pos, const StackMove&)>;

    // These are defined in the .cpp file. They are large, and the compiler would otherwise generate them again in every
    // file that makes a definition.
    ItemDef();
    ItemDef(const ItemDef&);
    ItemDef(ItemDef&&) noexcept;
    ItemDef& operator=(const ItemDef&);
    ItemDef& operator=(ItemDef&&) noexcept;
    ~ItemDef();

    std::string name;
    ItemKind type = ItemKind::none;
    std::string description;
    Groups groups;
    std::string inventory_image;
    std::string wield_image;
    Vec wield_scale{1, 1, 1};
    int stack_max = 99;
    std::optional<double> range;
    bool liquids_pointable = false;
    std::optional<ToolCapabilities> tool_capabilities;
    ToolSounds sound;

    Use on_use;            // on a left click, instead of punching and digging
    Use on_place;          // on a right click on a node, instead of placing
    Use on_secondary_use;  // on a right click on an object or on nothing
    Use on_drop;           // instead of throwing the stack ahead

    // How the node looks and sounds.
    DrawType drawtype = DrawType::normal;
    std::vector<Tile> tiles;
    std::vector<Tile> special_tiles;
    std::string mesh;
    double visual_scale = 1;
    int waving = 0;
    std::optional<std::string> use_texture_alpha;
    std::optional<int> alpha;
    std::optional<std::array<int, 4>> post_effect_color;  // alpha, red, green, blue
    // The nodes that a player sees at once after digging or placing, until the game has answered; "": no change.
    std::string node_dig_prediction = "air";
    std::optional<std::string> node_placement_prediction;
    NodeSoundsPtr sounds;

    // The node's shape, its light and how it behaves.
    ParamType paramtype = ParamType::none;  // `light`: light from neighbours enters the node
    ParamType2 paramtype2 = ParamType2::none;
    std::optional<int> place_param2;
    bool sunlight_propagates = false;  // sunlight goes down through the node undimmed
    int light_source = 0;
    bool walkable = true;
    bool pointable = true;
    bool diggable = true;
    bool climbable = false;
    bool buildable_to = false;
    bool floodable = false;
    bool is_ground_content = true;
    NodeBox node_box;
    std::optional<NodeBox> selection_box;
    std::optional<NodeBox> collision_box;
    std::vector<std::string> connects_to;
    std::vector<std::string> connect_sides;
    int drowning = 0;
    int damage_per_second = 0;
    std::optional<Drop> drop;

    LiquidType liquidtype = LiquidType::none;
    std::string liquid_alternative_source;
    std::string liquid_alternative_flowing;
    int liquid_viscosity = 0;
    int liquid_range = 8;
    bool liquid_renewable = true;

    // For worlds that are older than `paramtype2`.
    bool legacy_mineral = false;
    bool legacy_facedir_simple = false;
    bool legacy_wallmounted = false;

    // Called when something happens to the node.
    std::function<void(Pos)> on_construct;
    std::function<void(Pos)> on_destruct;
    std::function<void(Pos, Node old)> after_destruct;
    std::function<void(Pos, Node old, Node liquid)> on_flood;
    std::function<bool(Pos, double elapsed)> on_timer;  // true: the timer starts again with the same time

    // Called when somebody does something to the node.
    // Returns true when the placer keeps the item.
    std::function<bool(Pos, Actor placer, const ItemStack&, const Pointed&)> after_place_node;
    std::function<bool(Pos, Actor)> can_dig;
    std::function<bool(Pos, Node, Actor)> on_dig;  // instead of digging; returns whether the node was dug
    std::function<void(Pos, Node old, const NodeMeta& old_meta, std::vector<ItemStack>& drops)> preserve_metadata;
    std::function<void(Pos, Node old, const NodeMeta& old_meta, Actor digger)> after_dig_node;
    std::function<void(Pos, Node, Actor puncher, const Pointed&)> on_punch;
    Click on_rightclick;
    std::function<void(Pos, const std::string& form, const Fields&, Actor sender)> on_receive_fields;
    StackGuard allow_metadata_inventory_put;
    StackGuard allow_metadata_inventory_take;
    StackGuard allow_metadata_inventory_move;
    StackEvent on_metadata_inventory_put;
    StackEvent on_metadata_inventory_take;
    StackEvent on_metadata_inventory_move;

    // Called by explosions, tools and neighbouring nodes. `on_blast` removes the node or leaves it standing, and
    // returns the items that it drops. `on_ignite` returns whether something burns now.
    std::function<std::vector<ItemStack>(Pos, double intensity)> on_blast;
    std::function<bool(Pos, Actor igniter)> on_ignite;
    std::function<void(Pos)> on_burn;
    // Called by tools that turn nodes. Returns false to refuse, true when the node has turned itself, or nullopt to be
    // turned to `new_param2`.
    std::function<std::optional<bool>(Pos, Node, Actor, RotateMode, int new_param2)> on_rotate;

    // The fields that packages add: each value with the number of its ItemField, which sets and reads it.
    std::vector<std::pair<int, std::shared_ptr<const void>>> added;

    // Returns the first line of the description, which names the item. Further lines say how to use it.
    std::string title() const { return description.substr(0, description.find('\n')); }
    int group(std::string_view group_name) const {
        const auto it = groups.find(group_name);
        return it == groups.end() ? 0 : it->second;
    }
    const NodeBox& body() const { return collision_box ? *collision_box : node_box; }
    const NodeBox& outline() const { return selection_box ? *selection_box : node_box; }

    static void fields(auto& r, auto&& field) {
        field("name", r.name);
        field("type", r.type);
        field("description", r.description);
        field("groups", r.groups);
        field("inventory_image", r.inventory_image);
        field("wield_image", r.wield_image);
        field("wield_scale", r.wield_scale);
        field("stack_max", r.stack_max);
        field("range", r.range);
        field("liquids_pointable", r.liquids_pointable);
        field("tool_capabilities", r.tool_capabilities);
        field("sound", r.sound);
        field("on_use", r.on_use);
        field("on_place", r.on_place);
        field("on_secondary_use", r.on_secondary_use);
        field("on_drop", r.on_drop);
        field("drawtype", r.drawtype);
        field("tiles", r.tiles);
        field("special_tiles", r.special_tiles);
        field("mesh", r.mesh);
        field("visual_scale", r.visual_scale);
        field("waving", r.waving);
        field("use_texture_alpha", r.use_texture_alpha);
        field("alpha", r.alpha);
        field("post_effect_color", r.post_effect_color);
        field("node_dig_prediction", r.node_dig_prediction);
        field("node_placement_prediction", r.node_placement_prediction);
        field("sounds", r.sounds);
        field("paramtype", r.paramtype);
        field("paramtype2", r.paramtype2);
        field("place_param2", r.place_param2);
        field("sunlight_propagates", r.sunlight_propagates);
        field("light_source", r.light_source);
        field("walkable", r.walkable);
        field("pointable", r.pointable);
        field("diggable", r.diggable);
        field("climbable", r.climbable);
        field("buildable_to", r.buildable_to);
        field("floodable", r.floodable);
        field("is_ground_content", r.is_ground_content);
        field("node_box", r.node_box);
        field("selection_box", r.selection_box);
        field("collision_box", r.collision_box);
        field("connects_to", r.connects_to);
        field("connect_sides", r.connect_sides);
        field("drowning", r.drowning);
        field("damage_per_second", r.damage_per_second);
        field("drop", r.drop);
        field("liquidtype", r.liquidtype);
        field("liquid_alternative_source", r.liquid_alternative_source);
        field("liquid_alternative_flowing", r.liquid_alternative_flowing);
        field("liquid_viscosity", r.liquid_viscosity);
        field("liquid_range", r.liquid_range);
        field("liquid_renewable", r.liquid_renewable);
        field("legacy_mineral", r.legacy_mineral);
        field("legacy_facedir_simple", r.legacy_facedir_simple);
        field("legacy_wallmounted", r.legacy_wallmounted);
        field("on_construct", r.on_construct);
        field("on_destruct", r.on_destruct);
        field("after_destruct", r.after_destruct);
        field("on_flood", r.on_flood);
        field("on_timer", r.on_timer);
        field("after_place_node", r.after_place_node);
        field("can_dig", r.can_dig);
        field("on_dig", r.on_dig);
        field("preserve_metadata", r.preserve_metadata);
        field("after_dig_node", r.after_dig_node);
        field("on_punch", r.on_punch);
        field("on_rightclick", r.on_rightclick);
        field("on_receive_fields", r.on_receive_fields);
        field("allow_metadata_inventory_put", r.allow_metadata_inventory_put);
        field("allow_metadata_inventory_take", r.allow_metadata_inventory_take);
        field("allow_metadata_inventory_move", r.allow_metadata_inventory_move);
        field("on_metadata_inventory_put", r.on_metadata_inventory_put);
        field("on_metadata_inventory_take", r.on_metadata_inventory_take);
        field("on_metadata_inventory_move", r.on_metadata_inventory_move);
        field("on_blast", r.on_blast);
        field("on_ignite", r.on_ignite);
        field("on_burn", r.on_burn);
        field("on_rotate", r.on_rotate);
    }
};

}  // namespace hearthvale
