#pragma once

#include "mods/beds/beds.h"
#include "mods/cottages/cottages.h"
#include "mods/doors/doors.h"
#include "mods/folkmind/folkmind.h"
#include "mods/mobs/mobs_test.h"
#include "mods/stairs/stairs.h"

namespace hearthvale {

// A world of level stone with a type of villagers, "test:villager". `load` creates further packages for a test.
struct FolkTest : MobsTest {
    using Load = std::function<std::shared_ptr<void>(MobsTest&, FolkMind&)>;

    explicit FolkTest(const Choices& settings = {}, const Load& load = {})
        : MobsTest(settings, [&](MobsTest& test) { return std::make_shared<Packages>(test, load); }) {}

    Creature& villager(const Vec& at = {2, FLOOR, 0}, const std::string& data = "") {
        Creature* const creature = Mobs::creature(engine.objects.add("test:villager", at, data));
        if (creature == nullptr) throw std::runtime_error("The villager isn't there");
        return *creature;
    }

private:
    struct Packages {
        Packages(MobsTest& test, const Load& load)
            : doors(test.mobs.engine, test.default_), folkmind(test.mobs.engine, test.mobs, doors, test.player_api) {
            MobDef type = folkmind.villager_type({{"npc.png"}});
            type.traits = quiet(MobKind::npc);
            type.traits.collisionbox = {-0.2, 0, -0.2, 0.2, 1.8, 0.2};
            type.traits.stepheight = 0.6;
            type.traits.fear_height = 3;
            test.mobs.register_mob("test:villager", std::move(type));
            if (load) more = load(test, folkmind);
        }

        Doors doors;
        FolkMind folkmind;
        std::shared_ptr<void> more;
    };

protected:
    FolkMind& folkmind = static_cast<Packages*>(packages.get())->folkmind;
    // Returns the object that `load` has created.
    template <class T>
    T& loaded() {
        return *static_cast<T*>(static_cast<Packages*>(packages.get())->more.get());
    }
};

// The packages of the beds and seats that villagers use, for tests that need them.
struct Furniture {
    explicit Furniture(MobsTest& test)
        : beds(test.mobs.engine, test.player_api),
          stairs(test.mobs.engine),
          cottages(test.mobs.engine, test.default_, stairs) {}
    Beds beds;
    Stairs stairs;
    Cottages cottages;
};

}  // namespace hearthvale
