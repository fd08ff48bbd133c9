/*
 * Draws a job for the next villager of a house, then creates him and ties him to the places he
 * will use. The draw makes a weighted list from the occupations that suit the building and the
 * workplaces that are still free. Creation initializes the villager, assigns his bed, furniture
 * and workplace, and lists him in the house last. The two halves meet in the metadata of a
 * workplace: assigning it stores its worker there, and the draw passes over a workplace with such
 * an entry.
 */
#include "mods/townweave_folk/homes/spawner.h"

#include <algorithm>
#include <set>

#include "engine/base/facing.h"
#include "mods/folkmind/mind/leisure.h"

namespace hearthvale {
namespace {

// The villager who works at a workplace, as its metadata stores him.
struct WorkData {
    std::string npc_name, occupation;
    bool multiple_npcs = false;
    static void fields(auto& r, auto&& field) {
        field("npc_name", r.npc_name);
        field("occupation", r.occupation);
        field("multiple_npcs", r.multiple_npcs);
    }
};

}  // namespace

Spawner::Job Spawner::determine_npc_occupation(const std::string& building_type,
                                               const std::vector<WorkplaceEntry>& workplaces,
                                               const std::vector<VillagerEntry>& npcs, bool in_village) const {
    const Occupations& occupations = folkmind_.occupations;
    const auto is_near = [](const Occupation& occupation, const WorkplaceEntry& workplace) {
        return std::any_of(occupation.surrounding_building_types.begin(), occupation.surrounding_building_types.end(),
                           [&](const auto& near) { return near.type == workplace.building_type; });
    };
    // This is a set, so the limit of three below counts different occupations, not people.
    std::set<std::string> present;
    for (const VillagerEntry& npc : npcs) present.insert(npc.occupation);
    std::vector<Occupations::Nearby> surrounding;
    for (const WorkplaceEntry& workplace : workplaces)
        if (workplace.surrounding_workplace) surrounding.push_back({workplace.building_type, building_type});
    const std::vector<std::string> names = occupations.get_for_building(building_type, surrounding);

    // A job that is listed several times is drawn more often.
    std::vector<Job> jobs{{Occupations::BASIC_NAME, Value::table()}};
    // The basic occupation already stands in front, and the choice at the end relies on that. In
    // an empty farm without workplaces, where only the farmer fits besides, the loop appends the
    // basic occupation once more and the farmer.
    for (const std::string& name : names) {
        if (name == Occupations::BASIC_NAME || present.contains(name)) continue;
        const Occupation& occupation = *occupations.find(name);
        if (in_village && occupation.needs_title) continue;
        const bool lives_here = !occupation.building_types.empty() && occupation.lives_in(building_type);
        const auto add_all = [&] {  // without the occupations that only have a workplace nearby
            for (const std::string& any : names)
                if (const Occupation& other = *occupations.find(any);
                    other.lives_in(building_type) && !(in_village && other.needs_title))
                    jobs.push_back({any, {}});
        };
        if (lives_here && workplaces.empty()) add_all();
        for (const WorkplaceEntry& workplace : workplaces) {
            if (lives_here) add_all();
            // A workplace in the house suits those who may live there; one outside has to be of a
            // type that the occupation names.
            const bool fits = workplace.surrounding_workplace ? is_near(occupation, workplace) : lives_here;
            if (fits && is_free(workplace)) jobs.push_back({name, to_value(workplace.node_pos)});
        }
    }

    const bool some_work = std::any_of(present.begin(), present.end(),
                                       [](const std::string& name) { return name != Occupations::BASIC_NAME; });
    // With three different occupations present, the whole list is open. Before that, everybody but
    // the first villager gets the basic occupation in front.
    if (some_work && present.size() >= 3) return folkmind_.engine.random.pick(jobs);
    if (!present.empty() || jobs.size() == 1) return jobs.front();
    // The first villager skips the entry in front. If only one free field follows it, the draw is
    // from 1 to 1 and he is sure to get that field.
    return jobs[static_cast<std::size_t>(folkmind_.engine.random.between(1, static_cast<int>(jobs.size()) - 1))];
}

// Looks for the entry that assign_places leaves. A node without metadata counts as free.
bool Spawner::is_free(const WorkplaceEntry& workplace) const {
    const NodeMeta* const meta = folkmind_.engine.map.find_meta(workplace.node_pos);
    return meta == nullptr || meta->text(Locations::WORK_DATA).empty();
}

Creature* Spawner::spawn_npc(const std::string& type, Pos pos, Home& home, const Settler& settler) {
    Creature* const creature = Mobs::creature(folkmind_.engine.objects.add(type, Vec(pos.above())));
    if (creature == nullptr) return nullptr;
    // These counts leave out the newcomer, who is listed only at the end. The first villager of a
    // house is initialized without counts.
    const NpcStats npc_stats = home.npc_stats();
    folkmind_.newcomers.initialize(*creature, home.npcs.empty() ? nullptr : &npc_stats, settler.npc_info);
    const Villager& he = *FolkMind::villager(*creature);
    if (he.age == Age::child) give_hours_of_sleep(*creature);
    assign_places(*creature, pos, home, settler);
    const std::string& occupation = settler.npc_info.occupation_name;
    // Gender and age come from the finished villager, because the settler's information may leave
    // them open, as the spawn egg does.
    home.npcs.push_back({.name = type,
                         .id = he.npc_id,
                         .gender = he.gender,
                         .age = he.age,
                         .occupation = occupation.empty() ? Occupations::BASIC_NAME : occupation,
                         .workplace = settler.workplace,
                         .born_day = folkmind_.engine.clock.day_count(),
                         .bed_nr = settler.bed_nr});
    return creature;
}

// Children have no occupation. They wander about, and go to bed and get up at the hours of the basic occupation.
void Spawner::give_hours_of_sleep(Creature& child) const {
    Npc self = folkmind_.npc(child);
    self.set_state_program(program(Wander{}));
    const Occupation* const basic = folkmind_.occupations.find(Occupations::BASIC_NAME);
    if (basic == nullptr) return;
    // An hour is copied with all its entries if one of them uses a bed. From a schedule with the
    // bed at 7 and idling at 12, a child gets only 7.
    for (const auto& [hour, entries] : basic->schedules_entries)
        if (std::any_of(entries.begin(), entries.end(),
                        [](const ProgramCall& entry) { return entry.program_name == UseBed::NAME; }))
            child.change_data<Habits>().schedules.generic[0][hour] = entries;
}

void Spawner::assign_places(Creature& creature, Pos home_plotmarker, Home& home, const Settler& settler) {
    Villager& self = creature.change_data<Villager>();
    Locations& locations = folkmind_.locations;
    const Map& map = folkmind_.engine.map;
    const auto share = [&](const char* type, Pos pos) { locations.add_shared(self, type, type, pos); };
    share(place_type::HOME_PLOTMARKER, home_plotmarker);
    if (home.entrance) {
        share(place_type::HOME_ENTRANCE_DOOR, home.entrance->door);
        share(place_type::HOME_INSIDE, home.entrance->inside);
        share(place_type::HOME_OUTSIDE, home.entrance->outside);
    }

    NodeData& nodes = home.node_data;
    // The planned bed is given by its head, but the house lists the foot, and the facing in param2
    // leads from one to the other: a foot at (3,9,0) that faces (0,0,1) matches the head (3,9,1).
    // The match moves to the front, where it is tried first, and the others keep their order.
    if (settler.bed)
        std::stable_partition(nodes.bed_type.begin(), nodes.bed_type.end(), [&](const NodeEntry& bed) {
            return bed.node_pos + facing_to_dir(map.get(bed.node_pos).param2) == *settler.bed;
        });
    locations.add_owned_accessible_place(self, nodes.bed_type, place_type::BED_PRIMARY);
    // A villager gets a thing of his own only if there are at least as many as beds. One bench for
    // three beds is only shared.
    const auto furnish = [&](std::vector<NodeEntry>& things, const char* own, const char* shared) {
        if (things.size() >= nodes.bed_type.size()) locations.add_owned_accessible_place(self, things, own);
        locations.add_shared_accessible_place(self, things, shared);
    };
    furnish(nodes.sittable_type, place_type::SIT_PRIMARY, place_type::SIT_SHARED);
    furnish(nodes.furnace_type, place_type::FURNACE_PRIMARY, place_type::FURNACE_SHARED);
    furnish(nodes.storage_type, place_type::STORAGE_PRIMARY, place_type::STORAGE_SHARED);

    Pos workplace;
    const Occupation* const occupation = folkmind_.occupations.find(self.occupation_name);
    // Without a position in the settler's value there is no workplace to assign or mark.
    if (occupation == nullptr || !from_value(settler.workplace, workplace)) return;
    locations.add_shared_accessible_place(self, {{.node_pos = workplace}}, place_type::WORKPLACE_PRIMARY,
                                          occupation->walkable_nodes);
    // Marks the workplace as taken, so that is_free rejects it in the next draw.
    const WorkData work{self.npc_name, self.occupation_name, occupation->allow_multiple_npcs_at_workplace};
    folkmind_.engine.map.meta(workplace).set(Locations::WORK_DATA, serialized(work));
}

}  // namespace hearthvale
