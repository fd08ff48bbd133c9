/*
 * Registers roofs in several materials and two solid blocks for building with slate and reet. For
 * each material, `register_roof` builds a slope, a connector and a flat piece from three shared
 * boxes and hands them to `register_pieces`. The material becomes the end of the node names, so
 * renaming one also changes the names that stored worlds and aliases rely on.
 */
#include "engine/engine.h"
#include "mods/cottages/cottages.h"
#include "mods/cottages/modules.h"
#include "mods/cottages/piece.h"

namespace hearthvale {
namespace {

constexpr const char* SIDES = "default_wood.png";
constexpr const char* TRUNK = "default_tree.png";
constexpr const char* SLATE = "cottages_slate.png";
constexpr const char* REED = "cottages_reet.png";

// The slope joins the lower front quarter and the upper back quarter, which touch only along the
// middle line of the node. The connector has the whole lower half under the same upper quarter,
// which makes it a stair. The flat piece is the lower half alone.
const Cuboid LOWER_HALF{-0.5, -0.5, -0.5, 0.5, 0, 0.5};
const Cuboid LOWER_FRONT{-0.5, -0.5, -0.5, 0.5, 0, 0};
const Cuboid UPPER_BACK{-0.5, 0, 0, 0.5, 0.5, 0.5};

}  // namespace

void Cottages::register_roof(const std::string& material, const std::vector<Tile>& tiles) {
    // `tiles` must not be empty. With a single tile, as for straw, it serves as both top and
    // bottom; wood has the trunk on top and planks below. Only the flat piece uses these two,
    // while the others take the full list.
    const Tile top = tiles.front(), bottom = tiles[tiles.size() > 1 ? 1 : 0];
    register_pieces(engine.content,
                    std::vector<Piece>{
                        {"roof_" + material, "Roof " + material, tiles, {LOWER_FRONT, UPPER_BACK}},
                        {"roof_connector_" + material, "Roof connector " + material, tiles, {LOWER_HALF, UPPER_BACK}},
                        {"roof_flat_" + material, "Roof (flat) " + material, {top, bottom, top}, {LOWER_HALF}},
                    });
}

void register_roofs(Cottages& cottages) {
    const std::vector<Tile> slate{SLATE, SIDES, SLATE, SLATE, SIDES, SLATE};
    cottages.register_roof("straw", {STRAW});
    cottages.register_roof("reet", {REED});
    cottages.register_roof("wood", {TRUNK, SIDES, SIDES, SIDES, SIDES, TRUNK});
    for (const char* painted : {"black", "red", "brown"}) cottages.register_roof(painted, {SIDES});
    cottages.register_roof("slate", slate);

    // Both are full cubes, which do not turn by default. The slate asks for it with `turns`; the
    // reet keeps the default.
    const Piece blocks[] = {
        {.name = "slate_vertical",
         .description = "Vertical Slate",
         .tiles = slate,
         .groups = "cracky 2, stone 1",
         .sounds = node_sound_stone_defaults,
         .turns = true},
        {.name = "reet",
         .description = "Reet for thatching",
         .tiles = {REED},
         .groups = "hay 3, snappy 3, choppy 3, oddly_breakable_by_hand 3, flammable 3",
         .sounds = node_sound_leaves_defaults},
    };
    register_pieces(cottages.engine.content, blocks);
}

}  // namespace hearthvale
