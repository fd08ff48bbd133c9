#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/content/item_field.h"

namespace hearthvale {

class Engine;
struct StairShape;

// What the four shapes of a material share.
struct StairMaterial {
    std::string subname;     // in the nodes' names: "stairs:stair_" and so on
    std::string recipeitem;  // the full block; "" for none
    Groups groups;
    std::vector<Tile> images;
    NodeSoundsPtr sounds;
    bool worldaligntex = false;  // textures lie on the world's grid
};

// Turns full blocks into stairs, inner and outer corner stairs, and slabs.
class Stairs {
public:
    explicit Stairs(Engine& engine);

    void register_stair(const StairMaterial& material, const std::string& description);
    void register_slab(const StairMaterial& material, const std::string& description);
    // Described as "Inner " or "Outer " and the stair's text, unless they get a text of their own.
    void register_stair_inner(const StairMaterial& material, const std::string& description,
                              std::optional<std::string> full_description = {});
    void register_stair_outer(const StairMaterial& material, const std::string& description,
                              std::optional<std::string> full_description = {});
    void register_stair_and_slab(const StairMaterial& material, const std::string& desc_stair,
                                 const std::string& desc_slab, std::optional<std::string> desc_stair_inner = {},
                                 std::optional<std::string> desc_stair_outer = {});

private:
    void register_shape(const StairShape& shape, const StairMaterial& material, const std::string& description);
    void register_materials();
    std::optional<ItemStack> rotate_and_place(ItemStack stack, Actor placer, const Pointed& pointed);
    std::optional<ItemStack> place_slab(ItemStack stack, Actor placer, const Pointed& pointed);

    Engine& engine_;
    ItemField<std::string> replace_name_;  // the full name of what an older node becomes
    bool replaces_old_nodes_;
};

}  // namespace hearthvale
