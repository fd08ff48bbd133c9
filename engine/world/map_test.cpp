/*
 * Checks Map on two neighbouring blocks, which cover x from -16 to 15 and y and z from 0 to 15.
 * Each test gets a fixture of its own, and the node types from `told` write their callbacks into
 * one string, so that a single comparison shows which ran and in what order. Time stands still
 * until a test moves the clock, which makes the timer results exact.
 */
#include "engine/world/map.h"

#include <gtest/gtest.h>

#include "engine/world/block_test.h"
#include "engine/world/voxel_buffer.h"

namespace hearthvale {

class MapTest : public testing::Test {
protected:
    void SetUp() override {
        for (int x = -1; x <= 0; ++x) map.set_active(map.add_block(made_block({x, 0, 0})), true);
    }
    // Registers a node type whose callbacks add a sign and the type's name to `story`.
    NodeId told(const std::string& name) {
        ItemDef def;
        // `name` is a reference, but the capture copies the string, so the callbacks can use it
        // after this method has returned.
        def.on_construct = [=, this](Pos) { story += "+" + name; };
        def.on_destruct = [=, this](Pos p) { story += "-" + name + map.meta(p).text("who"); };
        def.after_destruct = [=, this](Pos p, Node old) {
            // The old metadata is gone by now, so "who" adds nothing here, while `on_destruct` can
            // still read it.
            story += "~" + content.name(old.id) + map.meta(p).text("who");
        };
        content.register_node(name, def);
        return content.id(name);
    }
    void wait(double seconds) {
        clock.advance(static_cast<std::int64_t>(seconds * Clock::SECOND));
        map.run_timers();
    }

    // Members are built in this order and destroyed in reverse, so the map never outlives the
    // registry and clock it refers to.
    Log log;
    Registry content{log};
    Clock clock;
    Map map{content, clock};
    std::string story;
    const Pos here{-1, 2, 3};
};

TEST_F(MapTest, SettingRunsCallbacksInOrderAndSwappingNone) {
    const NodeId a = told("a"), b = told("b");
    map.set(here, a);
    map.meta(here).set("who", "!");
    map.swap(here, Node(b, 3));
    EXPECT_EQ(story, "+a");
    EXPECT_EQ(map.meta(here).text("who"), "!");
    map.set(here, a);
    EXPECT_EQ(story, "+a-b!~b+a");
    // `after_destruct` has created new metadata by asking for it, but that is empty and so counts
    // as none.
    EXPECT_EQ(map.find_meta(here), nullptr);
}

TEST_F(MapTest, CallbacksMayChangeThePlaceAgain) {
    const NodeId sand = told("sand"), rock = told("rock");
    ItemDef kelp;
    kelp.after_destruct = [&](Pos p, Node) { map.set(p, sand); };
    content.register_node("kelp", kelp);
    map.set(here, content.id("kelp"));
    // Kelp's callback puts sand here before rock's `on_construct` is due, so rock is destructed
    // without a "+rock" in the story.
    map.set(here, rock);
    EXPECT_EQ(map.get(here), sand);
    EXPECT_EQ(story, "-rock~rock+sand");
}

// IGNORE can't be set. Worlds of older games may have it in land that is made, and there it can be replaced.
TEST_F(MapTest, NobodySetsIgnore) {
    map.set(here, IGNORE);
    map.swap(here, IGNORE);
    EXPECT_EQ(map.get(here).id, AIR);
    map.block(BlockPos::of(here))->nodes.fill(IGNORE);  // as in a world of an older game
    EXPECT_TRUE(map.loaded(here));
    map.set(here, told("a"));
    EXPECT_EQ(map.name(here), "a");
}

TEST_F(MapTest, MetadataStaysReadableUntilTheEndOfTheStep) {
    NodeMeta& meta = map.meta(here);
    meta.set("key", "text");
    map.remove(here);
    EXPECT_EQ(meta.text("key"), "text");
    map.end_step();
    map.meta({500, 0, 0}).set("key", "nowhere");  // has no effect
    EXPECT_EQ(map.find_meta({500, 0, 0}), nullptr);
}

TEST_F(MapTest, TimersRepeatRestartAndStaySwapped) {
    ItemDef def;
    std::vector<double> elapsed;
    def.on_timer = [&](Pos p, double seconds) {
        elapsed.push_back(seconds);
        if (elapsed.size() == 2) map.start_timer(p, 10);  // counts more than the returned true
        return true;
    };
    content.register_node("clock", def);
    content.register_node("clock_on", def);
    map.set(here, content.id("clock"));
    // Runs out after two waits of 1 second, which gives 2. Returning true starts it again, and the
    // wait of 7 gives 7.
    map.start_timer(here, 2);
    wait(1);
    map.swap(here, content.id("clock_on"));
    wait(1);
    wait(7);  // when the timer is late, it runs once, with the whole time
    EXPECT_EQ(elapsed, (std::vector<double>{2, 7}));
    // The clock hasn't moved since the callback started the timer, so all 10 seconds are left.
    EXPECT_EQ(map.timer_left(here), 10);
    map.set(here, content.id("clock"));
    EXPECT_FALSE(map.timer_left(here));
}

TEST_F(MapTest, SearchesAnswerInOrder) {
    const NodeId a = told("a");
    for (const Pos p : {Pos{0, 0, 0}, Pos{-1, 0, 1}, Pos{2, 0, 0}, Pos{-2, 5, 0}, Pos{0, 1, 0}}) map.set(p, a);
    const NodeSet set{"a"};
    EXPECT_EQ(map.find_near({0, 0, 0}, 2, set), (Pos{0, 1, 0}));
    EXPECT_EQ(map.find_near({0, 0, 0}, 2, set, true), (Pos{0, 0, 0}));
    // The squared distance is 2 for both. -1,0,1 is 2 away on x, beyond the radius.
    EXPECT_EQ(map.find_near({1, 0, 1}, 1, set), (Pos{0, 0, 0}));  // as near as 2,0,0, but with a lower x
    EXPECT_EQ(map.find_near({15, 5, 5}, 2, {"ignore"}), (Pos{16, 5, 5}));
    EXPECT_EQ(map.find_in({{-16, 0, 0}, {15, 1, 15}}, set),
              (std::vector<Pos>{{-1, 0, 1}, {0, 0, 0}, {0, 1, 0}, {2, 0, 0}}));
    // 0,0,0 is covered by 0,1,0. The air above 0,1,0 is at y 2 and counts although it is outside
    // the box.
    EXPECT_EQ(map.find_under_air({{-16, 0, 0}, {1, 1, 15}}, set), (std::vector<Pos>{{-1, 0, 1}, {0, 1, 0}}));
    EXPECT_EQ(map.find_in(Box::around({}, 1'000'000), set).size(), 5U) << "only what is in memory is looked at";

    for (const Pos p : {Pos{0, 0, 1}, Pos{2, 1, 0}, Pos{1, 0, 0}, Pos{3, 0, 0}, Pos{-1, 0, 0}})
        map.meta(p).set("x", "y");
    // 3,0,0 is outside the box. 0,0,1 comes last because z is compared first.
    EXPECT_EQ(map.with_meta({{-1, 0, 0}, {2, 1, 1}}), (std::vector<Pos>{{-1, 0, 0}, {1, 0, 0}, {2, 1, 0}, {0, 0, 1}}));
}

TEST_F(MapTest, BuffersRunNoCallbacksAndWaitWhereNoLandIsYet) {
    const NodeId a = told("a");
    map.meta(here).set("key", "stays");
    VoxelBuffer buffer(map, {{-1, 0, 0}, {17, 3, 3}});
    EXPECT_EQ(buffer.get({16, 0, 0}).id, IGNORE);
    for (const Pos p : {here, Pos{15, 1, 1}, Pos{17, 1, 1}}) buffer.set(p, Node(a, 7));
    buffer.set({18, 0, 0}, a);  // outside the buffer
    map.write(buffer);
    EXPECT_EQ(map.get(here), Node(a, 7));
    EXPECT_EQ(map.meta(here).text("key"), "stays");
    // The block at 1,0,0 exists now but isn't `made`, so `get` hides the node that the next line
    // finds in it.
    EXPECT_EQ(map.get({17, 1, 1}).id, IGNORE);
    EXPECT_EQ(map.block({1, 0, 0})->nodes[static_cast<std::size_t>(block_index({17, 1, 1}))].id, a);
    EXPECT_EQ(story, "");
}

}  // namespace hearthvale
