/*
 * Sets off explosions in a small world and checks what becomes of nodes, items, players and
 * entities. The fixture builds the mods, adds a few nodes and an entity of its own, and starts the
 * game; each test then lays out blocks around a point in the stone, calls boom() or lights a fuse,
 * and lets game time pass. Sounds in the feed serve to count explosions. As the edge of a crater
 * is random, tests look at places that are surely inside or outside it, or at totals.
 */
#include "mods/tnt/tnt.h"

#include "mods/default/default.h"
#include "mods/fire/fire.h"
#include "mods/game_test.h"

namespace hearthvale {
namespace {

constexpr Pos MIDDLE{10, -10, 10};  // in solid stone

// It takes damage but refuses to be pushed, and remembers the strength it was told. One of its two
// stacks is empty, which must not become an item on the ground.
class Scarecrow : public Entity {
public:
    using Entity::Entity;
    BlastAnswer on_blast(double damage) override {
        met = damage;
        return {true, false, {"default:dirt 0", "default:stick 7"}};
    }
    double met = 0;
};

struct TntTest : GameTest {
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    Fire fire{engine};
    Tnt tnt{engine};
    int alarms = 0;

    explicit TntTest(const Choices& choices = {}) : GameTest(choices) {
        ItemDef alarm;
        // Having an `after_destruct` keeps this node out of the bulk write, so the count shows
        // whether such nodes are told.
        alarm.after_destruct = [this](Pos, Node) { ++alarms; };
        engine.content.register_node("test:alarm", alarm);
        ItemDef pot;
        // The pot carries its metadata over to its item, which works only if the metadata is still
        // there when the drops are made.
        pot.preserve_metadata = [](Pos, Node, const NodeMeta& old, std::vector<ItemStack>& drops) {
            drops.at(0).set_text("honey", old.text("honey"));
        };
        engine.content.register_node("test:pot", pot);
        engine.objects.register_entity("test:scarecrow", {.properties = {.hp_max = 100}, .make = [](Objects& in) {
                                                              return std::make_unique<Scarecrow>(in);
                                                          }});
        // Nodes and entities are registered before the game starts.
        start();
    }

    int explosions() {
        int n = 0;
        // Taking the events empties the feed, so each call counts the explosions since the last
        // one.
        for (const Event& event : engine.feed.take())
            if (const auto* played = std::get_if<SoundEvent>(&event)) n += played->sound.name == "tnt_explode";
        return n;
    }
    void protect(std::function<bool(Pos, const std::string&)> rule) {
        engine.rules.is_protected.replace([&](auto) { return rule; });
    }
};

TEST_F(TntTest, ExplosivesTogetherMakeOneLargerBall) {
    // The radius is 3 times the cube root of the number, cut to a whole number: 2 give 3.78 and so
    // 3, 3 give 4.33 and so 4, and 27 give 9.
    for (const auto& [explosives, radius] : std::map<int, int>{{1, 3}, {2, 3}, {3, 4}, {8, 6}, {27, 9}}) {
        SCOPED_TRACE(explosives);
        fill(Box::around(MIDDLE, 12), "default:stone");
        int left = explosives;
        Box::around(MIDDLE, 1).for_each([&](Pos p) {
            // The last explosive is the burning one in the middle, so this stops at one left. The
            // 26 places around it are enough for 27 in all.
            if (p != MIDDLE && left > 1 && left--) set(p, "tnt:tnt");
        });
        set(MIDDLE, "tnt:tnt_burning");
        wait(4);
        EXPECT_EQ(explosions(), 1);
        Box::around(MIDDLE, 12).for_each([&](Pos p) {
            const double far = distance(p, MIDDLE) / radius;
            // The ragged edge lies between 1 / sqrt(1.25) = 0.894 and 1 / sqrt(0.8) = 1.118 of the
            // radius. Nodes in that band may go either way.
            if (far < 0.89 || far > 1.12) {
                EXPECT_EQ(name(p), far < 1 ? "air" : "default:stone") << position_text(p);
            }
        });
    }
}

TEST_F(TntTest, NoRadiusIsTooLargeForTheGame) {
    // The order matters: a value that is refused leaves the one before it in place, so "30.5" and
    // "1000" still show 30.
    for (const auto& [chosen, then] :
         {std::pair{"30", "30"}, {"30.5", "30"}, {"1000", "30"}, {"0", "0"}, {"-1", "0"}, {"far", "0"}}) {
        engine.settings.set("tnt_radius", chosen);
        EXPECT_EQ(engine.settings.find("tnt_radius")->value, then) << chosen;
    }
}

TEST_F(TntTest, ThrowsOutAtMostAStackOfEachKind) {
    fill(Box::around(MIDDLE, 4), "default:dirt");
    fill(Box::around(MIDDLE, 1), "default:clay");
    tnt.boom(MIDDLE, {.radius = 4, .explode_center = true});
    const auto found = items();
    EXPECT_EQ(found.at("default:dirt"), 99);
    // The 27 nodes yield 108 lumps, of which 99 are kept.
    EXPECT_EQ(found.at("default:clay_lump"), 99) << "27 nodes of four each";
    // A portion is 4 * 4 = 16, so each stack of 99 makes six full portions and one of 3.
    EXPECT_EQ(engine.objects.all().size(), 1U + 7 + 7) << "in portions of 16";
}

TEST_F(TntTest, SparesProtectedLandExceptTheOwners) {
    // The half with the larger x belongs to alice. The rule sees the name that boom() read from
    // the metadata of the block.
    protect([](Pos pos, const std::string& player) { return pos.x > MIDDLE.x && player != "alice"; });
    for (const std::string owner : {"alice", "bob"}) {
        fill(Box::around(MIDDLE, 3), "default:stone");
        set(MIDDLE, "tnt:tnt");
        engine.map.meta(MIDDLE).set("owner", owner);
        // The owner has to survive the change to the burning form, or alice's own land would be
        // spared too.
        tnt.burn(MIDDLE);
        wait(4);
        EXPECT_EQ(name(MIDDLE + Pos{-1, 0, 0}), "air");
        EXPECT_EQ(name(MIDDLE + Pos{1, 0, 0}), owner == "alice" ? "air" : "default:stone");
    }
    // The middle is air by now, so merge() finds no explosive, and the radius would be 0 if the
    // middle weren't counted by hand. No owner is known either, yet the protected side goes.
    tnt.boom(MIDDLE, {.radius = 2, .ignore_protection = true});
    EXPECT_EQ(name(MIDDLE + Pos{1, 0, 0}), "air") << "it counts as one explosive";
}

TEST_F(TntTest, ChestsGiveBackWhatTheyHeld) {
    const Pos chest = MIDDLE + Pos{1, 0, 0}, locked = MIDDLE + Pos{-1, 0, 0};
    const ItemStack pick("default:pick_steel 1 wear=500 {note=\"mine\"}");
    for (const auto& [pos, type] :
         std::map<Pos, std::string>{{chest, "default:chest"}, {locked, "default:chest_locked"}}) {
        set(pos, type);
        engine.map.meta(pos).inventory().set("main", 1, pick);
        for (int slot = 2; slot <= 4; ++slot) engine.map.meta(pos).inventory().set("main", slot, "default:apple 99");
    }
    tnt.boom(MIDDLE, {.radius = 3, .explode_center = true});
    EXPECT_EQ(name(chest), "air");
    // A locked chest is asked through its `on_blast` and stays, with all that it holds.
    EXPECT_EQ(name(locked), "default:chest_locked");
    EXPECT_EQ(engine.map.meta(locked).inventory().get("main", 1), pick);
    // Three full stacks come out whole, as the limit of one stack applies only to plain items that
    // were dug.
    EXPECT_EQ(items()["default:apple"], 297);
    EXPECT_EQ(items()["default:chest"], 1);
    EXPECT_TRUE(lies(pick));

    set(chest, "default:chest");
    set(chest.above(), "default:sand");
    // The sand is at a squared distance of 2, out of reach for a radius of 1, since 80 * 2 is more
    // than 100. Only the check for falling nodes can take it away.
    tnt.boom(MIDDLE, {.radius = 1, .explode_center = true});
    EXPECT_EQ(name(chest.above()), "air") << "what lay on it falls";

    for (const char* honey : {"old", "new"}) {
        set(chest, "test:pot");
        engine.map.meta(chest).set("honey", honey);
        tnt.boom(MIDDLE, {.radius = 2, .explode_center = true});
        EXPECT_TRUE(lies(std::string("test:pot 1 {honey=\"") + honey + "\"}"));
    }
}

TEST_F(TntTest, WhatBurnsTurnsToFlamesAndWhatEndsIsTold) {
    // The leaves are 4 nodes off and beyond this blast, while the trunk and the wood are right
    // beside the middle.
    const Pos trunk = MIDDLE + Pos{1, 0, 0}, wood = MIDDLE + Pos{0, 0, 1}, leaves = MIDDLE + Pos{4, 0, 0};
    set(trunk, "default:tree");
    set(wood, "default:wood");
    set(leaves, "default:leaves");
    set(MIDDLE + Pos{0, 0, -1}, "test:alarm");
    set(MIDDLE + Pos{0, 1, 0}, "default:sign_wall_wood");
    engine.map.meta(MIDDLE + Pos{0, 1, 0}).set("text", "No smoking");
    tnt.boom(MIDDLE, {.radius = 2, .explode_center = true});
    for (const Pos pos : {trunk, wood}) {
        EXPECT_EQ(name(pos), "fire:basic_flame");
        // The flames have a running timer, so they were set as nodes of their own and not just
        // written with the buffer.
        EXPECT_GE(engine.map.timer_left(pos).value_or(0), 30);
    }
    EXPECT_TRUE(engine.map.timer_left(leaves)) << "they decay without their trunk";
    EXPECT_EQ(alarms, 1);
    EXPECT_EQ(items()["test:alarm"], 1);
    EXPECT_EQ(engine.map.find_meta(MIDDLE + Pos{0, 1, 0}), nullptr);
}

TEST_F(TntTest, OneExplosionSetsOffOthersOnce) {
    // At a distance of 3 this block is outside the box that merge() empties, but well within the
    // radius of 9 that 27 explosives give.
    const Pos next = MIDDLE + Pos{3, 0, 0};
    fill(Box::around(MIDDLE, 1), "tnt:tnt");
    set(MIDDLE, "tnt:tnt_burning");
    set(next, "tnt:tnt");
    wait(4);
    EXPECT_EQ(explosions(), 1) << "all in one";
    // It has been reached but waits for another tenth of a second.
    EXPECT_EQ(name(next), "tnt:tnt");
    set(next, "default:stone");  // too late to prevent its explosion
    wait(0.2);
    EXPECT_EQ(explosions(), 1);
    EXPECT_EQ(name(next), "air");

    // Each explosion in the pile uses up as many as 125 blocks of TNT.
    fill({{0, -20, 0}, {7, -13, 7}}, "tnt:tnt");
    tnt.burn({3, -16, 3});
    wait(6);
    const int all = explosions();
    // The pile has 8 * 8 * 8 = 512 blocks, and four explosions use up at most 500, so there must
    // be a fifth. The upper limit shows that blocks are used up together and not one by one.
    EXPECT_GT(all, 4);
    EXPECT_LT(all, 60);
    EXPECT_TRUE(engine.map.find_in({{-5, -25, -5}, {12, -8, 12}}, {"tnt:tnt", "tnt:tnt_burning"}).empty());
}

TEST_F(TntTest, FusesReachTheirExplosive) {
    // The fuse goes up over a stone and down again, which tests all three heights. The second
    // block of TNT is two nodes beside the first, and no powder touches it.
    const Pos first{0, 9, 5};
    const std::vector<Pos> fuse{first, {1, 9, 5}, {2, 10, 5}, {3, 9, 5}};
    set({2, 9, 5}, "default:stone");
    for (const Pos pos : fuse) set(pos, "tnt:gunpowder");
    set({4, 9, 5}, "tnt:tnt");
    set({4, 9, 7}, "tnt:tnt");
    alice->set_wielded("default:torch");

    // With everything protected, a torch must light neither the powder nor the TNT.
    protect([](Pos, const std::string&) { return true; });
    engine.player_actions.punch(*alice, face(first));
    engine.player_actions.punch(*alice, face({4, 9, 5}));
    EXPECT_EQ(name(first), "tnt:gunpowder");
    EXPECT_EQ(name({4, 9, 5}), "tnt:tnt");

    protect([](Pos, const std::string&) { return false; });
    engine.player_actions.punch(*alice, face(first));
    // Each piece burns for a second and lights the next as it goes out, so just one step is
    // checked at a time. The TNT is lit by the last and has its 4 seconds still ahead.
    for (const Pos pos : fuse) {
        EXPECT_EQ(name(pos), "tnt:gunpowder_burning");
        wait(1);
        EXPECT_EQ(name(pos), "air");
    }
    EXPECT_EQ(name({4, 9, 5}), "tnt:tnt_burning");
    EXPECT_EQ(name({4, 9, 7}), "tnt:tnt");
}

TEST_F(TntTest, BodiesAreHurtAndThrown) {
    // Room is made so that the bodies stand in air.
    fill(Box::around(MIDDLE, 6), "air");
    alice->set_position(Vec(MIDDLE) + Vec{2, 0, 0});
    alice->set_hp(20);
    auto* scarecrow = dynamic_cast<Scarecrow*>(engine.objects.add("test:scarecrow", Vec(MIDDLE) + Vec{0, 0, 4}));
    auto* stone = engine.objects.drop(Vec(MIDDLE) + Vec{0, 0, -2}, "default:stone");
    tnt.boom(MIDDLE, {.radius = 2, .explode_center = true});
    // The damage radius is twice 2, so 4. At a distance of 2 that makes 4 / 2 * 4 = 8 points.
    EXPECT_EQ(alice->hp(), 20 - 4 * 4 / 2);
    // The push is 2 / 2 * 4 = 4 away from the middle, and half of that upwards.
    EXPECT_EQ(alice->velocity, Vec(2 * 4 / 2, 4 / 2, 0));
    // It stands exactly at the edge of the damage radius, which still counts, and meets 4 / 4 * 4
    // = 4.
    EXPECT_EQ(scarecrow->met, 4);
    EXPECT_EQ(scarecrow->hp(), 96);
    EXPECT_EQ(scarecrow->velocity, Vec());
    EXPECT_EQ(items()["default:stick"], 7);
    // The push is 10 * 4 / 2 = 20, and the scatter takes away no more than a half.
    EXPECT_LT(stone->velocity.z, -15);
    EXPECT_FALSE(stone->removed());
}

struct HarmlessTest : TntTest {
    // The setting has to be given before the game is built, so it goes through the constructor.
    HarmlessTest() : TntTest({{"enable_damage", "false"}}) {}
};
TEST_F(HarmlessTest, PlayersAreThrownUnhurt) {
    alice->set_position({0, 9, 3});
    tnt.boom({0, 9, 0}, {.radius = 2, .explode_center = true});
    EXPECT_GT(alice->velocity.z, 0);
    EXPECT_EQ(alice->hp(), 20);
}

}  // namespace
}  // namespace hearthvale
