/*
 * Queues events in call order and remembers the names of sounds, which their stop events need.
 */
#include "engine/base/feed.h"

namespace hearthvale {
namespace {

constexpr std::size_t MOST_SOUNDS = 256;

}  // namespace

void Feed::chat(const std::string& player, std::string text) { add(ChatEvent{player, std::move(text)}); }

SoundHandle Feed::play(const Sound& sound, SoundPlace place) {
    const SoundHandle handle = ++next_handle_;
    // The caller still gets a fresh handle, but stopping it later finds nothing.
    if (sound.name.empty()) return handle;
    (place.loop ? looping_ : playing_once_).emplace(handle, sound.name);
    // Handles grow, so the first entry is the oldest: the 257th sound pushes it out.
    if (playing_once_.size() > MOST_SOUNDS) playing_once_.erase(playing_once_.begin());
    add(SoundEvent{handle, sound, std::move(place)});
    return handle;
}

void Feed::stop(SoundHandle handle) {
    for (auto* sounds : {&looping_, &playing_once_})
        if (const auto sound = sounds->extract(handle)) add(StopEvent{handle, sound.mapped()});
}

void Feed::show(Particles particles) { add(ParticlesEvent{std::move(particles)}); }

}  // namespace hearthvale
