#pragma once

#include "mods/folkmind/mind/mind.h"

// Instructions that dig and place nodes. They respect protection unless `bypass_protection` is set.
namespace hearthvale {

class Engine;

void register_node_work(Skills& skills, Engine& engine);

struct Dig {
    static constexpr const char* NAME = "folkmind:dig";
    std::optional<Vec> pos;
    // Whether the villager gets an item: one from the node's table of drops, or the node itself when it has no such
    // table. He keeps no more than a full stack. The usual drops also fall to the ground, unless `bypass_protection` is
    // set.
    bool add_to_inventory = false;
    bool bypass_protection = false;
    bool play_sound = true;
    static void fields(auto& r, auto&& field) {
        field("pos", r.pos);
        field("add_to_inventory", r.add_to_inventory);
        field("bypass_protection", r.bypass_protection);
        field("play_sound", r.play_sound);
    }
    void run(Mind& self, Engine& engine) const;
};

// The source of the placed node. `take_from_inventory_forced` takes one from the villager if he has any, and places the
// node in either case. `force_place` takes none. Without a source, nothing is placed.
enum class PlaceSource { take_from_inventory, take_from_inventory_forced, force_place };
inline std::string_view enum_name(PlaceSource source) {
    return pick_name(source, {"take_from_inventory", "take_from_inventory_forced", "force_place"});
}

struct PlaceNode {
    static constexpr const char* NAME = "folkmind:place";
    std::optional<Vec> pos;
    std::string node;
    std::optional<PlaceSource> source;
    bool bypass_protection = false;
    bool play_sound = true;
    static void fields(auto& r, auto&& field) {
        field("pos", r.pos);
        field("node", r.node);
        field("source", r.source);
        field("bypass_protection", r.bypass_protection);
        field("play_sound", r.play_sound);
    }
    void run(Mind& self, Engine& engine) const;
};

}  // namespace hearthvale
