#include "engine/base/jobs.h"
#include "engine/content/registry.h"
#include "engine/play/building.h"
#include "engine/play/chat.h"
#include "mods/creative/creative.h"

namespace hearthvale {
namespace {

// Returns a hand that digs everything in a moment: its level is high, and digging times are divided by the difference
// to the level of the node.
ToolCapabilities creative_hand() {
    constexpr double TIME = 42;
    constexpr int LEVEL = 256;
    ToolCapabilities hand{.full_punch_interval = 0.5, .max_drop_level = 3, .damage_groups = {{"fleshy", 10}}};
    for (const char* group : {"crumbly", "cracky", "snappy", "choppy", "oddly_breakable_by_hand"})
        hand.groupcaps[group] = {.times = {{1, TIME}, {2, TIME}, {3, TIME}}, .uses = 0, .maxlevel = LEVEL};
    hand.groupcaps["dig_immediate"] = {.times = {{2, TIME}, {3, 0}}, .uses = 0, .maxlevel = LEVEL};
    return hand;
}

}  // namespace

Creative::Creative(Engine& engine, TabForm& tabform) : engine_(engine), tabform_(tabform) {
    // `on_grant` and `on_revoke` are called before the change takes effect, so the form is refreshed a step later.
    const auto refresh_soon = [this](const std::string& player) {
        engine_.jobs.after(0, [this, player] { refresh(player); });
    };
    engine.privileges.add("creative", {.description = translate("Allow player to use creative inventory"),
                                       .give_to_singleplayer = false,
                                       .give_to_admin = false,
                                       .on_grant = refresh_soon,
                                       .on_revoke = refresh_soon});
    engine.rules.is_creative.replace([&engine](auto former) {
        return [&engine, former](const std::string& player) {
            return engine.privileges.has(player, "creative") || former(player);
        };
    });
    other_hand_.range = 10;
    other_hand_.tool_capabilities = creative_hand();
    change_hand();
    engine.settings.on_change.add([this] { change_hand(); });

    engine.building.on_node_placed.add([&engine](Pos, Node, Actor placer, Node, const ItemStack&, const Pointed&) {
        return placer.is_player() && engine.rules.is_creative(placer.name());
    });
    // A creative player only gets the drops that he doesn't carry yet. The others are lost, since he can take them from
    // the catalogue at any time.
    engine.rules.handle_node_drops.replace([&engine](auto former) {
        return [&engine, former](Pos pos, const std::vector<ItemStack>& drops, Actor digger) {
            Inventory* inventory = digger.inventory();
            if (!digger.is_player() || !inventory || !engine.rules.is_creative(digger.name()))
                return former(pos, drops, digger);
            for (const ItemStack& stack : drops)
                if (!inventory->contains("main", stack, true)) inventory->add("main", stack);
        };
    });

    register_catalogue();
}

bool Creative::is_enabled_for(const std::string& player) const { return engine_.rules.is_creative(player); }

void Creative::change_hand() {
    if (creative_world_ == engine_.rules.is_creative("")) return;
    creative_world_ = !creative_world_;
    engine_.content.override_item("", [this](ItemDef& hand) {
        std::swap(hand.range, other_hand_.range);
        std::swap(hand.tool_capabilities, other_hand_.tool_capabilities);
    });
    for (const Player* player : engine_.players.connected()) refresh(player->name());
}

void Creative::refresh(const std::string& name) {
    Player* player = engine_.players.find(name);
    if (!player) return;
    if (tabform_.get_page(*player).starts_with("creative:"))
        tabform_.set_page(*player, tabform_.get_homepage_name(*player));
    else
        tabform_.set_player_inventory_formspec(*player);
}

}  // namespace hearthvale
