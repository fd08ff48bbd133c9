#pragma once

#include "mods/folkmind/mind/mind.h"
#include "mods/mobs/creature.h"

namespace hearthvale {

class FolkMind;

// The handle of a villager: his mind, with the creature that is his body. It is valid for one call only; for later use,
// keep the id of the creature.
class Npc : public Mind {
public:
    Npc(FolkMind& folkmind, Creature& creature_);
    Npc(const Npc&) = delete;

    Creature& creature;

private:
    struct CreatureBody : Body {
        CreatureBody(FolkMind& folkmind_, Creature& creature_) : folkmind(folkmind_), creature(creature_) {}
        ObjectId id() const override { return creature.id(); }
        Vec position() const override;
        void set_position(const Vec& feet) override;
        Vec velocity() const override { return creature.velocity; }
        void set_velocity(const Vec& velocity) override;
        double yaw() const override { return creature.yaw(); }
        void set_yaw(double yaw) override;
        void animate(const Animation& animation) override { creature.animation = animation; }
        void set_stepheight(double height) override;
        bool can_stand(const Vec& feet) const override;
        void leave_place() override;
        void give_up_place() override;
        Walker walker() const override;

        FolkMind& folkmind;
        Creature& creature;
    };
    CreatureBody body_;
};

}  // namespace hearthvale
