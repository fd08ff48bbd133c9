// Functions that threshing floors, hand mills, anvils and wells share. Barrels use `form_label` too.
#include "engine/base/jobs.h"
#include "engine/engine.h"
#include "engine/objects/objects.h"
#include "engine/objects/player.h"
#include "engine/play/chat.h"
#include "engine/world/map.h"
#include "mods/cottages/cottages.h"
#include "mods/cottages/modules.h"

namespace hearthvale {
namespace {

// The number of seconds that `show_briefly` leaves its elements on the screen.
constexpr double OVERLAY_SECONDS = 2;

// A node without metadata reads as an empty text. The checks below therefore treat it as a node
// without an owner.
std::string meta_text(const Map& map, Pos pos, const std::string& key) {
    const NodeMeta* meta = map.find_meta(pos);
    return meta ? meta->text(key) : "";
}

}  // namespace

std::string form_label(const char* place, const char* text) {
    return std::string("label[") + place + ";" + translate(text) + "]";
}

std::string public_button(const char* place) {
    return std::string("exit_button[") + place + ";1.8,0.6;public;" + translate("Public?") + "]";
}

// Without an owner the machine is open to everybody. Otherwise the player must be the owner, or
// the owner must have shared it. Only the exact text "public" counts as shared, and a null actor
// is refused.
bool Cottages::player_can_use(Pos pos, Actor player) const {
    const std::string owner = meta_text(engine.map, pos, "owner");
    return player && (owner.empty() || owner == player.name() || meta_text(engine.map, pos, "public") == "public");
}

// This ignores the "public" mark, so sharing a machine lets others use it but not dig it.
bool Cottages::player_can_dig(Pos pos, Actor digger) const {
    const std::string owner = meta_text(engine.map, pos, "owner");
    return digger && (owner.empty() || owner == digger.name());
}

// Does nothing unless the owner sent the form and the fields contain "public", the name of the
// button from `public_button`. `thing` becomes part of the texts before they are translated, so
// translations need one entry for each kind of machine.
void Cottages::switch_public(Pos pos, const Fields& fields, Actor sender, const std::string& thing) const {
    NodeMeta& meta = engine.map.meta(pos);
    const std::string owner = meta.text("owner");
    if (!sender || sender.name() != owner || !fields.contains("public")) return;
    // Each press flips the mark: "public" becomes an empty text, and anything else becomes
    // "public".
    const bool shared = meta.text("public") != "public";
    meta.set("public", shared ? "public" : "");
    meta.set("infotext", translate((shared ? "Public " : "Private ") + thing + " (owned by @1)", {owner}));
    engine.chat.send(
        owner, translate("Your " + thing +
                         (shared ? " can now be used by other players as well." : " can only be used by yourself.")));
}

// The name is written into the stored form, so "owner" must be set before this call, and a later
// change of owner needs another call. It is escaped because it could contain characters that have
// a meaning in a form.
void Cottages::set_form_with_owner(Pos pos, const std::string& form) const {
    const std::string owner = escape_form(meta_text(engine.map, pos, "owner"));
    engine.map.meta(pos).set("formspec", form + "label[3,0;" + translate("Owner: @1", {owner}) + "]");
}

void Cottages::show_briefly(Player& player, const std::vector<HudElement>& elements) const {
    std::vector<int> shown;
    for (const HudElement& element : elements) shown.push_back(player.add_hud(element));
    // The job keeps the id instead of the reference, because the player may leave before the time
    // is up. The lookup then finds nobody and there is nothing to remove.
    engine.jobs.after(OVERLAY_SECONDS, [this, id = player.id(), shown] {
        if (Player* still_here = engine.objects.player(id))
            for (const int element : shown) still_here->remove_hud(element);
    });
}

}  // namespace hearthvale
