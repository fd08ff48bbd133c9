#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/content/registry.h"
#include "mods/default/sounds.h"
#include "mods/player_api/rest.h"

namespace hearthvale {

// Textures that many pieces share.
inline constexpr const char* PLANKS = "cottages_minimal_wood.png";
inline constexpr const char* FURNITURE = "default_wood.png";
inline constexpr const char* STRAW = "farming_straw.png";
inline constexpr const char* BALE = "cottages_oldstone_straw_bale.png";

inline constexpr Cuboid BALE_BOX{-0.45, -0.5, -0.45, 0.45, 0.45, 0.45};

// The groups of most pieces. Any tool digs them, and so does the bare hand.
inline constexpr const char* LIGHT_WORK = "snappy 2, choppy 2, oddly_breakable_by_hand 2";

// The groups of straw and hay, which are dug fastest with a pitchfork.
inline constexpr const char* HAY = "hay 3, snappy 2, oddly_breakable_by_hand 2, flammable 3";

// The properties in which most nodes of this package differ. `def` makes the definition of the node from them. Light
// passes through pieces that have boxes.
struct Piece {
    std::string name;  // without the prefix "cottages:"
    std::string description;
    std::vector<Tile> tiles;
    std::vector<Cuboid> boxes;      // empty for a full cube or a model
    std::optional<Cuboid> outline;  // the selection box, when it differs from the boxes
    std::vector<Cuboid> body;       // the collision boxes, when they differ from the boxes
    const char* groups = LIGHT_WORK;
    SoundBuilder sounds = nullptr;
    std::optional<bool> turns = {};  // whether it faces the player who places it; by default, only pieces with boxes do
    std::string state_of = {};       // the piece of which this is another state; digging yields that one
    std::function<void(Pos, Node, Actor clicker)> on_rightclick = {};
    Rest rest = {};  // how villagers rest on it; `def` leaves it out, so `register_seats` sets it

    std::string full_name() const { return "cottages:" + name; }
    ItemDef def() const;
};

void register_pieces(Registry& content, std::span<const Piece> pieces);

}  // namespace hearthvale
