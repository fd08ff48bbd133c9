#pragma once

#include "engine/objects/object.h"
#include "mods/folkmind/ways/pathfinder.h"

namespace hearthvale {

// The animations of the player's model, which villagers share.
inline constexpr Animation STANDING{.first = 0, .last = 79, .speed = 30};
inline constexpr Animation SITTING{.first = 81, .last = 160, .speed = 30};
inline constexpr Animation LYING{.first = 162, .last = 166, .speed = 30};
inline constexpr Animation WALKING{.first = 168, .last = 187, .speed = 30};
inline constexpr Animation WORKING{.first = 189, .last = 198, .speed = 30};

// The body of a villager, as his mind controls it. Its position is that of the feet.
class Body {
public:
    virtual ~Body() = default;

    virtual ObjectId id() const = 0;
    virtual Vec position() const = 0;
    virtual void set_position(const Vec& feet) = 0;
    virtual Vec velocity() const = 0;
    virtual void set_velocity(const Vec& velocity) = 0;
    virtual double yaw() const = 0;
    virtual void set_yaw(double yaw) = 0;
    virtual void animate(const Animation& animation) = 0;
    virtual void set_stepheight(double height) = 0;
    // Whether the body can go to a position: there is room for it, nothing that hurts, and a floor at most a short drop
    // below.
    virtual bool can_stand(const Vec& feet) const = 0;
    // Frees the bed, seat or other node that the villager uses or is on his way to.
    virtual void leave_place() = 0;
    // Frees the bed or seat that the villager is on his way to, but not one on which he already sits or lies.
    virtual void give_up_place() {}
    virtual Walker walker() const { return {}; }  // tells which paths the body can take
};

}  // namespace hearthvale
