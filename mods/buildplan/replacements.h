#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/base/random.h"
#include "engine/content/registry.h"

namespace hearthvale {

// Node names, old and new. Where an old name comes twice, the later pair counts.
using ReplacementList = std::vector<std::pair<std::string, std::string>>;
// The same for looking up.
using ReplacementTable = std::unordered_map<std::string, std::string>;

// Materials that come as families: a wood with its trunk, stairs and fence; a roof; a crop.
struct MaterialGroup {
    // By the family's key: its members, in an order that all families share. Some have more than others.
    std::map<std::string, std::vector<std::string>> data;
    std::vector<std::string> all;    // the keys in order of registration ...
    std::vector<std::string> found;  // ... and those whose nodes are registered
    std::string usual;               // the family with which plans are drawn
    // Where a family has more members than the one that takes its place, the other's last one stands for the rest.
    bool last_repeats = false;
};

// The members of a wood that others look for.
enum WoodMember { WOOD, TRUNK, LEAVES, SAPLING };

// The numbers of nodes that land and buildings are made of; AIR for one that isn't registered.
struct CidTable {
    NodeId c_dirt = AIR, c_dirt_with_grass = AIR, c_dirt_with_snow = AIR;
    NodeId c_stone = AIR, c_stone_with_coal = AIR, c_desert_stone = AIR, c_gravel = AIR;
    NodeId c_sand = AIR, c_desert_sand = AIR, c_silver_sand = AIR, c_sandstone = AIR, c_silver_sandstone = AIR;
    NodeId c_snow = AIR, c_snowblock = AIR, c_ice = AIR, c_water = AIR;
    NodeId c_tree = AIR, c_jtree = AIR, c_ptree = AIR, c_atree = AIR, c_asptree = AIR;
    NodeId c_chest = AIR, c_chest_locked = AIR, c_chest_shelf = AIR, c_bookshelf = AIR;
    NodeId c_torch = AIR, c_torch_ceiling = AIR, c_torch_wall = AIR;
    NodeId c_plotmarker = AIR, c_mob_spawner = AIR;
};

// Plans name the nodes with which they were drawn. What stands in the world instead is found here.
// Its tables of materials know the nodes that are registered before this package.
class Replacements {
public:
    enum class Ground : std::uint8_t { unknown, no, yes };

    Replacements(Registry& content, Random& random);

    // Replaced in every building, after all else. Packages add to it while they load.
    std::map<std::string, std::string> global_replacement_table;
    // Replaced when a plan is read.
    std::map<std::string, std::string> after_read_file;

    MaterialGroup wood, roof, farming;
    bool is_sapling(NodeId id) const { return saplings_.contains(id); }

    // Whether a village may stand on a node, by its number. Who works one out keeps it here.
    std::vector<Ground> node_is_ground;

    // The definition that a node name has once it is placed; null where nothing stands for it.
    const ItemDef* node_defined(const std::string& name) const;
    // The number of what stands for a name; AIR where nothing does, IGNORE for "".
    NodeId get_content_id_replaced(const std::string& name, const ReplacementTable& replacements = {}) const;
    CidTable get_cid_table(const ReplacementTable& replacements = {}) const;

    ReplacementTable get_replacement_table(const ReplacementList& list) const;
    // Adds a pair for each name of the global table that the list doesn't replace yet.
    void apply_global_replacements(ReplacementList& list) const;
    // Puts one family in the place of another: pairs that the list has for its members change, the others
    // are added. An old family left out is the usual one; a new one left out, or not registered, is drawn
    // from those that are; "" changes nothing. Answers the family that is in use then.
    std::string replace_material(ReplacementList& list, const MaterialGroup& group,
                                 const std::optional<std::string>& old_material,
                                 const std::optional<std::string>& new_material) const;
    // All materials at once, for a building that stands alone.
    void replace_randomized(ReplacementList& list, const std::optional<std::string>& new_wood = {}) const;

private:
    bool is_node(const std::string& name) const;
    // Keeps a family. Its members are no ground, unless it is a roof.
    void add_material(MaterialGroup& group, const std::string& key, bool installed, std::vector<std::string> members);
    void add_woods();
    void add_crops();

    Registry& content_;
    Random& random_;
    std::set<NodeId> saplings_;
};

}  // namespace hearthvale
