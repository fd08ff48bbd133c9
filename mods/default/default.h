#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/content/item_def.h"
#include "engine/engine.h"
#include "mods/default/chest.h"
#include "mods/default/sounds.h"
#include "mods/player_api/player_api.h"

namespace hearthvale {

struct Schematic;

// The base package: base blocks, items and tools, and what nearly every other package calls.
class Default {
public:
    Default(Engine& engine, PlayerApi& player_api);

    static constexpr int LIGHT_MAX = 14;  // the brightest a node may shine

    // Eight slot backgrounds for the hotbar's row of a form.
    std::string get_hotbar_bg(double x, double y) const;
    // The player's own items in a form: the hotbar, and so many rows below it.
    std::string player_slots(double y, int rows) const;
    // The form of a store: a row with the first slots of its list, and what the player carries. The
    // inventory is named as forms do: "context", or "nodemeta:1,9,3".
    std::string store_form(const std::string& inventory, const std::string& list) const;
    static constexpr int STORE_SHOWN = 8;  // slots that it shows
    std::string get_furnace_active_formspec(int fuel_percent, int item_percent) const;
    std::string get_furnace_inactive_formspec() const;

    // Adds the stacks of one list of a node's inventory to a drop list.
    void get_inventory_drops(Pos pos, const std::string& list, std::vector<ItemStack>& drops) const;
    // Digs all nodes of the same type that stand on a place, for the same digger.
    void dig_up(Pos pos, Node node, Actor digger);

    // A fence, a rail or a lamp post of a material. They fill in what the definition leaves unset.
    void register_fence(const std::string& name, ItemDef def, const std::string& texture);
    void register_fence_rail(const std::string& name, ItemDef def, const std::string& texture);
    void register_mesepost(const std::string& name, ItemDef def, const std::string& texture);

    // How far fences, gates and walls stop bodies above their node's top.
    static double fence_collision_extra(const Settings& settings);

    // Whether somebody may open, take from or dig a node that belongs to its placer: the owner does,
    // and who holds a key made for it.
    bool can_interact_with_node(Actor player, Pos pos) const;
    // Whether a key was cut for the node's lock.
    bool key_fits(const ItemStack& key, Pos pos) const;
    // For `on_skeleton_key_use` of what belongs to its placer: the secret of its lock, which is the new
    // one where it had none. Anybody else is told the refusal and gets nothing.
    std::optional<std::string> lock_secret(Pos pos, Actor player, const std::string& new_secret,
                                           const std::string& refusal);

    // The plan of a tree, a bush or a log by its file's base name; read once.
    std::shared_ptr<const Schematic> schematic(const std::string& name);
    std::string schematic_path(const std::string& name) const;

    Engine& engine;
    PlayerApi& player_api;
    Chest chest;

private:
    std::map<std::string, std::shared_ptr<const Schematic>> schematics_;
    bool digging_up_ = false;
};

}  // namespace hearthvale
