/*
 * Searches the land around the villager, chooses one node, remembers it as his target and queues
 * the programs listed for its name, or those of another list when nothing is found. The variables
 * of the mind carry two things from one run to the next: the name of the last chosen node, and the
 * number of runs, which decides when the finishing program takes over.
 */
#include "mods/folkmind/places/node_query.h"

#include "engine/world/map.h"
#include "mods/folkmind/mind/pace.h"
#include "mods/folkmind/places/locations.h"

namespace hearthvale {

void NodeQuery::run(Mind& self, Locations& locations, const Map& map) const {
    const int runs = randomize_execution_count ? self.random.between(min_count, max_count) : count;
    Variables& variables = *self.variables();
    const std::vector<Pos> found = locations.find_node_nearby(self.body.position(), nodes, range, vertical_range_limit);
    if (found.empty()) {
        for (ProgramCall call : on_not_found_executables) {
            // `call` is a copy, so the list of this program keeps its own flags.
            call.is_state_program = false;
            self.enqueue_program(call);
            // The next hour drops it, as it ends this program.
            self.villager.execution.process_queue.back()->is_of_hour = self.current_process()->is_of_hour;
        }
    } else {
        constexpr const char* LAST = "last_node_acted_upon";
        // This choice stands when the preferred name isn't among the nodes found. The first run
        // has no such name yet and picks at random.
        Pos chosen = found.back();
        if (prefer_last_acted_upon_node && variables.contains(LAST)) {
            const auto alike = std::find_if(found.begin(), found.end(),
                                            [&](Pos pos) { return variables.get(LAST) == Value(map.name(pos)); });
            if (alike != found.end()) chosen = *alike;
        } else {
            variables.put(LAST, "");
            chosen = self.random.pick(found);
        }
        variables.set(LAST, map.name(chosen));
        locations.add_shared_accessible_place(self.villager, chosen, place_type::CALCULATED_TARGET, walkable_nodes);
        if (const auto calls = on_found_executables.find(map.name(chosen)); calls != on_found_executables.end())
            for (const ProgramCall& call : calls->second) {
                if (call.is_state_program) self.set_state_program(call);
                self.enqueue(Interrupt::with(call));
            }
    }
    constexpr const char* RUNS = "execution_count";
    // With a `count` of 2, runs 1 and 2 pass, and run 3 is the first to set the finishing program.
    const double run = variables.get_or_put_if_nil(RUNS, 0).number().value_or(0) + 1;
    variables.set(RUNS, run);
    if (run > runs && state_program_on_finished) self.set_state_program(*state_program_on_finished);
}

void register_node_query(Skills& skills, Locations& locations, const Map& map) {
    skills.programs.add<NodeQuery>(locations, map);
}

}  // namespace hearthvale
