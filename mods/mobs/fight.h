#pragma once

#include "mods/mobs/mobs.h"

namespace hearthvale {

// How a creature fights its target: close by, from afar, or by blowing itself up. It speaks with the
// creature as others do.
class Fight {
public:
    explicit Fight(Creature& self) : self_(self), mobs_(self.mobs), engine_(self.mobs.engine) {}

    // While it attacks, every step. True: it has blown itself up.
    bool step(double dtime);

private:
    // The way to its target.
    struct Path {
        std::vector<Pos> way;
        bool following = false;
        Vec lastpos;
        double stuck_timer = 0;
        std::int64_t good_until = 0;  // so long it looks for no other one
        std::int64_t left_at = 0;     // when it walks straight ahead again; 0: not yet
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
    bool v_start_ = false;  // its fuse burns
    double blinktimer_ = 0;
    bool blinkstatus_ = false;
    double reach_ext_ = 0;
    Path path_;
};

}  // namespace hearthvale
