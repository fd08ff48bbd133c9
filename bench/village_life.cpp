// Leaves the people of many villages to themselves for some days of game time, and counts what goes wrong with them.
//     village_life [wild] [DAYS [VILLAGES [TYPE]]]
// Each village runs in a process of its own. With `wild`, all creatures spawn, everybody can be hurt, and the player
// who watches stands in the middle of the village instead of high above it.
#include <fmt/format.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <iostream>
#include <map>
#include <memory>
#include <set>
#include <thread>

#include "engine/base/log.h"
#include "engine/base/settings.h"
#include "engine/base/temporary_folder.h"
#include "engine/engine.h"
#include "engine/objects/players.h"
#include "engine/terrain/terrain.h"
#include "mods/folkmind/folkmind.h"
#include "mods/folkmind/mind/leisure.h"
#include "mods/folkmind/ways/walking.h"
#include "mods/packages.h"
#include "mods/townweave/townweave.h"
#include "mods/townweave_folk/homes/spawner.h"

namespace hearthvale {
namespace {

constexpr double STEP = 0.1;
constexpr double HOUR = Clock::DAY_SECONDS / 24;
constexpr double SETTLING = 2 * HOUR;  // until all villagers have arrived

struct Counts {
    int people = 0, missing = 0, doubled = 0;  // doubled: people whose bed already has an owner
    int nights = 0, in_own_bed = 0;
    int days = 0, whole_days = 0;  // of adults; a whole day has work, a meal, trading and time in front of the house
    // Leaps are moves of more than 2 nodes in one step. A walk is stuck when it gets nowhere for an hour of the game.
    int walks = 0, leaps = 0, stuck = 0;
    int posts = 0;  // how often a strolling villager stood still for hours
    int traders = 0;
    int small_farms = 0, small_tended = 0, farms = 0, tended = 0;  // `farms` counts full farms and sown fields
    int errors = 0;

    static void fields(auto& r, auto&& field) {
        field("people", r.people);
        field("missing", r.missing);
        field("doubled", r.doubled);
        field("nights", r.nights);
        field("in_own_bed", r.in_own_bed);
        field("days", r.days);
        field("whole_days", r.whole_days);
        field("walks", r.walks);
        field("leaps", r.leaps);
        field("stuck", r.stuck);
        field("posts", r.posts);
        field("traders", r.traders);
        field("small_farms", r.small_farms);
        field("small_tended", r.small_tended);
        field("farms", r.farms);
        field("tended", r.tended);
        field("errors", r.errors);
    }
    void add(const Counts& more) {
        std::vector<int> numbers;
        fields(more, [&](const char*, int n) { numbers.push_back(n); });
        auto next = numbers.begin();
        fields(*this, [&](const char*, int& n) { n += *next++; });
    }
    bool is_good() const {
        // Now and then a stroller who turns back leans at a closed gate or a window until the evening.
        return missing + doubled + stuck + errors == 0 && posts * 100 <= nights && in_own_bed * 100 >= nights * 99 &&
               whole_days * 100 >= days * 95 && leaps * 100 <= walks;
    }
    // Chance decides which small farms get a farmer, and some villages have more fields than homes. The limits are
    // rounded down, so that it doesn't matter when one of a few plots lies idle.
    bool is_farmed() const {
        return small_tended >= small_farms / 3 && tended >= farms * 3 / 4 && traders * 2 >= small_tended + tended;
    }
};

struct World {
    Engine engine;
    Packages packages{engine};

    World(const std::filesystem::path& folder, bool wild)
        : engine({.world = folder,
                  .seed = 1,
                  .scripted = true,
                  .active = 8,
                  .loaded = 10,
                  .settings = {{"terrain_cores", "1"},
                               {"mobs_spawn", wild ? "true" : "false"},
                               {"enable_damage", wild ? "true" : "false"}}}) {
        packages.townweave().config.FIRST_VILLAGE_TYPE.clear();
        engine.start();
    }
    ~World() { engine.stop(); }
};

// Returns up to `count` villages: of all types in turn, or only of `type` unless it is empty.
std::vector<Village> find_villages(std::size_t count, const std::string& type) {
    constexpr int ROOM = 80;  // chunks along each side of the area that is searched
    const TemporaryFolder folder;
    World world(folder.path, false);
    std::map<std::string, std::vector<Village>> by_type;
    for (int i = 0; i < ROOM * ROOM; ++i) {
        const Pos corner = chunk_corner(Pos{i % ROOM - ROOM / 2, 0, i / ROOM - ROOM / 2} * CHUNK_SIZE);
        if (auto found = world.packages.townweave().places.villages_at_point(corner);
            found && (type.empty() || found->village_type == type))
            by_type[found->village_type].push_back(std::move(*found));
    }
    std::vector<Village> villages;
    const auto is_built = [&](const Village& village) {  // some places turn out to be unfit for a village
        world.engine.terrain.emerge({{village.vx, 0, village.vz}, {village.vx, 0, village.vz}});
        return world.packages.townweave().villages.find(village.id()) != nullptr;
    };
    for (std::size_t nr = 0; nr < ROOM * ROOM && villages.size() < count; ++nr)
        for (auto& [name, all] : by_type)
            if (nr < all.size() && villages.size() < count && is_built(all[nr])) villages.push_back(std::move(all[nr]));
    return villages;
}

// What is known of a villager from the previous steps.
struct Watched {
    std::string id;
    Vec position;
    int process = 0;
    Vec stood_at;  // the place where he last got ahead on a walk, at the time `since`
    double since = 0;
    Vec strolled_at;  // the place where he last moved while strolling, at the time `strolls_since`
    double strolls_since = 0;
    bool worked = false, ate = false, traded = false, was_out = false;  // what he did today
    bool is_trader = false;
    double next_look = 0;  // the time at which it is next checked what he does
    bool gone = false;
};

class Watch {
public:
    Watch(World& world, const Village& village, bool wild)
        : engine_(world.engine),
          folkmind_(world.packages.folkmind()),
          buildings_(world.packages.townweave().buildings),
          village_(*world.packages.townweave().villages.find(village.id())),
          stands_at_(village.vx, village_.vh + (wild ? 1 : 40), village.vz) {
        watcher_ = engine_.players.join("watcher");
        watcher_->set_position(stands_at_);
        folkmind_.skills.register_callback("village_life", "program", WalkToPos::NAME,
                                           [this](Mind&) { ++counts.walks; });
        folkmind_.skills.register_callback(
            "village_life", "instruction", "townweave_folk:farmer:reap", [this](const Mind& farmer) {
                const Pos plant = farmer.villager.places_map.at(place_type::CALCULATED_TARGET).pos;
                for (int nr = 1; const VillagePlot* const plot = village_.plot(nr); ++nr)
                    if (plot->area().contains({plant.x, plot->pos.y, plant.z})) tended.insert(nr);
            });
    }

    // Finds all people of this village. Whoever is in `known`, from before the game was restarted, keeps that record.
    void look_for_people(const std::vector<Watched>& known = {}) {
        for (Object* const object : engine_.objects.all())
            if (const Creature* const creature = Mobs::creature(object))
                if (const Villager* const he = FolkMind::villager(*creature); he != nullptr && lives_here(*he)) {
                    const auto before = std::find_if(known.begin(), known.end(),
                                                     [&](const Watched& other) { return other.id == he->npc_id; });
                    Watched& now = people_[creature->id()] = before == known.end() ? Watched{he->npc_id} : *before;
                    now.position = creature->position();
                }
    }
    std::vector<Watched> people() const {
        std::vector<Watched> people;
        for (const auto& [id, known] : people_) people.push_back(known);
        return people;
    }

    void step() {
        engine_.step(STEP);
        // Monsters may attack the watcher for ever, but can neither kill nor move him.
        watcher_->set_hp(watcher_->properties().hp_max);
        watcher_->set_position(stands_at_);
        for (auto& [id, known] : people_)
            if (const Creature* const creature = Mobs::creature(engine_.objects.entity(id))) {
                // Map blocks behind the border of the active land leave memory at times, together with the villagers on
                // them. A villager who wakes up again isn't stuck.
                if (std::exchange(known.gone, false)) known.since = known.strolls_since = engine_.clock.seconds();
                look_at(*creature, *FolkMind::villager(*creature), known);
            } else if (!std::exchange(known.gone, true))
                std::cerr << fmt::format("day {} {:.2f}: {} was last seen at {}\n", engine_.clock.day_count(),
                                         engine_.clock.time_of_day() * 24, known.id, position_text(known.position));
    }

    void end_day() {
        for (auto& [id, known] : people_) {
            const Creature* const creature = Mobs::creature(engine_.objects.entity(id));
            if (creature == nullptr) continue;
            const Villager& he = *FolkMind::villager(*creature);
            const auto bed = he.places_map.find(place_type::BED_PRIMARY);
            const bool sleeps = he.npc_state.movement.is_laying && bed != he.places_map.end() &&
                                he.npc_state.movement.place == bed->second.pos;
            ++counts.nights;
            counts.in_own_bed += sleeps;
            if (!sleeps) tell("doesn't sleep in his bed", *creature, he);
            if (he.age == Age::child) continue;
            const bool whole = known.worked && known.ate && known.traded && known.was_out;
            ++counts.days;
            counts.whole_days += whole;
            if (!whole)
                tell(fmt::format("missed something today: worked {}, ate {}, traded {}, was out {}", known.worked,
                                 known.ate, known.traded, known.was_out),
                     *creature, he);
            known.worked = known.ate = known.traded = known.was_out = false;
        }
    }

    // Counts the errors since the game was started.
    void count_errors() {
        for (const Log::Line& line : engine_.log.lines())
            if (line.level == "error") ++counts.errors, std::cerr << line.text << "\n";
    }

    void count_farms() {
        for (int nr = 1; const VillagePlot* const plot = village_.plot(nr); ++nr) {
            const BuildingRecord* const building = buildings_.find(plot->btype);
            const std::string type = building == nullptr ? "" : building->entry.typ;
            if (type == "farm_tiny") ++counts.small_farms, counts.small_tended += tended.contains(nr);
            if (type == "farm_full" || (type == "field" && building->entry.scm != "medieval_orchard"))
                ++counts.farms, counts.tended += tended.contains(nr);
        }
    }

    // Counts the people, those who are missing according to the beds in the village's homes, and beds with several
    // owners.
    void count_people() {
        counts.people = static_cast<int>(people_.size());
        for (const auto& [id, known] : people_) counts.traders += known.is_trader;
        const auto& types = Spawner::BUILDING_TYPES;
        for (const VillagePlot& plot : village_.to_add_data.bpos) {
            const BuildingRecord* const building = buildings_.find(plot.btype);
            if (building != nullptr && std::find(types.begin(), types.end(), building->entry.typ) != types.end())
                counts.missing += std::max(1, static_cast<int>(plot.beds.size()) / 2);
        }
        counts.missing -= counts.people;
        std::map<Pos, int> sleepers;  // the number of people who own each bed
        for (const auto& [id, known] : people_) counts.missing += Mobs::creature(engine_.objects.entity(id)) == nullptr;
        for (Object* const object : engine_.objects.all())
            if (const Creature* const creature = Mobs::creature(object))
                if (const Villager* const he = FolkMind::villager(*creature))
                    for (const Place& bed : Locations::get_by_type(*he, place_type::BED_PRIMARY))
                        counts.doubled += ++sleepers[bed.pos] > 1;
    }

    Counts counts;
    std::set<int> tended;  // numbers of the plots on which a farmer has reaped

private:
    bool lives_here(const Villager& he) const {
        const auto home = he.places_map.find(place_type::HOME_PLOTMARKER);
        const NodeMeta* const marker = home == he.places_map.end() ? nullptr : engine_.map.find_meta(home->second.pos);
        return marker != nullptr && marker->text("village_id") == village_.id();
    }

    void look_at(const Creature& creature, const Villager& he, Watched& known) {
        const Vec here = creature.position(), way = here - std::exchange(known.position, here);
        const auto& queue = he.execution.process_queue;
        const int process = queue.empty() || queue.front()->program_name != WalkToPos::NAME ? 0 : queue.front()->id;
        const double now = engine_.clock.seconds();
        if (std::hypot(way.x, way.z) > 2) {
            ++counts.leaps;
            tell(fmt::format("leapt from {}", position_text(here - way)), creature, he);
        }
        const auto is_at = [&](const char* type) {
            const auto places = Locations::get_by_type(he, type);
            return !places.empty() && distance(Vec(places.front().access_node), here) < 2;
        };
        if (now >= known.next_look) {
            known.next_look = now + 1;
            known.worked = known.worked || is_at(place_type::WORKPLACE_PRIMARY);
            known.was_out = known.was_out || is_at(place_type::HOME_PLOTMARKER);
            known.ate = known.ate || he.npc_state.movement.is_sitting;
            known.traded = known.traded || he.trader_data.trader_status != TraderStatus::none;
            known.is_trader = known.is_trader || he.trader_data.trader_status == TraderStatus::trader;
        }
        if (process != std::exchange(known.process, process) || process == 0 || distance(here, known.stood_at) > 1) {
            known.stood_at = here;
            known.since = now;
        } else if (now - known.since > HOUR) {
            known.since = INFINITY;
            ++counts.stuck;
            tell("is stuck", creature, he);
        }
        const bool strolls = !queue.empty() && queue.front()->program_name == Wander::NAME;
        if (!strolls || distance(here, known.strolled_at) > 0.5) {
            known.strolled_at = here;
            known.strolls_since = now;
        } else if (now - known.strolls_since > 3 * HOUR) {
            known.strolls_since = INFINITY;
            ++counts.posts;
            tell("stands like a post", creature, he);
        }
    }

    void tell(const std::string& what, const Creature& creature, const Villager& he) const {
        const auto& queue = he.execution.process_queue;
        std::cerr << fmt::format("day {} {:.2f}: {} ({}) {} at {}, {} {}\n", engine_.clock.day_count(),
                                 engine_.clock.time_of_day() * 24, he.npc_id, he.occupation_name, what,
                                 position_text(creature.position()), queue.empty() ? "" : queue.front()->program_name,
                                 queue.empty() ? "" : queue.front()->arguments.serialize());
    }

    Engine& engine_;
    Player* watcher_;
    FolkMind& folkmind_;
    const Buildings& buildings_;
    const Village& village_;
    const Vec stands_at_;
    std::map<ObjectId, Watched> people_;
};

// Watches a village for `days` days. Once a day from the second one on, at changing hours, the game is stopped and
// goes on from its stored world.
Counts live(const Village& village, int days, bool wild) {
    const TemporaryFolder folder;
    auto world = std::make_unique<World>(folder.path, wild);
    world->engine.terrain.emerge({{village.vx, 0, village.vz}, {village.vx, 0, village.vz}});
    auto watch = std::make_unique<Watch>(*world, village, wild);
    for (double t = 0; t < SETTLING; t += STEP) world->engine.step(STEP);
    watch->look_for_people();
    watch->counts = {};
    for (int hour = 1; hour <= 24 * days; ++hour) {
        for (double t = 0; t < HOUR; t += STEP) watch->step();
        if (static_cast<int>(world->engine.clock.time_of_day() * 24) == 3) watch->end_day();
        if (hour % 24 != hour / 24 * 7 % 24) continue;
        watch->count_errors();
        const std::vector<Watched> known = watch->people();
        const Counts counts = watch->counts;
        const std::set<int> tended = watch->tended;
        watch.reset();
        world.reset();
        world = std::make_unique<World>(folder.path, wild);
        watch = std::make_unique<Watch>(*world, village, wild);
        world->engine.step(STEP);
        watch->look_for_people(known);
        watch->counts = counts;
        watch->tended = tended;
    }
    watch->count_people();
    watch->count_farms();
    watch->count_errors();
    return watch->counts;
}

int watch_villages(bool wild, int days, std::size_t count, const std::string& type) {
    std::vector<Village> villages = find_villages(count, type);
    if (const char* only = std::getenv("ONLY"))
        std::erase_if(villages, [&](const Village& v) { return v.id() != only; });
    const TemporaryFolder results;
    const auto result = [&](std::size_t nr) { return results.path / std::to_string(nr); };
    std::size_t begun = 0, running = 0;
    const auto wait_for_one = [&] { --running, wait(nullptr); };
    for (; begun < villages.size(); ++begun) {
        if (running == std::max(1U, std::thread::hardware_concurrency())) wait_for_one();
        ++running;
        if (fork() != 0) continue;
        std::ofstream(result(begun)) << to_value(live(villages[begun], days, wild)).serialize();
        _exit(0);
    }
    while (running > 0) wait_for_one();

    Counts all;
    for (std::size_t nr = 0; nr < villages.size(); ++nr) {
        std::ifstream in(result(nr));
        Counts counts{.errors = 1};  // counts if the process of the village didn't finish
        if (const auto value = Value::parse(std::string(std::istreambuf_iterator<char>(in), {})))
            from_value(*value, counts);
        all.add(counts);
        fmt::print("{:<11} {:>13} {}{}\n", villages[nr].village_type, villages[nr].id(), shown(counts),
                   counts.is_good() ? "" : "  missed");
    }
    const bool good = all.is_good() && all.is_farmed();
    fmt::print("{} villages, {} days: {}{}\n", villages.size(), days, shown(all), good ? "" : "  missed");
    return good ? 0 : 1;
}

}  // namespace
}  // namespace hearthvale

int main(int argc, char** argv) {
    const bool wild = argc > 1 && std::string_view(argv[1]) == "wild";
    const int first = wild ? 2 : 1;
    const auto number = [&](int place, int otherwise) { return argc > place ? std::atoi(argv[place]) : otherwise; };
    return hearthvale::watch_villages(wild, number(first, 30), static_cast<std::size_t>(number(first + 1, 100)),
                                      argc > first + 2 ? argv[first + 2] : "");
}
