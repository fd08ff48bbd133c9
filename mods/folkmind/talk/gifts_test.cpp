/*
 * Checks how gifts, marriage and passing time change a friendship, and what the villager says to
 * it. The fixture makes one villager, Ada, with known tastes; `give` resets her tastes and the
 * friendship before it hands over an item, while `offer` leaves both as they are. The last test
 * needs no world and runs the timers of a bare Relationship.
 */
#include "mods/folkmind/folk_test.h"

namespace hearthvale {
namespace {

constexpr const char* RING = "folkmind:marriage_ring";

struct GiftsTest : FolkTest {
    GiftsTest()
        : FolkTest({}, [](MobsTest& test, FolkMind&) {
              ItemDef cart;
              cart.description = "Cart\n(Sneak+Click to pick up)";
              test.mobs.engine.content.register_craftitem("test:cart", cart);
              return nullptr;
          }) {
        // Each phase's answer is its own name, so what Ada says shows which phase she answered
        // from. The poem and the dust that `give` adds to her tastes get no answers here, and so
        // she takes them in silence.
        for (const char* phase : {"phase1", "phase2", "phase3", "phase4", "phase5", "phase6"})
            folkmind.relationships.register_favorite_item("test:rose", phase, Gender::female, {{}, {phase}});
        folkmind.relationships.register_disliked_item("test:mud", Gender::female, {{}, {"Mud!"}});
        folkmind.newcomers.initialize(somebody, nullptr, {.gender = Gender::female, .name = "Ada"});
    }
    Villager& ada() { return somebody.change_data<Villager>(); }
    std::vector<Relationship>& friends() { return somebody.change_data<Friends>().relationships; }
    Relationship& friendship() { return friends().at(0); }
    // Gives Ada an item from alice when she takes gifts and their friendship has `points`. Returns what Ada says.
    std::string give(const std::string& item, double points) {
        ada().gift_data.favorite_items = {"test:rose", "test:poem"};
        ada().gift_data.disliked_items = {"test:mud", "test:dust"};
        // The whole list is replaced, so nothing carries over from an earlier gift. A timer of 360
        // equals the default gift interval, which makes her ready for a gift at once.
        friends() = {{.name = "alice",
                      .points = points,
                      .phase = Relationships::get_relationship_phase_by_points(points),
                      .gift_timer_value = 360}};
        return offer(item);
    }
    std::string offer(const std::string& item) {
        // Two are held so that the count tells the outcome: 1 is left when she took the gift, 2
        // when she refused.
        alice->set_wielded({item, 2});
        // What was said earlier is cleared here, so that the return value holds only her answer to
        // this gift.
        told();
        Npc she = folkmind.npc(somebody);
        folkmind.relationships.receive_gift(she, *alice, item);
        return told();
    }
    Creature& somebody = villager();
};

TEST_F(GiftsTest, BringFriendsCloser) {
    const struct {
        const char* item;
        double before, after;
        const char *phase, *said;
    } rows[] = {{"test:rose", 5, 10, "phase1", "Ada: phase1"}, {"test:rose", 8, 13, "phase2", "Ada: phase1"},
                {"test:poem", 24, 26.5, "phase3", ""},         {"test:mud", 30, 25, "phase2", "Ada: Mud!"},
                {"test:dust", 30, 27.5, "phase3", ""},         {"test:rose", 98, 103, "phase6", "Ada: phase5"}};
    // A rose adds 5 points and a poem half of that; mud and dust take away the same. Her answer
    // belongs to the phase before the gift: the rose at 8 points leads to phase2, but she still
    // answers with "phase1".
    for (const auto& row : rows) {
        EXPECT_EQ(give(row.item, row.before), row.said) << row.item << " at " << row.before;
        EXPECT_EQ(friendship().points, row.after) << row.item << " at " << row.before;
        EXPECT_EQ(friendship().phase, row.phase) << row.item << " at " << row.before;
        EXPECT_EQ(alice->wielded().count, 1);
        // This goes through `offer`, because `give` would make the timer full again and she would
        // accept.
        EXPECT_EQ(offer("test:rose"), "Ada: Thanks, but I don't need anything for now");
    }

    // She takes most gifts that she neither likes nor dislikes.
    int taken = 0;
    for (int i = 0; i < 1000; ++i) {
        const bool thanks = give("test:stick", 30) == "Ada: Thanks. I will find some use for this.";
        EXPECT_EQ(alice->wielded().count, thanks ? 1 : 2);
        EXPECT_EQ(friendship().points, 30);
        taken += thanks;
    }
    // With a chance of 0.6 the spread over 1000 gifts is about 15, so a margin of 60 leaves little
    // room for a failure by bad luck.
    EXPECT_NEAR(taken, 600, 60);
}

TEST_F(GiftsTest, AreWhatTheQuestionNamed) {
    ada().can_have_relationship = ada().can_receive_gifts = true;
    friends() = {{.name = "alice", .gift_timer_value = 360}};
    click("test:cart", somebody);
    // The cart's description has a second line. The bracket right after the name shows that only
    // the first line gets into the form.
    for (const char* text : {"give Cart to Ada?]", "give Cart]"})
        EXPECT_NE(engine.forms.open("alice")->text.find(text), std::string::npos) << text;
    click("default:apple 2", somebody);
    ASSERT_EQ(engine.forms.open("alice")->name, "folkmind:yes_no");
    // The question was about the apples, but the hand holds a diamond when it is answered. She
    // must then say nothing and leave the diamond alone.
    alice->set_wielded("default:diamond");
    told();
    engine.forms.submit(*alice, {{"yes_option", ""}, {"quit", "true"}});
    EXPECT_EQ(told(), "");
    EXPECT_EQ(alice->wielded(), ItemStack("default:diamond"));
}

TEST_F(GiftsTest, LeadToMarriage) {
    const std::string enough =
        "Ada: Thank you my love, but I think that you have given me\n"
        "Ada: enough gifts for now. Maybe we should go a step further";
    EXPECT_EQ(give("test:rose", 100), enough);
    EXPECT_EQ(alice->wielded().count, 2);

    int refused = 0, asked = 0;
    // Each round starts again from 100 points, so a refusal costs nothing and a yes shows as 200.
    // The loop ends with the first yes, which makes the refusals one fewer than the proposals.
    for (; ada().is_married_to.empty(); ++asked) {
        const bool yes = give(RING, 100) == "Ada: Oh, oh you make me so happy! Yes! I will marry you!";
        EXPECT_EQ(alice->wielded().count, yes ? 1 : 2);
        EXPECT_EQ(friendship().points, yes ? 200 : 100);
        refused += !yes;
    }
    EXPECT_EQ(refused, asked - 1);
    EXPECT_EQ(somebody.owner, "alice");

    // Marriage changes the amounts: a stick, which left the points alone before, now adds 1.25,
    // and mud takes only 0.5 instead of 5.
    EXPECT_EQ(give("test:stick", 200), "Ada: Thank you honey!");
    EXPECT_EQ(friendship().points, 201.25);
    EXPECT_EQ(give("test:rose", 200), "Ada: phase6");
    EXPECT_EQ(give("test:mud", 200), "Ada: Mud!");
    EXPECT_EQ(friendship().points, 199.5);

    // Bob has the same points and timer as alice had when she proposed, but Ada is already
    // married. He has to be turned down and keep his ring.
    friends().push_back({.name = "bob", .points = 100, .gift_timer_value = 360});
    Player& bob = *join("bob");
    bob.set_wielded(RING);
    Npc she = folkmind.npc(somebody);
    EXPECT_FALSE(folkmind.relationships.receive_gift(she, bob, RING));
    EXPECT_EQ(bob.wielded(), ItemStack(RING));
}

TEST_F(GiftsTest, AreForgottenOnlyWhileSheIsHere) {
    friends() = {{.name = "alice", .points = 5}};
    // With empty timers the first loss comes after 1440 seconds, so 1450 bring exactly one.
    wait(1450, 5);
    EXPECT_EQ(friendship().points, 4);
    // Her land may have been inactive for longer than she was away. She did nothing for a while before, as in sleep.
    ada().timers_at -= 1000;
    folkmind.after_activate(somebody, 5000);
    // About 10 seconds had already run towards the next loss, which takes 720, so 900 more bring
    // one. Had the 1000 seconds set back above counted as well, the total of about 1910 would have
    // passed 1440 and cost a second point.
    wait(900, 5);
    EXPECT_EQ(friendship().points, 3);
    alice->set_position({2000, 50, 0});
    wait(2000, 5);
    alice->set_position({0, FLOOR, 0});
    wait(1);
    // Her object may have been replaced while alice was away, so she is looked for among all
    // objects and not through `somebody`. The count below makes sure that this loop had a villager
    // to check.
    for (Object* object : engine.objects.all()) {
        const Creature* const she = Mobs::creature(object);
        EXPECT_TRUE(she == nullptr || she->data<Friends>()->relationships.at(0).points == 3);
    }
    EXPECT_EQ(count("test:villager"), 1);
}

TEST(RelationshipTest, CoolsDownWithTime) {
    const struct {
        // In phase1 each loss is 1 point and may go below 0. In phase6 it is 0.5 and stops at 100:
        // from 100.4 another loss would lead to 99.9, so the points stay.
        const char* phase;
        double points, seconds, left;
    } rows[] = {{"phase1", 5, 1439, 5},        {"phase1", 5, 1440, 4},       {"phase1", 5, 1440 + 719, 4},
                {"phase1", 0, 1440 + 720, -2}, {"phase6", 101, 1440, 100.5}, {"phase6", 101, 1e6, 100},
                {"phase6", 100.4, 1e6, 100.4}};
    // Every row runs once in a single leap and once in half seconds, and both must agree, so one
    // call has to handle many losses. Halves add up exactly in a double, which keeps 1439 and 1440
    // apart.
    for (const auto& row : rows)
        for (const double step : {row.seconds, 0.5}) {
            Relationship relationship{.points = row.points, .phase = row.phase};
            for (double done = 0; done < row.seconds; done += step) relationship.pass_time(step);
            EXPECT_EQ(relationship.points, row.left) << row.phase << " after " << row.seconds;
        }
}

}  // namespace
}  // namespace hearthvale
