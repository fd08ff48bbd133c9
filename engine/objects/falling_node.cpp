/*
 * Turns a node into a falling entity and back into a node. `let_fall` packs the name, param2,
 * metadata texts and inventory lists into one text, which `on_activate` gets back as the record.
 * `on_step` then waits for ground contact, looks for the lowest free cell, and either sets the
 * node there or hands it to `drop_node`.
 */
#include "engine/objects/falling_node.h"

#include "engine/base/serialized.h"
#include "engine/objects/objects.h"

namespace hearthvale {

EntityDef FallingNode::def() {
    ObjectProperties p;
    p.hp_max = 1;
    p.physical = true;
    // Nodes stop it but objects don't, and it stops no object either, so it falls past whoever
    // stands below.
    p.collide_with_objects = false;
    p.visual = "wielditem";
    return {.properties = p, .make = [](Objects& objects) { return std::make_unique<FallingNode>(objects); }};
}

std::string FallingNode::data(const std::string& name, Node node, const NodeMeta& meta) {
    return serialized(FallingNodeRecord{name, node.param2, meta.texts(), meta.inventory().lists()});
}

FallingNode::FallingNode(Objects& objects) : RecordEntity(objects) {
    armor_groups = {{"immortal", 1}};
    acceleration = {0, -GRAVITY, 0};
}

void FallingNode::on_activate(const std::string& data, double seconds_away) {
    RecordEntity::on_activate(data, seconds_away);
    // Without a name there is no node to put back, so the entity goes at once.
    if (record.name.empty()) return remove();
    change([&](ObjectProperties& p) { p.wield_item = record.name; });
}

void FallingNode::on_step(double, const Contacts& contacts) {
    if (!contacts.on_ground) return;
    const auto replaceable = [&](Pos p) { return objects_.content.traits(objects_.map.get(p).id).buildable_to; };
    Pos pos = node_at(position());
    // A fence stops the entity higher up than the node can stand.
    while (replaceable(pos.below())) pos = pos.below();
    // The entity waits while the land below isn't in memory.
    if (!objects_.map.loaded(pos.below())) return;
    const Node node(objects_.content.id(record.name), record.param2);
    if (replaceable(pos)) {
        objects_.map.set(pos, node);
        if (!record.texts.empty() || !record.lists.empty()) give_back(objects_.map.meta(pos));
    } else {
        // The cell keeps its own node, so the metadata is rebuilt in a temporary object, from
        // which `node_drops` can work out the items.
        NodeMeta meta(objects_.content);
        give_back(meta);
        objects_.drop_node(pos, node, meta);
    }
    remove();
}

void FallingNode::give_back(NodeMeta& meta) const {
    for (const auto& [key, text] : record.texts) meta.set(key, text);
    for (const auto& [name, stacks] : record.lists) meta.inventory().set_list(name, stacks);
}

void Objects::let_fall(Pos pos, Node node, const NodeMeta& meta) {
    add(FallingNode::TYPE, pos, FallingNode::data(content.name(node.id), node, meta));
}

void Objects::drop_node(Pos pos, Node node, const NodeMeta& meta) {
    // Without a `node_drops` hook, the node leaves one stack made from its name.
    for (ItemStack& stack : node_drops ? node_drops(pos, node, meta) : std::vector<ItemStack>{content.name(node.id)})
        drop(pos, std::move(stack));
}

}  // namespace hearthvale
