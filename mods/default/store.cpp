/*
 * Equips a node definition to hold items: it sets up the inventory, checks permissions, logs moves
 * and decides what digging and explosions do. store_things moves the given settings into one
 * shared constant copy, which keeps them alive for the callbacks after the call has ended. In
 * play, construction sizes the lists, the allow callbacks say how many items may move, and the
 * event callbacks then log and report the move.
 */
#include "mods/default/store.h"

#include <algorithm>
#include <set>

#include "engine/base/log.h"
#include "engine/objects/objects.h"
#include "engine/world/map.h"
#include "mods/default/default.h"

namespace hearthvale {
namespace {

// A node without metadata counts as empty. Items in lists that aren't `used` are ignored, so they
// don't block digging; after_dig_node drops them instead.
bool is_empty(const Map& map, Pos pos, const Store& store) {
    const NodeMeta* meta = map.find_meta(pos);
    return !meta || std::all_of(store.lists.begin(), store.lists.end(), [&](const Store::List& list) {
        return !list.used || meta->inventory().empty(list.name);
    });
}

}  // namespace

void Default::store_things(ItemDef& def, Store given) const {
    const auto store = std::make_shared<const Store>(std::move(given));
    std::set<std::string> unused;
    for (const Store::List& list : store->lists)
        if (!list.used) unused.insert(list.name);
    Map& map = engine.map;

    def.on_construct = [&map, store](Pos pos) {
        NodeMeta& meta = map.meta(pos);
        for (const Store::List& list : store->lists) meta.inventory().set_size(list.name, list.slots);
        // Empty texts aren't written, so a value that the node sets by other means isn't replaced
        // with nothing.
        if (!store->infotext.empty()) meta.set("infotext", store->infotext);
        if (!store->form.empty()) meta.set("formspec", store->form);
        if (store->on_construct) store->on_construct(pos);
    };

    def.allow_metadata_inventory_take = [store](Pos pos, const StackMove& move) {
        // The answer is the whole stack or nothing. Unused lists aren't checked here, which is why
        // their items can still be taken out.
        return !store->may_use || store->may_use(pos, move.player) ? move.stack.count : 0;
    };
    def.allow_metadata_inventory_put =
        def.allow_metadata_inventory_move = [store, unused](Pos pos, const StackMove& move) {
            // This comes first, so `accepts` isn't asked about a player who has no access.
            if (store->may_use && !store->may_use(pos, move.player)) return 0;
            const bool accepts = !unused.contains(move.to) && (!store->accepts || store->accepts(pos, move));
            return accepts ? move.stack.count : 0;
        };

    const auto event = [&](const std::string& deed) {
        return [&log = engine.log, store, deed](Pos pos, const StackMove& move) {
            // An empty text turns off the log for this kind of move, but on_change is still
            // called.
            if (!deed.empty())
                log.action(escape_log(move.player.name()) + " " + replace_all(deed, "@1", move.stack.name) + " at " +
                           position_text(pos));
            if (store->on_change) store->on_change(pos, move);
        };
    };
    def.on_metadata_inventory_move = event(store->log.move);
    def.on_metadata_inventory_put = event(store->log.put);
    def.on_metadata_inventory_take = event(store->log.take);

    def.can_dig = [&map, store](Pos pos, Actor digger) {
        // If both functions are missing, anybody may dig.
        const auto& may_dig = store->may_dig ? store->may_dig : store->may_use;
        return (store->dug_with_contents || is_empty(map, pos, *store)) && (!may_dig || may_dig(pos, digger));
    };

    // Without unused lists, the definition keeps the after_dig_node that it already has.
    if (!unused.empty())
        def.after_dig_node = [this, unused](Pos pos, Node, const NodeMeta& old, Actor) {
            for (const std::string& list : unused)
                for (const ItemStack& stack : old.inventory().list(list)) engine.objects.drop(pos, stack);
        };

    if (store->blast == Store::spares) def.on_blast = [](Pos, double) { return std::vector<ItemStack>(); };
    if (store->blast == Store::hands_out)
        def.on_blast = [this, store](Pos pos, double) {
            std::vector<ItemStack> drops;
            // The contents and the definition are read before the node is removed from the map.
            for (const Store::List& list : store->lists) get_inventory_drops(pos, list.name, drops);
            const ItemDef& node = engine.map.def(pos);
            // Only a plain string counts as the drop. With a drop table, or no drop at all, the
            // node itself is handed out.
            const std::string* drop = node.drop ? std::get_if<std::string>(&*node.drop) : nullptr;
            drops.emplace_back(drop ? *drop : node.name);
            engine.map.remove(pos);
            return drops;
        };
}

}  // namespace hearthvale
