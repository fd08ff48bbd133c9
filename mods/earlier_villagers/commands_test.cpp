/*
 * Tests how villagers carry out commands, from the plan that a command queues to the place, pose
 * and inventory that result. A test creates a villager from serialized data, gives him commands,
 * and then either reads the queue at once or lets time pass and looks at the world. Some tests
 * interrupt him or store and wake him on his way, because the waiting commands must survive that.
 * The furnace tests share a fixture that adds their own recipes, so that cooking and burning times
 * are known.
 */
#include "mods/earlier_villagers/commands.h"

#include "engine/content/recipes.h"
#include "mods/earlier_villagers/earlier_test.h"
#include "mods/earlier_villagers/furnace.h"
#include "mods/folkmind/hands/inventory.h"
#include "mods/folkmind/mind/leisure.h"
#include "mods/folkmind/ways/following.h"
#include "mods/folkmind/ways/walking.h"

namespace hearthvale {
namespace {

// An empty actions table makes him a villager without waiting commands. The furnace tests write
// their own data, since they need an inventory.
const std::string SOMEBODY = "return {initialized = true, npc_id = \"1234:Ada\", actions = {}}";

// Commands are given by number here, counted from 0 in COMMANDS: 12 is USE_BED, 13 USE_SITTABLE
// and 14 WALK_TO_POS. 17 is one past the end, so its name is "" and nothing is planned.
TEST_F(EarlierTest, CommandsPlanOthers) {
    set({2, 9, 3}, "cottages:gate_closed");
    // The fence leaves only x = 2 to the gate. The way to z = 5 therefore has use_openable_node
    // twice, before and after he passes through.
    for (const int x : {-2, -1, 0, 1, 3, 4, 5, 6}) set({x, 9, 3}, "default:fence_wood");
    const struct {
        int command;
        const char* args;
        std::string plan;
    } rows[] = {
        {14, "end_pos = {x = 2, y = 9, z = 0}", ""},
        {14, "end_pos = {x = 4, y = 9, z = 0}", "set_instruction_interval walk_step stand set_instruction_interval"},
        {14, "end_pos = {x = 2, y = 9, z = 5}",
         "set_instruction_interval walk_step stand use_openable_node walk_step stand use_openable_node walk_step "
         "walk_step stand set_instruction_interval"},
        {12, "pos = {x = -6, y = 9, z = 4}, command = 1", "sit lay"},
        {12, "pos = {x = -6, y = 9, z = 4}, command = 2", ""},
        {13, "pos = {x = -6, y = 9, z = -4}, command = 1", "sit"},
        {13, "pos = {x = -6, y = 9, z = -4}, command = 2", ""},
        {17, "", ""},
    };
    for (const auto& row : rows) {
        Creature& creature = villager({2, FLOOR, 0}, SOMEBODY);
        tell(creature, row.command, row.args);
        // No wait comes before this check, so the queue still holds the whole plan. Getting up
        // (command = 2) plans nothing, because this new villager doesn't rest.
        EXPECT_EQ(waiting(creature), row.plan) << row.command << " " << row.args;
        creature.remove();
    }
    const struct {
        double far;
        std::string plan;
    } straight[] = {{1, "stand"}, {2, "walk_step stand"}, {3, "walk_step"}};
    // He starts at x = 0, so `far` is both the x of the goal and the length of the way.
    for (const auto& row : straight) {
        Creature& creature = villager({0, FLOOR, 0}, SOMEBODY);
        tell(creature, "folkmind:optimized_walk_to_pos",
             "end_pos = {x = " + std::to_string(row.far) + ", y = 8.5, z = 0}");
        EXPECT_EQ(waiting(creature), row.plan) << row.far;
        creature.remove();
    }
}

// The commands of the walking script come before the waiting command to use the bed. No command is lost or repeated
// when the villager is stored on his way.
TEST_F(EarlierTest, CommandsAreFollowedInTheirOrder) {
    // 0.0 is the run in which he is not stored at all. The other times store him at different
    // points of the walk.
    for (const double stored_after : {0.0, 1.5, 3.0, 7.0}) {
        Creature* creature = &villager({2, FLOOR, 0}, SOMEBODY);
        commanded(*creature).enqueue({Commands::name(14), *Value::parse("return {end_pos = {x = -5, y = 9, z = 4}}")});
        commanded(*creature).enqueue(
            {Commands::name(12), *Value::parse("return {pos = {x = -6, y = 9, z = 4}, command = 1}")});
        wait(stored_after);
        // The test must go on with the creature that wake_again returns, hence a pointer instead
        // of a reference.
        if (stored_after > 0) creature = &wake_again(*creature);
        wait(5);
        // Together the waits make 15 seconds in every run, for example 7 + 5 + 3.
        wait(10 - stored_after);
        EXPECT_TRUE(FolkMind::villager(*creature)->npc_state.movement.is_laying) << stored_after;
        EXPECT_EQ(player_api.seats.user(BED), creature->id());
        EXPECT_EQ(creature->animation, LYING);
        EXPECT_LT(distance(creature->position(), Vec(BED) + Vec(0, 0, 0.5)), 0.6);

        tell(*creature, "USE_BED", "pos = {x = -6, y = 9, z = 4}, command = 2");
        // Getting up from a bed queues Sit and then the Stand beside it, but the bed is already
        // released while planning.
        EXPECT_EQ(waiting(*creature), "sit stand");
        wait(4);
        EXPECT_FALSE(player_api.seats.user(BED));
        EXPECT_EQ(creature->animation, STANDING);
        creature->remove();
    }
}

TEST_F(EarlierTest, GoesOnWhereHeWasCalledAway) {
    Creature& creature = villager({-4, FLOOR, 0}, SOMEBODY);
    tell(creature, "WALK_TO_POS", "end_pos = {x = 5, y = 9, z = 0}");
    wait(3);
    // This goal lies 9 nodes off the line z = 0, so afterwards he is farther than LONGEST_STEP
    // from the end of his last step. run_next must then queue a walk back instead of putting him
    // there with Stand.
    folkmind.npc(creature).interrupt(program(WalkToPos{.end_pos = to_value(Pos{-1, 9, 9})}));
    double longest = 0, nearest = INFINITY;
    // 300 steps of 0.1 make 30 seconds, enough for the detour and the rest of the first walk.
    // Measuring after each step shows a jump that the final position would hide.
    for (int i = 0; i < 300; ++i) {
        const Vec before = creature.position();
        engine.step(0.1);
        longest = std::max(longest, distance(before, creature.position()));
        nearest = std::min(nearest, distance(creature.position(), {-1, FLOOR, 9}));
    }
    EXPECT_LT(nearest, 0.1);
    EXPECT_LT(longest, 2) << "he walks";
    EXPECT_EQ(node_at(creature.position()), (Pos{5, 9, 0}));
}

TEST_F(EarlierTest, CommandsDifferFromInstructions) {
    Creature& creature = villager({2, FLOOR, 0}, SOMEBODY);
    // The command returns the opposite of freeze, which is false unless given. So the first call
    // answers false and the second true.
    EXPECT_EQ(tell(creature, 0, "interval = 0.5, freeze = true"), Value(false));
    EXPECT_EQ(tell(creature, 0, "interval = 0.25"), Value(true));
    // The interval is kept in the villager's data, from where go_on copies it into each new
    // process for commands.
    EXPECT_EQ(creature.data<Commanded>()->actions.action_interval, 0.25);

    tell(creature, "SIT");
    EXPECT_EQ(creature.animation, SITTING);
    // The command changes only the pose. The record of resting is written by USE_BED and
    // USE_SITTABLE.
    EXPECT_FALSE(FolkMind::villager(creature)->npc_state.movement.is_sitting);

    tell(creature, "WALK_STEP", "dir = 1, speed = 2");
    EXPECT_EQ(creature.velocity, Vec(2, 0, 0));
    // No time has passed since the step began, so he is still at (2, 9, 0) and these are his four
    // neighbours. With all of them blocked, the direction is empty and the velocity zero.
    for (const Pos side : {Pos{1, 9, 0}, Pos{3, 9, 0}, Pos{2, 9, 1}, Pos{2, 9, -1}}) set(side, "default:stone");
    tell(creature, "WALK_STEP", "dir = \"random_orthogonal\"");
    EXPECT_EQ(creature.velocity, Vec()) << "no way is free";

    set({4, 9, 4}, "doors:door_wood_a");
    set({4, 9, 6}, "cottages:gate_closed");
    tell(creature, "USE_OPENABLE", "pos = {x = 4, y = 9, z = 4}, command = 1");
    tell(creature, "USE_OPENABLE", "pos = {x = 4, y = 9, z = 6}, command = 1");
    EXPECT_FALSE(folkmind.ways.openables.is_open({4, 9, 4})) << "doors know only players";
    EXPECT_TRUE(folkmind.ways.openables.is_open({4, 9, 6}));
}

TEST_F(EarlierTest, LeavesWhatHeRestsOn) {
    // One villager goes through all rows, so each row also depends on his having properly got up
    // in the one before.
    Creature& creature = villager({2, FLOOR, 0}, SOMEBODY);
    const struct {
        const char* rest;
        Pos on;
        const char *command, *args;
    } rows[] = {
        {"USE_BED", BED, "STAND", ""},
        {"USE_BED", BED, "WALK_STEP", "dir = 1"},
        {"USE_BED", BED, "WALK_TO_POS", "end_pos = {x = 2, y = 9, z = 0}"},
        {"USE_SITTABLE", BENCH, "STAND", ""},
        {"USE_SITTABLE", BENCH, "USE_SITTABLE", "pos = {x = 20, y = 9, z = 0}, command = 2"},
    };
    for (const auto& row : rows) {
        // The villager is told to rest while he is still walking. He keeps that command until he has arrived.
        tell(creature, "WALK_TO_POS", "end_pos = {x = -4, y = 9, z = 0}");
        // The serialized text begins with "return ", whose 7 characters are cut off to leave just
        // the table.
        tell(creature, row.rest, "pos = " + to_value(row.on).serialize().substr(7) + ", command = 1");
        wait(9);
        // The seat and the location are two separate records. Both must be taken here and released
        // below.
        EXPECT_EQ(player_api.seats.user(row.on), creature.id()) << row.command;
        EXPECT_TRUE(folkmind.locations.is_used(row.on)) << row.command;

        tell(creature, row.command, row.args);
        wait(2);
        EXPECT_FALSE(player_api.seats.user(row.on)) << row.command;
        EXPECT_FALSE(folkmind.locations.is_used(row.on)) << row.command;
        EXPECT_FALSE(FolkMind::villager(creature)->npc_state.movement.rests()) << row.command;
        // The last row names a place at x = 20. He must get up from the bench where he is and not
        // be taken there.
        EXPECT_LT(distance(creature.position(), Vec(row.on)), 9) << row.command;
        wait(5);
    }
}

TEST_F(EarlierTest, StepsEndWhereTheyLead) {
    Creature& creature = villager({2, FLOOR, 0}, SOMEBODY);
    tell(creature, "WALK_STEP", "dir = 1, target_pos = {x = 3, y = 8.5, z = 0}");
    wait(5);
    // The position is exact because run_next ends a step of less than 4 nodes with a Stand at its
    // target.
    EXPECT_EQ(creature.position(), Vec(3, FLOOR, 0));
    EXPECT_EQ(creature.animation, STANDING);
}

TEST_F(EarlierTest, StaysWhenAskedTo) {
    Creature* creature = &villager({-8, FLOOR, 0}, SOMEBODY);
    tell(*creature, "WALK_TO_POS", "end_pos = {x = 8, y = 9, z = 2}");
    wait(3);
    Npc he = folkmind.npc(*creature);
    // This ends the process that runs the commands, while some of the walk may still be waiting.
    stay_here(he);
    const Vec here = creature->position();
    creature = &wake_again(*creature);
    wait(5);
    EXPECT_EQ(creature->position(), here);
    // Without that process, the constructor of CommandedNpc drops the old commands, so only this
    // one is left.
    commanded(*creature).enqueue(Rotate{.dir = 1});
    EXPECT_EQ(waiting(*creature), "rotate");
    // The new interval must also reach the process that is already running. With the default of 1
    // second, nothing would have run after 0.3.
    tell(*creature, "SET_INTERVAL", "interval = 0.2");
    wait(0.3);
    EXPECT_EQ(waiting(*creature), "") << "he doesn't wait for the old interval";
    wait(3);
    EXPECT_EQ(creature->position(), here);
}

TEST_F(EarlierTest, TurnsToTheLiving) {
    Creature& creature = villager({2, FLOOR, 0}, SOMEBODY);
    alice->set_position({0, FLOOR, 0});
    Player* const bob = join("bob");
    bob->set_position({4, FLOOR, 0});
    bob->set_hp(0);
    tell(creature, Idle::NAME, "acknowledge_nearby_objs = true");
    wait(1);
    // Both players are 2 nodes away, but bob is dead. Facing -x means that he has chosen alice.
    EXPECT_NEAR(creature.forward().x, -1, 0.1);
}

TEST_F(EarlierTest, FollowsAPlayerUntilTheFlagFalls) {
    Creature& creature = villager({2, FLOOR, 0}, SOMEBODY);
    // Giving the command twice checks that the flag ends both and leaves nothing waiting.
    for (int often = 0; often < 2; ++often)
        tell(creature, "folkmind:follow",
             "target = \"player\", player_name = \"alice\", radius = 20, follow_flag = \"follows\"");
    // The wall at x = 6 reaches from z = -2 to 12, so he can't walk straight to alice at z = 8.
    fill({{6, 9, -2}, {6, 10, 12}}, "default:stone");
    alice->set_position({12, FLOOR, 8});
    wait(20);
    EXPECT_LT(distance(creature.position(), alice->position()), 3.5);
    creature.change_data<Villager>().flags["follows"] = false;
    wait(3);
    alice->set_position({0, FLOOR, 0});
    wait(5);
    // Alice has moved about 14.4 nodes, from (12, 8) to (0, 0). He was within 3.5 of her, so if he
    // stays, at least 10.9 lie between them.
    EXPECT_GT(distance(creature.position(), alice->position()), 9);
    EXPECT_EQ(waiting(creature), "");
}

struct FurnaceTest : EarlierTest {
    FurnaceTest() {
        engine.recipes.add(
            {.type = "cooking", .output = "default:stone", .recipe = {{"default:cobble"}}, .cooktime = 3});
        engine.recipes.add({.type = "fuel", .recipe = {{"default:leaves"}}, .burntime = 2});
        engine.recipes.add({.type = "fuel", .recipe = {{"default:tree"}}, .burntime = 30});
    }
    const Inventory& furnace() { return engine.map.meta(FURNACE).inventory(); }
    // Returns the count of the one stack that is found, or 0 if there is none, and not a sum over
    // several stacks.
    static int has(const Creature& creature, const std::string& item) {
        const ItemStack* const stack = inventory_contains(*FolkMind::villager(creature), item);
        return stack == nullptr ? 0 : stack->count;
    }
    // Has no braces, so that a test can append further arguments before the table is closed.
    static constexpr const char* COOK = "pos = {x = 8, y = 9, z = 0}, item = \"default:cobble 3\"";
};

// Three cobble take 3 * 3 = 9 seconds. Five leaves burn for 10 and are used although he also has
// trees, while four burn for 8 and the answer is the missing second.
TEST_F(FurnaceTest, CooksWithTheCheapestFuel) {
    const struct {
        const char* inventory;
        Value answer;
        const char* plan;
    } rows[] = {
        {"\"default:tree 5\", \"default:cobble 3\", \"default:leaves 5\"", true,
         "external_inventory_put external_inventory_put set_instruction_interval set_instruction_interval take"},
        {"\"default:cobble 3\", \"default:leaves 4\"", 1, ""},  // 9 s of cooking, 8 s of burning
        {"\"default:cobble 3\", \"default:coalblock\"", false, ""},
        {"\"default:cobble 2\", \"default:leaves 5\"", false, ""},
    };
    for (const auto& row : rows) {
        // Each row runs once as a command and once as today's program, which must have the same
        // result.
        for (const bool today : {false, true}) {
            Creature& creature = villager({6, FLOOR, 0}, "return {initialized = true, inventory = {" +
                                                             std::string(row.inventory) + "}, actions = {}}");
            if (today) {
                folkmind.npc(creature).interrupt({.program_name = UseFurnace::NAME,
                                                  .arguments = *Value::parse("return {" + std::string(COOK) + "}")});
            } else {
                EXPECT_EQ(tell(creature, "USE_FURNACE", COOK), row.answer) << row.inventory;
                EXPECT_EQ(waiting(creature), row.plan);
            }
            // The answer 1 is not true: the furnace is reserved only when he really starts to
            // cook.
            EXPECT_EQ(folkmind.locations.is_used(FURNACE), row.answer == Value(true));
            wait(20);
            EXPECT_EQ(has(creature, "default:stone"), row.answer == Value(true) ? 3 : 0) << row.inventory;
            EXPECT_FALSE(folkmind.locations.is_used(FURNACE));
            if (row.answer == Value(true)) {
                // Fuel is put in as whole items, so 9 / 2 = 4.5 leaves become 5 and none remains.
                EXPECT_EQ(has(creature, "default:leaves"), 0) << "of 4.5 that he needs";
            }
            creature.remove();
        }
    }
}

TEST_F(FurnaceTest, MayBeLeftMeanwhile) {
    Creature& creature = villager({6, FLOOR, 0},
                                  "return {initialized = true, actions = {}, inventory = {\"default:cobble 3\", "
                                  "\"default:tree\"}}");
    tell(creature, "USE_BED", "pos = {x = -6, y = 9, z = 4}, command = 1");
    wait(3);
    tell(creature, "USE_FURNACE", std::string(COOK) + ", freeze = false");
    // The planner runs Stand at once instead of queueing it, so the bed is free before any time
    // passes.
    EXPECT_FALSE(player_api.seats.user(BED));
    // Here freeze = false adds an interrupt before take, so he may do other things while the
    // furnace burns.
    EXPECT_EQ(waiting(creature),
              "external_inventory_put external_inventory_put set_instruction_interval set_instruction_interval "
              "interrupt take");
    // Moved away from the furnace, he has to come back to it before he can take the stone.
    creature.set_position({0, FLOOR, 5});
    wait(30);
    EXPECT_EQ(has(creature, "default:stone"), 3);
    EXPECT_EQ(creature.position().y, FLOOR) << "beside it";
    EXPECT_LT(distance(creature.position(), Vec(FURNACE)), 1.2);
}

// With sand in the source slot and finished stone in the output, he must neither add his cobble
// nor take the stone.
TEST_F(FurnaceTest, LeavesWhatOthersCook) {
    engine.map.meta(FURNACE).inventory().add("src", {"default:sand", 99});
    engine.map.meta(FURNACE).inventory().add("dst", {"default:stone", 3});
    Creature& creature =
        villager({6, FLOOR, 0},
                 "return {initialized = true, inventory = {\"default:cobble 3\", \"default:tree\"}, actions = {}}");
    tell(creature, "USE_FURNACE", COOK);
    wait(20);
    EXPECT_EQ(has(creature, "default:stone"), 0);
    EXPECT_EQ(has(creature, "default:cobble"), 3);
    EXPECT_EQ(furnace().list("dst").front().count, 3);
}

}  // namespace
}  // namespace hearthvale
