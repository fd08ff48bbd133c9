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

// A crop: its seed, what it yields, and the steps in which it grows.
struct PlantDef {
    std::string description = translate("Seed");
    std::string harvest_description;  // the plant's name when left out
    std::string inventory_image = "unknown_item.png";
    int steps = 0;
    int minlight = 1;  // the light in which it grows
    int maxlight = 14;
    std::vector<std::string> fertility;  // the seed sprouts on ground of any of these groups
    Groups groups{{"flammable", 2}};     // of the harvest
    std::optional<int> place_param2;     // of the steps
    ParamType2 paramtype2 = ParamType2::none;
};

struct HoeDef {
    std::string description = translate("Hoe");
    std::string inventory_image = "unknown_item.png";
    int max_uses = 30;
    Groups groups;
};

// Soil that can be tilled: its plain, dry and wet node.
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

    ItemField<std::optional<Soil>> soil;  // of ground that can be tilled, and of fields

    // Of seeds and crops.
    ItemField<std::string> next_plant;
    ItemField<std::vector<std::string>> fertility;
    ItemField<std::optional<int>> minlight, maxlight;

    std::map<std::string, PlantDef> registered_plants;  // by the part of the name after the colon

    void register_hoe(const std::string& name, const HoeDef& def);
    std::optional<ItemStack> hoe_on_use(ItemStack stack, Actor user, const Pointed& pointed, int uses);

    struct Crop {
        std::string seed, harvest;  // names of items
    };
    // Nothing for a plant without steps.
    std::optional<Crop> register_plant(const std::string& name, PlantDef def);
    std::optional<ItemStack> place_seed(ItemStack stack, Actor placer, const Pointed& pointed,
                                        const std::string& plantname);
    // The seed sprouts or the plant takes its next step, or it tries again later.
    void grow_plant(Pos pos);
    // Does so after a while.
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
