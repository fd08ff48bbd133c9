/*
 * Runs the villagers' programs in a simulated world and checks where they lead and what they leave
 * behind. A test hands the villager a program through run(), which interrupts him, or sets a
 * standing one with set_state_program(), and then lets time pass. live() advances the engine a
 * tenth of a second at a time and checks each step for jumps and for solid nodes. The tests share
 * the fixture's house and its one villager. Within a test each block starts from the state the one
 * before has left, so the order of the blocks matters.
 */
#include "mods/folkmind/programs.h"

#include "mods/folkmind/folk_test.h"
#include "mods/folkmind/instructions.h"

namespace hearthvale {
namespace {

// A house of one room, with a door to the west, a bed in its north and a bench in its south.
struct ProgramsTest : FolkTest {
    ProgramsTest() : FolkTest({}, [](MobsTest& test, FolkMind&) { return std::make_shared<Furniture>(test); }) {
        // The shell spans x 0 to 8 and z 0 to 6 with its roof at y 12, which leaves x 1 to 7, z 1
        // to 5 and y 9 to 11 free inside. The door comes after it because it replaces two stones
        // of the west wall.
        for (int x = 0; x <= 8; ++x)
            for (int z = 0; z <= 6; ++z)
                for (int y = 9; y <= 12; ++y)
                    if (x == 0 || x == 8 || z == 0 || z == 6 || y == 12) set({x, y, z}, "default:stone");
        set(DOOR, "doors:door_wood_a", 1);
        set(DOOR.above(), "doors:hidden");
        set(BED, "beds:bed_bottom", 0);
        set(BED + Pos{0, 0, 1}, "beds:bed_top", 0);
        set(BENCH, "cottages:bench", 2);
    }

    // He starts outside, four nodes west of the door and in its row.
    Creature& creature = villager({-4, FLOOR, 3}, "return {initialized = true, npc_id = \"1234:Ada\"}");

    template <class T>
    void run(const T& skill) {
        // A call made before the last one is over cuts in on it, and several tests rely on that.
        folkmind.npc(creature).interrupt(program(skill));
    }
    const Movement& movement() { return FolkMind::villager(creature)->npc_state.movement; }
    // Lives on, never stands in anything solid, and goes on foot.
    void live(double seconds) {
        for (; seconds > 0; seconds -= 0.1) {
            const Vec before = creature.position();
            // Rest is read before and after the step: sitting down and getting up put him
            // elsewhere at once, and a bed isn't free to walk in, so such steps are left out.
            const bool rested = movement().rests();
            engine.step(0.1);
            if (rested || movement().rests()) continue;
            // At 0.1 seconds a step this allows up to 7 nodes a second, and a leap to another
            // place fails.
            EXPECT_LT(distance(creature.position(), before), 0.7) << position_text(before);
            // The small lift keeps feet that are a hair too low from counting as in the floor. The
            // node above is tested too, as he is two nodes high.
            const Pos feet = node_at(creature.position() + Vec(0, 0.01, 0));
            for (const Pos pos : {feet, feet.above()})
                EXPECT_TRUE(pos == BENCH || folkmind.walk_rules.is_free(pos))
                    << name(pos) << " at " << position_text(creature.position());
        }
    }

    // BED is the foot half. Its head lies one further in z, where a param2 of 0 points.
    static constexpr Pos DOOR{0, 9, 3}, BED{4, 9, 4}, BENCH{5, 9, 1};
};

TEST_F(ProgramsTest, GoesToBedAndUpAgain) {
    run(WalkToPos{.end_pos = to_value(Pos{5, 9, 4})});
    bool opened = false;
    // The door stands open only while he passes, so it has to be looked at after each step, for 15
    // seconds in all.
    for (int i = 0; i < 150; ++i) {
        live(0.1);
        opened = opened || folkmind.is_open(DOOR);
    }
    EXPECT_TRUE(opened && !folkmind.is_open(DOOR)) << "he shuts the door behind him";
    EXPECT_EQ(node_at(creature.position()), (Pos{5, 9, 4}));

    run(UseBed{.pos = to_value(BED), .action = TAKE});
    // Time for the queued CompleteUseBed to turn his sitting into lying.
    live(3);
    EXPECT_TRUE(movement().is_laying);
    EXPECT_TRUE(folkmind.locations.is_used(BED));
    // The usage mark is on the foot half, but player_api knows the sleeper by the head half.
    EXPECT_EQ(player_api.seats.user(BED + Pos{0, 0, 1}), creature.id());
    // A param2 of 0 gives the direction (0 + 2) % 4 = 2, which is half a turn. The remainder folds
    // full turns away, and std::abs lets pi and -pi both pass.
    EXPECT_NEAR(std::abs(std::remainder(creature.yaw(), 2 * std::numbers::pi)), std::numbers::pi, 1e-6);
    Creature& other = villager({5, FLOOR, 4}, "return {initialized = true}");
    folkmind.npc(other).interrupt(program(UseBed{.pos = to_value(BED), .action = TAKE}));
    EXPECT_FALSE(FolkMind::villager(other)->npc_state.movement.is_laying) << "it is taken";
    other.remove();

    run(UseBed{.pos = to_value(BED), .action = GET_UP});
    live(3);
    EXPECT_TRUE(!movement().is_laying && !folkmind.locations.is_used(BED) && !player_api.seats.user(BED));
    // Leaves room for a node next to the bed, but not for one two nodes away.
    EXPECT_LT(distance(creature.position(), Vec(BED)), 1.6);
    EXPECT_NEAR(creature.position().y, FLOOR, 0.01);

    run(UseBed{.pos = to_value(BED), .action = TAKE});
    // The walk comes before any time has passed, so the step that lays him down may still be
    // waiting. It must not put him back to bed.
    run(WalkToPos{.end_pos = to_value(Pos{2, 9, 2})});
    wait(6);
    EXPECT_EQ(node_at(creature.position()), (Pos{2, 9, 2})) << "he was called away";
    EXPECT_FALSE(movement().is_laying);
}

// Each walk interrupts the one before, so three are begun and the last is done first. In the end
// he must have taken up the first again, with nothing left in the queue.
TEST_F(ProgramsTest, FindsBackToItsWay) {
    constexpr Pos INSIDE{5, 9, 4};
    run(WalkToPos{.end_pos = to_value(INSIDE)});
    live(1.8);
    run(WalkToPos{.end_pos = to_value(Pos{-9, 9, -6})});
    live(2);
    run(WalkToPos{.end_pos = to_value(Pos{-9, 9, 9})});
    live(40);
    EXPECT_EQ(node_at(creature.position()), INSIDE);
    EXPECT_FALSE(folkmind.is_open(DOOR));
    EXPECT_TRUE(FolkMind::villager(creature)->execution.process_queue.empty());
}

TEST_F(ProgramsTest, StandsStillWhileAFormIsRead) {
    // Opens a form for the player and leaves it open for 20 seconds, in which he may not move. The
    // caller has to end the reading.
    const auto read = [&](const std::string& player) {
        Npc he = folkmind.npc(creature);
        folkmind.show_form(he, player, "test:form", "size[1,1]", [](Npc&, Player&, const Fields&) {});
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
    // Bob never closes his form. His leaving must set the villager free just as well.
    Player* const bob = join("bob");
    read("bob");
    engine.players.leave(*bob);
    live(0.8);
    // He started at x -4, so a target beyond -3 shows that he got on between the readings and
    // still has a way to go.
    EXPECT_GT(movement().walking.target_pos->x, -3);
    read("alice");
    engine.forms.submit(*alice, {{"quit", "true"}});
    live(10);
    EXPECT_EQ(node_at(creature.position()), (Pos{5, 9, 4}));
}

// At an hour at which everybody goes somewhere.
TEST_F(ProgramsTest, SetOutOneAfterTheOther) {
    constexpr int VILLAGE = 78, SEARCHES = 10;
    engine.clock.set_time_of_day(21.5 / 24);
    std::vector<const Creature*> people;
    for (int i = 0; i < VILLAGE; ++i) {
        // Integer division makes six rows of 13, two nodes apart: number 77 stands at x -20 + 12 =
        // -8 and z -20 + 5 * 2 = -10.
        Creature& other = villager({-20.0 + i % 13, FLOOR, -20.0 + i / 13 * 2}, "return {initialized = true}");
        // Everybody has a goal of his own, 20 nodes east of his start, so nobody arrives within
        // the ten seconds that are counted below.
        other.change_data<Habits>().schedules.generic[0][22] = {
            program(WalkToPos{.end_pos = to_value(Pos{i % 13, 9, -8 - i / 13})})};
        // Without wandering, a walking target can come only from the schedule.
        folkmind.npc(other).set_state_program(program(Idle{.wander_chance = 0}));
        people.push_back(&other);
    }
    live(20);
    const auto under_way = [&] {
        return static_cast<int>(std::count_if(people.begin(), people.end(), [](const Creature* other) {
            return FolkMind::villager(*other)->npc_state.movement.walking.target_pos.has_value();
        }));
    };
    EXPECT_EQ(under_way(), 0);
    engine.clock.set_time_of_day(22.0 / 24);
    int last = 0;
    for (int i = 0; i < 100; ++i) {
        live(0.1);
        const int now = under_way();
        // At most ten more may be on their way after each step, so 78 people need at least eight
        // steps.
        EXPECT_LE(now - last, SEARCHES);
        last = now;
    }
    EXPECT_EQ(last, VILLAGE);
}

TEST_F(ProgramsTest, WalksEvenlyThroughSnowAndOverSlabs) {
    fill({{-4, 9, -9}, {-1, 9, -1}}, "default:snow");
    fill({{0, 9, -9}, {3, 9, -1}}, "stairs:slab_stone");
    creature.set_position({-6, FLOOR, -5});
    // The first walk crosses snow and slabs, and the second comes back over the slabs and ends in
    // the snow.
    for (const Pos goal : {Pos{5, 9, -5}, Pos{-2, 9, -5}}) {
        run(WalkToPos{.end_pos = to_value(goal), .enforce_move = false});
        for (int i = 0; i < 80; ++i) {
            engine.step(0.1);
            const Vec at = creature.position();
            // The higher limit starts at x -1.5, a node before the edge of the slabs at -0.5,
            // which leaves him that node to climb in.
            EXPECT_LT(at.y, FLOOR + (at.x < -1.5 ? 0.2 : 0.6)) << position_text(at);
        }
        EXPECT_EQ(node_at(creature.position()), goal);
    }
}

// He loses the seat in five ways: he gets up, walks off, heads for another seat, has the bench
// removed, or dies.
TEST_F(ProgramsTest, LeavesItsSeatHoweverThatEnds) {
    folkmind.npc(creature).set_state_program(program(Idle{.wander_chance = 0}));
    const auto sit = [&] {
        // Puts him back in front of the bench, so that it doesn't matter where the last round has
        // left him.
        creature.set_position({5, FLOOR, 3});
        run(UseSittable{.pos = to_value(BENCH), .action = TAKE});
        live(1);
        EXPECT_TRUE(movement().is_sitting && folkmind.locations.is_used(BENCH));
        // The bench has a param2 of 2 and so faces towards lower z: he sits at 1 - 0.3 = 0.7. His
        // direction is (2 + 2) % 4 = 0, hence the yaw of 0.
        EXPECT_NEAR(creature.position().z, BENCH.z - 0.3, 0.01);
        EXPECT_NEAR(creature.yaw(), 0, 1e-6) << "he looks into the room";
    };
    const auto expect_free = [&](const char* why) {
        EXPECT_TRUE(!folkmind.locations.is_used(BENCH) && !player_api.seats.user(BENCH)) << why;
    };
    sit();
    run(UseSittable{.pos = to_value(BENCH), .action = GET_UP});
    // No step is needed before this, since UseSittable stands him up directly, without a queued
    // second part as beds have.
    expect_free("he got up");
    sit();
    run(WalkToPos{.end_pos = to_value(Pos{2, 9, 4})});
    live(4);
    expect_free("he went away");
    sit();
    constexpr Pos OTHER{3, 9, 1};
    set(OTHER, "cottages:bench", 2);
    // The second bench needs an access node, here the one in front of it, because the walk below
    // goes there and not to the bench itself.
    folkmind.npc(creature).villager.places_map["seat"] = {place_type::SIT_PRIMARY, OTHER, OTHER + Pos{0, 0, 1}};
    run(WalkToPos{.end_pos = to_value(PlaceArgument{.place_type = place_type::SIT_PRIMARY,
                                                    .use_access_node = true,
                                                    .try_alternative_if_used = true,
                                                    .mark_target_as_used = true})});
    live(4);
    expect_free("he goes to another one");
    EXPECT_TRUE(folkmind.locations.is_used(OTHER)) << "which waits for him";
    sit();
    engine.map.remove(BENCH);
    live(6);
    EXPECT_FALSE(movement().is_sitting);
    set(BENCH, "cottages:bench", 2);
    sit();
    creature.health = 0;
    creature.check_for_death();
    expect_free("he died");
}

TEST_F(ProgramsTest, FollowsAPlayerUntilToldNotTo) {
    alice->set_position({-12, FLOOR, 3});
    const Follow follow{.target = "player", .player_name = "alice", .radius = "5", .follow_flag = "follow_player"};
    // Following has to get him up first.
    folkmind.npc(creature).execute(Sit{});
    for (int i = 0; i < 100; ++i) run(follow);
    EXPECT_FALSE(movement().rests());
    // A hundred requests without a step between them must replace each other. If they piled up,
    // his saved data would grow with each.
    EXPECT_LT(creature.static_data().size(), 6000U) << "the last one counts";
    live(8);
    EXPECT_LT(distance(creature.position(), alice->position()), 3.2);
    alice->set_position({-4, FLOOR, -8});
    live(12);
    EXPECT_LT(distance(creature.position(), alice->position()), 3.2);
    // Taking back the flag ends the following, and the flag itself must be gone afterwards.
    folkmind.npc(creature).villager.flags["follow_player"] = false;
    live(2);
    alice->set_position({-12, FLOOR, 3});
    live(5);
    EXPECT_LT(distance(creature.position(), {-4, FLOOR, -8}), 4);
    EXPECT_FALSE(FolkMind::villager(creature)->flags.contains("follow_player"));
}

// A day beside a cliff, a pond and a lake of lava.
TEST_F(ProgramsTest, WandersWithoutHarm) {
    // Digs a pit nine nodes deep along the west side of the place where they wander.
    fill({{-30, 0, -30}, {-20, 8, -10}}, "air");
    fill({{-20, 8, -22}, {-10, 8, -20}}, "default:lava_source");
    fill({{-12, 8, -18}, {-10, 8, -10}}, "default:water_source");
    std::vector<ObjectId> people;
    for (int i = 0; i < 50; ++i) {
        Creature& other = villager({-18.0 + i % 5, FLOOR, -18.0 + i / 5}, "return {initialized = true}");
        // Those with an even number have an idle chance of 0, the others one of 10.
        folkmind.npc(other).set_state_program(program(Wander{.max_radius = 6, .idle_chance = i % 2 * 10}));
        people.push_back(other.id());
    }
    alice->set_position({-14, FLOOR, -12});
    // 6000 steps of 0.2 seconds are 20 minutes.
    for (int i = 0; i < 6000; ++i) {
        engine.step(0.2);
        for (const ObjectId id : people) {
            // Looked up by id each time, as a creature that has died would leave a stale pointer.
            // Here it fails the test.
            const Creature* const other = Mobs::creature(engine.objects.find(id));
            ASSERT_NE(other, nullptr);
            const Process& state = *FolkMind::villager(*other)->execution.state_process;
            const double radius = state.arguments["max_radius"].number().value_or(10);
            // Preset to where he is now, so the distance is 0 as long as no init_pos has been
            // noted.
            Vec begun = other->position();
            from_value(state.variables.get("init_pos"), begun);
            ASSERT_LT(distance(other->position(), begun), radius + 1.2) << position_text(begun);
        }
    }
}

// Both begin at the very same position. One must stay exactly there while the other moves about a
// node away, or they would push each other around.
TEST_F(ProgramsTest, MakesRoomForWhoStandsInTheSamePlace) {
    Creature& other = villager(creature.position(), "return {initialized = true}");
    const Vec before = creature.position();
    for (Creature* const one : {&creature, &other})
        folkmind.npc(*one).set_state_program(program(Idle{.acknowledge_nearby_objs = true, .wander_chance = 0}));
    live(20);
    EXPECT_EQ(creature.position(), before);
    EXPECT_NEAR(distance(other.position(), before), 1, 0.1);
}

TEST_F(ProgramsTest, ChangesWhatHeIsTold) {
    // Returns a copy of his whole record, so a result kept from one change isn't touched by the
    // next.
    const auto change = [&](const char* text) {
        folkmind.npc(creature).interrupt(
            {.program_name = InternalPropertyChange::NAME, .arguments = *Value::parse(std::string("return ") + text)});
        return *FolkMind::villager(creature);
    };
    EXPECT_EQ(change(R"({property = "put_item", args = {itemstring = "default:apple 3"}})").inventory[0].count, 3);
    // A list of changes in one call: one of the three apples goes, which leaves two.
    EXPECT_EQ(change(R"({{property = "take_item", args = {itemstring = "default:apple"}},
                         {property = "trader_status", args = {status = "casual"}}})")
                  .trader_data.trader_status,
              TraderStatus::casual);
    EXPECT_EQ(FolkMind::villager(creature)->inventory[0].count, 2);
    // Without args there is nothing to change to, so the status stays as it was.
    EXPECT_EQ(change(R"({property = "trader_status"})").trader_data.trader_status, TraderStatus::casual);
    change(R"({property = "flag", args = {action = "set", flag_name = "tired", flag_value = 5}})");
    change(R"({property = "flag", args = {action = "set", flag_name = "name", flag_value = "x"}})");
    EXPECT_EQ(change(R"({property = "flag", args = {action = "reset", flag_name = "tired"}})").flags.at("tired"),
              Value(0));
    // Only numbers and booleans can be set back, so the text stays.
    EXPECT_EQ(change(R"({property = "flag", args = {action = "reset", flag_name = "name"}})").flags.at("name"),
              Value("x"));
    const Villager traded = change(R"({property = "set_trade_list", args = {items = {{name = "a:b", buy = 2}}}})");
    EXPECT_EQ(traded.trader_data.trade_list.at("a:b").max_item_buy_count, 2);
}

TEST_F(ProgramsTest, FindsSomethingToDo) {
    set({-6, 9, 3}, "default:dirt");
    const ProgramCall note{
        .program_name = InternalPropertyChange::NAME,
        .arguments = *Value::parse(R"(return {property = "put_item", args = {itemstring = "a:b"}})")};
    NodeQuery query{.nodes = {"default:dirt"}, .range = 5, .vertical_range_limit = 1, .count = 2};
    query.on_found_executables["default:dirt"] = {note};
    query.state_program_on_finished = program(Idle{.wander_chance = 0});
    folkmind.npc(creature).set_state_program(program(query));
    live(12);
    const Villager& she = *FolkMind::villager(creature);
    EXPECT_EQ(she.places_map.at("calculated_target_pos").pos, (Pos{-6, 9, 3}));
    // With a count of 2 the third run is the one that hands over to Idle, and it still acts before
    // that: three runs, three items.
    EXPECT_EQ(she.inventory[0].count, 3);
    EXPECT_EQ(she.execution.state_process->program_name, Idle::NAME);
}

}  // namespace
}  // namespace hearthvale
