/*
 * Puts villages and lone houses into newly made chunks. generate finds or stores the villages near
 * the chunk, builds a VillageArea that tells which village uses a column and how, and lets
 * place_villages change a VoxelBuffer step by step: level the land, plant, build, and write to the
 * map. Work that gets only the recorded ExtraCalls, such as constructors and chests, follows after
 * the write. A village can span chunks made at different times, so its plan and height are stored
 * with the first of them and read again for the others.
 */
#include "mods/townweave/mapgen.h"

#include <algorithm>
#include <cmath>

#include "engine/world/map.h"
#include "mods/townweave/townweave.h"

namespace hearthvale {
namespace {

constexpr int LOWEST_CHUNK_Y = -32;  // chunks whose lower corner is lower have no villages

}  // namespace

VillageMapgen::VillageMapgen(Engine& engine, BuildPlan& buildplan, Default& default_, TownWeave& townweave)
    : engine_(engine),
      buildplan_(buildplan),
      townweave_(townweave),
      ground_(engine.content, buildplan),
      trees_(engine.content, default_),
      crowns_(engine.map, engine.content),
      roughness_({.spread = {12, 12, 12}, .seed = 38393, .octaves = 3, .persist = 0.67}, engine.terrain.seed()) {
    // Remembers where building plans hold saplings, so that grow_gardens can put trees there. This
    // happens only once, so the buildings must be in buildplan before the mapgen is made.
    for (const auto& [number, building] : buildplan.buildings) {
        const Schematic& plan = building.plan;
        Box{{0, 0, 0}, plan.size - Pos{1, 1, 1}}.for_each([&](Pos cell) {
            const std::size_t name = plan.at(cell).name;
            if (name < plan.names.size() &&
                buildplan.replacements.is_sapling(engine.content.known_id(plan.names[name])))
                gardens_[number].push_back({cell, plan.names[name]});
        });
    }
}

void VillageMapgen::generate(const NewChunk& chunk) {
    const Box& box = chunk.box;
    if (box.min.y < LOWEST_CHUNK_Y || box.min.y > townweave_.config.MAX_HEIGHT_TREATED) return;
    t_now_ = std::chrono::steady_clock::now();
    const std::vector<const Village*> villages = find_villages(box.min);
    time_elapsed("generate_village");
    const VillageArea area(box.grown(VillageCrowns::OVERHANG), villages, townweave_.places, roughness_,
                           townweave_.config.ENABLE_TERRAIN_BLEND);
    time_elapsed("mark_inside_village_area");
    if (area.used_land().empty()) return;
    if (villages_reach(chunk, area, villages)) place_villages(chunk, area, villages);
    // Runs even when place_villages was skipped, as for a chunk high above a village, whose
    // columns still count as used land.
    crowns_.clear_loose(buffer_, chunk, area);
}

// The steps share one buffer and their order matters: plants look for the levelled ground, and
// houses and roads come after the plants, so that no wild plant is set into them afterwards.
void VillageMapgen::place_villages(const NewChunk& chunk, const VillageArea& area,
                                   const std::vector<const Village*>& villages) {
    const Box& box = chunk.box;
    // The buffer covers the part of the chunk that villages use, with a margin for the trees in it.
    constexpr int CROWN = VillageTrees::CROWN, TREE = 16;
    VoxelBuffer& buffer = buffer_;
    // Reaches CROWN nodes past the chunk at the sides and below, but TREE nodes above it, so that
    // trees on its top layer have room to grow.
    buffer.read(engine_.map, area.used_land().grown(CROWN).intersection(
                                 {box.min - Pos{CROWN, CROWN, CROWN}, box.max + Pos{CROWN, TREE, CROWN}}));
    time_elapsed("get_vmap_data");
    flatten_village_area(buffer, chunk, area, villages);
    crowns_.mend(buffer, chunk, area);
    time_elapsed("flatten_village_area");
    village_area_fill_with_plants(buffer, box, area, villages);
    time_elapsed("fill_with_plants");
    std::vector<std::pair<Village*, ExtraCalls>> built;
    for (const Village* village : villages) {
        const int far = VillageArea::reach(*village);
        const Pos middle{village->vx, box.min.y, village->vz};
        if (!box.grown(far).contains(middle)) continue;
        // The pointers in `built` are used until the end of the method, so the store must not move
        // a village while others are looked up.
        Village* changing = townweave_.villages.change(village->id());
        built.emplace_back(changing, build(buffer, box, *changing));
    }
    // Has to come after the last tree is grown and before the write, while the map still holds the
    // neighbours' nodes as they were.
    spare_plots(buffer, box, area);
    time_elapsed("place_buildings and place_dirt_roads");
    engine_.map.write(buffer);
    time_elapsed("vm data written");

    // These calls get no buffer, so the nodes they work on must already be in the map. A step is
    // finished for all built villages before the next one begins.
    for (auto& [village, calls] : built) buildplan_.spare_used(calls);
    for (auto& [village, calls] : built) buildplan_.call_on_construct(calls);
    for (auto& [village, calls] : built) buildplan_.call_door_setup(calls);
    Random goods(townweave_.places.get_bseed(box.min));
    for (auto& [village, calls] : built)
        for (const ExtraCalls::Chest& chest : calls.chests) buildplan_.fill_chest_random(chest, goods);
    time_elapsed("do fill chests");
    for (auto& [village, calls] : built) {
        townweave_.labels.prepare_metadata(*village, box);
        townweave_.part_of_village_spawned(*village, box);
    }
    time_elapsed("do spawn mobs");
}

// Logs the microseconds since the last call, or since generate began, and starts the clock again.
// A label thus names the step that has just ended, and the time of a step without a call is added
// to the next.
void VillageMapgen::time_elapsed(const char* label) {
    const auto now = std::chrono::steady_clock::now();
    const auto passed = std::chrono::duration_cast<std::chrono::microseconds>(now - t_now_);
    townweave_.log.print(DEBUG_LEVEL_TIMING, "TIME ELAPSED : " + std::to_string(passed.count()) + " " + label);
    t_now_ = now;
}

// ---- Finding villages

std::vector<const Village*> VillageMapgen::find_villages(Pos corner) {
    std::vector<const Village*> found;
    const auto add = [&](Village& village) {
        if (const Village* stored = find_or_store(std::move(village))) found.push_back(stored);
    };
    // Villages go first: once they are stored, LoneHouses::has_room compares houses with their
    // stored data. The order in `found` matters later too, as the columns of a VillageArea refer
    // to villages by their index in this list.
    if (townweave_.config.ENABLE_VILLAGES)
        for (Village& village : townweave_.places.villages_in_mapchunk(corner)) add(village);
    for (Village& house : townweave_.lone_houses.houses_in_mapchunk(corner)) add(house);
    return found;
}

// Returns the stored village, or completes and stores a new one, or returns nullptr if it is
// refused. Refusals are kept in refused_, so that later chunks don't work out the height again.
const Village* VillageMapgen::find_or_store(Village village) {
    VillageStore& villages = townweave_.villages;
    const std::string id = village.id();
    if (const Village* stored = villages.find(id)) return stored;
    if (refused_.contains(id)) return nullptr;
    // If only a summary is left of a village, its height, where it has one, is used again instead
    // of being chosen anew, and the village isn't refused below for lack of inhabitants.
    const VillageSummary* damaged = villages.summary(id);
    if (damaged != nullptr) village.optimal_height = damaged->optimal_height;
    if (!village.optimal_height) village.optimal_height = choose_height(village);
    if (!village.optimal_height) {
        refused_.insert(id);
        return nullptr;
    }
    // Fills in the plots of a village, so the checks for inhabitants and the change of height must
    // follow it.
    townweave_.layout.generate_village(village);
    const std::vector<VillagePlot>& plots = village.to_add_data.bpos;
    const bool lived_in = std::any_of(plots.begin(), plots.end(), [&](const VillagePlot& plot) {
        const BuildingRecord* building = townweave_.buildings.find(plot.btype);
        return building != nullptr && building->entry.inh > 0;
    });
    // A village without inhabitants is still kept if it is a lone house, has a summary, or would
    // be the first village.
    if (!lived_in && !village.is_single_house && damaged == nullptr && villages.any_besides_houses()) {
        refused_.insert(id);
        return nullptr;
    }
    village.anz_buildings = townweave_.layout.count_inhabitated_buildings(village);
    change_village_height(village, *village.optimal_height);

    const VillageType* type = townweave_.types.find(village.village_type);
    if (!village.is_single_house && village.vs > 15) {
        // The seed contains vh, so this must stay behind change_village_height.
        Random random(townweave_.places.get_bseed2({village.vx, village.vh, village.vz}));
        const int one_in = townweave_.config.artificial_snow_probability;
        village.artificial_snow = one_in > 0 && random.one_in(one_in) && (type == nullptr || !type->no_snow);
    }
    const Village& stored = villages.add(std::move(village));
    townweave_.log.print(DEBUG_LEVEL_NORMAL, "Village No. " + std::to_string(stored.nr) + " of type '" +
                                                 stored.village_type + "' of size " + std::to_string(stored.vs) +
                                                 " spawned at: x = " + std::to_string(stored.vx) +
                                                 ", z = " + std::to_string(stored.vz));
    townweave_.inhabitants.assign_mobs(stored.id());
    townweave_.new_village_spawned(stored);
    return &stored;
}

// ---- Heights

std::optional<int> VillageMapgen::choose_height(const Village& village) const {
    // Gives 2 for sizes from 40 on, 11 down to 2 for 30 to 39, and 11 down to 7 for 25 to 29.
    // Smaller villages and lone houses take their height from the land instead, except in a flat
    // world or for the first village.
    int height = village.vs >= 40 ? 2 : village.vs >= 30 ? 41 - village.vs : 36 - village.vs;
    if (engine_.terrain.generator() == "flat") {
        height = Relief::LEVEL;
    } else if (!village.is_single_house && !townweave_.villages.any_besides_houses()) {
        height = Terrain::WATER_LEVEL;  // players start in the first village, which lies at sea level
    } else if (village.is_single_house || village.vs < 25) {
        const auto found = village_area_get_height(village);
        if (!found) return {};
        height = *found;
    }
    height = std::max(height, Terrain::WATER_LEVEL);
    // Added after the limit, and in flat worlds too: a vs of 20 adds 10, and at least 2 is added.
    if (village.village_type == "tower") height += std::max(village.vs / 2, 2);
    return height;
}

namespace {

// Returns the number of groups of columns that don't touch each other.
int count_groups(std::set<Pos> columns) {
    // Takes one column out and floods from it through its neighbours, diagonal ones included.
    // Erasing a column on the first visit keeps it from being counted twice. Columns at (1, 1),
    // (2, 2) and (5, 5) make two groups.
    int groups = 0;
    for (; !columns.empty(); ++groups) {
        std::vector<Pos> next{columns.extract(columns.begin()).value()};
        while (!next.empty()) {
            const Box around = Box::around(next.back(), 1);
            next.pop_back();
            around.for_each([&](Pos p) {
                if (columns.erase(p) != 0) next.push_back(p);
            });
        }
    }
    return groups;
}

}  // namespace

// Chooses the height from that of the land along the village's edge. Returns nullopt when the village can't stand
// there.
std::optional<int> VillageMapgen::village_area_get_height(const Village& village) const {
    // One column more than the village reaches on each side, so that wild() can look at the
    // neighbours of the outermost columns without leaving `area`.
    const int far = VillageArea::reach(village) + 1, size = 2 * far + 1;
    const Pos corner{village.vx - far, 0, village.vz - far};
    const VillageArea area({corner, corner + Pos{size - 1, 0, size - 1}}, {&village}, townweave_.places, roughness_,
                           true);
    const std::vector<int> land = engine_.terrain.heightmap(corner, size);
    std::map<int, int> heights;
    std::set<Pos> water;
    int count = 0;
    double squares = 0;
    for (int z = 1; z < size - 1; ++z)
        for (int x = 1; x < size - 1; ++x) {
            const auto wild = [&](int dx, int dz) {
                return area.at(corner.x + x + dx, corner.z + z + dz).use == VillageArea::Use::none;
            };
            if (wild(0, 0) || !(wild(-1, 0) || wild(1, 0) || wild(0, -1) || wild(0, 1))) continue;
            const int height = land[static_cast<std::size_t>(x + size * z)];
            ++heights[height];
            ++count;
            if (height < Terrain::WATER_LEVEL) water.insert({x, 0, z});
            // Heights below 0 count as 0 here, or their squares would raise the result.
            squares += std::max(height, 0) * std::max(height, 0);
        }
    if (count == 0) return village.vh;
    // With 100 columns along the edge, 50 under water are allowed and 51 aren't.
    if (2 * static_cast<int>(water.size()) > count) return {};          // the village would be an island
    if (village.is_single_house && count_groups(water) > 1) return {};  // the house would block a river

    // The root of the mean square leans towards high land, and 1.5 rounds and adds one node: with
    // half the edge at 4 and half at 8, sqrt(40) + 1.5 = 7.82 gives 7.
    int height = static_cast<int>(std::sqrt(squares / count) + 1.5);
    const int lowest = heights.begin()->first, highest = heights.rbegin()->first;
    if (highest - std::max(lowest, 2) > 8) {  // beside a mountain, the most frequent height suits better than the mean
        // Of equally frequent heights the lowest wins, since the map is sorted and max_element
        // returns the first.
        const auto usual = std::max_element(heights.begin(), heights.end(),
                                            [](const auto& a, const auto& b) { return a.second < b.second; });
        height = std::max(usual->first, 2);
    }
    constexpr int STEEPEST = 12;  // a lone house stands at most this far above or below the land around it
    if (village.is_single_house && std::max(height - lowest, highest - height) > STEEPEST) return {};
    return height;
}

// Plots and dirt roads carry their own y, which must agree with vh, the height to which the land
// is levelled.
void VillageMapgen::change_village_height(Village& village, int height) {
    village.vh = height;
    for (VillagePlot& plot : village.to_add_data.bpos) plot.pos.y = height;
    for (DirtRoad& road : village.to_add_data.dirt_roads) road.pos.y = height;
}

// ---- Land

int VillageMapgen::height_of(const VillageArea::Column& column, int old_height, const Village& village) const {
    // A blend of 0 gives the height of the village and 1 the old one. With vh 10, old height 20
    // and blend 0.25 the sum is 10 + 2.5 + 0.5 = 13. On a cliff column a change of at most 3 nodes
    // is given up: an old height of 12 would become 11, but stays 12. floor keeps the rounding the
    // same below 0, where a cast alone would round towards 0.
    constexpr int HIGHEST_CLIFF = 3;
    if (column.level()) return village.vh;
    const int height = static_cast<int>(
        std::floor(static_cast<float>(village.vh) + column.blend * static_cast<float>(old_height - village.vh) + 0.5f));
    return column.cliff && std::abs(height - old_height) <= HIGHEST_CLIFF ? old_height : height;
}

// Tells whether levelling or a building touches this chunk at its height; if neither does,
// generate skips place_villages. It uses height_of just as flatten_village_area does, so both
// agree on the new land.
bool VillageMapgen::villages_reach(const NewChunk& chunk, const VillageArea& area,
                                   const std::vector<const Village*>& villages) const {
    // The heightmap runs along x first and then z, so the pointer must advance for skipped columns
    // as well.
    const int* old_height = chunk.heightmap.data();
    for (int z = chunk.box.min.z; z <= chunk.box.max.z; ++z)
        for (int x = chunk.box.min.x; x <= chunk.box.max.x; ++x, ++old_height) {
            const VillageArea::Column& column = area.at(x, z);
            if (column.use == VillageArea::Use::none) continue;
            const Village& village = *villages[column.village];
            const int height = height_of(column, *old_height, village);
            // Levelling affects the nodes between the old and the new height, so this range is
            // compared with the chunk.
            if (std::max(height, *old_height) >= chunk.box.min.y && std::min(height, *old_height) <= chunk.box.max.y)
                return true;
        }
    return std::any_of(villages.begin(), villages.end(), [&](const Village* village) {
        const std::vector<VillagePlot>& plots = village->to_add_data.bpos;
        return std::any_of(plots.begin(), plots.end(), [&](const VillagePlot& plot) {
            const BuildingRecord* building = townweave_.buildings.find(plot.btype);
            if (building == nullptr) return false;
            // Adds one node around the plot: at x = 100 with bsizex 10 the box goes from 99 to
            // 110, while the plot ends at 109.
            const Pos low = plot.pos + Pos{-1, building->yoff, -1};
            return !Box{low, low + Pos{plot.bsizex + 1, building->plan.size.y - 1, plot.bsizez + 1}}
                        .intersection(chunk.box)
                        .empty();
        });
    });
}

void VillageMapgen::flatten_village_area(VoxelBuffer& buffer, const NewChunk& chunk, const VillageArea& area,
                                         const std::vector<const Village*>& villages) const {
    std::vector<VillageGround::Column> kinds;  // for each village, what all its columns have in common
    for (const Village* village : villages) {
        VillageGround::Column& kind = kinds.emplace_back();
        kind.snow = village->artificial_snow.value_or(false);
        const VillageType* type = townweave_.types.find(village->village_type);
        if (type == nullptr || !engine_.content.is_node(type->force_ground) ||
            !engine_.content.is_node(type->force_underground))
            continue;
        kind.surface = engine_.content.known_id(type->force_ground);
        kind.underground = engine_.content.known_id(type->force_underground);
    }

    struct Tree {
        Pos pos;
        NodeId sapling;
        bool snow;
    };
    // Trees wait until the columns are levelled, as levelling a later column could cut into a
    // crown that is already there.
    std::vector<Tree> trees;
    Random random(chunk.seed);
    const int* old_height = chunk.heightmap.data();
    for (int z = chunk.box.min.z; z <= chunk.box.max.z; ++z)
        for (int x = chunk.box.min.x; x <= chunk.box.max.x; ++x, ++old_height) {
            const VillageArea::Column& at = area.at(x, z);
            if (at.use == VillageArea::Use::none) continue;
            VillageGround::Column column = kinds[at.village];
            column.x = x;
            column.z = z;
            column.old_height = *old_height;
            column.height = height_of(at, *old_height, *villages[at.village]);
            column.level = at.level();
            const auto sapling = ground_.lower_or_raise_terrain_at_point(buffer, chunk.box, column, random);
            // A large tree has a trunk that is several columns wide, and is grown again only once.
            if (sapling && std::none_of(trees.begin(), trees.end(), [&](const Tree& tree) {
                    return std::abs(tree.pos.x - x) <= 1 && std::abs(tree.pos.z - z) <= 1;
                }))
                trees.push_back({{x, column.height + 1, z}, *sapling, column.snow});
        }
    for (const Tree& tree : trees)
        if (has_room(area, tree.pos)) grow(buffer, tree.pos, tree.sapling, tree.snow);
}

// Whether no plot lies within 3 nodes of a tree, along x and z. The widest crowns reach one node farther.
bool VillageMapgen::has_room(const VillageArea& area, Pos tree) const {
    constexpr int CROWN = 3;
    for (int x = tree.x - CROWN; x <= tree.x + CROWN; ++x)
        for (int z = tree.z - CROWN; z <= tree.z + CROWN; ++z)
            if (area.at(x, z).use == VillageArea::Use::plot) return false;
    return true;
}

void VillageMapgen::grow(VoxelBuffer& buffer, Pos pos, NodeId sapling, bool snow) const {
    // Seeded by the place of the tree, not by the chunk: neighbouring chunks may both grow a tree
    // that stands near their border, and their parts must fit together.
    Random random(townweave_.places.get_bseed2(pos));
    trees_.grow_a_tree(buffer, pos, sapling, snow, random);
}

void VillageMapgen::grow_gardens(VoxelBuffer& buffer, const Box& chunk, const Village& village,
                                 const ReplacementTable& materials) const {
    constexpr int CROWN = VillageTrees::CROWN;
    for (const VillagePlot& plot : village.to_add_data.bpos) {
        const auto garden = gardens_.find(plot.btype);
        if (garden == gardens_.end() || plot.area().grown(CROWN).intersection(chunk).empty()) continue;
        const BuildingRecord& building = *townweave_.buildings.find(plot.btype);
        const Orientation orientation(plot.brotate, plot.mirror, building.axis);
        for (const Sapling& sapling : garden->second) {
            const Pos pos =
                plot.pos + Pos{0, building.yoff, 0} + orientation.place_of(sapling.cell, building.plan.size);
            // Trees that stand up to CROWN nodes outside the chunk are grown too, because their
            // crowns may reach into it.
            if (chunk.grown(CROWN).contains(pos))
                grow(buffer, pos, buildplan_.replacements.get_content_id_replaced(sapling.name, materials),
                     village.artificial_snow.value_or(false));
        }
    }
}

// Trees near the border may have grown over plots in neighbouring chunks. Buffer columns on such
// plots get back what the map holds, so that the write leaves the houses there as they are. Only x
// and z decide, so layers above and below the chunk aren't restored over its own columns.
void VillageMapgen::spare_plots(VoxelBuffer& buffer, const Box& chunk, const VillageArea& area) const {
    const Box all = buffer.area();
    for (int z = all.min.z; z <= all.max.z; ++z)
        for (int x = all.min.x; x <= all.max.x; ++x) {
            if (chunk.contains({x, chunk.min.y, z}) || area.at(x, z).use != VillageArea::Use::plot) continue;
            for (int y = all.min.y; y <= all.max.y; ++y) buffer.set({x, y, z}, engine_.map.get({x, y, z}));
        }
}

// ---- Houses, roads and plants

ExtraCalls VillageMapgen::build(VoxelBuffer& buffer, const Box& chunk, Village& village) const {
    const BuildPlan::Village materials{
        village.id(), buildplan_.replacements.get_replacement_table(village.to_add_data.replacements),
        townweave_.road_node, village.anz_buildings > townweave_.config.MINIMAL_BUILDUNGS_FOR_ROAD_PLACEMENT};
    ExtraCalls calls = buildplan_.place_buildings(buffer, chunk, materials, village.to_add_data.bpos);
    const NodeId way =
        engine_.content.known_id(engine_.content.is_node("cottages:feldweg") ? "cottages:feldweg" : "default:cobble");
    for (const DirtRoad& road : village.to_add_data.dirt_roads) buildplan_.place_road(buffer, chunk, road, way);
    // Comes last, so that the building and the roads aren't written over the trees.
    grow_gardens(buffer, chunk, village, materials.replacements);
    return calls;
}

void VillageMapgen::village_area_fill_with_plants(VoxelBuffer& buffer, const Box& chunk, const VillageArea& area,
                                                  const std::vector<const Village*>& villages) const {
    const auto id = [&](const char* name) { return buildplan_.replacements.get_content_id_replaced(name); };
    const NodeId wheat = id("farming:wheat_8"), cotton = id("farming:cotton_8"), shrub = id("default:dry_shrub");
    const NodeId soil = id("townweave:soil"), sandy_soil = id("townweave:desert_sand_soil");
    const CidTable& cid = buildplan_.cid;
    Random random(townweave_.places.get_bseed(chunk.min));

    for (int x = chunk.min.x; x <= chunk.max.x; ++x)
        for (int z = chunk.min.z; z <= chunk.max.z; ++z) {
            const VillageArea::Column& column = area.at(x, z);
            if (column.use != VillageArea::Use::area && column.use != VillageArea::Use::core) continue;
            const Village& village = *villages[column.village];
            const Pos ground{x, village.vh, z}, above = ground.above();
            const NodeId on = buffer.get(ground).id, there = buffer.get(above).id;
            if (!chunk.contains(ground) || (there != AIR && there != cid.c_snow)) continue;
            const std::vector<VillagePlant>& plants = village.to_add_data.plantlist;
            // The first plant whose draw succeeds is taken, so a later one in the list gets its
            // chance only when the earlier ones fail.
            const auto plant =
                std::find_if(plants.begin(), plants.end(), [&](const VillagePlant& p) { return random.one_in(p.p); });
            if (plant == plants.end()) continue;

            const bool snow = there == cid.c_snow || on == cid.c_dirt_with_snow || on == cid.c_snowblock;
            if (buildplan_.replacements.is_sapling(plant->id)) {
                if (has_room(area, above)) grow(buffer, above, plant->id, snow);
            } else if (plant->id != wheat && plant->id != cotton) {
                buffer.set(above, plant->id);
            } else if (on == cid.c_dirt_with_grass || on == cid.c_dirt_with_snow || on == soil ||
                       on == cid.c_desert_sand || on == sandy_soil) {
                buffer.set(ground, on == cid.c_desert_sand || on == sandy_soil ? sandy_soil : soil);
                buffer.set(above, Node(plant->id, plant->id == wheat ? 0 : random.between(1, 179)));
                // Columns with x and z divisible by 3 form a grid that is at most one column away
                // from any crop along x and z: for (4, 7) it is (3, 6). Water is set only where
                // the grid column itself gets a crop.
                if (townweave_.config.PLACE_WATER_FOR_FARMING && x % 3 == 0 && z % 3 == 0)
                    buffer.set(ground.below(), cid.c_water);
            } else if (random.one_in(5)) {
                buffer.set(above, shrub);
            }
        }
}

}  // namespace hearthvale
