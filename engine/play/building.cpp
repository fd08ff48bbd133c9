/*
 * Turns clicks into changes of the map. Placing runs from `place_item` through `right_click`,
 * which offers the click to the pointed node, to `place_node`, which finds the place and param2,
 * checks protection and support, and sets the node. Digging checks protection, the node's own
 * rules and the tool, then hands out the drops and removes the node; a node with `on_dig` leaves
 * this path once protection is checked. In both, refusals come before the map changes, and the
 * check for falling neighbours comes last, when the callbacks have run.
 */
#include "engine/play/building.h"

#include <algorithm>

#include "engine/base/facing.h"

namespace hearthvale {
namespace {

bool is_facedir(const ItemDef& def) {
    return def.paramtype2 == ParamType2::facedir || def.paramtype2 == ParamType2::colorfacedir;
}

// A fixed `place_param2` wins over the look and the face. For wallmounted nodes, the direction
// leads from the new node to what it rests on: on a floor, that is (0,-1,0).
int usual_param2(const ItemDef& def, Actor placer, const Pointed& face) {
    if (def.place_param2) return *def.place_param2;
    if (is_facedir(def)) return dir_to_facing(placer.look());
    if (def.paramtype2 == ParamType2::wallmounted || def.paramtype2 == ParamType2::colorwallmounted)
        return dir_to_wall(face.under - face.above);
    return 0;
}

// Returns the facing with which a node's top points along `up`. On floors and ceilings, the node also turns with
// `look`. The facings for the four walls change into each other when the node is turned about the y axis.
int facing_with_top(Pos up, Vec look) {
    const int turn = dir_to_facing(look);
    if (up.y > 0) return turn;
    // Upside down, the turn runs the other way round: a look along +x has turn 1 and gives 20 + 3
    // = 23. The remainder keeps turn 0 at 20.
    if (up.y < 0) return 20 + (4 - turn) % 4;
    if (up.z != 0) return up.z > 0 ? 7 : 9;
    return up.x > 0 ? 12 : 18;
}

}  // namespace

Building::Building(Map& map, Registry& content, Rules& rules, Falling& falling, Feed& feed, Random& random, Log& log)
    : map_(map), content_(content), rules_(rules), falling_(falling), feed_(feed), random_(random), log_(log) {}

bool Building::refused(Pos pos, Actor who, const std::string& deed) {
    if (!rules_.refuses(pos, who.name())) return false;
    if (who) log_.action(escape_log(who.name()) + " tried to " + deed + " at protected position " + position_text(pos));
    return true;
}

// ---- Placing

std::optional<Pos> Building::target(const Pointed& pointed) const {
    if (!pointed.is_node()) return {};
    for (const Pos pos : {pointed.under, pointed.above})
        if (content_.traits(map_.get(pos).id).buildable_to) return pos;
    return {};
}

Pointed Building::resting_face(const Pointed& pointed) const {
    // This also holds when there is no target, as nullopt differs from every position.
    if (target(pointed) != pointed.under) return pointed;
    return Pointed::node(pointed.under.below(), pointed.under);
}

bool Building::right_click(ItemStack& stack, Actor placer, const Pointed& pointed) {
    if (!pointed.is_node() || placer.sneaking()) return false;
    const Node node = map_.get(pointed.under);
    const ItemDef& def = content_.node(node.id);
    if (!def.on_rightclick) return false;
    ++clicks_taken_;
    // An answer becomes the new hand. Without one, a player's hand is read again, while for
    // another actor `stack` stays as it was.
    if (auto answer = def.on_rightclick(pointed.under, node, placer, stack, pointed))
        stack = std::move(*answer);
    else if (placer.player())
        stack = placer.wielded();  // the node may have changed the hand itself
    return true;
}

std::optional<ItemStack> Building::place_item(ItemStack stack, Actor placer, const Pointed& pointed,
                                              std::optional<int> param2) {
    // `right_click` changes `stack` in place, so this is already the new hand.
    if (right_click(stack, placer, pointed)) return stack;
    Placed placed = place_node(std::move(stack), placer, pointed, param2);
    return placed.pos ? std::optional(std::move(placed.stack)) : std::nullopt;
}

std::optional<ItemStack> Building::place_rotated(ItemStack stack, Actor placer, const Pointed& pointed) {
    const Pointed face = resting_face(pointed);
    const int param2 = facing_with_top(face.above - face.under, placer.look());
    return place_item(std::move(stack), placer, pointed, param2);
}

Placed Building::place_node(ItemStack stack, Actor placer, const Pointed& pointed, std::optional<int> param2) {
    const ItemDef& def = content_.item(stack.name);
    const auto pos = target(pointed);
    // Each refusal gives the stack back whole and without a position, which is how `place_item`
    // tells it from success.
    if (stack.empty() || def.type != ItemKind::node || !pos) return {std::move(stack), {}};
    const Node node(content_.id(def.name), param2.value_or(usual_param2(def, placer, resting_face(pointed))));
    // Protection is asked about the place that the node will take, which may differ from the
    // pointed node.
    if (refused(*pos, placer, "place " + def.name)) return {std::move(stack), {}};
    const Node before = map_.get(*pos);
    const bool is_there = before.id == node.id;  // such as snow on snow, which would still be one layer
    if (is_there || !falling_.has_support(*pos, node)) return {std::move(stack), {}};

    map_.set(*pos, node);
    if (placer) log_.action(escape_log(placer.name()) + " places node " + def.name + " at " + position_text(*pos));
    // The callbacks see the stack with the placed item still in it. The `|=` below calls
    // `on_node_placed` even if `after_place_node` already wants to keep the item.
    bool keeps_item = def.after_place_node && def.after_place_node(*pos, placer, stack, pointed);
    keeps_item |= on_node_placed(*pos, node, placer, before, stack, pointed);
    if (!keeps_item) stack.take();
    if (def.sounds && def.sounds->place) feed_.play(*def.sounds->place, {.at = *pos});
    falling_.check_around(*pos);
    return {std::move(stack), pos};
}

// ---- Digging

Dug Building::dig(Pos pos, Actor digger, bool play_sound) {
    const Node node = map_.get(pos);
    const ItemDef& def = content_.node(node.id);
    // `is_free_to_dig` is asked first, so that no attempt is logged where it holds.
    if (!rules_.is_free_to_dig(pos) && refused(pos, digger, "dig " + def.name))
        return {false, "the place is protected"};
    // `on_dig` takes over all that follows, including tool wear, drops and removal.
    if (def.on_dig) return {def.on_dig(pos, node, digger)};
    if (!def.diggable) return {false, map_.loaded(pos) ? def.name + " can't be dug" : "nothing is loaded there"};
    if (def.can_dig && !def.can_dig(pos, digger))
        return {false, def.name + " can't be dug now: it may hold things, be in use or belong to somebody"};
    if (def.type != ItemKind::node) {
        // The package of this node is gone, and nobody knows how hard the node is and what has to become of things in
        // it. It can therefore be dug without a tool, but only when it is empty.
        const NodeMeta* const meta = map_.find_meta(pos);
        if (meta != nullptr && !meta->inventory().empty()) return {false, def.name + " isn't empty"};
    } else if (digger.is_player() && !wear_tool(pos, def, digger)) {
        return {false, tool_needed(def)};
    }

    // The node's metadata can still be read after the node has been removed.
    const NodeMeta none(content_);
    // From here on `meta` isn't null, so the callbacks get empty metadata for a node that has
    // none.
    const NodeMeta* meta = map_.find_meta(pos);
    if (!meta) meta = &none;
    // The drops are worked out while the node and its metadata are still in the map.
    rules_.handle_node_drops(pos, drops(pos, node, meta), digger);
    map_.remove(pos);
    if (digger) log_.action(escape_log(digger.name()) + " digs " + def.name + " at " + position_text(pos));
    if (play_sound && def.sounds && def.sounds->dug) feed_.play(*def.sounds->dug, {.at = pos});
    if (def.after_dig_node) def.after_dig_node(pos, node, *meta, digger);
    on_node_dug(pos, node, digger);
    falling_.check_around(pos);
    return {true};
}

bool Building::wear_tool(Pos pos, const ItemDef& node, Actor digger) {
    // This is a copy of the hand, so the worn tool has to be written back below.
    ItemStack tool = digger.wielded();
    const auto time = dig_time(node, tool);
    if (!time) return false;
    if (time->uses == 0) return true;
    wear(tool, ItemStack::wear_of_use(time->uses), digger, pos);
    digger.set_wielded(std::move(tool));
    return true;
}

void Building::wear(ItemStack& tool, int amount, Actor user, const Vec& at) {
    if (rules_.is_creative(user.name())) return;
    // Looked up before the wear, since a tool that breaks leaves an empty stack.
    const std::string& breaks = content_.item(tool.name).sound.breaks;
    tool.add_wear(amount);
    if (tool.empty()) feed_.play({breaks, 0.5}, {.at = at});
}

std::vector<ItemStack> Building::drops(Pos pos, Node node, const NodeMeta* meta) {
    std::vector<ItemStack> items = drops(node);
    const ItemDef& def = content_.node(node.id);
    if (meta && def.preserve_metadata) def.preserve_metadata(pos, node, *meta, items);
    return items;
}

std::vector<ItemStack> Building::drops(Node node) {
    std::vector<ItemStack> items;
    const auto give = [&](const std::string& text) {
        ItemStack stack(text);
        // A drop may be given by an alias. Resolving it here puts the registered name on the
        // stack.
        stack.name = content_.resolve(stack.name);
        if (!stack.empty()) items.push_back(std::move(stack));
    };
    const ItemDef& def = content_.node(node.id);
    if (!def.drop) {
        give(def.name);
    } else if (const auto* text = std::get_if<std::string>(&*def.drop)) {
        give(*text);
    } else {
        const auto& table = std::get<DropTable>(*def.drop);
        int given = 0;
        // Entries are tried in order, and `max_items` counts entries, not items. With a limit of
        // 1, a first entry of rarity 4 comes up in about a quarter of the digs, and a second one
        // without rarity in the others.
        for (const DropEntry& entry : table.items) {
            if (table.max_items && given >= *table.max_items) break;
            if (!random_.one_in(entry.rarity.value_or(1))) continue;
            ++given;
            for (const std::string& item : entry.items) give(item);
        }
    }
    return items;
}

}  // namespace hearthvale
