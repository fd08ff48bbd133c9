/*
 * Checks the basic blocks by using them as a player would: digging with various tools, placing
 * snow, corals and torches, and letting liquids or lava act on what lies there. The last tests
 * cover functions that other packages call, for fences, for crafts that copy a book and for sound
 * tables. The fixture registers two fences before it starts the game, and the tests then work on
 * the ground at height 8 around alice. Tests that loop over cases reuse one place, so they reset
 * what the previous case left behind.
 */
#include "engine/content/recipes.h"
#include "engine/objects/dropped_item.h"
#include "engine/world/block_actions.h"
#include "mods/default/default.h"
#include "mods/game_test.h"

namespace hearthvale {
namespace {

struct BlocksTest : GameTest {
    // `default_` takes `player_api` in its constructor, so it has to be declared after it.
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    BlocksTest() {
        // The first fence leaves its definition empty and the second brings its own boxes, which
        // fill the lower half of a node. `FencesFillInOnlyWhatIsLeftOut` compares the two.
        default_.register_fence("default:hedge", {}, "hedge.png");
        ItemDef low;
        low.node_box = NodeBox::of({{-0.5, -0.5, -0.5, 0.5, 0, 0.5}});
        low.collision_box = low.node_box;
        default_.register_fence("default:low_hedge", low, "hedge.png");
        start();
    }
};

TEST_F(BlocksTest, ToolsDigWhatTheyAreMadeFor) {
    // The tool is held in slot 2, so that slot 1 is free for what the node gives.
    alice->set_wield_slot(2);
    struct Case {
        const char* tool;
        const char* node;
        std::string gives;  // "" when the tool can't dig the node
    };
    for (const auto& [tool, node, gives] : std::vector<Case>{
             {"", "default:stone", ""},
             {"", "default:dirt_with_grass", "default:dirt"},
             {"", "default:gravel", "default:gravel"},
             {"", "default:water_source", ""},
             {"default:shovel_wood", "default:clay", "default:clay_lump 4"},
             {"default:pick_wood", "default:stone", "default:cobble"},
             {"default:pick_wood", "default:stone_with_iron", ""},
             {"default:pick_stone", "default:stone_with_iron", "default:iron_lump"},
             {"default:pick_stone", "default:stone_with_diamond", ""},
             {"default:pick_bronze", "default:obsidian", "default:obsidian"},
             {"default:pick_steel", "default:diamondblock", ""},
             {"default:pick_mese", "default:diamondblock", "default:diamondblock"},
             {"default:pick_mese", "default:coral_brown", "default:coral_skeleton"},
             {"default:sword_wood", "default:coral_pink", "default:coral_pink"},
         }) {
        SCOPED_TRACE(std::string(tool) + " on " + node);
        // Empties the slot that is checked below, or the drop of the previous case would still be
        // there.
        alice->inventory()->set("main", 1, {});
        alice->set_wielded(tool);
        set({3, 9, 3}, node);
        // Digging must succeed exactly when the row expects an item.
        EXPECT_EQ(engine.player_actions.dig(*alice, face({3, 9, 3})), !gives.empty());
        if (gives == "default:gravel") continue;  // or flint
        EXPECT_EQ(alice->items().get("main", 1).to_text(), gives);
    }
}

TEST_F(BlocksTest, GravelHoldsAFlintNowAndThen) {
    int flints = 0;
    for (int i = 0; i < 1600; ++i) {
        const std::vector<ItemStack> drops = engine.building.drops(id("default:gravel"));
        ASSERT_EQ(drops.size(), 1U);
        flints += drops[0].name == "default:flint";
    }
    // One flint in sixteen gives 1600 / 16 = 100 on average. The standard deviation is about 10,
    // so a margin of 40 is hardly ever exceeded by chance.
    EXPECT_NEAR(flints, 100, 40);
}

TEST_F(BlocksTest, SnowCoversGrassAlone) {
    for (const auto& [snow, ground, becomes] : std::vector<std::array<const char*, 3>>{
             {"default:snow", "default:dirt_with_grass", "default:dirt_with_snow"},
             {"default:snowblock", "default:dirt_with_grass", "default:dirt_with_snow"},
             {"default:snow", "default:dirt_with_dry_grass", "default:dirt_with_dry_grass"},
             {"default:snow", "default:dirt", "default:dirt"},
         }) {
        set({3, 8, 3}, ground);
        place(snow, face({3, 8, 3}));
        EXPECT_EQ(name({3, 9, 3}), snow);
        EXPECT_EQ(name({3, 8, 3}), becomes);
        // Clears the place for the snow of the next row.
        engine.map.remove({3, 9, 3});
    }
}

TEST_F(BlocksTest, CoralsGrowOnSkeletonsInTheSea) {
    const Pos ground{3, 8, 3};
    // Tries to place one of two corals and tells whether it grew. One that grows takes the place
    // of the skeleton itself, not of the liquid above, and keeps its param2 of 2. Otherwise both
    // corals stay in hand and the ground is unchanged.
    const auto grows = [&](const std::string& on, const std::string& in) {
        set(ground, on, 2);
        set(ground.above(), in);
        const int left = place("default:coral_cyan 2", face(ground)).count;
        EXPECT_EQ(name(ground), left == 1 ? "default:coral_cyan" : on);
        EXPECT_EQ(param2(ground), 2);
        return left == 1;
    };
    EXPECT_FALSE(grows("default:coral_skeleton", "default:river_water_source"));
    EXPECT_FALSE(grows("default:coral_skeleton", "default:water_flowing"));
    EXPECT_FALSE(grows("default:coral_brown", "default:water_source"));
    EXPECT_TRUE(grows("default:coral_skeleton", "default:water_source"));

    set(ground, "default:coral_skeleton");
    // Only the water above the skeleton is protected here. That must be enough to stop the coral,
    // although the log names the position of the skeleton.
    engine.rules.is_protected.replace(
        [&](auto) { return [&](Pos pos, const std::string&) { return pos == ground.above(); }; });
    EXPECT_EQ(place("default:coral_cyan 2", face(ground)).count, 2);
    EXPECT_EQ(engine.log.lines().back().text, "alice tried to place default:coral_cyan at protected position (3,8,3)");
}

// ---- Torches

TEST_F(BlocksTest, TorchTakesTheFormOfItsWall) {
    set({3, 11, 3}, "default:stone");
    struct Case {
        Pos side;
        const char* form;
        int param2;
    };
    // The number points from the torch back to the node that holds it: 1 is down, 0 is up, 3 is
    // towards -x and 4 towards +z. A torch on the +x side of the stone thus gets 3.
    for (const auto& [side, form, wall] : std::vector<Case>{{{0, 1, 0}, "default:torch", 1},
                                                            {{0, -1, 0}, "default:torch_ceiling", 0},
                                                            {{1, 0, 0}, "default:torch_wall", 3},
                                                            {{0, 0, -1}, "default:torch_wall", 4}}) {
        const Pos place_at = Pos{3, 11, 3} + side;
        EXPECT_EQ(place("default:torch 2", face({3, 11, 3}, side)).to_text(), "default:torch");
        EXPECT_EQ(name(place_at), form);
        EXPECT_EQ(param2(place_at), wall);
        // The forms for wall and ceiling must drop the plain torch, too.
        for (const ItemStack& drop : engine.building.drops(engine.map.get(place_at)))
            EXPECT_EQ(drop.name, "default:torch");
    }
    set({6, 9, 3}, "default:snow");
    // Although a side of the snow is pointed at, the torch takes the node of the snow and stands
    // on the ground with 1, instead of hanging in front of it with 4.
    place("default:torch", face({6, 9, 3}, {0, 0, -1}));
    EXPECT_EQ(engine.map.get({6, 9, 3}), Node(id("default:torch"), 1)) << "in place of the snow";
    EXPECT_EQ(place("default:torch", face({3, 8, 3})), ItemStack()) << "the last one";
    EXPECT_EQ(place("default:torch", face({3, 8, 3}, {1, 0, 0})).to_text(), "default:torch") << "no room";
    const ItemDef& torch = engine.content.item("default:torch");
    EXPECT_EQ(torch.on_place("default:torch 3", *alice, {})->to_text(), "default:torch 3") << "pointing at nothing";
}

TEST_F(BlocksTest, WaterQuenchesATorchAloudAndLavaInSilence) {
    for (const char* liquid : {"default:water", "default:lava"}) {
        set({10, 9, 10}, "default:torch", 1);
        // Drops the sounds so far, so that the check below hears just those of this liquid.
        engine.feed.take();
        set({11, 9, 10}, std::string(liquid) + "_source");
        wait(5);
        EXPECT_EQ(name({10, 9, 10}), std::string(liquid) + "_flowing");
        EXPECT_EQ(heard("default_cool_lava"), liquid == std::string("default:water"));
        // The quenched torch must lie nearby as an item. It is removed afterwards, or the second
        // round would count two objects.
        const auto near = engine.objects.within({10, 9, 10}, 3);
        ASSERT_EQ(near.size(), 1U);
        EXPECT_EQ(dynamic_cast<DroppedItem&>(*near[0]).item().to_text(), "default:torch");
        near[0]->remove();
        set({11, 9, 10}, "air");
        // Gives the flowing liquid time to drain before the next round puts a torch here.
        wait(10);
    }
}

// ---- Items that burn

TEST_F(BlocksTest, WhatCanBurnGoesInLava) {
    set({10, 8, 10}, "default:lava_source");
    engine.objects.drop({10, 9, 10}, "default:stick");
    engine.objects.drop({10, 9, 10}, "default:cobble");
    // The stick burns between 9.5 and 10.5 seconds after its time starts. Had the unloading not
    // reset that time, the stick would be gone after the second wait, at 19 seconds.
    wait(9.5);
    EXPECT_TRUE(lies("default:stick"));
    engine.unload({10, 8, 10});  // the stick also burns after its map block was unloaded, but its time starts anew
    wait(9.5);
    EXPECT_TRUE(lies("default:stick"));
    wait(1);
    EXPECT_FALSE(lies("default:stick"));
    EXPECT_TRUE(lies("default:cobble"));
    EXPECT_TRUE(heard("default_item_smoke"));
}

// ---- Functions for other packages

TEST_F(BlocksTest, FencesFillInOnlyWhatIsLeftOut) {
    const ItemDef &hedge = engine.content.item("default:hedge"), &low = engine.content.item("default:low_hedge");
    EXPECT_EQ(hedge.node_box.type, BoxType::connected);
    // A node ends 0.5 above its centre, so the collision box of a fence reaches one node higher
    // than that.
    EXPECT_EQ(hedge.collision_box->fixed[0].max.y, 1.5);
    for (const auto& box : {low.node_box, *low.collision_box}) {
        EXPECT_EQ(box.type, BoxType::fixed);
        EXPECT_EQ(box.fixed[0].max.y, 0);
    }
    // The group is added even if the definition brings its own boxes.
    EXPECT_EQ(low.group("fence"), 1);
}

TEST_F(BlocksTest, CopiesInCraftsKeepWhatTheOriginalCarries) {
    engine.recipes.add(
        {.type = "shapeless", .output = "default:book_written", .recipe = {{"default:book", "default:book_written"}}});
    Inventory& hers = *alice->inventory();
    hers.set("craft", 2, R"(default:book_written {title="Trees"})");
    hers.set("main", 1, "default:book 2");
    // Two blank books join the written one in the grid. Taking the result uses up one of them,
    // while the original stays in slot 2 with its title, and the copy carries the same title.
    engine.player_actions.move(*alice, {.list = "main"}, 1, {.list = "craft"}, 5, 2);
    engine.player_actions.move(*alice, {.list = "craftpreview"}, 1, {.list = "main"}, 1, 1);
    EXPECT_EQ(hers.get("main", 1).text("title"), "Trees");
    EXPECT_EQ(hers.get("craft", 2).text("title"), "Trees");
    EXPECT_EQ(hers.get("craft", 5).to_text(), "default:book");
}

TEST_F(BlocksTest, SoundTablesKeepTheirOwnEntries) {
    const NodeSoundsPtr own = node_sounds({.footstep = Sound{"mine", 0.5}});
    // The function fills the gaps of the table it is given and returns that same table. The
    // footstep stays "mine", and the missing dig sound comes from gravel.
    EXPECT_EQ(node_sound_gravel_defaults(own), own) << "the same table";
    EXPECT_EQ(own->footstep->name, "mine");
    EXPECT_EQ(own->dig->name, "default_gravel_dig");
    // By now gravel has filled `dug`, so metal must leave it alone.
    node_sound_metal_defaults(own);
    EXPECT_EQ(own->dug->name, "default_gravel_dug");
    EXPECT_FALSE(node_sound_wood_defaults()->dig);
}

}  // namespace
}  // namespace hearthvale
