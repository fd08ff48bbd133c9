#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/content/item_field.h"

namespace hearthvale {

class Engine;
struct StairShape;

// What the stairs and slabs of a material have in common.
struct StairMaterial {
    std::string subname;     // the end of the node names, after "stairs:stair_" and so on
    std::string recipeitem;  // the full block of the material; empty if there is none
    Groups groups;
    std::vector<Tile> images;
    NodeSoundsPtr sounds;
    bool worldaligntex = false;  // whether textures follow the grid of the world
};

// Stairs, inner and outer corner stairs, and slabs of many materials.
class Stairs {
public:
    explicit Stairs(Engine& engine);

    void register_stair(const StairMaterial& material, const std::string& description);
    void register_slab(const StairMaterial& material, const std::string& description);
    // If `full_description` is missing, it is "Inner " or "Outer ", followed by `description`.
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
    ItemField<std::string> replace_name_;  // of a node of older worlds: the name of the node that replaces it
    bool replaces_old_nodes_;
};

}  // namespace hearthvale
