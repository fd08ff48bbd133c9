#include "mods/townweave/crowns.h"

#include <algorithm>

#include "mods/townweave/trees.h"

namespace hearthvale {

VillageCrowns::VillageCrowns(Map& map, Registry& content)
    : map_(map), content_(content), snow_(content.id("default:snow")) {}

// Whether a trunk is near enough to a leaf; those in the walls of houses hold none.
bool VillageCrowns::hangs(const VoxelBuffer& buffer, Pos leaf, const VillageArea& area) const {
    constexpr int FAR = VillageTrees::CROWN;
    const std::vector<char>& is_trunk = trunks_.table(content_);
    for (int x = leaf.x - FAR; x <= leaf.x + FAR; ++x)
        for (int z = leaf.z - FAR; z <= leaf.z + FAR; ++z) {
            if (area.contains(x, z) && area.at(x, z).use == VillageArea::Use::plot) continue;
            for (int y = leaf.y - FAR; y <= leaf.y + FAR; ++y)
                if (is_trunk[buffer.get({x, y, z}).id]) return true;
        }
    return false;
}

void VillageCrowns::mend(VoxelBuffer& buffer, const NewChunk& chunk, const VillageArea& area) const {
    for (const Pos p : chunk.hanging)
        if (buffer.get(p).id == AIR && area.at(p.x, p.z).use != VillageArea::Use::plot && hangs(buffer, p, area))
            buffer.set(p, map_.get(p));
}

void VillageCrowns::clear_loose(VoxelBuffer& loose, const NewChunk& chunk, const VillageArea& area) const {
    const std::vector<char>& is_crown = crowns_.table(content_);
    const auto use = [&](Pos p) { return area.contains(p.x, p.z) ? area.at(p.x, p.z).use : VillageArea::Use::none; };
    const auto in_plot = [&](Pos p) { return use(p) == VillageArea::Use::plot; };
    const auto shaped_near = [&](Pos p) {
        constexpr int FAR = VillageTrees::CROWN;
        for (const int x : {0, -FAR, FAR})
            for (const int z : {0, -FAR, FAR})
                if (use(p + Pos{x, 0, z}) != VillageArea::Use::none) return true;
        return false;
    };
    const auto remove = [&](Pos p) {
        map_.swap(p, AIR);
        if (map_.get(p.above()).id == snow_) map_.swap(p.above(), AIR);
    };

    for (const Pos p : chunk.beyond)
        if (in_plot(p)) remove(p);

    std::vector<Pos> leaves;
    const auto add = [&](Pos p) {
        if (!in_plot(p) && shaped_near(p)) leaves.push_back(p);
    };
    map_.for_each_in(chunk.box.cut(area.taken().grown(VillageTrees::CROWN)), crowns_, add);
    std::for_each(chunk.beyond.begin(), chunk.beyond.end(), add);
    if (leaves.empty()) return;

    // What a trunk holds goes out of the buffer, leaf by leaf from the trunks outwards. What stays in it hangs loose.
    constexpr int WIDEST = 5;
    Box around{leaves.front(), leaves.front()};
    for (const Pos leaf : leaves) around = around.with({leaf, leaf});
    around = around.grown(WIDEST).cut(chunk.box.grown(OVERHANG));
    loose.read(map_, around.grown(WIDEST));
    std::vector<std::size_t> beside, edge;
    Box::around(around.min, 1).for_each([&](Pos p) { beside.push_back(loose.index(p) - loose.index(around.min)); });
    map_.for_each_in(around, trunks_, [&](Pos p) { edge.push_back(loose.index(p)); });
    for (int step = 0; step < WIDEST; ++step) {
        std::vector<std::size_t> next;
        for (const std::size_t from : edge)
            for (const std::size_t way : beside) {
                NodeId& id = loose.ids[from + way];
                if (!is_crown[id]) continue;
                id = AIR;
                next.push_back(from + way);
            }
        edge = std::move(next);
    }
    for (const Pos p : leaves)
        if (is_crown[loose.get(p).id]) remove(p);
}

}  // namespace hearthvale
