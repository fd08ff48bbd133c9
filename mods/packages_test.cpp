/*
 * Runs the game with the full set of packages on one engine and checks what a test of a single
 * package can't see. Two tests read the registered data and follow the names in it: from aliases
 * and item definitions to items, and from the villagers' schedules to programs. The other two
 * build obstacles from nodes of several packages and drive animals against them with `walk`,
 * judging by how far they get along z.
 */
#include "mods/packages.h"

#include "engine/content/item_field.h"
#include "mods/folkmind/folkmind.h"
#include "mods/game_test.h"
#include "mods/mobs/mobs.h"

namespace hearthvale {
namespace {

struct PackagesTest : GameTest {
    Packages packages{engine};
    // The member `packages` is built before this body runs, so the content is registered when the
    // game starts.
    PackagesTest() { start(); }

    // Lets an animal walk from the middle of the land for a while, and returns how far it gets along z.
    double walk(const std::string& animal, const Vec& way = {0, 0, 1}) {
        Creature& mob = *Mobs::creature(engine.objects.add(animal, {0, 9.5, 0}));
        // State, direction and speed are set anew every half second, so that the mob's own
        // behaviour can't turn or stop it for long. Ten rounds at speed 2 would take it about 10
        // nodes along z if nothing were in the way.
        for (int i = 0; i < 10; ++i) {
            mob.state = "walk";
            mob.yaw_to_pos(mob.position() + way);
            mob.set_velocity(2);
            wait(0.5);
        }
        const double far = mob.position().z;
        mob.remove();
        return far;
    }
};

// Every item that a definition or an alias names has to exist once all packages are loaded.
TEST_F(PackagesTest, NamesLeadSomewhere) {
    const Registry& content = engine.content;
    const ItemField<std::string> replace_name{engine.content, "replace_name"}, next_plant{engine.content, "next_plant"};
    // An empty name means that the definition names nothing, which is fine.
    const auto expect = [&](const std::string& name, const std::string& from) {
        EXPECT_TRUE(name.empty() || content.find(name) != nullptr) << name << ", named by " << from;
    };
    for (const auto& [old_name, name] : content.aliases()) expect(name, old_name);
    for (const std::string& name : content.names()) {
        const ItemDef& def = content.item(name);
        for (const std::string& other :
             {def.liquid_alternative_source, def.liquid_alternative_flowing, replace_name[def], next_plant[def]})
            expect(other, name);
        if (!def.drop) continue;
        if (const auto* text = std::get_if<std::string>(&*def.drop)) expect(ItemStack(*text).name, name);
        if (const auto* table = std::get_if<DropTable>(&*def.drop))
            for (const DropEntry& entry : table->items)
                for (const std::string& item : entry.items) expect(ItemStack(item).name, name);
    }
}

// Villagers ignore programs that aren't registered. Programs may have others in their arguments.
TEST_F(PackagesTest, VillagersKnowWhatTheyDoAtEachHour) {
    const FolkMind& folkmind = packages.folkmind();
    for (const auto& [name, occupation] : folkmind.occupations.registered_occupations()) {
        std::vector<Value> parts{to_value(occupation.schedules_entries)};
        while (!parts.empty()) {
            // Has to be a value of its own: `pop_back` destroys the element, and `push_back` below
            // may move the whole vector.
            const Value part = std::move(parts.back());
            parts.pop_back();
            if (const std::string* program = part["program_name"].text()) {
                EXPECT_NE(folkmind.skills.programs.find(*program), nullptr) << *program << " of " << name;
            }
            for (const auto& [_, inner] : part.entries()) parts.push_back(inner);
        }
    }
}

TEST_F(PackagesTest, FencesAndWallsHoldAnimals) {
    const char* const fences[] = {"default:fence_wood",         "doors:gate_wood_closed",     "walls:cobble",
                                  "cottages:fence_small",       "cottages:fence_corner",      "cottages:fence_end",
                                  "cottages:gate_closed",       "oldstone:slate_rubble_wall", "cottages:half_door",
                                  "cottages:half_door_inverted"};
    // The ground behind is either open or as high as the fence's node, where an animal could get a
    // foothold. The fence at z = 2 fills its node from 1.5 to 2.5, so an animal beyond 2.5 has
    // crossed it.
    for (const char* ground_behind : {"air", "default:stone"}) {
        fill({{-3, 9, 3}, {3, 9, 6}}, ground_behind);
        for (const char* fence : fences) {
            fill({{-3, 9, 2}, {3, 9, 2}}, fence);
            for (const char* animal : {"mobs_animal:cow", "dog:dog", "duck:duck"})
                EXPECT_LT(walk(animal), 2.5) << animal << " over " << fence << " to " << ground_behind;
        }
    }
    // Between a half door and the post of a fence, there is a gap.
    fill({{-3, 9, 2}, {3, 9, 2}}, "default:fence_wood");
    set({1, 9, 2}, "cottages:half_door");
    // Going 2 along x for 3 along z, the chicken reaches z = 2 at x = 1.33, close to the border at
    // 1.5 between the half door and the fence.
    EXPECT_LT(walk("mobs_animal:chicken", {2, 0, 3}), 2.5);
}

TEST_F(PackagesTest, AnimalsClimbSteps) {
    // The stone begins at z = 1.5 and is one node high, so whoever gets beyond 2.5 has climbed it.
    fill({{-3, 9, 2}, {3, 9, 9}}, "default:stone");
    for (const char* animal : {"mobs_animal:chicken", "mobs_animal:cow", "mobs_animal:rat", "mobs_animal:sheep_white"})
        EXPECT_GT(walk(animal), 2.5) << animal;
}

}  // namespace
}  // namespace hearthvale
