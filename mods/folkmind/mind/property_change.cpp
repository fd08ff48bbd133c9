/*
 * Turns a request to change the villager's record into an instruction or a direct write. Items and
 * trade go through execute(), so the work is left to their instructions, while flags and gift
 * settings are written here. A property that matches no name changes nothing.
 */
#include "mods/folkmind/mind/property_change.h"

#include "mods/folkmind/hands/inventory.h"
#include "mods/folkmind/trade/offers.h"

namespace hearthvale {
namespace {

// Sets or resets a flag. A reset turns numbers into 0 and truth values into false, and leaves other values as they are.
void set_flag(Villager& self, const Value& args) {
    const std::string* const name = args["flag_name"].text();
    const std::string* const action = args["action"].text();
    if (name == nullptr || action == nullptr) return;
    if (*action == "set") {
        self.flags[*name] = args["flag_value"];
    } else if (const auto flag = self.flags.find(*name); *action == "reset" && flag != self.flags.end()) {
        // Only a flag that exists gets here, so a reset never creates one.
        if (flag->second.number()) flag->second = 0;
        if (flag->second.boolean()) flag->second = false;
    }
}

void change(Mind& self, const std::string& property, const Value& args) {
    constexpr struct {
        std::string_view property;
        const char* instruction;
        const char* needs;  // the argument without which nothing happens
    } instructions[] = {
        {"put_item", InventoryPut::NAME, "itemstring"},
        {"put_multiple_items", InventoryPutMultiple::NAME, "itemlist"},
        {"take_item", InventoryTake::NAME, "itemstring"},
        {"trader_status", ChangeTraderStatus::NAME, "status"},
        {"set_trade_list", SetTradeList::NAME, "items"},
    };
    // The needed argument is checked before the call, so a `trader_status` without a `status`
    // never reaches its instruction.
    for (const auto& row : instructions)
        if (row.property == property && !args[row.needs].is_nothing()) self.execute(row.instruction, args);

    Villager& villager = self.villager;
    if (property == "flag") set_flag(villager, args);
    if (property == "can_receive_gifts") from_value(args["can_receive_gifts"], villager.can_receive_gifts);
    if (property == "enable_gift_items_hints") from_value(args["value"], villager.gift_data.enable_gift_items_hints);
}

}  // namespace

void InternalPropertyChange::run(Mind& self) const {
    // A single change needs both fields and takes precedence over a list. Otherwise the listed
    // entries are applied one after the other, so a later one works on what the earlier ones left.
    // Entries whose `property` isn't a text are passed over.
    if (!property.empty() && !args.is_nothing()) return change(self, property, args);
    for (const Value* entry : unknown.listed())
        if (const std::string* const name = (*entry)["property"].text()) change(self, *name, (*entry)["args"]);
}

void register_property_change(Skills& skills) { skills.programs.add<InternalPropertyChange>(); }

}  // namespace hearthvale
