// Trees and bushes: trunks, planks, leaves, saplings and fruit.
#include "engine/play/building.h"
#include "engine/world/block_actions.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"
#include "mods/default/plants.h"

namespace hearthvale {
namespace {

// The names are also those of the textures.
struct Tree {
    // Used only in descriptions, such as "Apple Tree" and "Apple Wood Planks".
    const char* kind;
    const char* trunk;
    const char* planks;
    const char* leaves;
    const char* leaves_description;
    // Must also be a name in SAPLINGS, because the leaves drop this item.
    const char* sapling;
    int softness;               // the rating of the tree's wood in "choppy" and "flammable"
    bool simple_leaves = true;  // the leaves have an opaque texture, too
};

// Names stand without "default:", which node() adds. Rows that leave out the last value have
// simple leaves.
constexpr Tree TREES[] = {
    {"Apple", "tree", "wood", "leaves", "Apple Tree Leaves", "sapling", 2},
    {"Jungle", "jungletree", "junglewood", "jungleleaves", "Jungle Tree Leaves", "junglesapling", 2},
    {"Pine", "pine_tree", "pine_wood", "pine_needles", "Pine Needles", "pine_sapling", 3, false},
    {"Acacia", "acacia_tree", "acacia_wood", "acacia_leaves", "Acacia Tree Leaves", "acacia_sapling", 2},
    {"Aspen", "aspen_tree", "aspen_wood", "aspen_leaves", "Aspen Tree Leaves", "aspen_sapling", 3, false},
};

// Each bush needs an entry in SAPLINGS with its name and "_sapling", which its leaves drop.
struct Bush {
    const char* name;              // nodes are named after it, with "_stem" and "_sapling"
    const char* stem_description;  // nullptr: the bush has no stem
    const char* leaves;
    const char* leaves_description;
    // This can differ from the name of the leaves: "bush_leaves" uses the picture
    // "default_leaves_simple.png".
    const char* leaves_texture;
};

constexpr Bush BUSHES[] = {
    {"bush", "Bush Stem", "bush_leaves", "Bush Leaves", "leaves_simple"},
    {"acacia_bush", "Acacia Bush Stem", "acacia_bush_leaves", "Acacia Bush Leaves", "acacia_leaves_simple"},
    {"pine_bush", "Pine Bush Stem", "pine_bush_needles", "Pine Bush Needles", "pine_needles"},
    {"blueberry_bush", nullptr, "blueberry_bush_leaves", "Blueberry Bush Leaves", "blueberry_bush_leaves"},
};

// The placing callback keeps a reference to its row, so rows have to live as long as the game
// runs, as those of the constant table do.
struct Sapling {
    const char* name;
    const char* description;
    int flammable;
    int half_width, top;  // of its selection box, in sixteenths of a node
    // The apple tree's room reaches three nodes to each side and from one to six nodes above the
    // sapling. That of the emergent jungle tree starts five nodes below it.
    Box room;             // what the plant will fill, relative to the sapling
    int interval;         // between the places in `room` that are tested for protection
};

constexpr Box BUSH_ROOM{{-1, 0, -1}, {1, 1, 1}};
constexpr Sapling SAPLINGS[] = {
    {"sapling", "Apple Tree Sapling", 2, 4, 7, {{-3, 1, -3}, {3, 6, 3}}, 4},
    {"junglesapling", "Jungle Tree Sapling", 2, 4, 7, {{-2, 1, -2}, {2, 15, 2}}, 4},
    {"emergent_jungle_sapling", "Emergent Jungle Tree Sapling", 2, 4, 7, {{-3, -5, -3}, {3, 31, 3}}, 4},
    {"pine_sapling", "Pine Tree Sapling", 3, 4, 7, {{-2, 1, -2}, {2, 14, 2}}, 4},
    {"acacia_sapling", "Acacia Tree Sapling", 2, 4, 7, {{-4, 1, -4}, {4, 7, 4}}, 4},
    {"aspen_sapling", "Aspen Tree Sapling", 3, 3, 8, {{-2, 1, -2}, {2, 12, 2}}, 4},
    {"bush_sapling", "Bush Sapling", 2, 4, 2, BUSH_ROOM, 2},
    {"blueberry_bush_sapling", "Blueberry Bush Sapling", 2, 4, 2, BUSH_ROOM, 2},
    {"acacia_bush_sapling", "Acacia Bush Sapling", 2, 3, 2, BUSH_ROOM, 2},
    {"pine_bush_sapling", "Pine Bush Sapling", 2, 4, 2, BUSH_ROOM, 2},
};

// Turns a name from the tables into an item name, "tree" into "default:tree".
std::string node(const std::string& name) { return "default:" + name; }
// Turns the same kind of name into a file name, "tree" into "default_tree.png".
std::string texture(const std::string& name) { return "default_" + name + ".png"; }

// Saplings and fruit take 5 to 25 minutes to grow.
void grow_later(Engine& engine, Pos pos) { engine.map.start_timer(pos, engine.random.between(300, 1500)); }

// Lets fruit grow back, or tries again later when it has too little light.
void grow_fruit(Map& map, Pos pos, const NodeId fruit) {
    // Unknown light counts as 0, so the fruit waits instead of growing. At 10 the timer starts
    // again with 200 seconds; at 11 the fruit appears.
    if (map.light(pos).value_or(0) < 11)
        map.start_timer(pos, 200);
    else
        map.set(pos, fruit);
}

// Trunk and planks start as copies of the same definition, so groups that only one of them needs
// are added after the copy.
void register_wood(Engine& engine, const Tree& tree) {
    const std::string kind = tree.kind, top = texture(std::string(tree.trunk) + "_top");
    ItemDef common;
    common.paramtype2 = ParamType2::facedir;
    common.is_ground_content = false;
    common.groups = {{"choppy", tree.softness}, {"flammable", tree.softness}};
    common.sounds = node_sound_wood_defaults();

    ItemDef trunk = common;
    trunk.description = translate(kind + " Tree");
    trunk.tiles = {top, top, texture(tree.trunk)};
    trunk.groups["tree"] = trunk.groups["oddly_breakable_by_hand"] = 1;
    // The callback holds a pointer to the engine's Building, so the engine has to outlive the
    // definition.
    trunk.on_place = std::bind_front(&Building::place_rotated, &engine.building);
    engine.content.register_node(node(tree.trunk), trunk);

    ItemDef planks = common;
    planks.description = translate(kind + " Wood Planks");
    planks.tiles = {texture(tree.planks)};
    planks.groups["wood"] = 1;
    planks.groups["oddly_breakable_by_hand"] = 2;
    // Planks share the trunk's `paramtype2` but are placed with a fixed `param2`, so they don't
    // turn with the player.
    planks.place_param2 = 0;
    engine.content.register_node(node(tree.planks), planks);
}

// What the leaves of trees and bushes have in common. The drop is missing here, and callers have
// to set it. `picture` is a name for texture(), without prefix or ending.
ItemDef leaves(Default& default_, const char* description, const std::string& picture) {
    ItemDef def;
    def.description = translate(description);
    def.drawtype = DrawType::allfaces_optional;
    def.tiles = {texture(picture)};
    def.paramtype = ParamType::light;
    def.groups = parse_groups("snappy 3, flammable 2, leaves 1");
    def.sounds = node_sound_leaves_defaults();
    def.after_place_node = [&default_](Pos pos, Actor placer, const ItemStack& stack, const Pointed& pointed) {
        default_.after_place_leaves(pos, placer, stack, pointed);
        return false;
    };
    return def;
}

// Digging the leaves gives a sapling in one of `rarity` cases, and otherwise the leaves themselves.
DropTable sapling_or_leaves(int rarity, const std::string& sapling, const std::string& leaves) {
    // At most one entry is given, and the sapling is tried first. The leaves have no rarity, so
    // they would always win if they came before it.
    return {1, {{{node(sapling)}, rarity}, {{node(leaves)}, {}}}};
}

void register_tree(Default& default_, const Tree& tree) {
    register_wood(default_.engine, tree);
    ItemDef def = leaves(default_, tree.leaves_description, tree.leaves);
    if (tree.simple_leaves) def.special_tiles = {texture(std::string(tree.leaves) + "_simple")};
    def.waving = 1;
    def.is_ground_content = false;
    // Only the leaves of trees get this group; those of bushes don't.
    def.groups["leafdecay"] = 3;
    def.drop = sapling_or_leaves(20, tree.sapling, tree.leaves);
    default_.engine.content.register_node(node(tree.leaves), def);
}

void register_bush(Default& default_, const Bush& bush) {
    Registry& content = default_.engine.content;
    const std::string name = bush.name;
    // The blueberry bush has no stem, so only its leaves are registered.
    if (bush.stem_description) {
        const char* groups = "choppy 2, oddly_breakable_by_hand 1, flammable 2";
        ItemDef stem = plantlike(bush.stem_description, texture(name + "_stem"), groups, 7, 8);
        stem.visual_scale = 1.41;
        stem.walkable = true;
        stem.sounds = node_sound_wood_defaults();
        content.register_node(node(name + "_stem"), stem);
    }
    ItemDef def = leaves(default_, bush.leaves_description, bush.leaves_texture);
    // Bushes give a sapling in one of 5 cases, trees in one of 20.
    def.drop = sapling_or_leaves(5, name + "_sapling", bush.leaves);
    content.register_node(node(bush.leaves), def);
}

// Links two nodes in a cycle: digging the berries leaves bare leaves with a timer, and when it
// runs out the berries return. The bare leaves must be registered already, because their
// definition is copied here.
void register_blueberries(Engine& engine) {
    const NodeId bare = engine.content.id("default:blueberry_bush_leaves");
    ItemDef def = engine.content.item("default:blueberry_bush_leaves");
    def.description = translate("Blueberry Bush Leaves with Berries");
    def.tiles = {"default_blueberry_bush_leaves.png^default_blueberry_overlay.png"};
    def.groups["dig_immediate"] = 3;
    def.drop = "default:blueberries";
    // The same node that after_dig_node puts there, so the client's guess agrees with the result.
    def.node_dig_prediction = "default:blueberry_bush_leaves";
    // The copy brought along the callback of ordinary leaves, which mustn't run for leaves with
    // berries.
    def.after_place_node = {};
    def.after_dig_node = [&engine, bare](Pos pos, Node, const NodeMeta&, Actor) {
        // The bare leaves have to be in place before the timer starts, since it is their on_timer
        // that brings the berries back.
        engine.map.set(pos, bare);
        grow_later(engine, pos);
    };
    engine.content.register_node("default:blueberry_bush_leaves_with_berries", def);

    const NodeId full = engine.content.id("default:blueberry_bush_leaves_with_berries");
    // register_bush gave these leaves no timer callback, so it is added now. Without it, picked
    // berries wouldn't grow again.
    engine.content.override_item("default:blueberry_bush_leaves", [&](ItemDef& leaves) {
        leaves.on_timer = [&map = engine.map, full](Pos pos, double) {
            grow_fruit(map, pos, full);
            // The timer doesn't repeat by itself; grow_fruit has started it again if there was too
            // little light.
            return false;
        };
    });
}

void register_sapling(Default& default_, const Sapling& sapling) {
    const std::string name = node(sapling.name);
    const char* groups = "snappy 2, dig_immediate 3, attached_node 1, sapling 1";
    ItemDef def = plantlike(sapling.description, texture(sapling.name), groups, sapling.half_width, sapling.top);
    // Set apart from the other groups because it differs: 3 for pine and aspen, 2 for the rest.
    def.groups["flammable"] = sapling.flammable;
    // The clock starts whenever the node is constructed, not just when a player places it.
    def.on_construct = [&engine = default_.engine](Pos pos) { grow_later(engine, pos); };
    def.on_timer = [&default_](Pos pos, double) {
        default_.grow_sapling(pos);
        return false;
    };
    // `name` is copied because it is local, while `sapling` is a reference into the constant
    // table. A temporary row would leave it dangling.
    def.on_place = [&default_, name, &sapling](ItemStack stack, Actor placer, const Pointed& pointed) {
        return default_.sapling_on_place(std::move(stack), placer, pointed, name, sapling.room, sapling.interval);
    };
    default_.engine.content.register_node(name, def);
}

// A picked apple leaves a mark, on which the next one grows. Apples that a player has placed have a `param2` of 1 and
// leave none.
void register_apple(Engine& engine) {
    Registry& content = engine.content;
    Map& map = engine.map;
    // Both ids are fetched before the nodes are registered, because the callbacks of the apple
    // refer to the mark and those of the mark to the apple.
    const NodeId apple = content.id("default:apple"), mark = content.id("default:apple_mark");

    const char* groups = "fleshy 3, dig_immediate 3, flammable 2, leafdecay 3, leafdecay_drop 1, food_apple 1";
    ItemDef def = plantlike("Apple", "default_apple.png", groups, 3, 4);
    def.wield_image.clear();
    // Lifts the bottom of the box to one sixteenth above that of the node, which is at -8/16. This
    // relies on plantlike having set a box.
    def.selection_box->fixed[0].min.y = -7.0 / 16;
    def.is_ground_content = false;
    def.on_use = engine.rules.eating(2);
    def.after_place_node = [&map, apple](Pos pos, Actor, const ItemStack&, const Pointed&) {
        map.set(pos, Node(apple, 1));
        return false;
    };
    def.after_dig_node = [&engine, mark](Pos pos, Node old, const NodeMeta&, Actor) {
        if (old.param2 != 0) return;
        engine.map.set(pos, mark);
        grow_later(engine, pos);
    };
    content.register_node("default:apple", def);

    ItemDef marker;
    marker.description = translate("Apple Marker");
    marker.drawtype = DrawType::airlike;
    marker.inventory_image = marker.wield_image = "default_apple.png^default_invisible_node_overlay.png";
    marker.paramtype = ParamType::light;
    // Since the mark gives way to building, a node placed there replaces it, and no apple grows
    // back at that spot.
    marker.sunlight_propagates = marker.buildable_to = true;
    marker.walkable = marker.pointable = marker.diggable = false;
    marker.drop = "";
    marker.groups = {{"not_in_creative_inventory", 1}};
    // The leaves are looked for each time the timer runs out. If none are within one node, the
    // mark removes itself, so a felled tree bears no more apples. In poor light grow_fruit
    // restarts the timer, and the leaves are checked again next time.
    marker.on_timer = [&map, apple, leaves = NodeSet{"default:leaves"}](Pos pos, double) {
        if (map.find_near(pos, 1, leaves))
            grow_fruit(map, pos, apple);
        else
            map.remove(pos);
        return false;
    };
    content.register_node("default:apple_mark", marker);
}

}  // namespace

// Bushes have to come before the blueberries, which build on the leaves of the blueberry bush.
// Leaves may be registered before the saplings they drop, because a drop is only a name.
void register_trees(Default& default_) {
    Engine& engine = default_.engine;
    for (const Tree& tree : TREES) register_tree(default_, tree);
    for (const Bush& bush : BUSHES) register_bush(default_, bush);
    for (const Sapling& sapling : SAPLINGS) register_sapling(default_, sapling);
    register_blueberries(engine);
    register_apple(engine);

    // Saplings of older worlds have no timer.
    LoadAction start_timers{.name = "default:convert_saplings_to_node_timer"};
    std::vector<std::string> names;
    // This covers the saplings named in TREES, so those of bushes and of the emergent jungle tree
    // aren't included.
    for (const Tree& tree : TREES) names.push_back(node(tree.sapling));
    start_timers.nodenames = names;
    // The wait starts anew from here, with the same random range as for a freshly placed sapling.
    start_timers.action = [&engine](Pos pos, Node) { grow_later(engine, pos); };
    engine.actions.add(start_timers);
}

}  // namespace hearthvale
