/*
 * Measures what villagers cost when they look for a way, idle, wait, set out for home and sleep,
 * each beside simpler work or a fixed limit. Inn is built once and shared by both searches,
 * Villages is built anew for each run, and Night is kept once for each of its two variants. A
 * timed run of Villages first generates the land, then settles people and only then calls live,
 * which moves the people that settle has listed.
 */
#include <optional>

#include "bench/creatures.h"
#include "bench/ratio.h"
#include "engine/base/temporary_folder.h"
#include "engine/engine.h"
#include "engine/terrain/terrain.h"
#include "engine/world/map.h"
#include "mods/buildplan/buildplan.h"
#include "mods/doors/doors.h"
#include "mods/earlier_villagers/earlier_villagers.h"
#include "mods/folkmind/folkmind.h"
#include "mods/folkmind/mind/leisure.h"
#include "mods/folkmind/ways/walking.h"
#include "mods/packages.h"
#include "mods/townweave/townweave.h"

namespace hearthvale {
namespace {

// An inn on level ground, with open land all around.
struct Inn {
    // The land reaches 160 nodes from the origin to each side, so that the long search, from z =
    // -100 to 123, stays well within it. It is generated before the inn is placed.
    Inn() {
        engine.start();
        engine.terrain.emerge({{-160, 0, -160}, {160, 40, 160}});
        packages.buildplan().place_building_from_file_or_cache({0, 8, 0}, {}, "townweave/schems/inn_1_0", {}, {});
    }

    void search(benchmark::State& state, Pos from, Pos to) const {
        for (auto _ : state) benchmark::DoNotOptimize(packages.folkmind().ways.pathfinder.find_path(from, to, {}));
    }

    // Members are destroyed in reverse order: the packages go before the engine they were given,
    // and the folder outlasts both.
    const TemporaryFolder folder;
    Engine engine{{.world = folder.path, .generator = "bare", .scripted = true}};
    const Packages packages{engine};
};
// Built at the first call, which comes before the timed loop begins, so that building isn't
// measured.
const Inn& inn() {
    static const Inn inn;
    return inn;
}

// Both searches visit 225 places.
const Ratio house(
    "a way through a house, beside one through the open land", 2,
    [](benchmark::State& state) {
        // A straight line of 223 nodes along z, a hundred nodes to the side of the inn's position.
        inn().search(state, {-100, 9, -100}, {-100, 9, 123});
    },
    [](benchmark::State& state) {
        inn().search(state, {4, 9, 8}, {9, 13, 14});
    });

// Villages on level ground, with `people` homes each. Nobody lives there until `settle` is called.
struct Villages : CreatureWorld {
    Villages(int villages, int people) {
        MobDef def{.traits = {.kind = MobKind::npc, .passive = true, .fear_height = 3}};
        mobs.register_mob("bench:creature", def);
        MobDef villager = folkmind.villager_type({});
        // With the same traits for both types, a ratio between them can't stem from different
        // traits.
        villager.traits = def.traits;
        mobs.register_mob("bench:villager", villager);
        start();
        constexpr int APART = 64, VILLAGES_IN_ROW = 10, HOUSES_IN_ROW = 10, HOUSE = 3;
        // House 23 of village 12, for example, stands at x = 2 * 64 + 3 * 3 = 137 and z = 1 * 64 +
        // 2 * 3 = 70.
        for (int village = 0; village < villages; ++village)
            for (int house = 0; house < people; ++house)
                homes.emplace_back(village % VILLAGES_IN_ROW * APART + house % HOUSES_IN_ROW * HOUSE, 8.5,
                                   village / VILLAGES_IN_ROW * APART + house / HOUSES_IN_ROW * HOUSE);
        // The last home sets the far corner, with a margin of 64 nodes. This covers all villages
        // as long as none stands in a later column than the last one, as with 1 or 100 villages.
        // There must be at least one home.
        engine.terrain.emerge({{-32, 0, -32}, Pos{64, 16, 64} + node_at(homes.back())});
        for (Block* const block : engine.map.blocks()) engine.map.set_active(*block, true);
    }
    // Runs before the members below are destroyed, so that the packages still exist while the
    // engine stops.
    ~Villages() { engine.stop(); }

    // Person i belongs to home i, which live relies on. A second call would make `people` longer
    // than `homes`.
    void settle(const char* type) {
        for (const Vec& home : homes) people.push_back(Mobs::creature(engine.objects.add(type, home)));
    }
    // Adds villagers who stand about until their schedule has something for them to do.
    void settle(const DaySchedule& hours) {
        settle("bench:villager");
        for (Creature* const creature : people) {
            folkmind.newcomers.initialize(*creature);
            Npc he = folkmind.npc(*creature);
            he.set_state_program(program(Idle{.wander_chance = 0}));
            creature->change_data<Habits>().schedules.generic[0] = hours;
        }
    }
    void live(benchmark::State& state) {
        // Counting from 0 makes the first iteration put everybody in place too, and the 601st does
        // so again. The pause keeps this out of the measured time.
        int steps = 0;
        for (auto _ : state) {
            if (steps++ % 600 == 0) {  // creatures that have wandered off are brought back
                state.PauseTiming();
                for (std::size_t i = 0; i < people.size(); ++i) people[i]->set_position(homes[i]);
                state.ResumeTiming();
            }
            step_objects();
        }
    }

    // The order matters: folkmind takes doors, and earlier_villagers takes folkmind, so each has
    // to be constructed after what it is given.
    Doors doors{engine, default_};
    FolkMind folkmind{engine, mobs, doors, player_api};
    EarlierVillagers earlier_villagers{engine, mobs, folkmind};
    std::vector<Vec> homes;
    std::vector<Creature*> people;
};

// Ratio takes plain functions of the state alone, so the number of villages is a template
// argument.
template <int VILLAGES>
void wander(benchmark::State& state) {
    Villages land(VILLAGES, 50);
    land.settle("bench:creature");
    land.live(state);
}
template <int VILLAGES>
void idle(benchmark::State& state) {
    Villages land(VILLAGES, 50);
    land.settle(DaySchedule());
    land.live(state);
}

void wait(benchmark::State& state) {
    Villages land(1, 50);
    land.settle(EarlierVillagers::NPC);
    land.live(state);
}

const Ratio in_village("50 idle villagers, beside 50 creatures that wander", 1.5, wander<1>, idle<1>);
const Ratio everywhere("5,000 of each, in a hundred villages", 1.5, wander<100>, idle<100>);

const Ratio earlier("50 earlier villagers who wait, beside 50 idle ones of today", 2, idle<1>, wait);

// All villagers start for home at the same hour. Returns how many seconds of game time pass until the last of them has
// found his way.
double set_out() {
    Villages land(100, 78);
    // Six minutes before 22:00 by the game's clock, so that the schedule hasn't struck yet when
    // the places are set below.
    land.engine.clock.set_time_of_day(21.9 / 24);
    land.settle({{22, {program(WalkToPos{.end_pos = "home"})}}});
    // The program knows its goal only by the name "home", so each villager needs a place of that
    // name before the hour strikes.
    for (std::size_t i = 0; i < land.people.size(); ++i)
        land.folkmind.npc(*land.people[i]).villager.places_map["home"] = {
            .type = "home",
            .pos = node_at(land.homes[i] + Vec(12, 0.5, 5)),
            .access_node = node_at(land.homes[i] + Vec(12, 0.5, 6))};
    while (land.engine.clock.time_of_day() < 22.0 / 24) land.step_objects();
    const double struck = land.engine.clock.seconds();
    // Everybody is looked at anew after each step, so the count ends with the first step after
    // which all have a target.
    const auto waits = [](const Creature* creature) {
        return !FolkMind::villager(*creature)->npc_state.movement.walking.target_pos;
    };
    while (std::any_of(land.people.begin(), land.people.end(), waits)) land.step_objects();
    return land.engine.clock.seconds() - struck;
}

// A large village at night, in which either everybody lies in bed or nobody is left.
struct Night {
    explicit Night(bool inhabited) {
        packages.townweave().config.FIRST_VILLAGE_TYPE.clear();
        engine.start();
        const Vec middle(-3042, 0, 939);
        engine.players.join("alice")->set_position(middle + Vec(0, 40, 0));
        // The loop goes on while the hour is above 18, and ends when the clock wraps round from 24
        // to 0. With a start at 18 or earlier it would end at once.
        engine.clock.set_time_of_day(19.0 / 24);
        while (engine.clock.time_of_day() * 24 > 18) engine.step(0.1);  // until midnight
        std::size_t people = 0;
        for (Object* const object : engine.objects.all())
            if (Creature* const creature = Mobs::creature(object)) {
                if (FolkMind::villager(*creature) == nullptr) continue;
                // Counted before the removal, so that the check below holds for the deserted
                // village too.
                ++people;
                creature->change_data<Habits>().schedules.enabled = false;  // everybody stays in bed
                if (!inhabited) creature->remove();
            }
        if (people < 78) throw std::runtime_error("The village isn't large any more");
    }
    ~Night() { engine.stop(); }

    const TemporaryFolder folder;
    // The seed belongs to the position in the constructor: with another one, the village would not
    // be expected there.
    Engine engine{{.world = folder.path,
                   .seed = 1,
                   .scripted = true,
                   .active = 6,
                   .loaded = 8,
                   .settings = {{"mobs_spawn", "false"}}}};
    const Packages packages{engine};
};

template <bool INHABITED>
void sleep(benchmark::State& state) {
    // Each instantiation has its own village. The library may call this function several times to
    // find the number of iterations, but a static village is built only once.
    static Night night(INHABITED);
    for (auto _ : state) night.engine.step(0.1);
}

const Ratio asleep("a large village at night, beside the same without people", 6, sleep<false>, sleep<true>);

const Limit rush("a hundred villages have set out after, in seconds of the game", 90, set_out);

}  // namespace
}  // namespace hearthvale
