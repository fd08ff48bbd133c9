// The nodes with which players make a building by hand: supports that ask for a missing node, and markers above nodes
// that have to be dug away.
#include "engine/base/facing.h"
#include "engine/content/recipes.h"
#include "engine/objects/objects.h"
#include "engine/play/building.h"
#include "engine/play/chat.h"
#include "engine/world/map.h"
#include "mods/buildplan/placing.h"
#include "mods/farming/farming.h"

namespace hearthvale {
namespace {

// Registers the supports and markers and handles right clicks on them, guided by the metadata that
// the set-up stored in them. A click on a support moves to the one that has to be built first,
// hands over to a marker if the node that should hold it is still wrong, and otherwise exchanges
// an item for the wanted node. A click on a marker digs one wrong node of its column. Once nothing
// is left to dig, it turns free places into supports from below and finally gives up the marker
// itself. Both handlers first check the owner stored in the node.
constexpr const char *SUPPORT = "buildplan:support_setup", *MARKER = "buildplan:dig_here";

}  // namespace

// The plain "buildplan:support" that players craft doesn't count, as it asks for no node.
bool is_scaffolding(const std::string& node) { return node == SUPPORT || node == MARKER; }

void Scaffolding::register_nodes() {
    // The common properties of the nodes. The supports start from a copy, and the marker later
    // changes this definition itself.
    ItemDef def;
    def.paramtype = ParamType::light;
    def.sunlight_propagates = true;
    // Players can walk through scaffolding and climb in it, so they can reach the upper parts of a
    // building.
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
    // The handler keeps a pointer to this object, which therefore has to live as long as the node
    // can be clicked.
    support.on_rightclick = [this](Pos pos, Node, Actor clicker, ItemStack stack, const Pointed&) {
        return place_node_using_support_setup(pos, clicker, std::move(stack));
    };
    engine_.content.register_node(SUPPORT, support);

    def.description = translate("dig the node below this one");
    def.drawtype = DrawType::torchlike;
    def.tiles = {"default_tool_mesepick.png^[colorize:#FF0000^[transformFXR90"};
    def.inventory_image = def.wield_image = def.tiles[0].name;
    def.visual_scale = 0.6;
    // A slim box, 4/16 wide and 14/16 high, so that the nodes around a marker are easier to point
    // at.
    def.selection_box = NodeBox::of({{-2.0 / 16, -0.5, -2.0 / 16, 2.0 / 16, 6.0 / 16, 2.0 / 16}});
    def.drop = "";
    def.on_rightclick = [this](Pos pos, Node, Actor clicker, ItemStack stack, const Pointed&) {
        return dig_node_using_dig_here_indicator(pos, clicker, std::move(stack));
    };
    engine_.content.register_node(MARKER, def);
}

bool Scaffolding::can_interact_with_node(Actor player, Pos pos) const {
    if (!player) return false;
    // The privilege is looked up just for an actor with a player behind it. Other actors have to
    // match the owner's name.
    if (player.player() != nullptr && engine_.privileges.has(player.name(), "protection_bypass")) return true;
    const NodeMeta* meta = engine_.map.find_meta(pos);
    // Scaffolding without an owner belongs to nobody, so it takes the privilege to work at it.
    return meta != nullptr && !meta->text("owner").empty() && meta->text("owner") == player.name();
}

std::optional<Pos> Scaffolding::wall_behind(Pos support) const {
    const NodeMeta* meta = engine_.map.find_meta(support);
    const ItemDef* wanted = meta != nullptr ? engine_.content.find(meta->text("node_wanted")) : nullptr;
    // Both are needed: the group says that the node depends on its neighbour, and the wallmounted
    // kind says that param2 holds the direction to it.
    const bool hangs =
        wanted != nullptr && wanted->group("attached_node") != 0 &&
        (wanted->paramtype2 == ParamType2::wallmounted || wanted->paramtype2 == ParamType2::colorwallmounted);
    return hangs ? std::optional(support + wall_to_dir(meta->integer("param2_wanted"))) : std::nullopt;
}

Scaffolding::Column Scaffolding::wanted_below(Pos marker) const {
    Column wanted;
    const NodeMeta* meta = engine_.map.find_meta(marker);
    if (meta == nullptr) return wanted;
    std::vector<std::vector<int>> entries;
    // A text that can't be parsed gives an empty column, so the marker asks for nothing.
    if (const auto data = Value::parse(meta->text("node_wanted_down_there"))) from_value(*data, entries);
    // Entries that don't have three numbers, or whose id isn't one of a registered node, are
    // skipped before the id is used for lookups. If a height occurs twice, the later entry wins.
    for (const std::vector<int>& entry : entries)
        if (entry.size() == 3 && entry[1] > 0 && static_cast<std::size_t>(entry[1]) < engine_.content.node_count())
            wanted[entry[0]] = Node(static_cast<NodeId>(entry[1]), entry[2]);
    return wanted;
}

std::optional<Pos> Scaffolding::marker_over(Pos pos) const {
    const Box above{pos, pos.above(HIGHEST_MARKER)};
    for (const Pos marker : engine_.map.find_in(above, {MARKER})) {
        const Column wanted = wanted_below(marker);
        // A marker counts while the node at `pos` differs from what it wants at that height. If
        // dirt lies at 10 and a marker at 13 wants stone at 10, that marker is returned, but no
        // longer once stone lies there.
        if (const auto here = wanted.find(pos.y); here != wanted.end() && here->second.id != engine_.map.get(pos).id)
            return marker;
    }
    return {};
}

ItemStack Scaffolding::place_node_using_support_setup(Pos pos, Actor clicker, ItemStack stack) const {
    Map& map = engine_.map;
    // The lowest support of a column comes first, and a wall comes before the node that hangs on it.
    const auto lowest = [&](Pos support) {
        // From a support at 12 with others down to 9, this ends at 9. It also stops at a support
        // that the clicker may not use, so the result still needs the check below.
        while (can_interact_with_node(clicker, support) && map.name(support.below()) == SUPPORT)
            support = support.below();
        return support;
    };
    pos = lowest(pos);
    // The search goes down again from the wall's support, since the wall may itself stand on
    // missing nodes.
    if (const auto wall = wall_behind(pos); wall && map.name(*wall) == SUPPORT) pos = lowest(*wall);
    // `pos` may have moved since the click, so the right is checked for the support that will
    // really be replaced.
    if (!can_interact_with_node(clicker, pos)) return stack;
    // The node on which the wanted one would stand or hang may have to be dug away first.
    for (const Pos hold : {pos.below(), wall_behind(pos).value_or(pos.below())})
        if (const auto marker = marker_over(hold))
            return dig_node_using_dig_here_indicator(*marker, clicker, std::move(stack));
    // From here on the metadata is that of the chosen support, which need not be the one that was
    // clicked.
    const NodeMeta* meta = map.find_meta(pos);
    const std::string wanted = meta != nullptr ? meta->text("node_wanted") : "";
    // A support that asks for nothing is simply cleared away, without taking an item.
    if (wanted.empty()) {
        map.remove(pos);
        return stack;
    }
    const Node node(engine_.content.id(wanted), meta->integer("param2_wanted"));
    const bool comes_along = buildplan_.substitutes.comes_with(map.get(pos.below()).id, node.id);
    const std::string item = comes_along ? "" : buildplan_.substitutes.get_what_player_can_provide(wanted);
    const ItemDef* def = engine_.content.find(item);
    Inventory* inventory = clicker.inventory();

    auto other = inventory != nullptr ? other_half(pos, node) : std::nullopt;
    // If the other half already stands, just this one is placed.
    if (other && map.get(other->first).id == other->second.id) other.reset();
    if (other) {
        // The second half needs room and permission too. This and the check of `pos` come before
        // an item is taken, so a refusal costs the player nothing.
        const bool free = map.name(other->first) == SUPPORT || map.def(other->first).buildable_to;
        if (!free || engine_.rules.refuses(other->first, clicker.name())) return stack;
    }
    if (engine_.rules.refuses(pos, clicker.name())) return stack;

    // No item is taken when the wanted node comes with the one below it or costs nothing.
    const ItemStack used = item.empty() ? ItemStack() : take_one(item, stack, inventory);
    if (!item.empty() && used.empty()) {
        const std::string description = def == nullptr ? "-?-" : def->description.empty() ? item : def->description;
        if (inventory != nullptr && clicker.is_player())
            engine_.chat.send(clicker.name(), "You have no " + description + " [" + item + "].");
        return stack;
    }
    if (clicker.is_player() && def != nullptr && def->type == ItemKind::node && !def->description.empty())
        engine_.chat.send(clicker.name(), "Placed " + def->description + ".");

    // A full bucket is used up like other items, so the player gets an empty one back. It is
    // dropped at his position when the inventory has no room.
    if (inventory != nullptr && item.starts_with("bucket:bucket_") && item != "bucket:bucket_empty") {
        // The empty bucket may go into the slot that the player holds, so the slot is updated before and read again
        // after.
        if (clicker.player() != nullptr) clicker.set_wielded(stack);
        const ItemStack left = inventory->add("main", "bucket:bucket_empty");
        if (clicker.player() != nullptr) stack = clicker.wielded();
        if (!left.empty()) engine_.objects.drop(clicker.position(), left);
    }
    // A seed also waters its soil, but just when the node below is still the dry form of a known
    // soil.
    if (inventory != nullptr && item.starts_with("farming:seed_")) {
        const auto& soil = farming_.soil[map.get(pos.below()).id];
        if (soil && soil->base == map.name(pos.below()) && !soil->wet.empty())
            map.set(pos.below(), engine_.content.id(soil->wet));
    }
    // Both halves stand before complete() is called for the node.
    if (other) map.set(other->first, other->second);
    map.set(pos, node);
    engine_.log.action(escape_log(clicker.name()) + " places node " + wanted + " at " + position_text(pos));
    buildplan_.complete(pos, clicker, used);
    return stack;
}

std::optional<std::pair<Pos, Node>> Scaffolding::other_half(Pos pos, Node wanted) const {
    const ItemDef& def = engine_.content.node(wanted.id);
    // A node with a listed upper part takes that one, placed directly above with the same param2.
    // The names of beds matter just for the rest.
    if (const std::string& upper = buildplan_.substitutes.upper_part[def]; !upper.empty())
        return std::pair(pos.above(), Node(engine_.content.id(upper), wanted.param2));
    constexpr std::string_view FOOT = "_bottom", HEAD = "_top";
    // Swaps the ending of the name: "beds:bed_bottom" loses 7 characters and becomes
    // "beds:bed_top".
    const auto named = [&](std::string_view ending, std::string_view other) {
        return engine_.content.id(def.name.substr(0, def.name.size() - ending.size()) + std::string(other));
    };
    if (!def.name.starts_with("beds:")) return {};
    // param2 points from the foot to the head, so the foot adds this step and the head subtracts
    // it. Both halves keep the same param2.
    const Pos way = facing_to_dir(wanted.param2);
    if (def.name.ends_with(FOOT)) return std::pair(pos + way, Node(named(FOOT, HEAD), wanted.param2));
    if (def.name.ends_with(HEAD)) return std::pair(pos - way, Node(named(HEAD, FOOT), wanted.param2));
    return {};
}

ItemStack Scaffolding::take_one(const std::string& item, ItemStack& hand, Inventory* inventory) const {
    // Stacks from older worlds may have a former name of the item.
    const std::string& name = engine_.content.resolve(item);
    const auto fits = [&](const ItemStack& stack) {
        return !stack.empty() && engine_.content.resolve(stack.name) == name;
    };
    // The hand comes first. It is the caller's stack, so taking from it changes what the player
    // holds.
    if (fits(hand)) return hand.take();
    if (inventory == nullptr) return {};
    const Inventory::List& main = inventory->list("main");
    const auto stack = std::find_if(main.begin(), main.end(), fits);
    // Removal uses the name as written in the found stack, because that may be a former one that
    // differs from `item`.
    return stack != main.end() ? inventory->remove("main", {stack->name, 1}) : ItemStack();
}

ItemStack Scaffolding::dig_node_using_dig_here_indicator(Pos pos, Actor clicker, ItemStack stack) const {
    if (!can_interact_with_node(clicker, pos)) return stack;
    Map& map = engine_.map;
    // The column and the owner are copied now, as they are still needed after the marker has been
    // removed at the end.
    const Column wanted_at = wanted_below(pos);
    const NodeMeta* const meta = map.find_meta(pos);
    const std::string owner = meta != nullptr ? meta->text("owner") : "";
    const auto free = [&](NodeId id) { return makes_room(engine_.content.node(id)); };
    const auto support = [&](Pos at, Node wanted) {
        map.set(at, engine_.content.id(SUPPORT));
        setup_scaffolding(at, wanted, owner);
        return stack;
    };

    bool refused = false;
    // Goes from the top down and digs at most one node per click. If 12 holds dirt where cobble is
    // wanted and 11 holds dirt where air is wanted, the first click digs 12, the second digs 11,
    // and the third sets up a support at 12.
    for (const auto& [height, wanted] : wanted_at) {
        const Pos below{pos.x, height, pos.z};
        const NodeId there = map.get(below).id;
        // The wanted node may have been placed in the meantime.
        if (height >= pos.y || there == wanted.id || map.name(below) == SUPPORT) continue;
        // A node that makes room needn't be dug. It is removed here if air is wanted, and
        // otherwise left until a support takes its place.
        if (free(there)) {
            if (wanted.id == AIR) map.remove(below);
            continue;
        }
        // The upper half of a door is removed by digging the lower half.
        const bool upper = map.name(below) == "doors:hidden";
        // An upper half without a door below it has nothing through which it could be dug, so it
        // is removed directly.
        if (upper && map.def(below.below()).group("door") == 0) {
            map.remove(below);
            return stack;
        }
        if (engine_.building.dig(upper ? below.below() : below, clicker))
            return clicker.player() != nullptr ? clicker.wielded() : stack;  // the dug item may have gone into the hand
        // The node can't be dug yet. The nodes below it may have to go first: a rope is only dug from its lower end.
        refused = true;
    }
    // Something still has to be dug, so the marker stays and no support is set up yet.
    if (refused) return stack;
    // Supports are set up from below, so that sand isn't placed above a node that has yet to be dug away.
    for (auto it = wanted_at.rbegin(); it != wanted_at.rend() && it->first < pos.y; ++it) {
        const Pos below{pos.x, it->first, pos.z};
        const NodeId there = map.get(below).id, wanted = it->second.id;
        // Places that want air or already have their node need no support. One support is set up
        // per click, and the marker remains for the others.
        if (wanted != AIR && wanted != there && free(there)) return support(below, it->second);
    }
    map.remove(pos);
    // The loops above leave out the marker's own height. A node wanted there gets its support now
    // that the marker is gone.
    const auto own = wanted_at.find(pos.y);
    return own != wanted_at.end() && own->second.id != AIR ? support(pos, own->second) : stack;
}

}  // namespace hearthvale
