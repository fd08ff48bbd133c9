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
    std::string name;  // "" is silence
    double gain = 1.0;

    bool operator==(const Sound&) const = default;
    static void fields(auto& r, auto&& field) {
        field("name", r.name);
        field("gain", r.gain);
    }
};

// Where a sound plays and who hears it; everybody everywhere when left as it is.
struct SoundPlace {
    std::optional<Vec> at;
    ObjectId on;            // goes with the object
    std::string to_player;  // only he hears it
    double distance = 0;    // how far it is heard; 0: the default
    double pitch = 1;
    bool loop = false;
};

// Never repeats, not even after a restart: handles are kept in metadata. Fits a decimal text.
using SoundHandle = std::int64_t;

struct Range {
    Vec min;
    Vec max;
};

// Particles that appear in a box within some seconds; a single one is a box without size.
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
    bool vertical = false;
    std::optional<std::array<double, 3>> animation;  // as that of Tile
};

// clang-format off
struct ChatEvent { std::string player, text; };
struct SoundEvent { SoundHandle handle; Sound sound; SoundPlace place; };
struct StopEvent { SoundHandle handle; std::string name; };
struct ParticlesEvent { Particles particles; };
struct FormEvent { std::string player, form; };
struct CloseEvent { std::string player, form; };
struct ViolationEvent { std::string player; Pos pos; };
struct DeathEvent { std::string player; };
// clang-format on

using Event =
    std::variant<ChatEvent, SoundEvent, StopEvent, ParticlesEvent, FormEvent, CloseEvent, ViolationEvent, DeathEvent>;

// What players hear and see, in the order in which it happens. Whoever shows the game takes it.
class Feed {
public:
    // Handles of a run lie above those of all earlier runs.
    explicit Feed(int run = 0) : next_handle_(static_cast<SoundHandle>(run) << 32) {}

    void chat(const std::string& player, std::string text);
    SoundHandle play(const Sound& sound, SoundPlace place = {});
    // Looping sounds go on until then. Stopping one that has ended does nothing: of those that don't loop, only the
    // latest count as playing.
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
