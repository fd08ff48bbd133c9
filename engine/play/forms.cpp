/*
 * Keeps at most one open form per player and passes on the fields that he sends from it. A new
 * form replaces the entry in `open_`, while closing, dying and leaving remove it; after either,
 * `ended` compares the old form with the entry that is there now and decides whether `on_end`
 * runs. The entry therefore has to change before `ended` is called. Detached inventories are kept
 * here too, and go when their owner leaves.
 */
#include "engine/play/forms.h"

#include <fmt/format.h>

#include <algorithm>

namespace hearthvale {
namespace {

// Limits for what players send. They leave room for the longest book and for forms with very many fields.
constexpr std::size_t LONGEST_FIELD = 64 * 1024;
constexpr std::size_t MOST_FIELDS = 1000;

bool readable(const Fields& fields) {
    return fields.size() <= MOST_FIELDS && std::all_of(fields.begin(), fields.end(), [](const auto& field) {
               // The limit holds for the name and the text of a field together.
               return field.first.size() + field.second.size() <= LONGEST_FIELD && valid_utf8(field.first) &&
                      valid_utf8(field.second);
           });
}

// Returns the form of a node with each ${key} replaced by the text that the node's metadata has under that key. In text
// of players, "${" is escaped and therefore stays as it is.
std::string filled(const std::string& form, const NodeMeta& meta) {
    std::string text;
    std::size_t done = 0;
    // The search runs over `form` and not over the result, so a "${" within an inserted text isn't
    // replaced. With "a${x}b" and "hi" stored under x, `at` is 1 and `end` is 4; the result is
    // "a", "hi" and the rest from 5, "b".
    for (std::size_t at = 0; (at = form.find("${", at)) != std::string::npos; at += 2) {
        const std::size_t end = form.find('}', at);
        if (end == std::string::npos || (at > 0 && form[at - 1] == '\\')) continue;
        text += form.substr(done, at - done) + escape_form(meta.text(form.substr(at + 2, end - at - 2)));
        done = end + 1;
    }
    return text + form.substr(done);
}

}  // namespace

const std::string& field_text(const Fields& fields, const std::string& name) {
    // Static, since the returned reference has to outlive the call.
    static const std::string none;
    const auto field = fields.find(name);
    return field == fields.end() ? none : field->second;
}

int clicked_row(const Fields& fields, const std::string& table) {
    const std::vector<std::string> parts = split(field_text(fields, table), ':');
    // "click:3:2" gives 3. A negative row becomes 0, the same as no click.
    return parts.size() == 3 && parts[0] == "click" ? std::max(0, parse_int(parts[1]).value_or(0)) : 0;
}

std::string hidden_field(std::string_view name, std::string_view caption, std::string_view value) {
    return fmt::format("field[-10,-10;0.1,0.1;{};{};{}]", name, caption, escape_form(value));
}

Forms::Forms(Players& players, Map& map, Registry& content, Feed& feed)
    : players_(players), map_(map), content_(content), feed_(feed) {
    const auto gone = [this](const std::string& reader) {
        // The entry is taken out before `ended` looks for it; otherwise the form would seem to go
        // on and `on_end` wouldn't run.
        if (const auto seen = open_.extract(reader)) ended(reader, seen.mapped());
    };
    // The window needs no event that closes it, since the event of the player's death has already done so.
    players_.on_die.add([gone](Player& dead, const std::string&) { gone(dead.name()); });
    players_.after_leave.add([this, gone](const std::string& name) {
        // The form ends before the inventories are deleted, so its `on_end` can still use them.
        gone(name);
        std::erase_if(detached_, [&](const auto& entry) { return entry.second->owner == name; });
    });
}

void Forms::open(const std::string& player, Open form) {
    if (!players_.find(player)) return ended(player, form);
    feed_.add(FormEvent{player, form.name});
    ++times_opened_;
    // For a player without a form, `former` is an empty one with no `on_end`, so `ended` does
    // nothing.
    const Open former = std::exchange(open_[player], std::move(form));
    ended(player, former);
}

void Forms::ended(const std::string& player, const Open& form) {
    const auto now = open_.find(player);
    const bool goes_on = now != open_.end() && now->second.name == form.name;
    if (form.on_end && !goes_on) form.on_end();
}

void Forms::show(const std::string& player, const std::string& form, const std::string& text, OnFields on_fields,
                 OnEnd on_end) {
    open(player, {form, text, {}, std::move(on_fields), std::move(on_end)});
}

bool Forms::show_node_form(Player& player, Pos pos) {
    const NodeMeta* meta = map_.find_meta(pos);
    if (!meta || meta->text("formspec").empty()) return false;
    // The text stays empty here, since the public `open` fills it from the metadata at each call.
    open(player.name(), {position_text(pos), {}, pos, {}, {}});
    return true;
}

void Forms::close(const std::string& player, const std::string& form) {
    const auto open = open_.find(player);
    if (open == open_.end() || open->second.name != form) return;
    // The extracted entry keeps `on_end` alive while it runs, even when it shows another form.
    const auto closed = open_.extract(open);
    feed_.add(CloseEvent{player, closed.mapped().name});
    ended(player, closed.mapped());
}

const Forms::Open* Forms::open(const std::string& player) {
    const auto it = open_.find(player);
    if (it == open_.end()) return nullptr;
    Open& form = it->second;
    // When the metadata is gone, the text of the last call stays.
    if (form.node)
        if (const NodeMeta* meta = map_.find_meta(*form.node)) form.text = filled(meta->text("formspec"), *meta);
    return &form;
}

void Forms::submit(Player& player, Fields fields) {
    if (!readable(fields)) {
        feed_.chat(player.name(), translate("That is too long, or no readable text."));
        if (!fields.contains("quit")) return;
        fields = {{"quit", "true"}};  // the player has closed his window all the same
    }
    for (auto& [name, text] : fields) text = readable_text(text);
    const auto open = open_.find(player.name());
    // A copy, since `on_fields` may show or close a form and thereby destroy the function that is
    // running. With no open form, the name is "", which stands for the inventory form.
    const Open form = open == open_.end() ? Open{} : open->second;
    if (!fields.contains("quit")) return answer(player, form, fields);
    // The form is closed first, since `answer` may open the next one.
    open_.erase(player.name());
    answer(player, form, fields);
    // Comes after `answer`, so that a form which `answer` shows again under the same name goes on,
    // and the former `on_end` doesn't run.
    ended(player.name(), form);
}

void Forms::answer(Player& player, const Open& form, const Fields& fields) {
    // A form's own callback comes first, then that of the node that stores it; only forms with
    // neither a callback nor a node reach `on_receive_fields`.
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
    // The lookup above has added a null pointer if the name is new.
    if (!inventory) inventory = std::make_unique<DetachedInventory>(content_);
    return *inventory;
}

DetachedInventory* Forms::find_detached(const std::string& name) {
    const auto it = detached_.find(name);
    return it == detached_.end() ? nullptr : it->second.get();
}

}  // namespace hearthvale
