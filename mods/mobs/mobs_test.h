#pragma once

#include "mods/default/default.h"
#include "mods/fire/fire.h"
#include "mods/game_test.h"
#include "mods/mobs/mobs.h"
#include "mods/tnt/tnt.h"

namespace hearthvale {

// Creatures on level stone, whose top is at FLOOR. Creatures with the traits `quiet()` stay where they are put. The
// only player is alice.
struct MobsTest : GameTest {
    // Makes the packages that a test needs besides `mobs`. They live as long as the test.
    using Load = std::function<std::shared_ptr<void>(MobsTest&)>;

    explicit MobsTest(const Choices& settings = {}, const Load& load = {}) : GameTest(settings) {
        mobs.register_egg("test:cow", "Cow", "cow.png");
        if (load) packages = load(*this);
        start();
    }

    static MobTraits quiet(MobKind kind = MobKind::animal) {
        return {.kind = kind, .passive = true, .hp_min = 20, .hp_max = 20, .randomly_turn = false, .walk_chance = 0};
    }
    // Registers a type and adds a creature of it.
    Creature& add(const std::string& name, MobDef def, Vec at) {
        mobs.register_mob(name, std::move(def));
        return add(name, at);
    }
    Creature& add(const std::string& name, Vec at) {
        Creature* mob = Mobs::creature(engine.objects.add(name, at));
        if (mob == nullptr) throw std::runtime_error(name + " isn't there");
        return *mob;
    }
    int count(const std::string& type) { return engine.objects.count_type(type, {0, FLOOR, 0}, 100); }
    // Lets alice click a creature with an item in her hand. Returns what she holds afterwards.
    ItemStack click(const ItemStack& held, Creature& mob) {
        alice->set_wielded(held);
        engine.player_actions.click(*alice, mob);
        return alice->wielded();
    }

    // FEET is the y of `position()` for a creature with the usual body that stands on the stone. Its feet are at FLOOR.
    static constexpr double FLOOR = 8.5, FEET = FLOOR + 0.25;
    static constexpr Vec HERE{5, FEET, 5};

    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    Fire fire{engine};
    Tnt tnt{engine};
    Mobs mobs{engine, default_, player_api, tnt};
    std::shared_ptr<void> packages;
};

}  // namespace hearthvale
