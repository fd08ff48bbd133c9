#pragma once

#include "mods/folkmind/backup/earlier_villagers.h"
#include "mods/folkmind/folk_test.h"

namespace hearthvale {

// A world in which villagers follow the old commands, with a bed, a bench and a furnace.
struct EarlierTest : FolkTest {
    EarlierTest()
        : FolkTest(Choices{{"enable_earlier_villagers", "true"}},
                   [](MobsTest& test, FolkMind&) { return std::make_shared<Furniture>(test); }) {
        set(BED, "beds:bed_bottom", 0);
        set(BED + Pos{0, 0, 1}, "beds:bed_top", 0);
        set(BENCH, "cottages:bench", 2);
        set(FURNACE, "default:furnace");
    }

    Creature& earlier(const std::string& data = "", const Vec& at = {2, FLOOR, 0}) {
        return *Mobs::creature(engine.objects.add(EarlierVillagers::NPC, at, data));
    }
    CommandedNpc commanded(Creature& creature) { return {folkmind.earlier->commands, creature}; }
    Value tell(Creature& creature, const Value& command, const std::string& args = "") {
        return commanded(creature).execute(Commands::name(command), *Value::parse("return {" + args + "}"));
    }
    // What waits, in a few words.
    static std::string waiting(const Creature& creature) {
        std::string names;
        for (const InstructionCall& call : creature.data<Commanded>()->actions.queue)
            names += (names.empty() ? "" : " ") + call.name.substr(call.name.rfind(':') + 1);
        return names;
    }
    // He is stored, and comes back from that.
    Creature& wake_again(Creature& creature) {
        const std::string text = creature.static_data(), type = creature.type();
        const Vec at = creature.position();
        creature.remove();
        return *Mobs::creature(engine.objects.add(type, at, text));
    }

    static constexpr Pos BED{-6, 9, 4}, BENCH{-6, 9, -4}, FURNACE{8, 9, 0};
};

}  // namespace hearthvale
