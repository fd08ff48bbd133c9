#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/content/item_def.h"
#include "engine/engine.h"
#include "mods/tabform/tabform.h"

namespace hearthvale {

// Who builds without using anything up, and the catalogue in his inventory form from which he takes
// whatever there is.
class Creative {
public:
    Creative(Engine& engine, TabForm& tabform);

    bool is_enabled_for(const std::string& player) const;

    // A page of the catalogue, "creative:" and the name. The list of item names has to last and must
    // not change once the game runs.
    using Items = std::vector<std::string>;
    void register_tab(const std::string& name, const std::string& title, const Items& items);

    // What a player searches and where he has turned the pages to. He finds it so when he comes back.
    struct Catalogue {
        int size = 0;  // so many items were found
        std::string filter;
        int start_i = 0;         // the first one on the page, from 0
        std::string old_filter;  // what the list was built from last
        const Items* old_content = nullptr;
    };
    // Makes them anew, with the inventory that shows them to him alone.
    Catalogue& init_creative_inventory(const Player& player);
    void update_creative_inventory(const Player& player, const Items& items);

    std::string formspec_add;  // ends the form of every page

private:
    struct Entry {
        std::string name;
        std::string description;  // as searches read it, in small letters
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
    ItemDef other_hand_;  // for the other kind of world
    Items nodes_, tools_, craftitems_;
    std::map<const Items*, std::vector<Entry>> entries_;
    std::map<std::string, Catalogue> catalogues_;  // by player
};

}  // namespace hearthvale
