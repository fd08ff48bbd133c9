/*
 * Tests what villagers do with their hands: digging, placing, moving items, crafting and using
 * doors. The fixture creates one villager and runs instructions on her directly, and the tests
 * then look at her inventory, the map or the returned value. The steps within a test build on each
 * other, because her inventory and the node at `HERE` carry over from one to the next. One test
 * instead feeds unsuitable arguments to every registered instruction and program.
 */
#include "engine/content/recipes.h"
#include "engine/play/rules.h"
#include "mods/folkmind/folk_test.h"
#include "mods/folkmind/hands/crafting.h"
#include "mods/folkmind/hands/exchange.h"
#include "mods/folkmind/hands/inventory.h"
#include "mods/folkmind/hands/node_work.h"
#include "mods/folkmind/mind/leisure.h"

namespace hearthvale {
namespace {

struct HandsTest : FolkTest {
    // The stored data fixes her `npc_id`, which the tests of arguments and protection compare.
    Creature& creature = villager({2, FLOOR, 0}, "return {initialized = true, npc_id = \"1234:Ada\"}");

    Villager& she() { return creature.change_data<Villager>(); }
    template <class T>
    Value does(const T& instruction) {
        // A handle is valid for the current call only, so each instruction gets a new one.
        return folkmind.npc(creature).execute(instruction);
    }
    // Counts the first stack only, so items spread over several slots are not summed up.
    int has(const std::string& item) {
        const ItemStack* const stack = inventory_contains(she(), item);
        return stack == nullptr ? 0 : stack->count;
    }
    Inventory& chest() { return engine.map.meta(HERE).inventory(); }

    static constexpr Pos HERE{4, 9, 0};
};

// Stored calls, and those that are typed in the console, may have missing or wrong arguments.
TEST_F(HandsTest, DoNoHarmWithoutArguments) {
    // The three cases are a table without fields, a value that is no table, and fields of
    // unsuitable types or ranges.
    for (const char* text : {"return {}", "return 5",
                             "return {pos = \"here\", end_pos = {}, dir = -7, interval = -1, time = {}, speed = \"x\", "
                             "count = -5, item = 3, node = {}, new_program = 1, inv_list = \"main\", radius = {}}"}) {
        const Value args = *Value::parse(text);
        for (const std::string& name : folkmind.skills.instructions.names()) {
            SCOPED_TRACE(name);
            creature.set_position({2, FLOOR, 0});  // some calls have moved her
            // Clears what the previous instruction left behind, so that each one starts from the
            // same state.
            she().execution = {};
            folkmind.npc(creature).execute(name, args);
            // After the direct call, the same instruction is also run through the queue, with the
            // idle program as the current one.
            folkmind.npc(creature).interrupt({.program_name = Idle::NAME});
            folkmind.npc(creature).enqueue({.name = name, .args = args});
            wait(3, 1);
        }
        for (const std::string& name : folkmind.skills.programs.names()) {
            SCOPED_TRACE(name);
            folkmind.npc(creature).interrupt({.program_name = name, .arguments = args});
            wait(3, 1);
        }
    }
    // The main check is that nothing above throws or crashes; this one shows that her record is
    // still there.
    EXPECT_EQ(she().npc_id, "1234:Ada");
}

TEST_F(HandsTest, DigAndPlace) {
    set(HERE, "default:stone");
    does(Dig{.pos = HERE, .add_to_inventory = true});
    EXPECT_EQ(name(HERE), "air");
    EXPECT_EQ(has("default:stone"), 1);
    EXPECT_EQ(items()["default:cobble"], 1) << "as when nobody digs";

    // Clears the position first, so the name returned shows whether this very call has placed a
    // node.
    const auto place = [&](std::optional<PlaceSource> source) {
        engine.map.remove(HERE);
        does(PlaceNode{.pos = HERE, .node = "default:stone", .source = source});
        return name(HERE);
    };
    // Without a source nothing is placed.
    EXPECT_EQ(place({}), "air");
    EXPECT_EQ(place(PlaceSource::force_place), "default:stone");
    // The forced placing hasn't used up the stone that she dug.
    EXPECT_EQ(has("default:stone"), 1);
    EXPECT_EQ(place(PlaceSource::take_from_inventory), "default:stone");
    // The call before took her only stone, so this one has nothing to place, while the forced one
    // below manages without.
    EXPECT_EQ(place(PlaceSource::take_from_inventory), "air");
    EXPECT_EQ(place(PlaceSource::take_from_inventory_forced), "default:stone");

    // Reports every position as protected from everyone but the name "1234:Ada".
    engine.rules.is_protected.replace(
        [](const auto&) { return [](Pos, const std::string& who) { return who != "1234:Ada"; }; });
    // A plain dig has to respect the protection even though the rule exempts her name.
    does(Dig{.pos = HERE, .add_to_inventory = true});
    EXPECT_EQ(name(HERE), "default:stone");
    does(Dig{.pos = HERE, .bypass_protection = true, .play_sound = false});
    // `place` removes the node itself, so this checks the placing and not the dig before it.
    EXPECT_EQ(place(PlaceSource::force_place), "default:stone") << "what is hers she may change";
}

TEST_F(HandsTest, KeepOneStackOfWhatTheyDig) {
    // The two stacks of stone hold 99 together. The first dig makes 100, of which one full stack
    // has to remain, with the third slot emptied. The later rounds start with a full stack and
    // must still remove the node.
    she().inventory = {"default:stone 98", "default:dirt 5", "default:stone"};
    for (int i = 0; i < 3; ++i) {
        set(HERE, "default:stone");
        does(Dig{.pos = HERE, .add_to_inventory = true});
        EXPECT_EQ(name(HERE), "air");
        EXPECT_EQ(she().inventory[0], "default:stone 99");
        EXPECT_EQ(she().inventory[1], "default:dirt 5");
        EXPECT_TRUE(she().inventory[2].empty());
    }
}

TEST_F(HandsTest, MoveAllOrNothing) {
    set(HERE, "default:chest");
    she().inventory[0] = "default:apple 3";
    const auto move = [&](auto instruction, int count) {
        instruction.pos = HERE;
        instruction.inv_list = "main";
        instruction.item_name = "default:apple";
        instruction.count = count;
        return does(instruction) == Value(true);
    };
    // She has 3 apples, so 5 can't be moved. Moving 2 leaves 2 in the chest, too few for the
    // attempt to take 3.
    EXPECT_FALSE(move(PutItem{}, 5));
    EXPECT_TRUE(move(PutItem{}, 2));
    EXPECT_FALSE(move(TakeItem{}, 3));
    EXPECT_TRUE(move(CheckItem{}, 2));
    // This also overwrites the apple that she had kept, so the count at the end covers only what
    // she takes from the chest.
    for (ItemStack& slot : she().inventory) slot = "default:dirt 99";
    EXPECT_FALSE(move(TakeItem{}, 1)) << "no room for it";
    EXPECT_TRUE(chest().contains("main", "default:apple 2"));
    she().inventory[3] = {};
    EXPECT_TRUE(move(TakeItem{}, 2));
    EXPECT_EQ(has("default:apple"), 2);
    // No player of this name is found, so there is no inventory to take from.
    EXPECT_EQ(does(TakeItem{{.player = "nobody", .inv_list = "main", .item_name = "default:apple"}}), Value(false));
}

TEST_F(HandsTest, CraftWhatTheyHaveTheThingsFor) {
    // The recipe needs two stones and anything from the group "wood"; the empty cell needs
    // nothing.
    engine.recipes.add(
        {.output = "default:axe_stone", .recipe = {{"default:stone", "default:stone"}, {"", "group:wood"}}});
    she().inventory[0] = "default:stone";
    she().inventory[1] = "default:wood 2";
    EXPECT_EQ(does(Craft{"default:axe_stone", CraftSource::take_from_inventory}), Value(false))
        << "two stones are needed";
    // The one stone was taken for the first cell and has to be back after the failure.
    EXPECT_EQ(has("default:stone"), 1);
    she().inventory[0].count = 3;
    EXPECT_EQ(does(Craft{"default:axe_stone", CraftSource::take_from_inventory}), Value(true));
    // Of 3 stones and 2 wood, 1 of each is left: 1 * 10 + 1 = 11.
    EXPECT_EQ(has("default:stone") * 10 + has("default:wood"), 11);
    EXPECT_EQ(has("default:axe_stone"), 1);
    // Only one stone is left for two cells, yet the forced source still makes the axe.
    EXPECT_EQ(does(Craft{"default:axe_stone", CraftSource::take_from_inventory_forced}), Value(true));
    // An empty value means that there is no recipe, whereas false means that the making failed.
    EXPECT_EQ(does(Craft{"default:dirt", CraftSource::take_from_inventory}), Value()) << "nobody knows how";
}

TEST_F(HandsTest, OpenAndShutDoors) {
    const auto use = [&](int command) {
        does(UseOpenable{.pos = HERE, .command = command, .dir = 1});
        return folkmind.ways.openables.is_open(HERE, 1);
    };
    set(HERE, "doors:door_wood_a");
    set(HERE + Pos{0, 0, 1}, "default:chest");
    // `OPEN` and `CLOSE` ask for a state, so repeating one changes nothing. The command 0 switches
    // to the other state, here from shut to open.
    EXPECT_FALSE(use(CLOSE));
    EXPECT_TRUE(use(OPEN));
    EXPECT_TRUE(use(OPEN));
    EXPECT_FALSE(use(CLOSE));
    EXPECT_TRUE(use(0));
    // The door has to be shut first, or the refused `OPEN` below couldn't be told from a
    // successful one.
    use(CLOSE);
    engine.map.meta(HERE).set("owner", "alice");
    EXPECT_FALSE(use(OPEN)) << "it belongs to a player";
}

}  // namespace
}  // namespace hearthvale
