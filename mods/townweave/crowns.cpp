#include "mods/townweave/crowns.h"

#include <algorithm>

#include "mods/townweave/trees.h"

namespace hearthvale {
namespace {

constexpr int WIDEST = 5;  // a crown ends this many leaves away from its trunk

}  // namespace

VillageCrowns::VillageCrowns(Map& map, Registry& content) : map_(map), content_(content) {}

bool VillageCrowns::in_plot(const VillageArea& area, Pos pos) {
    return area.contains(pos.x, pos.z) && area.at(pos.x, pos.z).use == VillageArea::Use::plot;
}

void VillageCrowns::remove(Pos pos) const {
    const std::vector<char>& lies = lying_.table(content_);
    do {
        map_.swap(pos, AIR);
        pos = pos.above();
    } while (lies[map_.get(pos).id]);
}

void VillageCrowns::mend(VoxelBuffer& buffer, const NewChunk& chunk, const VillageArea& area) const {
    for (const Pos p : chunk.hanging)
        if (buffer.get(p).id == AIR && !in_plot(area, p)) buffer.set(p, map_.get(p));
}

void VillageCrowns::clear_loose(VoxelBuffer& buffer, const NewChunk& chunk, const VillageArea& area) const {
    const std::vector<char>&is_crown = crowns_.table(content_), &is_trunk = trunks_.table(content_),
          &lies = lying_.table(content_);
    const Box near = area.used_land().grown(VillageTrees::CROWN);
    std::vector<Pos> parts;  // trunks and leaves, which may hang loose
    const auto add = [&](Pos p) {
        if (!in_plot(area, p)) parts.push_back(p);
    };
    map_.for_each_in(chunk.box.intersection(near), crowns_, add);
    map_.for_each_in(chunk.box.intersection(near), trunks_, add);
    for (const Pos p : chunk.beyond)
        if (in_plot(area, p))
            remove(p);
        else if (near.contains(p))
            parts.push_back(p);

    if (!parts.empty()) {
        Box around{parts.front(), parts.front()};
        for (const Pos p : parts) around = around.with({p, p});
        erase_held_parts(buffer, around.grown(WIDEST), area);
        for (const Pos p : parts)
            if (const NodeId id = buffer.get(p).id; is_crown[id] || is_trunk[id]) remove(p);
    }
    const auto clear_lying = [&](Pos p) {
        const NodeId id = map_.get(p).id;
        if ((lies[id] || content_.traits(id).attached) && map_.get(p.below()).id == AIR && !in_plot(area, p)) remove(p);
    };
    std::for_each(chunk.hanging.begin(), chunk.hanging.end(), clear_lying);
    std::for_each(chunk.beyond.begin(), chunk.beyond.end(), clear_lying);
}

// Whether a trunk stands on the ground. There may be leaves of other trees between its nodes. Land that isn't loaded
// counts as ground.
bool VillageCrowns::stands(Pos trunk) const {
    const std::vector<char>&is_crown = crowns_.table(content_), &is_trunk = trunks_.table(content_);
    NodeId id;
    while (id = map_.get(trunk).id, is_trunk[id] || is_crown[id]) trunk = trunk.below();
    return id == IGNORE || content_.traits(id).walkable;
}

void VillageCrowns::erase_held_parts(VoxelBuffer& trees, const Box& around, const VillageArea& area) const {
    const std::vector<char>&is_crown = crowns_.table(content_), &is_trunk = trunks_.table(content_);
    trees.read(map_, around.grown(WIDEST));
    // Removes first the trunks, from the ground upwards, and then the leaves around them. Logs in the walls of houses
    // hold no leaves. Leaves on a plot belong to its garden, and hold those beside them.
    std::vector<Pos> trunks;
    const auto take_trunk = [&](Pos p) {
        trees.set(p, AIR);
        trunks.push_back(p);
    };
    map_.for_each_in(around, trunks_, [&](Pos p) {
        if (!in_plot(area, p) && stands(p)) take_trunk(p);
    });
    for (std::size_t i = 0; i < trunks.size(); ++i)
        Box::around(trunks[i], 1).intersection(around).for_each([&](Pos p) {
            if (is_trunk[trees.get(p).id] && !in_plot(area, p)) take_trunk(p);
        });

    std::vector<std::size_t> beside, edge;
    Box::around(around.min, 1).for_each([&](Pos p) { beside.push_back(trees.index(p) - trees.index(around.min)); });
    for (const Pos p : trunks) edge.push_back(trees.index(p));
    map_.for_each_in(around, crowns_, [&](Pos p) {
        if (in_plot(area, p)) edge.push_back(trees.index(p));
    });
    for (int step = 0; step < WIDEST; ++step) {
        std::vector<std::size_t> next;
        for (const std::size_t from : edge)
            for (const std::size_t way : beside) {
                NodeId& id = trees.ids[from + way];
                if (!is_crown[id]) continue;
                id = AIR;
                next.push_back(from + way);
            }
        edge = std::move(next);
    }
}

}  // namespace hearthvale
