#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/text.h"
#include "engine/content/item_field.h"

namespace hearthvale {

class Engine;
class Stairs;

// A crop: its seed, its harvest, and the number of steps in which it grows.
struct PlantDef {
    std::string description = translate("Seed");
    std::string harvest_description;  // if empty, the part of the name after the colon, capitalised
    std::string inventory_image = "unknown_item.png";
    int steps = 0;
    int minlight = 1;  // once it has sprouted, the plant grows in light from `minlight` to `maxlight`
    int maxlight = 14;
    std::vector<std::string> fertility;  // the seed sprouts on ground that is in any of these groups
    Groups groups{{"flammable", 2}};     // of the harvested item
    std::optional<int> place_param2;     // of the growing plant's nodes
    ParamType2 paramtype2 = ParamType2::none;
};

struct HoeDef {
    std::string description = translate("Hoe");
    std::string inventory_image = "unknown_item.png";
    int max_uses = 30;
    Groups groups;
};

// Soil that can be tilled: the names of its untilled, dry and wet nodes.
struct Soil {
    std::string base, dry, wet;

    static void fields(auto& r, auto&& field) {
        field("base", r.base);
        field("dry", r.dry);
        field("wet", r.wet);
    }
};

// Hoes till soil, seeds are sown on it, and crops grow where it is wet.
class Farming {
public:
    Farming(Engine& engine, Stairs& stairs);

    ItemField<std::optional<Soil>> soil;  // for ground that can be tilled, and for fields

    // Fields of the definitions of seeds and growing plants.
    ItemField<std::string> next_plant;              // the node type of the next step; empty for ripe plants
    ItemField<std::vector<std::string>> fertility;  // only of seeds
    ItemField<std::optional<int>> minlight, maxlight;

    std::map<std::string, PlantDef> registered_plants;  // by the part of the name after the colon

    void register_hoe(const std::string& name, const HoeDef& def);
    std::optional<ItemStack> hoe_on_use(ItemStack stack, Actor user, const Pointed& pointed, int uses);

    struct Crop {
        std::string seed, harvest;  // item names
    };
    // Returns nullopt for a plant without steps.
    std::optional<Crop> register_plant(const std::string& name, PlantDef def);
    std::optional<ItemStack> place_seed(ItemStack stack, Actor placer, const Pointed& pointed,
                                        const std::string& plantname);
    // Turns a seed or a growing plant into its next step, if the ground allows and, for growing plants, the light.
    void grow_plant(Pos pos);
    // Starts the timer after which `grow_plant` is called.
    void tick(Pos pos) const;

private:
    void register_soils();
    void register_hoes();
    void register_straw(Stairs& stairs);
    void register_wild_plants();

    void wet_or_dry(Pos pos, Node node);
    void tick_again(Pos pos);

    Engine& engine_;
    NodeSet water_{"group:water"};
    NodeSet unknown_{"ignore"};
};

}  // namespace hearthvale
