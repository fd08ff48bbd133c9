// The occupation of farmers, who tend the field of their farm or one near their home.
#include <algorithm>

#include "engine/base/facing.h"
#include "mods/farming/farming.h"
#include "mods/folkmind/hands/node_work.h"
#include "mods/folkmind/mind/pace.h"
#include "mods/folkmind/places/node_query.h"
#include "mods/townweave_folk/homes/kept_record.h"
#include "mods/townweave_folk/hours.h"
#include "mods/townweave_folk/townweave_folk.h"

namespace hearthvale {
namespace {

using namespace place_type;

constexpr const char* FARMER = "townweave_folk:farmer";
// The distance in nodes up to which a farmer looks for ripe plants around himself, and may tend plants around his
// workplace marker.
constexpr int FIELD = 8;

// Returns wheat and cotton in all their stages, of which the eighth is ripe.
std::vector<std::string> farming_plants() {
    std::vector<std::string> plants;
    for (const char* plant : {"farming:cotton_", "farming:wheat_"})
        for (int stage = 1; stage <= 8; ++stage) plants.push_back(plant + std::to_string(stage));
    return plants;
}
bool is_plant(const std::string& node) {
    static const std::vector<std::string> plants = farming_plants();
    return std::find(plants.begin(), plants.end(), node) != plants.end();
}

// A program that leads a farmer through the gate of his farm behind which plants grow.
struct WalkToField {
    static constexpr const char* NAME = "townweave_folk:farmer:walk_to_field";
    static void fields(auto&, auto&&) {}
    void run(Mind& self, FolkMind& folkmind) const {
        const Map& map = folkmind.engine.map;
        const NodeMeta* const marker = find_home_marker(map, self.villager);
        if (marker == nullptr) return;
        const auto [corner1, corner2] = read_record<HouseArea>(*marker);
        if (!corner1 || !corner2) return;
        const Box farm = Box::spanning(*corner1, *corner2);
        for (const Pos& gate : map.find_in(farm, {"cottages:gate_closed", "cottages:gate_open"})) {
            const Pos behind = gate + facing_to_dir(map.get(gate).param2);
            if (!is_plant(map.name(behind))) continue;
            self.execute(
                Interrupt::with(program(WalkToPos{.end_pos = to_value(behind), .walkable = {"cottages:wagon_wheel"}})));
            return;
        }
    }
};

// Whether a farmer may tend a plant. He tends the plots of his village that no player owns, and the land around a
// workplace marker that a player has placed for him.
bool may_tend(const Villager& self, const FolkMind& folkmind, const TownWeave& townweave, Pos plant) {
    const Map& map = folkmind.engine.map;
    const NodeMeta* const marker = find_home_marker(map, self);
    const Village* const village = marker == nullptr ? nullptr : townweave.villages.find(marker->text("village_id"));
    for (int nr = 1; village != nullptr && nr <= std::ssize(village->to_add_data.bpos); ++nr)
        if (const VillagePlot& plot = *village->plot(nr); plot.area().contains({plant.x, plot.pos.y, plant.z}))
            return plot.owner.empty();
    const auto workplaces = Locations::get_by_type(self, WORKPLACE_PRIMARY);
    return std::any_of(workplaces.begin(), workplaces.end(), [&](const Place& place) {
        return map.name(place.pos) == "folkmind:workplace_marker" && Box::around(place.pos, FIELD).contains(plant);
    });
}

// An instruction that digs a plant, unless something else is there by now.
struct Reap : Dig {
    static constexpr const char* NAME = "townweave_folk:farmer:reap";
    void run(Mind& self, Engine& engine) const {
        if (pos && is_plant(engine.map.name(node_at(*pos)))) Dig::run(self, engine);
    }
};

// An instruction that places a plant, which then begins to grow.
struct Replant : PlaceNode {
    static constexpr const char* NAME = "townweave_folk:farmer:replant";
    void run(Mind& self, Engine& engine, const Farming& farming) const {
        PlaceNode::run(self, engine);
        if (pos && !farming.next_plant[engine.map.get(node_at(*pos)).id].empty()) farming.tick(node_at(*pos));
    }
};

// A program that digs a plant and places its next stage there; after the ripe stage, that is the first.
struct DigAndReplant {
    static constexpr const char* NAME = "townweave_folk:farmer:dig_and_replant";
    Value pos;
    static void fields(auto& r, auto&& field) { field("pos", r.pos); }
    void run(Mind& self, FolkMind& folkmind, const TownWeave& townweave) const {
        const auto place = folkmind.destinations.get_pos_argument(self, pos);
        if (!place || !may_tend(self.villager, folkmind, townweave, node_at(place->pos))) return;
        const std::string& plant = folkmind.engine.map.name(node_at(place->pos));
        if (!is_plant(plant)) return;
        const int stage = plant.back() - '0';
        const std::string next = plant.substr(0, plant.size() - 1) + std::to_string(stage % 8 + 1);
        self.execute(Interrupt::with(program(
            WalkToPos{.end_pos = to_value(PlaceArgument{.place_type = CALCULATED_TARGET, .use_access_node = true})})));
        self.enqueue(Reap{{.pos = place->pos, .add_to_inventory = true, .bypass_protection = true}});
        self.enqueue(Stand{});
        self.enqueue(
            Replant{{.pos = place->pos, .node = next, .source = PlaceSource::force_place, .bypass_protection = true}});
        self.enqueue(Stand{});
    }
};

struct RandomWalk {
    static constexpr const char* NAME = "townweave_folk:farmer:random_walk";
    static void fields(auto&, auto&&) {}
    void run(Mind& self) const {
        self.execute(WalkStep{.dir = "random_orthogonal", .start_pos = self.body.position()});
        self.enqueue(Stand{});
    }
};

ProgramCall tend_plants() {
    const std::vector<ProgramCall> harvest{program(DigAndReplant{CALCULATED_TARGET})};
    return program(NodeQuery{.nodes = {"farming:wheat_8", "farming:cotton_8"},
                             .range = FIELD,
                             .vertical_range_limit = 1,
                             .on_found_executables = {{"farming:wheat_8", harvest}, {"farming:cotton_8", harvest}},
                             .on_not_found_executables = {program(RandomWalk{})}});
}

// clang-format off
DaySchedule farmer_hours() {
    const SetTradeList harvest{{{.name = "farming:seed_wheat", .sell = 5, .keep = 5},
                                {.name = "farming:seed_cotton", .sell = 5, .keep = 5},
                                {.name = "farming:cotton", .sell = 10}}};
    const Hour work{try_to_walk_to(WORKPLACE_PRIMARY),
                    program(WalkToField{}),
                    from_then_on(tend_plants())};
    return {
        { 6, {trade_as(TraderStatus::none),
              program(WakeUp{}),
              perhaps(75, walk_to(HOME_INSIDE)),
              from_then_on(program(Idle{.acknowledge_nearby_objs = true}))}},
        { 8, work},
        {12, sit_down_to_eat()},
        {13, Hour{get_up_from_table()} + work},
        {16, {change("set_trade_list", harvest),
              trade_as(TraderStatus::trader),
              walk_to(HOME_PLOTMARKER),
              from_then_on(program(Idle{.acknowledge_nearby_objs = true, .wander_chance = 0}))}},
        {18, {perhaps(50, try_to_walk_to(SCHEDULE_TARGET)),
              from_then_on(program(Wander{.acknowledge_nearby_objs = true}))}},
        {19, sit_down_to_eat()},
        {21, {get_up_from_table(),
              walk_to(HOME_INSIDE),
              from_then_on(program(Idle{.acknowledge_nearby_objs = true}))}},
        {22, go_to_bed()},
    };
}
// clang-format on

}  // namespace

void TownWeaveFolk::register_farmer() {
    Skills::Named& programs = folkmind_.skills.programs;
    programs.add<WalkToField>(folkmind_);
    programs.add<DigAndReplant>(folkmind_, townweave_);
    programs.add<RandomWalk>();
    folkmind_.skills.instructions.add<Reap>(folkmind_.engine);
    folkmind_.skills.instructions.add<Replant>(folkmind_.engine, farming_);
    folkmind_.occupations.register_occupation(
        FARMER, {.title = "farmer",
                 .textures = textures("npc_{}_farmer{}.png", FARMER),
                 .building_types = {"farm_tiny", "farm_full"},
                 .surrounding_building_types = {{"field", {"hut", "house", "lumberjack"}}},
                 .walkable_nodes = farming_plants(),
                 .initial_inventory = {{.name = "farming:seed_cotton", .count = 6}},
                 .state_program = program(Wander{.max_acknowledge_time = 10}),
                 .schedules_entries = farmer_hours()});
}

}  // namespace hearthvale
