#pragma once

#include "mods/mobs/mobs.h"

namespace hearthvale {

// How a creature fights its target: by striking, by shooting or by blowing itself up. A fight uses only the public
// members of the creature.
class Fight {
public:
    explicit Fight(Creature& self) : self_(self), mobs_(self.mobs), engine_(self.mobs.engine) {}

    // Has to be called in every step while the creature attacks. Returns whether the creature has blown itself up.
    bool step(double dtime);

private:
    // A way around obstacles to the target.
    struct Path {
        std::vector<Pos> way;
        bool following = false;
        Vec lastpos;
        double stuck_timer = 0;
        std::int64_t good_until = 0;  // until then, no new way is looked for
        std::int64_t left_at = 0;  // when the creature leaves the way and walks straight to the target; 0: not planned
    };

    void stop();
    void run();
    bool burn_fuse(const Object& target, double far, double dtime);
    void put_out_fuse();
    void approach(const Object& target, const Vec& aim, double dtime);
    void strike(Object& target, double far, double dtime);
    void shoot(const Object& target);
    int dogswitch(double dtime);

    void smart_mobs(const Object& target, const Vec& aim, double dtime);
    bool wants_way(const Vec& aim, double dtime);
    void clear_way(Pos from, Pos to);
    void can_dig_drop(Pos pos);

    Creature& self_;
    Mobs& mobs_;
    Engine& engine_;
    bool v_start_ = false;  // the fuse burns
    double blinktimer_ = 0;
    bool blinkstatus_ = false;
    double reach_ext_ = 0;  // nodes by which it reaches farther when it can't come closer
    Path path_;
};

}  // namespace hearthvale
