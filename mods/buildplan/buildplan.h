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
#include "mods/buildplan/scaffolding.h"
#include "mods/buildplan/substitutes.h"
#include "mods/player_api/rest.h"

namespace hearthvale {

class ConstructionSign;
class Farming;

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
    Scaffolding scaffolding;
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
    // Calls `after_place_node` as if `builder` had placed the node by hand with `item`, and lets plants start to grow.
    void complete(Pos pos, Actor builder, const ItemStack& item = {}) const;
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
    // Remove the metadata of a node or of all nodes in a box. The nodes stay.
    void clear_meta(Pos pos) const;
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

private:
    std::optional<BuildingRecord> read_binary(const std::string& path) const;
    std::optional<BuildingRecord> read_text(const std::string& path, std::optional<Pos> origin) const;

    ExtraCalls place_plots(VoxelBuffer& buffer, Box bounds, const Village& village, const std::vector<Plot*>& plots);
    void generate_building_plotmarker(VoxelBuffer& buffer, Box bounds, const std::string& village_id, const Plot& plot,
                                      int plot_nr, const BuildingRecord& building) const;

    Engine& engine_;
    const Farming& farming_;
    const ItemField<Rest> rest_;
    std::unique_ptr<ConstructionSign> sign_;  // null without the setting "enable_construction_sign"
};

}  // namespace hearthvale
