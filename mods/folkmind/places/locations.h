#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/engine.h"
#include "mods/folkmind/villager.h"
#include "mods/folkmind/ways/walk_rules.h"

namespace hearthvale {

class PlayerApi;
class Seats;

// The types of the places that villagers remember. Places are also searched by a part of their type, such as "sit" for
// both types of seats, so no type may contain another one. A "primary" place belongs to one villager, except a
// workplace.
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
inline constexpr const char* CALCULATED_TARGET = "calculated_target_pos";  // the last place that was chosen for him
inline constexpr const char* WORKPLACE_PRIMARY = "workplace_primary";
inline constexpr const char* WORKPLACE_TOOL = "workplace_tool";
inline constexpr const char* HOME_PLOTMARKER = "home_plotmarker";
inline constexpr const char* HOME_INSIDE = "home_inside";
inline constexpr const char* HOME_OUTSIDE = "home_outside";
inline constexpr const char* ROOM_INSIDE = "room_inside";
inline constexpr const char* ROOM_OUTSIDE = "room_outside";

bool is_primary(std::string_view type);
// Returns the type that can take the place of `type` within a category, such as "sit_shared" for "sit_primary" in
// "sittable", or nullptr when there is none.
const char* get_alternative(std::string_view category, std::string_view type);
}  // namespace place_type

// A node that villagers can use, as a scan of the land has found it.
struct NodeEntry {
    Pos node_pos;
    std::string owner;  // the `npc_id` of the villager who has taken it since the scan; "": nobody

    static void fields(auto& r, auto&& field) {
        field("node_pos", r.node_pos);
        field("owner", r.owner);
    }
};

struct WorkplaceEntry : NodeEntry {
    Value workplace;                     // the record that the village has of this workplace
    std::string building_type;           // "none" when it isn't known
    bool surrounding_workplace = false;  // it belongs to a nearby building, not to the scanned one

    static void fields(auto& r, auto&& field) {
        NodeEntry::fields(r, field);
        field("workplace", r.workplace);
        field("building_type", r.building_type);
        field("surrounding_workplace", r.surrounding_workplace);
    }
};

// The nodes in a building that villagers can use, and the workplaces in and near it.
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

// The places of villagers: finds the nodes that villagers use, and keeps track of who owns them, whether they are in
// use, and which of them each villager remembers. The metadata of such a node has two entries: "folkmind:owner" is the
// `npc_id` of its owner, and "folkmind:used" is "true" while a villager has marked it as used.
class Locations {
public:
    Locations(Engine& engine, const WalkRules& rules, const PlayerApi& player_api);

    static constexpr int NEAR_WORK = 20;  // villagers find work up to this many nodes from their building
    // The metadata entry of a workplace with the `WorkData` of the villager who works there. It is empty while the
    // workplace is free.
    static constexpr const char* WORK_DATA = "work_data";

    struct Nodes {
        const NodeSet bed;  // only the foot halves, so that each bed is found once
        const NodeSet sittable;
        const NodeSet storage{"default:chest", "default:chest_locked", "cottages:shelf"};
        const NodeSet furnace{"default:furnace", "default:furnace_active"};
        const NodeSet openable{"doors:door_glass_a",    "doors:door_glass_b", "doors:door_obsidian_a",
                               "doors:door_obsidian_b", "doors:door_steel_a", "doors:door_steel_b",
                               "doors:door_wood_a",     "doors:door_wood_b",  "cottages:gate_open",
                               "cottages:gate_closed",  "cottages:half_door"};
        const NodeSet workplace{"townweave:mob_workplace_marker", "folkmind:workplace_marker"};
    };
    const Nodes nodes;

    // Whether a villager can step into such a node. False for fire, and for doors, even open ones. This isn't the same
    // as `ItemDef::walkable`, which is set for solid nodes.
    bool is_walkable(NodeId node) const;

    // ---- What a villager remembers

    // Both functions remember a place under `place_name`, replacing an earlier one, and mark the node as owned by the
    // villager or by nobody. `access_node` is where the villager stands to use the node, by default in the node itself.
    void add_owned(Villager& self, const std::string& place_name, const std::string& type, Pos pos,
                   std::optional<Pos> access_node = {});
    void add_shared(Villager& self, const std::string& place_name, const std::string& type, Pos pos,
                    std::optional<Pos> access_node = {});
    // Makes a villager the owner of the first of these nodes that is accessible and has no owner, and remembers it
    // under the name of its type. Returns its entry, or nullptr when there is no such node.
    const NodeEntry* add_owned_accessible_place(Villager& self, std::vector<NodeEntry>& entries,
                                                const std::string& type, const NodeSet& walkables = {});
    // Remembers all of these nodes that are accessible, except the one whose entry names this villager as its owner,
    // each under the name of the type followed by its number in the list. They are then marked as owned by nobody, even
    // if another villager owned them.
    void add_shared_accessible_place(Villager& self, const std::vector<NodeEntry>& entries, const std::string& type,
                                     const NodeSet& walkables = {});
    // Remembers a single node under the name of the type alone, and doesn't change the marks of the node. Returns false
    // when the node isn't accessible; the villager then keeps the place that he had under that name.
    bool add_shared_accessible_place(Villager& self, Pos node_pos, const std::string& type,
                                     const NodeSet& walkables = {});

    // Returns the places of a villager whose type contains `type`, sorted by their names.
    static std::vector<Place> get_by_type(const Villager& self, std::string_view type);
    // Returns `place`, or when somebody else is using it, a free place of the alternative type or of the same type.
    // Returns nullopt when none is free, or when there is no alternative type (see `get_alternative`).
    std::optional<Place> find_unused_place(const Villager& self, std::string_view category, std::string_view type,
                                           const Place& place) const;

    // ---- Marks

    // Whether a node is marked as used, or somebody sits or lies there.
    bool is_used(Pos pos) const;
    // Returns false when the node was already marked that way.
    bool mark_place_used(Pos pos, bool used);

    // Returns the node beside `pos` from which a villager uses it: the first one with a floor below and free space
    // above, or else the first one that he can step into, in the order +x, -x, +z, -z. He can also step into the nodes
    // of `walkables`. Returns nullopt when the node isn't accessible, which means that all four are blocked.
    std::optional<Pos> find_orthogonal_accessible_node(Pos pos, const NodeSet& walkables = {}) const;

    // ---- Nodes in an area, sorted by x, then y, then z. `pos1` and `pos2` are any two opposite corners of it.

    // Returns all nodes of a set around a position, except those in land that isn't in memory.
    std::vector<Pos> find_node_nearby(const Vec& pos, const NodeSet& set, double radius,
                                      std::optional<double> vertical_range_limit = {}) const;
    // These two functions return nullopt while a part of the land isn't in memory, because they would miss the nodes
    // there. The caller has to try again later.
    std::optional<std::vector<Pos>> find_node_in_area(Pos pos1, Pos pos2, const NodeSet& set) const;
    // Workplaces are also found up to `near_work` nodes beside the area.
    std::optional<NodeData> scan_area_for_usable_nodes(Pos pos1, Pos pos2, int near_work = NEAR_WORK) const;
    // Clears the marks of these nodes, so that they belong to nobody. Returns the number of nodes.
    int clear_metadata_usable_nodes_in_area(const NodeData& node_data);

private:
    void mark_place(Pos pos, const std::string& owner);

    Map& map_;
    const Registry& content_;
    const WalkRules& rules_;
    const Seats& seats_;
};

}  // namespace hearthvale
