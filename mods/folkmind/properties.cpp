// Programs that don't move him: changes of his own record, and looking for something to do.
#include "mods/folkmind/folkmind.h"
#include "mods/folkmind/instructions.h"
#include "mods/folkmind/programs.h"

namespace hearthvale {
namespace {

// What is set back goes to 0 or false; nothing else can be.
void set_flag(Villager& self, const Value& args) {
    // Setting creates a flag that isn't there yet and takes any kind of value. Resetting an
    // unknown flag doesn't create it, and a flag that holds text keeps it.
    const std::string* const name = args["flag_name"].text();
    const std::string* const action = args["action"].text();
    if (name == nullptr || action == nullptr) return;
    if (*action == "set") {
        self.flags[*name] = args["flag_value"];
    } else if (const auto flag = self.flags.find(*name); *action == "reset" && flag != self.flags.end()) {
        if (flag->second.number()) flag->second = 0;
        if (flag->second.boolean()) flag->second = false;
    }
}

// Properties in the table become instructions that he executes at once, and the rest are written
// straight into his record. A name that matches neither does nothing.
void change(Mind& self, const std::string& property, const Value& args) {
    constexpr struct {
        std::string_view property;
        const char* instruction;
        const char* needs;  // without which nothing happens
    } instructions[] = {
        {"put_item", InventoryPut::NAME, "itemstring"},
        {"put_multiple_items", InventoryPutMultiple::NAME, "itemlist"},
        {"take_item", InventoryTake::NAME, "itemstring"},
        {"trader_status", ChangeTraderStatus::NAME, "status"},
        {"set_trade_list", SetTradeList::NAME, "items"},
    };
    // A call that lacks its needed argument is passed over, so a trader_status without a status
    // keeps the old one.
    for (const auto& row : instructions)
        if (row.property == property && !args[row.needs].is_nothing()) self.execute(row.instruction, args);

    Villager& villager = self.villager;
    if (property == "flag") set_flag(villager, args);
    if (property == "can_receive_gifts") from_value(args["can_receive_gifts"], villager.can_receive_gifts);
    if (property == "enable_gift_items_hints") from_value(args["value"], villager.gift_data.enable_gift_items_hints);
}

}  // namespace

// Takes either one property with its args or a list of such pairs, which are worked through in
// order. The single form wins if it is complete. Entries without a property name are skipped.
void InternalPropertyChange::run(Mind& self) const {
    if (!property.empty() && !args.is_nothing()) return change(self, property, args);
    for (const Value* entry : unknown.listed())
        if (const std::string* const name = (*entry)["property"].text()) change(self, *name, (*entry)["args"]);
}

// One run is one round: search, choose a node, queue what is to be done there, and count. The
// chosen name and the counter live in the process's variables, as the next round needs them.
void NodeQuery::run(Mind& self, FolkMind& folkmind) const {
    // With random counts the limit is drawn anew in every round, so the counter is compared with a
    // fresh number each time.
    const int runs = randomize_execution_count ? self.random.between(min_count, max_count) : count;
    Variables& variables = *self.variables();
    const std::vector<Pos> found =
        folkmind.locations.find_node_nearby(self.body.position(), nodes, range, vertical_range_limit);
    if (found.empty()) {
        for (ProgramCall call : on_not_found_executables) {
            // Cleared so that a fruitless search only queues these calls and leaves his standing
            // program alone.
            call.is_state_program = false;
            self.enqueue_program(call);
        }
    } else {
        constexpr const char* LAST = "last_node_acted_upon";
        const auto name = [&](Pos pos) { return folkmind.engine.map.name(pos); };
        // Stands only if a node like the last one is wanted and none is found any more.
        Pos chosen = found.back();
        if (prefer_last_acted_upon_node && variables.contains(LAST)) {
            // What is remembered is the node's name, not its position: after work on one kind of
            // node, the first one found of the same kind is taken.
            const auto alike = std::find_if(found.begin(), found.end(),
                                            [&](Pos pos) { return variables.get(LAST) == Value(name(pos)); });
            if (alike != found.end()) chosen = *alike;
        } else {
            variables.put(LAST, "");
            chosen = self.random.pick(found);
        }
        variables.set(LAST, name(chosen));
        // Noted among his places before the calls are queued, so that they can refer to the node
        // as the calculated target.
        folkmind.locations.add_shared_accessible_place(self.villager, chosen, place_type::CALCULATED_TARGET,
                                                       walkable_nodes);
        if (const auto calls = on_found_executables.find(name(chosen)); calls != on_found_executables.end())
            for (const ProgramCall& call : calls->second) {
                if (call.is_state_program) self.set_state_program(call);
                self.enqueue(Interrupt::with(call));
            }
    }
    constexpr const char* RUNS = "execution_count";
    // The limit is passed only in the round after the last counted one: with a count of 2, the
    // third round switches to the next program, after having acted as well.
    const double run = variables.get_or_put_if_nil(RUNS, 0).number().value_or(0) + 1;
    variables.set(RUNS, run);
    if (run > runs && state_program_on_finished) self.set_state_program(*state_program_on_finished);
}

void register_programs(FolkMind& folkmind) {
    // Those whose run() takes the FolkMind besides the Mind, such as NodeQuery, get it here, while
    // InternalPropertyChange does without.
    Skills::Named& known = folkmind.skills.programs;
    known.add<Follow>();
    known.add<Idle>();
    known.add<Wander>();
    known.add<WalkToPos>(folkmind);
    known.add<UseBed>(folkmind);
    known.add<UseSittable>(folkmind);
    known.add<InternalPropertyChange>();
    known.add<NodeQuery>(folkmind);
    folkmind.skills.instructions.add<PlanWalk>(folkmind);
    folkmind.skills.instructions.add<ReturnToWay>();
    register_following(folkmind);
    register_idling(folkmind);
    // CompleteUseBed is known only where beds are handled, so it has to be added from there.
    register_resting(folkmind);
}

}  // namespace hearthvale
