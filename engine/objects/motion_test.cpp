/*
 * Checks how `Objects::move` carries bodies and players through a small world with a flat floor. A
 * test sets nodes, adds a body with a velocity or a player with controls, lets time pass with
 * `wait`, and compares the outcome with values worked out by hand. Plain bodies show the bare
 * rules for boxes, steps and contacts. Players add walking, sneaking, swimming, climbing, breath
 * and damage. The top of the floor is at y = 0.5, which is therefore the height of whoever stands
 * on it.
 */
#include "engine/objects/dropped_item.h"
#include "engine/objects/player.h"
#include "engine/objects/tiny_world.h"

namespace hearthvale {

class MotionTest : public TinyWorld {
protected:
    // The box starts at y = 0, so a position is the middle of the feet, and a body stops 0.3 short
    // of the face that it meets. A step height of 0.6 takes it over half a node but not over a
    // whole one.
    MotionTest() {
        EntityDef def{.make = [](Objects& o) { return std::make_unique<Entity>(o); }};
        def.properties.physical = true;
        def.properties.collisionbox = {-0.3, 0, -0.3, 0.3, 1.7, 0.3};
        def.properties.stepheight = 0.6;
        objects.register_entity("body", def);
    }
    // The pull points straight down, as `check_footing` demands before it lets a body rest.
    Entity& body(Vec at, Vec velocity = {}) {
        Entity& body = *objects.add("body", at);
        body.velocity = velocity;
        body.acceleration = {0, -10, 0};
        return body;
    }
    // Time already passes here, so a player has spent 0.1 s at `at` when the test goes on.
    Player& player(Vec at) {
        auto& player = static_cast<Player&>(objects.adopt(std::make_unique<Player>(objects, "ann", content)));
        player.set_position(at);
        wait(0.1);
        return player;
    }
    NodeId boxed(const std::string& name, std::vector<Cuboid> boxes, ParamType2 turns = ParamType2::none) {
        ItemDef def;
        def.node_box = NodeBox::of(std::move(boxes));
        def.paramtype2 = turns;
        return node(name, def);
    }
};

// The wall's near face is at 6 - 0.5 = 5.5, and the body reaches 0.3 ahead of its middle, so it
// must stop at 5.2.
TEST_F(MotionTest, RestIsExact) {
    Entity& b = body({0, 3, 0}, {0, 0, 2});
    wait(2);
    EXPECT_EQ(b.velocity, (Vec{0, 0, 2}));  // nothing slows it
    EXPECT_EQ(b.position().y, 0.5);
    EXPECT_TRUE(b.contacts().on_ground);
    map.set({0, 1, 6}, stone);
    map.set({0, 2, 6}, stone);
    wait(2);
    EXPECT_EQ(b.velocity, Vec{});
    expect_at(b.position(), {0, 0.5, 5.2});
    // The body touches the wall already, so the new velocity is lost in the first stride. The wait
    // is short because a body at rest gets fresh contacts in its next step, without `hit_wall`.
    b.velocity = {0, 0, 2};
    wait(0.1);
    EXPECT_EQ(b.velocity, Vec{});
    EXPECT_TRUE(b.contacts().hit_wall);
}

// In 1 s a body falls 10 / 2 = 5 nodes, from 12 to 7. `move` adds the share of the acceleration to
// the way, so the step doesn't matter. A step of 1 s is cut into 5 / 0.5 = 10 strides of 0.1 s.
TEST_F(MotionTest, FallsAreTheSameInAllSteps) {
    for (const double step : {0.05, 0.1, 0.25, 1.0}) {
        Entity& b = body({0, 12, 0});
        wait(1, step);
        expect_at(b.position(), {0, 7, 0});
        b.remove();
    }
    // In one step of 0.1 s the way would be 50 + 0.05 nodes, which makes 101 strides. The body
    // must still end exactly on the floor.
    Entity& fast = body({0, 12, 0}, {0, -500, 0});
    wait(0.1);
    EXPECT_EQ(fast.position().y, 0.5);
}

TEST_F(MotionTest, BodiesMeetTheBoxesOfNodes) {
    const NodeId slab = boxed("slab", {{-0.5, -0.5, -0.5, 0.5, 0, 0.5}});
    // The fence reaches 1.4 nodes above its cell and the hanging box one node below its own, so
    // they stop a body only if the boxes of neighbouring cells are looked at too.
    const NodeId fence = boxed("fence", {{-0.5, -0.5, -0.5, 0.5, 1.9, 0.5}});
    const NodeId hanging = boxed("hanging", {{-0.4, -1.5, -0.4, 0.4, 0, 0.4}});
    const NodeId panel = boxed("panel", {{-0.5, -0.5, 0.4, 0.5, 0.5, 0.5}}, ParamType2::facedir);
    ItemDef on_wall;
    on_wall.node_box.type = BoxType::wallmounted;  // a thin plate, since it has no boxes of its own
    on_wall.paramtype2 = ParamType2::wallmounted;
    const NodeId sign = node("sign", on_wall);
    struct Case {
        const char* what;
        Pos pos;
        Node node;
        Vec from, speed, to;
    };
    // A moving body that nothing stops gets to 2 * 1.6 = 3.2. A smaller z is the near face of a
    // box less 0.3: the panel at the far side starts at 3 + 0.4, which gives 3.1.
    const Case cases[] = {
        {"steps up", {0, 1, 3}, slab, {0, 0.5, 0}, {0, 0, 2}, {0, 1, 3.2}},
        {"not on a whole node", {0, 1, 3}, stone, {0, 0.5, 0}, {0, 0, 2}, {0, 0.5, 2.2}},
        {"boxes reach up out of their cell", {0, 1, 3}, fence, {0, 2.9, 3}, {}, {0, 2.9, 3}},
        {"and down", {0, 3, 3}, hanging, {0, 0.5, 0}, {0, 0, 2}, {0, 0.5, 2.3}},
        {"at the far side of the cell", {0, 1, 3}, {panel, 0}, {0, 0.5, 0}, {0, 0, 2}, {0, 0.5, 3.1}},
        {"turned to the near side", {0, 1, 3}, {panel, 2}, {0, 0.5, 0}, {0, 0, 2}, {0, 0.5, 2.2}},
        {"on a wall at the far side", {0, 1, 3}, {sign, 4}, {0, 0.5, 0}, {0, 0, 2}, {0, 0.5, 3.1375}},
        {"on a wall at the near side", {0, 1, 3}, {sign, 5}, {0, 0.5, 0}, {0, 0, 2}, {0, 0.5, 2.2}},
        {"on a wall beside: goes past", {0, 1, 3}, {sign, 2}, {0, 0.5, 0}, {0, 0, 2}, {0, 0.5, 3.2}},
        {"lying on the floor: steps over", {0, 1, 3}, {panel, 4}, {0, 0.5, 0}, {0, 0, 2}, {0, 0.6, 3.2}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        map.set(c.pos, c.node);
        Entity& b = body(c.from, c.speed);
        wait(1.6);
        expect_at(b.position(), c.to);
        b.remove();
        map.remove(c.pos);
    }
}

// The ledge doesn't fill its cube, so `check_footing` remembers no footing on it and looks at its
// boxes again in the next step. Otherwise the body and the item would stay in the air after the
// turn.
TEST_F(MotionTest, WhatRestsOnAPartOfANodeFallsWhenThatIsTurned) {
    const NodeId ledge = boxed("ledge", {{-0.5, -0.5, 0, 0.5, 0.2, 0.5}}, ParamType2::facedir);
    map.set({0, 2, 0}, ledge);
    Entity& b = body({0, 2.5, 0.35});
    DroppedItem& item = *objects.drop({3, 1, 0}, "stone");
    item.velocity = {};
    wait(1);
    objects.find(item.id())->set_position({0, 2.5, 0.45});  // the item has rested on a whole node until now
    wait(1);
    EXPECT_EQ(b.position().y, 2.2);
    const double lies = item.position().y;
    wait(1);
    EXPECT_EQ(b.position().y, 2.2);
    EXPECT_EQ(item.position().y, lies);
    // The turn takes the box from z = 0 to 0.5 over to z = -0.5 to 0. The body covers 0.05 to
    // 0.65, so nothing bears it any more and it falls 1.7 nodes, from 2.2 to 0.5.
    map.swap({0, 2, 0}, Node(ledge, 2));
    wait(1);
    EXPECT_EQ(b.position().y, 0.5);
    EXPECT_NEAR(item.position().y, lies - 1.7, 1e-3);
}

// A player's footing is looked up in each step, while another object may keep a remembered one
// until it is told of changed nodes. Both ways must notice at once that the stone is gone.
TEST_F(MotionTest, WhoseGroundIsGoneFallsAtOnce) {
    map.set({0, 5, 0}, stone);
    map.set({3, 5, 0}, stone);
    Player& ann = player({0, 5.5, 0});
    Entity& b = body({3, 5.5, 0});
    wait(1);
    map.remove({0, 5, 0});
    map.remove({3, 5, 0});
    wait(0.1);
    EXPECT_LT(ann.position().y, 5.5);
    EXPECT_LT(b.position().y, 5.5);
}

TEST_F(MotionTest, JoinedNodesStopWhereTheyJoin) {
    ItemDef def;
    def.node_box.type = BoxType::connected;
    def.node_box.fixed = {{-0.1, -0.5, -0.1, 0.1, 0.5, 0.1}};
    def.node_box.connect_right = {{0.1, -0.5, -0.1, 0.5, 0.5, 0.1}};
    def.connects_to = {"group:wall"};
    const NodeId pane = node("pane", def);
    ItemDef gate;
    gate.groups = {{"wall", 1}};
    gate.paramtype2 = ParamType2::facedir;
    gate.connect_sides = {"left", "right"};
    const NodeId ends = node("gate", gate);
    ItemDef rail = def;  // panes would join it, but it doesn't join panes
    rail.groups = {{"wall", 1}};
    const NodeId aloof = node("rail", rail);
    map.set({0, 1, 3}, pane);
    // The pane's arm has its near face at 3 - 0.1 = 2.9 and stops the body at 2.6. Where the nodes
    // don't join there is no arm, and the body goes 3 * 1.5 = 4.5 nodes.
    for (const auto& [neighbour, z] : {std::pair{Node(ends, 0), 2.6}, {Node(ends, 1), 4.5}, {Node(aloof), 4.5}}) {
        map.set({1, 1, 3}, neighbour);
        Entity& b = body({0.45, 0.5, 0}, {0, 0, 3});
        // The narrow body covers x = 0.41 to 0.49. It passes the post, which ends at 0.1, and the
        // neighbour, which starts no earlier than 0.5, so nothing but the arm can stop it.
        b.change([](ObjectProperties& p) { p.collisionbox = {-0.04, 0, -0.3, 0.04, 1.7, 0.3}; });
        wait(1.5);
        expect_at(b.position(), {0.45, 0.5, z});
        b.remove();
    }
}

TEST_F(MotionTest, BodiesStopEachOtherAndTheEndOfTheKnownWorldStopsAll) {
    Entity& standing = body({0, 0.5, 3});
    Entity& walking = body({0, 0.5, 0}, {0, 0, 2});
    Entity& thin = body({1, 0.5, 0}, {0, 0, 2});
    thin.change([](ObjectProperties& p) { p.collide_with_objects = false; });
    // It is moved into the walker's path only after objects have ceased to stop it.
    thin.set_position({0, 0.5, 0});
    // The gap of 2.7 - 0.3 = 2.4 nodes takes 1.2 s. The flag is read right after that, since the
    // contacts are reset once the walker rests.
    wait(1.3);
    EXPECT_TRUE(walking.contacts().hit_object);
    wait(0.7);
    expect_at(walking.position(), {0, 0.5, 2.4});
    expect_at(thin.position(), {0, 0.5, 4});
    EXPECT_EQ(standing.velocity, Vec{});
    // At this speed the body would get to 104. It stops at 31.2 because the loaded land ends at
    // 31.5.
    thin.velocity.z = 100;
    wait(1);
    expect_at(thin.position(), {0, 0.5, 31.2});
}

// `look_for_obstacles` leaves out objects without hit points, so the walker passes z = 3 and
// covers the full 2 * 3 = 6 nodes.
TEST_F(MotionTest, DeadPlayersStopNobody) {
    player({0, 0.5, 3}).set_hp(0);
    Entity& walking = body({0, 0.5, 0}, {0, 0, 2});
    wait(3);
    expect_at(walking.position(), {0, 0.5, 6});
}

// All eight bodies start inside each other. `free_way` ignores an overlapping object sideways, so
// each body covers its full 3 nodes on an axis.
TEST_F(MotionTest, ACrowdOnOneSpotDisperses) {
    constexpr double WAYS[8][2] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}, {1, 1}, {-1, -1}, {1, -1}, {-1, 1}};
    std::vector<Entity*> crowd;
    for (const auto& [x, z] : WAYS) crowd.push_back(&body({0, 0.5, 0}, {x, 0, z}));
    wait(3);
    for (std::size_t i = 0; i < crowd.size(); ++i)
        expect_at(crowd[i]->position(), Vec{WAYS[i][0] * 3, 0.5, WAYS[i][1] * 3});

    // Flat bodies don't hold each other in the air either.
    for (Entity* one : {crowd[0], crowd[1]}) {
        // At equal heights neither body is the lower one, so neither bears the other and the first
        // can fall. It ends on the floor at 0.5 and then carries the second at 0.5 + 0.3 = 0.8.
        one->change([](ObjectProperties& p) { p.collisionbox = {-0.5, 0, -0.5, 0.5, 0.3, 0.5}; });
        one->set_position({0, 9, 0});
        one->velocity = {};
    }
    wait(3);
    expect_at(crowd[0]->position(), {0, 0.5, 0});
    expect_at(crowd[1]->position(), {0, 0.8, 0});
}

// The feet are 0.2 nodes deep in the floor, and up is the shortest way out. `stops` therefore
// blocks the way down but not the way up, and after its jump the body lands on the floor as usual.
TEST_F(MotionTest, ABodyInsideANodeGetsOutButNotDeeper) {
    Entity& sunk = body({0, 0.3, 0});
    wait(1);
    EXPECT_EQ(sunk.position().y, 0.3);
    sunk.velocity.y = 5;
    wait(2);
    EXPECT_EQ(sunk.position().y, 0.5);
}

// The legs leave a gap from -0.25 to 0.25, while the player's box reaches 0.35 to each side and so
// overlaps them by 0.1. Held in both directions on x and z, the player gets out because
// `look_for_obstacles` drops the boxes around the body.
TEST_F(MotionTest, WhoStandsBetweenTheLegsOfAChairGetsOut) {
    std::vector<Cuboid> chair{{-0.4, 0, -0.4, 0.4, 0.1, 0.4}};
    for (const double x : {-0.4, 0.25})
        for (const double z : {-0.4, 0.25}) chair.emplace_back(x, -0.5, z, x + 0.15, 0, z + 0.15);
    map.set({0, 1, 0}, boxed("chair", chair));
    Player& ann = player({0, 0.5, 0});
    ann.change([](ObjectProperties& p) { p.collisionbox = {-0.35, 0, -0.35, 0.35, 0.8, 0.35}; });
    ann.controls.up = true;
    wait(1);
    EXPECT_GT(ann.position().z, 3);
}

TEST_F(MotionTest, PlayersWalkSneakAndJump) {
    Player& ann = player({0, 0.5, 0});
    ann.controls.up = true;
    wait(2);
    expect_at(ann.position(), {0, 0.5, 8});
    ann.controls.sneak = ann.controls.right = true;
    ann.physics.speed = 2;
    wait(1);
    // The way is 3 nodes in all, split evenly between the axes, so going diagonally is no faster.
    expect_at(ann.position(), {3 / std::sqrt(2), 0.5, 8 + 3 / std::sqrt(2)});
    ann.controls = {.jump = true};
    double highest = 0;
    // The height is sampled every 0.05 s, since a single look at the end would miss the top of the
    // jump, 1.25 nodes above the floor.
    for (int i = 0; i < 10; ++i) wait(0.05, 0.05), highest = std::max(highest, ann.position().y);
    EXPECT_NEAR(highest, 1.75, 0.01);
    ann.controls = {};
    wait(2);
    EXPECT_EQ(ann.velocity, Vec{});
}

// While sneaking, `stride` gives up a move on an axis if nothing would bear the body afterwards.
// The middle may pass the stone's edge at 0.5, as long as part of the box is still above the
// stone.
TEST_F(MotionTest, WhoSneaksStaysOnTheEdge) {
    map.set({0, 5, 0}, stone);
    Player& ann = player({0, 5.5, 0});
    ann.controls = {.up = true, .sneak = true};
    wait(2);
    EXPECT_DOUBLE_EQ(ann.position().y, 5.5);
    EXPECT_GT(ann.position().z, 0.6);
    ann.controls.sneak = false;
    wait(2);
    EXPECT_DOUBLE_EQ(ann.position().y, 0.5);
}

TEST_F(MotionTest, FallsHurtByTheirHeightAndTheGround) {
    ItemDef straw, net, liquid;
    liquid.walkable = false;
    liquid.liquidtype = LiquidType::source;
    straw.groups = {{"fall_damage_add_percent", -50}};
    net.groups = {{"fall_damage_add_percent", -100}, {"bouncy", 80}};
    const struct {
        NodeId ground;
        int hp;
        NodeId over = AIR;
    } cases[] = {{stone, 20, node("water", liquid)}, {stone, 10}, {node("straw", straw), 15}, {node("net", net), 20}};
    Player& ann = player({0, 0.5, 0});
    for (const auto& [ground, hp, over] : cases) {
        map.set({0, 0, 0}, ground);
        map.set({0, 1, 0}, over);
        // A fall of 4.9 nodes is low enough to cost nothing on any of these grounds.
        ann.set_position({0, 5.4, 0});
        wait(2);
        EXPECT_EQ(ann.hp(), 20);
        // This fall is 15 nodes and costs 10 hit points on stone. Straw takes off half of that,
        // which leaves 15, and the net or the water takes off all.
        ann.set_position({0, 15.5, 0});
        wait(1.8);
        EXPECT_EQ(ann.hp(), hp) << content.name(ground) << " under " << content.name(over);
        // So soon after the landing, a player on the bouncy net is still in the air, while the
        // others lie on the ground.
        EXPECT_EQ(ann.position().y > 0.6, ground == content.id("net"));
        ann.controls.sneak = true;
        wait(3);
        ann.controls.sneak = false;
        ann.set_hp(20);
    }
    // The same fall onto stone cost 10 hit points above and must cost none with this setting.
    settings.set("enable_damage", "false");
    map.set({0, 0, 0}, stone);
    ann.set_position({0, 15.5, 0});
    wait(2);
    EXPECT_EQ(ann.hp(), 20);
}

TEST_F(MotionTest, WaterCarriesDrownsAndLaddersAreClimbed) {
    ItemDef liquid, ladder;
    liquid.walkable = ladder.walkable = false;
    liquid.liquidtype = LiquidType::source;
    liquid.liquid_viscosity = 1;
    liquid.drowning = 1;
    ladder.climbable = true;
    const NodeId water = node("water", liquid), rungs = node("ladder", ladder);
    for (int y = 1; y <= 12; ++y) map.set({0, y, 0}, water), map.set({5, y, 5}, rungs);
    Player& ann = player({0, 12, 0});
    wait(5);
    EXPECT_GT(ann.position().y, 6);  // sinks slowly
    ann.controls.jump = true;
    wait(1);
    EXPECT_GT(ann.position().y, 9);
    ann.controls.jump = false;
    wait(18);
    expect_at(ann.position(), {0, 0.5, 0});
    EXPECT_EQ(ann.breath, 0);
    EXPECT_EQ(ann.hp(), 18);
    // Climbing 6 nodes in 2 s is 3 nodes a second. The breath, which was used up in the water,
    // comes back meanwhile.
    ann.set_position({5, 0.5, 5});
    ann.controls.jump = true;
    wait(2);
    EXPECT_NEAR(ann.position().y, 6.5, 0.01);
    EXPECT_EQ(ann.breath, 4);
    // Whoever lets go of the key on a ladder hangs there and doesn't slide down.
    ann.controls.jump = false;
    wait(2);
    EXPECT_NEAR(ann.position().y, 6.5, 0.01);
}

// With the feet in the highest carrying node, `step_height` reaches exactly to the top of a bank
// one node high. Feet at 4.2 in the node at y = 4 give 4 + 1.5 - 4.2 = 1.3, so the step ends at
// 5.5. A bank of two nodes ends at 6.5, out of reach.
TEST_F(MotionTest, SwimmersAndClimbersGetOutOverABankOneNodeHigh) {
    ItemDef liquid, ladder;
    liquid.walkable = ladder.walkable = false;
    liquid.liquidtype = LiquidType::source;
    ladder.climbable = true;
    const NodeId water = node("water", liquid), rungs = node("ladder", ladder);
    const NodeId open_hatch = boxed("hatch", {{-0.5, -0.5, 0.375, 0.5, 0.5, 0.5}});
    struct Case {
        const char* what;
        NodeId carrier;
        int bank;  // its height above the highest node of water or ladder
        bool jumps, out;
        bool hatch = false;
    };
    const Case cases[] = {
        {"level with the water", water, 0, true, true},
        {"one node high", water, 1, true, true},
        {"two nodes high", water, 2, true, false},
        {"who doesn't want to", water, 1, false, false},
        {"a floor over a ladder", rungs, 1, true, true},
        {"a wall over a ladder", rungs, 2, true, false},
        {"through a hatch in the floor", rungs, 1, true, true, true},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        for (int x = -2; x <= 2; ++x)
            for (int z = -2; z <= 12; ++z)
                for (int y = 1; y <= 6; ++y) {
                    const bool shaft = x == 0 && z == 0;
                    // This builds stone up to y = 4 + `bank`, with a shaft in the middle that
                    // holds the carrier up to y = 4 and air above.
                    map.set({x, y, z}, y > 4 + c.bank ? AIR : !shaft ? stone : y > 4 ? AIR : c.carrier);
                }
        // The open hatch stands at the side to which the player walks and is as high as the floor
        // around it, 5.5, so one step must clear both.
        if (c.hatch) map.set({0, 5, 0}, open_hatch);
        Player& ann = player({0, 0.5, 0});
        ann.change([](ObjectProperties& p) { p.collisionbox = {-0.35, 0, -0.35, 0.35, 0.8, 0.35}; });
        ann.controls = {.up = true, .jump = c.jumps};
        wait(4);
        EXPECT_EQ(ann.position().z > 1, c.out);
        // The player stays in the world, so it is put out of the way of the next case.
        ann.set_position({20, 0.5, 20});
        ann.controls = {};
    }
}

// Both heights are within the step height of 0.6, so a node as low would be climbed. `stride`
// rejects a step that ends on an object, and the walker stops at 2.7 - 0.3 = 2.4.
TEST_F(MotionTest, NobodyIsAStepForOthers) {
    for (const double tall : {0.4, 0.6}) {
        Entity& low = body({0, 0.5, 3});
        low.change([&](ObjectProperties& p) { p.collisionbox.max.y = tall; });
        Entity& walking = body({0, 0.5, 0}, {0, 0, 2});
        wait(3);
        expect_at(walking.position(), {0, 0.5, 2.4});
        low.remove();
        walking.remove();
    }
}

// The harm starts at once and comes again after 1 s and 2 s: three times 4 hit points, from 20
// down to 8.
TEST_F(MotionTest, HarmfulNodesHurtEverySecond) {
    ItemDef def;
    def.walkable = false;
    def.damage_per_second = 4;
    map.set({0, 1, 0}, node("fire", def));
    Player& ann = player({0, 0.5, 0});
    wait(2);
    EXPECT_EQ(ann.hp(), 8);
    ann.armor_groups["immortal"] = 1;
    wait(2);
    EXPECT_EQ(ann.hp(), 8);
}

// All the coming and going takes 0.9 s, less than the second between two blows, so the player
// loses 4 hit points just once.
TEST_F(MotionTest, HarmfulNodesHurtNoFasterWhoGoesInAndOut) {
    ItemDef def;
    def.walkable = false;
    def.damage_per_second = 4;
    map.set({0, 1, 0}, node("fire", def));
    Player& ann = player({0, 0.5, 0});
    for (int i = 0; i < 4; ++i) {
        wait(0.1);
        ann.set_position({5, 0.5, 0});
        wait(0.1);
        ann.set_position({0, 0.5, 0});
    }
    EXPECT_EQ(ann.hp(), 16);
}

// Slowing down by 3.8 from a speed of 4 takes 4 * 4 / 3.8 / 2, about 2.1 nodes. Moving at the
// starting speed throughout each step would instead give 2 + 1.05 + 0.1 = 3.15 nodes with steps of
// 0.5 s.
TEST_F(MotionTest, PushesCarryEquallyFarInAllSteps) {
    for (const double step : {0.01, 0.05, 0.2, 0.5}) {
        SCOPED_TRACE(step);
        Player& ann = player({-8, 0.5, 0});
        wait(step, step);
        ann.velocity.x += 4;
        wait(3, step);
        EXPECT_NEAR(ann.position().x, -8 + 4 * 4 / 3.8 / 2, 0.01);
        EXPECT_EQ(ann.velocity, Vec());
        ann.controls.up = true;  // walking works as before
        wait(0.5, 0.1);
        ann.controls.up = false;
        wait(0.2, 0.1);
        EXPECT_EQ(ann.velocity, Vec());
        ann.set_position({20, 0.5, 20});
    }
}

}  // namespace hearthvale
