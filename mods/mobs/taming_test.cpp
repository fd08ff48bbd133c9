/*
 * Checks what players can do with creatures by clicking, punching, placing eggs and typing
 * commands. The fixture's cow tries food first, then runes, then a catch, so what alice holds
 * decides what a click does. Most tests set the creature's fields directly to reach a state,
 * click, and then look at three things: the creature, the stack left in alice's hand and the last
 * message she was told. Some replace the engine's protection rule to stand for areas that belong
 * to others.
 */
#include "mods/mobs/mobs_test.h"

namespace hearthvale {
namespace {

struct TamingTest : MobsTest {
    TamingTest() {
        // With this privilege alice would pass as the owner of every creature, and the refusals
        // below could not be seen.
        engine.privileges.revoke("alice", "protection_bypass");
        MobDef def{.traits = quiet()};
        def.follow = {"farming:wheat", "default:apple"};
        // Three meals tame the cow. A bare hand always catches it, and a net never does.
        def.on_rightclick = [this](Creature& mob, Actor clicker) {
            if (mobs.feed_tame(mob, clicker, 3, true, true) || mobs.protect(mob, clicker)) return;
            mobs.capture_mob(mob, clicker, {.hand = 100, .net = 0});
        };
        mobs.register_mob("test:cow", def);
    }
    Creature& cow(double x = 2) { return add("test:cow", {x, FEET, 0}); }
};

TEST_F(TamingTest, FeedingHealsTamesAndMakesReadyToBreed) {
    Creature& mob = cow();
    // Three meals of 4 would lead from 10 to 22, but health stops at the maximum of 20.
    mob.health = 10;
    EXPECT_EQ(click("default:apple 5", mob).count, 4);
    EXPECT_EQ(mob.health, 14);
    // One of three meals is eaten, so two are missing.
    EXPECT_NE(mob.properties().infotext.find("Breeding: 2"), std::string::npos);
    click("default:apple", mob);
    EXPECT_FALSE(mob.tamed);
    EXPECT_EQ(told(), "");
    click("default:apple", mob);
    EXPECT_TRUE(mob.tamed && mob.horny);
    EXPECT_EQ(mob.owner, "alice");
    EXPECT_EQ(mob.health, 20);
    EXPECT_EQ(told(), "cow has been tamed!");
    EXPECT_NE(mob.properties().infotext.find("\nOwner: alice\nLoving: -330"), std::string::npos)
        << mob.properties().infotext;
    // Another full round of three meals completes the count again, now with an owner already set.
    mob.owner = "bob";
    for (int meals = 0; meals < 3; ++meals) click("default:apple", mob);
    EXPECT_EQ(mob.owner, "bob") << "a stranger's food changes no owner";

    mob.child = true;
    // The young are grown at 1200, so a meal adds a tenth of the remaining 1100: 100 + 110 = 210.
    mob.hornytimer = 100;
    click("default:apple", mob);
    EXPECT_EQ(mob.hornytimer, 210) << "the young grow up sooner";

    alice->controls.sneak = true;
    // Stone is nothing the cow follows, so sneaking gets the list of its food instead.
    click("default:stone", mob);
    EXPECT_EQ(told(), "cow follows:\n- farming:wheat\n- default:apple");
}

TEST_F(TamingTest, NamesComeFromATagInTheHand) {
    Creature& mob = cow();
    // The cow has no owner yet, and that isn't enough to name it.
    EXPECT_EQ(click("mobs:nametag 2", mob).count, 2);
    EXPECT_EQ(engine.forms.open("alice"), nullptr) << "it isn't hers";
    mob.owner = "alice";
    const std::string long_name(70, 'x');
    // Returns how many of two tags are left: 2 means that the name was refused, 1 that it was
    // taken.
    const auto rename = [&](const std::string& name) {
        click("mobs:nametag 2", mob);
        engine.forms.submit(*alice, {{"name", name}, {"quit", "true"}});
        return alice->wielded().count;
    };
    EXPECT_EQ(rename(""), 2);
    EXPECT_EQ(rename(long_name), 1);
    EXPECT_EQ(mob.properties().nametag, long_name.substr(0, 64));

    // The name isn't taken when something has changed since the form was opened.
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"her hand", [&] { alice->set_wielded("default:stone 2"); }},
        {"the owner", [&] { mob.owner = "bob"; }},
        {"the distance",
         [&] {
             alice->set_position({60, FLOOR, 0});
         }},
        {"its life", [&] { mob.remove(); }}};
    // Distance, owner and tag are restored before each change. The removal has to stay last, since
    // nothing brings the cow back.
    for (const auto& [what, change] : changes) {
        alice->set_position({0, FLOOR, 0});
        mob.owner = "alice";
        click("mobs:nametag 2", mob);
        change();
        // The answer goes to the form that was opened before the change, so the conditions have to
        // be checked again at this point.
        engine.forms.submit(*alice, {{"name", "late"}, {"quit", "true"}});
        EXPECT_NE(mob.nametag, "late") << what;
        // The change of hands gives her two stones, so the count of 2 fits that row as well.
        EXPECT_EQ(alice->wielded().count, 2) << what;
    }
}

TEST_F(TamingTest, RunesKeepStrangersOff) {
    Creature& mob = cow();
    EXPECT_EQ(click("mobs:protector 2", mob).count, 2);
    EXPECT_EQ(told(), "Not tamed!");
    mob.tamed = true;
    mob.owner = "bob";
    EXPECT_EQ(click("mobs:protector 2", mob).count, 1);
    // The second rune of the same level is refused and stays in the hand.
    EXPECT_EQ(click("mobs:protector 2", mob).count, 2);
    EXPECT_EQ(told(), "Already protected!");

    const ToolCapabilities fist{.damage_groups = {{"fleshy", 5}}};
    // Returns the health lost to one punch, so 0 means that the protection held.
    const auto hurt = [&](Actor puncher, std::optional<Actor> shooter = {}) {
        const double before = mob.health;
        mob.punch({.puncher = puncher, .tool = &fist, .shooter = shooter});
        return before - mob.health;
    };
    EXPECT_EQ(hurt(*alice), 5) << "on free ground";
    // Now everybody but bob, the owner, is a stranger on this ground. The first level protects
    // only under this condition, as the punch before showed.
    engine.rules.is_protected.replace(
        [](auto) { return [](Pos, const std::string& player) { return player != "bob"; }; });
    EXPECT_EQ(hurt(*alice), 0);
    EXPECT_EQ(told(), "Mob has been protected!");

    mobs.register_arrow("test:egg", {});
    Entity* arrow = engine.objects.add("test:egg", {2, 12, 0});
    // An arrow hits in the shooter's place. The first level doesn't stop it, the second does.
    EXPECT_EQ(hurt(*arrow, *alice), 5);
    click("mobs:protector2", mob);
    EXPECT_EQ(mob.fire_damage, 0);
    EXPECT_EQ(hurt(*arrow, *alice), 0);
    // Without a known shooter nobody can be found to be the owner, and the creature stays
    // protected.
    EXPECT_EQ(hurt(*arrow, Actor()), 0) << "who shot it is gone";
}

TEST_F(TamingTest, IsCaughtAndLetOutAgain) {
    Creature& mob = cow();
    click("", mob);
    EXPECT_EQ(told(), "Not tamed!");
    mob.tamed = true;
    mob.owner = "bob";
    click("", mob);
    EXPECT_EQ(told(), "bob is owner!");
    mob.owner = "alice";
    // Values that no new cow would have, so they can only come from the egg.
    mob.health = 7;
    mob.nametag = "Bella";
    const ItemStack egg = click("", mob);
    EXPECT_EQ(egg.name, "test:cow_set");
    EXPECT_EQ(count("test:cow"), 0);

    // Another player places the egg: health and name stay as they were, but the cow now belongs to
    // whoever let it out.
    Player* bob = join("bob");
    bob->set_wielded(egg);
    engine.player_actions.place(*bob, face({4, 8, 0}));
    EXPECT_TRUE(bob->wielded().empty());
    ASSERT_EQ(count("test:cow"), 1);
    for (Object* object : engine.objects.all())
        if (const Creature* again = Mobs::creature(object); again != nullptr && !again->removed()) {
            EXPECT_EQ(again->health, 7);
            EXPECT_EQ(again->nametag, "Bella");
            EXPECT_EQ(again->owner, "bob");
        }
}

TEST_F(TamingTest, NothingIsDoneToTheDying) {
    // With an animation for dying, the creature stays in the world for a while in the state "die",
    // which is what the test needs.
    Creature& mob = add("test:dies", {.traits = quiet(), .animation = {{"die", {0, 100}}}}, {2, FEET, 0});
    mob.tamed = true;
    mob.owner = "alice";
    mob.health = 0;
    mob.check_for_death();
    alice->set_wielded("");
    // `force_take` skips the questions of taming and owner, so only the state can be the reason
    // for the refusal.
    EXPECT_FALSE(mobs.capture_mob(mob, *alice, {.hand = 100, .force_take = true}));
    mobs.force_capture(mob, *alice);
    EXPECT_TRUE(alice->inventory()->empty("main"));
}

TEST_F(TamingTest, EggsHatchWhereTheirPlacerMayBuild) {
    const auto place_egg = [&] { return place("test:cow 3", face({4, 8, 0})).count; };
    // One of three eggs is used up. This cow is tame, the next one, placed while sneaking, isn't.
    EXPECT_EQ(place_egg(), 2);
    alice->controls.sneak = true;
    EXPECT_EQ(place_egg(), 2);
    int tame = 0;
    for (Object* object : engine.objects.all())
        if (const Creature* mob = Mobs::creature(object)) tame += mob->tamed;
    EXPECT_EQ(tame, 1) << "sneaking lets it stay wild";
    set({4, 10, 0}, "default:stone");
    place_egg();
    // The stone is right above the node where the cow goes, so it must not be lifted into it.
    EXPECT_EQ(engine.objects.all().back()->position(), Vec(4, 9, 0)) << "not in the ceiling";
    engine.rules.is_protected.replace([](auto) { return [](Pos, const std::string&) { return true; }; });
    // Nobody may build here now, so all three eggs stay in the hand.
    EXPECT_EQ(place_egg(), 3);
}

TEST_F(TamingTest, FormerNamesGoOn) {
    mobs.alias_mob("test:old_cow", "test:cow");
    // The object is added under its old name with stored state, and has to turn into the new type
    // at once.
    engine.objects.add("test:old_cow", {2, FEET, 0}, "return {tamed = true, health = 3}");
    ASSERT_EQ(count("test:cow"), 1);
    EXPECT_EQ(count("test:old_cow"), 0);

    // A creature whose new type isn't registered yet is stored unchanged until it is.
    mobs.alias_mob("test:old_yak", "test:yak");
    engine.objects.add("test:old_yak", {2, FEET, 0}, "return {tamed = true, nametag = \"Yuri\"}");
    // Unloading stores the waiting creature. The type is registered only afterwards, so the next
    // loading has to bring it back under its new name.
    engine.unload({2, 9, 0});
    mobs.register_mob("test:yak", {.traits = quiet()});
    engine.follow_players();
    engine.step(0);
    EXPECT_EQ(count("test:yak"), 1);
}

TEST_F(TamingTest, TheResetStickMakesNewOnesOfCreaturesOnly) {
    Creature& mob = cow();
    mob.tamed = mob.child = true;
    mob.owner = "alice";
    mob.health = 5;
    // The stick replaces the creature rather than changing it, so the old object is gone and the
    // count is still one.
    use("mobs:mob_reset_stick", Pointed::at_object(mob.id()));
    EXPECT_TRUE(mob.removed());
    ASSERT_EQ(count("test:cow"), 1);
    // Neither a dropped item nor a player is a creature, so the stick must leave both alone.
    const DroppedItem* item = engine.objects.drop({1, FEET, 1}, "default:stone");
    use("mobs:mob_reset_stick", Pointed::at_object(item->id()));
    use("mobs:mob_reset_stick", Pointed::at_object(alice->id()));
    EXPECT_FALSE(item->removed());

    Creature* again = nullptr;
    for (Object* object : engine.objects.all())
        if (Mobs::creature(object) != nullptr) again = Mobs::creature(object);
    // Health carries over to the new creature, being a child doesn't.
    EXPECT_EQ(again->health, 5);
    EXPECT_FALSE(again->child);
    alice->controls.sneak = true;
    // While sneaking, the stick opens a form for the texture instead. Of the 80 letters 64 are
    // kept.
    use("mobs:mob_reset_stick", Pointed::at_object(again->id()));
    engine.forms.submit(*alice, {{"name", std::string(80, 't')}, {"quit", "true"}});
    EXPECT_EQ(again->properties().textures.at(0).size(), 64U);
}

TEST_F(TamingTest, ClearingTakesTheWildOnes) {
    // Three cows: a wild one close by, a tame one, and a wild one at x 31, beyond the command's
    // reach. Only the first may go.
    cow();
    cow(4).tamed = true;
    cow(31);
    // Alice needs this privilege for the command.
    engine.privileges.grant("alice", "server");
    EXPECT_EQ(say("/clear_mobs"), "1 mobs removed.");
    EXPECT_EQ(count("test:cow"), 2);
}

}  // namespace
}  // namespace hearthvale
