#pragma once

#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/content/registry.h"

namespace hearthvale {

class Engine;

struct Explosion {
    // In nodes, with one explosive. Others around the middle enlarge both radii.
    double radius = 1;
    std::optional<double> damage_radius;  // in which objects are hurt and pushed; by default twice `radius`
    // Whether the node in the middle is hit like the others. Otherwise it is cleared first, except with
    // `ignore_protection`.
    bool explode_center = false;
    bool ignore_protection = false;
    bool ignore_on_blast = false;  // nodes are destroyed without asking their `on_blast`
    bool disable_drops = false;
    std::string sound = "tnt_explode";
};

// An explosive block. Textures that are left empty are named after it.
struct TntDef {
    std::string name;  // if it has no package, "tnt:" is put before it
    std::string description;
    Explosion explosion;
    std::string top, bottom, side, burning;
};

// Explosions, explosive blocks, and fuses.
class Tnt {
public:
    explicit Tnt(Engine& engine);

    void boom(const Vec& at, const Explosion& explosion = {});
    // Lights the node at `pos` if it can be lit.
    void burn(Pos pos);
    // Registers the burning form of the block and, where explosives are allowed, the block itself.
    void register_tnt(TntDef def);

private:
    // What an explosion throws out. Of each item in `dug`, it throws at most one stack.
    struct Loot {
        std::map<std::string, int> dug;
        std::vector<ItemStack> handed_out;
    };

    void register_boom();
    void register_gunpowder();

    // Removes the explosives around `centre`, and returns how many there were.
    int merge(Pos centre);
    void blast(Pos centre, int radius, const Explosion& explosion, const std::string& owner, Loot& loot);
    void loosen(Pos centre, int radius);
    void dig(Pos pos, NodeId id, const NodeMeta* meta, Loot& loot);
    void hand_out(std::vector<ItemStack> stacks, Loot& loot);
    bool is_lost(const std::string& item);
    void hurt(const Vec& at, double radius, Loot& loot);
    void eject(const Vec& at, int radius, ItemStack stack);
    void show(const Vec& at, int radius, const Loot& loot);

    void explode_soon(Pos pos, const Explosion& explosion);
    void set_burning(Pos pos, const std::string& burning);
    bool lights_with_torch(Pos pos, Actor puncher);

    Engine& engine_;
    bool enabled_;
    NodeId boom_;
    NodeId flame_;
    NodeSet explosives_;
    NodeSet flammable_{"group:flammable"};
    std::set<Pos> waiting_;  // places that explode in a moment
};

}  // namespace hearthvale
