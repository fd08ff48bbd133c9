/*
 * Fills buckets from a pond and pours them out again, with the liquids of the default mod. The
 * tests put a node at `POND`, click it with `use` or `place`, and compare the stack that comes
 * back, the nodes in the world and sometimes the last line of the log. The fixture adds a node
 * that reacts to clicks itself, to show when a bucket leaves the click to the node.
 */
#include "mods/bucket/bucket.h"

#include "mods/default/default.h"
#include "mods/game_test.h"

namespace hearthvale {
namespace {

constexpr Pos POND{3, 8, 3};

struct BucketTest : GameTest {
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    Bucket bucket{engine};
    int punched = 0;

    BucketTest() {
        ItemDef bell;
        // Counting punches shows that an empty bucket passes on a click that it has no use for.
        bell.on_punch = [this](Pos, Node, Actor, const Pointed&) { ++punched; };
        bell.on_rightclick = [](Pos, Node, Actor, ItemStack stack, const Pointed&) { return stack; };
        engine.content.register_node("test:bell", bell);
        start();
    }
};

TEST_F(BucketTest, TakesSourcesAndGivesThemBack) {
    struct Case {
        const char* node;
        const char* beside;
        const char* gives;
        const char* leaves;
    };
    // A river water source stays if another one is beside it, even diagonally, as here. Ordinary
    // water beside it isn't enough, and ordinary water itself is used up. Flowing water and stone
    // leave the bucket empty.
    for (const auto& [node, beside, gives, leaves] : std::vector<Case>{
             {"default:water_source", "default:water_source", "bucket:bucket_water", "air"},
             {"default:lava_source", "default:stone", "bucket:bucket_lava", "air"},
             {"default:river_water_source", "default:water_source", "bucket:bucket_river_water", "air"},
             {"default:river_water_source", "default:river_water_source", "bucket:bucket_river_water",
              "default:river_water_source"},
             {"default:water_flowing", "default:stone", "bucket:bucket_empty", "default:water_flowing"},
             {"default:stone", "default:stone", "bucket:bucket_empty", "default:stone"},
         }) {
        SCOPED_TRACE(std::string(node) + " beside " + beside);
        set(POND, node);
        set(POND + Pos{1, 0, 1}, beside);
        const ItemStack filled = use("bucket:bucket_empty", face(POND));
        EXPECT_EQ(filled.to_text(), gives);
        EXPECT_EQ(name(POND), leaves);
        // Nothing was taken, so there is nothing to pour.
        if (filled.name == "bucket:bucket_empty") continue;
        set(POND, "default:snow");
        EXPECT_EQ(place(filled, face(POND)).to_text(), "bucket:bucket_empty");
        EXPECT_EQ(name(POND), node) << "what may be built over makes room";
        EXPECT_EQ(place(filled, face({6, 8, 6})).to_text(), "bucket:bucket_empty");
        EXPECT_EQ(name({6, 9, 6}), node) << "in front of what may not";
        EXPECT_EQ(engine.log.lines().back().text, "alice places node " + std::string(node) + " at (6,9,6)");
        // The next case pours here again and needs the place free.
        engine.map.remove({6, 9, 6});
    }
}

TEST_F(BucketTest, OneOfAStackIsFilled) {
    set(POND, "default:lava_source");
    // The other four empty buckets stay in the hand, so the filled one goes to another slot.
    EXPECT_EQ(use("bucket:bucket_empty 5", face(POND)).to_text(), "bucket:bucket_empty 4");
    EXPECT_EQ(alice->items().get("main", 2).to_text(), "bucket:bucket_lava");

    // With full stacks in all slots, the filled bucket has to drop into the world.
    for (int slot = 1; slot <= Player::MAIN_SLOTS; ++slot) alice->inventory()->set("main", slot, "default:stone 99");
    set(POND, "default:lava_source");
    EXPECT_EQ(use("bucket:bucket_empty 2", face(POND)).to_text(), "bucket:bucket_empty");
    EXPECT_TRUE(lies("bucket:bucket_lava"));
}

TEST_F(BucketTest, EverythingElseIsClickedAsWithoutIt) {
    set(POND, "test:bell");
    EXPECT_EQ(use("bucket:bucket_empty", face(POND)).to_text(), "bucket:bucket_empty");
    EXPECT_EQ(punched, 1);
    // The node's own right-click comes first and uses up the click, so nothing is poured until the
    // player sneaks.
    EXPECT_EQ(place("bucket:bucket_water", face(POND)).to_text(), "bucket:bucket_water");
    EXPECT_EQ(name(POND.above()), "air");
    alice->controls.sneak = true;
    EXPECT_EQ(place("bucket:bucket_water", face(POND)).to_text(), "bucket:bucket_empty");
    EXPECT_EQ(name(POND.above()), "default:water_source");
    // The place above this node is (6,8,6), the ground that the first test poured in front of
    // because it can't be built over.
    EXPECT_EQ(place("bucket:bucket_lava", face({6, 7, 6})).to_text(), "bucket:bucket_lava") << "no room";
}

TEST_F(BucketTest, ProtectedLiquidsStay) {
    // Ignores the rule that stood before and protects the pond alone, for any player.
    engine.rules.is_protected.replace([](auto) { return [](Pos pos, const std::string&) { return pos == POND; }; });
    set(POND, "default:water_source");
    EXPECT_EQ(use("bucket:bucket_empty", face(POND)).to_text(), "bucket:bucket_empty");
    EXPECT_EQ(engine.log.lines().back().text,
              "alice tried to take default:water_source at protected position (3,8,3) with a bucket");
    // Water can be built over, so the lava would go into the pond itself and not above it. That is
    // why the log names the same position again.
    EXPECT_EQ(place("bucket:bucket_lava", face(POND)).to_text(), "bucket:bucket_lava");
    EXPECT_EQ(engine.log.lines().back().text,
              "alice tried to place default:lava_source at protected position (3,8,3) with a bucket");
    EXPECT_EQ(name(POND), "default:water_source");
}

}  // namespace
}  // namespace hearthvale
