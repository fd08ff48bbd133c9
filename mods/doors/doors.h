#pragma once

#include <array>
#include <optional>
#include <set>
#include <string>

#include "engine/content/item_field.h"

namespace hearthvale {

class Default;
class Engine;

struct DoorInfo {
    std::string name;
    std::array<std::string, 2> sounds;  // closing, opening

    static void fields(auto& r, auto&& field) {
        field("name", r.name);
        field("sounds", r.sounds);
    }
};

// Doors two nodes high, trapdoors and fence gates. Of a door stands one of four node types, which
// differ in hinge and swing, with an unseen node above it.
class Doors {
public:
    Doors(Engine& engine, Default& default_);

    // What definitions say of their door or gate. The last three are those of chests too.
    ItemField<std::optional<DoorInfo>> door;
    ItemField<std::string> gate;  // its other form
    ItemField<bool> protected_;   // it belongs to its placer
    ItemField<std::string> sound_open, sound_close;

    std::set<std::string> registered_doors;      // the node types of all doors
    std::set<std::string> registered_trapdoors;  // closed and open ones

    // A door or a trapdoor, whichever stands there. Who opens it may be left out: then nobody is refused.
    // Each answers whether the door has moved.
    class Door {
    public:
        Door(Doors& doors, Pos at, bool trapdoor) : pos(at), doors_(doors), trapdoor_(trapdoor) {}

        Pos pos;
        bool state() const;  // true: open
        bool open(Actor player = {}) const { return !state() && toggle(player); }
        bool close(Actor player = {}) const { return state() && toggle(player); }
        bool toggle(Actor player = {}) const;

    private:
        Doors& doors_;
        bool trapdoor_;
    };
    std::optional<Door> get(Pos pos);
    bool door_toggle(Pos pos, Actor clicker = {});
    bool trapdoor_toggle(Pos pos, Actor clicker = {});

    // A name without a package means one of this package. A `protected_` door belongs to its placer.
    // `sound_open`, `sound_close` and `sounds` are those of wood where they are left out, and so is what
    // a right click does.
    void register_(std::string name, ItemDef def);
    // The older way, for definitions that may lack their tiles.
    void register_door(const std::string& name, ItemDef def, bool only_placer_can_open = false);
    void register_trapdoor(std::string name, ItemDef def, const std::string& tile_front, const std::string& tile_side);
    void register_fencegate(const std::string& name, ItemDef def, Tile texture);

private:
    std::optional<ItemStack> place_door(const std::string& name, ItemStack stack, Actor placer, const Pointed& pointed);
    void replace_old_owner_information(Pos pos);
    void own(Pos pos, Actor placer);
    // What doors and trapdoors have in common. Strangers who want to cut a key hear the refusal.
    void complete(ItemDef& def, const std::string& item, const std::string& refusal);
    // A trapdoor or a gate becomes its other form.
    void swing(Pos pos, Node node, const std::string& other, double heard_within);
    void register_hidden();
    void replace_old_doors(const std::string& name);

    Engine& engine_;
    Default& default_;
    NodeId hidden_ = IGNORE;
};

}  // namespace hearthvale
