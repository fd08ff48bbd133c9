/*
 * Calls PlayerActions for the player alice and checks what the callbacks report as well as what
 * she holds afterwards. The cow and the item callbacks append to one shared story, so a comparison
 * with it also fixes the order in which they ran. SetUp registers the cow's entity and places her
 * before each test; the tests then register their own items, put them into alice's hand and act.
 */
#include "engine/play/play_test.h"

namespace hearthvale {

class PlayerActionsTest : public PlayTest {
protected:
    // The story belongs to the fixture and is held by reference, so that a cow's entries and those
    // of an item callback line up in the order in which they happened.
    struct Cow : Entity {
        explicit Cow(Objects& objects, std::string& s) : Entity(objects), story(s) {}
        // The direction is read without a check, so a cow has to be punched by a blow that has
        // one.
        bool on_punch(const Punch& punch, int damage) override {
            story += fmt::format("hit-{}-{} ", damage, punch.direction->x);
            return true;
        }
        void on_rightclick(Actor clicker) override { story += "clicked-with-" + clicker.wielded().to_text(); }
        double idle() const override { return 60; }
        // Waking leaves a trace in the story, which lets a test show that a resting cow was left
        // alone.
        void on_rested(double) override { story += "woken "; }
        std::string& story;
    };
    void SetUp() override {
        PlayTest::SetUp();
        objects.register_entity("test:cow", {.properties = {.physical = true},
                                             .make = [this](Objects& o) { return std::make_unique<Cow>(o, story); }});
        // She stands two nodes from alice along x, so the direction of a blow has x = 1, the last
        // number in "hit-6-1".
        cow = objects.add("test:cow", alice->position() + Vec{2, 0, 0});
    }
    std::string story;
    Entity* cow = nullptr;
};

TEST_F(PlayerActionsTest, AnObjectFeelsTheToolOrTheHand) {
    ItemDef sword;
    sword.tool_capabilities = ToolCapabilities{.full_punch_interval = 2, .damage_groups = {{"fleshy", 6}}};
    content.register_tool("test:sword", sword);
    // The empty name stands for the hand, which is what alice wields until she is given the sword.
    content.override_item("", [](ItemDef& hand) { hand.tool_capabilities->damage_groups = {{"fleshy", 1}}; });
    const Pointed at_cow = Pointed::at_object(cow->id());
    actions.punch(*alice, at_cow);
    alice->set_wielded("test:sword");
    actions.punch(*alice, at_cow);
    // One second is half of the sword's interval of 2, so this blow does 6 * 1 / 2 = 3. The blows
    // without a time have full force: 1 by hand and 6 with the sword.
    actions.punch(*alice, at_cow, 1);
    EXPECT_EQ(story, "hit-1-1 hit-6-1 hit-3-1 ");
}

TEST_F(PlayerActionsTest, TheHeldItemActsBeforeTheClickedObject) {
    ItemDef lead;
    lead.on_secondary_use = [&](ItemStack stack, Actor, const Pointed& pointed) {
        story += pointed.is_object() ? "lead " : "air ";
        stack.take();
        return std::optional(stack);
    };
    content.register_craftitem("test:lead", lead);
    alice->set_wielded("test:lead 3");
    // The lead's callback runs first and takes one of the three, so the cow already sees
    // "test:lead 2". Pointing at nothing then runs the same callback again, which writes "air ".
    actions.click(*alice, *cow);
    EXPECT_EQ(actions.place(*alice, {}), PlayerActions::Result::changed);
    EXPECT_EQ(story, "lead clicked-with-test:lead 2air ");
}

TEST_F(PlayerActionsTest, ARightClickCountsObjectsWithoutWakingThem) {
    cow->set_position({10, 1, 8});
    cow->acceleration = {0, -10, 0};
    for (int i = 0; i < 2; ++i) objects.step(0.1);  // the cow comes to rest
    bool hatches = true;
    ItemDef egg;
    // The callback returns no stack, so the hand gives no sign of a change; the result has to come
    // from the objects. A calf that is added and removed at once leaves nothing behind, and the
    // click counts as refused.
    egg.on_place = [&](const ItemStack&, Actor, const Pointed& pointed) {
        Entity* const calf = objects.add("test:cow", Vec(pointed.above));
        if (!hatches) calf->remove();
        return std::optional<ItemStack>();
    };
    content.register_craftitem("test:egg", egg);
    alice->set_wielded("test:egg");
    EXPECT_EQ(actions.place(*alice, top_of({1, 0, 1})), PlayerActions::Result::changed);
    hatches = false;
    EXPECT_EQ(actions.place(*alice, top_of({1, 0, 1})), PlayerActions::Result::refused);
    EXPECT_EQ(story, "");
}

TEST_F(PlayerActionsTest, ThrownItemsFlyAhead) {
    alice->set_wielded("a:a 5");
    alice->rotation.y = dir_to_yaw({1, 0, 0});
    actions.drop(*alice, 2);
    EXPECT_EQ(alice->wielded().count, 3);
    EXPECT_EQ(lying(), "a:a 2; ");
    EXPECT_GT(objects.all().back()->velocity.x, 1);
    // Asking for more than the hand holds drops what is there: 3 of the 5 are left after the first
    // throw. They lie as a stack of their own beside the first two.
    actions.drop(*alice, 99);
    EXPECT_TRUE(alice->wielded().empty());
    EXPECT_EQ(lying(), "a:a 2; a:a 3; ");
}

TEST_F(PlayerActionsTest, FoodHealsAndLeavesItsBowl) {
    ItemDef soup;
    soup.on_use = rules.eating(3, "test:bowl");
    content.register_craftitem("test:soup", soup);
    alice->set_hp(10);
    alice->set_wielded("test:soup 2");
    actions.use(*alice, {});
    EXPECT_EQ(alice->hp(), 13);
    EXPECT_EQ(alice->wielded().to_text(), "test:soup");
    // One soup is still in the hand, so the bowl goes to another slot of the list.
    EXPECT_EQ(alice->items().get("main", 2).to_text(), "test:bowl");
    // The soup's function looks up the hook when it is eaten, so this replacement also reaches
    // food that was registered earlier. `former` is captured by value because the inner function
    // outlives this call. The second soup heals 3 * 2 = 6, from 13 to 19, and as it is the last
    // one, its bowl takes its place in the hand.
    rules.eat.replace([](auto former) {
        return [=](int points, const ItemStack& left, ItemStack stack, Actor eater, const Pointed& pointed) {
            return former(points * 2, left, stack, eater, pointed);
        };
    });
    EXPECT_FALSE(actions.dig(*alice, top_of({1, 0, 1})));  // a left click eats, too
    EXPECT_EQ(alice->hp(), 19);
    EXPECT_EQ(alice->wielded().to_text(), "test:bowl");
}

struct WhoMayNotActTest : PlayerActionsTest, testing::WithParamInterface<bool> {};
INSTANTIATE_TEST_SUITE_P(TheDeadAndTheUnprivileged, WhoMayNotActTest, testing::Bool());

TEST_P(WhoMayNotActTest, ChangesNothing) {
    ItemDef food;
    // Eating would empty the whole hand, so the count of 2 at the end shows that this never ran.
    food.on_use = [&](ItemStack, Actor, const Pointed&) -> std::optional<ItemStack> { return ItemStack(); };
    content.register_craftitem("test:food", food);
    const Pointed ground = Pointed::node({0, 0, 0}, {0, 1, 0});
    alice->set_wielded("test:food 2");
    // True stands for a dead player who keeps his privileges, false for a living one without them,
    // so that either condition is tested alone.
    if (GetParam())
        alice->set_hp(0);
    else
        alice->privileges.clear();
    const auto nodes = map.changes();
    actions.use(*alice, ground);
    actions.punch(*alice, Pointed::at_object(cow->id()));
    actions.click(*alice, *cow);
    actions.drop(*alice, 1);
    EXPECT_EQ(actions.dig(*alice, ground).why_not, GetParam() ? "alice is dead" : "alice lacks the privilege interact");
    EXPECT_EQ(actions.place(*alice, ground), PlayerActions::Result::refused);
    // Default places mean the player's own list "main", so this would be a move between two of his
    // slots.
    EXPECT_EQ(actions.move(*alice, {}, 1, {}, 2, 1), 0);
    EXPECT_EQ(story, "");
    EXPECT_EQ(alice->wielded().count, 2);
    EXPECT_EQ(map.changes(), nodes);
}

}  // namespace hearthvale
