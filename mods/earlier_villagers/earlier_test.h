#pragma once

#include "mods/earlier_villagers/earlier_villagers.h"
#include "mods/folkmind/folk_test.h"

namespace hearthvale {

// A world with villagers who follow the old commands, and a bed, a bench and a furnace for them.
struct EarlierTest : FolkTest {
    struct Loaded : Furniture {
        Loaded(MobsTest& test, FolkMind& folkmind) : Furniture(test), villagers(folkmind.engine, test.mobs, folkmind) {}
        EarlierVillagers villagers;
    };
    EarlierVillagers& earlier_villagers = loaded<Loaded>().villagers;

    EarlierTest()
        : FolkTest({}, [](MobsTest& test, FolkMind& folkmind) { return std::make_shared<Loaded>(test, folkmind); }) {
        set(BED, "beds:bed_bottom", 0);
        set(BED + Pos{0, 0, 1}, "beds:bed_top", 0);
        set(BENCH, "cottages:bench", 2);
        set(FURNACE, "default:furnace");
    }

    Creature& earlier(const std::string& data = "", const Vec& at = {2, FLOOR, 0}) {
        return *Mobs::creature(engine.objects.add(EarlierVillagers::NPC, at, data));
    }
    CommandedNpc commanded(Creature& creature) { return {earlier_villagers.commands, creature}; }
    Value tell(Creature& creature, const Value& command, const std::string& args = "") {
        return commanded(creature).execute(Commands::name(command), *Value::parse("return {" + args + "}"));
    }
    // Returns the names of the waiting commands, without their prefixes.
    static std::string waiting(const Creature& creature) {
        std::string names;
        for (const InstructionCall& call : creature.data<Commanded>()->actions.queue)
            names += (names.empty() ? "" : " ") + call.name.substr(call.name.rfind(':') + 1);
        return names;
    }
    // Stores the villager, loads him again, and returns the new creature.
    Creature& wake_again(Creature& creature) {
        const std::string text = creature.static_data(), type = creature.type();
        const Vec at = creature.position();
        creature.remove();
        return *Mobs::creature(engine.objects.add(type, at, text));
    }

    static constexpr Pos BED{-6, 9, 4}, BENCH{-6, 9, -4}, FURNACE{8, 9, 0};
};

}  // namespace hearthvale
