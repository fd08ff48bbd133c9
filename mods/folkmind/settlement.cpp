/*
 * Turns the plot markers of village buildings into spawners that fill each house one villager at a
 * time. The state of a house is kept in its marker's metadata: adapting writes the area, entrance,
 * usable nodes and number of villagers there and sets "replaced" last. From then on the marker's
 * timer brings villagers until that number is reached, and each is given a home, work and somebody
 * to visit. All markers share turns_, which makes them wait for one another. A chat command
 * empties the records so that a marker is adapted afresh.
 */
#include "mods/folkmind/settlement.h"

#include <algorithm>

#include "engine/play/chat.h"
#include "engine/world/block_actions.h"
#include "mods/folkmind/kept_data.h"

namespace hearthvale {
namespace {

constexpr const char* PLOTMARKER = "townweave:plotmarker";
constexpr int SPAWN_DELAY = 10;    // seconds, at most, from one villager to the next
constexpr int NEIGHBOURHOOD = 40;  // so far around a plot live its neighbours
constexpr double RESTORED = 1000;  // and at most so far around a player markers are restored

}  // namespace

Settlement::Settlement(FolkMind& folkmind, TownWeave& townweave, std::string npc)
    : folkmind_(folkmind),
      engine_(folkmind.engine),
      townweave_(townweave),
      markers_(engine_.map, folkmind.locations, townweave.houses),
      npc_(std::move(npc)) {
    engine_.content.override_item(PLOTMARKER, [this](ItemDef& marker) {
        marker.walkable = false;
        marker.on_timer = [this](Pos pos, double) {
            // One timer serves both stages, and "replaced" tells which one the marker is in.
            is_adapted(pos) ? spawn_npc_on_plotmarker(pos) : adapt_townweave_plotmarker(pos);
            // The timer doesn't repeat by itself: whoever needs another call starts it again.
            return false;
        };
    });
    // Comes back to markers whose adapting broke off, for instance because their surroundings
    // weren't loaded. Those already adapted return at once.
    engine_.actions.add({.label = "Replace townweave:plotmarker with Folkmind auto spawners",
                         .nodenames = {PLOTMARKER},
                         .interval = 10,
                         .action = [this](Pos pos, Node, const ActiveObjects&) {
                             const bool waits = engine_.map.timer_left(pos).has_value();  // for its turn
                             if (!waits) adapt_townweave_plotmarker(pos);
                         }});
    register_restore_plotmarkers();
}

// On false the caller has to stop. The marker's timer is then set to the remaining wait and leads
// back to the same stage.
bool Settlement::has_turn(Pos marker) {
    const double wait = turns_.wait();
    if (wait > 0) engine_.map.start_timer(marker, wait);
    return wait == 0;
}

// ---- What a building has for villagers

bool Settlement::is_adapted(Pos marker) const {
    const NodeMeta* const known = engine_.map.find_meta(marker);
    return known != nullptr && known->text("replaced") == "true";
}

void Settlement::adapt_townweave_plotmarker(Pos marker) {
    if (is_adapted(marker)) return;
    const PlotMarkers::PlotData plot = markers_.get_townweave_building_data(marker);
    const auto& types = Spawner::BUILDING_TYPES;
    // Asked before the turn is, so that markers of buildings without villagers don't queue up with
    // the others.
    if (std::find(types.begin(), types.end(), plot.building_type) == types.end()) return;
    if (!has_turn(marker)) return;

    NodeMeta& meta = engine_.map.meta(marker);
    meta.set("building_type", plot.building_type);
    const VillagePlot& record = *plot.building_pos_data;
    // The village's record takes over the height of the plan, since the height of the house is
    // reckoned from it below.
    if (const int height = plot.building_data->plan.size.y; record.ysize != height)
        townweave_.villages.change(plot.village_id)->plot(plot.plot_nr)->ysize = height;
    keep(meta, "plot_info", record);
    // What is still to be loaded is looked at the next time.
    const auto neighbours = markers_.find_plotmarkers(marker, NEIGHBOURHOOD, true);
    // Leaves "replaced" unset, so the next round starts over and writes the values above again.
    if (!neighbours) return;
    keep(meta, "nearby_plotmarkers", *neighbours);
    keep(meta, "building_pos_data", record);
    // The area begins yoff from the ground and is ysize high: from y 5, with a yoff of -1 and a
    // height of 12, it reaches from 4 to 4 + 12 - 1 = 15.
    Box house = record.area();
    house.min.y += plot.building_data->yoff;
    house.max.y = house.min.y + record.ysize - 1;
    const auto node_data = folkmind_.locations.scan_area_for_usable_nodes(house.min, house.max, marker);
    // A house without beds gets no villagers, but it stays unadapted and is scanned again later.
    if (!node_data || node_data->bed_type.empty()) return;

    keep(meta, "folkmind:area_pos1", house.min);
    keep(meta, "folkmind:area_pos2", house.max);
    keep(meta, "entrance", find_entrance(plot));
    keep(meta, "node_data", *node_data);
    // Empty lists, so that the first spawning finds something to read.
    keep(meta, "npcs", std::vector<VillagerEntry>());
    keep(meta, "npc_stats", NpcStats());
    // Must follow everything that spawning reads, because from here on the timer spawns.
    meta.set("replaced", "true");
    calculate_npc_spawning_on_plotmarker(marker, node_data->bed_type.size());
}

std::optional<Entrance> Settlement::find_entrance(const PlotMarkers::PlotData& plot) const {
    const std::vector<Pos> doors = townweave_.houses.get_front_doors(*plot.building_pos_data);
    const Houses::Way way = townweave_.houses.get_path_from_bed_to_outside(plot.village_id, plot.plot_nr, 1);
    if (doors.empty() || !way) return {};
    const auto inside = std::find(way->begin(), way->end(), doors.front());
    // Counts what is left of the way from the front door's entry on. For a way A, B, C, D, E and
    // the entry C these are three: C is inside, D the door and E outside. For D they are two, and
    // D is door and inside at once. An entry that isn't on the way gives 0 and thus no entrance.
    const auto steps = way->end() - inside;
    if (steps < 2) return {};
    if (steps == 2) return Entrance{*inside, *inside, inside[1]};  // open to the road
    return Entrance{.door = inside[1], .inside = *inside, .outside = inside[2]};
}

void Settlement::calculate_npc_spawning_on_plotmarker(Pos marker, std::size_t beds) {
    NodeMeta& meta = engine_.map.meta(marker);
    // One villager for two beds, rounded down, but at least one: five beds give two, and a single
    // bed gives one.
    meta.set("npc_count", std::max(1, static_cast<int>(beds) / 2));
    meta.set("spawned_npc_count", 0.0);
    start_timer(marker);
}

void Settlement::start_timer(Pos marker) { engine_.map.start_timer(marker, engine_.random.between(1, SPAWN_DELAY)); }

// ---- Who lives there

void Settlement::spawn_npc_on_plotmarker(Pos marker) {
    // Brings at most one villager per call and starts the timer again until the house is full. A
    // failed attempt isn't counted and is simply repeated later.
    NodeMeta& meta = engine_.map.meta(marker);
    const int count = meta.integer("npc_count"), spawned = meta.integer("spawned_npc_count");
    // A full house starts no timer, so its marker falls silent here.
    if (spawned >= count || !has_turn(marker)) return;
    // A copy of the records. It is written back only after a villager has come, and without that
    // the next one could be given the same bed.
    Home home{.building_type = meta.text("building_type"),
              .entrance = read<std::optional<Entrance>>(meta, "entrance"),
              .node_data = read<NodeData>(meta, "node_data"),
              .npcs = read<std::vector<VillagerEntry>>(meta, "npcs"),
              .npc_stats = read<NpcStats>(meta, "npc_stats")};
    const PlotMarkers::PlotData plot = markers_.get_townweave_building_data(marker);
    const NpcInfo npc_info = choose_npc(plot, home);
    if (Creature* const creature = folkmind_.spawner.spawn_npc(npc_, marker, home, npc_info)) {
        Npc he = folkmind_.npc(*creature);
        if (he.villager.age == Age::adult) {  // children play at home
            // Is 0 if he wasn't taken from the village's list of inhabitants.
            const int bed = npc_info.bed_nr.value_or(0);
            find_work(he, marker, plot, townweave_.houses.get_mob_data(plot.village_id, plot.plot_nr, bed));
            find_neighbour(he, marker);
        }
        keep(meta, "npcs", home.npcs);
        keep(meta, "npc_stats", home.npc_stats);
        meta.set("spawned_npc_count", spawned + 1);
        if (spawned + 1 >= count) return;
    }
    start_timer(marker);
}

// Draws an occupation, gender and age, and then looks for the free inhabitant on the village's
// list who fits them best. If there is one, his own gender, age, name and bed replace what was
// drawn, even where they don't fit.
NpcInfo Settlement::choose_npc(const PlotMarkers::PlotData& plot, const Home& home) const {
    const Spawner::Job job =
        folkmind_.spawner.determine_npc_occupation(home.building_type, home.node_data.workplace_type, home.npcs);
    const auto [gender, age] = folkmind_.draw_gender_and_age(home.npcs.empty() ? nullptr : &home.npc_stats);
    NpcInfo npc_info{
        .occupation_name = job.name, .occupation_workplace_pos = job.workplace, .gender = gender, .age = age};
    if (plot.building_pos_data == nullptr) return npc_info;

    int best = 0;  // 1: somebody is left, 2: of that age, 3: and of that gender
    for (const Inhabitant& inhabitant : plot.building_pos_data->beds) {
        // His bed is already slept in, so he lives here already.
        if (std::any_of(home.npcs.begin(), home.npcs.end(),
                        [&](const VillagerEntry& npc) { return npc.bed_nr == inhabitant.bnr; }))
            continue;
        const Gender his_gender = inhabitant.gender == Inhabitant::Gender::m ? Gender::male : Gender::female;
        const Age his_age = inhabitant.generation == Inhabitant::CHILD ? Age::child : Age::adult;
        // If a grown woman was drawn, a child rates 1, a man 2 and a woman 3.
        const int fits = his_age != age ? 1 : his_gender != gender ? 2 : 3;
        // Among equals the first on the list stays.
        if (fits <= best) continue;
        best = fits;
        npc_info.gender = his_gender;
        npc_info.age = his_age;
        npc_info.name = inhabitant.first_name;
        npc_info.bed_nr = inhabitant.bnr;
        npc_info.bed = inhabitant.pos;
    }
    return npc_info;
}

// The way back is searched too, since a way that leads there need not lead home again, and he
// would be stranded.
bool Settlement::goes_to(Npc& self, Pos from, const Place& place) const {
    const Walker walker = self.body.walker();
    const auto leads = [&](Pos a, Pos b) { return a == b || !folkmind_.pathfinder.find_path(a, b, walker).empty(); };
    return leads(from, place.access_node) && leads(place.access_node, from);
}

// Who has no workplace from his occupation works where the village says, if a way leads there, and otherwise at home:
// at an oven, at a chest, or where his house has a workplace.
void Settlement::find_work(Npc& self, Pos marker, const PlotMarkers::PlotData& plot,
                           const Inhabitant* inhabitant) const {
    constexpr const char* WORK = place_type::WORKPLACE_PRIMARY;
    Villager& villager = self.villager;
    if (!Locations::get_by_type(villager, WORK).empty()) return;

    const Village* const village = townweave_.villages.find(plot.village_id);
    if (inhabitant != nullptr && village != nullptr && inhabitant->workplace)
        if (const VillagePlot* const work = village->plot(inhabitant->works_at.value_or(0))) {
            // Workplaces are listed in the building's plan, so they have to be turned into
            // positions in the world with the plot he works at.
            const auto& workplaces = townweave_.buildings.dwelling(work->btype).workplace_list;
            // Workplaces count from 1. A 0 wraps round to the largest number and so fails the
            // comparison below, as does one beyond the list.
            const auto number = static_cast<std::size_t>(*inhabitant->workplace) - 1;
            if (number < workplaces.size()) {
                const Pos pos = townweave_.houses.transform_coordinates(*work, workplaces[number]).pos;
                if (folkmind_.locations.add_shared_accessible_place(villager, pos, WORK) &&
                    goes_to(self, marker, villager.places_map[WORK]))
                    return;
                // The place was noted before the way was tried, as goes_to() needs its access
                // node. It has to go again, or he would keep a workplace he can't reach.
                villager.places_map.erase(WORK);
            }
        }
    for (const char* type : {"furnace", "storage"})
        if (const auto places = Locations::get_by_type(villager, type); !places.empty()) {
            // A copy under a second name: the oven or chest also stays listed as what it is. Its
            // type must change too, or it wouldn't be found as a workplace.
            villager.places_map[WORK] = places.front();
            villager.places_map[WORK].type = WORK;
            return;
        }
    // The last resort, for which no way is tried.
    if (plot.building_pos_data != nullptr && !plot.building_pos_data->workplaces.empty())
        folkmind_.locations.add_shared_accessible_place(villager, plot.building_pos_data->workplaces.front().pos, WORK);
}

// Whom he goes to see.
void Settlement::find_neighbour(Npc& self, Pos marker) const {
    constexpr const char* VISIT = place_type::SCHEDULE_TARGET;
    constexpr int TRIES = 5;
    Locations& locations = folkmind_.locations;
    std::vector<Pos> neighbours = locations.find_node_nearby(marker, locations.nodes.plotmarker, NEIGHBOURHOOD, 1);
    // The search finds his own marker as well, and he isn't to visit himself.
    std::erase(neighbours, marker);
    // Trying a way means two searches for a path, so it ends after five draws. The same neighbour
    // can be drawn more than once.
    for (int i = 0; i < TRIES && !neighbours.empty(); ++i) {
        if (locations.add_shared_accessible_place(self.villager, self.random.pick(neighbours), VISIT) &&
            goes_to(self, marker, self.villager.places_map[VISIT]))
            return;
        // Otherwise the last one tried would remain as a goal without a way.
        self.villager.places_map.erase(VISIT);
    }
}

// ---- Starting anew

void Settlement::register_restore_plotmarkers() {
    engine_.chat.add(
        {.name = "restore_plotmarkers",
         .params = "<radius>",
         .description =
             "Replaces all folkmind:plotmarker_auto_spawner with townweave:plotmarker in the specified radius.",
         .privs = {"server"},
         .func = [this](const std::string& player, const std::string& parameter) -> std::string {
             const auto radius = parse_number(parameter);
             if (!radius)
                 return "Need to enter a radius as an integer number. Ex. /restore_plotmarkers 10 for a radius of 10";
             // A negative radius becomes 0, and a huge one is cut to 1000.
             const double side = std::clamp(*radius, 0.0, RESTORED);
             // The height is fixed at 5 up and down, whatever the radius: with 10 at y 9, it
             // covers y 4 to 14.
             const Vec here = engine_.players.find(player)->position(), far(side, 5, side);
             const std::vector<Pos> markers =
                 engine_.map.find_under_air({node_at(here - far), node_at(here + far)}, {PLOTMARKER});
             engine_.chat.send(player, "Found " + std::to_string(markers.size()) + " nodes to replace...");
             if (markers.empty()) return "";
             for (const Pos& marker : markers) restore(marker);
             return "Finished replacement of " + std::to_string(markers.size()) + " auto-spawners successfully";
         }});
}

// Frees the workplaces and usable nodes that the records name and only then empties the records,
// for afterwards nobody could tell which nodes they were. Villagers who have already come aren't
// removed.
void Settlement::restore(Pos marker) {
    NodeMeta& meta = engine_.map.meta(marker);
    Pos workplace;
    for (const VillagerEntry& npc : read<std::vector<VillagerEntry>>(meta, "npcs"))
        if (from_value(npc.workplace, workplace)) engine_.map.meta(workplace).set(Locations::WORK_DATA, "");
    folkmind_.locations.clear_metadata_usable_nodes_in_area(read<NodeData>(meta, "node_data"));
    for (const char* key : {"node_data", "npcs", "npc_stats"}) meta.set(key, "");
    // With this the marker counts as not adapted, and the next round of the block action takes it
    // up again.
    meta.set("replaced", "false");
}

}  // namespace hearthvale
