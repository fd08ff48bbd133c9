#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/content/registry.h"
#include "mods/default/sounds.h"

namespace hearthvale {

// Textures that many pieces share.
inline constexpr const char* PLANKS = "cottages_minimal_wood.png";
inline constexpr const char* FURNITURE = "default_wood.png";
inline constexpr const char* STRAW = "farming_straw.png";
inline constexpr const char* BALE = "cottages_oldstone_straw_bale.png";

inline constexpr Cuboid BALE_BOX{-0.45, -0.5, -0.45, 0.45, 0.45, 0.45};

// What most pieces are: taken apart by nearly any tool, or by hand.
inline constexpr const char* LIGHT_WORK = "snappy 2, choppy 2, oddly_breakable_by_hand 2";

// Straw and hay, at which the pitchfork is good.
inline constexpr const char* HAY = "hay 3, snappy 2, oddly_breakable_by_hand 2, flammable 3";

// A row of a table of nodes. Those with boxes let light in.
struct Piece {
    std::string name;  // without "cottages:"
    std::string description;
    std::vector<Tile> tiles;
    std::vector<Cuboid> boxes;      // left out: a full block
    std::optional<Cuboid> outline;  // what is pointed at, where it isn't the boxes
    std::optional<Cuboid> body;     // what stops bodies, where it isn't the boxes
    const char* groups = LIGHT_WORK;
    SoundBuilder sounds = nullptr;
    std::optional<bool> turns = {};  // to who places it; left out, those with boxes do
    std::string state_of = {};       // the piece of which it is another state: that one is what players carry
    std::function<void(Pos, Node, Actor clicker)> on_rightclick = {};

    std::string full_name() const { return "cottages:" + name; }
    ItemDef def() const;
};

void register_pieces(Registry& content, std::span<const Piece> pieces);

}  // namespace hearthvale
