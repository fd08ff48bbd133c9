/*
 * Keeps two HUD flags of each connected player in line with what he carries and whether he is
 * creative. The flags are worked out anew when he joins, when he uses the kit and at a fixed
 * interval, each time through `update_hud_flags`.
 */
#include "engine/base/jobs.h"
#include "engine/content/registry.h"
#include "engine/engine.h"
#include "engine/objects/players.h"
#include "engine/play/rules.h"
#include "mods/map/map.h"

namespace hearthvale {
namespace {

constexpr const char* KIT = "map:mapping_kit";
// Seconds. A kit that is gained or lost changes the flags after about this time at the latest.
constexpr double UPDATE_INTERVAL = 5.3;

}  // namespace

Minimap::Minimap(Engine& engine)
    : update_hud_flags([&engine](Player& player) {
          const bool creative = engine.rules.is_creative(player.name());
          player.hud_flags["minimap"] = creative || player.items().contains("main", KIT);
          player.hud_flags["minimap_radar"] = creative;
      }),
      engine_(engine) {
    ItemDef kit;
    kit.description = translate("Mapping Kit") + "\n" + translate("Use with 'Minimap' key");
    kit.inventory_image = "map_mapping_kit.png";
    kit.stack_max = 1;
    kit.groups = {{"flammable", 3}};
    kit.on_use = [this](const ItemStack&, Actor user, const Pointed&) {
        if (Player* player = user.player()) update_hud_flags(*player);
        return std::optional<ItemStack>();
    };
    engine.content.register_craftitem(KIT, kit);

    // This callback and the jobs hold `this`, so the Minimap must stay at its address as long as
    // the engine can call them.
    engine.players.on_join.add([this](Player& player) { update_hud_flags(player); });
    engine.jobs.after(UPDATE_INTERVAL, [this] { update_all(); });
}

void Minimap::update_all() {
    for (Player* player : engine_.players.connected()) update_hud_flags(*player);
    // The job books its own successor; without this line the updates would end after the first.
    engine_.jobs.after(UPDATE_INTERVAL, [this] { update_all(); });
}

}  // namespace hearthvale
