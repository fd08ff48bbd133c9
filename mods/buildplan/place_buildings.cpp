// Writes whole villages into the buffer of a chunk, and does what is left once the buffer has been written to the map.
#include "engine/terrain/terrain.h"
#include "engine/world/map.h"
#include "mods/buildplan/placing.h"

namespace hearthvale {

// Fills one chunk's share of a village and finishes the job in the map. place_plots walks the
// plots, handles roads and plot markers itself and leaves houses to Placing, which collects in
// ExtraCalls the work that needs the written map. After the write, spare_used has to run before
// call_on_construct: it recognises nodes in use by their metadata, and a construct handler may add
// some. The marker and the mob spawners share one row in front of the house, where bed number 0 is
// the marker's place.
FrontPlace get_pos_in_front_of_house(const Plot& plot, int bed_nr) {
    const Pos p = plot.pos.above();
    switch (plot.o) {
        // The row runs the same way for someone facing the house from any side. With `o` 0 and
        // `bsizez` 10, the marker gets z offset 9 and bed 1 gets 8.
        case 0: return {p + Pos{-1, 0, plot.bsizez - 1 - bed_nr}, 90};
        case 1: return {p + Pos{plot.bsizex - 1 - bed_nr, 0, plot.bsizez}, 0};
        case 2: return {p + Pos{plot.bsizex, 0, bed_nr}, 270};
        case 3: return {p + Pos{bed_nr, 0, -1}, 180};
        default: return {p, 0};
    }
}

ExtraCalls BuildPlan::place_plots(VoxelBuffer& buffer, Box bounds, const Village& village,
                                  const std::vector<Plot*>& plots) {
    // Only the chest, bookshelf and torch entries follow the village's replacements. If the
    // village replaces grass by another node, that node therefore differs from
    // `c_dirt_with_grass`, and Placing doesn't apply its grass rule to it.
    CidTable here = cid;
    const CidTable replaced = replacements.get_cid_table(village.replacements);
    for (const auto entry :
         {&CidTable::c_chest, &CidTable::c_chest_locked, &CidTable::c_chest_shelf, &CidTable::c_bookshelf,
          &CidTable::c_torch, &CidTable::c_torch_ceiling, &CidTable::c_torch_wall})
        here.*entry = replaced.*entry;
    Placing placing(*this, engine_.content, buffer, bounds, village.replacements, here);

    ExtraCalls calls;
    int number = 0;
    for (Plot* plot : plots) {
        // Roads and plots of unknown type count too, so the number is the plot's place in the
        // list, whichever chunk is being filled.
        ++number;
        if (plot->btype == Plot::ROAD) {
            const NodeId own = plot->road_material;
            if (village.roads) place_road(buffer, bounds, *plot, own == IGNORE ? village.road_node : own);
            continue;
        }
        const auto building = buildings.find(plot->btype);
        if (building == buildings.end()) continue;
        // The plot marker stands in front of the house, perhaps in a chunk that the house doesn't reach.
        generate_building_plotmarker(buffer, bounds, village.id, *plot, number, building->second);
        const Box ground = plot->area();
        if (ground.max.x < bounds.min.x || ground.min.x > bounds.max.x || ground.max.z < bounds.min.z ||
            ground.min.z > bounds.max.z)
            continue;
        // An odd number of quarter turns swaps the sides: a plan of 7 by 12 then needs a plot of
        // 12 by 7. The height isn't compared.
        const Pos size = Orientation(plot->brotate, false, 0).size_of(building->second.plan.size);
        if (size.x == plot->bsizex && size.z == plot->bsizez)
            placing.generate_building(*plot, building->second, true, calls);
        else
            warn(
                "ERROR: This village was created using diffrent buildings than those known know. Cannot place unknown "
                "building.");
    }
    return calls;
}

void BuildPlan::place_road(VoxelBuffer& buffer, Box bounds, const GroundArea& road, NodeId material) const {
    const int y = road.pos.y;
    // The two cells above the road are cleared as well and must lie within the bounds. With a
    // `bounds.max.y` of 47, a road at 45 is built and one at 46 is left out.
    if (y < bounds.min.y || y > bounds.max.y - 2) return;
    const int param2 = road.bsizex > 2 && road.bsizex > road.bsizez ? 1 : 0;
    road.area().intersection(bounds).for_each([&](Pos pos) {
        buffer.set(pos, Node(material, param2));
        for (const Pos above : {pos.above(), pos.above().above()}) {
            const Node there = buffer.get(above);
            if (there.id == IGNORE || there.id != cid.c_plotmarker) buffer.set(above, Node(AIR, there.param2));
        }
    });
}

void BuildPlan::generate_building_plotmarker(VoxelBuffer& buffer, Box bounds, const std::string& village_id,
                                             const Plot& plot, int plot_nr, const BuildingRecord& building) const {
    const auto put = [&](Pos pos, NodeId node, const std::string& infotext) -> NodeMeta* {
        if (node == AIR || !bounds.contains(pos)) return nullptr;
        buffer.set(pos, Node(node, plot.brotate));
        // The metadata goes straight to the map, while the node itself still waits in the buffer.
        NodeMeta& meta = engine_.map.meta(pos);
        meta.set("village_id", village_id);
        meta.set("plot_nr", plot_nr);
        meta.set("infotext", infotext);
        return &meta;
    };
    const std::string nr = std::to_string(plot_nr);
    const FrontPlace front = get_pos_in_front_of_house(plot);
    if (NodeMeta* meta = put(front.pos, cid.c_plotmarker, "Plot No. " + nr + " with " + building.entry.scm))
        meta->set("yaw", front.yaw);
    for (int bed = 1; bed <= static_cast<int>(building.bed_list.size()); ++bed) {
        const std::string infotext =
            "MOB SPAWNER for bed nr " + std::to_string(bed) + " on plot nr " + nr + " in village " + village_id;
        // The place in front of the house is one above `plot.pos`, so the spawner ends up one
        // below it: for a plot at height 10, the marker is at 11 and the spawners are at 9.
        if (NodeMeta* meta = put(get_pos_in_front_of_house(plot, bed).pos - Pos{0, 2, 0}, cid.c_mob_spawner, infotext))
            meta->set("bed_nr", bed);
    }
}

// ---- Once the buffer has been written to the map

void BuildPlan::spare_used(ExtraCalls& calls) const {
    // Constructing such a node again could reset what it holds, so its place is dropped from
    // `on_constr`. Chests stay listed and only get a flag.
    const auto used = [&](Pos pos) { return engine_.map.find_meta(pos) != nullptr; };
    for (auto& [id, places] : calls.on_constr) std::erase_if(places, used);
    for (ExtraCalls::Chest& chest : calls.chests) chest.used = used(chest.pos);
}

void BuildPlan::call_on_construct(const ExtraCalls& calls) const {
    for (const auto& [id, places] : calls.on_constr)
        if (const auto& construct = engine_.content.node(id).on_construct)
            for (const Pos pos : places) construct(pos);
}

void BuildPlan::call_door_setup(const ExtraCalls& calls) const {
    const NodeId hidden = engine_.content.known_id("doors:hidden");
    for (const Pos pos : calls.doors) {
        // A door that already has a state may have been opened since it was built.
        NodeMeta& meta = engine_.map.meta(pos);
        if (meta.text("state").empty()) meta.set("state", 2);
        engine_.map.set(pos.above(), hidden);
    }
}

void BuildPlan::clear_area(Box box, int ground_level, const ReplacementTable& replaced) const {
    // The layer at ground level stays as it is. In a box from 0 to 10 with ground level 3, layers
    // 0 to 2 become dirt and 4 to 10 air; with ground level 20, layer 0 stays and the rest becomes
    // air.
    if (ground_level < box.min.y || ground_level > box.max.y) ground_level = box.min.y;
    const NodeId dirt = replacements.get_content_id_replaced("default:dirt", replaced);
    engine_.terrain.emerge(box);
    VoxelBuffer buffer(engine_.map, box);
    box.for_each([&](Pos pos) {
        if (pos.y != ground_level) buffer.ids[buffer.index(pos)] = pos.y > ground_level ? AIR : dirt;
    });
    write(buffer);
}

}  // namespace hearthvale
