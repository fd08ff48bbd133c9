#include "program/console/senses.h"

#include "engine/objects/objects.h"
#include "engine/objects/player.h"

namespace hearthvale {
namespace {

// The number of sounds without a loop that are remembered, in case they are stopped. Loops are always remembered.
constexpr std::size_t MOST_SOUNDS = 256;
constexpr double USUAL_REACH = 32;  // nodes; for all particles, and for sounds without a distance of their own

bool near(const Player& player, const Vec& place, double reach) {
    return distance(player.position(), place) <= (reach > 0 ? reach : USUAL_REACH);
}

bool reaches(const SoundPlace& place, const Player& player, const Objects& objects) {
    if (!place.to_player.empty() && place.to_player != player.name()) return false;
    if (place.on) {
        const Object* const source = objects.find(place.on);
        return source != nullptr && near(player, source->position(), place.distance);
    }
    return !place.at || near(player, *place.at, place.distance);
}

}  // namespace

bool Senses::notice(const Event& event, const Player* player, const Objects& objects) {
    if (const auto* const sound = std::get_if<SoundEvent>(&event)) {
        if (player == nullptr || !reaches(sound->place, *player, objects)) return false;
        (sound->place.loop ? loops_ : one_shots_).insert(sound->handle);
        if (one_shots_.size() > MOST_SOUNDS) one_shots_.erase(one_shots_.begin());
        return true;
    }
    if (const auto* const stop = std::get_if<StopEvent>(&event))
        return loops_.erase(stop->handle) + one_shots_.erase(stop->handle) > 0;
    if (const auto* const particles = std::get_if<ParticlesEvent>(&event)) {
        const Range& box = particles->particles.position;
        return player != nullptr && near(*player, (box.min + box.max) / 2, USUAL_REACH);
    }
    return true;
}

}  // namespace hearthvale
