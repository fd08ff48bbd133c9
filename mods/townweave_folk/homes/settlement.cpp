/*
 * Turns the plot markers of villages into homes that fill with villagers one after another. A
 * block action looks for markers that aren't adapted yet and stores with each a record of its
 * house; from then on the marker's timer brings one villager per run, until the planned number is
 * reached. The list of people is kept in the village's record of the plot, while the rest is in
 * the marker's metadata. Adapting and spawning share one work limiter and retry by timer when it
 * isn't their turn. Restoring empties both records, after which the block action can adapt the
 * marker again.
 */
#include "mods/townweave_folk/homes/settlement.h"

#include <algorithm>

#include "engine/world/block_actions.h"
#include "mods/townweave_folk/homes/kept_record.h"

namespace hearthvale {
namespace {

constexpr const char* PLOTMARKER = "townweave:plotmarker";
constexpr const char* PEOPLE = "townweave_folk:npcs";  // key of the list of people in the record of a plot
constexpr int SPAWN_DELAY = 10;                        // the longest timer from one villager to the next, in seconds
constexpr int NEIGHBOURHOOD = 40;                      // nodes around a plot in which its neighbours live

}  // namespace

// The callbacks registered here hold `this`, so the object must neither move nor die while the
// engine can still call them. `markers_` is built from `engine_`, which therefore has to be
// declared before it in the class.
Settlement::Settlement(FolkMind& folkmind, TownWeave& townweave, Spawner& spawner, std::string npc)
    : folkmind_(folkmind),
      engine_(folkmind.engine),
      townweave_(townweave),
      spawner_(spawner),
      markers_(engine_.map, folkmind.locations, townweave.houses),
      npc_(std::move(npc)) {
    engine_.content.override_item(PLOTMARKER, [this](ItemDef& marker) {
        marker.walkable = false;
        marker.on_timer = [this](Pos pos, double) {
            // One timer serves both stages. Before the marker is adapted it repeats an attempt
            // that had to wait for its turn; afterwards it brings the next villager.
            is_adapted(pos) ? spawn_npc_on_plotmarker(pos) : adapt_townweave_plotmarker(pos);
            return false;
        };
    });
    engine_.actions.add({.label = "Replace townweave:plotmarker with Folkmind auto spawners",
                         .nodenames = {PLOTMARKER},
                         .interval = 10,
                         .action = [this](Pos pos, Node, int) {
                             if (is_adapted(pos)) return take_over_people(pos);
                             const bool waits = engine_.map.timer_left(pos).has_value();  // until has_turn lets it work
                             if (!waits) adapt_townweave_plotmarker(pos);
                         }});
}

// Asks the limiter whether work may be done now. If not, the marker's timer is set to the
// remaining wait, and on_timer then calls the same method again, so a caller that gets false just
// has to return.
bool Settlement::has_turn(Pos marker) {
    const double wait = work_limiter_.wait();
    if (wait > 0) engine_.map.start_timer(marker, wait);
    return wait == 0;
}

// ---- What a house has for villagers

bool Settlement::is_adapted(Pos marker) const {
    const NodeMeta* const known = engine_.map.find_meta(marker);
    return known != nullptr && known->text("replaced") == "true";
}

// Collects what the house offers and stores it with the marker. The building type is checked
// before has_turn(), so that other buildings don't use up turns. The record is written only after
// both searches have succeeded and a bed was found; until then the marker counts as not adapted
// and is tried again.
void Settlement::adapt_townweave_plotmarker(Pos marker) {
    const PlotMarkers::PlotData plot = markers_.get_townweave_building_data(marker);
    const auto& types = Spawner::BUILDING_TYPES;
    if (std::find(types.begin(), types.end(), plot.building_type) == types.end()) return;
    if (!has_turn(marker)) return;

    // This has to come before the copy below, because the height of the searched area is taken
    // from the copy.
    if (const int height = plot.building_data->plan.size.y; plot.building_pos_data->ysize != height)
        townweave_.villages.change(plot.village_id)->plot(plot.plot_nr)->ysize = height;
    HouseRecord house{.building_type = plot.building_type, .building_pos_data = *plot.building_pos_data};
    house.building_pos_data.unknown = {};  // the list of people stays with the village
    house.plot_info = house.building_pos_data;
    // Both searches fail while a part of the land isn't loaded. The marker then tries again later.
    const auto neighbours = markers_.find_plotmarkers(marker, NEIGHBOURHOOD, true);
    if (!neighbours) return;
    house.nearby_plotmarkers = *neighbours;
    Box area = house.building_pos_data.area();
    // The offset shifts the floor of the area, and the top is counted from there: with min.y 10,
    // yoff -3 and ysize 12, it reaches from 7 to 18, which is 12 layers.
    area.min.y += plot.building_data->yoff;
    area.max.y = area.min.y + house.building_pos_data.ysize - 1;
    const auto node_data = folkmind_.locations.scan_area_for_usable_nodes(area.min, area.max, 0);
    if (!node_data || node_data->bed_type.empty()) return;

    house.replaced = true;
    house.pos1 = area.min;
    house.pos2 = area.max;
    house.entrance = find_entrance(plot);
    house.node_data = *node_data;
    // This replaces the workplaces that the scan has found, so it must follow the assignment of
    // node_data.
    house.node_data.workplace_type = PlotMarkers::workplaces(house.building_type, house.building_pos_data, *neighbours);
    // One villager for every two beds, rounded down, but at least one: 1 bed gives 1, 5 beds give
    // 2, and 8 give 4.
    house.npc_count = std::max(1, static_cast<int>(node_data->bed_type.size()) / 2);
    keep_record(engine_.map.meta(marker), house);
    start_timer(marker);
}

// Follows the way from the first bed to the outside and looks for the first front door on it. If
// that is node 7 of 10, counted from 0, three nodes are left: 7 is inside, 8 the door and 9
// outside. If it is node 8, two are left, and 8 is both door and inside. If it is the last node or
// not on the way at all, there is no entrance.
std::optional<Entrance> Settlement::find_entrance(const PlotMarkers::PlotData& plot) const {
    const std::vector<Pos> doors = townweave_.houses.get_front_doors(*plot.building_pos_data);
    const Houses::Way way = townweave_.houses.get_path_from_bed_to_outside(plot.village_id, plot.plot_nr, 1);
    if (doors.empty() || !way) return {};
    const auto inside = std::find(way->begin(), way->end(), doors.front());
    const auto steps = way->end() - inside;
    if (steps < 2) return {};
    if (steps == 2) return Entrance{*inside, *inside, inside[1]};  // the house has no door
    return Entrance{.door = inside[1], .inside = *inside, .outside = inside[2]};
}

void Settlement::start_timer(Pos marker) { engine_.map.start_timer(marker, engine_.random.between(1, SPAWN_DELAY)); }

// ---- Who lives there

std::vector<VillagerEntry> Settlement::people_of(const PlotMarkers::PlotData& plot) const {
    std::vector<VillagerEntry> people;
    if (plot.building_pos_data != nullptr) from_value(plot.building_pos_data->unknown[PEOPLE], people);
    return people;
}

void Settlement::set_people(const PlotMarkers::PlotData& plot, const std::vector<VillagerEntry>& people) {
    if (plot.building_pos_data == nullptr) return;
    townweave_.villages.change(plot.village_id)->plot(plot.plot_nr)->unknown.set(PEOPLE, to_value(people));
}

// Moves a list of people that is still in the marker's metadata to the village's record. Once the
// entry is empty, further calls return at once, so this can be called before every use of the
// list. Without a plot the entry stays where it is, so that nobody is forgotten.
void Settlement::take_over_people(Pos marker) {
    constexpr const char* NPCS = "npcs";
    const NodeMeta* const known = engine_.map.find_meta(marker);
    if (known == nullptr || known->text(NPCS).empty()) return;
    const PlotMarkers::PlotData plot = markers_.get_townweave_building_data(marker);
    if (plot.building_pos_data == nullptr) return;
    NodeMeta& meta = engine_.map.meta(marker);
    // A list that the village already has takes precedence.
    if (people_of(plot).empty()) set_people(plot, read_text<std::vector<VillagerEntry>>(meta.text(NPCS)));
    for (const char* key : {NPCS, "npc_stats", "spawned_npc_count"}) meta.set(key, "");
}

void Settlement::spawn_npc_on_plotmarker(Pos marker) {
    take_over_people(marker);
    const PlotMarkers::PlotData plot = markers_.get_townweave_building_data(marker);
    if (plot.building_pos_data == nullptr) return;  // there would be no record of who has come
    Home home{.npcs = people_of(plot)};
    const NodeMeta& meta = *engine_.map.find_meta(marker);
    // Those who have died or gone away stay in the list, so their places aren't filled again.
    const int left = meta.integer("npc_count") - static_cast<int>(home.npcs.size());
    // The count is checked first, so that a full house doesn't use up a turn.
    if (left <= 0 || !has_turn(marker)) return;
    const HouseRecord house = read_record<HouseRecord>(meta);
    home.building_type = house.building_type;
    home.entrance = house.entrance;
    home.node_data = house.node_data;
    const Spawner::Settler settler = choose_npc(plot, home);
    if (Creature* const creature = spawner_.spawn_npc(npc_, marker, home, settler)) {
        Npc he = folkmind_.npc(*creature);
        if (he.villager.age == Age::adult) {  // children play at home
            const int bed = settler.bed_nr.value_or(0);
            find_work(he, marker, plot, townweave_.houses.get_mob_data(plot.village_id, plot.plot_nr, bed));
            find_neighbour(he, marker);
        }
        set_people(plot, home.npcs);
        // `left` was counted before this villager came, so 1 means that the house is now full.
        // After a failed spawn the timer is started again instead.
        if (left == 1) return;
    }
    start_timer(marker);
}

// Draws a gender and an age, then prefers an inhabitant whom the village has planned for a bed
// that nobody in the list has. His own data replace what was drawn. If no bed is free, the drawn
// values stay and the settler gets no bed.
Spawner::Settler Settlement::choose_npc(const PlotMarkers::PlotData& plot, const Home& home) const {
    const NpcStats npc_stats = home.npc_stats();
    const auto [gender, age] = folkmind_.newcomers.draw_gender_and_age(home.npcs.empty() ? nullptr : &npc_stats);
    Spawner::Settler settler{.npc_info = {.gender = gender, .age = age}};
    std::optional<std::string> occupation;  // of his title
    // How well the inhabitant chosen so far fits: 1 for anybody, 2 for the drawn age, 3 for the drawn gender
    // too, 4 for a title that has an occupation.
    int best = 0;
    for (const Inhabitant& inhabitant : plot.building_pos_data->beds) {
        if (std::any_of(home.npcs.begin(), home.npcs.end(),
                        [&](const VillagerEntry& npc) { return npc.bed_nr == inhabitant.bnr; }))
            continue;
        const Gender his_gender = inhabitant.gender == Inhabitant::Gender::m ? Gender::male : Gender::female;
        const Age his_age = inhabitant.generation == Inhabitant::CHILD ? Age::child : Age::adult;
        const auto of_title = folkmind_.occupations.with_title(inhabitant.title.value_or(""));
        const int fits = of_title ? 4 : his_age != age ? 1 : his_gender != gender ? 2 : 3;
        // Only a better fit replaces the earlier choice. If an adult woman was drawn and the beds
        // hold a man (2), a woman (3) and a boy whose title has an occupation (4), the boy is
        // chosen; of two equals, the first wins.
        if (fits <= best) continue;
        best = fits;
        settler.npc_info.gender = his_gender;
        settler.npc_info.age = his_age;
        settler.npc_info.name = inhabitant.first_name;
        settler.bed_nr = inhabitant.bnr;
        settler.bed = inhabitant.pos;
        occupation = of_title;
    }
    const Spawner::Job job = occupation ? Spawner::Job{*occupation, {}}
                                        : spawner_.determine_npc_occupation(
                                              home.building_type, home.node_data.workplace_type, home.npcs, true);
    settler.npc_info.occupation_name = job.name;
    settler.workplace = job.workplace;
    return settler;
}

// Each direction is searched by itself, since a way that can be walked down, such as a drop, can't
// always be walked back up. Two equal positions need no path.
bool Settlement::can_walk_both_ways(Npc& self, Pos from, const Place& place) const {
    const Walker walker = self.body.walker();
    const auto leads = [&](Pos a, Pos b) {
        return a == b || !folkmind_.ways.pathfinder.find_path(a, b, walker).empty();
    };
    return leads(from, place.access_node) && leads(place.access_node, from);
}

// Finds a workplace for a villager who has none from his occupation. He works where the village has planned it, if he
// can walk there. Otherwise he works at home: at a furnace, at a chest or shelf, or at a workplace of his house.
void Settlement::find_work(Npc& self, Pos marker, const PlotMarkers::PlotData& plot,
                           const Inhabitant* inhabitant) const {
    constexpr const char* WORK = place_type::WORKPLACE_PRIMARY;
    Villager& villager = self.villager;
    if (!Locations::get_by_type(villager, WORK).empty()) return;

    const auto planned =
        inhabitant == nullptr ? std::nullopt : townweave_.houses.get_workplace(plot.village_id, *inhabitant);
    if (planned) {
        // The place is entered before the walk is tested, because its access node is known only
        // then. If the test fails, the entry has to be removed again, or he would keep a workplace
        // that he can't reach.
        if (folkmind_.locations.add_shared_accessible_place(villager, *planned, WORK) &&
            can_walk_both_ways(self, marker, villager.places_map[WORK]))
            return;
        villager.places_map.erase(WORK);
    }
    for (const char* type : {"furnace", "storage"})
        if (const auto places = Locations::get_by_type(villager, type); !places.empty()) {
            // The place is entered a second time as his workplace and gets the matching type.
            villager.places_map[WORK] = places.front();
            villager.places_map[WORK].type = WORK;
            return;
        }
    if (!plot.building_pos_data->workplaces.empty())
        folkmind_.locations.add_shared_accessible_place(villager, plot.building_pos_data->workplaces.front().pos, WORK);
}

// Chooses the neighbour whom a villager visits, if he can walk to one.
void Settlement::find_neighbour(Npc& self, Pos marker) const {
    constexpr const char* VISIT = place_type::SCHEDULE_TARGET;
    constexpr int TRIES = 5;
    Locations& locations = folkmind_.locations;
    std::vector<Pos> neighbours = locations.find_node_nearby(marker, PlotMarkers::NODES, NEIGHBOURHOOD, 1);
    std::erase(neighbours, marker);
    // The picks are independent, so the same marker may be tried more than once, and a villager
    // can end up without a neighbour although one could be reached.
    for (int i = 0; i < TRIES && !neighbours.empty(); ++i) {
        if (locations.add_shared_accessible_place(self.villager, self.random.pick(neighbours), VISIT) &&
            can_walk_both_ways(self, marker, self.villager.places_map[VISIT]))
            return;
        self.villager.places_map.erase(VISIT);
    }
}

// ---- Restoring

std::vector<Pos> Settlement::markers_around(const Vec& place, double radius) const {
    // The height is fixed, whatever the radius: 20 around (0, 10, 0) searches from (-20, 5, -20)
    // to (20, 15, 20).
    const Vec far(radius, 5, radius);
    return engine_.map.find_under_air({node_at(place - far), node_at(place + far)}, {PLOTMARKER});
}

// Releases what the people of a house have claimed, then forgets them. The order matters: an old
// list is taken over first so that its workplaces are released too, and both the people and the
// node data are read before they are emptied.
void Settlement::restore(Pos marker) {
    take_over_people(marker);
    const PlotMarkers::PlotData plot = markers_.get_townweave_building_data(marker);
    Pos workplace;
    for (const VillagerEntry& npc : people_of(plot))
        if (from_value(npc.workplace, workplace)) engine_.map.meta(workplace).set(Locations::WORK_DATA, "");
    set_people(plot, {});
    NodeMeta& meta = engine_.map.meta(marker);
    folkmind_.locations.clear_metadata_usable_nodes_in_area(read_text<NodeData>(meta.text("node_data")));
    meta.set("node_data", "");
    // With this, is_adapted() is false again, so the next run of the block action can set the
    // house up anew.
    meta.set("replaced", "false");
}

}  // namespace hearthvale
