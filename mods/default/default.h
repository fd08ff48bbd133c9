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

// A kind of tree or bush. When a trunk is removed, the natural leaves within `radius` nodes on each axis decay, except
// those that have another trunk within `radius`.
struct LeafDecay {
    std::vector<std::string> trunks;
    std::vector<std::string> leaves;  // fruit may be among them
    int radius = 0;
};

// The base package: basic nodes, items and tools, and functions that many other packages call.
class Default {
public:
    Default(Engine& engine, PlayerApi& player_api);

    static constexpr int LIGHT_MAX = 14;  // the highest `light_source` of a node

    // Returns the backgrounds of eight slots, for the row of a form that shows the hotbar.
    std::string get_hotbar_bg(double x, double y) const;
    // Returns the player's own items as a part of a form: the hotbar, and `rows` rows below it.
    std::string player_slots(double y, int rows) const;
    // Returns a form with the player's own items and his crafting grid.
    std::string gui_survival_form() const;
    // Returns the form of a node that stores items. It shows the first slots of the list, and the player's own items.
    // `inventory` is "node" or, with a position, "node:1,9,3".
    std::string store_form(const std::string& inventory, const std::string& list) const;
    static constexpr int STORE_SHOWN = 8;  // slots of a list that `store_form` shows
    std::string get_furnace_active_formspec(int fuel_percent, int item_percent) const;
    std::string get_furnace_inactive_formspec() const;

    // Adds the stacks of one list of a node's inventory to a drop list.
    void get_inventory_drops(Pos pos, const std::string& list, std::vector<ItemStack>& drops) const;
    // Lets a node store items. Sets `on_construct`, `can_dig` and the inventory callbacks, and where the store needs
    // them `on_blast` and `after_dig_node`. Callbacks that are set afterwards replace these.
    void store_things(ItemDef& def, Store store) const;
    // For `Store::may_use`: `its_owner` lets in those who may interact with a node that belongs to its placer, and
    // `who_may_build` those whom no protection keeps out.
    std::function<bool(Pos, Actor)> its_owner, who_may_build;

    // Digs the column of nodes of the same type that stands on a node. Its items go to `digger`.
    Hook<void(Pos, Node, Actor digger)> dig_up;

    // Register a fence, a fence rail or a lamp post with a texture. They fill in what the definition leaves unset.
    void register_fence(const std::string& name, ItemDef def, const std::string& texture);
    void register_fence_rail(const std::string& name, ItemDef def, const std::string& texture);
    void register_mesepost(const std::string& name, ItemDef def, const std::string& texture);

    // Returns the texture in the frame of an overlay, as in the inventory images of fences.
    static std::string framed(const std::string& overlay, const std::string& texture);

    // Makes crafts of `result` copy the metadata of such an item in the crafting grid. That item stays in the grid.
    void register_craft_metadata_copy(const std::string& result);

    // Whether a player may open or dig a node that belongs to its placer, or take from it. The owner may, and so may
    // players who hold a key to the node or can bypass protection. Without an owner, every player may.
    bool can_interact_with_node(Actor player, Pos pos) const;
    // Whether the key was made for the lock of the node.
    bool key_fits(const ItemStack& key, Pos pos) const;
    // Called when a player uses a key on the node.
    ItemField<std::function<void(Pos, Actor)>> on_key_use;
    // Called when a player uses a skeleton key on the node. Returns the secret of its lock, or nullopt to refuse.
    ItemField<std::function<std::optional<std::string>(Pos, Actor, const std::string& new_secret)>> on_skeleton_key_use;
    // For `on_skeleton_key_use` of a node that belongs to its placer. Returns the secret of its lock, which becomes
    // `new_secret` when there was none. Anybody but the owner is told `refusal` and gets nullopt.
    std::optional<std::string> lock_secret(Pos pos, Actor player, const std::string& new_secret,
                                           const std::string& refusal);

    // Sets `after_destruct` of the trunks and `on_timer` of the leaves. Throws LoadError when names or the radius are
    // missing.
    void register_leafdecay(const LeafDecay& kind);
    // Marks leaves that a player has placed, so that they never decay.
    Hook<void(Pos, Actor placer, const ItemStack&, const Pointed&)> after_place_leaves;

    Hook<void(Pos, Node)> cool_lava;
    // These let a plant grow one node higher, if it isn't fully grown and has light, room and the right ground.
    // Papyrus also needs water nearby. `Pos` is the plant's lowest node. They return whether it grew.
    Hook<bool(Pos, Node)> grow_cactus;
    Hook<bool(Pos, Node)> grow_papyrus;

    // Places a sapling, unless its node or a part of `room` is protected. `room` is what the plant will fill, relative
    // to the sapling; it is tested every `interval` nodes. Returns what is left in the hand.
    Hook<ItemStack(ItemStack, Actor placer, const Pointed&, const std::string& sapling, Box room, int interval)>
        sapling_on_place;
    // Whether a sapling in this place has soil and light.
    bool can_grow(Pos pos) const;
    // Lets any kind of sapling grow into its plant, or starts its timer again when it lacks soil or light.
    Hook<void(Pos)> grow_sapling;

    // These replace a sapling with its plant. The first three make the trees of the older generator "v6".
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

    // Returns the plan of a plant or a fallen trunk. `name` is its file's name without the extension. Each file is read
    // once.
    std::shared_ptr<const Schematic> schematic(const std::string& name);
    std::string schematic_path(const std::string& name) const;

    Engine& engine;
    PlayerApi& player_api;
    // How far the collision boxes of fences, gates and walls reach above the node.
    const double fence_collision_extra;
    const double movement_gravity;  // of the particles of decaying leaves, in nodes/s²
    Chest chest;

    // ---- Older names for other packages.

    // Empty, since `form_prefix` styles all forms.
    static constexpr const char *gui_bg = "", *gui_bg_img = "", *gui_slots = "";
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
