/*
 * Plans a village from the seed of its place. generate_village draws the name, has Roads lay roads
 * and plots unless the village already brings a plot, adds dirt roads to some medieval villages,
 * and then chooses materials and the plants that depend on them. The plan goes into
 * village.to_add_data; the layout itself keeps only references, so what they refer to must outlive
 * it. choose_building_rotated also serves LoneHouses, which draws its building before the village
 * is planned.
 */
#include "mods/townweave/layout.h"

#include <algorithm>

#include "mods/townweave/namegen.h"
#include "mods/townweave/roads.h"

namespace hearthvale {

// Compares half-open ranges: along x, a piece at 0 with width 5 takes 0 to 4, so one that starts
// at 5 only touches it. A piece of width 0 at 3 overlaps it, but one at 0 doesn't.
bool collide(const GroundArea& a, const GroundArea& b) {
    return a.pos.x < b.pos.x + b.bsizex && b.pos.x < a.pos.x + a.bsizex && a.pos.z < b.pos.z + b.bsizez &&
           b.pos.z < a.pos.z + a.bsizez;
}

VillageLayout::VillageLayout(const VillageConfig& config, const VillageLog& log, const VillageTypes& types,
                             const Buildings& buildings, const VillagePlaces& places, const Materials& materials,
                             const Replacements& replacements, const Registry& content)
    : config_(config),
      log_(log),
      types_(types),
      buildings_(buildings),
      places_(places),
      materials_(materials),
      replacements_(replacements),
      content_(content) {}

// Filled replacements mark a finished plan, and then only the name is set again. The name uses the
// first draws of the generator, before roads are laid, so it comes out the same with and without a
// finished plan.
void VillageLayout::generate_village(Village& village) const {
    const std::uint64_t seed = places_.get_bseed({village.vx, 0, village.vz});
    Random random(seed);
    village.name = generate_village_name_with_prefix(random, village);
    Village::Plan& plan = village.to_add_data;
    if (!plan.replacements.empty()) return;

    static const VillageType unknown_type;
    const VillageType* found = types_.find(village.village_type);
    const VillageType& type = found != nullptr ? *found : unknown_type;
    if (plan.bpos.empty()) {
        plan.bpos = Roads(*this, village, type, random).lay();
        if (village.village_type == "medieval" && type.space_between_buildings >= 2 && plan.bpos.size() > 3)
            plan.dirt_roads = generate_dirt_roads(village);
    }
    // Starts again from the same seed, so that the materials don't depend on how many numbers the
    // roads have drawn.
    Random materials(seed);
    plan.replacements = materials_.get_replacement_list(village.village_type, materials);
    plan.plantlist = plants(village, type);
}

std::string VillageLayout::generate_village_name_with_prefix(Random& random, const Village& village) const {
    const std::string name = generate_village_name(random);
    if (!village.is_single_house || village.to_add_data.bpos.empty()) return name;
    const BuildingRecord* building = buildings_.find(village.to_add_data.bpos.front().btype);
    if (building == nullptr) return translate("Abandoned building");
    const VillageType* type = types_.find(building->entry.typ);
    if (type == nullptr || (type->name_prefix.empty() && type->name_postfix.empty()))
        return translate("House") + " " + name;
    return type->name_prefix + name + type->name_postfix;
}

// ---- Buildings

std::optional<int> VillageLayout::choose_building(const std::vector<VillagePlot>& plots, Random& random,
                                                  const std::string& village_type) const {
    const auto entry_of = [&](const VillagePlot& plot) -> const BuildingEntry* {
        const BuildingRecord* building = buildings_.find(plot.btype);
        return building == nullptr ? nullptr : &building->entry;
    };
    // Perhaps no building of the type is allowed here, so the number of attempts is limited.
    constexpr int ATTEMPTS = 100;
    for (int i = 0; i < ATTEMPTS; ++i) {
        const auto number = buildings_.at_weight(village_type, random.between(1, Buildings::WEIGHTS));
        if (!number) {
            log_.print(DEBUG_LEVEL_INFO, "Unsupported village type : " + village_type);
            return {};
        }
        const BuildingEntry& entry = buildings_.find(*number)->entry;
        // Only the last plot in the list counts, so buildings with the same `avoid` may return
        // once another one stands between them.
        if (!entry.avoid.empty() && !plots.empty())
            if (const BuildingEntry* last = entry_of(plots.back()); last != nullptr && last->avoid == entry.avoid)
                continue;
        const auto alike = [&](const VillagePlot& plot) {
            const BuildingEntry* other = entry_of(plot);
            return plot.btype == *number || (other != nullptr && !entry.typ.empty() && other->typ == entry.typ);
        };
        // 0 sets no limit. Otherwise plots with the same building or the same non-empty typ count
        // together: with pervillage 2, one plot of each sort makes 2, 2 < 2 fails, and another
        // building is drawn.
        if (entry.pervillage == 0 || std::count_if(plots.begin(), plots.end(), alike) < entry.pervillage) return number;
    }
    return {};
}

std::optional<VillagePlot> VillageLayout::choose_building_rotated(const std::vector<VillagePlot>& plots, Pos pos,
                                                                  Random& random, int o,
                                                                  const std::string& village_type) const {
    const auto number = choose_building(plots, random, village_type);
    if (!number) return {};
    const BuildingRecord& building = *buildings_.find(*number);
    VillagePlot plot;
    plot.pos = pos;
    plot.btype = *number;
    plot.road_nr = 1;
    plot.side = 1;
    plot.o = o;
    // With o = 3 and an orient of 2 this gives 5 % 4 = 1. That is odd, so the sizes are swapped
    // below and a building of 10 by 6 nodes takes 6 by 10 on the map.
    if (!building.entry.no_rotate) plot.brotate = (o + random.pick(building.orients)) % 4;
    plot.bsizex = building.plan.size.x;
    plot.bsizez = building.plan.size.z;
    if (plot.brotate % 2 == 1) std::swap(plot.bsizex, plot.bsizez);
    plot.mirror = !building.entry.nomirror && random.one_in(2);
    return plot;
}

// Counts any `inh` other than 0, whereas VillageMapgen::find_or_store asks for more than 0. Plots
// without a known building don't count.
int VillageLayout::count_inhabitated_buildings(const Village& village) const {
    const std::vector<VillagePlot>& plots = village.to_add_data.bpos;
    return static_cast<int>(std::count_if(plots.begin(), plots.end(), [&](const VillagePlot& plot) {
        const BuildingRecord* building = buildings_.find(plot.btype);
        return building != nullptr && building->entry.inh != 0;
    }));
}

// ---- Dirt roads and plants

namespace {

// A dirt road that is still growing, away from its plot.
struct Strip : DirtRoad {
    bool backwards = false;  // the road grows towards lower x or z

    // Keeps the end where the road began in place. A backwards road at x = 10 with length 3
    // becomes x = 9 with length 4 and still ends before 13. grow(-1) undoes one step.
    void grow(int by) {
        int& corner = o % 2 == 0 ? pos.x : pos.z;
        (o % 2 == 0 ? bsizex : bsizez) += by;
        if (backwards) corner -= by;
    }
};

Strip strip(Pos corner, int size_x, int size_z, int o, bool backwards) {
    Strip made;
    made.pos = corner;
    made.bsizex = size_x;
    made.bsizez = size_z;
    made.o = o;
    made.backwards = backwards;
    return made;
}

bool collides(const GroundArea& area, const std::vector<VillagePlot>& plots) {
    return std::any_of(plots.begin(), plots.end(), [&](const VillagePlot& plot) { return collide(area, plot); });
}

// Returns the first part of a plot's dirt road. If the plot is a road, the dirt road continues it at one end. If it has
// a house, the dirt road runs along one side of it.
Strip first_strip(const VillagePlot& plot, const std::vector<VillagePlot>& plots) {
    constexpr int WIDTH = 2, LENGTH = 3;
    const Pos p = plot.pos;
    // Centres the dirt road on the end of the road: a width of 5 gives an offset of 1. A width of
    // 1 gives -1, so that the strip covers the road's own node and the one before it.
    const auto middle = [](int size) { return size >= WIDTH ? (size - WIDTH) / 2 : -1; };
    if (plot.is_road() && plot.bsizex > plot.bsizez) {
        const int z = p.z + middle(plot.bsizez);
        const Strip before = strip({p.x - LENGTH, p.y, z}, LENGTH, WIDTH, 0, true);
        return collides(before, plots) ? strip({p.x + plot.bsizex, p.y, z}, LENGTH, WIDTH, 2, false) : before;
    }
    if (plot.is_road()) {
        const int x = p.x + middle(plot.bsizex);
        const Strip before = strip({x, p.y, p.z - LENGTH}, WIDTH, LENGTH, 1, true);
        return collides(before, plots) ? strip({x, p.y, p.z + plot.bsizez}, WIDTH, LENGTH, 3, false) : before;
    }
    // Strips for houses lie on the side of lower z for an even o and of lower x for an odd one,
    // one node longer than the plot.
    const int along_x = plot.bsizex + 1, along_z = plot.bsizez + 1;
    switch (plot.o) {
        case 0: return strip({p.x - plot.side, p.y, p.z - WIDTH}, along_x, WIDTH, 0, false);
        case 1: return strip({p.x - WIDTH, p.y, p.z - plot.side + 2}, WIDTH, along_z, 1, true);
        case 2: return strip({p.x - plot.side + 2, p.y, p.z - WIDTH}, along_x, WIDTH, 2, true);
        default: return strip({p.x - WIDTH, p.y, p.z - plot.side}, WIDTH, along_z, 3, false);
    }
}

}  // namespace

// Accepted roads block later parallel ones, so the order of the plots decides which of two roads
// gets a place that both could take.
std::vector<DirtRoad> VillageLayout::generate_dirt_roads(const Village& village) const {
    const std::vector<VillagePlot>& plots = village.to_add_data.bpos;
    std::vector<DirtRoad> roads;
    for (const VillagePlot& plot : plots) {
        Strip way = first_strip(plot, plots);
        // Dirt roads may cross each other, but parallel ones may not overlap.
        const auto free = [&] {
            return !collides(way, plots) && std::none_of(roads.begin(), roads.end(), [&](const DirtRoad& road) {
                return road.o % 2 == way.o % 2 && collide(way, road);
            });
        };
        while (free() && places_.inside_village_area(way.pos.x, way.pos.z, village) &&
               places_.inside_village_area(way.pos.x + way.bsizex, way.pos.z + way.bsizez, village))
            way.grow(1);
        // Only a collision is taken back by one step; a road that stopped at the edge of the
        // village keeps its last step. A first strip that collides at once is shortened by one
        // node here, and dropped if that doesn't help.
        if (!free()) way.grow(-1);
        if (free()) roads.push_back(way);
    }
    return roads;
}

std::vector<VillagePlant> VillageLayout::plants(const Village& village, const VillageType& type) const {
    const ReplacementTable table = replacements_.get_replacement_table(village.to_add_data.replacements);
    const NodeId sapling = replacements_.get_content_id_replaced("default:sapling", table);
    // The odds are looked up under the name that the sapling has after replacement; 25 applies
    // when the config has none for it.
    const auto known = config_.sapling_probability.find(content_.name(sapling));
    const int one_in = known == config_.sapling_probability.end() ? 25 : known->second;
    const VillagePlant plant =
        village.is_single_house
            ? VillagePlant{replacements_.get_content_id_replaced("default:grass_5", table), 30}
            : VillagePlant{replacements_.get_content_id_replaced(type.plant_type, table), type.plant_frequency};
    // VillageMapgen::village_area_fill_with_plants tries the list in order, so the sapling gets
    // the first chance. Odds of 25 with a sapling_divisor of 2 become one in 50.
    return {{sapling, one_in * type.sapling_divisor}, plant};
}

}  // namespace hearthvale
