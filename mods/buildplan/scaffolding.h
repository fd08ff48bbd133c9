#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/actor.h"
#include "engine/world/node_meta.h"
#include "mods/buildplan/building_record.h"
#include "mods/buildplan/plot.h"
#include "mods/buildplan/replacements.h"

namespace hearthvale {

class BuildPlan;
class Engine;
class Farming;
struct HandWork;

// Whether a node is part of the scaffolding of a building that players haven't finished.
bool is_scaffolding(const std::string& node);

// Lets players make a building by hand. They right-click its scaffolding: supports that ask for a missing node, and
// markers above nodes that have to be dug away.
class Scaffolding {
public:
    Scaffolding(Engine& engine, const BuildPlan& buildplan, const Farming& farming);

    // A building whose scaffolding is being set up.
    struct Site {
        BuildingRecord building;
        Plot plot;
        ReplacementTable replacements;
        bool keep_ground = false, exact = false;
        std::optional<Pos> project;              // the node that gets the list of needed items
        std::string owner = {};                  // of `project`; may build here
        std::map<std::string, int> needed = {};  // number of each item, counted so far
        int to_dig = 0;                          // nodes that have to be dug away, counted so far
    };
    // Sets up scaffolding wherever a box differs from the plan, over several steps of the game when the box is large.
    // Calls `finished` in the last one.
    void set_up(Site site, Box box, std::function<void()> finished);
    // Whether scaffolding stands in a box, or markers of the project above it. Also true while only a part of the
    // scaffolding has been set up or taken away. `project` is the one with which it was set up.
    bool stands_in(Box box, Pos project) const;
    // Removes the scaffolding in a box, and the markers of the project above it.
    void remove(Box box, Pos project);
    // Does the same as the function above, but over several steps of the game when the box is large. Calls `finished`
    // in the last one.
    void remove(Box box, Pos project, std::function<void()> finished);

    // Whether a player may work at the scaffolding at `pos`: his own, or any with the privilege "protection_bypass".
    bool can_interact_with_node(Actor player, Pos pos) const;
    // Stores in the support at `pos` which node is wanted there and who may build it.
    void setup_scaffolding(Pos pos, Node wanted, const std::string& owner) const;
    // Handle a right click on a support and on a marker. Both return what the clicker holds afterwards.
    ItemStack place_node_using_support_setup(Pos pos, Actor clicker, ItemStack stack) const;
    ItemStack dig_node_using_dig_here_indicator(Pos pos, Actor clicker, ItemStack stack) const;

private:
    // The work of setting up or taking away the scaffolding of a building.
    struct Task {
        Box left;  // the part of the building where this still has to be done
        std::optional<Pos> project;
        std::function<void(Box part)> do_part;
        std::function<void()> finished;  // may be null
    };
    // Does the first part of the work. Each of the game's next steps does another one, so that no step takes long.
    void do_in_parts(Task task);
    void do_next_part(Pos corner);
    void set_up_part(Site& site, Box part) const;
    void write_nodes(const HandWork& work, const Site& site) const;
    void write_needed(Site& site, const HandWork& work) const;
    // Returns the metadata of a support for a wanted node.
    NodeMeta support_meta(Node wanted, const std::string& owner) const;
    std::vector<Pos> nodes_in(Box box, Pos project) const;
    std::vector<Pos> markers_above(Box building, std::optional<Pos> project) const;
    // Removes the project's markers above a building. Returns the height up to which new markers may be needed: the
    // first free node above everything that covers the building.
    int clear_markers_above(Box building, std::optional<Pos> project) const;

    void register_nodes();
    // Returns the wall on which the wanted node of a support will hang, or nullopt when that node needs none.
    std::optional<Pos> wall_behind(Pos support) const;
    // The nodes wanted at a marker and in the column below it, by height, the highest first.
    using Column = std::map<int, Node, std::greater<>>;
    Column wanted_below(Pos marker) const;
    // Returns the marker above `pos` that wants another node there than the present one, or nullopt.
    std::optional<Pos> marker_over(Pos pos) const;
    static constexpr int HIGHEST_MARKER = 80;  // how far above a building a marker can stand, in nodes
    // Returns the other half of a node that is placed as two, such as a bed, or nullopt for any other node.
    std::optional<std::pair<Pos, Node>> other_half(Pos pos, Node wanted) const;
    // Takes one item from the hand, else from the inventory. Returns an empty stack when neither has one.
    ItemStack take_one(const std::string& item, ItemStack& hand, Inventory* inventory) const;

    Engine& engine_;
    const BuildPlan& buildplan_;
    const Farming& farming_;
    std::map<Pos, std::shared_ptr<Task>> tasks_;  // by the lowest corner of the building's box
};

}  // namespace hearthvale
