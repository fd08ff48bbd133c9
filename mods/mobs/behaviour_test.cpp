/*
 * Puts creatures into a small world, lets time pass and checks where they are and what has become
 * of them. Many tests start from the traits of `quiet()` and switch on just what they examine, so
 * that wandering doesn't disturb the positions. As movement is partly random and goes in steps,
 * positions are compared with a margin.
 */
#include "mods/mobs/mobs_test.h"

namespace hearthvale {
namespace {

// The traits of a creature that walks most of the time.
MobTraits wanderer() {
    // With these chances it sets off whenever nothing holds it back and stops in about 10 of 100
    // runs. The `fear_height` of 2 has to allow the step of one node but not the drop from the
    // plateau.
    return {.kind = MobKind::animal,
            .passive = true,
            .hp_min = 20,
            .hp_max = 20,
            .walk_velocity = 2,
            .fear_height = 2,
            .walk_chance = 100,
            .stand_chance = 10};
}

TEST_F(MobsTest, WandersWithoutFallingOffCliffsOrIntoLava) {
    // A plateau with an edge, a step that creatures may go down, and a pool of lava.
    fill({{0, 9, 0}, {12, 14, 12}}, "default:stone");
    // One node lower than the plateau, so this is the step that they may go down.
    fill({{13, 9, 0}, {15, 13, 12}}, "default:stone");
    fill({{3, 14, 3}, {4, 14, 4}}, "default:lava_source");
    std::vector<Creature*> herd;
    // Half of the creatures have models that face backwards.
    MobTraits backwards = wanderer();
    backwards.rotate = 180;
    mobs.register_mob("test:mob", {.traits = wanderer()});
    mobs.register_mob("test:turned", {.traits = backwards});
    // Two rows of four: x is 6, 8, 10 and 12, z is 7 and then 9. The two types alternate, and all
    // start clear of the lava.
    for (int i = 0; i < 8; ++i)
        herd.push_back(&add(i % 2 ? "test:turned" : "test:mob", {6.0 + i % 4 * 2, 14.75, 7.0 + i / 4 * 2}));
    std::set<Pos> visited;
    // 1500 steps of 0.1 seconds are 150 seconds.
    for (int i = 0; i < 1500; ++i) {
        engine.step(0.1);
        for (const Creature* mob : herd) {
            visited.insert(node_at(mob->position()));
            // The creatures start at 14.75 on a top of 14.5, so on the step, with its top at 13.5,
            // they are at 13.75. Anything below 13.7 has left it.
            ASSERT_GE(mob->position().y, 13.7) << position_text(mob->position());
        }
    }
    // Full health shows that none has been harmed by the lava.
    for (const Creature* mob : herd) EXPECT_EQ(mob->health, 20);
    EXPECT_GT(visited.size(), 40U) << "they get around";
}

TEST_F(MobsTest, JumpsOntoStepsAndTurnsBeforeFences) {
    fill({{9, 9, 0}, {9, 9, 10}}, "default:stone");
    Creature& mob = add("test:mob", {.traits = wanderer()}, HERE);
    // Less than a whole node, so the creature can't simply walk up the step but has to jump.
    mob.stepheight = 0.4;
    mob.jump_height = 6;
    mob.update_look();
    const auto march = [&] {
        for (int i = 0; i < 30 && mob.position().x < 10; ++i) {
            // State, direction and speed are set again in each round because the creature may stop
            // or turn by itself. It gets at most 30 * 0.3 = 9 seconds.
            mob.state = "walk";
            mob.set_yaw(dir_to_yaw({1, 0, 0}));
            mob.set_velocity(2);
            wait(0.3);
        }
        return mob.position().x;
    };
    // The nodes at x = 9 end at 9.5, so the creature has got across them.
    EXPECT_GT(march(), 9.5);

    fill({{9, 9, 0}, {9, 9, 10}}, "mobs:fence_wood");
    mob.set_position(HERE);
    EXPECT_LT(march(), 9);
}

TEST_F(MobsTest, SwimmersStayInTheWaterAndFlopOnLand) {
    fill({{0, 3, 0}, {10, 8, 10}}, "default:water_source");
    MobDef def{.traits = wanderer()};
    def.traits.fly = true;
    def.fly_in = {"default:water_source", "default:water_flowing"};
    Creature& fish = add("test:fish", def, {5, 6, 5});
    for (int i = 0; i < 600; ++i) {
        engine.step(0.1);
        // The water ends at 8.5, so the fish may come out of it by less than one node.
        ASSERT_LT(fish.position().y, 9.5) << i;
    }
    // Outside the basin, which ends at x = 10.
    fish.set_position({20, FLOOR + 1, 5});
    wait(3);
    EXPECT_EQ(fish.state, "flop");
    EXPECT_LT(fish.position().y, FLOOR + 0.5);
}

TEST_F(MobsTest, WalkersFloat) {
    fill({{0, 3, 0}, {10, 8, 10}}, "default:water_source");
    Creature& floats = add("test:mob", {.traits = quiet()}, {5, 5, 5});
    Creature& sinks = add("test:mob", {5, 7, 7});
    sinks.floats = false;
    wait(10);
    // Above 8 is the upper half of the top layer of water. The other creature must lie in the
    // lower half of the bottom layer, whose middle is at 3.
    EXPECT_GT(floats.position().y, 8);
    EXPECT_LT(sinks.position().y, 3);
}

TEST_F(MobsTest, FollowsWhoHoldsItsFood) {
    MobDef def{.traits = quiet()};
    def.traits.view_range = 12;
    def.traits.reach = 2;
    def.follow = {"group:wood"};
    Creature& mob = add("test:mob", def, {10, HERE.y, 0});
    wait(3);
    EXPECT_NEAR(mob.position().x, 10, 0.1) << "her hand is empty";
    mob.walk_chance = 100;
    alice->set_wielded("default:wood");
    wait(12);
    // It stops when it is closer than its `reach` of 2; the rest is a margin.
    EXPECT_LT(distance(mob.position(), alice->position()), 2.2);
    alice->set_wielded("");
    wait(2);
    EXPECT_FALSE(mob.following);

    // An `npc` with the order "follow" follows only its owner, whatever the owner holds.
    def.traits.kind = MobKind::npc;
    def.traits.order = "follow";
    def.traits.owner = "bob";
    Creature& servant = add("test:servant", def, {10, HERE.y, 0});
    // She holds what it would follow, so it is the owner's name alone that keeps the servant in
    // its place.
    alice->set_wielded("default:wood");
    wait(3);
    EXPECT_NEAR(servant.position().x, 10, 0.1);
    servant.owner = "alice";
    servant.walk_chance = 100;
    wait(12);
    EXPECT_LT(distance(servant.position(), alice->position()), 2.2);
}

TEST_F(MobsTest, FleesFromWhatItFears) {
    MobDef def{.traits = quiet()};
    def.traits.view_range = 6;
    def.runaway_from = {"player", "default:glass"};
    Creature& mob = add("test:mob", def, {4, HERE.y, 0});
    wait(8);
    // The creature sees her up to its `view_range` of 6, so its flight has to end beyond that.
    EXPECT_GT(distance(mob.position(), alice->position()), 6);
    const Vec rest = mob.position();
    wait(3);
    // Nothing that it fears is in view here, so it must have come to rest before the glass is set.
    EXPECT_LT(distance(mob.position(), rest), 0.1);
    set(node_at(rest + Vec{2, 0, 0}), "default:glass");
    wait(4);
    EXPECT_GT(distance(mob.position(), rest), 2);
    // A creature doesn't flee from its owner.
    def.traits.owner = "alice";
    Creature& pet = add("test:pet", def, {-4, HERE.y, 0});
    wait(4);
    EXPECT_NEAR(pet.position().x, -4, 0.1);
}

TEST_F(MobsTest, EatsTheGround) {
    MobDef def{.traits = quiet()};
    def.replace_rate = 1;
    // The offset of -1 means the node below the creature.
    def.replace_what = {{.what = {"group:stone"}, .with = "default:dirt", .offset = -1}};
    std::string eaten;
    bool may = false;
    // Notes the call even when it refuses. That shows that the callback was asked and that its
    // answer, not a missing call, kept the stone.
    def.on_replace = [&](Creature&, Pos, const std::string& old, const std::string& with) {
        eaten = old + " " + with;
        return may;
    };
    add("test:mob", def, HERE);
    const Pos ground = node_at(HERE).below();
    wait(2.5);
    EXPECT_EQ(eaten, "default:stone default:dirt");
    EXPECT_EQ(name(ground), "default:stone");
    may = true;
    wait(1.5);
    EXPECT_EQ(name(ground), "default:dirt");
}

TEST_F(MobsTest, BreedsAndItsYoungGrowUp) {
    MobDef def{.traits = quiet()};
    def.textures = {{"white.png"}};
    def.child_texture = {"lamb.png"};
    Creature& mother = add("test:sheep_white", def, HERE);
    Creature& father = add("test:sheep_black", def, HERE + Vec{1, 0, 0});
    add("test:goat", def, HERE + Vec{0, 0, 1}).horny = true;
    mother.owner = "alice";
    mother.horny = true;
    wait(2.5);
    // The timer has gone up by one for each full second of the 2.5.
    EXPECT_EQ(mother.hornytimer, 2) << "a goat is no match";
    father.horny = true;
    wait(7);
    // The parents and one young. Both types are counted, as the young may take after either.
    ASSERT_EQ(count("test:sheep_white") + count("test:sheep_black"), 3);
    Creature* young = nullptr;
    for (Object* object : engine.objects.all())
        if (Creature* mob = Mobs::creature(object); mob != nullptr && mob->child) young = mob;
    ASSERT_NE(young, nullptr);
    EXPECT_TRUE(young->tamed);
    EXPECT_EQ(young->owner, "alice");
    EXPECT_EQ(young->properties().textures.at(0), "lamb.png");
    // Half of the 0.25 that it has when grown up, as checked below.
    EXPECT_NEAR(young->properties().collisionbox.max.x, 0.125, 1e-9);
    // The position is the middle of the body, so the lower edge of the box is added to get its
    // feet.
    EXPECT_NEAR(young->position().y + young->properties().collisionbox.min.y, FLOOR, 1e-3) << "not on her back";

    Creature& suitor = add("test:sheep_black", HERE + Vec{0, 0, -1});
    suitor.horny = true;
    // One short of growing up, so that this happens within the wait.
    young->hornytimer = Mobs::CHILD_GROW_TIME - 1;
    wait(3);
    EXPECT_LE(suitor.hornytimer, 3) << "who has just bred is no match";
    EXPECT_FALSE(young->child);
    EXPECT_EQ(young->properties().textures.at(0), "white.png");
    EXPECT_NEAR(young->properties().collisionbox.max.x, 0.25, 1e-9);
    // The parents rest before they can breed again.
    EXPECT_TRUE(mother.horny);
    // One short of the end of the rest, so the next count ends it.
    mother.hornytimer = Mobs::HORNY_TIME + Mobs::HORNY_AGAIN_TIME - 1;
    wait(1.5);
    EXPECT_FALSE(mother.horny);
    EXPECT_EQ(mother.hornytimer, 0);
}

TEST_F(MobsTest, GrowsUpWhereItHasRoom) {
    MobDef def{.traits = quiet()};
    // The grown creature is 1.2 wide and so reaches into the neighbouring nodes, while the young
    // one at half the size fits into one.
    def.traits.collisionbox = {-0.6, -0.25, -0.6, 0.6, 0.25, 0.6};
    mobs.register_mob("test:mob", def);
    const struct {
        const char* around;
        // Beside the fence, the young one at 0.57 reaches 0.57 + 0.3 = 0.87 and is clear of the
        // post. Grown up, it must be moved to 0.275, where it reaches 0.275 + 0.6 = 0.875, which
        // is 0.125 from the middle of the next node.
        Vec from, to;  // seen from the middle of the place
    } cases[] = {{"air", {0.5, 0, 0.5}, {0.5, 0, 0.5}},
                 {"default:fence_wood", {0.57, 0, -0.57}, {0.275, 0, -0.275}},
                 {"default:snow", {}, {0, 0.125, 0}}};
    const auto grow = [&](Creature& mob) {
        mob.child = true;
        mob.update_look();
        // With the timer at its end, the creature tries to grow up at the next count.
        mob.hornytimer = Mobs::CHILD_GROW_TIME;
        wait(2);
    };
    const auto surround = [&](const char* node) {
        // Fills a square of 3 by 3 nodes, whose middle is then cleared for the creature.
        fill({{4, 9, 4}, {6, 9, 6}}, node);
        set({5, 9, 5}, "air");
    };
    for (const auto& c : cases) {
        surround(c.around);
        Creature& mob = add("test:mob", HERE + c.from);
        grow(mob);
        EXPECT_FALSE(mob.child);
        EXPECT_LT(distance(mob.position(), HERE + c.to), 1e-3) << c.around << position_text(mob.position());
        // Each case needs the place for itself.
        mob.remove();
    }
    // Where it has no room, it grows up later.
    surround("default:stone");
    Creature& mob = add("test:mob", HERE);
    grow(mob);
    EXPECT_TRUE(mob.child);
    // `grow` isn't called again, so the creature has to make the new attempt by itself.
    surround("air");
    wait(2);
    EXPECT_FALSE(mob.child);
}

}  // namespace
}  // namespace hearthvale
