#pragma once

#include <gtest/gtest.h>

#include "engine/base/clock.h"
#include "engine/base/feed.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/base/settings.h"
#include "engine/base/temporary_folder.h"
#include "engine/engine.h"
#include "engine/objects/dropped_item.h"
#include "engine/objects/objects.h"
#include "engine/objects/players.h"
#include "engine/play/building.h"
#include "engine/play/chat.h"
#include "engine/play/forms.h"
#include "engine/play/player_actions.h"
#include "engine/play/pointing.h"
#include "engine/world/block_actions.h"

namespace hearthvale {

// A test in a world of level stone, whose top nodes lie at y 8. A test's own fixture derives from it, has the packages
// that it needs as members, calls `start` once they have loaded, and plays as `alice`:
//
//     struct DoorsTest : GameTest {
//         PlayerApi player_api{engine};
//         Default default_{engine, player_api};
//         Doors doors{engine, default_};
//         DoorsTest() { start(); }
//     };
class GameTest : public testing::Test {
protected:
    explicit GameTest(const Choices& settings = {}, bool singleplayer = true)
        : engine({.world = folder.path,
                  .generator = "bare",
                  .singleplayer = singleplayer,
                  .scripted = true,
                  .active = 2,
                  .loaded = 2,
                  .settings = settings}) {}
    void TearDown() override { engine.stop(); }  // before the fixture's packages are destroyed

    void start() {
        engine.start();
        alice = join("alice");
    }
    Player* join(const std::string& name) {
        Player* player = engine.players.join(name);
        player->set_position({0, 8.5, 0});
        engine.step(0);
        return player;
    }
    void wait(double seconds, double step = 0.1) {
        for (; seconds > step / 2; seconds -= step) engine.step(step);
    }

    NodeId id(const std::string& name) { return engine.content.id(name); }
    void set(Pos pos, const std::string& name, int param2 = 0) { engine.map.set(pos, Node(id(name), param2)); }
    void fill(Box box, const std::string& name) {
        box.for_each([&](Pos pos) { set(pos, name); });
    }
    const std::string& name(Pos pos) const { return engine.map.name(pos); }
    int param2(Pos pos) const { return engine.map.get(pos).param2; }

    // Returns what alice points at when she looks at the face of the node that is turned to `side`.
    Pointed face(Pos pos, Pos side = {0, 1, 0}) const { return point_at(engine.objects, *alice, pos, pos + side); }
    // Right-clicks with `item` in hand, and returns what is in the hand afterwards.
    ItemStack place(const ItemStack& item, const Pointed& pointed) {
        alice->set_wielded(item);
        engine.player_actions.place(*alice, pointed);
        return alice->wielded();
    }

    // Calls the use action of `item` in hand, and returns what is in the hand afterwards.
    ItemStack use(const ItemStack& item, const Pointed& pointed) {
        alice->set_wielded(item);
        engine.player_actions.use(*alice, pointed);
        return alice->wielded();
    }
    // Runs the periodic action with this label on a node, and returns the name of the node there afterwards.
    const std::string& act(const std::string& label, Pos pos) {
        bool found = false;
        for (const PeriodicAction& action : engine.actions.periodic()) {
            if (action.label != label) continue;
            found = true;
            action.action(pos, engine.map.get(pos), {});
        }
        EXPECT_TRUE(found) << "no periodic action is called " << label;
        return name(pos);
    }
    // Takes all events from the feed, and returns whether this sound was among them.
    bool heard(const std::string& sound) {
        const std::vector<Event> events = engine.feed.take();
        return std::any_of(events.begin(), events.end(), [&](const Event& event) {
            const auto* played = std::get_if<SoundEvent>(&event);
            return played && played->sound.name == sound;
        });
    }
    // Takes all events from the feed, and returns the chat messages among them, one on each line.
    std::string told() {
        std::string lines;
        for (const Event& event : engine.feed.take())
            if (const auto* chat = std::get_if<ChatEvent>(&event)) lines += (lines.empty() ? "" : "\n") + chat->text;
        return lines;
    }
    // Lets alice type a line, and returns what players are told then.
    std::string say(const std::string& line) {
        told();
        engine.chat.typed(*alice, line);
        return told();
    }
    // Returns the stacks that lie in the world.
    std::vector<ItemStack> dropped() const {
        std::vector<ItemStack> stacks;
        for (const Object* object : engine.objects.all())
            if (const auto* item = dynamic_cast<const DroppedItem*>(object)) stacks.push_back(item->item());
        return stacks;
    }
    bool lies(const ItemStack& stack) const { return std::ranges::count(dropped(), stack) > 0; }
    // Returns how many items of each name lie in the world.
    std::map<std::string, int> items() const {
        std::map<std::string, int> counts;
        for (const ItemStack& stack : dropped()) counts[stack.name] += stack.count;
        return counts;
    }

    const TemporaryFolder folder;
    Engine engine;
    Player* alice = nullptr;
};

}  // namespace hearthvale
