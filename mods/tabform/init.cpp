/*
 * Builds inventory forms from registered pages and turns between them. A context per player holds
 * his current page and the tabs he was last offered. Joining builds the first form. After that,
 * `receive_fields` either turns to another page with `set_page` or passes the fields to the
 * current one. Forms are made in `get_formspec`, which refreshes the tabs before it calls the
 * page's `get`, so a page must be registered before a form can show it.
 */
#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/objects/players.h"
#include "engine/play/forms.h"
#include "mods/default/default.h"
#include "mods/tabform/tabform.h"

namespace hearthvale {
namespace {

constexpr const char* TABS = "tabform_nav_tabs";
constexpr const char* MISSING_PAGE = "404";  // if a package registers this page, it replaces all missing ones

}  // namespace

TabForm::TabForm(Engine& engine, const Default& default_)
    // This package has no page "tabform:crafting". Players have an empty form until another package registers that page
    // or changes the homepage.
    : contexts(engine.players),
      get_homepage_name([](const Player&) { return "tabform:crafting"; }),
      make_formspec([this](const Player&, const Context& context, const std::string& content, bool show_inv,
                           const std::string& size) {
          return (size.empty() ? "size[8,6]" : size) + get_nav_fs(context.nav_titles, context.nav_idx) +
                 (show_inv ? player_inventory() : "") + content;
      }),
      engine_(engine),
      default_(default_) {
    engine.players.on_join.add([this](Player& player) {
        if (enabled) set_player_inventory_formspec(player);
    });
    engine.forms.on_receive_fields.add([this](Player& player, const std::string& form, const Fields& fields) {
        return receive_fields(player, form, fields);
    });
}

void TabForm::register_page(const std::string& name, Page page) {
    if (name.empty()) throw LoadError("Invalid tabform page. Requires a name");
    if (!page.get) throw LoadError("Invalid tabform page. Def requires a get function.");
    page.name = name;
    const auto [it, added] = pages.emplace(name, std::move(page));
    if (!added) throw LoadError("Attempt to register already registered tabform page " + quote(name));
    // A std::map doesn't move its elements, so the pointer stays valid as pages are added, and it
    // sees what `override_page` changes in place. Erasing a page from `pages` would leave it
    // dangling.
    pages_unordered.push_back(&it->second);
}

void TabForm::override_page(const std::string& name, const std::function<void(Page&)>& change) {
    if (name.empty()) throw LoadError("Invalid tabform page override. Requires a name");
    if (!change) throw LoadError("Invalid tabform page override. Requires a def[inition] table");
    const auto page = pages.find(name);
    if (page == pages.end())
        throw LoadError("Attempt to override tabform page " + quote(name) + " which does not exist.");
    // `change` should leave `name` alone: the tabs carry it, and `receive_fields` looks it up
    // among the keys of `pages`.
    change(page->second);
}

TabForm::Context& TabForm::get_or_create_context(const Player& player) {
    if (Context* const known = contexts.find(player.name())) return *known;
    return contexts[player] = {.page = get_homepage_name(player)};
}

std::string TabForm::get_page(const Player& player) const {
    const Context* const context = contexts.find(player.name());
    return context ? context->page : get_homepage_name(player);
}

std::string TabForm::get_formspec(Player& player, Context& context) {
    // Filled anew each time, since `is_in_nav` may answer differently. Later tab presses are
    // numbers that count in this list, so it must match the tabs that are shown.
    context.nav.clear();
    context.nav_titles.clear();
    context.nav_idx = 1;
    for (const Page* page : pages_unordered) {
        if (page->is_in_nav && !page->is_in_nav(player, context)) continue;
        context.nav.push_back(page->name);
        context.nav_titles.push_back(page->title);
        if (page->name == context.page) context.nav_idx = static_cast<int>(context.nav.size());
    }

    // The current page comes first, then the page that stands in for missing ones.
    for (const std::string& name : {context.page, std::string(MISSING_PAGE)})
        if (const auto page = pages.find(name); page != pages.end()) return page->second.get(player, context);

    const std::string missing = "[tabform] Couldn't find " + quote(context.page);
    const std::string home = get_homepage_name(player);
    // Without this case, a homepage that isn't registered would end in the exception below.
    if (context.page == home) {
        engine_.log.info(missing + ", which is also the old page");
        return {};
    }
    engine_.log.info(missing + " so switching to homepage");
    if (!pages.contains(home)) throw std::logic_error("[tabform] Invalid homepage");
    context.page = home;
    // Goes only one level deep, as `home` is known to be registered. For an unknown "test:gone"
    // with the homepage "test:b", this returns the form of "test:b" without calling its
    // `on_enter`.
    return get_formspec(player, context);
}

void TabForm::set_player_inventory_formspec(Player& player, Context* context) {
    player.inventory_form = get_formspec(player, context != nullptr ? *context : get_or_create_context(player));
}

void TabForm::set_page(Player& player, const std::string& page) {
    Context& context = get_or_create_context(player);
    // The old page hears of leaving while `context.page` still names it, and the new one is
    // entered after the change. The form is built last, so it can show what both callbacks did to
    // the context.
    if (const auto old = pages.find(context.page); old != pages.end() && old->second.on_leave)
        old->second.on_leave(player, context);
    context.page = page;
    if (const auto now = pages.find(context.page); now != pages.end() && now->second.on_enter)
        now->second.on_enter(player, context);
    set_player_inventory_formspec(player, &context);
}

std::string TabForm::get_nav_fs(const std::vector<std::string>& titles, int current) const {
    if (titles.size() < 2) return {};
    // Titles are joined as they are, so a comma inside one must already be escaped, or it would
    // begin another tab.
    return fmt::format("tab_header[0,0;{};{};{};true;false]", TABS, fmt::join(titles, ","), current);
}

std::string TabForm::player_inventory() const { return default_.player_slots(1.85, 3); }

bool TabForm::receive_fields(Player& player, const std::string& form, const Fields& fields) {
    // The empty name stands for the inventory form; other forms are none of this class's business.
    if (!form.empty() || !enabled) return false;
    Context* const found = contexts.find(player.name());
    // Without a context there is no list of tabs to judge the fields by, so the player just gets a
    // form.
    if (!found) {
        set_player_inventory_formspec(player);
        return false;
    }
    Context& context = *found;
    // Fields that are sent along with a tab don't reach the page.
    if (const auto tab = fields.find(TABS); tab != fields.end()) {
        // Text that isn't a number becomes 0, which the range check refuses, just as it refuses 3
        // when there are two tabs.
        const int number = parse_int(tab->second).value_or(0);
        if (number < 1 || number > static_cast<int>(context.nav.size())) return false;
        // A copy, as `set_page` fills `nav` anew.
        const std::string page = context.nav[static_cast<std::size_t>(number - 1)];
        if (pages.contains(page)) set_page(player, page);
        return false;
    }
    const auto page = pages.find(context.page);
    return page != pages.end() && page->second.on_player_receive_fields &&
           page->second.on_player_receive_fields(player, context, fields);
}

}  // namespace hearthvale
