/*
 * Runs one world through a series of lives in the same folder, most of which end without a stop,
 * and checks that the next life finds exactly the state of the last save. Clerks report what they
 * are to `everybody`, the model of the running world; a copy of it is taken as `saved` whenever a
 * save happens. At the start of a life, the clerks read back from storage have to equal that copy.
 * A mixture of old and new blocks would show up as a missing, doubled or outdated clerk.
 */
#include <gtest/gtest.h>

#include "engine/base/hook.h"
#include "engine/base/temporary_folder.h"
#include "engine/engine.h"
#include "engine/objects/objects.h"
#include "engine/objects/players.h"

namespace hearthvale {
namespace {

constexpr int ROOM = 5;  // everything happens within this many blocks on each axis

// Compared without any tolerance, so positions and velocities must come back from storage exactly.
struct Known {
    int notes = 0;
    Vec position, velocity;
    int hp = 0;

    auto operator<=>(const Known&) const = default;
};
std::ostream& operator<<(std::ostream& out, const Known& known) {
    return out << known.notes << " at " << measured_text(known.position) << " by " << measured_text(known.velocity)
               << " hp " << known.hp;
}
using Everybody = std::map<int, Known>;  // by the clerk's number

// An entity that has a number and takes notes. Clerks with odd numbers keep their saved text until they take another
// note.
class Clerk final : public Entity {
public:
    Clerk(Objects& objects, Everybody& everybody) : Entity(objects), everybody_(everybody) {}

    // The text is the number and the count of notes, as in "7 0" for a new clerk with number 7.
    void on_activate(const std::string& data, double) override {
        const auto stored = split(data, ' ');
        number_ = parse_int(stored.at(0)).value();
        notes_ = parse_int(stored.at(1)).value();
        tell();
    }
    std::string static_data() const override { return fmt::format("{} {}", number_, notes_); }
    // Even numbers build a new text at each call, while odd ones hand out the same shared text
    // again, so both ways of saving are tried.
    SharedText saved_data() const override {
        if (number_ % 2 == 0) return static_data();
        if (!text_) text_ = static_data();
        return *text_;
    }
    // Reports his state as he leaves, since at a save only the clerks among the engine's objects
    // are asked.
    bool leave() override { return tell(), true; }

    void take_note() {
        ++notes_;
        // Without this, an odd clerk would go on being saved with his old count.
        text_.reset();
    }
    void go() {
        // He leaves the model as well, so finding him in storage after the next save is an error.
        everybody_.erase(number_);
        remove();
    }
    void tell() const { everybody_[number_] = {notes_, position(), velocity, hp()}; }

private:
    Everybody& everybody_;
    int number_ = 0, notes_ = 0;
    mutable std::optional<SharedText> text_;
};

// A run of the world. It may end without being stopped, as when the game is killed.
struct Life {
    Life(const std::filesystem::path& folder, Everybody& everybody)
        : engine{{.world = folder, .generator = "bare", .scripted = true, .active = 1, .loaded = 2}} {
        engine.content.register_node("stone", {});
        const auto make = [&](Objects& objects) { return std::make_unique<Clerk>(objects, everybody); };
        engine.objects.register_entity("clerk", {.make = make});
        engine.objects.register_entity("courier", {.make = make, .stays_awake = true});
        engine.start();
    }

    // Returns all clerks as they are stored in the world's file.
    Everybody stored() {
        // Reads the blocks through the map's loading instead of asking the live objects. A clerk
        // who was moved but also left in his former block is found twice, and `emplace` fails.
        Everybody found;
        for_each_block(Box::around({}, ROOM * BLOCK_SIZE), [&](BlockPos pos) {
            if (const Block* block = engine.map.load(pos))
                for (const StoredObject& object : block->objects) {
                    const auto data = split(object.data.to_text(), ' ');
                    const Known known{parse_int(data.at(1)).value(), object.position, object.velocity, object.hp};
                    EXPECT_TRUE(found.emplace(parse_int(data.at(0)).value(), known).second) << "there are two of him";
                }
        });
        return found;
    }

    Engine engine;
};

TEST(Saving, WhatIsCommittedIsOfOneMoment) {
    const TemporaryFolder folder;
    // The fixed seed makes a failure repeatable.
    Random random(7);
    Everybody everybody, saved;
    int last = 0;
    const auto place = [&] {
        // The sides span half the distance that `stored` searches in either direction, which
        // leaves room for clerks to wander.
        const auto side = [&] { return random.between(-ROOM * BLOCK_SIZE / 2.0, ROOM * BLOCK_SIZE / 2.0); };
        return Vec{side(), random.between(9.0, 20.0), side()};
    };
    for (int life = 0; life < 16; ++life) {
        Life now(folder.path, everybody);
        ASSERT_EQ(now.stored(), saved) << "in life " << life;
        // Whatever happened after the last save of a killed life is forgotten here, as the world
        // has forgotten it.
        everybody = saved;
        Engine& engine = now.engine;
        bool saves = false;
        engine.on_save.add([&] { saves = true; });
        Player& alice = *engine.players.join("alice");
        alice.set_position({0, 8.5, 0});
        // With 100 to 160 steps, a life lasts 10 to 16 seconds or 50 to 80, against a save every
        // ten seconds.
        const double step = life % 2 == 0 ? 0.1 : 0.5;  // in the longer lives, land also leaves memory
        for (int steps = random.between(100, 160); steps > 0; --steps) {
            engine.step(step);
            std::vector<Clerk*> awake;
            for (Object* object : engine.objects.all())
                if (auto* clerk = dynamic_cast<Clerk*>(object); clerk != nullptr) awake.push_back(clerk);
            // The copy is taken after the step but before the random changes below, so these count
            // as later than the save.
            if (std::exchange(saves, false)) {
                for (const Clerk* clerk : awake) clerk->tell();
                saved = everybody;
            }
            if (random.one_in(40)) alice.set_position(place());
            while (random.one_in(2))
                if (engine.objects.add(random.one_in(2) ? "clerk" : "courier", place(),
                                       fmt::format("{} 0", last + 1)) != nullptr)
                    ++last;
            // Most draws change nothing, so many clerks stay as they are while others in their
            // blocks change.
            for (Clerk* clerk : awake) switch (random.between(0, 100)) {
                    case 0: clerk->go(); break;
                    case 1: clerk->set_position(place()); break;
                    case 2: clerk->velocity = {random.between(-0.4, 0.4), 0, 0}; break;
                    case 3: clerk->velocity = {}; break;
                    case 4: clerk->set_hp(random.between(1, 10)); break;
                    case 5:
                    case 6: clerk->take_note(); break;
                    case 7:
                        engine.map.set(node_at(clerk->position()), random.one_in(2) ? AIR : engine.content.id("stone"));
                        break;
                    default: break;
                }
        }
        // After a proper stop nothing may be lost, so the whole model is expected. Otherwise the
        // life ends like a killed game, and `saved` stays at its last save.
        if (random.one_in(3)) {
            engine.stop();
            saved = everybody;
        }
    }
    // Guards against passing with a world that is almost empty.
    EXPECT_GT(saved.size(), 50U);
}

}  // namespace
}  // namespace hearthvale
