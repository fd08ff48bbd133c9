/*
 * Tests how periodic actions run at their interval, chance and neighbours, and how load actions
 * run when a block wakes. The fixture holds a world of two active blocks and a clock that the
 * tests advance. A test adds actions, calls start, and then waits, which steps the actions, or
 * activates a block by hand. A restart drops the actions but keeps the map, the clock and what
 * start returned, like a new run of the game.
 */
#include "engine/world/block_actions.h"

#include <gtest/gtest.h>

#include "engine/world/block_test.h"

namespace hearthvale {

class BlockActionsTest : public testing::Test {
protected:
    void SetUp() override {
        for (const char* name : {"rock", "moss", "lamp"}) content.register_node(name, {});
        for (int x = 0; x <= 1; ++x) add_block({x, 0, 0});
        restart();
    }
    Block& add_block(BlockPos pos) {
        auto block = made_block(pos);
        block->active = true;
        block->new_to_actions = false;
        return map.add_block(std::move(block));
    }
    void sleep(Block& block) {
        // Notes how far the actions have come in the block, from which activate later works out
        // the runs it missed.
        actions->note_acted_until(block);
        map.set_active(block, false);
    }
    // Starts the game again, with no actions at first.
    void restart() {
        actions = std::make_unique<BlockActions>(map, content, clock);
        actions->count_objects = [this](BlockPos) { return ++counts; };
    }
    void start() { known = actions->start(known); }
    void wait(double seconds, int steps = 1) {
        for (int i = 0; i < steps; ++i) {
            clock.advance(static_cast<std::int64_t>(seconds * Clock::SECOND));
            actions->step();
        }
    }
    void fill(BlockPos pos, const char* name) {
        Block& block = *map.block(pos);
        block.nodes.fill(content.id(name));
        block.count_all();
    }
    // Returns an action that counts its runs.
    PeriodicAction counting(int& runs) {
        return {.nodenames = {"rock"}, .interval = 1, .action = [&](Pos, Node, int) { ++runs; }};
    }

    Log log;
    Registry content{log};
    Clock clock;
    Map map{content, clock};
    std::unique_ptr<BlockActions> actions;
    // What the last start returned. The next start gets it after a restart and can tell load
    // actions that were known before from new ones.
    std::optional<std::string> known;
    int counts = 0;
};

TEST_F(BlockActionsTest, EachIntervalEndsByItself) {
    map.set({1, 1, 1}, content.id("rock"));
    int fast = 0, slow = 0;
    PeriodicAction action = counting(fast);
    actions->add(action);
    action = counting(slow);
    action.interval = 2.5;
    actions->add(action);
    start();
    // After 4.9 seconds the fast action has run at 1, 2, 3 and 4 and the slow one at 2.5. The next
    // step reaches 5.0, where both are due.
    wait(0.1, 49);
    EXPECT_EQ(fast, 4);
    EXPECT_EQ(slow, 1);
    wait(0.1);
    EXPECT_EQ(fast, 5);
    EXPECT_EQ(slow, 2);
    wait(7);  // a long step causes only one run
    EXPECT_EQ(fast, 6);
    sleep(*map.block({0, 0, 0}));
    wait(1);
    EXPECT_EQ(fast, 6);
}

TEST_F(BlockActionsTest, ChancesHoldForEachNode) {
    fill({0, 0, 0}, "rock");
    for (int x = 16; x < 32; x += 5) map.set({x, 7, 7}, content.id("rock"));
    const int nodes = BLOCK_NODES + 4;
    for (const int chance : {1, 2, 50, 800}) {
        SCOPED_TRACE(chance);
        restart();
        std::map<Pos, int> hits;
        PeriodicAction action{.nodenames = {"rock"}, .interval = 1, .chance = chance};
        action.action = [&](Pos p, Node, int) { ++hits[p]; };
        actions->add(action);
        start();
        // Each node should be hit 5 times on average whatever the chance: with 1 in 50, that takes
        // 250 runs. The hits are binomial, so their variance is then 5 * (1 - 1 / 50) = 4.9.
        const int runs = 5 * chance;
        wait(1, runs);
        // Nodes that were never hit are missing in the map, but dividing by the number of all
        // nodes counts them as zero.
        double sum = 0, squares = 0;
        for (const auto& [_, n] : hits) sum += n, squares += n * n;
        const double mean = sum / nodes, variance = squares / nodes - mean * mean;
        EXPECT_NEAR(mean, 5, 0.2);  // five standard errors are 0.17
        EXPECT_NEAR(variance, 5 * (1 - 1.0 / chance), 0.6);
    }
}

TEST_F(BlockActionsTest, NodesThatAnEarlierCallbackChangedArePassedOver) {
    const NodeId rock = content.id("rock"), moss = content.id("moss");
    map.set({1, 1, 1}, rock);
    map.set({2, 1, 1}, rock);
    map.set({20, 1, 1}, rock);
    std::vector<Pos> ran;
    PeriodicAction spread{.nodenames = {"rock"}, .interval = 1};
    spread.action = [&](Pos p, Node, int) {
        ran.push_back(p);
        map.set({2, 1, 1}, moss);
        map.set(p.above(), rock);  // a new node has its turn in the next run
        map.set(p, content.id("new:name" + std::to_string(ran.size())));
    };
    actions->add(spread);
    start();
    wait(1);
    EXPECT_EQ(ran, (std::vector<Pos>{{1, 1, 1}, {20, 1, 1}}));
    wait(1);
    EXPECT_EQ(ran.size(), 4U);
}

TEST_F(BlockActionsTest, OneOfThe26NodesAroundMustFit) {
    // In the fourth case the node above is at y = 16, in a block that isn't in memory and so
    // counts as ignore. In the third, all 26 are inside the block. An empty list sets no
    // condition.
    const struct {
        const char* node;
        Pos place;
        std::vector<std::string> neighbors;
        int runs;
    } cases[] = {{"rock", {15, 5, 5}, {"lamp"}, 1},  // the neighbour is in the next block
                 {"lamp", {2, 2, 2}, {"lamp"}, 0},   // a node isn't its own neighbour
                 {"rock", {3, 9, 3}, {"moss", "ignore"}, 0},
                 {"rock", {3, 15, 3}, {"moss", "ignore"}, 1},
                 {"rock", {3, 9, 3}, {}, 1}};
    for (const auto& [node, place, neighbors, expected] : cases) {
        SCOPED_TRACE(node + shown(place) + shown(neighbors));
        restart();
        int runs = 0;
        PeriodicAction action = counting(runs);
        action.nodenames = {node};
        action.neighbors = neighbors;
        actions->add(action);
        start();
        map.set({16, 6, 6}, content.id("lamp"));
        sleep(*map.block({1, 0, 0}));
        map.set(place, content.id(node));
        wait(1);
        map.remove(place);
        EXPECT_EQ(runs, expected);
    }
}

TEST_F(BlockActionsTest, ObjectsAreCountedOnceForABlockAndRun) {
    fill({0, 0, 0}, "rock");
    map.set({20, 1, 1}, content.id("rock"));
    int runs = 0;
    actions->add(counting(runs));
    start();
    wait(1);
    EXPECT_EQ(runs, BLOCK_NODES + 1);
    EXPECT_EQ(counts, 2);
}

TEST_F(BlockActionsTest, ABlockCatchesUpInOneRun) {
    fill({0, 0, 0}, "rock");
    int caught_up = 0, never = 0;
    PeriodicAction action = counting(caught_up);
    action.chance = 100;
    actions->add(action);
    action = counting(never);
    action.catch_up = false;
    actions->add(action);
    start();
    Block& block = *map.block({0, 0, 0});
    sleep(block);
    // 69 seconds are missed while asleep. The 70th isn't caught up but left to the step after
    // activation, where it falls due for both actions.
    wait(1, 69);
    EXPECT_EQ(caught_up, 0);
    clock.advance(Clock::SECOND);  // blocks become active before the step's periodic actions, which then run there too
    map.set_active(block, true);
    actions->activate(block);
    // Each node runs at most once for all the missed runs, with a chance of about 0.5. The
    // standard deviation of the sum is 32, so 160 allows five of them.
    EXPECT_NEAR(caught_up, BLOCK_NODES * 0.5, 160);  // 1 - 0.99 ^ 69
    EXPECT_EQ(never, 0);
    const int before = caught_up;
    actions->activate(block);  // nothing is left to catch up
    EXPECT_EQ(caught_up, before);
    wait(0);
    EXPECT_EQ(never, BLOCK_NODES);
}

TEST_F(BlockActionsTest, LoadActionsRunAtEveryLoadOrOnceAndSomeOnlyInOlderBlocks) {
    std::string ran;
    const auto add = [&](const std::string& name, bool every, bool stored) {
        actions->add(LoadAction{.name = name,
                                .nodenames = {"gone:old"},
                                .run_at_every_load = every,
                                .only_stored_before = stored,
                                .action = [&ran, name](Pos, Node) { ran += name; }});
    };
    const auto block = [&](int x) -> Block& {
        Block& made = add_block({x, 0, 0});
        made.new_to_actions = true;
        map.set_active(made, false);
        map.set({x * 16, 1, 1}, content.id("gone:old"));  // a name that nobody registers
        return made;
    };
    const auto wake = [&](Block& b) {
        ran.clear();
        map.set_active(b, true);
        actions->activate(b);
        return ran;
    };

    add("E", true, false), add("O", false, false), add("S", false, true);
    start();
    Block &first = block(2), &seen_from_afar = block(3);
    // The block was made when all three actions were known already, so S, meant for blocks stored
    // before it came, passes it over.
    EXPECT_EQ(wake(first), "EO");
    EXPECT_EQ(wake(first), "E");
    ran.clear();
    map.making_land = true;
    // Land made in a block that is awake brings the one-time action again, once in two steps. E
    // doesn't run, as nothing was loaded.
    map.swap({32, 2, 1}, content.id("rock"));
    map.making_land = false;
    wait(0.1, 2);
    EXPECT_EQ(ran, "O");
    sleep(first);

    restart();  // a later version of the game
    add("E", true, false), add("O", false, false), add("S", false, true), add("N", false, false), add("T", false, true);
    start();
    wait(0.1);
    // N and T are new in this game, and the block is older than both. O has had its run here, and
    // S was known before the block was made.
    EXPECT_EQ(wake(first), "ENT");
    EXPECT_EQ(wake(first), "E");
    // This block was never awake in the first game, so O is still due. The block made last is
    // newer than T, which leaves T out there.
    EXPECT_EQ(wake(seen_from_afar), "EONT");
    EXPECT_EQ(wake(block(4)), "EON");
}

}  // namespace hearthvale
