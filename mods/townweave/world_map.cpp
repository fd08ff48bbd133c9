#include "mods/townweave/world_map.h"

#include <fmt/format.h>

#include <cmath>
#include <numbers>

#include "engine/objects/player.h"
#include "mods/buildplan/preview.h"
#include "mods/townweave/form_parts.h"
#include "mods/townweave/townweave.h"

namespace hearthvale {
namespace {

// Form units per node. The map is a square with a side of 10 form units.
constexpr double SCALE = 10.0 / (2 * MAP_RANGE);

// The surface of the land is stored for tiles with this many nodes a side.
constexpr int TILE = 80;
constexpr int USUAL = 26;  // the index of the most frequent node in a tile that is stored as a table

std::string land(const TownWeave& townweave, const Registry& content, const Vec& player) {
    constexpr int FAR = MAP_RANGE / TILE;
    constexpr double SIZE = 1.25 * TILE * SCALE;
    const int here_x = static_cast<int>(std::floor(player.x / TILE)),
              here_z = static_cast<int>(std::floor(player.z / TILE));
    std::string text;
    for (int x = here_x - FAR; x <= here_x + FAR; ++x)
        for (int z = here_z - FAR; z <= here_z + FAR; ++z) {
            const Value& tile = townweave.tw_generated_map[x][z];
            const auto id = tile.is_table() ? tile[USUAL].number() : tile.number();
            if (!id || !fits<NodeId>(*id) || *id >= static_cast<double>(content.node_count())) continue;
            text += draw_tile(content.find(content.name(static_cast<NodeId>(*id))), "",
                              SCALE * (TILE * x - player.x + MAP_RANGE) + 0.5,
                              SCALE * (MAP_RANGE - TILE * z + player.z) - 0.5, SIZE, SIZE);
        }
    return text;
}

// Returns the picture of an arrow that points where the player looks. There are pictures for a quarter of the circle,
// in steps of 10 degrees; the rest are turned.
std::string arrow(double yaw) {
    const double angle = std::fmod(std::fmod(yaw * 180 / std::numbers::pi, 360) + 360, 360);
    const int quarter = (static_cast<int>(angle / 90) + 1) % 4 * 90, step = static_cast<int>(std::fmod(angle, 90) / 10);
    return fmt::format("d{}.png^[transformFY{}", 10 * step, quarter == 0 ? "" : "R" + std::to_string(quarter));
}

}  // namespace

std::string map_of_world(const TownWeave& townweave, const Registry& content, const Player& player) {
    const Vec here = player.position();
    std::string text = "size[14.4,10]" + draw_tile(nullptr, townweave.config.MAP_BACKGROUND_IMAGE, 0, 0, 10, 10) +
                       label(10, 10, "x axis") + label(0, 0, "z axis") + label(0, 10, "|") + label(0.2, 10, "->") +
                       land(townweave, content, here);

    std::vector<std::string> shown;
    for (const VillageSummary* village : townweave.villages.by_number()) {
        const VillageType* type = townweave.types.find(village->village_type);
        const double x = village->vx - here.x, z = village->vz - here.z, half = village->vs / 2.0;
        if (type == nullptr || type->texture.empty() || std::abs(x) >= MAP_RANGE || std::abs(z) >= MAP_RANGE) continue;
        const double left = SCALE * (x - half + MAP_RANGE), top = SCALE * (MAP_RANGE - z - half),
                     size = SCALE * 2 * village->vs;
        const std::string nr = std::to_string(village->nr);
        text += label(left, top, nr) + draw_tile(nullptr, type->texture, left, top, 1.25 * size, size);
        shown.push_back(nr + ". " + village->shown_name());
    }
    text += draw_tile(nullptr, arrow(player.yaw()), 4.95, 4.85, 0.4, 0.4) + label(10, -0.4, "Village types:");

    constexpr double LINE = 0.45, BOTTOM = 10.5;
    double y = 0.05;
    for (const std::string& name : townweave.buildings.village_types()) {
        text += label(10.5, y, name) + draw_tile(nullptr, townweave.types.find(name)->texture, 10, y + 0.1, 0.4, 0.4);
        y += LINE;
    }
    y += LINE;
    text += label(10, y, translate("Villages shown on this map") + " : ");
    for (const std::string& village : shown)
        if ((y += LINE) < BOTTOM) text += label(10, y, village);
    return text;
}

}  // namespace hearthvale
