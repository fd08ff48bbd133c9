#pragma once

#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/content/registry.h"

namespace hearthvale {

class Engine;

struct Explosion {
    double radius = 1;                    // for one explosive; those beside the middle add to it
    std::optional<double> damage_radius;  // in which bodies are hurt and pushed: twice the other when left out
    bool explode_center = false;          // it needs no explosive in its middle
    bool ignore_protection = false;
    bool ignore_on_blast = false;  // nodes have no say in what becomes of them
    bool disable_drops = false;
    std::string sound = "tnt_explode";
};

// An explosive block. Textures are named after it unless they are given.
struct TntDef {
    std::string name;  // without a package: one of "tnt:"
    std::string description;
    Explosion explosion;
    std::string top, bottom, side, burning;
};

// Explosions, what makes them, and fuses.
class Tnt {
public:
    explicit Tnt(Engine& engine);

    void boom(const Vec& at, const Explosion& explosion = {});
    // Lights what burns at a place.
    void burn(Pos pos);
    // Registers the block, where explosives are allowed, and its burning form.
    void register_tnt(TntDef def);

private:
    // What an explosion throws out: of what it digs itself at most a stack of each kind.
    struct Loot {
        std::map<std::string, int> dug;
        std::vector<ItemStack> handed_out;
    };

    void register_boom();
    void register_gunpowder();

    // Takes the explosives around out of the world. Answers how many there were.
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
    void light(Pos pos, const std::string& burning);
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
