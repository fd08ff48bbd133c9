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
    std::string dented_side;  // the side of the node at which the wheel tracks end
    std::string edges;        // the strips between the road's surface and the ground
};

// Building materials and furniture of villages, and machines at which players work: threshing floors, hand mills,
// anvils and wells.
class Cottages {
public:
    Cottages(Engine& engine, Default& default_, Stairs& stairs);

    // The product of a hand mill, by the name of the item that is ground. The product may have a count, as in
    // "farming:flour 2".
    std::map<std::string, std::string> handmill_product{{"farming:seed_wheat", "farming:flour"}};
    // One turn of a hand mill grinds 1 item plus a random number between these two, as far as it has them.
    int handmill_min_per_turn = 0, handmill_max_per_turn = 20;
    // Tools that can't be repaired on an anvil, with the message for players who try.
    std::map<std::string, std::string> forbid_repair;
    double water_fill_time = 10;  // seconds that a well needs to fill a bucket

    // Registers a sloped roof, a connector, which is a sloped roof with a full lower half, and a flat roof.
    void register_roof(const std::string& material, const std::vector<Tile>& tiles);
    // Registers a hatch, which lies flat or stands upright.
    void register_hatch(const std::string& name, const std::string& description, const std::string& texture);
    // Registers a piece of dirt road. Sets those properties in `def` that all pieces of dirt road share.
    void register_feldweg_node(const std::string& name, ItemDef def);
    // Registers the level pieces of a dirt road that are drawn with models.
    void register_nodes_mesh(const RoadGround& ground, bool with_45_degrees);
    // Registers the two slopes of a dirt road.
    void register_nodes_slope(const RoadGround& ground);

    // Handles a right click on a bench. The player sits down, or gets up if he is sitting.
    void sit_on_bench(Pos pos, Node node, Actor clicker);
    // Handles a right click on a mat or on one half of a bed. The player sits down. If he is sitting, he lies down
    // where there is room for it, else he gets up. If he is lying, he gets up.
    void sleep_in_bed(Pos pos, Node node, Actor clicker);

    // Whether a player may use a machine. It belongs to the player who has placed it, and he may share it with
    // everybody. Machines without an owner, as in villages, are open to all.
    bool player_can_use(Pos pos, Actor player) const;
    // Whether a player may dig a machine. If it has an owner, nobody else may dig it, even when it is shared.
    bool player_can_dig(Pos pos, Actor digger) const;
    // Handles the button "Public?" in the form of a machine, with which its owner shares it or stops sharing it.
    // `thing` is the name of the machine in messages.
    void switch_public(Pos pos, const Fields& fields, Actor sender, const std::string& thing) const;
    // Sets the form of a machine to `form`, with the owner's name added.
    void set_form_with_owner(Pos pos, const std::string& form) const;

    // Draws elements on a player's screen for two seconds.
    void show_briefly(Player& player, const std::vector<HudElement>& elements) const;

    Engine& engine;
    Default& default_;
    Stairs& stairs;
};

}  // namespace hearthvale
