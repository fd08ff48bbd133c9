/*
 * Finds the nodes that villagers can use and keeps what is known of them in two stores: the marks
 * in the metadata of a node, which all villagers share, and the `places_map` of each villager. A
 * scan gives lists of nodes. The owned place has to be taken from a list before the shared ones,
 * because that writes the owner into the entry by which the shared call skips it. Later
 * `find_unused_place` reads both stores, and the seats of the player API, to pick a free place.
 */
#include "mods/folkmind/places/locations.h"

#include <algorithm>

#include "engine/world/map.h"
#include "mods/player_api/player_api.h"

namespace hearthvale {
namespace {

constexpr const char* OWNER = "folkmind:owner";
constexpr const char* USED = "folkmind:used";

constexpr Pos SIDES[] = {{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}};

// A type is paired with the first row of its category that differs from it in being primary, so
// the order of the rows can matter. Neither of the two doors is primary, so one can't replace the
// other.
constexpr struct {
    std::string_view category;
    const char* type;
} TYPES[] = {
    {"bed", place_type::BED_PRIMARY},
    {"sittable", place_type::SIT_PRIMARY},
    {"sittable", place_type::SIT_SHARED},
    {"furnace", place_type::FURNACE_PRIMARY},
    {"furnace", place_type::FURNACE_SHARED},
    {"storage", place_type::STORAGE_PRIMARY},
    {"storage", place_type::STORAGE_SHARED},
    {"openable", place_type::HOME_ENTRANCE_DOOR},
    {"openable", place_type::ROOM_ENTRANCE_DOOR},
    {"schedule", place_type::SCHEDULE_TARGET},
    {"calculated", place_type::CALCULATED_TARGET},
    {"workplace", place_type::WORKPLACE_PRIMARY},
    {"workplace", place_type::WORKPLACE_TOOL},
    {"other", place_type::HOME_PLOTMARKER},
    {"other", place_type::HOME_INSIDE},
    {"other", place_type::HOME_OUTSIDE},
    {"other", place_type::ROOM_INSIDE},
    {"other", place_type::ROOM_OUTSIDE},
};

bool contains(std::string_view text, std::string_view part) { return text.find(part) != std::string_view::npos; }

std::vector<NodeEntry> entries(const std::vector<Pos>& found) {
    std::vector<NodeEntry> entries;
    for (const Pos& pos : found) entries.push_back({.node_pos = pos});
    return entries;
}

NodeSet nodes_on(const ItemField<Rest>& rest, Rest::On wanted) {
    return NodeSet([&rest, wanted](const ItemDef& def) { return rest[def].on == wanted; });
}

}  // namespace

bool place_type::is_primary(std::string_view type) { return contains(type, "primary"); }

const char* place_type::get_alternative(std::string_view category, std::string_view type) {
    for (const auto& other : TYPES)
        if (other.category == category && is_primary(other.type) != is_primary(type)) return other.type;
    return nullptr;
}

// Only the two sets that depend on the seats are given here; the others keep the names from their
// declaration. The rules and the seats are held by reference and have to outlive this object.
Locations::Locations(Engine& engine, const WalkRules& rules, const PlayerApi& player_api)
    : nodes{.bed = nodes_on(player_api.seats.rest, Rest::On::bed_foot),
            .sittable = nodes_on(player_api.seats.rest, Rest::On::seat)},
      map_(engine.map),
      content_(engine.content),
      rules_(rules),
      seats_(player_api.seats) {}

bool Locations::is_walkable(NodeId node) const {
    const ItemDef& def = content_.node(node);
    // A plant counts as walkable whatever its walk kind, while a fence is refused even if its kind
    // is clear.
    return (rules_.kind(node) == WalkKind::clear && def.group("fence") != 1) || def.group("plant") == 1;
}

// ---- What a villager remembers

void Locations::mark_place(Pos pos, const std::string& owner) {
    NodeMeta& meta = map_.meta(pos);
    // An existing mark is kept, so a node that changes its owner while somebody uses it stays
    // "true". A new node needs an explicit "false", because `find_unused_place` accepts nothing
    // else as free.
    if (meta.text(USED).empty()) meta.set(USED, "false");
    if (meta.text(OWNER) != owner) meta.set(OWNER, owner);
}

void Locations::add_owned(Villager& self, const std::string& place_name, const std::string& type, Pos pos,
                          std::optional<Pos> access_node) {
    mark_place(pos, self.npc_id);
    self.places_map[place_name] = {type, pos, access_node.value_or(pos), Place::Status::owned};
}

void Locations::add_shared(Villager& self, const std::string& place_name, const std::string& type, Pos pos,
                           std::optional<Pos> access_node) {
    mark_place(pos, "");
    self.places_map[place_name] = {type, pos, access_node.value_or(pos), Place::Status::shared};
}

const NodeEntry* Locations::add_owned_accessible_place(Villager& self, std::vector<NodeEntry>& entries,
                                                       const std::string& type, const NodeSet& walkables) {
    for (NodeEntry& entry : entries) {
        const NodeMeta* const meta = map_.find_meta(entry.node_pos);
        // Any owner rules a node out, even this villager himself, so a second call gives him
        // another node and not the same one.
        if (meta != nullptr && !meta->text(OWNER).empty()) continue;
        const auto access_node = find_orthogonal_accessible_node(entry.node_pos, walkables);
        if (!access_node) continue;
        // The entry has to carry the owner too: `add_shared_accessible_place` looks at the entry,
        // not at the metadata, to leave out his own node.
        entry.owner = self.npc_id;
        add_owned(self, type, type, entry.node_pos, access_node);
        return &entry;
    }
    return nullptr;
}

void Locations::add_shared_accessible_place(Villager& self, const std::vector<NodeEntry>& entries,
                                            const std::string& type, const NodeSet& walkables) {
    int number = 0;
    for (const NodeEntry& entry : entries) {
        // Counted before nodes are skipped, so the number is the position in the list: when the
        // first of three benches is his own, the others become "sit_shared2" and "sit_shared3".
        ++number;
        if (entry.owner == self.npc_id) continue;
        if (const auto access_node = find_orthogonal_accessible_node(entry.node_pos, walkables))
            add_shared(self, type + std::to_string(number), type, entry.node_pos, access_node);
    }
}

bool Locations::add_shared_accessible_place(Villager& self, Pos node_pos, const std::string& type,
                                            const NodeSet& walkables) {
    const auto access_node = find_orthogonal_accessible_node(node_pos, walkables);
    if (access_node) self.places_map[type] = {type, node_pos, *access_node, Place::Status::shared};
    return access_node.has_value();
}

std::vector<Place> Locations::get_by_type(const Villager& self, std::string_view type) {
    std::vector<Place> places;
    for (const auto& [name, place] : self.places_map)
        if (contains(place.type, type)) places.push_back(place);
    return places;
}

std::optional<Place> Locations::find_unused_place(const Villager& self, std::string_view category,
                                                  std::string_view type, const Place& place) const {
    // When his own movement state names this position, the use is taken as his own and he keeps
    // the place.
    if (!is_used(place.pos) || self.npc_state.movement.place == place.pos) return place;
    const char* const alternative = place_type::get_alternative(category, type);
    if (alternative == nullptr) return {};
    // The places of the alternative type come first, then the others of the same type.
    for (const std::string_view serving : {std::string_view(alternative), type})
        for (const Place& other : get_by_type(self, serving)) {
            const NodeMeta* const meta = map_.find_meta(other.pos);
            // This asks for more than `!is_used`: a node without metadata isn't used, but it isn't
            // offered as a substitute either. The seats are checked as well, since somebody can
            // sit there while the mark says "false".
            if (meta != nullptr && meta->text(USED) == "false" && !seats_.user(other.pos)) return other;
        }
    return {};
}

// ---- Marks

bool Locations::is_used(Pos pos) const {
    const NodeMeta* const meta = map_.find_meta(pos);
    return (meta != nullptr && meta->text(USED) == "true") || seats_.user(pos);
}

bool Locations::mark_place_used(Pos pos, bool used) {
    NodeMeta& meta = map_.meta(pos);
    const char* const value = used ? "true" : "false";
    // A node that has no mark yet differs from both values, so the first call returns true even
    // when `used` is false.
    if (meta.text(USED) == value) return false;
    meta.set(USED, value);
    return true;
}

std::optional<Pos> Locations::find_orthogonal_accessible_node(Pos pos, const NodeSet& walkables) const {
    std::optional<Pos> first;
    for (const Pos side : SIDES) {
        const Pos beside = pos + side;
        const NodeId node = map_.get(beside).id;
        if (!is_walkable(node) && walkables.table(content_)[node] == 0) continue;
        if (rules_.is_free(beside.above()) && rules_.kind(beside.below()) == WalkKind::floor) return beside;
        // Kept in case no side has both a floor and free space. With stone at +x and no floor at
        // the other sides, -x is kept here and returned after the loop.
        if (!first) first = beside;
    }
    return first;
}

// ---- Nodes in an area

std::vector<Pos> Locations::find_node_nearby(const Vec& pos, const NodeSet& set, double radius,
                                             std::optional<double> vertical_range_limit) const {
    // The area is a box, not a ball: around (0, 9, 0) with radius 2 and a vertical limit of 1, it
    // reaches from (-2, 8, -2) to (2, 10, 2), corners included.
    const Vec reach{radius, vertical_range_limit.value_or(radius), radius};
    return map_.find_in({node_at(pos - reach), node_at(pos + reach)}, set);
}

std::optional<std::vector<Pos>> Locations::find_node_in_area(Pos pos1, Pos pos2, const NodeSet& set) const {
    const Box area = Box::spanning(pos1, pos2);
    bool whole = true;
    for_each_block(area, [&](BlockPos pos) {
        const Block* const block = map_.block(pos);
        whole = whole && block != nullptr && block->made;
    });
    if (!whole) return {};
    return map_.find_in(area, set);
}

std::optional<NodeData> Locations::scan_area_for_usable_nodes(Pos pos1, Pos pos2, int near_work) const {
    const Box area = Box::spanning(pos1, pos2);
    const Pos around{near_work, 0, near_work};
    // This larger area covers the building too, so once it is known to be whole, the plain
    // searches below can't miss nodes in absent land. It grows only sideways: (0, 8, 0) to (6, 10,
    // 6) with 20 gives (-20, 8, -20) to (26, 10, 26).
    const auto workplaces = find_node_in_area(area.min - around, area.max + around, nodes.workplace);
    if (!workplaces) return {};

    NodeData data{.bed_type = entries(map_.find_in(area, nodes.bed)),
                  .sittable_type = entries(map_.find_in(area, nodes.sittable)),
                  .furnace_type = entries(map_.find_in(area, nodes.furnace)),
                  .storage_type = entries(map_.find_in(area, nodes.storage)),
                  .openable_type = entries(map_.find_in(area, nodes.openable))};
    for (const Pos& pos : *workplaces) {
        WorkplaceEntry& entry = data.workplace_type.emplace_back();
        entry.node_pos = pos;
        const NodeMeta* const meta = map_.find_meta(pos);
        const std::string type = meta == nullptr ? "" : meta->text("building_type");
        entry.building_type = type.empty() ? "none" : type;
        entry.surrounding_workplace = meta != nullptr && meta->text("surrounding_workplace") == "true";
    }
    return data;
}

int Locations::clear_metadata_usable_nodes_in_area(const NodeData& node_data) {
    std::size_t count = 0;
    for (const auto* entries : {&node_data.bed_type, &node_data.sittable_type, &node_data.furnace_type,
                                &node_data.storage_type, &node_data.openable_type}) {
        for (const NodeEntry& entry : *entries) {
            NodeMeta& meta = map_.meta(entry.node_pos);
            meta.set(OWNER, "");
            meta.set(USED, "false");
        }
        count += entries->size();
    }
    // Workplaces lose only their work data; their owner and used marks stay as they are. No
    // `places_map` is changed here, so villagers still remember the places.
    for (const WorkplaceEntry& entry : node_data.workplace_type) map_.meta(entry.node_pos).set(WORK_DATA, "");
    return static_cast<int>(count + node_data.workplace_type.size());
}

}  // namespace hearthvale
