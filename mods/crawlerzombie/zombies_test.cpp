/*
 * Checks that zombies break barriers and climb ladders while a player they may attack is near, and
 * that they otherwise don't. Breaking is started by one direct call of the callback and then
 * followed by the clock, while climbing runs through ordinary steps.
 */
#include "mods/crawlerzombie/crawlerzombie.h"
#include "mods/mobs/mobs_test.h"

namespace hearthvale {
namespace {

struct ZombiesTest : MobsTest {
    ZombiesTest()
        : MobsTest({}, [](MobsTest& test) {
              auto zombies = std::make_shared<CrawlerZombie>(test.mobs.engine, test.mobs);
              zombies->register_zombie({.name = "walker"});
              return zombies;
          }) {}
    void push(Creature& zombie) {
        if (zombie.def.do_custom) zombie.def.do_custom(zombie, 0.1, {});
    }
    // One node away from BESIDE on every axis, so the barrier is in the farthest corner that a
    // search within 1 node reaches.
    static constexpr Pos BARRIER{4, 10, 1};
    static constexpr Vec BESIDE{3, 9, 0};
};

TEST_F(ZombiesTest, BreakInWherePlayersAre) {
    struct Row {
        const char* what;
        const char* type;
        const char* barrier;
        // At 0 the player is 3 nodes from the zombie along x; at -3 he is 6 away, beyond the 5
        // within which it smells him.
        double player_x;
        bool breaks;
        bool peaceful = false;
    };
    const Row rows[] = {
        {"glass", "walker:walker", "default:glass", 0, true},
        {"a wall", "walker:walker", "default:stone", 0, false},
        {"nobody is near", "walker:walker", "default:glass", -3, false},
        {"it only crawls", "crawlerzombie:crawlerzombie", "default:glass", 0, false},
        {"nobody whom it may attack", "walker:walker", "default:glass", 0, false, true},
    };
    for (const Row& row : rows) {
        set(BARRIER, row.barrier);
        alice->set_position({row.player_x, FLOOR, 0});
        if (row.peaceful) engine.privileges.grant("alice", "peaceful_player");
        Creature& zombie = add(row.type, BESIDE);
        push(zombie);
        // Removed before the time is up, which shows that the barrier falls without the zombie.
        zombie.remove();
        // After 2.5 seconds the 3 seconds of breaking aren't over, after 3.3 they are.
        wait(2.5);
        EXPECT_EQ(name(BARRIER), row.barrier) << row.what;
        wait(0.8);
        EXPECT_EQ(name(BARRIER) == "air", row.breaks) << row.what;
    }

    engine.privileges.revoke("alice", "peaceful_player");

    // A node that replaces the barrier in the meantime stays.
    set(BARRIER, "default:glass");
    alice->set_position({0, FLOOR, 0});
    Creature& zombie = add("walker:walker", BESIDE);
    push(zombie);
    zombie.remove();
    set(BARRIER, "default:stone");
    wait(4);
    EXPECT_EQ(name(BARRIER), "default:stone");
}

TEST_F(ZombiesTest, ClimbLadders) {
    fill({{4, 9, 1}, {4, 20, 1}}, "default:ladder_wood");
    // The underside of this ceiling is at 12.5, so the feet of a zombie 1.8 high stop at 10.7.
    // That is still within 0.4 of the height of 11 that is checked after two seconds.
    fill({{2, 13, -1}, {4, 13, 0}}, "default:stone");
    for (const double step : {0.05, 0.2}) {
        Creature& zombie = add("walker:walker", BESIDE);
        zombie.order = "stand";
        wait(2, step);
        EXPECT_NEAR(zombie.position().y, BESIDE.y + 2, 0.4) << step;
        wait(6, step);
        EXPECT_NEAR(zombie.position().y, 12.5 - 1.8, 0.01) << "a ceiling stops it";
        EXPECT_EQ(zombie.health, 20);
        alice->set_position({-3, FLOOR, 0});
        wait(2, step);
        EXPECT_NEAR(zombie.position().y, FLOOR, 0.01) << "for nobody it doesn't climb";
        zombie.remove();
        alice->set_position({0, FLOOR, 0});
    }
}

}  // namespace
}  // namespace hearthvale
