/*
 * Checks placing, digging, drops and protection, mostly through the actions of a player called
 * alice. Callbacks append words to a `story`, so that comparing one string proves both that they
 * ran and in which order. Sounds, forms and violations are read with `heard`, which gives what
 * came since its last call, while `lying` shows the items in the world and keeps showing them
 * until they are removed. Several tests run a table of cases on one map and player, so their loops
 * set or clear again what the next case relies on.
 */
#include "engine/play/play_test.h"

namespace hearthvale {

using BuildingTest = PlayTest;

TEST_F(BuildingTest, PlacingRunsEverythingInOrderAndTakesOneItem) {
    std::string story;
    ItemDef lamp;
    lamp.sounds = std::make_shared<NodeSounds>(NodeSounds{.place = Sound{"put"}});
    lamp.on_construct = [&](Pos) { story += "made "; };
    // Runs when the node is already in the map, so the metadata set here stays with it. The stack
    // still counts 3, because the item is taken after the callbacks.
    lamp.after_place_node = [&](Pos p, Actor, const ItemStack& stack, const Pointed&) {
        map.meta(p).set("who", "alice");
        story += "placed-from-" + std::to_string(stack.count) + " ";
        return false;
    };
    node("test:lamp", lamp);
    // The callback reads this through a reference, so that the second placing below can keep the
    // item in the hand.
    bool keeps = false;
    building.on_node_placed.add([&](Pos, Node now, Actor placer, Node before, const ItemStack&, const Pointed&) {
        story += content.name(before.id) + "-became-" + content.name(now.id) + "-by-" + placer.name();
        return keeps;
    });
    alice->set_wielded("test:lamp 3");
    EXPECT_EQ(actions.place(*alice, top_of({1, 0, 1})), PlayerActions::Result::changed);
    EXPECT_EQ(story, "made placed-from-3 air-became-test:lamp-by-alice");
    EXPECT_EQ(map.meta({1, 1, 1}).text("who"), "alice");
    EXPECT_EQ(heard(), "sound put; ");
    EXPECT_EQ(log.lines().back().text, "alice places node test:lamp at (1,1,1)");
    EXPECT_EQ(alice->wielded().count, 2);
    keeps = true;
    actions.place(*alice, top_of({2, 0, 1}));
    EXPECT_EQ(alice->wielded().count, 2);
}

TEST_F(BuildingTest, PlacedNodesTurnByLookAndFace) {
    const auto kind = [&](const std::string& name, ParamType2 type) {
        ItemDef def;
        def.paramtype2 = type;
        node(name, def);
    };
    kind("test:stair", ParamType2::facedir);
    kind("test:sign", ParamType2::wallmounted);
    ItemDef shrub;
    shrub.place_param2 = 4;
    node("test:shrub", shrub);
    ItemDef trunk;
    trunk.paramtype2 = ParamType2::facedir;
    trunk.on_place = [this](ItemStack s, Actor a, const Pointed& p) { return building.place_rotated(s, a, p); };
    node("test:trunk", trunk);

    // Far from the ground, so that all six sides are free.
    const Pos wall{8, 8, 8};
    struct {
        const char* item;
        Pos side;
        Vec look;
        // For a sign, this is the direction towards the wall: on the top face that is down, 1;
        // under the node it is up, 0; on the side towards -x it is +x, 2. A trunk under the node,
        // with a look along +x, gets 20 + (4 - 1) % 4 = 23.
        int param2;
    } const cases[] = {
        {"test:stair", {0, 1, 0}, {0, 0, 1}, 0},
        {"test:stair", {0, 0, -1}, {1, 0, 0}, 1},
        {"test:stair", {0, 1, 0}, {-1, 0, 0}, 3},
        {"test:sign", {0, 1, 0}, {0, 0, 1}, 1},
        {"test:sign", {0, -1, 0}, {0, 0, 1}, 0},
        {"test:sign", {-1, 0, 0}, {0, 0, 1}, 2},
        {"test:shrub", {0, 1, 0}, {1, 0, 0}, 4},
        // A trunk stands, hangs or lies with its top away from what it was put against.
        {"test:trunk", {0, 1, 0}, {0, 0, -1}, 2},
        {"test:trunk", {0, -1, 0}, {1, 0, 0}, 23},
        {"test:trunk", {0, 0, 1}, {0, 0, -1}, 7},
        {"test:trunk", {0, 0, -1}, {0, 0, 1}, 9},
        {"test:trunk", {1, 0, 0}, {-1, 0, 0}, 12},
        {"test:trunk", {-1, 0, 0}, {1, 0, 0}, 18},
    };
    set(wall, "test:stone");
    for (const auto& c : cases) {
        // Several cases use the same side, so the node from an earlier case has to go first.
        map.remove(wall + c.side);
        alice->rotation.y = dir_to_yaw(c.look);
        alice->set_wielded(c.item);
        actions.place(*alice, Pointed::node(wall, wall + c.side));
        EXPECT_EQ(map.name(wall + c.side), c.item);
        EXPECT_EQ(map.get(wall + c.side).param2, c.param2) << c.item << " at " << position_text(c.side);
    }

    // A node that takes the place of a tuft of grass stands on the ground, whatever side of the tuft was clicked.
    const Pos tuft{4, 1, 4};
    ItemDef grass;
    grass.buildable_to = true;
    node("test:grass", grass);
    alice->rotation.y = 0;
    // All sides give the same param2, because the tuft is replaced and the new node rests on the
    // one below: the sign's direction is down, 1, and the trunk's top points up, 0.
    for (const auto& [item, param2] : {std::pair{"test:sign", 1}, {"test:trunk", 0}})
        for (const Pos side : {Pos{0, 1, 0}, {0, -1, 0}, {1, 0, 0}, {0, 0, -1}}) {
            set(tuft, "test:grass");
            alice->set_wielded(item);
            actions.place(*alice, Pointed::node(tuft, tuft + side));
            EXPECT_EQ(map.get(tuft), Node(content.id(item), param2)) << item << " at " << position_text(side);
        }
}

TEST_F(BuildingTest, RefusedPlacingChangesNothing) {
    ItemDef torch;
    torch.paramtype2 = ParamType2::wallmounted;
    torch.groups = {{"attached_node", 1}};
    node("test:torch", torch);
    content.register_craftitem("test:stick", {});
    protect([](Pos p, const std::string& name) { return p.x == 5 && name == "alice"; });
    ItemDef snow;
    snow.buildable_to = true;
    node("test:snow", snow);
    set({2, 1, 2}, "test:stone");
    set({4, 1, 4}, "test:snow");
    // Compares `map.changes()` and the text of the hand before and after, so that a refusal which
    // takes an item or touches the map fails the test.
    const auto refuses = [&](const char* item, const Pointed& pointed) {
        alice->set_wielded(item);
        const auto changes = map.changes();
        EXPECT_EQ(actions.place(*alice, pointed), PlayerActions::Result::refused) << item;
        EXPECT_EQ(map.changes(), changes);
        EXPECT_EQ(alice->wielded().to_text(), item);
    };
    refuses("test:stone", top_of({5, 0, 5}));
    // The pointed node is (5,0,5), but protection is asked about (5,1,5), where the stone would
    // stand.
    EXPECT_EQ(heard(), "violation (5,1,5); ");
    refuses("test:stone", top_of({2, 0, 2}));                      // the place is taken
    refuses("test:stone", Pointed::node({15, 0, 2}, {16, 0, 2}));  // the place isn't in memory
    refuses("test:snow", top_of({4, 1, 4}));                       // lies there already
    refuses("test:stick", top_of({3, 0, 3}));                      // not a node
    refuses("test:gone", top_of({3, 0, 3}));                       // registered by nobody
    refuses("test:torch", Pointed::node({8, 8, 8}, {8, 9, 8}));    // nothing to hang on
    EXPECT_EQ(heard(), "");
}

// The cabinet's form takes a click before the item does. The item's `on_place` comes next, and the
// door gets the click only from ordinary placing. The hammer's `on_place` doesn't call
// `right_click`, so the hammer doesn't open the door.
TEST_F(BuildingTest, RightClicksGoToTheFormThenTheItemThenTheNode) {
    std::string story;
    ItemDef door, cabinet;
    door.on_rightclick = [&](Pos, Node, Actor, ItemStack, const Pointed&) {
        story += "door ";
        return std::optional<ItemStack>("test:key");
    };
    node("test:door", door);
    node("test:cabinet", cabinet);
    ItemDef hammer;
    hammer.on_place = [&](ItemStack, Actor, const Pointed&) {
        story += "hammer ";
        return std::nullopt;
    };
    content.register_tool("test:hammer", hammer);
    set({1, 1, 1}, "test:door");
    set({3, 1, 3}, "test:cabinet");
    map.meta({3, 1, 3}).set("formspec", "size[8,4]");

    using enum PlayerActions::Result;
    struct {
        const char* item;
        Pos pos;
        // Sneaking passes over both the form and the node's `on_rightclick`, so the stone is
        // placed against the door and the hand goes from 2 to 1.
        bool sneaks;
        PlayerActions::Result result;
        const char* story;
        const char* heard;
        const char* hand;
    } const cases[] = {
        {"test:stone 2", {1, 1, 1}, false, clicked, "door ", "", "test:key"},
        {"test:stone 2", {1, 1, 1}, true, changed, "", "", "test:stone"},
        {"test:hammer", {1, 1, 1}, false, refused, "hammer ", "", "test:hammer"},
        {"test:hammer", {3, 1, 3}, false, clicked, "", "form (3,1,3); ", "test:hammer"},
        {"test:hammer", {3, 1, 3}, true, refused, "hammer ", "", "test:hammer"},
        {"", {1, 1, 1}, false, clicked, "door ", "", "test:key"},
    };
    for (const auto& c : cases) {
        story.clear();
        alice->set_wielded(c.item);
        alice->controls.sneak = c.sneaks;
        EXPECT_EQ(actions.place(*alice, top_of(c.pos)), c.result) << c.item;
        EXPECT_EQ(story, c.story);
        EXPECT_EQ(heard(), c.heard);
        EXPECT_EQ(alice->wielded().to_text(), c.hand);
    }
}

// The order expected is: the punch; `on_destruct`, while the metadata is still in the map;
// `after_dig_node`, with the node gone and its drop already in the inventory; the general
// callback; the falling neighbours.
TEST_F(BuildingTest, DiggingRunsEverythingInOrder) {
    std::string story;
    const Pos here{4, 2, 4};
    ItemDef box;
    box.groups = {{"crumbly", 3}};
    box.sounds = std::make_shared<NodeSounds>(NodeSounds{.dug = Sound{"crunch"}});
    box.on_punch = [&](Pos, Node, Actor, const Pointed&) { story += "punched "; };
    box.can_dig = [&](Pos, Actor digger) { return digger.name() == "alice"; };
    box.preserve_metadata = [&](Pos, Node, const NodeMeta& old, std::vector<ItemStack>& drops) {
        drops.at(0).set_text("owner", old.text("owner"));
    };
    box.on_destruct = [&](Pos p) { story += "going-" + map.meta(p).text("owner") + " "; };
    box.after_dig_node = [&](Pos p, Node, const NodeMeta& old, Actor digger) {
        const std::string got = digger.inventory()->get("main", 1).to_text();
        story += "gone-" + map.name(p) + "-" + old.text("owner") + "-" + got + " ";
    };
    node("test:box", box);
    ItemDef sand;
    sand.groups = {{"falling_node", 1}};
    node("test:sand", sand);
    falling.let_fall = [&](Pos, Node, const NodeMeta&) { story += "sand-falls "; };
    building.on_node_dug.add([&](Pos, Node old, Actor) { story += "told-" + content.name(old.id) + " "; });

    set(here, "test:box");
    // Sand above and beside the box: both fall, because the check after digging goes to the
    // neighbours around the place and not just to the one above.
    for (const Pos pos : {here.above(), here + Pos{1, 0, 0}}) set(pos, "test:sand");
    map.meta(here).set("owner", "bob");
    EXPECT_TRUE(actions.dig(*alice, top_of(here)));
    EXPECT_EQ(story, "punched going-bob gone-air-bob-test:box {owner=\"bob\"} told-test:box sand-falls sand-falls ");
    EXPECT_EQ(heard(), "sound crunch; ");
    EXPECT_EQ(log.lines().back().text, "alice digs test:box at (4,2,4)");
}

TEST_F(BuildingTest, RefusedDiggingLeavesTheNodeAndSaysWhy) {
    protect([](Pos p, const std::string&) { return p.x == 5; });
    ItemDef fixed, own, kept, sword;
    fixed.diggable = false;
    node("test:fixed", fixed);
    // `on_dig` returns a mere yes or no, so `why_not` stays empty for this node.
    own.on_dig = [](Pos, Node, Actor) { return false; };
    node("test:own", own);
    kept.can_dig = [](Pos, Actor) { return false; };
    node("test:kept", kept);
    sword.on_use = [](ItemStack, Actor, const Pointed&) { return std::nullopt; };
    content.register_tool("test:sword", sword);
    set({1, 1, 1}, "test:fixed");
    set({2, 1, 2}, "test:own");
    set({3, 1, 3}, "test:kept");
    // The cases end at different checks in `dig`. For stone, the message names no tool, as none
    // that digs it is registered here; a place outside the loaded map gets a message of its own.
    const std::pair<Pos, const char*> cases[] = {
        {{1, 1, 1}, "test:fixed can't be dug"},
        {{2, 1, 2}, ""},
        {{3, 1, 3}, "test:kept can't be dug now: it may hold things, be in use or belong to somebody"},
        {{5, 0, 5}, "the place is protected"},
        {{8, 0, 8}, "test:stone can't be dug"},
        {{8, 5, 8}, "air can't be dug"},
        {{20, 0, 0}, "nothing is loaded there"},
    };
    for (const auto& [pos, why] : cases) {
        const Dug dug = actions.dig(*alice, top_of(pos));
        EXPECT_FALSE(dug) << position_text(pos);
        EXPECT_EQ(dug.why_not, why);
    }
    EXPECT_EQ(heard(), "violation (5,0,5); ");
    EXPECT_TRUE(building.dig({8, 0, 8}));  // without a digger, no tool is needed
    // Without a digger there is no inventory to fill, so the drop lies in the world.
    EXPECT_EQ(lying(), "test:stone; ");
    ItemDef mud;
    mud.groups = {{"crumbly", 3}};
    node("test:mud", mud);
    set({1, 1, 3}, "test:mud");
    // The bare hand can dig crumbly nodes of rating 3, but an item with an `on_use` doesn't dig.
    // The advice is therefore another slot and not another tool.
    alice->set_wielded("test:sword");
    EXPECT_EQ(actions.dig(*alice, top_of({1, 1, 3})).why_not, "test:sword doesn't dig, wield another slot");
}

TEST_F(BuildingTest, TheSimplestToolThatDigsTheNodeIsNamed) {
    // `times` gives the seconds for each rating of the group. A rating without an entry can't be
    // dug with the tool.
    const auto tool = [&](const std::string& name, const std::string& group, std::map<int, double> times,
                          ItemDef::Use on_use = {}) {
        ItemDef def;
        def.on_use = std::move(on_use);
        def.tool_capabilities.emplace();
        def.tool_capabilities->groupcaps[group] = {.times = std::move(times), .uses = 20, .maxlevel = 1};
        content.register_tool(name, def);
    };
    // All tools are registered before the first refusal, because `tool_needed` gathers its list
    // once, at its first call.
    tool("test:good_pick", "cracky", {{2, 2}, {3, 1}});
    tool("test:pick", "cracky", {{3, 2}});
    tool("test:shovel", "crumbly", {{3, 3}});
    // This one has times for the ore too, but also an `on_use`, and the messages below don't name
    // it.
    tool("test:drill", "cracky", {{2, 4}, {3, 4}}, [](auto...) { return std::nullopt; });
    ItemDef ore;
    ore.groups = {{"cracky", 2}};
    node("test:ore", ore);
    set({1, 1, 1}, "test:ore");
    // The ore has rating 2, for which `test:pick` has no time, so the advice is the same whatever
    // is held.
    for (const char* held : {"", "test:shovel", "test:pick"}) {
        alice->set_wielded(held);
        EXPECT_EQ(actions.dig(*alice, top_of({1, 1, 1})).why_not, "test:ore needs a tool like test:good_pick") << held;
    }
    alice->set_wielded("test:shovel");
    EXPECT_EQ(actions.dig(*alice, top_of({1, 0, 1})).why_not, "test:stone needs a tool like test:pick");
}

TEST_F(BuildingTest, NodesWithoutAPackageAreDugByHandUnlessTheyHoldThings) {
    const Pos here{1, 1, 1};
    set(here, "gone:chest");
    // Nobody has registered `gone:chest`. Slots count from 1, so the stone lies in slot 2, which
    // is emptied below.
    map.meta(here).inventory().set_list("main", {{}, ItemStack("test:stone")});
    EXPECT_EQ(actions.dig(*alice, top_of(here)).why_not, "gone:chest isn't empty");
    map.meta(here).inventory().set("main", 2, {});
    EXPECT_TRUE(actions.dig(*alice, top_of(here)));
    EXPECT_TRUE(alice->items().contains("main", ItemStack("gone:chest")));
}

// The pick's `maxlevel` is 2. Each level by which the node stays below that triples the uses, from
// 20 to 60 and 180, and two levels also halve the time. A node of a higher level, or with a rating
// that has no time, can't be dug.
TEST_F(BuildingTest, DigTimesFollowToolHandAndLevel) {
    ItemDef pick;
    pick.tool_capabilities.emplace();
    pick.tool_capabilities->groupcaps["cracky"] = {.times = {{2, 2}, {3, 1}}, .uses = 20, .maxlevel = 2};
    content.register_tool("test:pick", pick);
    struct {
        Groups groups;
        const char* tool;
        double seconds;  // below 0: the node can't be dug
        int uses;
    } const cases[] = {
        {{{"cracky", 3}, {"level", 2}}, "test:pick", 1, 20},
        {{{"cracky", 3}, {"level", 1}}, "test:pick", 1, 60},
        {{{"cracky", 3}}, "test:pick", 0.5, 180},
        {{{"cracky", 1}}, "test:pick", -1, 0},
        {{{"cracky", 3}, {"level", 3}}, "test:pick", -1, 0},
        {{{"cracky", 3}}, "", -1, 0},
        {{{"crumbly", 3}}, "test:pick", 0.7, 0},  // by hand
        {{{"crumbly", 3}}, "test:stone", 0.7, 0},
        {{{"dig_immediate", 3}}, "test:pick", 0, 0},
        {{{"dig_immediate", 2}}, "", 0.5, 0},
        {{}, "test:pick", -1, 0},
    };
    for (const auto& c : cases) {
        ItemDef def;
        def.groups = c.groups;
        const auto time = building.dig_time(def, c.tool);
        SCOPED_TRACE(shown(c.groups) + " " + c.tool);
        ASSERT_EQ(time.has_value(), c.seconds >= 0);
        if (!time) continue;
        EXPECT_DOUBLE_EQ(time->seconds, c.seconds);
        EXPECT_EQ(time->uses, c.uses);
    }
}

TEST_F(BuildingTest, ToolsWearAndBreakUnlessCreative) {
    ItemDef pick;
    pick.sound.breaks = "snap";
    pick.tool_capabilities.emplace();
    // With 2 uses, the pick survives one dig and breaks in the second. The dig in creative mode
    // before them doesn't count.
    pick.tool_capabilities->groupcaps["cracky"] = {.times = {{3, 1}}, .uses = 2, .maxlevel = 0};
    content.register_tool("test:pick", pick);
    alice->set_wielded("test:pick");
    settings.set("creative_mode", "true");
    EXPECT_TRUE(actions.dig(*alice, top_of({1, 0, 1})));
    EXPECT_EQ(alice->wielded().wear, 0);
    settings.set("creative_mode", "false");
    EXPECT_TRUE(actions.dig(*alice, top_of({1, 0, 2})));
    EXPECT_EQ(heard(), "");
    EXPECT_TRUE(actions.dig(*alice, top_of({1, 0, 3})));
    EXPECT_EQ(heard(), "sound snap; ");
    EXPECT_TRUE(alice->wielded().name != "test:pick");
}

TEST_F(BuildingTest, DropsFollowTheTable) {
    const auto drops = [&](std::optional<Drop> drop) {
        ItemDef def;
        def.drop = std::move(drop);
        node("test:ore", def);
        std::string all;
        for (const ItemStack& stack : building.drops(content.id("test:ore"))) all += stack.to_text() + "; ";
        return all;
    };
    content.register_alias("old:lump", "test:lump");
    EXPECT_EQ(drops({}), "test:ore; ");
    EXPECT_EQ(drops(""), "");
    EXPECT_EQ(drops("old:lump 4"), "test:lump 4; ");
    // The limit of 1 counts entries: the first entry gives both of its items, and the second isn't
    // tried.
    EXPECT_EQ(drops(DropTable{1, {{{"a:a", "a:b 2"}, {}}, {{"a:c"}, {}}}}), "a:a; a:b 2; ");
    EXPECT_EQ(drops(DropTable{{}, {{{"a:a"}, {}}, {{"a:c"}, 1}}}), "a:a; a:c; ");
    int rare = 0;
    // A rarity of 4 should come up in about 100 of 400 draws. The standard deviation is sqrt(400 *
    // 0.25 * 0.75), about 8.7, so with a margin of 40 a failure by chance is very unlikely.
    for (int i = 0; i < 400; ++i) rare += drops(DropTable{1, {{{"a:rare"}, 4}, {{"a:c"}, {}}}}) == "a:rare; ";
    EXPECT_NEAR(rare, 100, 40);
}

TEST_F(BuildingTest, DropsGoWhereThereIsRoom) {
    rules.handle_node_drops({1, 1, 1}, {"a:a 3"}, *alice);
    EXPECT_EQ(alice->items().get("main", 1).to_text(), "a:a 3");
    for (int slot = 1; slot <= Player::MAIN_SLOTS; ++slot) alice->inventory()->set("main", slot, "a:b 99");
    // Slot 5 has room for one item: it goes from 98 to 99, and the other 2 of the 3 lie in the
    // world.
    alice->inventory()->set("main", 5, "a:a 98");
    rules.handle_node_drops({1, 1, 1}, {"a:a 3"}, *alice);
    EXPECT_EQ(lying(), "a:a 2; ");
    // From here on, drops lie in the world although slot 5 is free again.
    settings.set("node_drop", "true");
    alice->inventory()->set("main", 5, "");
    rules.handle_node_drops({1, 1, 1}, {"a:c"}, *alice);
    EXPECT_EQ(lying(), "a:a 2; a:c; ");
}

TEST_F(BuildingTest, WhatIsTakenBackIsCarriedOrLiesThere) {
    struct {
        const char* creative;
        // What slot 5 holds, the one slot that isn't full of `a:b`. A boat joins a boat there, but
        // a creative player who has one gets no second. When another item is in the slot, the boat
        // lies in the world.
        const char* last_slot;
        const char* then;
        const char* lying;
    } const cases[] = {
        {"false", "", "a:boat", ""}, {"false", "a:boat", "a:boat 2", ""}, {"false", "a:b", "a:b", "a:boat; "},
        {"true", "", "a:boat", ""},  {"true", "a:boat", "a:boat", ""},    {"true", "a:b", "a:b", "a:boat; "},
    };
    for (const auto& c : cases) {
        settings.set("creative_mode", c.creative);
        alice->inventory()->set_list("main", Inventory::List(Player::MAIN_SLOTS, "a:b 99"));
        alice->inventory()->set("main", 5, c.last_slot);
        rules.take_back({1, 1, 1}, "a:boat", *alice);
        EXPECT_EQ(alice->items().get("main", 5).to_text(), c.then);
        EXPECT_EQ(lying(), c.lying);
        // Boats left lying would show up in `lying` for the next case.
        for (Object* item : objects.within({1, 1, 1}, 1)) item->remove();
    }
}

TEST_F(BuildingTest, AreaProtectionProbesFacesAndCorners) {
    std::vector<Pos> asked;
    protect([&](Pos p, const std::string&) {
        asked.push_back(p);
        return p == Pos{9, 1, 5};
    });
    // With a spacing of 4, x is probed at 0, 4, 8 and its end 9, and z at 0, 4 and 5, which makes
    // 4 * 1 * 3 = 12 questions. The protected position is the last corner, so no earlier answer
    // cuts the list short.
    EXPECT_EQ(rules.protected_in({{0, 1, 0}, {9, 1, 5}}, "alice", 4), (Pos{9, 1, 5}));
    EXPECT_EQ(asked, (std::vector<Pos>{{0, 1, 0},
                                       {0, 1, 4},
                                       {0, 1, 5},
                                       {4, 1, 0},
                                       {4, 1, 4},
                                       {4, 1, 5},
                                       {8, 1, 0},
                                       {8, 1, 4},
                                       {8, 1, 5},
                                       {9, 1, 0},
                                       {9, 1, 4},
                                       {9, 1, 5}}));
    // This area begins at y 2, above the protected position, so no probe meets it.
    EXPECT_EQ(rules.protected_in({{0, 2, 0}, {3, 9, 5}}, "alice"), std::nullopt);
}

}  // namespace hearthvale
