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
    static constexpr Pos BARRIER{4, 10, 1};
    static constexpr Vec BESIDE{3, 9, 0};
};

TEST_F(ZombiesTest, BreakInWherePlayersAre) {
    struct Row {
        const char* what;
        const char* type;
        const char* barrier;
        double player_x;
        bool breaks;
    };
    const Row rows[] = {
        {"glass", "walker:walker", "default:glass", 0, true},
        {"a wall", "walker:walker", "default:stone", 0, false},
        {"nobody is near", "walker:walker", "default:glass", -3, false},
        {"it only crawls", "crawlerzombie:crawlerzombie", "default:glass", 0, false},
    };
    for (const Row& row : rows) {
        set(BARRIER, row.barrier);
        alice->set_position({row.player_x, FLOOR, 0});
        Creature& zombie = add(row.type, BESIDE);
        push(zombie);
        zombie.remove();
        wait(2.5);
        EXPECT_EQ(name(BARRIER), row.barrier) << row.what;
        wait(0.8);
        EXPECT_EQ(name(BARRIER) == "air", row.breaks) << row.what;
    }

    // Who puts something else there in time keeps it.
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
    set(BARRIER, "default:ladder_wood");
    Creature& zombie = add("walker:walker", BESIDE);
    push(zombie);
    EXPECT_NEAR(zombie.position().y, BESIDE.y + 0.1, 1e-9);
    alice->set_position({-3, FLOOR, 0});
    push(zombie);
    EXPECT_NEAR(zombie.position().y, BESIDE.y + 0.1, 1e-9) << "for nobody it doesn't";
}

}  // namespace
}  // namespace hearthvale
