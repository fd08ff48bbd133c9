// Instructions that act on the world, as players do.
#include "engine/base/feed.h"
#include "engine/content/recipes.h"
#include "engine/objects/players.h"
#include "engine/play/building.h"
#include "engine/play/rules.h"
#include "mods/folkmind/as_player.h"
#include "mods/folkmind/folkmind.h"
#include "mods/folkmind/instructions.h"
#include "mods/folkmind/inventory.h"

namespace hearthvale {
namespace {

constexpr double HEARD_WITHIN = 10;

// The sound is tied to his body, not to the spot he works on. A node without that sound stays
// silent.
void play(Mind& self, Engine& engine, const std::optional<Sound>& sound) {
    if (sound) engine.feed.play(*sound, {.on = self.body.id(), .distance = HEARD_WITHIN});
}

// One of the things that a node may yield, or the node itself.
std::string harvest(const ItemDef& def, Random& random) {
    // A drop that isn't a table, or an empty table, gives the node itself. From a table one entry
    // is drawn, each as likely as the others, and the name of its first item counts; an entry
    // without items gives an empty name.
    const auto* const table = def.drop ? std::get_if<DropTable>(&*def.drop) : nullptr;
    if (table == nullptr || table->items.empty()) return def.name;
    const DropEntry& entry = random.pick(table->items);
    return entry.items.empty() ? "" : ItemStack(entry.items.front()).name;
}

// The node or the object that he acts on.
struct Target {
    // At most one of the two gets set, and neither if the object is gone or the position is
    // missing, so callers must test both. For a node, the position in `above` is the one acted on.
    Target(const PointedThing& thing, Engine& engine) {
        if (thing.type == "object") object = engine.objects.find({thing.ref});
        if (thing.type == "node" && thing.above) node = node_at(*thing.above);
    }
    Object* object = nullptr;
    std::optional<Pos> node;
};

// What one cell of a recipe takes from him; null when he has nothing that fits.
ItemStack* ingredient(Villager& villager, const std::string& cell, const Registry& content) {
    // "group:wood" matches the first stack whose item has a nonzero value for wood; any other cell
    // needs that very item name.
    const std::string group = cell.starts_with("group:") ? cell.substr(6) : "";
    for (ItemStack& stack : villager.inventory)
        if (!stack.empty() && (group.empty() ? stack.name == cell : content.group(stack.name, group) != 0))
            return &stack;
    return nullptr;
}

// A player's name goes before a position. Null when the player isn't found, when neither is given,
// or when the node has no metadata; that is asked first because meta returns a reference and can't
// say so.
Inventory* inventory(const ExternalInventory& where, Engine& engine) {
    if (!where.player.empty()) {
        Player* const player = engine.players.find(where.player);
        return player == nullptr ? nullptr : player->inventory();
    }
    if (!where.pos) return nullptr;
    const Pos at = node_at(*where.pos);
    return engine.map.find_meta(at) == nullptr ? nullptr : &engine.map.meta(at).inventory();
}

}  // namespace

// There are two ways to dig. Normally the building rules remove the node and may refuse, and then
// he gets nothing. With bypass_protection they aren't asked, and the node is removed directly at
// the end.
void Dig::run(Mind& self, Engine& engine) const {
    const Pos at = node_at(pos);
    const NodeId node = engine.map.get(at).id;
    if (node == IGNORE) return;
    // Looked up before the digging, since afterwards the map no longer tells what stood here.
    const ItemDef& def = engine.content.node(node);
    self.body.animate(WORKING);
    if (play_sound && def.sounds) play(self, engine, def.sounds->dug);
    if (!bypass_protection && !engine.building.dig(at)) return;
    if (add_to_inventory && node != AIR) add_item_to_inventory(self.villager, {harvest(def, self.random), 1});
    if (bypass_protection) engine.map.remove(at);
}

// Fills only air or a node that may be built over, and does nothing without a source. All checks
// of the place come before the item is taken, so a refusal there costs him nothing.
void PlaceNode::run(Mind& self, Engine& engine) const {
    const Pos at = node_at(pos);
    const Node before = engine.map.get(at);
    if (!source || (before.id != AIR && !engine.content.traits(before.id).buildable_to)) return;
    if (!bypass_protection && engine.rules.is_protected(at, self.villager.npc_id)) return;
    // force_place stops at the first test and takes nothing. Other sources take one if he has it,
    // but only take_from_inventory gives up when he hasn't.
    const bool had_one =
        *source != PlaceSource::force_place && !take_item_from_inventory(self.villager, {node, 1}).empty();
    if (*source == PlaceSource::take_from_inventory && !had_one) return;
    self.body.animate(WORKING);
    engine.map.set(at, engine.content.id(node));
    if (const ItemDef& def = engine.content.item(node); play_sound && def.sounds) play(self, engine, def.sounds->place);
}

void PunchThing::run(Mind& self, Engine& engine) const {
    double& last = self.villager.npc_state.punch.last_punch_time;
    // exchange stores the present time and returns the one before: after a punch at 100, one at
    // 103 gives 3 seconds. This happens even if nothing is hit.
    const double since = self.clock.seconds() - std::exchange(last, self.clock.seconds());
    AsPlayer actor(self, wielded_item);
    const Target target(pointed_thing, engine);
    if (target.object != nullptr) {
        const ItemDef& tool = engine.content.item(wielded_item.name);
        // A tool without capabilities of its own is passed as null.
        target.object->punch(
            {.puncher = actor, .seconds = since, .tool = tool.tool_capabilities ? &*tool.tool_capabilities : nullptr});
    } else if (target.node) {
        // A node that handles punches gets this one. Any other is dug as by the Dig instruction,
        // within the protection rules and with the yield going to him.
        const Node node = engine.map.get(*target.node);
        if (const ItemDef& def = engine.content.node(node.id); def.on_punch)
            def.on_punch(*target.node, node, actor, Pointed::node(*target.node, *target.node));
        else
            self.execute(Dig{.pos = *target.node, .add_to_inventory = true});
    }
}

void RightClick::run(Mind& self, Engine& engine) const {
    AsPlayer actor(self, wielded_item);
    const Target target(pointed_thing, engine);
    // Players aren't meant here: the cast gives null for an object that is no Entity, and as such
    // a target has no node either, the method ends below.
    if (auto* const entity = dynamic_cast<Entity*>(target.object)) return entity->on_rightclick(actor);
    if (!target.node) return;
    const Node node = engine.map.get(*target.node);
    if (const ItemDef& def = engine.content.node(node.id); def.on_rightclick)
        def.on_rightclick(*target.node, node, actor, wielded_item, Pointed::node(*target.node, *target.node));
}

// Answers nothing when the item is simply given or no fitting recipe exists, and otherwise true or
// false for whether it was made.
Value Craft::run(Mind& self, Engine& engine) const {
    if (source == CraftSource::force_craft) {
        add_item_to_inventory(self.villager, item);
        return {};
    }
    const std::vector<Recipe> recipes = engine.recipes.yielding(item.name);
    // The first shaped or shapeless recipe is the one used; others aren't tried if he lacks its
    // ingredients.
    const auto recipe = std::find_if(recipes.begin(), recipes.end(),
                                     [](const Recipe& r) { return r.type == "shaped" || r.type == "shapeless"; });
    if (recipe == recipes.end()) return {};
    if (!source) return false;

    // Ingredients are taken cell by cell, so a failure may come when some are already gone. With
    // two planks for three cells, both are taken, the third cell finds none, and this copy brings
    // them back.
    const auto before = self.villager.inventory;
    bool made = true;
    for (const auto& row : recipe->recipe)
        for (const std::string& cell : row) {
            if (cell.empty()) continue;
            // With take_from_inventory_forced a missing ingredient is passed over, though those he
            // has are still used up.
            if (ItemStack* const used = ingredient(self.villager, cell, engine.content))
                used->take();
            else
                made = made && source == CraftSource::take_from_inventory_forced;
        }
    // Added only if the ingredients sufficed. If there is no room for it, the ingredients come
    // back too.
    made = made && add_item_to_inventory(self.villager, item);
    if (!made) self.villager.inventory = before;
    return made;
}

bool PutItem::run(Mind& self, Engine& engine) const {
    Inventory* const into = inventory(*this, engine);
    const ItemStack stack(item_name, count);
    const ItemStack* const held = inventory_contains(self.villager, item_name);
    // Everything is tested before anything moves, so that the items can't leave him without
    // arriving. The stack found must hold the whole count.
    if (into == nullptr || stack.empty() || held == nullptr || held->count < count || !into->room_for(inv_list, stack))
        return false;
    into->add(inv_list, take_item_from_inventory(self.villager, stack));
    // Wakes the furnace, which works by its node timer and wouldn't notice the new items by
    // itself.
    if (is_furnace && pos) engine.map.start_timer(node_at(*pos), 1);
    return true;
}

bool TakeItem::run(Mind& self, Engine& engine) const {
    // The check also proves that the inventory exists, which is why the pointer may be
    // dereferenced next.
    if (!CheckItem{*this}.run(self, engine)) return false;
    Inventory& from = *inventory(*this, engine);
    const ItemStack taken = from.remove(inv_list, {item_name, count});
    // If he has no room, what was taken goes back to the list it came from.
    if (add_item_to_inventory(self.villager, taken)) return true;
    from.add(inv_list, taken);
    return false;
}

// Changes nothing. An inventory that can't be found or an empty request counts as false.
bool CheckItem::run(Mind&, Engine& engine) const {
    const Inventory* const where = inventory(*this, engine);
    const ItemStack stack(item_name, count);
    return where != nullptr && !stack.empty() && where->contains(inv_list, stack);
}

void UseOpenable::run(Mind& self, FolkMind& folkmind) const {
    AsPlayer actor(self);
    use(folkmind, actor);
}

// Takes whoever clicks, so that it also works for others than the villager whose instruction it
// is.
void UseOpenable::use(FolkMind& folkmind, Actor clicker) const {
    const Pos at = node_at(pos);
    // Command 0 clicks in any case. Otherwise nothing happens if the state is already right: OPEN
    // on an open door compares true with true and returns, as a closing command does on a shut
    // one.
    if (command != 0 && (command == OPEN) == folkmind.is_open(at, dir)) return;
    Engine& engine = folkmind.engine;
    const Node node = engine.map.get(at);
    if (const ItemDef& def = engine.content.node(node.id); def.on_rightclick)
        def.on_rightclick(at, node, clicker, {}, {});
}

void ChangeTraderStatus::run(Mind& self, FolkMind& folkmind) const { folkmind.set_trading_status(self, status); }

// What is passed to add matches the second parameter of run: the engine, FolkMind, or nothing. A
// new instruction has to be added here with the one that its run takes.
void register_instructions(FolkMind& folkmind) {
    Skills::Named& known = folkmind.skills.instructions;
    Engine& engine = folkmind.engine;
    known.add<SetInstructionInterval>();
    known.add<SetProcessInterval>();
    known.add<Wait>();
    known.add<Freeze>();
    known.add<Interrupt>();
    known.add<SetInterruptOptions>();
    known.add<SetAnimation>();
    known.add<Dig>(engine);
    known.add<PlaceNode>(engine);
    known.add<PunchThing>(engine);
    known.add<RightClick>(engine);
    known.add<Craft>(engine);
    known.add<Rotate>();
    known.add<WalkStep>();
    known.add<Stand>();
    known.add<Sit>();
    known.add<Lay>();
    known.add<PutItem>(engine);
    known.add<TakeItem>(engine);
    known.add<CheckItem>(engine);
    known.add<UseOpenable>(folkmind);
    known.add<ChangeTraderStatus>(folkmind);
    known.add<SetTradeList>();
    known.add<InventoryPut>();
    known.add<InventoryPutMultiple>();
    known.add<InventoryTake>();
}

}  // namespace hearthvale
