// Whether players notice the steps in which many creatures think, or in which they are saved.
#include <algorithm>
#include <ctime>
#include <limits>

#include "bench/creatures.h"
#include "bench/ratio.h"
#include "engine/objects/objects.h"

namespace hearthvale {
namespace {

constexpr double STEP = 0.1;
constexpr int SAVE_INTERVAL = 100;  // steps
constexpr int CREATURES = 500, CHANGED = 10;

// What a villager remembers. With 240 entries, it takes some 12 KB as text.
struct Memories {
    struct Entry {
        std::string who;
        int day = 0;
        double liking = 0;

        static void fields(auto& r, auto&& field) {
            field("who", r.who);
            field("day", r.day);
            field("liking", r.liking);
        }
    };
    std::vector<Entry> entries;

    static void fields(auto& r, auto&& field) { field("entries", r.entries); }
};

// Returns the processor time of one step in seconds, without the time that other programs take.
double time_of_step(Engine& engine) {
    const auto now = [] {
        timespec time{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
    };
    const double begin = now();
    engine.step(STEP);
    const double took = now() - begin;
    engine.feed.take();
    return took;
}

const Limit saving("the longest step of a save of 500 creatures with 12 KB each, beside others", 2, [] {
    CreatureWorld world;
    Engine& engine = world.engine;
    world.mobs.register_mob("bench:villager", {.traits = {.kind = MobKind::npc, .passive = true, .fear_height = 3}});
    world.mobs.keep<Memories>();
    world.start();
    std::vector<ObjectId> villagers;
    for (int i = 0; i < CREATURES; ++i) {
        Entity* villager = engine.objects.add("bench:villager", {i % 25 * 4.0 - 40, 8.75, i / 25 * 4.0 - 32});
        villagers.push_back(villager->id());
        auto& entries = Mobs::creature(villager)->change_data<Memories>().entries;
        for (int day = 0; day < 240; ++day) entries.push_back({"neighbour " + std::to_string(day), day, day / 8.0});
    }
    engine.save();
    // Disturbances by other programs don't hit every round, so the shortest maximum of all rounds counts.
    double usual = std::numeric_limits<double>::infinity(), saving = usual;
    for (std::size_t next = 0; next < 8 * CHANGED;) {
        double longest = 0, longest_of_save = 0;
        for (int step = 1; step <= SAVE_INTERVAL; ++step) {
            if (step % (SAVE_INTERVAL / CHANGED) == 0)
                if (Creature* villager = Mobs::creature(engine.objects.find(villagers[next++])))  // null if he has left
                    villager->change_data<Memories>().entries[0].day = step;
            double& slowest = step < SAVE_INTERVAL - 10 ? longest : longest_of_save;
            slowest = std::max(slowest, time_of_step(engine));
        }
        usual = std::min(usual, longest);
        saving = std::min(saving, longest_of_save);
    }
    return saving / usual;
});

const Limit thinking("the longest step of 5,000 creatures, beside the median", 4, [] {
    CreatureWorld world;
    world.mobs.register_mob("bench:sheep",
                            {.traits = {.kind = MobKind::animal, .passive = true, .fear_height = 3, .view_range = 10},
                             .follow = {"farming:wheat"},
                             .runaway_from = {"bench:wolf"}});
    world.start();
    for (int i = 0; i < 5000; ++i)
        world.engine.objects.add("bench:sheep", {i % 100 * 1.3 - 65, 8.75, i / 100 * 2.6 - 65});
    std::vector<double> times;
    for (int step = 1; step < SAVE_INTERVAL - 10; ++step) times.push_back(time_of_step(world.engine));
    times.erase(times.begin(), times.begin() + 30);  // without the steps in which the creatures fall to the ground
    std::sort(times.begin(), times.end());
    return times.back() / times[times.size() / 2];
});

}  // namespace
}  // namespace hearthvale
