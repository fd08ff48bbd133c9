#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/base/hook.h"
#include "engine/objects/per_player.h"

namespace hearthvale {

class Default;
class Engine;

// The inventory form of each player, made of pages that packages register.
class TabForm {
public:
    TabForm(Engine& engine, const Default& default_);

    // What a player sees of it, from his joining to his leaving.
    struct Context {
        std::string page;              // the current one, registered or not
        std::vector<std::string> nav;  // the pages that are offered to him, and their titles
        std::vector<std::string> nav_titles;
        int nav_idx = 1;  // where the current page stands there; 1 when it doesn't
    };
    struct Page {
        std::string name;  // "creative:all"; registering sets it
        std::string title;
        std::function<std::string(Player&, Context&)> get;       // the whole form
        std::function<bool(Player&, const Context&)> is_in_nav;  // left out: always offered
        std::function<void(Player&, Context&)> on_enter, on_leave;
        std::function<bool(Player&, Context&, const Fields&)> on_player_receive_fields;
    };

    std::map<std::string, Page> pages;
    std::vector<const Page*> pages_unordered;  // as they were registered: the order of the navigation
    PerPlayer<Context> contexts;
    bool enabled = true;  // otherwise inventory forms are left alone

    // Both throw LoadError for what can't be.
    void register_page(const std::string& name, Page page);
    void override_page(const std::string& name, const std::function<void(Page&)>& change);

    Hook<std::string(const Player&)> get_homepage_name;
    Context& get_or_create_context(const Player& player);
    void set_context(const Player& player, Context context) { contexts[player] = std::move(context); }

    std::string get_formspec(Player& player, Context& context);
    void set_player_inventory_formspec(Player& player, Context* context = nullptr);  // null: his own
    void set_page(Player& player, const std::string& page);
    std::string get_page(const Player& player) const;

    // Pages build their form with it: `size` is the beginning that sets the window's size, "" for the
    // usual one.
    Hook<std::string(const Player&, const Context&, const std::string& content, bool show_inv, const std::string& size)>
        make_formspec;
    std::string get_nav_fs(const std::vector<std::string>& titles, int current) const;
    // What he carries, as part of a form.
    std::string player_inventory() const;

private:
    bool receive_fields(Player& player, const std::string& form, const Fields& fields);

    Engine& engine_;
    const Default& default_;
};

}  // namespace hearthvale
