#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/engine.h"
#include "mods/buildplan/plot.h"
#include "mods/folkmind/villager.h"
#include "mods/folkmind/walk_rules.h"

namespace hearthvale {

// The types of places that villagers remember. None contains another, so that a part of a text, such as "sit", stands
// for all types that contain it. A "primary" one is his own.
namespace place_type {
inline constexpr const char* BED_PRIMARY = "bed_primary";
inline constexpr const char* SIT_PRIMARY = "sit_primary";
inline constexpr const char* SIT_SHARED = "sit_shared";
inline constexpr const char* FURNACE_PRIMARY = "furnace_primary";
inline constexpr const char* FURNACE_SHARED = "furnace_shared";
inline constexpr const char* STORAGE_PRIMARY = "storage_primary";
inline constexpr const char* STORAGE_SHARED = "storage_shared";
inline constexpr const char* HOME_ENTRANCE_DOOR = "home_entrance_door";
inline constexpr const char* ROOM_ENTRANCE_DOOR = "room_entrance_door";
inline constexpr const char* SCHEDULE_TARGET = "schedule_target_pos";
inline constexpr const char* CALCULATED_TARGET = "calculated_target_pos";  // where he was last sent; one at a time
inline constexpr const char* WORKPLACE_PRIMARY = "workplace_primary";
inline constexpr const char* WORKPLACE_TOOL = "workplace_tool";
inline constexpr const char* HOME_PLOTMARKER = "home_plotmarker";
inline constexpr const char* HOME_INSIDE = "home_inside";
inline constexpr const char* HOME_OUTSIDE = "home_outside";
inline constexpr const char* ROOM_INSIDE = "room_inside";
inline constexpr const char* ROOM_OUTSIDE = "room_outside";

bool is_primary(std::string_view type);
// What serves instead of a type of that category, such as a "sit_shared" for a "sit_primary" of the category
// "sittable"; null where nothing does.
const char* get_alternative(std::string_view category, std::string_view type);
}  // namespace place_type

// A node that a scan has found.
struct NodeEntry {
    Pos node_pos;
    std::string owner;  // the `npc_id` of who has just taken it

    static void fields(auto& r, auto&& field) {
        field("node_pos", r.node_pos);
        field("owner", r.owner);
    }
};

struct WorkplaceEntry : NodeEntry {
    std::optional<PlacedNode> workplace;  // as the plot has it, of a village's building
    std::string building_type;            // "none" where nobody has said
    bool surrounding_workplace = false;   // it belongs to a building near by

    static void fields(auto& r, auto&& field) {
        NodeEntry::fields(r, field);
        field("workplace", r.workplace);
        field("building_type", r.building_type);
        field("surrounding_workplace", r.surrounding_workplace);
    }
};

// What villagers can use in a building.
struct NodeData {
    std::vector<NodeEntry> bed_type, sittable_type, furnace_type, storage_type, openable_type;
    std::vector<WorkplaceEntry> workplace_type;

    static void fields(auto& r, auto&& field) {
        field("bed_type", r.bed_type);
        field("sittable_type", r.sittable_type);
        field("furnace_type", r.furnace_type);
        field("storage_type", r.storage_type);
        field("openable_type", r.openable_type);
        field("workplace_type", r.workplace_type);
    }
};

// What villagers use: which nodes, where these are, whose they are, and which of them each villager remembers. A node
// carries two marks in its metadata: "folkmind:owner", the `npc_id` of its owner, and "folkmind:used".
class Locations {
public:
    Locations(Engine& engine, const WalkRules& rules);

    static constexpr int NEAR_WORK = 20;  // so far around a building its people find work
    // A workplace keeps there who works at it; what has none is free.
    static constexpr const char* WORK_DATA = "work_data";

    struct Nodes {
        // Of a bed only its foot, so that each is found once.
        const NodeSet bed{"beds:bed_bottom", "beds:fancy_bed_bottom", "cottages:bed_foot", "cottages:straw_mat",
                          "cottages:sleeping_mat"};
        const NodeSet sittable{"cottages:bench"};
        const NodeSet storage{"default:chest", "default:chest_locked", "cottages:shelf"};
        const NodeSet furnace{"default:furnace", "default:furnace_active"};
        const NodeSet openable{"doors:door_glass_a",    "doors:door_glass_b", "doors:door_obsidian_a",
                               "doors:door_obsidian_b", "doors:door_steel_a", "doors:door_steel_b",
                               "doors:door_wood_a",     "doors:door_wood_b",  "cottages:gate_open",
                               "cottages:gate_closed",  "cottages:half_door"};
        const NodeSet plotmarker{"townweave:plotmarker", "folkmind:plotmarker"};
        const NodeSet workplace{"townweave:mob_workplace_marker", "folkmind:workplace_marker"};
    };
    const Nodes nodes;

    // Whether a villager can step into such a node. Fire isn't one.
    bool is_walkable(NodeId node) const;

    // ---- What a villager remembers

    // Both store a place under a name, in place of what he had there. Without an access node he uses it where it is.
    void add_owned(Villager& self, const std::string& place_name, const std::string& type, Pos pos,
                   std::optional<Pos> access_node = {});
    void add_shared(Villager& self, const std::string& place_name, const std::string& type, Pos pos,
                    std::optional<Pos> access_node = {});
    // The first of these nodes that nobody owns and that he can get at becomes his, under the name of its type. Null:
    // there is none.
    const NodeEntry* add_owned_accessible_place(Villager& self, std::vector<NodeEntry>& entries,
                                                const std::string& type, const NodeSet& walkables = {});
    // All that he can get at and hasn't got himself, under the name of the type with their number in the list behind
    // it.
    void add_shared_accessible_place(Villager& self, const std::vector<NodeEntry>& entries, const std::string& type,
                                     const NodeSet& walkables = {});
    // A single one, under the name of the type alone. He only remembers it: its marks stay as they are. False: he can't
    // get at it, and keeps what he had.
    bool add_shared_accessible_place(Villager& self, Pos node_pos, const std::string& type,
                                     const NodeSet& walkables = {});

    // All whose type contains a text, by their names.
    static std::vector<Place> get_by_type(const Villager& self, std::string_view type);
    // The place itself, or another one that serves as well when somebody else is using it; nothing when all are in use.
    std::optional<Place> find_unused_place(const Villager& self, std::string_view category, std::string_view type,
                                           const Place& place) const;

    // ---- Marks

    bool is_used(Pos pos) const;
    // False when it was marked so before.
    bool mark_place_used(Pos pos, bool used);

    // Where one stands to use a node, beside it: the first place with a floor below and room above, or at least the
    // first that is free, in the order +x, -x, +z, -z. Nodes of `walkables` count as free.
    std::optional<Pos> find_orthogonal_accessible_node(Pos pos, const NodeSet& walkables = {}) const;

    // ---- In a part of the land, of which the corners may be any two opposite ones. They are found by x, then y, then
    // z.

    // Up to so far from a point, as far as the land is in memory.
    std::vector<Pos> find_node_nearby(const Vec& pos, const NodeSet& set, double radius,
                                      std::optional<double> vertical_range_limit = {}) const;
    // These two answer nothing as long as a part of that land isn't in memory, where one would miss what there is: ask
    // again later.
    std::optional<std::vector<Pos>> find_node_in_area(Pos pos1, Pos pos2, const NodeSet& set) const;
    // The plot marker of a house knows its workplaces; otherwise they are those within NEAR_WORK around.
    std::optional<NodeData> scan_area_for_usable_nodes(Pos pos1, Pos pos2, std::optional<Pos> plotmarker = {}) const;
    std::vector<WorkplaceEntry> get_all_workplaces_from_plotmarker(Pos pos) const;
    // All of it belongs to nobody again. Answers the number of nodes.
    int clear_metadata_usable_nodes_in_area(const NodeData& node_data);

private:
    void mark_place(Pos pos, const std::string& owner);

    Map& map_;
    const Registry& content_;
    const WalkRules& rules_;
};

}  // namespace hearthvale
