#pragma once

namespace hearthvale {

// Each is a setting of the game under "stamina." and its name.
struct StaminaSettings {
    bool eat_particles = true;
    bool sprint = true;
    bool sprint_particles = true;
    bool sprint_with_fast = true;  // also players who may move fast anyway
    double sprint_lvl = 6;         // sprinting needs more
    double sprint_speed = 0.8;     // on top of the ordinary speed and jump
    double sprint_jump = 0.1;

    double tick = 800;       // seconds until time itself costs a point
    double tick_min = 4;     // it costs none at that level or below
    double health_tick = 4;  // seconds between healing or starving
    double move_tick = 0.5;  // seconds between looks at how players move
    double poison_tick = 2;

    double exhaust_dig = 3;
    double exhaust_place = 1;
    double exhaust_move = 1.5;
    double exhaust_jump = 5;
    double exhaust_craft = 20;
    double exhaust_punch = 40;
    double exhaust_sprint = 28;
    double exhaust_lvl = 160;  // so much costs a point

    double heal = 1;  // health points at a time, at that level or above
    double heal_lvl = 5;
    double starve = 1;  // health points at a time, below that level
    double starve_lvl = 3;
    double visual_max = 20;  // a full player

    static void fields(auto& r, auto&& field) {
        field("eat_particles", r.eat_particles);
        field("sprint", r.sprint);
        field("sprint_particles", r.sprint_particles);
        field("sprint_with_fast", r.sprint_with_fast);
        field("sprint_lvl", r.sprint_lvl);
        field("sprint_speed", r.sprint_speed);
        field("sprint_jump", r.sprint_jump);
        field("tick", r.tick);
        field("tick_min", r.tick_min);
        field("health_tick", r.health_tick);
        field("move_tick", r.move_tick);
        field("poison_tick", r.poison_tick);
        field("exhaust_dig", r.exhaust_dig);
        field("exhaust_place", r.exhaust_place);
        field("exhaust_move", r.exhaust_move);
        field("exhaust_jump", r.exhaust_jump);
        field("exhaust_craft", r.exhaust_craft);
        field("exhaust_punch", r.exhaust_punch);
        field("exhaust_sprint", r.exhaust_sprint);
        field("exhaust_lvl", r.exhaust_lvl);
        field("heal", r.heal);
        field("heal_lvl", r.heal_lvl);
        field("starve", r.starve);
        field("starve_lvl", r.starve_lvl);
        field("visual_max", r.visual_max);
    }
};

}  // namespace hearthvale
