#pragma once

#include <map>
#include <string>

#include "engine/content/item_def.h"

namespace hearthvale {

class Engine;

// Buckets, which take up sources of liquid and put them down again.
class Bucket {
public:
    explicit Bucket(Engine& engine);

    struct Liquid {
        std::string source;
        std::string flowing;
        std::string itemname;      // the filled bucket; if empty, the liquid can't be taken
        bool force_renew = false;  // a source beside another one stays when a bucket takes it
    };
    std::map<std::string, Liquid> liquids;  // by the names of both node types of the liquid

    // `inventory_image` and `name`, which players read, are those of the filled bucket.
    void register_liquid(const Liquid& liquid, const std::string& inventory_image, const std::string& name,
                         Groups groups = {});

private:
    bool refused(Pos pos, const std::string& player, const std::string& action);
    std::optional<ItemStack> fill(ItemStack stack, Actor user, const Pointed& pointed);
    std::optional<ItemStack> pour(ItemStack stack, Actor user, const Pointed& pointed, const std::string& source);

    Engine& engine_;
};

}  // namespace hearthvale
