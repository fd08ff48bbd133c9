/*
 * Checks that an open form holds a walking villager in place, and that he walks on to his goal
 * once the form is closed or its reader leaves the game.
 */
#include "mods/folkmind/home_test.h"
#include "mods/folkmind/ways/walking.h"

namespace hearthvale {
namespace {

using TalkFormsTest = HomeTest;

TEST_F(TalkFormsTest, StandsStillWhileAFormIsRead) {
    const auto read = [&](const std::string& player) {
        Npc he = folkmind.npc(creature);
        folkmind.talk.show_form(he, player, "test:form", "size[1,1]", [](Npc&, Player&, const Fields&) {});
        const Vec here = creature.position();
        live(20);
        EXPECT_LT(distance(creature.position(), here), 0.01);
    };
    alice->set_position({-6, FLOOR, 3});
    run(WalkToPos{.end_pos = to_value(Pos{5, 9, 4})});
    live(0.8);
    read("alice");
    engine.forms.submit(*alice, {{"quit", "true"}});
    live(0.8);
    Player* const bob = join("bob");
    read("bob");
    // Bob never sends "quit", so his leaving alone has to release the villager. The check on x
    // below then shows that he has moved on.
    engine.players.leave(*bob);
    live(0.8);
    EXPECT_GT(movement().walking.target_pos->x, -3);
    read("alice");
    engine.forms.submit(*alice, {{"quit", "true"}});
    live(10);
    EXPECT_EQ(node_at(creature.position()), (Pos{5, 9, 4}));
}

}  // namespace
}  // namespace hearthvale
