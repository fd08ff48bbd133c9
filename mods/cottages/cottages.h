#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/content/item_def.h"

namespace hearthvale {

class Default;
class Engine;
class Player;
class Stairs;
struct HudElement;

// The ground beside a dirt road, and its textures.
struct RoadGround {
    std::string name;         // is appended to the names of the road's nodes, such as "_snow"
    std::string description;  // is appended to their descriptions, such as " on snow"
    std::string top, bottom, side;
    std::string dented_side;  // the side at which the wheel tracks end
    std::string edges;
};

// Building materials, furniture and work places of villages.
class Cottages {
public:
    Cottages(Engine& engine, Default& default_, Stairs& stairs);

    // The product of a hand mill, by the name of the item that is ground. It may have a count, such as "farming:flour
    // 2".
    std::map<std::string, std::string> handmill_product{{"farming:seed_wheat", "farming:flour"}};
    // One turn of a hand mill grinds one item, and in addition a random number between these two.
    int handmill_min_per_turn = 0, handmill_max_per_turn = 20;
    // Tools that can't be repaired on an anvil, with the message for players who try.
    std::map<std::string, std::string> forbid_repair;
    double water_fill_time = 10;  // seconds that a well needs to fill a bucket

    // Registers a sloped roof, the connector that joins it to a wall, and a flat roof.
    void register_roof(const std::string& material, const std::vector<Tile>& tiles);
    // Registers a hatch, which lies flat or stands upright.
    void register_hatch(const std::string& name, const std::string& description, const std::string& texture);
    // Registers a piece of dirt road. Sets the properties that all these pieces share.
    void register_feldweg_node(const std::string& name, ItemDef def);
    void register_nodes_mesh(const RoadGround& ground, bool with_45_degrees);
    void register_nodes_slope(const RoadGround& ground);

    // Handle a right click on a bench, and on one half of a bed or on a mat. The player sits down, lies down where
    // there is room for it, or gets up.
    void sit_on_bench(Pos pos, Node node, Actor clicker);
    void sleep_in_bed(Pos pos, Node node, Actor clicker);

    // Whether a player may use a work place. It belongs to the player who has placed it, and he may share it with
    // everybody. Work places without an owner, as in villages, are open to all.
    bool player_can_use(Pos pos, Actor player) const;
    // Whether a player may dig a work place. If it has an owner, nobody else may dig it, even when it is shared.
    bool player_can_dig(Pos pos, Actor digger) const;
    // Handles the button "Public?" in the form of a work place, with which its owner shares it or stops sharing it.
    // `thing` is the name of the work place in messages.
    void switch_public(Pos pos, const Fields& fields, Actor sender, const std::string& thing) const;
    // Stores `form` and the owner's name as the form of a work place.
    void show_owner(Pos pos, const std::string& form) const;

    // Draws elements on a player's screen for two seconds.
    void show_briefly(Player& player, const std::vector<HudElement>& elements) const;

    Engine& engine;
    Default& default_;
    Stairs& stairs;
};

}  // namespace hearthvale
