// The occupation of priests, who look after the church near their home.
#include "mods/townweave_folk/hours.h"
#include "mods/townweave_folk/townweave_folk.h"

namespace hearthvale {
namespace {

using namespace place_type;

constexpr const char* TITLE = "priest";

// Returns the workplace that his village has planned for a priest, or nullopt while the land of his home isn't loaded.
std::optional<Pos> planned_workplace(const Villager& self, const Map& map, const Houses& houses) {
    const NodeMeta* const marker = find_home_marker(map, self);
    if (marker == nullptr) return {};
    const std::string village = marker->text("village_id");
    const auto home = houses.get_plot_and_building_data(village, marker->integer("plot_nr"));
    if (!home) return {};
    for (const Inhabitant& inhabitant : home->bpos.beds)
        if (inhabitant.title == TITLE) return houses.get_workplace(village, inhabitant);
    return {};
}

// Makes the church that his village names the workplace of a priest, however far it is. While the land there isn't
// loaded, he has no workplace, because he would fall asleep there and miss his hours.
void find_church(Villager& self, FolkMind& folkmind, const Houses& houses) {
    const Map& map = folkmind.engine.map;
    auto church = planned_workplace(self, map, houses);
    if (const auto known = self.places_map.find(WORKPLACE_PRIMARY); !church && known != self.places_map.end())
        church = known->second.pos;
    if (church && map.loaded(*church))
        folkmind.locations.add_shared_accessible_place(self, *church, WORKPLACE_PRIMARY);
    else
        self.places_map.erase(WORKPLACE_PRIMARY);
}
bool has_workplace(const Villager& self) { return !Locations::get_by_type(self, WORKPLACE_PRIMARY).empty(); }

// A program with which a priest sets out for work. He goes home if he has no workplace.
struct FindChurch {
    static constexpr const char* NAME = "townweave_folk:priest:find_church";
    static void fields(auto&, auto&&) {}
    void run(Mind& self, FolkMind& folkmind, const Houses& houses) const {
        find_church(self.villager, folkmind, houses);
        if (!has_workplace(self.villager)) self.interrupt(walk_to(HOME_INSIDE));
    }
};

// A program with which a priest stands in his church. One who has no workplace goes there as soon as he finds it.
struct Serve {
    static constexpr const char* NAME = "townweave_folk:priest:serve";
    static void fields(auto&, auto&&) {}
    void run(Mind& self, FolkMind& folkmind, const Houses& houses) const {
        if (!has_workplace(self.villager)) {
            find_church(self.villager, folkmind, houses);
            if (has_workplace(self.villager)) return self.interrupt(walk_far_to(WORKPLACE_PRIMARY));
        }
        Idle{.acknowledge_nearby_objs = true, .wander_chance = 0}.run(self);
    }
};

// clang-format off
DaySchedule priest_hours() {
    const Hour serve{program(FindChurch{}), walk_far_to(WORKPLACE_PRIMARY), from_then_on(program(Serve{}))};
    const InventoryPutMultiple wares{{{.name = "flowers:rose", .random = true, .min = 1, .max = 4},
                                      {.name = "flowers:geranium", .random = true, .min = 1, .max = 4}}};
    const Hour eat = Hour{walk_far_to(HOME_PLOTMARKER)} + sit_down_to_eat();
    return {
        { 6, {trade_as(TraderStatus::none),
              program(WakeUp{}),
              walk_to(HOME_INSIDE),
              from_then_on(program(Idle{}))}},
        { 8, serve},
        {12, eat},
        {13, {get_up_from_table(),
              change("put_multiple_items", wares),
              trade_as(TraderStatus::casual),
              walk_to(HOME_PLOTMARKER),
              from_then_on(program(Idle{.acknowledge_nearby_objs = true, .wander_chance = 0}))}},
        {14, serve},
        {17, {program(WalkToPos{.end_pos = SCHEDULE_TARGET, .enforce_move = false, .far = true}),
              from_then_on(program(Wander{.acknowledge_nearby_objs = true}))}},
        {19, eat},
        {21, {get_up_from_table(),
              walk_to(HOME_INSIDE),
              from_then_on(program(Idle{}))}},
        {22, go_to_bed()},
    };
}
// clang-format on

}  // namespace

void TownWeaveFolk::register_priest() {
    folkmind_.skills.programs.add<FindChurch>(folkmind_, townweave_.houses);
    folkmind_.skills.programs.add<Serve>(folkmind_, townweave_.houses);
    folkmind_.occupations.register_occupation(
        "townweave_folk:priest",
        {.title = TITLE,
         .needs_title = true,
         .building_types = {"church"},
         .surrounding_building_types = {{"church", {"house", "hut", "lumberjack", "farm_tiny", "farm_full"}}},
         .state_program = program(Idle{}),
         .schedules_entries = priest_hours()});
}

}  // namespace hearthvale
