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

    // What the form shows to a player. It is kept from his joining to his leaving.
    struct Context {
        std::string page;              // the current page, which may not be registered
        std::vector<std::string> nav;  // the pages that are offered to the player, and their titles
        std::vector<std::string> nav_titles;
        int nav_idx = 1;  // position of the current page in `nav`, from 1; also 1 when it isn't there
    };
    struct Page {
        std::string name;  // such as "creative:all"; set by `register_page`
        std::string title;
        std::function<std::string(Player&, Context&)> get;       // returns the whole form
        std::function<bool(Player&, const Context&)> is_in_nav;  // if empty, the page is always offered
        std::function<void(Player&, Context&)> on_enter, on_leave;
        // Returns true if callbacks of `Forms::on_receive_fields` that were added earlier shouldn't get the fields.
        std::function<bool(Player&, Context&, const Fields&)> on_player_receive_fields;
    };

    std::map<std::string, Page> pages;
    std::vector<const Page*> pages_unordered;  // in the order of registration, which is also that of the tabs
    PerPlayer<Context> contexts;
    bool enabled = true;  // if false, joining and using the form don't change inventory forms

    // Both throw LoadError for an invalid name or page.
    void register_page(const std::string& name, Page page);
    void override_page(const std::string& name, const std::function<void(Page&)>& change);

    Hook<std::string(const Player&)> get_homepage_name;
    Context& get_or_create_context(const Player& player);
    void set_context(const Player& player, Context context) { contexts[player] = std::move(context); }

    std::string get_formspec(Player& player, Context& context);
    // Builds the player's form anew. If `context` is null, his own one is used.
    void set_player_inventory_formspec(Player& player, Context* context = nullptr);
    void set_page(Player& player, const std::string& page);
    std::string get_page(const Player& player) const;

    // Builds the form of a page. `size` is the beginning of the form, which sets the size of the window. If it is
    // empty, the window has the usual size.
    Hook<std::string(const Player&, const Context&, const std::string& content, bool show_inv, const std::string& size)>
        make_formspec;
    // Returns the part of a form that shows the tabs, or an empty text for fewer than two. `current` counts from 1.
    std::string get_nav_fs(const std::vector<std::string>& titles, int current) const;
    // Returns the part of a form that shows what the player carries.
    std::string player_inventory() const;

private:
    bool receive_fields(Player& player, const std::string& form, const Fields& fields);

    Engine& engine_;
    const Default& default_;
};

}  // namespace hearthvale
