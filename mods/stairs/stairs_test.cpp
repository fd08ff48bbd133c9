/*
 * Plays through the placing of stairs and slabs in a small game world and compares the resulting
 * name, param2 and stack count. The first tests cover the facing taken from the placer's position,
 * the choice between upright and hanging, and slabs placed against slabs. The last one starts the
 * game with the setting for older worlds and waits for the periodic action. Inside the loops each
 * case removes the node it placed, so that the next one finds room.
 */
#include "mods/stairs/stairs.h"

#include "engine/base/facing.h"
#include "mods/default/default.h"
#include "mods/game_test.h"

namespace hearthvale {
namespace {

// The order of the members matters: Stairs comes after Default, whose full blocks it looks up
// while registering. The game starts in the constructor's body, when all nodes are registered.
struct StairsTest : GameTest {
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    Stairs stairs{engine};

    explicit StairsTest(const Choices& settings = {}) : GameTest(settings) { start(); }
};

TEST_F(StairsTest, StairRisesAwayFromItsPlacer) {
    struct Case {
        Vec from;  // the placer's position relative to the stair
        int facing;
    };
    // On an exact diagonal the z axis decides, as the cases with 3 on both axes show. With 3.1
    // against 3 the x axis is longer and wins.
    for (const auto& [from, facing] : std::vector<Case>{{{0, 0, -3}, 0},
                                                        {{-3, 0, 0}, 1},
                                                        {{0, 0, 3}, 2},
                                                        {{3, 0, 0}, 3},
                                                        {{-3, 0, -3}, 0},
                                                        {{3, 0, 3}, 2},
                                                        {{-3.1, 0, 3}, 1}}) {
        const Pos floor{5, 8, 5};
        alice->set_position(Vec(floor.above()) + from);
        // One item of the two is used up.
        EXPECT_EQ(place("stairs:stair_stone 2", face(floor)).count, 1);
        EXPECT_EQ(param2(floor.above()), facing);
        engine.map.remove(floor.above());
    }
}

TEST_F(StairsTest, HangsUpsideDownFromWhereThePlacerAims) {
    set({5, 11, 5}, "default:stone");
    set({5, -3, 5}, "default:stone");
    // Makes room for the stair in front of the stone in the depth.
    engine.map.remove({5, -3, 4});
    struct Case {
        const char* what;
        Pos wall;
        Pos side;
        double height;
        bool hangs;
    };
    // The stones are centred at heights 11 and -3. The pair in the depth checks that halves are
    // told apart correctly for negative heights as well.
    for (const auto& [what, wall, side, height, hangs] : std::vector<Case>{
             {"upper half", {5, 11, 5}, {0, 0, -1}, 11.2, true},
             {"lower half", {5, 11, 5}, {0, 0, -1}, 10.8, false},
             {"the very middle", {5, 11, 5}, {0, 0, -1}, 11, false},
             {"top face", {5, 11, 5}, {0, 1, 0}, 11.5, false},
             {"bottom face", {5, 11, 5}, {0, -1, 0}, 10.5, true},
             {"upper half in the depth", {5, -3, 5}, {0, 0, -1}, -2.8, true},
             {"lower half in the depth", {5, -3, 5}, {0, 0, -1}, -3.2, false},
         }) {
        SCOPED_TRACE(what);
        const Pos stands = wall + side;
        // Indexed by the upright facing; 1 and 3 change places when the stair hangs.
        const int upright[] = {0, 1, 2, 3}, hanging[] = {20, 23, 22, 21};
        for (int facing = 0; facing < 4; ++facing) {
            // The placer is moved back from the new stair against the wanted direction, so that
            // looking from there to the stair gives exactly this facing.
            alice->set_position(Vec(stands) - Vec(facing_to_dir(facing)) * 0.3);
            look_at(*alice, {5, height, 4.5});
            place("stairs:stair_inner_wood", face(wall, side));
            EXPECT_EQ(name(stands), "stairs:stair_inner_wood");
            EXPECT_EQ(param2(stands), (hangs ? hanging : upright)[facing]);
            engine.map.remove(stands);
        }
    }
    // The aim at 9.2 would be the upper half of a side, but the new node takes the place of the
    // grass and rests on the ground, so it has to stay upright.
    for (const char* shape : {"stairs:stair_wood", "stairs:slab_wood"}) {
        const Pos grass{5, 9, 5};
        set(grass, "default:grass_1");
        alice->set_position({5, 8.5, 2});
        look_at(*alice, {5, 9.2, 4.5});
        place(shape, face(grass, {0, 0, -1}));
        EXPECT_EQ(engine.map.get(grass), Node(id(shape), 0)) << "stands on the ground";
        engine.map.remove(grass);
    }
    const ItemDef& stair = engine.content.item("stairs:stair_wood");
    // Calls the handler directly, because the usual helper places on behalf of a player.
    stair.on_place("stairs:stair_wood", {}, face({5, 11, 5}));
    EXPECT_EQ(param2({5, 12, 5}), 0) << "nobody places it";
    EXPECT_EQ(stair.on_place("stairs:stair_wood 3", *alice, {})->to_text(), "stairs:stair_wood 3")
        << "pointing at nothing";
}

TEST_F(StairsTest, SlabsCloseWithSlabs) {
    const Pos slab{5, 11, 5};
    struct Case {
        int lies;
        Pos side;
        int param2;
    };
    // The first three cases turn the new slab over so that it meets the old one. In the others the
    // value is simply taken over, even for the odd 7.
    for (const auto& [lies, side, wanted] : std::vector<Case>{{22, {0, 1, 0}, 2},
                                                              {1, {0, -1, 0}, 21},
                                                              {3, {0, -1, 0}, 23},
                                                              {2, {0, 1, 0}, 2},
                                                              {20, {0, -1, 0}, 20},
                                                              {7, {1, 0, 0}, 7}}) {
        set(slab, "stairs:slab_stone", lies);
        EXPECT_EQ(place("stairs:slab_wood 2", face(slab, side)).count, 1);
        EXPECT_EQ(name(slab + side), "stairs:slab_wood");
        EXPECT_EQ(param2(slab + side), wanted);
        EXPECT_EQ(param2(slab), lies);
        // The space was filled by the line above, so nothing is placed and nothing may be taken
        // from the stack.
        EXPECT_EQ(place("stairs:slab_wood 2", face(slab, side)).count, 2) << "no room";
        engine.map.remove(slab + side);
    }
    // From here on every player counts as creative, and the next slab is placed without using up
    // an item.
    engine.rules.is_creative.replace([](auto) { return [](const std::string&) { return true; }; });
    EXPECT_EQ(place("stairs:slab_wood 2", face(slab)).count, 2);
    EXPECT_EQ(name(slab.above()), "stairs:slab_wood");
}

// The setting is read when Stairs is constructed, so it has to be passed in here and cannot be
// changed inside a test.
struct OldStairsTest : StairsTest {
    OldStairsTest() : StairsTest(Choices{{"enable_stairs_replace_abm", "true"}}) {}
};

TEST_F(OldStairsTest, OldUpsideDownNodesAreReplaced) {
    // The facings are turned by upside_down(): 1 becomes 23, 0 becomes 20 and 3 becomes 21.
    const std::tuple<const char*, int, int> cases[] = {
        {"stairs:slab_stone", 1, 23}, {"stairs:stair_wood", 0, 20}, {"stairs:stair_wood", 3, 21}};
    for (const auto& [shape, before, after] : cases) {
        set({3, 9, 3}, std::string(shape) + "upside_down", before);
        // Just longer than the action's interval of 16 seconds.
        wait(16.1);
        EXPECT_EQ(name({3, 9, 3}), shape);
        EXPECT_EQ(param2({3, 9, 3}), after);
    }
}

}  // namespace
}  // namespace hearthvale
