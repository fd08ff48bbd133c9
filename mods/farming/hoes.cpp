/*
 * Registers the hoes from a table and lets them till the ground. A use goes from the item's on_use
 * to hoe_on_use, which first checks the ground and the player's rights, then turns the ground into
 * dry soil, plays a sound and wears the tool. An empty result means that nothing was tilled.
 */
#include "engine/engine.h"
#include "engine/play/building.h"
#include "mods/farming/farming.h"

namespace hearthvale {
namespace {

struct Row {
    const char* name;
    const char* description;
    const char* image;
    int max_uses;
    const char* groups;
};
constexpr Row HOES[] = {
    {"farming:hoe_wood", "Wooden Hoe", "farming_tool_woodhoe.png", 30, "hoe 1, flammable 2"},
    {"farming:hoe_stone", "Stone Hoe", "farming_tool_stonehoe.png", 90, "hoe 1"},
    {"farming:hoe_steel", "Steel Hoe", "farming_tool_steelhoe.png", 500, "hoe 1"},
    {"farming:hoe_bronze", "Bronze Hoe", "farming_tool_bronzehoe.png", 220, "hoe 1, not_in_creative_inventory 1"},
    {"farming:hoe_mese", "Mese Hoe", "farming_tool_mesehoe.png", 350, "hoe 1, not_in_creative_inventory 1"},
    {"farming:hoe_diamond", "Diamond Hoe", "farming_tool_diamondhoe.png", 500, "hoe 1, not_in_creative_inventory 1"},
};

}  // namespace

void Farming::register_hoes() {
    for (const Row& row : HOES)
        register_hoe(row.name, {translate(row.description), row.image, row.max_uses, parse_groups(row.groups)});
}

void Farming::register_hoe(const std::string& name, const HoeDef& hoe) {
    ItemDef def;
    def.description = hoe.description;
    def.inventory_image = hoe.inventory_image;
    def.groups = hoe.groups;
    def.sound.breaks = "default_tool_breaks";
    // The number of uses is copied into the callback, which runs long after `hoe` is gone.
    def.on_use = [this, uses = hoe.max_uses](ItemStack stack, Actor user, const Pointed& pointed) {
        return hoe_on_use(std::move(stack), user, pointed, uses);
    };
    engine_.content.register_tool(name, def);
}

std::optional<ItemStack> Farming::hoe_on_use(ItemStack stack, Actor user, const Pointed& pointed, int uses) {
    if (!pointed.is_node()) return {};
    const Pos pos = pointed.under;
    const ItemDef& ground = engine_.map.def(pos);
    // Fields have a soil entry too, so the group has to be exactly 1 to single out ground that
    // isn't tilled yet. Anything but air above it, even a torch, prevents tilling.
    if (ground.group("soil") != 1 || !soil[ground] || engine_.map.get(pos.above()).id != AIR) return {};
    const std::string player = user.name();
    // Neither the ground nor the node in front of the pointed face may be refused to the player.
    // The checks precede the first change, so a refusal costs no wear.
    if (engine_.rules.refuses(pos, player) || engine_.rules.refuses(pointed.above, player)) return {};

    engine_.map.set(pos, engine_.content.id(soil[ground]->dry));
    engine_.feed.play({"default_dig_crumbly", 0.5}, {.at = pos});
    // Wears `stack` in place, so what is returned after the last use is empty.
    engine_.building.wear(stack, ItemStack::wear_of_use(uses), user, pointed.above);
    return stack;
}

}  // namespace hearthvale
