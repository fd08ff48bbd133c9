#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/content/item_def.h"
#include "engine/engine.h"
#include "mods/tabform/tabform.h"

namespace hearthvale {

// Creative players, who build without using anything up, and the catalogue of all items in their inventory form.
class Creative {
public:
    Creative(Engine& engine, TabForm& tabform);

    bool is_enabled_for(const std::string& player) const;

    // Adds the page "creative:" + `name` to the catalogue. `items` is kept by reference: it has to outlive this object,
    // and must not change once the game runs.
    using Items = std::vector<std::string>;
    void register_tab(const std::string& name, const std::string& title, const Items& items);

    // What a player searches for and which page he is on. This is kept while he is away.
    struct Catalogue {
        int size = 0;  // number of items found
        std::string filter;
        int start_i = 0;         // index of the first item on the page, from 0
        std::string old_filter;  // the filter and the items from which the list was last built
        const Items* old_content = nullptr;
    };
    // Resets the player's catalogue, and creates the detached inventory that shows it to him alone.
    Catalogue& init_creative_inventory(const Player& player);
    void update_creative_inventory(const Player& player, const Items& items);

    std::string formspec_add;  // appended to the form of every page of the catalogue

private:
    struct Entry {
        std::string name;
        std::string description;  // its first line in lower case, as searches compare it
    };

    void refresh(const std::string& player);
    void change_hand();
    void register_catalogue();
    void sort_items();
    const std::vector<Entry>& entries(const Items& items);
    void make_inventory(const std::string& player);
    Catalogue& catalogue(const Player& player);
    std::string page_form(const Player& player, const TabForm::Context& context, const Items& items);
    void receive_fields(Player& player, const Fields& fields);

    Engine& engine_;
    TabForm& tabform_;
    bool creative_world_ = false;
    ItemDef other_hand_;  // has the range and the capabilities that the hand gets when `creative_world_` changes
    Items nodes_, tools_, craftitems_;
    std::map<const Items*, std::vector<Entry>> entries_;
    std::map<std::string, Catalogue> catalogues_;  // by player name
};

}  // namespace hearthvale
