/*
 * Runs whole engines in temporary folders and checks what can be seen from outside: the order of
 * work in a step, how land and objects sleep and wake, and what a world keeps from one run to the
 * next. The tests with the fixture let nodes, objects and jobs append words to one string, and
 * compare that string after each stretch of steps. The other tests build engines of their own,
 * because they need special stored values, several runs or land made in the background.
 */
#include "engine/engine.h"

#include <gtest/gtest.h>

#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/hook.h"
#include "engine/base/jobs.h"
#include "engine/base/temporary_folder.h"
#include "engine/objects/objects.h"
#include "engine/objects/players.h"
#include "engine/world/block_actions.h"
#include "engine/world/storage.h"

namespace hearthvale {

// A world of level stone whose top nodes lie at y 8, with alice on it. `story` tells what happens.
class EngineTest : public testing::Test {
protected:
    // Writes its life into the story: waking, each step and leaving. As it refers to the fixture's
    // string, it has no state of its own to store.
    struct Stone final : Entity {
        Stone(Objects& objects, std::string& told) : Entity(objects), story(told) {}
        void on_activate(const std::string&, double away) override {
            story += "awake after " + number_text(away) + "; ";
        }
        void on_step(double, const Contacts&) override { story += "object; "; }
        bool leave() override { return story += "left; ", true; }
        std::string& story;
    };

    // Registers everything before `start`, which closes the content. The entities "stone" and
    // "wanderer" share one class and differ only in `stays_awake`, so differences in the story
    // come from that flag.
    void SetUp() override {
        ItemDef bell, grass, water;
        bell.on_timer = [this](Pos, double elapsed) {
            return story += "timer " + measured_text(elapsed) + "; ", false;
        };
        grass.floodable = true;
        grass.on_flood = [this](Pos, Node, Node) { story += "liquid; "; };
        water.liquidtype = LiquidType::source;
        water.liquid_alternative_source = "water";
        water.liquid_alternative_flowing = "flowing";
        engine.content.register_node("bell", bell);
        engine.content.register_node("grass", grass);
        engine.content.register_node("water", water);
        // The flowing form is the same definition with another type; both name the same pair of
        // alternatives.
        water.liquidtype = LiquidType::flowing;
        engine.content.register_node("flowing", water);
        engine.actions.add(PeriodicAction{
            .nodenames = {"bell"}, .interval = 0.5, .action = [this](Pos, Node, int) { story += "action; "; }});
        const auto make = [this](Objects& o) { return std::make_unique<Stone>(o, story); };
        engine.objects.register_entity("stone", {.make = make});
        engine.objects.register_entity("wanderer", {.make = make, .stays_awake = true});
        engine.start();
        alice = engine.players.join("alice");
        alice->set_position({0, 8.5, 0});
        // Brings in the land around alice without letting noticeable time pass, so that tests can
        // set nodes there at once.
        engine.step(0);
    }
    void TearDown() override { engine.stop(); }

    // Hands out the story and leaves it empty, so each check sees only what happened since the
    // last one.
    std::string told() { return std::exchange(story, {}); }

    // The folder and the story are declared before the engine and so outlive it: its destructor
    // can still use both.
    const TemporaryFolder folder;
    std::string story;
    Engine engine{{.world = folder.path, .generator = "bare", .scripted = true}};
    Player* alice = nullptr;
    const Pos bell{3, 9, 0};
};

TEST_F(EngineTest, AStepHasItsOrder) {
    engine.on_step.add([this](double) { story += "step; "; });
    engine.objects.add("stone", {0, 9, 3});
    engine.map.set({-3, 9, 0}, engine.content.id("grass"));
    engine.map.set({-4, 9, 0}, engine.content.id("water"));
    engine.map.set(bell, engine.content.id("bell"));
    engine.map.start_timer(bell, 0.3);
    // Runs before the timers of the same step. It starts the bell's timer anew, so the 0.3 seconds
    // set above, though over by then, don't set it off.
    engine.jobs.after(0.4, [&] {
        story += "job; ";
        engine.jobs.after(0, [this] { story += "next job; "; });
        engine.map.start_timer(bell, 0);
    });
    told();
    engine.step(0.5);
    // A job or timer started with 0 during the step isn't run in it any more; both come in the
    // next one.
    EXPECT_EQ(told(), "job; action; liquid; object; step; ");
    engine.step(0.1);
    // Only 0.1 seconds have passed since the action with its interval of 0.5, so it is missing
    // here. The water has nothing left to flood.
    EXPECT_EQ(told(), "next job; timer 0.1; object; step; ");
}

TEST_F(EngineTest, WhatNobodyIsNearSleepsAndCatchesUpOnce) {
    engine.objects.add("stone", bell.above());
    engine.map.set(bell, engine.content.id("bell"));
    engine.map.start_timer(bell, 5);
    told();
    alice->set_position({500, 8.5, 0});
    engine.step(1);
    // The land falls asleep at the end of the step, so bell and stone still act once after alice
    // has gone.
    EXPECT_EQ(told(), "action; object; left; ");
    for (int i = 0; i < 29; ++i) engine.step(1);
    // After 30 seconds the land is asleep but in memory; the next 2 seconds take it past the
    // limit.
    EXPECT_TRUE(engine.map.loaded(bell));
    engine.step(2);
    EXPECT_FALSE(engine.map.loaded(bell));

    alice->set_position({0, 8.5, 0});
    engine.step(8);
    // The steps add up to 1 + 29 + 2 + 8 = 40 seconds. The timer counts all of them, the stone
    // only the 39 since it fell asleep. The first action makes up for the whole absence, however
    // many intervals it held; the second belongs to this step.
    EXPECT_EQ(told(), "action; awake after 39; timer 40; action; object; ");
}

TEST_F(EngineTest, WhoStaysAwakeGoesOnWhereverLandIsInMemory) {
    const Vec beside{70, 9, 0}, beyond{90, 9, 0};  // in the active land, and behind its border
    const auto pass = [&](int seconds) {
        for (; seconds > 0; --seconds) engine.step(1);
        return told();
    };
    pass(40);  // so that the land has been in memory for long when it falls asleep
    for (const char* type : {"stone", "wanderer"}) engine.objects.add(type, beyond);
    engine.objects.add("wanderer", beside);
    told();
    // In the first second all three objects step, and the stone leaves right after its own turn,
    // as its land isn't active. The second has just the two wanderers.
    EXPECT_EQ(pass(2), "object; left; object; object; object; object; ");
    // The land falls asleep under one of them, but stays in memory.
    alice->set_position({-10, 8.5, 0});
    // One second with both wanderers, at whose end one leaves, then two seconds with the other
    // alone.
    EXPECT_EQ(pass(3), "object; object; left; object; object; ");
    pass(30);
    // Two objects in one second show that the wanderer that left has come back in the meantime.
    EXPECT_EQ(pass(1), "object; object; ");
    alice->set_position({500, 8.5, 0});
    // Staying awake ends where land leaves memory, so now both go.
    EXPECT_TRUE(pass(40).ends_with("left; left; "));
    alice->set_position({-10, 8.5, 0});
    pass(32);
    EXPECT_EQ(pass(1), "object; object; ");
}

// The first of them comes to where nothing is in memory, and the second to a map block without land, in which the first
// waits.
TEST_F(EngineTest, NobodyStaysAwakeWhereLandIsNotMadeYet) {
    Entity* const wanderers[] = {engine.objects.add("wanderer", {0, 9, 0}), engine.objects.add("wanderer", {0, 9, 0})};
    for (Entity* wanderer : wanderers) wanderer->set_position({500, 9, 0});
    told();
    engine.step(0.1);
    EXPECT_EQ(told(), "object; left; object; left; ");
}

TEST(EngineStart, LeavesAWorldThatItRefusesAsItWas) {
    const TemporaryFolder folder;
    Log log;
    {
        // The inner block closes this storage before the engine opens the same world.
        Storage storage(folder.path, log);
        storage.set_value("run", "7");
        // The engine reads this only after it has set a seed and run 8. The checks below show that
        // neither got into the file.
        storage.set_value("node_names", "torn");
        storage.commit();
    }
    EXPECT_THROW(Engine({.world = folder.path, .generator = "bare"}), WorldError);
    const Storage storage(folder.path, log);
    EXPECT_EQ(storage.value("run"), "7");
    EXPECT_EQ(storage.value("seed"), std::nullopt);
}

TEST(EngineLand, IsMadeWhereSomebodyIsAndNotWhereHeWas) {
    const TemporaryFolder folder;
    Engine engine{{.world = folder.path, .generator = "bare"}};
    engine.start();
    Player* alice = engine.players.join("alice");
    const Pos last{20'000, 8, 0};
    // Visits 11 places, 1000 nodes apart, with one short step at each. Without the option
    // `scripted`, steps don't wait for land, so requests for places she has left could pile up.
    for (Pos p = last - Pos{10'000, 0, 0}; p.x <= last.x; p.x += 1000) {
        alice->set_position(Vec(p.above()));
        engine.step(0.1);
    }
    // Waits for two opposite corners around the last place. If land were also finished for the
    // other places, there could be up to 11 times 64 chunks, far more than the 100 allowed below.
    for (const int side : {-96, 96})
        while (!engine.map.loaded(last + Pos{side, side, side})) engine.work_ahead();
    // At most 64 chunks of 125 blocks lie around alice, and the other threads had begun some more.
    EXPECT_LT(engine.map.blocks().size(), 100U * 125);
    engine.stop();
}

TEST(EngineStart, StoredNumbersCountAsFarAsOneCanReckonWithThem) {
    const TemporaryFolder folder;
    // Each round overwrites the values in the same folder: one far beyond any integer, one at the
    // upper limit, and one below zero.
    for (const auto& [now, days] : {std::pair{"1e300", "1e300"}, {"9223372036854775807", "2147483647"}, {"-5", "-5"}}) {
        Log log;
        {
            Storage storage(folder.path, log);
            for (const auto& [key, value] : {std::pair{"now", now}, {"day_count", days}, {"run", "2147483647"}})
                storage.set_value(key, value);
            storage.commit();
        }
        Engine engine({.world = folder.path, .generator = "bare", .scripted = true});
        engine.start();
        const std::int64_t before = engine.clock.now();
        engine.players.join("alice");
        // So close to midnight that the next second starts a new day. The day count must have room
        // to grow by one, even when the largest int was stored.
        engine.clock.set_time_of_day(0.9999999);
        const int day = engine.clock.day_count();
        engine.step(1);
        EXPECT_GE(before, 0) << now;
        EXPECT_EQ(engine.clock.now(), before + Clock::SECOND) << now;
        EXPECT_EQ(engine.clock.day_count(), day + 1) << days;
        engine.stop();
    }
}

// Another world may take the old name.
TEST(EngineFiles, FollowTheWorldsFolderWhenItIsRenamed) {
    const TemporaryFolder folder;
    const auto before = folder.path / "before", after = folder.path / "after";
    Engine engine{{.world = before, .generator = "bare", .scripted = true}};
    engine.start();
    engine.files.write("notes", "mine");
    engine.save();
    std::filesystem::rename(before, after);
    // Takes the old name with an empty folder; a file written by path instead of into the opened
    // folder would turn up here.
    std::filesystem::create_directory(before);
    engine.files.write("later", "mine, too");
    engine.save();
    EXPECT_EQ(engine.files.read("notes"), "mine");
    EXPECT_TRUE(std::filesystem::exists(after / "later"));
    EXPECT_TRUE(std::filesystem::is_empty(before));
    engine.stop();
}

// The items that the pedlar drops when he leaves come to lie in a map block that has already gone to sleep.
TEST(EngineEnd, StoresWhatIsLeftBehind) {
    struct Pedlar final : Entity {
        using Entity::Entity;
        // The comma drops the items first and then returns false.
        bool leave() override { return objects_.drop({-5, 10, 0}, "bell 3"), false; }
    };
    const TemporaryFolder folder;
    for (const bool first : {true, false}) {
        Engine engine{{.world = folder.path, .generator = "bare", .scripted = true}};
        engine.objects.register_entity("pedlar", {.make = [](Objects& o) { return std::make_unique<Pedlar>(o); }});
        engine.start();
        engine.players.join("alice")->set_position({0, 8.5, 0});
        // Brings the land in without a step, so stored items haven't begun to fall and still lie
        // where they were dropped.
        engine.follow_players();
        // The first run starts with nothing there; the second finds the stack that the first one
        // stored while stopping.
        EXPECT_EQ(engine.objects.within({-5, 10, 0}, 1).size(), first ? 0U : 1U);
        if (first) engine.objects.add("pedlar", {5, 9, 0});
        engine.stop();
    }
}

}  // namespace hearthvale
