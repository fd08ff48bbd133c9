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

// Pairs of an old and a new node name. When an old name occurs twice, the later pair counts.
using ReplacementList = std::vector<std::pair<std::string, std::string>>;
// The same pairs, for looking up an old name.
using ReplacementTable = std::unordered_map<std::string, std::string>;

// A kind of material of which there are several families: woods, each with its trunk, stairs and fence; roofs; crops.
struct MaterialGroup {
    // The members of each family, by its key. All families list them in the same order, but some have more members.
    std::map<std::string, std::vector<std::string>> data;
    std::vector<std::string> all;    // the keys in order of registration
    std::vector<std::string> found;  // the keys of the families whose nodes are registered
    std::string usual;               // the family that plans usually contain
    // Whether the last member of the new family replaces all the rest when the old family has more members.
    bool last_repeats = false;
};

// Indices of the members of a wood that other code uses.
enum WoodMember { WOOD, TRUNK, LEAVES, SAPLING };

// The numbers of nodes that land and buildings are made of. A node that isn't registered has AIR.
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

// Says which nodes replace those that a plan names. In the material groups, `found` only has families whose nodes were
// registered before this package was loaded.
class Replacements {
public:
    enum class Ground : std::uint8_t { unknown, no, yes };

    Replacements(Registry& content, Random& random);

    // Names that are replaced in every building, after all other replacements. Packages add to it while they load.
    std::map<std::string, std::string> global_replacement_table;
    // Names that are replaced when a plan is read.
    std::map<std::string, std::string> after_read_file;

    MaterialGroup wood, roof, farming;
    bool is_sapling(NodeId id) const { return saplings_.contains(id); }

    // Whether a village may stand on a node, by its NodeId. The code that finds it out for an unknown node stores the
    // answer here.
    std::vector<Ground> node_is_ground;

    // Returns the definition of the node that is placed for a name, or nullptr when there is none.
    const ItemDef* node_defined(const std::string& name) const;
    // Returns the number of the node that is placed for a name: AIR when there is none, IGNORE for "".
    NodeId get_content_id_replaced(const std::string& name, const ReplacementTable& replacements = {}) const;
    CidTable get_cid_table(const ReplacementTable& replacements = {}) const;

    // Returns the pairs of a list as a table. If the node "townweave:torch" exists, it replaces the usual torch.
    ReplacementTable get_replacement_table(const ReplacementList& list) const;
    // Adds a pair for each name of `global_replacement_table` that the list doesn't replace yet.
    void apply_global_replacements(ReplacementList& list) const;
    // Replaces one family of materials by another: changes the pairs that `list` has for the old family's members, and
    // adds the missing ones. Without `old_material`, the group's usual family is replaced. Without `new_material`, or
    // when it isn't registered, a registered family is chosen at random; "" changes nothing. Returns the key of the
    // family that is used afterwards.
    std::string replace_material(ReplacementList& list, const MaterialGroup& group,
                                 const std::optional<std::string>& old_material,
                                 const std::optional<std::string>& new_material) const;
    // Chooses all materials at random, for a building that stands alone. `new_wood` fixes the wood.
    void replace_randomized(ReplacementList& list, const std::optional<std::string>& new_wood = {}) const;

private:
    bool is_node(const std::string& name) const;
    // Adds a family to a group. Unless it is a roof, its members are marked as nodes on which no village may stand.
    void add_material(MaterialGroup& group, const std::string& key, bool installed, std::vector<std::string> members);
    void add_woods();
    void add_crops();

    Registry& content_;
    Random& random_;
    std::set<NodeId> saplings_;
};

}  // namespace hearthvale
