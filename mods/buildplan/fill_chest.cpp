// Puts goods into the chests of new buildings.
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/world/map.h"
#include "mods/buildplan/buildplan.h"

namespace hearthvale {
namespace {

// One kind of goods and where it may turn up. An item can have several rows with different odds,
// like the books, and each row is drawn on its own.
struct LootRow {
    const char* item;
    // Goods are added if a random number from 1 to `random_chest_probability_factor` is lower than `chance`. This is
    // tried `repeats` times.
    int chance;
    // A successful try puts in between 1 and this many, both included.
    int max_amount;
    int repeats;
    // Separated by single spaces and compared as whole words by has_tag().
    std::string_view tags;  // the kinds of storage and the types of buildings in which the item is found
};
// The rows are tried in this order with one series of random numbers, so adding or moving a row
// changes the goods that later rows and later chests get.
constexpr LootRow LOOT[] = {
    {"default:goldblock", 90, 99, 4, "wreck"},
    {"default:diamondblock", 80, 10, 2, "wreck"},
    {"default:copperblock", 95, 99, 5, "wreck"},
    {"default:tinblock", 95, 99, 5, "wreck"},
    {"default:bronzeblock", 95, 99, 5, "wreck"},
    {"default:mese", 70, 60, 2, "wreck"},
    {"default:steel_ingot", 80, 99, 3, "wreck"},
    {"default:copper_ingot", 80, 99, 5, "wreck"},
    {"default:tin_ingot", 80, 99, 4, "wreck"},
    {"default:bronze_ingot", 90, 99, 4, "wreck"},
    {"default:diamond", 90, 99, 2, "wreck"},
    {"default:mese_crystal", 90, 99, 2, "wreck"},

    {"default:pick_stone", 10, 1, 3, "chest_default farm_tiny farm_full shed lumberjack hut chest_work"},
    {"default:pick_steel", 5, 1, 2, "chest_default forge"},
    {"default:pick_mese", 2, 1, 2, "chest_default forge lumberjack"},
    {"default:shovel_stone", 5, 1, 3, "chest_default farm_tiny farm_full shed lumberjack hut chest_work"},
    {"default:shovel_steel", 5, 1, 2, "chest_default forge"},
    {"default:axe_stone", 5, 1, 3, "chest_default farm_tiny farm_full chest_work lumberjack"},
    {"default:axe_steel", 5, 1, 2, "chest_default forge lumberjack"},
    {"default:sword_wood", 1, 1, 3, "chest_default guard ship"},
    {"default:sword_stone", 1, 1, 3, "chest_default guard"},
    {"default:sword_steel", 1, 1, 3, "chest_default forge guard ship"},
    {"default:stick", 20, 40, 2, "chest_default church library chest_private shelf shed lumberjack hut ship"},
    {"default:torch", 50, 10, 4, "chest_default church library chest_private shelf shed lumberjack hut ship"},
    {"default:book", 60, 1, 1, "chest_default church library ship"},
    {"default:book", 90, 1, 12, "chest_default chest_bookshelf ship"},
    {"default:paper", 60, 6, 4, "chest_default church library ship"},
    {"default:apple", 50, 10, 2, "chest_default chest_storage chest_private shelf ship"},
    {"default:ladder", 20, 1, 2, "chest_default church library shed lumberjack hut ship"},
    {"default:coal_lump", 80, 30, 1, "chest_default forge shed lumberjack hut ship"},
    {"default:steel_ingot", 30, 4, 2, "chest_default forge ship"},
    {"default:mese_crystal_fragment", 10, 3, 1, "chest_default forge chest_storage ship"},
    {"bucket:bucket_empty", 10, 3, 2, "chest_default chest_work forge shed hut ship"},
    {"bucket:bucket_water", 5, 3, 2, "chest_default chest_work forge"},
    {"bucket:bucket_lava", 3, 3, 2, "chest_default forge"},
    {"wool:white", 60, 8, 2, "chest_default church library ship"},
    {"farming:string", 60, 5, 2, "chest_default church library chest_work shelf chest_storage ship"},
    {"carts:cart", 80, 1, 2, "chest_default miner"},
    {"cottages:anvil", 80, 1, 2, "chest_default forge"},
    {"farming:hoe_stone", 80, 1, 2, "chest_default farm_tiny farm_full chest_work"},
    {"screwdriver:screwdriver", 80, 1, 1, "chest_default chest_work"},
};

// Links a node to its tag in the loot table and to the inventory list that receives the goods.
struct StorageKind {
    const char* node;
    const char* kind;
    const char* list;
    // Used for drawing slots only when the chest is already in use. A new chest gives the real
    // size of its list, and a different number here would lead to other slots.
    int slots;
    bool by_building;  // also holds the items for the type of its building
};
constexpr StorageKind STORAGES[] = {
    {"default:bookshelf", "chest_bookshelf", "books", 16, false},
    {"default:chest", "chest_default", "main", 32, true},
    {"cottages:shelf", "shelf", "main", 24, false},
    {"cottages:chest_work", "chest_work", "main", 32, true},
    {"cottages:chest_storage", "chest_storage", "main", 32, false},
    {"cottages:chest_private", "chest_private", "main", 32, false},
};

// Looks for a whole word in a list separated by spaces.
bool has_tag(std::string_view tags, std::string_view tag) {
    // An empty tag, as for a building without a type, would otherwise match an empty list.
    if (tag.empty()) return false;
    // A hit inside a longer word doesn't end the search. For "shelf" in "chest_bookshelf ship" the
    // hit at 10 follows a k, so the search goes on from 11 and finds nothing.
    for (std::size_t at = tags.find(tag); at != std::string_view::npos; at = tags.find(tag, at + 1)) {
        const std::size_t end = at + tag.size();
        if ((at == 0 || tags[at - 1] == ' ') && (end == tags.size() || tags[end] == ' ')) return true;
    }
    return false;
}

}  // namespace

// Chooses the kind of storage by the node's name, makes sure that a new chest has an inventory and
// then tries each fitting row of the table. `random` is shared with the other chests of the
// building.
void BuildPlan::fill_chest_random(const ExtraCalls::Chest& chest, Random& random) const {
    const std::string& name = chest.typ_name.empty() ? engine_.content.name(chest.typ) : chest.typ_name;
    // A node that isn't in STORAGES only gets the items for the type of its building.
    StorageKind storage{"", chest.building.c_str(), "main", 32, false};
    for (const StorageKind& known : STORAGES)
        if (name == known.node) storage = known;
    const std::string place = name + " at " + position_text(chest.pos);
    // The node is neither known nor part of a building with a type, so no row could fit.
    if (storage.kind[0] == '\0') {
        engine_.log.error("[buildplan, fill_chest] ERROR: UNKOWN typ for chest at " + place);
        return;
    }

    // Stays null for a chest in use, which later means drawing without storing.
    Inventory* inventory = nullptr;
    const auto& construct = engine_.map.def(chest.pos).on_construct;
    if (!chest.used) {
        inventory = &engine_.map.meta(chest.pos).inventory();
        // A node may stand there without its lists. They are created by its own callback, which
        // isn't called here if there are lists already.
        if (inventory->lists().empty() && construct) construct(chest.pos);
        if (inventory->lists().empty()) {
            engine_.log.error(
                "[buildplan, fill_chest] ERROR: Failed to get inventory for filling of chest-like item at " + place);
            return;
        }
        storage.slots = inventory->size(storage.list);
    }
    // A chest that is already in use gets nothing, but the random numbers are drawn all the same, so that the chests
    // after it don't depend on it.
    for (const LootRow& row : LOOT) {
        // Items that the game doesn't have are passed over before a number is drawn. With 0 slots
        // there would be no slot to draw.
        if (engine_.content.find(row.item) == nullptr || storage.slots == 0 ||
            !(has_tag(row.tags, storage.kind) || (storage.by_building && has_tag(row.tags, chest.building))))
            continue;
        for (int i = 0; i < row.repeats; ++i) {
            // With a chance of 10 the numbers 1 to 9 lead to goods, and 10 or more don't.
            if (row.chance <= random.between(1, random_chest_probability_factor)) continue;
            // Slot and amount are drawn in separate statements, because C++ doesn't fix the order
            // in which the arguments of one call are evaluated.
            const int slot = random.between(1, storage.slots);
            const int amount = random.between(1, row.max_amount);
            // Replaces what an earlier try put into the same slot, so a chest can end up with
            // fewer stacks than successful tries.
            if (inventory != nullptr) inventory->set(storage.list, slot, ItemStack(row.item, amount));
        }
    }
    if (inventory != nullptr && construct) construct(chest.pos);  // bookshelves update their infotext
}

void BuildPlan::fill_chests(const std::vector<ExtraCalls::Chest>& chests) const {
    // Without a first chest there is no position to start the random numbers from.
    if (chests.empty()) return;
    const Pos first = chests.front().pos;
    // The same place gives the same goods each time. The product is formed in 64 bits so that it
    // can't overflow, and a negative one wraps round in the conversion, which is well defined: x
    // -3 and y 9 give 2^64 - 27.
    Random random(static_cast<std::uint64_t>(std::int64_t{first.x} * first.y));
    // One generator serves all chests in turn, so their order decides what each of them gets.
    for (const ExtraCalls::Chest& chest : chests) fill_chest_random(chest, random);
}

}  // namespace hearthvale
