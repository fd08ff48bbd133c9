/*
 * Drives carts over tracks laid in a test world and checks where they end up, how fast they are
 * and what they carry. A test lays rails, puts a cart on one, has alice punch it and lets time
 * pass, then reads the cart's position and velocity. `end` is the place of the last rail, so calls
 * of `lay` continue one another, and a branch begins by setting `end` back. `cart` is the one put
 * down last, and a test removes it before the next case puts down another.
 */
#include "mods/carts/carts.h"

#include "engine/objects/dropped_item.h"
#include "mods/game_test.h"
#include "mods/player_api/player_api.h"

namespace hearthvale {
namespace {

struct CartsTest : GameTest {
    PlayerApi player_api{engine};
    Carts carts{engine, player_api};
    Pos end{0, 9, 0};
    Object* cart = nullptr;

    // Both mods are constructed before this body runs, so the rails and the cart are already
    // registered when the first rail is set.
    CartsTest() {
        start();
        set(end, "carts:rail");
    }
    // Adds `length` rails in the direction `way`, beginning after the last rail.
    void lay(Pos way, int length, const std::string& rail = "carts:rail") {
        for (; length > 0; --length) set(end += way, rail);
    }
    void put_cart(Pos at) { cart = engine.objects.add(Cart::NAME, at); }
    // Only the direction of `towards` counts, since alice looks from her eyes. Two seconds are
    // meant to give a full push of 2.
    void push(Vec towards, double seconds = 2) {
        look_at(*alice, alice->eyes() + towards);
        engine.player_actions.punch(*alice, Pointed::at_object(cart->id()), seconds);
    }
};

TEST_F(CartsTest, FollowsItsRailsHoweverLongTheStepsAre) {
    lay({0, 0, 1}, 3);
    lay({1, 1, 0}, 2);
    lay({1, 0, 0}, 1);
    lay({0, -1, 1}, 2);
    lay({-1, 0, 0}, 6);
    for (const double step : {0.05, 1.0}) {
        put_cart({0, 9, 0});
        for (int i = 0; i < 3; ++i) push({0, 0, 1});
        wait(12, step);
        EXPECT_EQ(cart->position(), Vec(end)) << "the last rail stops it";
        EXPECT_EQ(cart->velocity, Vec());
        push({-1, 0, 0});
        EXPECT_EQ(cart->velocity, Vec()) << "no way on";
        // The cart last rolled towards -x, so this push turns it round. The expected 1 is 2 * 0.7
        // / 1.4, which relies on a full punch interval of 1.4 seconds.
        push({0, 0, 1}, 0.7);
        EXPECT_EQ(cart->velocity, (Vec{1, 0, 0})) << "half a push, the only way that there is";
        cart->remove();
    }
}

TEST_F(CartsTest, RailsAndSlopesChangeItsSpeed) {
    struct Case {
        const char* rail;
        int rise;
        bool brakes;
        double speed;  // after one second, beginning with 4
    };
    // Starting with 4, coasting gives 4 - 0.4 = 3.6 and braking 4 - 3 = 1. The powered rail (4 +
    // 5) and the way down (4 + 3.6) both reach the limit of 7. On the way up the cart loses 4.4
    // per second, stops after about 0.9 seconds and rolls back, which the tolerance of 0.25 allows
    // for.
    for (const auto& [rail, rise, brakes, speed] :
         {Case{"carts:rail", 0, false, 3.6}, Case{"carts:rail", 0, true, 1}, Case{"carts:powerrail", 0, true, 7},
          Case{"carts:brakerail", 0, false, 1}, Case{"carts:rail", -1, false, 7}, Case{"carts:rail", 1, false, -0.4}}) {
        SCOPED_TRACE(speed);
        for (end = {0, 20, -10}; end.z < 15;) lay({0, rise, 1}, 1, rail);
        put_cart({0, 20 + 10 * rise, 0});
        alice->set_position({0, 8.5, 0});
        engine.player_actions.click(*alice, *cart);
        alice->controls.down = brakes;
        push({0, 0, 1});
        push({0, 0, 1});
        wait(1, 0.05);
        EXPECT_NEAR(cart->velocity.z, speed, 0.25);
        cart->remove();
        // Carts also look for rails one node higher and lower, so leftovers of this track could
        // lead the next cart astray.
        for (const Pos p : engine.map.find_in({{0, 5, -10}, {0, 50, 15}}, {"group:rail"})) engine.map.remove(p);
    }
}

TEST_F(CartsTest, RiderChoosesTheWayOnceForEachKey) {
    lay({0, 0, 1}, 12);
    for (const int z : {3, 6}) {
        end = {0, 9, z};
        lay({-1, 0, 0}, 8);
        // The first branch has moved `end` eight nodes away from the junction.
        end = {0, 9, z};
        lay({1, 0, 0}, 8);
    }
    for (const auto& [keys, x] :
         {std::pair{Controls{}, 0}, {Controls{.left = true}, -1}, {Controls{.right = true}, 1}}) {
        put_cart({0, 9, 0});
        engine.player_actions.click(*alice, *cart);
        alice->controls = keys;
        push({0, 0, 1});
        push({0, 0, 1});
        // At a speed of about 4 the cart covers some 7 nodes: 3 to the first junction and 4 on a
        // branch of 8, so it is still rolling when its direction is checked.
        wait(2);
        EXPECT_EQ(cart->velocity.x > 0 ? 1 : cart->velocity.x < 0 ? -1 : 0, x);
        EXPECT_EQ(alice->position(), cart->position());
        cart->remove();
        EXPECT_FALSE(player_api.attached("alice"));
    }
}

TEST_F(CartsTest, CarriesWhatLiesAround) {
    lay({0, 0, 1}, 6);
    put_cart({0, 9, 0});
    DroppedItem* load = engine.objects.drop({0.5, 9, 0}, "carts:rail 5");
    push({0, 0, 1});
    wait(2);
    EXPECT_EQ(load->position(), cart->position());
    EXPECT_FALSE(static_cast<Entity*>(cart)->on_blast(9).knockback) << "it stays on its rail";
    // `load_items` turns this off before attaching the item, which also keeps a further push from
    // attaching it again.
    EXPECT_FALSE(load->rolls());
    alice->set_position({0, 8.5, 20});
    alice->controls.sneak = true;
    push({0, 0, 1});
    EXPECT_TRUE(cart->removed());
    EXPECT_TRUE(alice->items().contains("main", Cart::NAME));
    EXPECT_TRUE(load->rolls());
}

}  // namespace
}  // namespace hearthvale
