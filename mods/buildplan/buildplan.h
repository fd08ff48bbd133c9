#pragma once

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

namespace hearthvale {

class ConstructionSign;
class Farming;
struct Scaffolding;
struct ScaffoldingSite;

// Whether a node only stands there until a building is finished.
bool is_scaffolding(const std::string& node);

// Reads building plans, and places them in other materials, turned and mirrored.
//
// Who makes villages adds his buildings once, and places them chunk by chunk:
//
//     if (auto record = buildplan.analyze_file(entry)) buildplan.buildings[number] = *record;
//
//     VoxelBuffer buffer = chunk.buffer(map);
//     ExtraCalls calls = buildplan.place_buildings(buffer, buffer.area(), village, plots);
//     map.write(buffer);
//     buildplan.spare_used(calls);  // of all villages, before the others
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
    CidTable cid;  // with nothing replaced; from the moment when all packages have loaded
    BuildChest build_chest;
    MaterialTable material_table;
    // Hears of plans that can't be placed as they are.
    Hook<void(const std::string&)> warn;

    // ---- Plans.

    // By their numbers, from 1 on.
    std::map<int, BuildingRecord> buildings;

    // Reads the plan that an entry names: its binary file, else its text file, of which a binary copy
    // is kept beside it when `store_as_vxp` is set. Nothing, and a line in the log, when neither reads.
    std::optional<BuildingRecord> analyze_file(const BuildingEntry& entry, bool store_as_vxp = false);

    // ---- Into a buffer.

    // What all plots of a village share.
    struct Village {
        std::string id;
        ReplacementTable replacements;
        NodeId road_node = AIR;
        bool roads = true;  // small villages have none
    };
    // Writes all plots, as far as they lie inside `bounds`. Their places in the list, from 1 on, are the
    // plot numbers that markers and spawners name. Plots are of any type derived from Plot.
    template <class Plots>
    ExtraCalls place_buildings(VoxelBuffer& buffer, Box bounds, const Village& village, Plots& plots) {
        std::vector<Plot*> all;
        for (Plot& plot : plots) all.push_back(&plot);
        return place_plots(buffer, bounds, village, all);
    }
    // A way of one material, with two nodes of air above it in which only plot markers stay.
    void place_road(VoxelBuffer& buffer, Box bounds, const GroundArea& road, NodeId material) const;

    // ---- After the buffer is in the map.

    // Leaves out of the following calls what somebody may live in already, since parts of a building are
    // written again with every chunk near them: each place that has metadata.
    void spare_used(ExtraCalls& calls) const;
    void call_on_construct(const ExtraCalls& calls) const;
    void call_door_setup(const ExtraCalls& calls) const;
    // The same random numbers give the same goods.
    void fill_chest_random(const ExtraCalls::Chest& chest, Random& random) const;
    int random_chest_probability_factor = 200;  // the higher, the less is in them
    // Of a building that stands alone: what is in its chests follows from its place.
    void fill_chests(const std::vector<ExtraCalls::Chest>& chests) const;

    // ---- Into the world, at once.

    struct Placement {
        int rotate = 0;       // degrees
        bool mirror = false;  // along z ...
        int axis = 0;         // ... or, with 1, along x; with 3, along both
        bool keep_ground = false;
        int burried = 0;  // layers below the one that is ground
        // Only scaffolding, which players turn into the building ...
        bool scaffolding_only = false;
        bool exact = false;                 // ... of just these nodes: no other ground or door will do ...
        std::optional<Pos> plotmarker_pos;  // ... and the node that gets the list of what they need
        Actor builder;                      // owns what belongs to its placer, when all is placed at once
    };
    // Places a plan, with its metadata, with its lowest corner at `start`. It has to end at `end` in x and z
    // when that is given. The path has no ending. Answers why it can't be done, and has changed nothing then;
    // "" when it is done.
    std::string place_building_from_file_or_cache(Pos start, std::optional<Pos> end, const std::string& path,
                                                  const ReplacementList& replacements, const Placement& how,
                                                  const BuildingRecord* known = nullptr);
    // What gives way to another node takes its metadata and its timer with it. Answers where that was.
    std::vector<Pos> write(const VoxelBuffer& buffer) const;
    // Air above the ground, earth below it; the layer between them stays.
    void clear_area(Box box, int ground_level, const ReplacementTable& replacements = {}) const;

    // Land that comes back is as it was. A building that may stand anywhere leaves out whose it is, and who lives
    // there.
    enum class Content { building, land };
    // Saves a box as the plan "schems/NAME" of the world, with its metadata. Answers whether it was written.
    // Throws WorldError for a box that is too large.
    bool create_schematic_with_meta(Box box, const std::string& name, Content content = Content::building);
    void save_meta(Box box, const std::string& name, Content content);
    std::vector<MetaEntry> read_meta(const std::string& path) const;
    void clear_meta(Box box) const;
    // Into a plan that stands with its lowest corner there, as far as its own nodes do.
    void restore_meta(const std::vector<MetaEntry>& entries, const Schematic& plan, Pos corner,
                      Orientation orientation) const;

    // ---- Scaffolding.

    // Whether he may work at a building: his own, or any by privilege.
    bool can_interact_with_node(Actor player, Pos pos) const;
    // What a project has set up in a box and above it.
    bool has_scaffolding(Box box, Pos project) const;
    void remove_scaffolding(Box box, Pos project);
    // Tells the support that stands there which node is wanted, and who may build it.
    void setup_scaffolding(Pos pos, Node wanted, const std::string& owner) const;
    // What a right click does to a support and to a marker; the hand's new content.
    ItemStack place_node_using_support_setup(Pos pos, Actor clicker, ItemStack stack) const;
    ItemStack dig_node_using_dig_here_indicator(Pos pos, Actor clicker, ItemStack stack) const;

private:
    std::optional<BuildingRecord> read_binary(const std::string& path) const;
    std::optional<BuildingRecord> read_text(const std::string& path, std::optional<Pos> origin) const;

    ExtraCalls place_plots(VoxelBuffer& buffer, Box bounds, const Village& village, const std::vector<Plot*>& plots);
    void generate_building_plotmarker(VoxelBuffer& buffer, Box bounds, const std::string& village_id, const Plot& plot,
                                      int plot_nr, const BuildingRecord& building) const;

    void clear_meta(Pos pos) const;
    // Gives a node what it has besides its type and `param2` when somebody places it by hand. `item` is what he used.
    void complete(Pos pos, Actor builder, const ItemStack& item = {}) const;

    void set_up_site(ScaffoldingSite site);
    void set_up_part(Pos corner);
    void write_scaffolding(const Scaffolding& scaffolding, std::optional<Pos> project) const;
    void write_needed(ScaffoldingSite& site, const Scaffolding& scaffolding) const;
    std::vector<Pos> scaffolding_of(Box box, Pos project) const;
    std::vector<Pos> markers_above(Box building, std::optional<Pos> project) const;
    // Takes away the markers of an earlier call that stand above a building. Answers up to which height new ones may
    // stand: on what covers it.
    int clear_markers_above(Box building, std::optional<Pos> project) const;
    // On what the node that a support asks for will hang, if it hangs on a wall.
    std::optional<Pos> wall_behind(Pos support) const;
    // What is wanted in the column below a marker and in its own place, by height, from above.
    using Column = std::map<int, Node, std::greater<>>;
    Column wanted_below(Pos marker) const;
    // The marker that wants something else there.
    std::optional<Pos> marker_over(Pos pos) const;
    static constexpr int HIGHEST_MARKER = 80;  // above a building on which ground lies
    // The other half of what one item makes two nodes of.
    std::optional<std::pair<Pos, Node>> other_half(Pos pos, Node wanted) const;
    // From the hand, else from elsewhere; nothing when he has none.
    ItemStack take_one(const std::string& item, ItemStack& hand, Inventory* inventory) const;
    void register_nodes();

    Engine& engine_;
    const Farming& farming_;
    std::map<Pos, std::shared_ptr<ScaffoldingSite>> sites_;  // that aren't all set up yet, by their lowest corners
    std::unique_ptr<ConstructionSign> sign_;                 // with the setting "enable_construction_sign"
};

}  // namespace hearthvale
