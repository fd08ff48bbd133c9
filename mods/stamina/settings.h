/*
 * Reads the numbers and switches that govern hunger, once, when the struct is built. Each
 * initializer passes a setting's name, its usual value and a description to `all`, and keeps the
 * answer in a const member. Code that holds the struct therefore sees the same values for as long
 * as it lives, and other values need a new struct.
 */
#pragma once

#include "engine/base/settings.h"

namespace hearthvale {

struct StaminaSettings {
    // Must stay the first member: members are initialized in the order of their declaration, and
    // the others read from this one.
    Settings& all;

    const bool eat_particles = all.at_start("stamina.eat_particles", true, "Crumbs fall when somebody eats.");
    const bool sprint = all.at_start("stamina.sprint", true, "Players sprint with the special key.");
    const bool sprint_particles = all.at_start("stamina.sprint_particles", true, "Sprinting raises dust.");
    const bool sprint_with_fast =
        all.at_start("stamina.sprint_with_fast", true, "Players with the privilege \"fast\" sprint, too.");
    const double sprint_lvl = all.at_start("stamina.sprint_lvl", 6.0, "Sprinting needs more saturation than this.");
    const double sprint_speed =
        all.at_start("stamina.sprint_speed", 0.8, "Sprinting adds this to the speed, which is 1.");
    const double sprint_jump =
        all.at_start("stamina.sprint_jump", 0.1, "Sprinting adds this to the strength of jumps, which is 1.");

    const double tick =
        all.at_start("stamina.tick", 800.0, "Seconds in which time itself costs a point of saturation.");
    const double tick_min = all.at_start("stamina.tick_min", 4.0, "Time costs no saturation at this level or below.");
    const double health_tick = all.at_start("stamina.health_tick", 4.0, "Seconds between healing or starving.");
    const double move_tick = all.at_start("stamina.move_tick", 0.5, "Seconds between two looks at how players move.");
    const double poison_tick = all.at_start("stamina.poison_tick", 2.0, "Seconds between two points lost by poison.");

    const double exhaust_dig = all.at_start("stamina.exhaust_dig", 3.0, "How much it exhausts to dig a node.");
    const double exhaust_place = all.at_start("stamina.exhaust_place", 1.0, "How much it exhausts to place a node.");
    const double exhaust_move = all.at_start("stamina.exhaust_move", 1.5, "How much it exhausts to walk for a moment.");
    const double exhaust_jump = all.at_start("stamina.exhaust_jump", 5.0, "How much it exhausts to jump.");
    const double exhaust_craft = all.at_start("stamina.exhaust_craft", 20.0, "How much it exhausts to craft.");
    const double exhaust_punch = all.at_start("stamina.exhaust_punch", 40.0, "How much it exhausts to hit a player.");
    // With the usual values, a look at a sprinting player adds 28 + 1.5 = 29.5. Six looks make
    // 177, which passes 160, so about three seconds of sprinting cost a point of saturation and
    // leave 17.
    const double exhaust_sprint =
        all.at_start("stamina.exhaust_sprint", 28.0, "How much it exhausts to sprint for a moment, besides walking.");
    const double exhaust_lvl =
        all.at_start("stamina.exhaust_lvl", 160.0, "So much exhaustion costs a point of saturation.");

    const double heal = all.at_start("stamina.heal", 1.0, "Points of health that a player heals at a time.");
    const double heal_lvl = all.at_start("stamina.heal_lvl", 5.0, "Players heal at this saturation or above.");
    const double starve = all.at_start("stamina.starve", 1.0, "Points of health that hunger costs at a time.");
    // The usual thresholds leave a gap: at a saturation of 3 or 4, a player neither starves nor
    // heals.
    const double starve_lvl = all.at_start("stamina.starve_lvl", 3.0, "Players starve below this saturation.");
    const double visual_max = all.at_start("stamina.visual_max", 20.0, "The saturation of a player who is full.");
};

}  // namespace hearthvale
