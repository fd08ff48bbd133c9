#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "engine/base/object_id.h"
#include "engine/base/vec.h"

namespace hearthvale {

struct Sound {
    std::string name;  // "" makes no sound
    double gain = 1.0;

    bool operator==(const Sound&) const = default;
    static void fields(auto& r, auto&& field) {
        field("name", r.name);
        field("gain", r.gain);
    }
};

// Where a sound plays and who hears it. By default, everybody hears it everywhere.
struct SoundPlace {
    std::optional<Vec> at;
    ObjectId on;            // the sound moves with this object
    std::string to_player;  // only this player hears it; "": everybody
    double distance = 0;    // how far away it can be heard, in nodes; 0: the default distance
    double pitch = 1;
    bool loop = false;
};

// The number of a sound that was played. It is never used again, not even after a restart, since packages keep handles
// in the metadata of nodes, which is stored with the world.
using SoundHandle = std::int64_t;

struct Range {
    Vec min;
    Vec max;
};

// `amount` particles, which appear in the box `position`, spread over `seconds`. Each gets its own velocity,
// acceleration, lifetime (in seconds) and size from the given ranges.
struct Particles {
    std::string texture;
    int amount = 1;
    double seconds = 0;
    Range position;
    Range velocity;
    Range acceleration;
    double lifetime_min = 1, lifetime_max = 1;
    double size_min = 1, size_max = 1;
    int glow = 0;
    bool collides = false;
    std::optional<std::array<double, 3>> animation;  // as in `Tile`
};

// clang-format off
struct ChatEvent { std::string player, text; };
struct SoundEvent { SoundHandle handle; Sound sound; SoundPlace place; };
struct StopEvent { SoundHandle handle; std::string name; };
struct ParticlesEvent { Particles particles; };
struct FormEvent { std::string player, form; };
struct CloseEvent { std::string player, form; };
struct ViolationEvent { std::string player; Pos pos; };  // the player tried to change a protected place
struct DeathEvent { std::string player; };
// clang-format on

using Event =
    std::variant<ChatEvent, SoundEvent, StopEvent, ParticlesEvent, FormEvent, CloseEvent, ViolationEvent, DeathEvent>;

// The events that players hear and see, in the order in which they happen. The program that shows the game takes them.
class Feed {
public:
    // `run` counts the starts of the game. The handles of a run are larger than those of all earlier ones.
    explicit Feed(int run = 0) : next_handle_(static_cast<SoundHandle>(run) << 32) {}

    void chat(const std::string& player, std::string text);
    SoundHandle play(const Sound& sound, SoundPlace place = {});
    // Ends a sound; a looping one goes on until then. The feed doesn't know when other sounds end by themselves, so the
    // latest of them count as still playing. Nothing happens for older ones, and for sounds that were stopped before.
    void stop(SoundHandle handle);
    void show(Particles particles);
    void add(Event event) { events_.push_back(std::move(event)); }

    std::vector<Event> take() { return std::exchange(events_, {}); }

private:
    SoundHandle next_handle_;
    std::map<SoundHandle, std::string> looping_, playing_once_;
    std::vector<Event> events_;
};

}  // namespace hearthvale
