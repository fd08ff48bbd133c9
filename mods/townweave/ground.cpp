/*
 * Reshapes one column of land at a time inside a voxel buffer. A pass from the top downwards finds
 * the old ground and what stood on it and clears what is too high; then new surface, second and
 * deep layers are chosen from that find and written down to the old ground. Last, snow or the old
 * plant goes on top, or a sapling is returned to the caller. Only nodes within the given chunk's
 * heights are reshaped, so a column that spans several chunks needs a call for each. Whether a
 * node is ground is remembered in the build plan's replacements, which the const methods also
 * write to.
 */
#include "mods/townweave/ground.h"

#include <algorithm>

#include "engine/terrain/terrain.h"

namespace hearthvale {

VillageGround::VillageGround(Registry& content, BuildPlan& buildplan) : content_(content), buildplan_(buildplan) {
    // Woods whose trunk or sapling isn't a node in this game are left out, so their trees are
    // cleared without being grown again.
    for (const auto& [wood, members] : buildplan.replacements.wood.data)
        if (content.is_node(members[TRUNK]) && content.is_node(members[SAPLING]))
            trunk_to_sapling_[content.id(members[TRUNK])] = content.id(members[SAPLING]);
}

bool VillageGround::check_if_ground(NodeId id) const {
    using Ground = Replacements::Ground;
    // Indexed by node id, so the table needs an entry for each id that is asked about. The first
    // answer is kept: later changes to a node's definition have no effect on it.
    std::vector<Ground>& known = buildplan_.replacements.node_is_ground;
    if (known[id] != Ground::unknown) return known[id] == Ground::yes;

    const ItemDef& def = content_.node(id);
    const auto any = [&](std::initializer_list<const char*> groups) {
        return std::any_of(groups.begin(), groups.end(), [&](const char* name) { return def.groups.contains(name); });
    };
    // A drop may also be something other than a plain string; then `drop` is nullptr and the test
    // for dirt below is skipped.
    const auto* drop = def.drop ? std::get_if<std::string>(&*def.drop) : nullptr;
    const bool is_ground =
        id != AIR && id != IGNORE && def.walkable && !def.groups.empty() && def.drawtype == DrawType::normal &&
        !any({"leaves", "sapling", "tree", "leafdecay", "grass", "dry_grass", "flora", "plant", "growing", "choppy",
              "snappy", "fleshy", "attached_node", "rail", "water", "liquid", "lava"}) &&
        (any({"stone", "sand", "soil", "cracky", "crumbly", "spreading_dirt_type"}) ||
         (drop != nullptr && *drop == "default:dirt") || def.is_ground_content);
    known[id] = is_ground ? Ground::yes : Ground::no;
    return is_ground;
}

// Returns the node that covers land made of this stone.
NodeId VillageGround::soil_over(NodeId stone) const {
    const CidTable& cid = buildplan_.cid;
    if (stone == cid.c_desert_stone) return cid.c_desert_sand;
    if (stone == cid.c_silver_sandstone) return cid.c_silver_sand;
    if (stone == cid.c_sandstone) return cid.c_sand;
    return cid.c_dirt_with_grass;
}

VillageGround::Layers VillageGround::layers(const Column& column, NodeId found, bool snow) const {
    // Both have to be set; with only one of them, the layers follow from the node found.
    if (column.surface != IGNORE && column.underground != IGNORE)
        return {column.surface, column.surface, column.underground};
    const CidTable& cid = buildplan_.cid;
    // With no ground found in the chunk, the land is treated as grass. This comes before the test
    // for snow, so such land can still become snowy.
    if (found == IGNORE || found == cid.c_dirt) found = cid.c_dirt_with_grass;
    if (found == cid.c_dirt_with_grass && snow && column.height > Terrain::WATER_LEVEL) found = cid.c_dirt_with_snow;
    const Layers sands[] = {{cid.c_desert_sand, cid.c_desert_sand, cid.c_desert_stone},
                            {cid.c_silver_sand, cid.c_silver_sand, cid.c_silver_sandstone},
                            {cid.c_sand, cid.c_sand, cid.c_sandstone},
                            {cid.c_sandstone, cid.c_sandstone, cid.c_sandstone}};
    for (const Layers& sand : sands)
        if (found == sand.surface) return sand;
    return {found, cid.c_dirt, cid.c_stone};
}

std::optional<NodeId> VillageGround::lower_or_raise_terrain_at_point(VoxelBuffer& buffer, const Box& chunk,
                                                                     const Column& column, Random& random) const {
    constexpr int DEEPEST = 40;  // no column is filled up farther below its new top
    constexpr int SEA = Terrain::WATER_LEVEL;
    const CidTable& cid = buildplan_.cid;
    const int low = chunk.min.y, high = chunk.max.y, top = column.height;
    const auto id_at = [&](int y) -> NodeId& { return buffer.ids[buffer.index({column.x, y, column.z})]; };
    const auto set = [&](int y, NodeId id) {
        id_at(y) = id;
        buffer.param2[buffer.index({column.x, y, column.z})] = 0;
    };

    // From the top of the chunk downwards, finds the ground and what stands on it, and removes all that is too high.
    NodeId found = IGNORE;
    Node plant = AIR;  // what stands on the ground
    std::optional<NodeId> sapling;
    bool snow = column.snow;
    // Goes on below the new top until ground is found, and above it until all is cleared. With old
    // ground at 14 and a new top of 10, nodes down to 11 are cleared; with old ground at 6, the
    // search runs on to 6 but clears nothing from 10 downwards.
    for (int y = high; y >= low && (found == IGNORE || y > top); --y) {
        const NodeId id = id_at(y);
        if (id == AIR) continue;
        if (found == IGNORE) {
            snow = snow || id == cid.c_snow || id == cid.c_ice || id == cid.c_snowblock || id == cid.c_dirt_with_snow;
            // A lone log isn't taken for a tree: the same trunk has to be below it. That node is
            // still unchanged, because the loop works downwards.
            if (const auto tree = trunk_to_sapling_.find(id);
                tree != trunk_to_sapling_.end() && y > low && id_at(y - 1) == id)
                sapling = tree->second;
            if (check_if_ground(id))
                found = id;
            else if (content_.traits(id).attached)
                plant = Node(id, buffer.param2[buffer.index({column.x, y, column.z})]);
        }
        const bool is_water = id == cid.c_ice || content_.traits(id).liquid != LiquidType::none;
        // Water and ice up to sea level stay. Other nodes up to there become water, so that
        // lowered land leaves no holes in the sea.
        if (y > top && (y > SEA || !is_water)) set(y, y <= SEA ? cid.c_water : AIR);
    }
    // Without this, a hill cut down from above the chunk would get bare rock as its surface.
    if (found != IGNORE && column.old_height > high) found = soil_over(found);  // `found` is rock inside a hill

    const Layers layers = this->layers(column, found, snow);
    if (top >= low && top <= high) set(top, layers.surface);
    if (top - 1 >= low && top - 1 <= high) set(top - 1, layers.second);
    // Both heights are drawn whatever the rock is, so each call takes the same number of draws
    // from `random`.
    const int coal[] = {random.between(low, high), random.between(low, high)};
    // The two upper layers are already written, so filling starts below them. For a top of 100 it
    // runs from 98 to 61 at most, which makes 40 nodes with the surface.
    for (int y = std::min(top - 2, high); y >= std::max(low, top - DEEPEST + 1); --y) {
        if (check_if_ground(id_at(y))) break;  // the old ground; trees and plants on it were just buried
        const bool coaly = layers.deep == cid.c_stone && (y == coal[0] || y == coal[1]);
        set(y, coaly ? cid.c_stone_with_coal : layers.deep);
    }

    if (top < SEA || top < low || top > high) return {};
    // A tree takes precedence over snow and plants: the node above the ground is left free for it.
    if (sapling && !column.level) return sapling;
    if (snow)
        buffer.set({column.x, top + 1, column.z}, cid.c_snow);
    else if (!column.level)
        buffer.set({column.x, top + 1, column.z}, plant);
    return {};
}

}  // namespace hearthvale
