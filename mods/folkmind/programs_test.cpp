#include "mods/folkmind/programs.h"

#include "mods/beds/beds.h"
#include "mods/cottages/cottages.h"
#include "mods/folkmind/folk_test.h"
#include "mods/folkmind/instructions.h"
#include "mods/stairs/stairs.h"

namespace hearthvale {
namespace {

struct Furniture {
    explicit Furniture(MobsTest& test)
        : beds(test.mobs.engine, test.player_api),
          stairs(test.mobs.engine),
          cottages(test.mobs.engine, test.default_, stairs) {}
    Beds beds;
    Stairs stairs;
    Cottages cottages;
};

// A house of one room, with a door to the west, a bed in its north and a bench in its south.
struct ProgramsTest : FolkTest {
    ProgramsTest() : FolkTest({}, [](MobsTest& test, FolkMind&) { return std::make_shared<Furniture>(test); }) {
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

    Creature& creature = villager({-4, FLOOR, 3}, "return {initialized = true, npc_id = \"1234:Ada\"}");

    template <class T>
    void run(const T& skill) {
        folkmind.npc(creature).interrupt(program(skill));
    }
    const Movement& movement() { return FolkMind::villager(creature)->npc_state.movement; }
    // Lives on, and never stands in anything solid.
    void live(double seconds) {
        for (; seconds > 0; seconds -= 0.1) {
            engine.step(0.1);
            if (movement().is_sitting || movement().is_laying) continue;
            const Pos feet = node_at(creature.position() + Vec(0, 0.01, 0));
            for (const Pos pos : {feet, feet.above()})
                EXPECT_TRUE(pos == BENCH || folkmind.walk_rules.is_free(pos))
                    << name(pos) << " at " << position_text(creature.position());
        }
    }

    static constexpr Pos DOOR{0, 9, 3}, BED{4, 9, 4}, BENCH{5, 9, 1};
};

TEST_F(ProgramsTest, GoesToBedAndUpAgain) {
    run(WalkToPos{.end_pos = to_value(Pos{5, 9, 4})});
    bool opened = false;
    for (int i = 0; i < 150; ++i) {
        live(0.1);
        opened = opened || folkmind.is_open(DOOR);
    }
    EXPECT_TRUE(opened && !folkmind.is_open(DOOR)) << "he shuts the door behind him";
    EXPECT_EQ(node_at(creature.position()), (Pos{5, 9, 4}));

    run(UseBed{.pos = to_value(BED), .action = TAKE});
    live(3);
    EXPECT_TRUE(movement().is_laying);
    EXPECT_TRUE(folkmind.locations.is_used(BED));
    EXPECT_EQ(player_api.seats.user(BED + Pos{0, 0, 1}), creature.id());
    EXPECT_NEAR(std::abs(std::remainder(creature.yaw(), 2 * std::numbers::pi)), std::numbers::pi, 1e-6);
    Creature& other = villager({5, FLOOR, 4}, "return {initialized = true}");
    folkmind.npc(other).interrupt(program(UseBed{.pos = to_value(BED), .action = TAKE}));
    EXPECT_FALSE(FolkMind::villager(other)->npc_state.movement.is_laying) << "it is taken";
    other.remove();

    run(UseBed{.pos = to_value(BED), .action = GET_UP});
    live(3);
    EXPECT_TRUE(!movement().is_laying && !folkmind.locations.is_used(BED) && !player_api.seats.user(BED));
    EXPECT_LT(distance(creature.position(), Vec(BED)), 1.6);
    EXPECT_NEAR(creature.position().y, FLOOR, 0.01);
}

TEST_F(ProgramsTest, LeavesItsSeatHoweverThatEnds) {
    folkmind.npc(creature).set_state_program(program(Idle{.wander_chance = 0}));
    const auto sit = [&] {
        creature.set_position({5, FLOOR, 3});
        run(UseSittable{.pos = to_value(BENCH), .action = TAKE});
        live(1);
        EXPECT_TRUE(movement().is_sitting && folkmind.locations.is_used(BENCH));
        EXPECT_NEAR(creature.position().z, BENCH.z - 0.3, 0.01);
    };
    const auto expect_free = [&](const char* why) {
        EXPECT_TRUE(!folkmind.locations.is_used(BENCH) && !player_api.seats.user(BENCH)) << why;
    };
    sit();
    run(UseSittable{.pos = to_value(BENCH), .action = GET_UP});
    expect_free("he got up");
    sit();
    run(WalkToPos{.end_pos = to_value(Pos{2, 9, 4})});
    live(4);
    expect_free("he went away");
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
    for (int i = 0; i < 100; ++i) run(follow);
    EXPECT_LT(creature.static_data().size(), 6000U) << "the last one counts";
    live(8);
    EXPECT_LT(distance(creature.position(), alice->position()), 3.2);
    alice->set_position({-4, FLOOR, -8});
    live(12);
    EXPECT_LT(distance(creature.position(), alice->position()), 3.2);
    folkmind.npc(creature).villager.flags["follow_player"] = false;
    live(2);
    alice->set_position({-12, FLOOR, 3});
    live(5);
    EXPECT_LT(distance(creature.position(), {-4, FLOOR, -8}), 4);
    EXPECT_FALSE(FolkMind::villager(creature)->flags.contains("follow_player"));
}

// A day beside a cliff, a pond and a lake of lava.
TEST_F(ProgramsTest, WandersWithoutHarm) {
    fill({{-30, 0, -30}, {-20, 8, -10}}, "air");
    fill({{-20, 8, -22}, {-10, 8, -20}}, "default:lava_source");
    fill({{-12, 8, -18}, {-10, 8, -10}}, "default:water_source");
    std::vector<ObjectId> people;
    for (int i = 0; i < 12; ++i) {
        Creature& other = villager({-16.0 + i % 4, FLOOR, -16.0 + i / 4}, "return {initialized = true}");
        folkmind.npc(other).set_state_program(program(Wander{.max_radius = 6, .idle_chance = 0}));
        people.push_back(other.id());
    }
    alice->set_position({-14, FLOOR, -12});
    for (int i = 0; i < 6000; ++i) {
        engine.step(0.2);
        for (const ObjectId id : people) {
            const Object* const other = engine.objects.find(id);
            ASSERT_NE(other, nullptr);
            ASSERT_LT(distance(other->position(), {-14.5, FLOOR, -15}), 10) << position_text(other->position());
        }
    }
}

TEST_F(ProgramsTest, ChangesWhatHeIsTold) {
    const auto change = [&](const char* text) {
        folkmind.npc(creature).interrupt(
            {.program_name = InternalPropertyChange::NAME, .arguments = *Value::parse(std::string("return ") + text)});
        return *FolkMind::villager(creature);
    };
    EXPECT_EQ(change(R"({property = "put_item", args = {itemstring = "default:apple 3"}})").inventory[0].count, 3);
    EXPECT_EQ(change(R"({{property = "take_item", args = {itemstring = "default:apple"}},
                         {property = "trader_status", args = {status = "casual"}}})")
                  .trader_data.trader_status,
              TraderStatus::casual);
    EXPECT_EQ(FolkMind::villager(creature)->inventory[0].count, 2);
    EXPECT_EQ(change(R"({property = "trader_status"})").trader_data.trader_status, TraderStatus::casual);
    change(R"({property = "flag", args = {action = "set", flag_name = "tired", flag_value = 5}})");
    change(R"({property = "flag", args = {action = "set", flag_name = "name", flag_value = "x"}})");
    EXPECT_EQ(change(R"({property = "flag", args = {action = "reset", flag_name = "tired"}})").flags.at("tired"),
              Value(0));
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
    EXPECT_EQ(she.inventory[0].count, 3);
    EXPECT_EQ(she.execution.state_process->program_name, Idle::NAME);
}

}  // namespace
}  // namespace hearthvale
