#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/actor.h"
#include "engine/base/hook.h"
#include "engine/engine.h"
#include "engine/world/voxel_buffer.h"
#include "mods/buildplan/build_chest.h"
#include "mods/buildplan/building_record.h"
#include "mods/buildplan/material_table.h"
#include "mods/buildplan/plot.h"
#include "mods/buildplan/replacements.h"
#include "mods/buildplan/rotation.h"
#include "mods/buildplan/save_restore.h"
#include "mods/buildplan/substitutes.h"
#include "mods/player_api/rest.h"

namespace hearthvale {

class ConstructionSign;
class Farming;
struct Scaffolding;
struct ScaffoldingSite;

// Whether a node is part of the scaffolding of a building that players haven't finished.
bool is_scaffolding(const std::string& node);

// Reads building plans and places the buildings: turned, mirrored and in other materials.
//
// A package that makes villages adds its buildings once, and places them chunk by chunk:
//
//     if (auto record = buildplan.analyze_file(entry)) buildplan.buildings[number] = *record;
//
//     VoxelBuffer buffer = chunk.buffer(map);
//     ExtraCalls calls = buildplan.place_buildings(buffer, buffer.area(), village, plots);
//     map.write(buffer);
//     buildplan.spare_used(calls);  // for all villages, before any of the following calls
//     buildplan.call_on_construct(calls);
//     buildplan.call_door_setup(calls);
//     for (const ExtraCalls::Chest& chest : calls.chests) buildplan.fill_chest_random(chest, random);
class BuildPlan {
public:
    BuildPlan(Engine& engine, const Farming& farming);
    ~BuildPlan();

    SaveRestore save_restore;
    Replacements replacements;
    Substitutes substitutes;
    MirroredNodes mirrored_nodes;
    CidTable cid;  // without the replacements of a village; filled once all packages have loaded
    BuildChest build_chest;
    MaterialTable material_table;
    // Reports a plan that can't be placed as it is. Writes a warning to the log unless a package replaces it.
    Hook<void(const std::string&)> warn;

    // ---- Plans.

    // By building number, which starts at 1.
    std::map<int, BuildingRecord> buildings;

    // Reads the plan that an entry names: its binary file or, if that can't be read, its text file. With
    // `store_as_vxp`, a text plan is also saved as a binary file beside it. Returns nullopt when neither file can be
    // read, which is logged, and when the plan is empty.
    std::optional<BuildingRecord> analyze_file(const BuildingEntry& entry, bool store_as_vxp = false);
    // Whether a node is the head of a bed. The beds of a plan are counted by their heads.
    bool is_bed(const std::string& node) const;
    // Fills `bed_list` of a record that `analyze_file` hasn't made.
    void find_beds(BuildingRecord& record) const;

    // ---- Placing into a buffer.

    // The properties that all plots of a village share.
    struct Village {
        std::string id;
        ReplacementTable replacements;
        NodeId road_node = AIR;
        bool roads = true;  // whether roads are placed; small villages have none
    };
    // Writes the parts of all plots that lie inside `bounds`. A plot's position in `plots`, counted from 1, is the plot
    // number that plot markers and spawners store. `plots` may hold any type derived from Plot.
    template <class Plots>
    ExtraCalls place_buildings(VoxelBuffer& buffer, Box bounds, const Village& village, Plots& plots) {
        std::vector<Plot*> all;
        for (Plot& plot : plots) all.push_back(&plot);
        return place_plots(buffer, bounds, village, all);
    }
    // Writes a road of one material and clears the two nodes above it, except for plot markers.
    void place_road(VoxelBuffer& buffer, Box bounds, const GroundArea& road, NodeId material) const;

    // ---- Once the buffer has been written to the map.

    // Takes all places that have metadata out of `on_constr`, and marks chests with metadata as used. This is needed
    // because parts of a building are written again with every neighbouring chunk, and somebody may live there by then.
    void spare_used(ExtraCalls& calls) const;
    // Calls `on_construct` of the nodes in `on_constr`.
    void call_on_construct(const ExtraCalls& calls) const;
    // Gives the doors in `doors` their state and their upper half.
    void call_door_setup(const ExtraCalls& calls) const;
    // Puts random goods into a chest. The same random numbers give the same goods.
    void fill_chest_random(const ExtraCalls::Chest& chest, Random& random) const;
    int random_chest_probability_factor = 200;  // the higher, the fewer goods
    // Fills the chests of a building that stands alone. The random numbers only depend on the position of the first
    // chest.
    void fill_chests(const std::vector<ExtraCalls::Chest>& chests) const;

    // ---- Placing into the world directly.

    struct Placement {
        int rotate = 0;            // degrees
        bool mirror = false;       // along z, unless `axis` says otherwise
        int axis = 0;              // for `mirror`: 1 mirrors along x, 3 along both x and z
        bool keep_ground = false;  // grass in the plan becomes the ground that the land has there
        int burried = 0;           // layers below the ground layer
        // Sets up scaffolding instead, which players turn into the building.
        bool scaffolding_only = false;
        bool exact = false;  // scaffolding only: no substitutes such as other soil or an open gate are accepted
        std::optional<Pos> plotmarker_pos;  // scaffolding only: the node that gets the list of needed items
        Actor builder;                      // without scaffolding: owns the nodes that belong to their placer
        std::function<void()> finished;     // scaffolding only: called once all of it has been set up
    };
    // Places a plan and its metadata, with its lowest corner at `start`. `path` leaves out the ending of the file. When
    // `end` is given, the building has to end there in x and z. `known` is the plan if the caller has read it already.
    // Returns "" on success. Otherwise it returns the reason and changes nothing.
    std::string place_building_from_file_or_cache(Pos start, std::optional<Pos> end, const std::string& path,
                                                  const ReplacementList& replacements, const Placement& how,
                                                  const BuildingRecord* known = nullptr);
    // Writes a buffer to the map. Where the node type changes, the old node's metadata and timer are removed. Returns
    // these positions.
    std::vector<Pos> write(const VoxelBuffer& buffer) const;
    // Fills a box with air above the ground level and with dirt below it. The layer at ground level stays as it is. If
    // `ground_level` lies outside the box, the lowest layer of the box counts as the ground.
    void clear_area(Box box, int ground_level, const ReplacementTable& replacements = {}) const;

    // The purpose of a saved plan. A plan of `land` keeps all metadata, so that the land can be restored as it was. A
    // plan of a `building`, which may be placed anywhere, leaves out owners, inhabitants and the like.
    enum class Content { building, land };
    // Saves a box as the plan "schems/NAME" of the world, with its metadata. Returns whether the plan was written.
    // Throws WorldError when the box is too large.
    bool create_schematic_with_meta(Box box, const std::string& name, Content content = Content::building);
    // Saves only the metadata of such a plan.
    void save_meta(Box box, const std::string& name, Content content);
    // Returns the metadata from the ".meta" file of a plan. `path` leaves out the ending of the file.
    std::vector<MetaEntry> read_meta(const std::string& path) const;
    // Removes the metadata of all nodes in a box. The nodes stay.
    void clear_meta(Box box) const;
    // Writes the metadata of a plan to the building whose lowest corner is at `corner`. Nodes that differ from the plan
    // are skipped.
    void restore_meta(const std::vector<MetaEntry>& entries, const Schematic& plan, Pos corner,
                      Orientation orientation) const;

    // ---- What players keep.

    // Whether something about the node at `pos` matters. The node belongs to `owner`, or to nobody when that is "".
    using Matters = std::function<bool(Pos pos, const std::string& owner)>;
    // Returns what players would lose if a box changed, as a sentence that names the first such node, or "". `node` is
    // asked about nodes with an owner, and `contents` about those in which something is kept.
    std::string find_loss(Box box, const Matters& node, const Matters& contents) const;

    // ---- Scaffolding.

    // Whether a player may work at the scaffolding at `pos`: his own, or any with the privilege "protection_bypass".
    bool can_interact_with_node(Actor player, Pos pos) const;
    // Whether scaffolding stands in a box, or markers of the project above it. Also true while only a part of the
    // scaffolding has been set up or taken away. `project` is the `plotmarker_pos` with which it was set up.
    bool has_scaffolding(Box box, Pos project) const;
    // Removes the scaffolding in a box, and the markers of the project above it.
    void remove_scaffolding(Box box, Pos project);
    // Does the same as the function above, but over several steps of the game when the box is large. Calls `finished`
    // in the last one.
    void remove_scaffolding(Box box, Pos project, std::function<void()> finished);
    // Stores in the support at `pos` which node is wanted there and who may build it.
    void setup_scaffolding(Pos pos, Node wanted, const std::string& owner) const;
    // Handle a right click on a support and on a marker. Both return what the clicker holds afterwards.
    ItemStack place_node_using_support_setup(Pos pos, Actor clicker, ItemStack stack) const;
    ItemStack dig_node_using_dig_here_indicator(Pos pos, Actor clicker, ItemStack stack) const;

private:
    std::optional<BuildingRecord> read_binary(const std::string& path) const;
    std::optional<BuildingRecord> read_text(const std::string& path, std::optional<Pos> origin) const;

    ExtraCalls place_plots(VoxelBuffer& buffer, Box bounds, const Village& village, const std::vector<Plot*>& plots);
    void generate_building_plotmarker(VoxelBuffer& buffer, Box bounds, const std::string& village_id, const Plot& plot,
                                      int plot_nr, const BuildingRecord& building) const;

    void clear_meta(Pos pos) const;
    // Calls `after_place_node` as if `builder` had placed the node by hand with `item`, and lets plants start to grow.
    void complete(Pos pos, Actor builder, const ItemStack& item = {}) const;

    // The work of setting up or taking away the scaffolding of a building.
    struct ScaffoldingWork {
        Box left;  // the part of the building where this still has to be done
        std::optional<Pos> project;
        std::function<void(Box part)> do_part;
        std::function<void()> finished;  // may be null
    };
    // Does the first part of the work. Each of the game's next steps does another one, so that no step takes long.
    void do_in_parts(ScaffoldingWork work);
    void do_next_part(Pos corner);
    void set_up_site(ScaffoldingSite site, Box area, std::function<void()> finished);
    void set_up_part(ScaffoldingSite& site, Box part) const;
    void write_scaffolding(const Scaffolding& scaffolding, const ScaffoldingSite& site) const;
    void write_needed(ScaffoldingSite& site, const Scaffolding& scaffolding) const;
    // Returns the metadata of a support for a wanted node.
    NodeMeta support_meta(Node wanted, const std::string& owner) const;
    std::vector<Pos> scaffolding_of(Box box, Pos project) const;
    std::vector<Pos> markers_above(Box building, std::optional<Pos> project) const;
    // Removes the project's markers above a building. Returns the height up to which new markers may be needed: the
    // first free node above everything that covers the building.
    int clear_markers_above(Box building, std::optional<Pos> project) const;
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
    void register_nodes();

    Engine& engine_;
    const Farming& farming_;
    const ItemField<Rest> rest_;
    std::map<Pos, std::shared_ptr<ScaffoldingWork>> scaffolding_work_;  // by the lowest corner of the building's box
    std::unique_ptr<ConstructionSign> sign_;  // null without the setting "enable_construction_sign"
};

}  // namespace hearthvale
