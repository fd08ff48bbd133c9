/*
 * Tests the turns through the registered tool and, for the wear, through `handler` itself. The
 * fixture registers one node for each way in which a node can take part: by its `paramtype2`, by
 * hanging on a wall, by `on_rotate` or by `can_dig`. A test puts one of them at `PLACE`, turns it
 * and compares `param2` and the wear. `answer` and `proposed` connect a test with the callback of
 * "test:asked".
 */
#include "mods/screwdriver/screwdriver.h"

#include "mods/game_test.h"

namespace hearthvale {
namespace {

constexpr Pos PLACE{3, 9, 3};
constexpr const char* TOOL = "screwdriver:screwdriver";

struct ScrewdriverTest : GameTest {
    Screwdriver screwdriver{engine};
    std::optional<bool> answer;  // the result of `on_rotate` of "test:asked"
    // Not a possible `param2`, so finding 0 here later proves that `on_rotate` was called.
    int proposed = -1;

    ScrewdriverTest() {
        const auto add = [&](const std::string& name, ParamType2 kind, const std::function<void(ItemDef&)>& more = {}) {
            ItemDef def;
            def.paramtype2 = kind;
            if (more) more(def);
            engine.content.register_node("test:" + name, def);
        };
        add("plain", ParamType2::none);
        add("facing", ParamType2::facedir);
        add("coloured", ParamType2::colorfacedir);
        add("wall", ParamType2::wallmounted);
        add("hung", ParamType2::wallmounted, [](ItemDef& def) { def.groups = {{"attached_node", 1}}; });
        add("simple", ParamType2::facedir, [](ItemDef& def) { def.on_rotate = Screwdriver::rotate_simple; });
        add("fixed", ParamType2::facedir, [](ItemDef& def) { def.on_rotate = Screwdriver::disallow; });
        // Has no `on_rotate`, so its `can_dig` decides about the turn.
        add("kept", ParamType2::facedir, [](ItemDef& def) { def.can_dig = [](Pos, Actor) { return false; }; });
        add("asked", ParamType2::none, [this](ItemDef& def) {
            // Reads `answer` when it is called, so a test can change the reply after the node is
            // registered.
            def.on_rotate = [this](Pos, Node, Actor, RotateMode, int new_param2) {
                proposed = new_param2;
                return answer;
            };
        });
        start();
    }
    // Turns the node by a tap or a long tap. Returns whether that has worn the tool.
    bool turn(RotateMode mode) {
        // The tool is given by name and so starts unworn, which means that wear in the result
        // comes from this one turn.
        return (mode == ROTATE_FACE ? use(TOOL, face(PLACE)) : place(TOOL, face(PLACE))).wear > 0;
    }
};

TEST_F(ScrewdriverTest, TurnsByTheNodesKind) {
    struct Case {
        const char* node;
        int param2, face, axis;
    };
    // Some of these cross a limit. 23 is axis 5 with turn 3, so by face it wraps to 20 and by axis
    // to 0. 63 is 32 plus the invalid rotation 31, which leaves 32. For a wall, 12 is 8 plus wall
    // 4, which goes to wall 2 and gives 10.
    for (const auto& [node, param2_before, by_face, by_axis] : std::vector<Case>{
             {"facing", 0, 1, 4},
             {"facing", 3, 0, 4},
             {"facing", 5, 6, 8},
             {"facing", 23, 20, 0},
             {"facing", 24, 0, 0},
             {"facing", 37, 38, 40},
             {"coloured", 63, 32, 32},
             {"wall", 0, 1, 3},
             {"wall", 1, 0, 0},
             {"wall", 2, 5, 5},
             {"wall", 3, 4, 4},
             {"wall", 4, 2, 2},
             {"wall", 5, 3, 1},
             {"wall", 7, 0, 0},
             {"wall", 12, 10, 10},
         }) {
        SCOPED_TRACE(node + std::to_string(param2_before));
        // The node is set anew for either mode, so both start from the same `param2`.
        for (const auto& [mode, wanted] : {std::pair{ROTATE_FACE, by_face}, {ROTATE_AXIS, by_axis}}) {
            set(PLACE, std::string("test:") + node, param2_before);
            // The field would be lost if the turn set the node instead of swapping it.
            engine.map.meta(PLACE).set("kept", "yes");
            EXPECT_TRUE(turn(mode));
            EXPECT_EQ(param2(PLACE), wanted);
            EXPECT_EQ(engine.map.meta(PLACE).text("kept"), "yes");
        }
    }
}

TEST_F(ScrewdriverTest, WhatHangsKeepsToAWallThatHolds) {
    set(PLACE, "test:hung", 1);
    // Wall 1 is the ground and 0 the node above. The turn proposes 0, finds no hold there and
    // comes back to 1.
    EXPECT_TRUE(turn(ROTATE_FACE)) << "nothing above: it stays, and the tool wears all the same";
    EXPECT_EQ(param2(PLACE), 1);
    set(PLACE.above(), "test:plain");
    turn(ROTATE_FACE);
    EXPECT_EQ(param2(PLACE), 0);
    // The node goes from the ceiling to the wall at +z, the only one that holds it.
    set(PLACE + Pos{0, 0, 1}, "test:plain");
    // From 0 this mode tries wall 3 first, where nothing holds, and then 4.
    turn(ROTATE_AXIS);
    EXPECT_EQ(param2(PLACE), 4);
    // The check for falling nodes runs after the turn and must not take the node down.
    EXPECT_EQ(name(PLACE), "test:hung");
}

TEST_F(ScrewdriverTest, TheNodeDecides) {
    struct Case {
        const char* node;
        RotateMode mode;
        std::optional<bool> answer;
        int param2;
        bool wears;
    };
    // The answer matters for "asked" alone, whose `param2` stays 0 because it has no direction to
    // propose. Without an answer or with true the tool still wears; false costs nothing.
    for (const auto& [node, mode, says, wanted, wears] : std::vector<Case>{
             {"simple", ROTATE_FACE, {}, 1, true},
             {"simple", ROTATE_AXIS, {}, 0, false},
             {"fixed", ROTATE_FACE, {}, 0, false},
             {"kept", ROTATE_FACE, {}, 0, false},
             {"plain", ROTATE_FACE, {}, 0, false},
             {"asked", ROTATE_FACE, {}, 0, true},
             {"asked", ROTATE_FACE, true, 0, true},
             {"asked", ROTATE_FACE, false, 0, false},
         }) {
        SCOPED_TRACE(node);
        answer = says;
        set(PLACE, std::string("test:") + node);
        EXPECT_EQ(turn(mode), wears);
        EXPECT_EQ(param2(PLACE), wanted);
    }
    EXPECT_EQ(proposed, 0);

    set(PLACE, "test:facing");
    // The outer function gets the former rule and returns the new one. With everybody creative the
    // node still turns, from 0 to 1, but the tool doesn't wear.
    engine.rules.is_creative.replace([](auto) { return [](const std::string&) { return true; }; });
    EXPECT_FALSE(turn(ROTATE_FACE));
    EXPECT_EQ(param2(PLACE), 1);
    engine.rules.is_protected.replace([](auto) { return [](Pos, const std::string&) { return true; }; });
    // Empties the feed, so that its first event below comes from the refused turn.
    engine.feed.take();
    turn(ROTATE_FACE);
    EXPECT_EQ(param2(PLACE), 1);
    EXPECT_TRUE(std::holds_alternative<ViolationEvent>(engine.feed.take().at(0)));
}

TEST_F(ScrewdriverTest, WearsOutWithItsLastUse) {
    for (const int uses : {1, 2, 200}) {
        ItemStack tool = TOOL;
        int turns = 0;
        set(PLACE, "test:facing");
        // The second condition stops the loop one turn too late if the tool doesn't break, so the
        // test fails instead of running on.
        while (!tool.empty() && turns <= uses) {
            // The result can be dereferenced because a node is pointed at and nothing protects it.
            tool = *screwdriver.handler(tool, *alice, face(PLACE), ROTATE_FACE, uses);
            ++turns;
        }
        EXPECT_EQ(turns, uses);
    }
}

}  // namespace
}  // namespace hearthvale
