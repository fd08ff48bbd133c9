/*
 * Plays alice against the people of this package and checks what they say, take, obey and sell. A
 * test puts a creature into the world, clicks it or submits a form as she would, and then reads
 * the creature, her items, the chat or the text of the open form. A submit goes to the form she
 * opened last, so the order of clicks decides which creature it concerns. Randomly drawn names and
 * stocks are checked with a small race of known wares, or by comparing two visits.
 */
#include "mods/mobs_npc/mobs_npc.h"

#include "mods/mobs/mobs_test.h"

namespace hearthvale {
namespace {

struct PeopleTest : MobsTest {
    PeopleTest()
        : MobsTest({}, [](MobsTest& test) {
              return std::make_shared<MobsNpc>(test.mobs.engine, test.mobs, test.default_);
          }) {
        // Without this privilege alice can command a creature only as its owner, which the checks
        // with another owner rely on.
        engine.privileges.revoke("alice", "protection_bypass");
    }
    Creature& person(const std::string& name) { return add("mobs_npc:" + name, {2, FLOOR + 1.1, 0}); }
    // Returns the only creature, which is another object after it was put away and activated again.
    Creature* somebody() {
        // Objects for which `Mobs::creature` gives nothing are passed over. The first creature
        // found is returned, so the result is clear only while there is just one.
        for (Object* object : engine.objects.all())
            if (Creature* mob = Mobs::creature(object)) return mob;
        return nullptr;
    }
    std::string form() {
        const Forms::Open* open = engine.forms.open("alice");
        return open == nullptr ? "" : open->name;
    }
    // Returns the name of the button that buys the trader's ware with this number, or "" when there is none.
    std::string button(int number) {
        // The second "#" belongs to the search text, so that number 1 can't match number 10. The
        // name runs up to the next ";" and so includes the trader's id. A form must be open for
        // alice.
        const std::string start = "goods#" + std::to_string(number) + "#", text = engine.forms.open("alice")->text;
        const std::size_t at = text.find(start);
        return at == std::string::npos ? "" : text.substr(at, text.find(';', at) - at);
    }
    bool buys(const std::string& field) {
        // The hand is filled with nine ingots before each attempt, and a purchase shows as a
        // change of that stack. A ware that costs something else leaves the stack alone and counts
        // as not bought.
        const ItemStack gold = "default:gold_ingot 9";
        alice->set_wielded(gold);
        engine.forms.submit(*alice, {{field, ""}});
        return alice->wielded() != gold;
    }
};

TEST_F(PeopleTest, AnswerBySayingOrGivingSomething) {
    struct Row {
        const char *type, *held;
        bool pays;
    };
    // Each of the two takes what the other refuses: the npc wants lumps and igor wants ingots.
    const Row rows[] = {{"npc", "default:gold_lump 2", true},
                        {"npc", "default:gold_ingot 2", false},
                        {"igor", "default:gold_ingot 2", true},
                        {"igor", "default:gold_lump 2", false}};
    for (const Row& row : rows) {
        Creature& mob = person(row.type);
        // Discards earlier messages, so that the check below sees only the answer to this click.
        told();
        // A deal takes one of the two items and drops one thing without a word. A refusal takes
        // nothing and is spoken.
        EXPECT_EQ(click(row.held, mob).count, row.pays ? 1 : 2) << row.type << row.held;
        EXPECT_EQ(items().size(), row.pays ? 1U : 0U);
        EXPECT_EQ(told().empty(), row.pays);
        // Removes the creature and what it dropped, or else the next row would count this row's
        // item as well.
        for (Object* object : engine.objects.all())
            if (!object->is_player()) object->remove();
    }
}

TEST_F(PeopleTest, LeaveEachOtherAlone) {
    const Creature &npc = person("npc"), &igor = person("igor"), &trader = person("trader");
    for (const Creature* somebody : {&npc, &igor, &trader})
        for (const Creature* other : {&npc, &igor, &trader}) EXPECT_FALSE(somebody->is_target(*other));
}

TEST_F(PeopleTest, TakeOrdersFromWhomTheyBelongTo) {
    Creature& npc = person("npc");
    // An npc without an owner shows no controls.
    click("default:stick", npc);
    EXPECT_EQ(form(), "");
    npc.owner = "alice";
    npc.tamed = true;
    click("default:stick", npc);
    ASSERT_EQ(form(), "mobs_npc:controls");
    // Returns the order that the npc has afterwards, so a refused order shows up as the previous
    // one.
    const auto order = [&](const char* text) {
        engine.forms.submit(*alice, {{"ordermode", text}});
        return npc.order;
    };
    // An accepted order also ends the fight that he is in.
    npc.attack = alice->id();
    EXPECT_EQ(order("stand"), "stand");
    EXPECT_FALSE(npc.attack);
    // A word that isn't an order changes nothing.
    EXPECT_EQ(order("dance"), "stand");
    EXPECT_EQ(order("follow"), "follow");
    // Ownership counts when the order arrives, not only when the form was opened.
    npc.owner = "bob";
    EXPECT_EQ(order("wander"), "follow");
    npc.owner = "alice";

    // When two creatures come from the same egg text, the form is about the one that was clicked.
    Creature* twin = Mobs::creature(engine.objects.add("mobs_npc:npc", {1, FLOOR + 1.1, 1}, npc.clean_staticdata()));
    click("default:stick", *twin);
    EXPECT_EQ(order("wander"), "follow");
    EXPECT_EQ(twin->order, "wander");
    click("default:stick", npc);
    EXPECT_EQ(order("stand"), "stand");
    EXPECT_EQ(twin->order, "wander");
    // This leaves a single creature, as `somebody` needs below, while the open form goes on
    // reaching `npc`.
    twin->remove();
    EXPECT_EQ(order("follow"), "follow");

    // The form still finds the creature after it was put away and activated again.
    engine.unload({2, 9, 0});
    // The creature comes back as another object, so `npc` must not be used from here on.
    engine.follow_players();
    engine.step(0);
    engine.forms.submit(*alice, {{"ordermode", "stand"}});
    ASSERT_NE(somebody(), nullptr);
    EXPECT_EQ(somebody()->order, "stand");
    engine.forms.submit(*alice, {{"ordermode", "wander"}, {"exit", "Exit"}});
    EXPECT_EQ(form(), "");
}

TEST_F(PeopleTest, TradersComeOutOfTheirBlock) {
    const Pos block{3, 9, 0};
    // Places the block anew with this facing, punches it and returns how many traders there are in
    // all. An unchanged number means that nobody came.
    const auto call = [&](int facing) {
        set(block, "mobs:trader_block", facing);
        engine.map.def(block).on_punch(block, engine.map.get(block), *alice, {});
        return count("mobs_npc:trader");
    };
    set({3, 8, 1}, "default:tinblock");
    EXPECT_EQ(call(4), 0);
    // Facing 2 leads to {3, 9, 1}, which lies right above the tin block, so the list for tin
    // applies to him.
    ASSERT_EQ(call(2), 1);
    EXPECT_EQ(call(2), 1) << "he is in the way";
    set({2, 10, 0}, "default:stone");
    EXPECT_EQ(call(1), 1) << "no room for his head, and on the next side he stands already";
    Creature* tobrin = somebody();
    EXPECT_EQ(tobrin->nametag, "Tobrin");
    told();
    click("", *tobrin);
    EXPECT_EQ(told(), "[NPC] <Trader Tobrin> Hello, alice, have a look at my wares.");
    // His list has four wares, so there is no fifth button.
    EXPECT_EQ(button(5), "");

    const std::string gold = button(1);
    EXPECT_TRUE(buys(gold));
    EXPECT_TRUE(alice->inventory()->contains("main", "default:gold_lump 2"));
    // Nine ingots less the price of three.
    EXPECT_EQ(alice->wielded().count, 6);
    EXPECT_FALSE(buys(button(2))) << "that costs steel";
    EXPECT_FALSE(buys("goods#1#somebody"));
    // Puts 9 in place of the ware's number and keeps the right id, so only the size of the stock
    // can refuse it.
    EXPECT_FALSE(buys("goods#9" + gold.substr(gold.find('#', 6))));
    alice->set_position({40, FLOOR, 0});
    EXPECT_FALSE(buys(gold)) << "from afar";
}

TEST_F(PeopleTest, TradersSellWhatThereIs) {
    const MobsNpc& people = *std::static_pointer_cast<MobsNpc>(packages);
    // Only the stick can end up in the stock: the first ware isn't registered, a rarity of -1 is
    // below every roll, and no roll exceeds 100.
    const MobsNpc::Race race{.names = {"Ann"},
                             .items = {{{"test:nothing", "default:gold_ingot"}, -1},
                                       {{"default:stick", "default:gold_ingot"}, -1},
                                       {{"default:stone", "default:gold_ingot"}, 100}}};
    Creature& trader = person("trader");
    people.shop_trade(trader, *alice, race);
    EXPECT_EQ(trader.nametag, "Trader Ann");
    EXPECT_NE(button(1), "");
    EXPECT_EQ(button(2), "");
    EXPECT_TRUE(buys(button(1)));
    EXPECT_TRUE(alice->inventory()->contains("main", "default:stick"));

    // A trader keeps the stock that was drawn for him.
    Creature& other = person("trader");
    click("", other);
    const std::string stock = engine.forms.open("alice")->text;
    click("", other);
    EXPECT_EQ(engine.forms.open("alice")->text, stock);
}

}  // namespace
}  // namespace hearthvale
