/*
 * Answers which nodes may stand in for those a plan wants, and which items players supply for
 * them. The constructor fills the tables from fixed lists and from the drops of the registered
 * nodes, and the lookups then read them. Acceptable nodes are stored by number after the
 * replacements are applied, while supplies are kept by name. The numbers are worked out when a
 * pair is added, so pairs from the constructor reflect the replacements of that moment.
 */
#include "mods/buildplan/substitutes.h"

#include <algorithm>

namespace hearthvale {
namespace {

// Players supply these nodes as they are, although digging them yields something else.
constexpr std::string_view DIRECT[] = {"default:stone", "default:desert_stone", "default:clay"};
// Such a node is supplied as itself rather than as its drop, and it takes part in no acceptable
// pair on either side.
bool direct(const std::string& name) {
    return std::find(std::begin(DIRECT), std::end(DIRECT), name) != std::end(DIRECT);
}

// Nodes that may stay where a plan wants dirt.
constexpr const char* FOR_DIRT[] = {
    "default:stone_with_coal",
    "default:stone_with_iron",
    "default:stone_with_copper",
    "default:stone_with_mese",
    "default:stone_with_diamond",
    "default:stone_with_gold",
    "default:stone_with_tin",
    "default:mese",
    "default:cobble",
    "default:mossycobble",
    "default:sandstone",
    "default:silver_sandstone",
    "default:dirt_with_dry_grass",
    "default:dirt_with_grass",
    "default:dirt_with_rainforest_litter",
    "default:dirt_with_coniferous_litter",
    "default:dirt_with_grass_footsteps",
    "default:permafrost",
    "default:permafrost_with_moss",
    "default:permafrost_with_stones",
};
// Nodes that may stay where a plan wants dirt with grass. Dirt is among them and grassy dirt is in
// the list above, so these two accept each other.
constexpr const char* FOR_GRASS[] = {
    "default:gravel",
    "default:sand",
    "default:desert_sand",
    "default:silver_sand",
    "default:dirt_with_dry_grass",
    "default:dirt_with_rainforest_litter",
    "default:dirt_with_coniferous_litter",
    "default:dirt_with_snow",
    "default:dirt",
    "default:snowblock",
    "default:ice",
};

// Returns the one item that a node always drops, or nullptr when it drops itself or varying things.
const std::string* single_drop(const ItemDef& def) {
    // The result points into `def`, so it is valid only as long as the definition is.
    const std::string* drop = def.drop ? std::get_if<std::string>(&*def.drop) : nullptr;
    return drop != nullptr && *drop != def.name ? drop : nullptr;
}

}  // namespace

Substitutes::Substitutes(Registry& content, const Replacements& replacements)
    : upper_part(content, "upper_part"), content_(content), replacements_(replacements) {
    struct Plant {
        std::string name;
        int stages;
        const char* supply;
    };
    // Each growth stage is supplied by the plant's first item: wheat in stage 5 costs one
    // "farming:seed_wheat".
    for (const Plant& plant : {Plant{"default:grass_", 5, "default:grass_1"},
                               {"farming:wheat_", 8, "farming:seed_wheat"},
                               {"farming:cotton_", 8, "farming:seed_cotton"}}) {
        const ItemDef* supply = replacements.node_defined(plant.supply);
        for (int stage = 1; stage <= plant.stages; ++stage) {
            const std::string name = plant.name + std::to_string(stage);
            player_can_provide_[name] = plant.supply;
            // Numbers are taken only for nodes that are defined. The supply by name is recorded
            // either way.
            if (supply != nullptr && replacements.node_defined(name))
                same_plant_[content.id(name)] = content.id(plant.supply);
        }
        // The supply also counts as a member of its plant, so a seed just sown and a grown stage
        // pass `same_supply`.
        if (supply != nullptr) same_plant_[content.id(plant.supply)] = content.id(plant.supply);
    }
    player_can_provide_["default:water_source"] = "bucket:bucket_water";
    player_can_provide_["default:river_water_source"] = "bucket:bucket_river_water";
    player_can_provide_["default:lava_source"] = "bucket:bucket_lava";
    player_can_provide_["townweave:mob_workplace_marker"] = "";  // costs nothing, since only villagers need it
    for (const char* use : {"with_breadslice", "toasting_breadslice", "with_toast"})
        player_can_provide_[std::string("homewares:toaster_") + use] = "homewares:toaster";

    enable_use_dirt_as_placeholder();
    enable_doors_open_closed();
}

std::string Substitutes::get_what_player_can_provide(const std::string& wanted) const {
    // Fixed entries go before drops, and an empty one is a valid answer: the node costs nothing.
    if (const auto it = player_can_provide_.find(wanted); it != player_can_provide_.end()) return it->second;
    const ItemDef* def = direct(wanted) ? nullptr : replacements_.node_defined(wanted);
    const std::string* drop = def != nullptr ? single_drop(*def) : nullptr;
    // A drop counts only when the registry knows it. Otherwise the player supplies the wanted node
    // itself.
    return drop != nullptr && content_.find(*drop) != nullptr ? *drop : wanted;
}

bool Substitutes::same_supply(NodeId a, NodeId b) const {
    const auto plant = same_plant_.find(a), other = same_plant_.find(b);
    // Both nodes must be in the table, so two unknown nodes don't match just because neither is
    // found.
    return plant != same_plant_.end() && other != same_plant_.end() && plant->second == other->second;
}

bool Substitutes::comes_with(NodeId below, NodeId wanted) const {
    const std::string& upper = upper_part[below];
    // The upper part is compared with the item supplied for the wanted node, so an upper node that
    // drops something else matches by its drop.
    return !upper.empty() && upper == get_what_player_can_provide(content_.name(wanted));
}

void Substitutes::add_also_acceptable(const std::string& wanted, const std::string& substitute) {
    // Pairs with an undefined node are skipped silently, so callers can pass whole lists without
    // checking them.
    if (direct(wanted) || direct(substitute) || !replacements_.node_defined(wanted) ||
        !replacements_.node_defined(substitute))
        return;
    // Replacements apply to both sides: if dirt is replaced by another node, the substitutes are
    // accepted for that node.
    const NodeId node = replacements_.get_content_id_replaced(wanted);
    const NodeId other = replacements_.get_content_id_replaced(substitute);
    std::vector<NodeId>& accepted = also_acceptable[node];
    // Replacements can turn both names into the same node, or several substitutes into one.
    // Neither case adds an entry, though the wanted node may then keep an empty list.
    if (node != other && std::find(accepted.begin(), accepted.end(), other) == accepted.end())
        accepted.push_back(other);
}

// These pairs work one way: cobble may stay where dirt is wanted, but dirt isn't accepted for
// cobble.
void Substitutes::enable_use_dirt_as_placeholder() {
    for (const char* node : FOR_DIRT) add_also_acceptable("default:dirt", node);
    for (const char* node : FOR_GRASS) add_also_acceptable("default:dirt_with_grass", node);
}

// Accepts open and closed gates in place of each other, and closed doors whether their hinge is on the left ("_a") or
// on the right ("_b"). They are recognised by what they drop: a gate drops its closed form, and both doors drop the
// same item. Grass, which drops dirt, is accepted like a gate.
void Substitutes::enable_doors_open_closed() {
    const std::vector<std::string> names = content_.names();
    for (const std::string& name : names) {
        const ItemDef& def = content_.item(name);
        const std::string* drop = def.type == ItemKind::node ? single_drop(def) : nullptr;
        // A torch in place of another would keep hanging on its old wall.
        if (drop == nullptr || def.paramtype2 == ParamType2::wallmounted) continue;
        // A drop that is itself a node marks a gate, and both directions are added. A door drops
        // an item that isn't a node, so its two forms are found by their endings.
        if (replacements_.node_defined(*drop)) {
            add_also_acceptable(name, *drop);
            add_also_acceptable(*drop, name);
        } else if (name == *drop + "_a" || name == *drop + "_b") {
            // Both forms lead here, so the pairs are offered twice, and `add_also_acceptable`
            // ignores the repetition. If only one form is defined, nothing is added.
            add_also_acceptable(*drop + "_a", *drop + "_b");
            add_also_acceptable(*drop + "_b", *drop + "_a");
        }
    }
}

}  // namespace hearthvale
