/*
 * Lets villagers dig nodes and place them. Each run checks its target first and returns without
 * effect when the place is missing or can't be used, then animates the villager, changes the map
 * and keeps his inventory in step with it. Unless protection is bypassed, digging goes through the
 * engine's building rules and placing asks the rules under his npc_id.
 */
#include "mods/folkmind/hands/node_work.h"

#include "engine/base/feed.h"
#include "engine/engine.h"
#include "engine/play/building.h"
#include "engine/play/rules.h"
#include "mods/folkmind/hands/inventory.h"

namespace hearthvale {
namespace {

constexpr double HEARD_WITHIN = 10;

void play(Mind& self, Engine& engine, const std::optional<Sound>& sound) {
    if (sound) engine.feed.play(*sound, {.on = self.body.id(), .distance = HEARD_WITHIN});
}

// Returns the name of an item that the node may yield, or of the node itself when it has no table of drops.
std::string harvest(const ItemDef& def, Random& random) {
    const auto* const table = def.drop ? std::get_if<DropTable>(&*def.drop) : nullptr;
    if (table == nullptr || table->items.empty()) return def.name;
    const DropEntry& entry = random.pick(table->items);
    return entry.items.empty() ? "" : ItemStack(entry.items.front()).name;
}

}  // namespace

void Dig::run(Mind& self, Engine& engine) const {
    if (!pos) return;
    const Pos at = node_at(*pos);
    const NodeId node = engine.map.get(at).id;
    // The node is read before anything is dug, because its id still decides the sound and the item
    // afterwards.
    if (node == IGNORE) return;
    const ItemDef& def = engine.content.node(node);
    self.body.animate(WORKING);
    if (play_sound && def.sounds) play(self, engine, def.sounds->dug);
    // This dig takes the node away itself, and a refusal ends the run before he gets an item. With
    // bypass, the node stays until the last line.
    if (!bypass_protection && !engine.building.dig(at, {}, false)) return;
    if (add_to_inventory && node != AIR) {
        const std::string item = harvest(def, self.random);
        add_item_to_inventory(self.villager, {item, 1});
        keep_at_most(self.villager, item, INVENTORY_ITEM_MAX_STACK);
    }
    if (bypass_protection) engine.map.remove(at);
}

void PlaceNode::run(Mind& self, Engine& engine) const {
    if (!pos || !engine.content.is_node(engine.content.resolve(node))) return;
    const Pos at = node_at(*pos);
    const Node before = engine.map.get(at);
    if (!source || (before.id != AIR && !engine.content.traits(before.id).buildable_to)) return;
    if (!bypass_protection && engine.rules.is_protected(at, self.villager.npc_id)) return;
    // Taken only after the checks of place and protection, so a refused placement costs him
    // nothing. With force_place the comparison stops here and his inventory stays untouched.
    const bool had_one =
        *source != PlaceSource::force_place && !take_item_from_inventory(self.villager, {node, 1}).empty();
    if (*source == PlaceSource::take_from_inventory && !had_one) return;
    self.body.animate(WORKING);
    engine.map.set(at, engine.content.id(node));
    if (const ItemDef& def = engine.content.item(node); play_sound && def.sounds) play(self, engine, def.sounds->place);
}

void register_node_work(Skills& skills, Engine& engine) {
    skills.instructions.add<Dig>(engine);
    skills.instructions.add<PlaceNode>(engine);
}

}  // namespace hearthvale
