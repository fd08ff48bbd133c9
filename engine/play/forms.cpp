#include "engine/play/forms.h"

#include <algorithm>

namespace hearthvale {
namespace {

// Room for the longest book, and for what a careless package asks for.
constexpr std::size_t LONGEST_FIELD = 64 * 1024;
constexpr std::size_t MOST_FIELDS = 1000;

bool readable(const Fields& fields) {
    return fields.size() <= MOST_FIELDS && std::all_of(fields.begin(), fields.end(), [](const auto& field) {
               return field.first.size() + field.second.size() <= LONGEST_FIELD && valid_utf8(field.first) &&
                      valid_utf8(field.second);
           });
}

// The form of a node, in which ${key} stands for the node's text under that key. In player text the
// sign is escaped.
std::string filled(const std::string& form, const NodeMeta& meta) {
    std::string text;
    std::size_t done = 0;
    for (std::size_t at = 0; (at = form.find("${", at)) != std::string::npos; at += 2) {
        const std::size_t end = form.find('}', at);
        if (end == std::string::npos || (at > 0 && form[at - 1] == '\\')) continue;
        text += form.substr(done, at - done) + escape_form(meta.text(form.substr(at + 2, end - at - 2)));
        done = end + 1;
    }
    return text + form.substr(done);
}

}  // namespace

int clicked_row(const std::string& sent) {
    const std::vector<std::string> parts = split(sent, ':');
    return parts.size() == 3 && parts[0] == "click" ? std::max(0, parse_int(parts[1]).value_or(0)) : 0;
}

Forms::Forms(Players& players, Map& map, Registry& content, Feed& feed)
    : players_(players), map_(map), content_(content), feed_(feed), open_(players) {
    players_.has_left.add([this](const std::string& name) {
        std::erase_if(detached_, [&](const auto& entry) { return entry.second->owner == name; });
    });
}

void Forms::open(const std::string& player, Open form) {
    const Player* const reader = players_.find(player);
    if (!reader) return;
    feed_.add(FormEvent{player, form.name});
    open_[*reader] = std::move(form);
    ++shown_;
}

void Forms::show(const std::string& player, const std::string& form, const std::string& text, OnFields on_fields) {
    open(player, {form, text, {}, std::move(on_fields)});
}

bool Forms::show_node_form(Player& player, Pos pos) {
    const NodeMeta* meta = map_.find_meta(pos);
    if (!meta || meta->text("formspec").empty()) return false;
    open(player.name(), {position_text(pos), {}, pos, {}});
    return true;
}

void Forms::close(const std::string& player, const std::string& form) {
    const Open* const open = open_.find(player);
    if (!open || open->name != form) return;
    open_.take(player);
    feed_.add(CloseEvent{player, form});
}

const Forms::Open* Forms::open(const std::string& player) {
    Open* const form = open_.find(player);
    if (form && form->node)
        if (const NodeMeta* meta = map_.find_meta(*form->node)) form->text = filled(meta->text("formspec"), *meta);
    return form;
}

void Forms::submit(Player& player, Fields fields) {
    if (!readable(fields)) return feed_.chat(player.name(), translate("That is too long, or no readable text."));
    for (auto& [name, text] : fields) text = readable_text(text);
    const Open* const open = open_.find(player.name());
    const Open form = open ? *open : Open{};
    // Closed first, since the answer may open the next one.
    if (fields.contains("quit")) open_.take(player.name());
    if (form.on_fields) return form.on_fields(player, fields);
    if (!form.node) {
        on_receive_fields.newest_first(player, form.name, fields);
        return;
    }
    const ItemDef& def = map_.def(*form.node);
    if (def.on_receive_fields) def.on_receive_fields(*form.node, form.name, fields, player);
}

DetachedInventory& Forms::detached(const std::string& name) {
    auto& inventory = detached_[name];
    if (!inventory) inventory = std::make_unique<DetachedInventory>(content_);
    return *inventory;
}

DetachedInventory* Forms::find_detached(const std::string& name) {
    const auto it = detached_.find(name);
    return it == detached_.end() ? nullptr : it->second.get();
}

}  // namespace hearthvale
