#pragma once

#include "mods/folkmind/mind/mind.h"

namespace hearthvale {

class Doors;
class Engine;

// Doors and gates, as villagers use them.
class Openables {
public:
    Openables(Engine& engine, Doors& doors) : engine_(engine), doors_(doors) {}

    // Whether a door or gate lets somebody pass who walks in `direction`. Only half doors depend on the direction, and
    // count as open without one.
    bool is_open(Pos openable, std::optional<int> direction = {}) const;
    // Whether a door or gate is closed and has an owner, so that only the owner can open it.
    bool is_locked(Pos openable) const;
    void click(Pos openable, Actor clicker) const;

private:
    Engine& engine_;
    Doors& doors_;
};

void register_openables(Skills& skills, const Openables& openables, const Registry& content);

enum OpenableCommand { OPEN = 1, CLOSE = 2 };

struct UseOpenable {
    static constexpr const char* NAME = "folkmind:use_openable_node";
    std::optional<Vec> pos;
    int command = 0;         // OPEN or CLOSE; any other number toggles the door
    std::optional<int> dir;  // the direction from the villager to the door
    static void fields(auto& r, auto&& field) {
        field("pos", r.pos);
        field("command", r.command);
        field("dir", r.dir);
    }
    void run(Mind& self, const Openables& openables, const Registry& content) const;
    void use(const Openables& openables, Actor clicker) const;
};

}  // namespace hearthvale
