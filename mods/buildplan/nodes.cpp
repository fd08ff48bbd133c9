// The nodes of which players make a building by hand: supports that ask for what is missing, and markers above what
// has to go.
#include "engine/base/facing.h"
#include "engine/content/recipes.h"
#include "engine/objects/objects.h"
#include "engine/play/building.h"
#include "engine/play/chat.h"
#include "engine/world/map.h"
#include "mods/buildplan/buildplan.h"
#include "mods/farming/farming.h"

namespace hearthvale {
namespace {

constexpr const char* SUPPORT = "buildplan:support_setup";

// A name with another ending.
std::string other_half(const std::string& name, std::string_view ending, std::string_view other) {
    // `name` has to end with `ending`, since only its length is cut off: "beds:x_bottom" becomes
    // "beds:x_top".
    return name.substr(0, name.size() - ending.size()) + std::string(other);
}

}  // namespace

void BuildPlan::register_nodes() {
    // Properties shared by all three nodes: `support` starts as a copy of them, and `def` itself
    // becomes the marker further down.
    ItemDef def;
    def.paramtype = ParamType::light;
    def.sunlight_propagates = true;
    def.walkable = false;
    def.climbable = true;
    def.groups = {{"snappy", 3}, {"choppy", 3}, {"oddly_breakable_by_hand", 3}};

    ItemDef support = def;
    support.description = translate("support structure for buildings");
    support.drawtype = DrawType::plantlike;
    support.tiles = {"buildplan_support.png"};
    support.inventory_image = support.wield_image = "buildplan_support.png";
    support.visual_scale = 1.2;
    engine_.content.register_node("buildplan:support", support);
    engine_.recipes.add({.output = "buildplan:support 4", .recipe = {{"group:stick", "", "group:stick"}}});

    support.description = translate("support structure for buildings (configured)");
    support.drop = "";
    support.on_rightclick = [this](Pos pos, Node, Actor clicker, ItemStack stack, const Pointed&) {
        return place_node_using_support_setup(pos, clicker, std::move(stack));
    };
    engine_.content.register_node(SUPPORT, support);

    def.description = translate("dig the node below this one");
    def.drawtype = DrawType::torchlike;
    def.tiles = {"default_tool_mesepick.png^[colorize:#FF0000^[transformFXR90"};
    def.inventory_image = def.wield_image = def.tiles[0].name;
    def.visual_scale = 0.6;
    def.selection_box = NodeBox::of({{-2.0 / 16, -0.5, -2.0 / 16, 2.0 / 16, 6.0 / 16, 2.0 / 16}});
    def.drop = "";
    def.on_rightclick = [this](Pos pos, Node, Actor clicker, ItemStack stack, const Pointed&) {
        return dig_node_using_dig_here_indicator(pos, clicker, std::move(stack));
    };
    engine_.content.register_node("buildplan:dig_here", def);
}

bool BuildPlan::can_interact_with_node(Actor player, Pos pos) const {
    if (!player) return false;
    if (player.player() != nullptr && engine_.privileges.has(player.name(), "protection_bypass")) return true;
    const NodeMeta* meta = engine_.map.find_meta(pos);
    // A node without an owner is refused. The test for empty text keeps an actor without a name
    // from matching it.
    return meta != nullptr && !meta->text("owner").empty() && meta->text("owner") == player.name();
}

ItemStack BuildPlan::place_node_using_support_setup(Pos pos, Actor clicker, ItemStack stack) const {
    Map& map = engine_.map;
    // A column is filled from below.
    while (can_interact_with_node(clicker, pos) && map.name(pos.below()) == SUPPORT) pos = pos.below();
    // The way down can also end at a support that the clicker may not change, so the check is
    // repeated for the place it has reached. In that case nothing is placed in the column.
    if (!can_interact_with_node(clicker, pos)) return stack;
    const NodeMeta* meta = map.find_meta(pos);
    const std::string wanted = meta != nullptr ? meta->text("node_wanted") : "";
    if (wanted.empty()) {
        map.remove(pos);
        return stack;
    }
    const int param2 = meta->integer("param2_wanted");
    // `item` is what the player pays and `wanted` is what gets placed; the two can differ, as with
    // a bucket or a seed.
    const std::string item = substitutes.get_what_player_can_provide(wanted);
    const ItemDef* def = engine_.content.find(item);

    // From the hand, else from elsewhere. What yields nothing costs nothing.
    Inventory* inventory = clicker.inventory();
    if (!item.empty() && stack.name == item && !stack.empty()) {
        stack.take();
    } else if (inventory == nullptr) {
        // Without an inventory, only the stack in the hand can pay.
        return stack;
    } else if (!item.empty() && inventory->remove("main", {item, 1}).empty()) {
        const std::string description = def == nullptr ? "-?-" : def->description.empty() ? item : def->description;
        if (clicker.is_player()) engine_.chat.send(clicker.name(), "You have no " + description + " [" + item + "].");
        return stack;
    }
    if (clicker.is_player() && def != nullptr && def->type == ItemKind::node && !def->description.empty())
        engine_.chat.send(clicker.name(), "Placed " + def->description + ".");

    // The full bucket was used up above like other items, so an empty one is given back. If the
    // inventory can't hold it, it is dropped at the clicker's position.
    if (inventory != nullptr && item.starts_with("bucket:bucket_") && item != "bucket:bucket_empty") {
        // The hand may be where the empty bucket goes.
        if (clicker.player() != nullptr) clicker.set_wielded(stack);
        const ItemStack left = inventory->add("main", "bucket:bucket_empty");
        // Read again because the empty bucket may have gone into the hand; the old `stack` would
        // lack it.
        if (clicker.player() != nullptr) stack = clicker.wielded();
        if (!left.empty()) engine_.objects.drop(clicker.position(), left);
    }
    if (inventory != nullptr && item.starts_with("farming:seed_")) {
        const auto& soil = farming_.soil[map.get(pos.below()).id];
        // Only soil in its base form that also has a wet form is changed, so that the seed gets
        // wet ground at once.
        if (soil && soil->base == map.name(pos.below()) && !soil->wet.empty())
            map.set(pos.below(), engine_.content.id(soil->wet));
    }
    // One item makes the whole bed.
    if (inventory != nullptr && wanted.starts_with("beds:")) {
        // Seen from the bottom, the other half lies one step in the direction of `param2`; seen
        // from the top, it lies the opposite way, two quarter turns on, so 1 becomes 3. Both
        // halves get the same `param2`.
        if (wanted.ends_with("_bottom"))
            map.set(pos + facing_to_dir(param2),
                    Node(engine_.content.id(other_half(wanted, "_bottom", "_top")), param2));
        else if (wanted.ends_with("_top"))
            map.set(pos + facing_to_dir(param2 + 2),
                    Node(engine_.content.id(other_half(wanted, "_top", "_bottom")), param2));
    }
    // The support is replaced last. Where payment fails above, the method returns before this, so
    // the support stays for another try.
    map.set(pos, Node(engine_.content.id(wanted), param2));
    return stack;
}

ItemStack BuildPlan::dig_node_using_dig_here_indicator(Pos pos, Actor clicker, ItemStack stack) const {
    if (!can_interact_with_node(clicker, pos)) return stack;
    Map& map = engine_.map;
    struct Wanted {
        // A y coordinate in the map, not a depth; it is compared with `below.y`.
        int height;
        Node node;
    };
    std::vector<Wanted> list;
    if (const NodeMeta* meta = map.find_meta(pos))
        if (const auto data = Value::parse(meta->text("node_wanted_down_there"))) {
            std::vector<std::vector<int>> entries;
            from_value(*data, entries);
            // An entry consists of height, node id and `param2`. Those of another length, and ids
            // below 1 or past the known nodes, are dropped before the cast to `NodeId`.
            for (const std::vector<int>& entry : entries)
                if (entry.size() == 3 && entry[1] > 0 &&
                    static_cast<std::size_t>(entry[1]) < engine_.content.node_count())
                    list.push_back({entry[0], Node(static_cast<NodeId>(entry[1]), entry[2])});
        }
    const auto support = [&](Pos at, Node wanted) {
        map.set(at, engine_.content.id(SUPPORT));
        setup_scaffolding(at, wanted);
    };

    // Goes down as many nodes as there are entries and does one thing a click: it digs what is in
    // the way, or puts a support where there is air. A wrong node thus takes two clicks, or one if
    // air is wanted there.
    for (int depth = 1; depth <= static_cast<int>(list.size()); ++depth) {
        const Pos below = pos - Pos{0, depth, 0};
        // A support asks for its node itself, so this depth is done.
        if (map.name(below) == SUPPORT) continue;
        for (const auto& [height, wanted] : list) {
            // What is wanted may stand there by now.
            if (height != below.y || map.get(below).id == wanted.id) continue;
            if (map.get(below).id != AIR) {
                engine_.building.dig(below, clicker);
                return clicker.player() != nullptr ? clicker.wielded() : stack;  // what was dug may be in the hand
            }
            support(below, wanted);
            return stack;
        }
    }
    // Reached when nothing is left to do below, so the marker goes. It may stand where the last
    // entry wants a node: with the marker at y 10 and a last entry of height 10, a support for
    // that node takes its place, unless air is wanted.
    map.remove(pos);
    if (!list.empty() && list.back().height == pos.y && list.back().node.id != AIR) support(pos, list.back().node);
    return stack;
}

}  // namespace hearthvale
