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

// The types of places that villagers remember. None contains another, so that a part of a text, such as "sit", stands
// for all types that contain it. A "primary" place belongs to one villager.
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
// The type that serves instead of another one of its category, such as "sit_shared" for a "sit_primary" of the category
// "sittable"; null where none does.
const char* get_alternative(std::string_view category, std::string_view type);
}  // namespace place_type

// A node that a scan has found.
struct NodeEntry {
    Pos node_pos;
    std::string owner;  // the `npc_id` of the villager who has just taken it

    static void fields(auto& r, auto&& field) {
        field("node_pos", r.node_pos);
        field("owner", r.owner);
    }
};

struct WorkplaceEntry : NodeEntry {
    Value workplace;                     // the record that a village has of it
    std::string building_type;           // "none" where nobody has said
    bool surrounding_workplace = false;  // it belongs to a building near by

    static void fields(auto& r, auto&& field) {
        NodeEntry::fields(r, field);
        field("workplace", r.workplace);
        field("building_type", r.building_type);
        field("surrounding_workplace", r.surrounding_workplace);
    }
};

// The nodes in a building that villagers can use.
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

// The nodes that villagers use: which these are, where they stand, whose they are, and which of them each villager
// remembers. Such a node carries two marks in its metadata: "folkmind:owner", the `npc_id` of its owner, and
// "folkmind:used".
class Locations {
public:
    Locations(Engine& engine, const WalkRules& rules, const PlayerApi& player_api);

    static constexpr int NEAR_WORK = 20;  // people find work in so many nodes around their building
    // The metadata of a workplace in which the villager stands who works there. Without it, the workplace is free.
    static constexpr const char* WORK_DATA = "work_data";

    struct Nodes {
        const NodeSet bed;  // only the feet, so that each bed is found once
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

    // Whether a villager can step into such a node. Fire isn't one.
    bool is_walkable(NodeId node) const;

    // ---- What a villager remembers

    // Both store a place under a name, in place of a former one. Without an access node, the villager uses the node
    // from its own place.
    void add_owned(Villager& self, const std::string& place_name, const std::string& type, Pos pos,
                   std::optional<Pos> access_node = {});
    void add_shared(Villager& self, const std::string& place_name, const std::string& type, Pos pos,
                    std::optional<Pos> access_node = {});
    // The first of these nodes that nobody owns and that the villager can get at becomes his, under the name of its
    // type. Null: there is none.
    const NodeEntry* add_owned_accessible_place(Villager& self, std::vector<NodeEntry>& entries,
                                                const std::string& type, const NodeSet& walkables = {});
    // Remembers all of these nodes that the villager can get at and doesn't own, each under the name of the type and
    // its number in the list.
    void add_shared_accessible_place(Villager& self, const std::vector<NodeEntry>& entries, const std::string& type,
                                     const NodeSet& walkables = {});
    // Remembers a single node under the name of the type alone, and leaves its marks as they are. False: the villager
    // can't get at it, and keeps the place that he had under that name.
    bool add_shared_accessible_place(Villager& self, Pos node_pos, const std::string& type,
                                     const NodeSet& walkables = {});

    // A villager's places whose type contains a text, by their names.
    static std::vector<Place> get_by_type(const Villager& self, std::string_view type);
    // The place itself, or another one that serves as well if somebody else is using it; nothing when all are in use.
    std::optional<Place> find_unused_place(const Villager& self, std::string_view category, std::string_view type,
                                           const Place& place) const;

    // ---- Marks

    // Whether a node is marked as used, or somebody sits or lies there.
    bool is_used(Pos pos) const;
    // False when it was marked so before.
    bool mark_place_used(Pos pos, bool used);

    // The place beside a node from which one uses it: the first one with a floor below and room above, or at least the
    // first that is free, in the order +x, -x, +z, -z. Nodes of `walkables` count as free.
    std::optional<Pos> find_orthogonal_accessible_node(Pos pos, const NodeSet& walkables = {}) const;

    // ---- Nodes in a part of the land, in the order of x, then y, then z. Any two opposite corners name the part.

    // All nodes of a set around a point, as far as the land is in memory.
    std::vector<Pos> find_node_nearby(const Vec& pos, const NodeSet& set, double radius,
                                      std::optional<double> vertical_range_limit = {}) const;
    // These two answer nothing as long as some of that land isn't in memory, since they would miss the nodes there: ask
    // again later.
    std::optional<std::vector<Pos>> find_node_in_area(Pos pos1, Pos pos2, const NodeSet& set) const;
    // Workplaces count within `near_work` nodes around, too.
    std::optional<NodeData> scan_area_for_usable_nodes(Pos pos1, Pos pos2, int near_work = NEAR_WORK) const;
    // These nodes belong to nobody again. Answers their number.
    int clear_metadata_usable_nodes_in_area(const NodeData& node_data);

private:
    void mark_place(Pos pos, const std::string& owner);

    Map& map_;
    const Registry& content_;
    const WalkRules& rules_;
    const Seats& seats_;
};

}  // namespace hearthvale
