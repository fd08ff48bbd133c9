#pragma once

#include "mods/folkmind/mind.h"
#include "mods/mobs/creature.h"

namespace hearthvale {

// A villager at hand: his mind, and the creature that is his body. Good for one call; for later, keep the creature's
// id.
class Npc : public Mind {
public:
    Npc(const Skills& skills_, Creature& creature_);
    Npc(const Npc&) = delete;

    Creature& creature;

private:
    struct CreatureBody : Body {
        explicit CreatureBody(Creature& creature_) : creature(creature_) {}
        Vec position() const override;
        void set_position(const Vec& feet) override;
        Vec velocity() const override { return creature.velocity; }
        void set_velocity(const Vec& velocity) override { creature.velocity = velocity; }
        double yaw() const override { return creature.yaw(); }
        void set_yaw(double yaw) override { creature.set_yaw(yaw); }
        void animate(const Animation& animation) override { creature.animation = animation; }

        Creature& creature;
    };
    CreatureBody body_;
};

}  // namespace hearthvale
