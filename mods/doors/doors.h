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
    std::array<std::string, 2> sounds;  // of closing and of opening

    static void fields(auto& r, auto&& field) {
        field("name", r.name);
        field("sounds", r.sounds);
    }
};

// Doors, trapdoors and fence gates. A door is two nodes high. The lower node has one of four types, which tell on which
// side the hinge is and whether the door is open; the upper one is invisible.
class Doors {
public:
    Doors(Engine& engine, Default& default_);

    // Fields of the nodes' definitions. Chests use the last three as well.
    ItemField<std::optional<DoorInfo>> door;
    ItemField<std::string> gate;  // the node type that the gate becomes when it is opened or closed
    ItemField<bool> protected_;   // whether the node belongs to its placer
    ItemField<std::string> sound_open, sound_close;

    std::set<std::string> registered_doors;      // the node types of all doors
    std::set<std::string> registered_trapdoors;  // closed and open ones

    // A door or a trapdoor in the world. `open`, `close` and `toggle` return whether it has moved. Without a player,
    // they open locked doors too.
    class Door {
    public:
        Door(Doors& doors, Pos at, bool trapdoor) : pos(at), doors_(doors), trapdoor_(trapdoor) {}

        Pos pos;
        bool state() const;  // whether it is open
        bool open(Actor player = {}) const { return !state() && toggle(player); }
        bool close(Actor player = {}) const { return state() && toggle(player); }
        bool toggle(Actor player = {}) const;

    private:
        Doors& doors_;
        bool trapdoor_;
    };
    // Returns nullopt unless `pos` is a trapdoor or the lower node of a door.
    std::optional<Door> get(Pos pos);
    bool door_toggle(Pos pos, Actor clicker = {});
    bool trapdoor_toggle(Pos pos, Actor clicker = {});

    // Registers a door. A name without a package gets that of this package. If `sounds`, `sound_open`, `sound_close` or
    // `on_rightclick` are missing, the door behaves like a wooden one.
    void register_(std::string name, ItemDef def);
    // An older form of `register_`, for definitions that may have no tiles.
    void register_door(const std::string& name, ItemDef def, bool only_placer_can_open = false);
    void register_trapdoor(std::string name, ItemDef def, const std::string& tile_front, const std::string& tile_side);
    void register_fencegate(const std::string& name, ItemDef def, Tile texture);

private:
    std::optional<ItemStack> place_door(const std::string& name, ItemStack stack, Actor placer, const Pointed& pointed);
    void replace_old_owner_information(Pos pos);
    void set_owner(Pos pos, Actor placer);
    // Adds what doors and trapdoors have in common. Players who want to make a key for a stranger's door see `refusal`.
    void complete(ItemDef& def, const std::string& item, const std::string& refusal);
    // Turns a trapdoor or a gate into `other`, its open or closed form.
    void swing(Pos pos, Node node, const std::string& other, double heard_within);
    void register_hidden();
    void replace_old_doors(const std::string& name);

    Engine& engine_;
    Default& default_;
    NodeId hidden_ = IGNORE;
};

}  // namespace hearthvale
