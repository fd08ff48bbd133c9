#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/hook.h"
#include "engine/content/item_field.h"
#include "engine/engine.h"
#include "mods/default/chest.h"
#include "mods/default/sounds.h"
#include "mods/default/store.h"
#include "mods/player_api/player_api.h"

namespace hearthvale {

struct Schematic;

// A kind of tree or bush whose leaves go when no trunk of it stands within `radius` on each axis.
struct LeafDecay {
    std::vector<std::string> trunks;
    std::vector<std::string> leaves;  // fruit may be among them
    int radius = 0;
};

// The base package: base blocks, items and tools, and what nearly every other package calls.
class Default {
public:
    Default(Engine& engine, PlayerApi& player_api);

    static constexpr int LIGHT_MAX = 14;  // the brightest a node may shine

    // Eight slot backgrounds for the hotbar's row of a form.
    std::string get_hotbar_bg(double x, double y) const;
    // The player's own items in a form: the hotbar, and so many rows below it.
    std::string player_slots(double y, int rows) const;
    // The same with a grid for crafting, for packages that want to show one.
    std::string gui_survival_form() const;
    // The form of a store: a row with the first slots of its list, and what the player carries. The
    // inventory is named as forms do: "node", or "node:1,9,3".
    std::string store_form(const std::string& inventory, const std::string& list) const;
    static constexpr int STORE_SHOWN = 8;  // slots that it shows
    std::string get_furnace_active_formspec(int fuel_percent, int item_percent) const;
    std::string get_furnace_inactive_formspec() const;

    // Adds the stacks of one list of a node's inventory to a drop list.
    void get_inventory_drops(Pos pos, const std::string& list, std::vector<ItemStack>& drops) const;
    // Makes a node store things. It sets `on_construct`, `can_dig` and the inventory callbacks, and
    // `on_blast` where the store has one; what is set afterwards takes their place.
    void store_things(ItemDef& def, Store store) const;
    // For `Store::may_use`: who may interact with a node that belongs to its placer, and whom no protection
    // keeps out.
    std::function<bool(Pos, Actor)> its_owner, who_may_build;

    // Digs all nodes of the same type that stand on a place, for the same digger.
    Hook<void(Pos, Node, Actor digger)> dig_up;

    // A fence, a rail or a lamp post of a material. They fill in what the definition leaves unset.
    void register_fence(const std::string& name, ItemDef def, const std::string& texture);
    void register_fence_rail(const std::string& name, ItemDef def, const std::string& texture);
    void register_mesepost(const std::string& name, ItemDef def, const std::string& texture);

    // A texture in the frame of an overlay, as fences show themselves in inventories.
    static std::string framed(const std::string& overlay, const std::string& texture);

    // Crafts that yield this item copy one that lies in the grid, with all that it carries, and leave
    // it there.
    void register_craft_metadata_copy(const std::string& result);

    // Whether somebody may open, take from or dig a node that belongs to its placer: the owner does,
    // and who holds a key made for it.
    bool can_interact_with_node(Actor player, Pos pos) const;
    // Whether a key was cut for the node's lock.
    bool key_fits(const ItemStack& key, Pos pos) const;
    // What a key does on a node.
    ItemField<std::function<void(Pos, Actor)>> on_key_use;
    // What a skeleton key does: answers the lock's secret, or nothing to refuse.
    ItemField<std::function<std::optional<std::string>(Pos, Actor, const std::string& new_secret)>> on_skeleton_key_use;
    // For `on_skeleton_key_use` of what belongs to its placer: the secret of its lock, which is the new
    // one where it had none. Anybody else is told the refusal and gets nothing.
    std::optional<std::string> lock_secret(Pos pos, Actor player, const std::string& new_secret,
                                           const std::string& refusal);

    // Replaces what the trunks did after their end, and the leaves' timers. Throws LoadError for a
    // kind without names or radius.
    void register_leafdecay(const LeafDecay& kind);
    // Leaves that a player has placed never decay: this marks them.
    Hook<void(Pos, Actor placer, const ItemStack&, const Pointed&)> after_place_leaves;

    Hook<void(Pos, Node)> cool_lava;
    // One node higher, where there is light and room. They answer whether it grew.
    Hook<bool(Pos, Node)> grow_cactus;
    Hook<bool(Pos, Node)> grow_papyrus;

    // Places a sapling where nothing is protected, neither now nor in the room that it will fill, which
    // is given around it. Answers what is left in the hand.
    Hook<ItemStack(ItemStack, Actor placer, const Pointed&, const std::string& sapling, Box room, int interval)>
        sapling_on_place;
    // Whether a sapling has soil and light.
    bool can_grow(Pos pos) const;
    // Makes a plant of any sapling, or tries again later.
    Hook<void(Pos)> grow_sapling;

    // Each puts its plant in the place of a sapling. These three are the trees of older land.
    void grow_tree(Pos pos, bool is_apple_tree);
    void grow_jungle_tree(Pos pos);
    void grow_pine_tree(Pos pos, bool snow);
    void grow_new_apple_tree(Pos pos);
    void grow_new_jungle_tree(Pos pos);
    void grow_new_emergent_jungle_tree(Pos pos);
    void grow_new_pine_tree(Pos pos);
    void grow_new_snowy_pine_tree(Pos pos);
    void grow_new_acacia_tree(Pos pos);
    void grow_new_aspen_tree(Pos pos);
    void grow_bush(Pos pos);
    void grow_blueberry_bush(Pos pos);
    void grow_acacia_bush(Pos pos);
    void grow_pine_bush(Pos pos);
    Hook<void(Pos)> grow_large_cactus;

    // The plan of a tree, a bush or a log by its file's base name; read once.
    std::shared_ptr<const Schematic> schematic(const std::string& name);
    std::string schematic_path(const std::string& name) const;

    Engine& engine;
    PlayerApi& player_api;
    // How far fences, gates and walls stop bodies above their node's top.
    const double fence_collision_extra;
    const double movement_gravity;
    Chest chest;

    // ---- Older names, which other packages still use.

    static constexpr const char *gui_bg = "", *gui_bg_img = "", *gui_slots = "";  // `form_prefix` styles all
    std::string gui_suvival_form() const { return gui_survival_form(); }
    void register_chest(const std::string& name, ItemDef def) { chest.register_chest(name, std::move(def)); }
    void register_falling_node(const std::string& name);
    std::optional<Pos> intersects_protection(Box box, const std::string& player, double interval) const;

    std::map<std::string, PlayerModel>& registered_player_models = player_api.registered_models;
    std::map<std::string, bool>& player_attached = player_api.player_attached;
    void player_register_model(const std::string& name, PlayerModel model) {
        player_api.register_model(name, std::move(model));
    }
    void player_set_model(Player& player, const std::string& model) { player_api.set_model(player, model); }
    void player_set_textures(Player& player, std::optional<std::vector<std::string>> textures = {}) {
        player_api.set_textures(player, std::move(textures));
    }
    PlayerApi::Look player_get_animation(const Player& player) const { return player_api.get_animation(player); }
    void player_set_animation(Player& player, const std::string& animation, std::optional<double> speed = {}) {
        player_api.set_animation(player, animation, speed);
    }

private:
    std::map<std::string, std::shared_ptr<const Schematic>> schematics_;
};

}  // namespace hearthvale
