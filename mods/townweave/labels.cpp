/*
 * Writes onto beds and workplaces whose they are, as a text to read and as numbers that lead back
 * to the stored inhabitant. `prepare_metadata` does this for the nodes of a village that lie in a
 * given box, and a load action calls it for single nodes in land stored before. The village's
 * plots are the source; the metadata is a copy that has to be written again when the people
 * change.
 */
#include "mods/townweave/labels.h"

#include <map>

#include "engine/base/facing.h"
#include "engine/world/block_actions.h"
#include "engine/world/map.h"
#include "mods/player_api/rest.h"

namespace hearthvale {
namespace {

const NodeSet WORKPLACES{"townweave:mob_workplace_marker"};

std::vector<std::string> halves_of_beds(Registry& content) {
    // Beds are recognised by their `rest` field and not by name, so they must be registered before
    // `Labels` is built.
    const ItemField<Rest> rest(content, "rest");
    std::vector<std::string> names;
    for (const std::string& name : content.names())
        if (const Rest::On on = rest[content.item(name)].on; on == Rest::On::bed_foot || on == Rest::On::bed_head)
            names.push_back(name);
    return names;
}

}  // namespace

Labels::Labels(Engine& engine, const VillageStore& villages, const Buildings& buildings, const Houses& houses)
    : engine_(engine), buildings_(buildings), houses_(houses), beds_(halves_of_beds(engine.content)) {
    // In older worlds, beds and workplaces were built without labels. They get them when their land is loaded.
    std::vector<std::string> nodes = beds_.names();
    nodes.push_back(WORKPLACES.names().front());
    engine.actions.add(LoadAction{.name = "townweave:label",
                                  .label = "Label beds and workplaces",
                                  .nodenames = nodes,
                                  .only_stored_before = true,
                                  .action = [this, &villages](Pos pos, Node) {
                                      // `villages` is captured by reference, so the store must
                                      // exist as long as the action can run.
                                      for (const Village* village : villages.around(pos))
                                          prepare_metadata(*village, {pos, pos});
                                  }});
}

void Labels::prepare_metadata(const Village& village, const Box& part) const {
    label_beds(village, part);
    label_workplaces(village, part);
}

// Returns nullptr when the position holds something other than `nodes`, so that no label lands on
// a node that has replaced a bed. `meta` must come before `get`, which needs the land loaded.
NodeMeta* Labels::meta_of(Pos pos, const NodeSet& nodes) const {
    NodeMeta& meta = engine_.map.meta(pos);  // loads the land if it is stored
    return nodes.table(engine_.content)[engine_.map.get(pos).id] != 0 ? &meta : nullptr;
}

void Labels::label_beds(const Village& village, const Box& part) const {
    for (int plot_nr = 1; const VillagePlot* plot = village.plot(plot_nr); ++plot_nr)
        for (const Inhabitant& bed : plot->beds) {
            const auto label = [&](Pos pos) {
                // Each half is tested by itself, as `part` may contain just one. Land outside
                // `part` isn't loaded for it.
                NodeMeta* meta = part.contains(pos) ? meta_of(pos, beds_) : nullptr;
                if (meta != nullptr) meta->set("infotext", "Bed of " + mob_get_full_name(&bed, plot->inhabitant(1)));
                return meta;
            };
            // `pos` is the head, so the foot lies one step against the bed's direction. It gets
            // the text but not the numbers.
            label(bed.pos - facing_to_dir(bed.p2));
            if (NodeMeta* head = label(bed.pos)) {
                head->set("village_id", village.id());
                head->set("plot_nr", plot_nr);
                head->set("bed_nr", bed.bnr);
            }
        }
}

void Labels::label_workplaces(const Village& village, const Box& part) const {
    struct Home {
        int plot_nr;
        const Inhabitant* person;
    };
    // People may work on another plot than their own, so all homes are gathered first. A baker in
    // plot 5 with workplace 1 on plot 2 is found under {2, 1}, with 5 as his home.
    std::map<std::pair<int, int>, Home> workers;  // by the numbers of plot and workplace
    for (int nr = 1; const VillagePlot* plot = village.plot(nr); ++nr)
        for (const Inhabitant& bed : plot->beds)
            if (bed.works_at && bed.workplace) workers[{*bed.works_at, *bed.workplace}] = {nr, &bed};
    for (int plot_nr = 1; const VillagePlot* plot = village.plot(plot_nr); ++plot_nr) {
        int number = 0;
        for (const BuildingRecord::Bed& workplace : buildings_.dwelling(plot->btype).workplace_list) {
            // Counted before anything is skipped, so that workplaces outside `part` keep their
            // numbers too.
            ++number;
            const Pos pos = houses_.transform_coordinates(*plot, workplace.pos);
            NodeMeta* meta = part.contains(pos) ? meta_of(pos, WORKPLACES) : nullptr;
            if (meta == nullptr) continue;
            const auto worker = workers.find({plot_nr, number});
            // Nobody works here, so whatever an earlier label left is emptied.
            if (worker == workers.end()) {
                for (const char* key : {"infotext", "village_id", "plot_nr", "workplace_nr", "lives_at", "bed_nr"})
                    meta->set(key, "");
                continue;
            }
            const auto& [lives_at, person] = worker->second;
            // The person is passed as his own `worker`, so that his own title is used even if he
            // isn't the first inhabitant of his house.
            meta->set("infotext", "Workplace of " + mob_get_full_name(person, person));
            meta->set("village_id", village.id());
            meta->set("plot_nr", plot_nr);
            meta->set("workplace_nr", number);
            meta->set("lives_at", lives_at);
            meta->set("bed_nr", person->bnr);
        }
    }
}

}  // namespace hearthvale
