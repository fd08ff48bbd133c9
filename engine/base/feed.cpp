#include "engine/base/feed.h"

#include <algorithm>

namespace hearthvale {

void Feed::chat(const std::string& player, std::string text) { add(ChatEvent{player, std::move(text)}); }

SoundHandle Feed::play(const Sound& sound, SoundPlace place) {
    const SoundHandle handle = ++next_handle_;
    if (sound.name.empty()) return handle;
    if (place.loop) looping_.emplace_back(handle, sound.name);
    add(SoundEvent{handle, sound, std::move(place)});
    return handle;
}

void Feed::stop(SoundHandle handle) {
    const auto it = std::find_if(looping_.begin(), looping_.end(), [&](const auto& l) { return l.first == handle; });
    if (it == looping_.end()) return;
    add(StopEvent{handle, it->second});
    looping_.erase(it);
}

void Feed::show(Particles particles) { add(ParticlesEvent{std::move(particles)}); }

}  // namespace hearthvale
