/*
 * Drives `Falling` on a map of one block and compares what its two callbacks report. Both go
 * through `tell`, which adds the kind of event, the node's name, its note and its height to
 * `story`, so the tests can check the order of events as well as their number. A test registers
 * nodes with `node`, places them with `put`, and then has to call `check` or `check_around`
 * itself.
 */
#include "engine/world/falling.h"

#include <gtest/gtest.h>

#include "engine/world/block_test.h"

namespace hearthvale {

class FallingTest : public testing::Test {
protected:
    void SetUp() override {
        map.add_block(made_block({0, 0, 0}));
        falling.let_fall = [this](Pos p, Node node, const NodeMeta& meta) { tell("fell", p, node, meta); };
        falling.break_off = [this](Pos p, Node node, const NodeMeta& meta) { tell("broke", p, node, meta); };
        content.register_node("rock", {});
    }
    void tell(const std::string& what, Pos p, Node node, const NodeMeta& meta) {
        // The place must be empty by now, so the name and the note can only come from the
        // arguments.
        EXPECT_EQ(map.get(p), AIR);
        story.push_back(what + " " + content.name(node.id) + meta.text("note") + " " + std::to_string(p.y));
    }
    void node(const std::string& name, Groups groups, ParamType2 paramtype2 = ParamType2::none) {
        ItemDef def;
        def.groups = std::move(groups);
        def.paramtype2 = paramtype2;
        // Nodes that are only attached can't hold up others here.
        def.walkable = def.groups.contains("falling_node");
        content.register_node(name, def);
    }
    void put(Pos pos, const std::string& name, int param2 = 0) { map.set(pos, Node(content.id(name), param2)); }

    // Members are built in this order, and later ones keep using earlier ones.
    Log log;
    Registry content{log};
    Clock clock;
    Map map{content, clock};
    Falling falling{map, content};
    std::vector<std::string> story;
};

TEST_F(FallingTest, AColumnFallsFromItsFootWithAllThatHangsOnIt) {
    node("sand", {{"falling_node", 1}});
    node("plant", {{"attached_node", 1}});
    node("torch", {{"attached_node", 1}}, ParamType2::wallmounted);
    // In both groups: `let_go` tests for falling first, so without a node below, it falls and
    // doesn't break off.
    node("fork", {{"falling_node", 1}, {"attached_node", 1}});
    put({5, 1, 5}, "rock");
    for (int y = 2; y < 5; ++y) put({5, y, 5}, "sand");
    put({5, 5, 5}, "fork");
    map.meta({5, 5, 5}).set("note", "!");
    put({6, 3, 5}, "torch", 3);
    put({9, 0, 9}, "sand");  // the block below isn't in memory
    put({9, 1, 9}, "plant");
    falling.check_around({5, 2, 5});
    falling.check_around({9, 0, 9});
    EXPECT_TRUE(story.empty());
    map.remove({5, 1, 5});
    falling.check_around({5, 1, 5});
    // The fall of the sand at 3 puts the sand at 4 and the torch on the waiting list. Only the
    // fall at 4 adds the fork, so the torch goes first.
    EXPECT_EQ(story,
              (std::vector<std::string>{"fell sand 2", "fell sand 3", "fell sand 4", "broke torch 3", "fell fork! 5"}));
}

TEST_F(FallingTest, AttachedNodesNeedTheSupportThatTheyName) {
    node("torch", {{"attached_node", 1}}, ParamType2::wallmounted);
    node("sign", {{"attached_node", 1}}, ParamType2::colorwallmounted);
    node("plant", {{"attached_node", 1}}, ParamType2::facedir);
    const Pos here{5, 5, 5};
    // In the sign's 8 * 7 + 4 = 60, the low three bits give direction 4, and the others must not
    // matter. The plant isn't wallmounted, so it stands on the node below whatever its `param2`.
    const struct {
        const char* name;
        int param2;
        Pos support;
    } cases[] = {{"torch", 0, {0, 1, 0}},        {"torch", 1, {0, -1, 0}}, {"torch", 2, {1, 0, 0}},
                 {"torch", 3, {-1, 0, 0}},       {"torch", 4, {0, 0, 1}},  {"torch", 5, {0, 0, -1}},
                 {"sign", 8 * 7 + 4, {0, 0, 1}}, {"plant", 3, {0, -1, 0}}};
    for (const auto& [name, param2, support] : cases) {
        SCOPED_TRACE(name + std::to_string(param2));
        put(here, name, param2);
        // A node of an unregistered kind is a support as well.
        put(here + support, "gone:unregistered");
        EXPECT_FALSE(falling.check(here));
        // Rock on the opposite side must not hold the node.
        put(here - support, "rock");
        map.remove(here + support);
        EXPECT_TRUE(falling.check(here));
        map.remove(here - support);
    }
}

TEST_F(FallingTest, EachGoesOnceThoughItsCallbacksCheckToo) {
    int destroyed = 0;
    ItemDef def;
    def.groups = {{"attached_node", 1}};
    // This runs while `let_go` removes the node, so both calls only add to the waiting list.
    // `check` doesn't look at neighbours by itself: the second brick is reached through this
    // `check_around`.
    def.on_destruct = [&](Pos p) {
        ++destroyed;
        falling.check_around(p);
        falling.check(p);
    };
    content.register_node("brick", def);
    for (int y = 2; y < 16; ++y) put({5, y, 5}, "brick");
    EXPECT_TRUE(falling.check({5, 2, 5}));
    EXPECT_EQ(destroyed, 14);
    EXPECT_EQ(story.size(), 14U);
}

}  // namespace hearthvale
