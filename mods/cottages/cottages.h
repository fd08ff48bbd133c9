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

// The ground beside a dirt road.
struct RoadGround {
    std::string name;         // behind the names of its nodes: "_snow"
    std::string description;  // behind theirs: " on snow"
    std::string top, bottom, side;
    std::string dented_side;  // where the ruts run out
    std::string edges;
};

// What villages are built, furnished and worked with.
class Cottages {
public:
    Cottages(Engine& engine, Default& default_, Stairs& stairs);

    // What a hand mill makes of an item: an item with its count, such as "farming:flour 2".
    std::map<std::string, std::string> handmill_product{{"farming:seed_wheat", "farming:flour"}};
    // One turn of it grinds one item, and so many more.
    int handmill_min_per_turn = 0, handmill_max_per_turn = 20;
    // Tools that no anvil repairs, and what their owner is told.
    std::map<std::string, std::string> forbid_repair;
    double water_fill_time = 10;  // seconds in which a well fills a bucket

    // The roof, its connector, which sits on walls, and its flat part.
    void register_roof(const std::string& material, const std::vector<Tile>& tiles);
    // A flap that lies or stands.
    void register_hatch(const std::string& name, const std::string& description, const std::string& texture);
    // A piece of dirt road. What all of them share is set here.
    void register_feldweg_node(const std::string& name, ItemDef def);
    void register_nodes_mesh(const RoadGround& ground, bool with_45_degrees);
    void register_nodes_slope(const RoadGround& ground);

    // What a right click on a bench does, and on half a bed or a mat: sit, lie where there is room, get up.
    void sit_on_bench(Pos pos, Node node, Actor clicker);
    void sleep_in_bed(Pos pos, Node node, Actor clicker);

    // Places to work belong to who has placed them, who may share them with all. One without an owner, as villages
    // have them, serves everybody.
    bool player_can_use(Pos pos, Actor player) const;
    // Whether he may dig it: one that belongs to somebody is dug by nobody else, shared or not.
    bool player_can_dig(Pos pos, Actor digger) const;
    // Answers the button "Public?" in the form of such a place: its owner shares it, or keeps it for himself again.
    void switch_public(Pos pos, const Fields& fields, Actor sender, const std::string& thing) const;
    // The form of such a place with its owner's name.
    void show_owner(Pos pos, const std::string& form) const;

    // Draws something on a player's screen for two seconds.
    void show_briefly(Player& player, const std::vector<HudElement>& elements) const;

    Engine& engine;
    Default& default_;
    Stairs& stairs;
};

}  // namespace hearthvale
