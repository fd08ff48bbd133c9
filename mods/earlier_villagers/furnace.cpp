#include "mods/earlier_villagers/furnace.h"

#include "engine/content/recipes.h"
#include "mods/folkmind/folkmind.h"
#include "mods/folkmind/hands/exchange.h"
#include "mods/folkmind/mind/pace.h"
#include "mods/folkmind/ways/walking.h"

namespace hearthvale {
namespace {

// The villager uses the first of these fuels that he has.
constexpr const char* FUELS[] = {"default:leaves",      "default:pine_needles", "default:tree",
                                 "default:acacia_tree", "default:aspen_tree",   "default:jungletree",
                                 "default:pine_tree",   "default:coalblock",    "farming:straw"};

// The variable of the process that says whether the villager's goods were put into the furnace.
constexpr const char* IS_IN = "folkmind:use_furnace:is_in";

// An instruction that takes the cooked goods out of the furnace. It takes nothing when the villager's goods weren't put
// in, since the furnace may then hold the goods of somebody else.
struct TakeCooked : TakeItem {
    static constexpr const char* NAME = "folkmind:use_furnace:take";
    void run(Mind& self, FolkMind& folkmind) const {
        const Variables* const variables = self.variables();
        if (variables != nullptr && variables->get(IS_IN) == Value(true)) TakeItem::run(self, folkmind.engine);
        if (pos && self.villager.npc_state.movement.place == node_at(*pos)) self.body.leave_place();
    }
};

}  // namespace

Value UseFurnace::run(Mind& self, FolkMind& folkmind) const {
    const auto place = folkmind.destinations.get_pos_argument(self, pos);
    if (!place) return {};
    const Recipes& recipes = folkmind.engine.recipes;
    const Cooked cooked = recipes.cook({item.name});
    const ItemStack* const goods = inventory_contains(self.villager, item.name);
    if (cooked.seconds <= 0 || goods == nullptr || goods->count < item.count) return false;

    const auto fuel = std::find_if(std::begin(FUELS), std::end(FUELS), [&](const char* name) {
        return inventory_contains(self.villager, name) != nullptr && recipes.fuel({name}).seconds > 0;
    });
    if (fuel == std::end(FUELS)) return false;
    const double burns = recipes.fuel({*fuel}).seconds, cooks = cooked.seconds * item.count;
    if (cooks > burns * inventory_contains(self.villager, *fuel)->count) return cooked.seconds - burns;

    const Pos furnace = node_at(place->pos);
    if (enable_usage_marking) folkmind.resting.reserve(self, furnace);
    const auto in = [&](const char* list, const std::string& name, int count) {
        return ExternalInventory{.pos = place->pos, .inv_list = list, .item_name = name, .count = count};
    };
    self.execute(PutItem{in("fuel", *fuel, static_cast<int>(std::ceil(cooks / burns)))});
    self.enqueue(PutItem{in("src", item.name, item.count), true}, IS_IN);
    self.enqueue(SetInstructionInterval{.interval = cooks, .freeze = freeze.value_or(false)});
    self.enqueue(SetInstructionInterval{.interval = 1, .freeze = true});
    if (freeze == false) {
        const Pos beside = folkmind.locations.find_orthogonal_accessible_node(furnace).value_or(furnace);
        self.enqueue(Interrupt::with(program(WalkToPos{.end_pos = to_value(beside)})));
    }
    self.enqueue(TakeCooked{in("dst", cooked.result.name, item.count)});
    return true;
}

void register_furnace(FolkMind& folkmind) {
    folkmind.skills.programs.add<UseFurnace>(folkmind);
    folkmind.skills.instructions.add<TakeCooked>(folkmind);
}

}  // namespace hearthvale
