/*
 * Builds the creative catalogue as pages of the inventory form. A page is made in two steps: the
 * items that match the player's filter are put into his own detached inventory, and then a form is
 * written that shows 48 of them from start_i on. Buttons come back as fields, which change the
 * filter or start_i in his record, after which the form is built again. The list is rebuilt only
 * if the items, the filter or the inventory changed, which old_content and old_filter tell.
 */
#include <fmt/format.h>

#include <algorithm>

#include "engine/base/log.h"
#include "engine/content/registry.h"
#include "engine/objects/player.h"
#include "engine/play/forms.h"
#include "engine/play/rules.h"
#include "mods/creative/creative.h"

namespace hearthvale {
namespace {

constexpr int PAGE = 48;  // 16 columns, 3 rows
constexpr int NO_MATCH = 999;

std::string inventory_name(const std::string& player) { return "creative_" + player; }

// Returns how much longer `text` is than `filter`, so 0 is the best match, or NO_MATCH when `text` doesn't contain it.
// With an empty filter, all texts match equally well.
int match(const std::string& text, const std::string& filter) {
    if (filter.empty()) return 0;
    if (text.find(filter) == std::string::npos) return NO_MATCH;
    return static_cast<int>(std::min<std::size_t>(text.size() - filter.size(), NO_MATCH));
}

// Returns the y coordinate of the page buttons. If `size`, the beginning of the form, gives the size of the window in
// whole numbers, they are at its lower edge, otherwise at a height that only depends on the form's version.
double page_buttons_y(const std::string& size) {
    // Takes the text from `start` to the next bracket apart at the commas: "size[20.5,7]" gives
    // "20.5" and "7".
    const auto number_after = [&](std::string_view start) {
        const std::size_t at = size.find(start);
        return at == std::string::npos
                   ? std::vector<std::string>{}
                   : split(size.substr(at + start.size(), size.find(']', at) - at - start.size()), ',');
    };
    const auto window = number_after("size["), version = number_after("version[");
    // A size of 8,8 puts the buttons at 7, one less than the height. The width of the catalogue's
    // own form, 20.5, isn't whole, so there the version decides.
    if (window.size() >= 2 && parse_int(window[0]) && parse_int(window[1])) return *parse_int(window[1]) - 1;
    return !version.empty() && parse_int(version[0]).value_or(1) > 1 ? 7 : 8.4;
}

std::string page_buttons(const TabForm::Context& context, const std::string& size) {
    if (context.nav.size() < 2) return {};
    const double y = page_buttons_y(size);
    std::string form;
    for (std::size_t i = 0; i < context.nav.size(); ++i) {
        const std::string& page = context.nav[i];
        // nav_idx counts from 1. The style has to come before the button it applies to.
        if (static_cast<int>(i) + 1 == context.nav_idx)
            form += fmt::format("style[{};font=bold;background_color=#676767]", page);
        form += fmt::format("button[{},{};2,1;{};{}]", 0.375 + 2.0 * static_cast<double>(i), y, page,
                            context.nav_titles[i]);
    }
    return form;
}

}  // namespace

void Creative::register_catalogue() {
    DetachedInventory& trash = engine_.forms.detached("trash");
    trash.inventory.set_size("main", 1);
    // Empties the slot as soon as something arrives, so the next stack finds room in the only
    // slot.
    trash.on_put = [&trash](const StackMove& move) { trash.inventory.set(move.to, move.to_slot, {}); };

    // Items are sorted when all packages are loaded, so the three lists are still empty when their
    // tabs are registered below. The tabs refer to the lists themselves and see them filled later.
    engine_.content.on_packages_loaded.add([this] { sort_items(); });
    register_tab("all", translate("All"), engine_.content.names());
    register_tab("nodes", translate("Blocks"), nodes_);
    register_tab("tools", translate("Tools"), tools_);
    register_tab("craftitems", translate("Items"), craftitems_);

    // Players who aren't creative still get the homepage that was set before.
    tabform_.get_homepage_name.replace([this](auto former) {
        return [this, former](const Player& player) {
            return is_enabled_for(player.name()) ? "creative:all" : former(player);
        };
    });
    // The former function isn't called: this one lays out the forms of all pages, with the page's
    // content last.
    tabform_.make_formspec.replace([this](auto) {
        return [this](const Player&, const TabForm::Context& context, const std::string& content, bool show_inv,
                      const std::string& given) {
            const std::string size = given.empty() ? "size[8,8]" : given;
            return size + page_buttons(context, size) + (show_inv ? tabform_.player_inventory() : "") + content;
        };
    });
    engine_.forms.on_receive_fields.add([this](Player& player, const std::string& form, const Fields& fields) {
        const TabForm::Context* const context = tabform_.contexts.find(player.name());
        if (!form.empty() || !tabform_.enabled || !context) return false;
        // Only pages that were offered to the player count, so that he can't open the catalogue without being creative.
        const std::vector<std::string>& offered = context->nav;
        const auto page =
            std::find_if(offered.begin(), offered.end(), [&](const auto& name) { return fields.contains(name); });
        if (page != offered.end()) tabform_.set_page(player, std::string(*page));
        return false;  // the page receives the fields too
    });
}

// Groups can say to which page an item belongs, whatever it is registered as.
void Creative::sort_items() {
    const Registry& content = engine_.content;
    for (const std::string& name : content.names()) {
        const ItemDef& item = content.item(name);
        // A group outweighs the kind: a craftitem with the group tool is listed under the tools
        // and not under the items.
        const bool told = item.group("node") != 0 || item.group("tool") != 0 || item.group("craftitem") != 0;
        const auto belongs = [&](const char* group, ItemKind kind) {
            return told ? item.group(group) != 0 : item.type == kind;
        };
        // An item goes to the first list that fits, even if it has several of the groups. One that
        // fits none is still on the page of all items.
        if (belongs("node", ItemKind::node))
            nodes_.push_back(name);
        else if (belongs("tool", ItemKind::tool))
            tools_.push_back(name);
        else if (belongs("craftitem", ItemKind::craftitem))
            craftitems_.push_back(name);
    }
}

void Creative::register_tab(const std::string& name, const std::string& title, const Items& items) {
    TabForm::Page page;
    page.title = title;
    page.is_in_nav = [this](const Player& player, const TabForm::Context&) { return is_enabled_for(player.name()); };
    // Refers to the caller's list and not to a copy, as its address is also the key under which
    // entries() keeps the prepared entries.
    page.get = [this, &items](const Player& player, const TabForm::Context& context) {
        return page_form(player, context, items);
    };
    // Another list may be shorter, so paging starts over. The filter stays and applies to the new
    // page too.
    page.on_enter = [this](const Player& player, const TabForm::Context&) { catalogue(player).start_i = 0; };
    page.on_player_receive_fields = [this](Player& player, const TabForm::Context&, const Fields& fields) {
        receive_fields(player, fields);
        return false;
    };
    tabform_.register_page("creative:" + name, std::move(page));
}

void Creative::make_inventory(const std::string& player) {
    DetachedInventory& shown = engine_.forms.detached(inventory_name(player));
    shown.owner = player;
    // Allowing 0 items refuses the move: the catalogue gives, but takes nothing in.
    shown.allow_put = shown.allow_move = [](const StackMove&) { return 0; };
    // Asked at each take, so a player who stops being creative gets nothing more, even from a form
    // that is still open.
    shown.allow_take = [this](const StackMove& move) {
        return is_enabled_for(move.player.name()) ? DetachedInventory::ENDLESS : 0;
    };
    shown.on_take = [this](const StackMove& move) {
        engine_.log.action(move.player.name() + " takes " + move.stack.name + " from creative inventory");
    };
}

Creative::Catalogue& Creative::init_creative_inventory(const Player& player) {
    make_inventory(player.name());
    return catalogues_[player.name()] = {};
}

Creative::Catalogue& Creative::catalogue(const Player& player) {
    const auto known = catalogues_.find(player.name());
    if (known == catalogues_.end()) return init_creative_inventory(player);
    if (!engine_.forms.find_detached(inventory_name(player.name()))) {
        make_inventory(player.name());  // the old inventory was removed when the player left
        // The new inventory is empty, so this makes the next update fill it even though the filter
        // is unchanged.
        known->second.old_content = nullptr;
    }
    return known->second;
}

// Returns the entries sorted by name, which is also the order of equally good matches.
const std::vector<Creative::Entry>& Creative::entries(const Items& items) {
    // The entries are prepared once for each list and found by its address. Later changes to the
    // list wouldn't be seen.
    const auto [it, added] = entries_.try_emplace(&items);
    if (!added) return it->second;
    for (const std::string& name : items) {
        const ItemDef& item = engine_.content.item(name);
        if (item.description.empty() || item.group("not_in_creative_inventory") == 1) continue;
        it->second.push_back({name, lower(item.title())});
    }
    std::sort(it->second.begin(), it->second.end(), [](const Entry& a, const Entry& b) { return a.name < b.name; });
    return it->second;
}

void Creative::update_creative_inventory(const Player& player, const Items& items) {
    Catalogue& record = catalogue(player);
    if (record.old_content == &items && record.old_filter == record.filter) return;
    record.old_content = &items;
    record.old_filter = record.filter;

    std::vector<std::pair<int, const Entry*>> found;
    for (const Entry& entry : entries(items)) {
        int value = match(entry.description, record.filter);
        // A value of 0 can't be beaten. Otherwise the name may match better: for "zz", the
        // description "something long" gives 999, but the name test:zz is 5 longer than the
        // filter, so the item counts as 5.
        if (value > 0) value = std::min(value, match(lower(entry.name), record.filter));
        if (value < NO_MATCH) found.emplace_back(value, &entry);
    }
    // Equal values are ordered by the address of the entry. All entries lie in one vector sorted
    // by name, so this is the order of names.
    std::sort(found.begin(), found.end());

    Inventory::List list;
    list.reserve(found.size());
    for (const auto& [_, entry] : found) list.emplace_back(entry->name, 1);
    record.size = static_cast<int>(list.size());
    engine_.forms.detached(inventory_name(player.name())).inventory.set_list("main", std::move(list));
}

std::string Creative::page_form(const Player& player, const TabForm::Context& context, const Items& items) {
    // Has to come first, since it sets the size from which the number of pages is computed.
    update_creative_inventory(player, items);
    const Catalogue& record = catalogue(player);
    // Pages are rounded up: 100 items make 3 pages, as 147 / 48 is 3, while no items are shown as
    // page 1 of 0. The filter is escaped, or a bracket typed by the player would end the field.
    const std::string form = fmt::format(
        "list[{list};0.375,0.375;16,3;{start}]"
        "field[0.375,4.25;6,1;creative_filter;;{filter}]keep_open_on_enter[creative_filter]"
        "image_button[6.625,4.25;1,1;creative_search_icon.png;creative_search;]"
        "image_button[7.875,4.25;1,1;creative_clear_icon.png;creative_clear;]"
        "image[12.875,4.25;1,1;creative_trash_icon.png]list[detached:trash;main;12.875,4.25;1,1;]"
        "image_button[15.375,4.25;1,1;creative_prev_icon.png;creative_prev;]"
        "label[16.75,4.75;{yellow}{page}{white} / {pages}]"
        "image_button[19.125,4.25;1,1;creative_next_icon.png;creative_next;]"
        "list[player;main;0.375,5.625;8,1;]exit_button[17.125,5.625;3,1;;{quit}]"
        "quick_move[{list}]quick_move[player;main]quick_move[detached:trash;main]",
        fmt::arg("list", "detached:" + inventory_name(player.name()) + ";main"), fmt::arg("start", record.start_i),
        fmt::arg("filter", escape_form(record.filter)), fmt::arg("yellow", "\x1b(#FFFF00)"),
        fmt::arg("page", record.start_i / PAGE + 1), fmt::arg("white", "\x1b(#FFFFFF)"),
        fmt::arg("pages", (record.size + PAGE - 1) / PAGE), fmt::arg("quit", translate("QUIT")));
    // The form has its own list of the player's slots, so the usual inventory is left out.
    return tabform_.make_formspec(player, context, form + formspec_add, false,
                                  "version[9]size[20.5,7]position[0.5,0.9]anchor[0.5,1]margin[0,0]");
}

void Creative::receive_fields(Player& player, const Fields& fields) {
    Catalogue& record = catalogue(player);
    if (fields.contains("creative_clear")) {
        record.start_i = 0;
        record.filter.clear();
    } else if (fields.contains("creative_search") || field_text(fields, "enter") == "creative_filter") {
        record.start_i = 0;
        record.filter = lower(field_text(fields, "creative_filter"));
    } else if (fields.contains("quit")) {
        return;
    } else if (fields.contains("creative_prev")) {
        // First item of the last page: for 96 items 95 / 48 * 48 is 48, so a full last page isn't
        // followed by an empty one. For 100 items it is 96, and without items 0.
        const int last = std::max(0, (record.size - 1) / PAGE * PAGE);
        record.start_i = record.start_i >= PAGE ? record.start_i - PAGE : last;
    } else if (fields.contains("creative_next")) {
        record.start_i = record.start_i + PAGE < record.size ? record.start_i + PAGE : 0;
    }
    tabform_.set_player_inventory_formspec(player);
}

}  // namespace hearthvale
