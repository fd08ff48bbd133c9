#include "engine/world/liquids.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <utility>

namespace hearthvale {
namespace {

constexpr std::int64_t HALF_SECOND = Clock::SECOND / 2;
constexpr std::size_t MOST_AT_ONCE = 2000;  // nodes that change; the others follow half a second later
constexpr int MANY = 100;                   // after so many changes in a block, the whole block is checked
constexpr std::array<Pos, 4> AROUND{{{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}}};

template <class T>
void sort_each_once(std::vector<T>& items) {
    std::sort(items.begin(), items.end());
    items.erase(std::unique(items.begin(), items.end()), items.end());
}

}  // namespace

void Liquids::step(double dtime) {
    // This is done in each step to spread the work: in half a second, too much new land can come for a single step.
    gather_awake();
    time_ += static_cast<std::int64_t>(dtime * Clock::SECOND + 0.5);
    for (; time_ >= HALF_SECOND; time_ -= HALF_SECOND) {
        ++half_seconds_;
        flow();
    }
}

void Liquids::flow() {
    gather_awake();
    sort_each_once(awake_);
    // All changes are worked out before the first one is made, so that liquid moves only one node at a time.
    struct Change {
        Pos pos;
        Node old, now;
    };
    std::vector<Change> changes;
    for (const Pos pos : std::exchange(awake_, {})) {
        if (changes.size() == MOST_AT_ONCE) {
            awake_.push_back(pos);
            continue;
        }
        const Node old = map_.get(pos), now = next(pos, half_seconds_);
        if (now != old)
            changes.push_back({pos, old, now});
        else if (will_change(pos))
            awake_.push_back(pos);
    }
    for (const auto& [pos, old, now] : changes) {
        wake(pos);
        if (map_.get(pos) != old) continue;  // a callback has already changed the node
        if (now.id == old.id) {
            map_.swap(pos, now);
            continue;
        }
        if (const auto& on_flood = content_.node(old.id).on_flood) on_flood(pos, old, now);
        map_.set(pos, now);
    }
}

void Liquids::look_up_kinds() {
    if (revision_ == content_.revision() && kinds_.size() == content_.node_count()) return;
    revision_ = content_.revision();
    kinds_.assign(content_.node_count(), {});
    is_liquid_.assign(kinds_.size(), 0);
    can_change_.assign(kinds_.size(), 0);
    for (std::size_t id = 0; id < kinds_.size(); ++id) {
        const ItemDef& def = content_.node(static_cast<NodeId>(id));
        if (def.liquidtype == LiquidType::none || def.liquid_range < 1) continue;
        const NodeId source = content_.known_id(content_.resolve(def.liquid_alternative_source));
        const NodeId flowing = content_.known_id(content_.resolve(def.liquid_alternative_flowing));
        if (source != IGNORE && flowing != IGNORE)
            kinds_[id] = {source, flowing, def.liquid_range, std::max(1, def.liquid_viscosity), def.liquid_renewable};
    }
    for (std::size_t id = 0; id < kinds_.size(); ++id) {
        is_liquid_[id] = is_liquid(static_cast<NodeId>(id));
        can_change_[id] = is_flowing(static_cast<NodeId>(id)) || can_flood(static_cast<NodeId>(id));
    }
}

// ---- Finding the nodes that may have to change

void Liquids::wake(Pos pos) {
    Block* block = map_.block(BlockPos::of(pos));
    if (block == nullptr || block->changes_for_liquids == MANY) return;
    changed_.push_back(pos);
    if (++block->changes_for_liquids == MANY) wake(block->pos.box());
}

void Liquids::wake(Box box) { changed_areas_.push_back(box); }

void Liquids::gather_awake() {
    look_up_kinds();
    std::vector<Pos> near;  // to the changes
    for (const Pos pos : std::exchange(changed_, {})) {
        if (Block* block = map_.block(BlockPos::of(pos))) block->changes_for_liquids = 0;
        bool liquid_near = false;
        for_each_block(Box::around(pos, 2), [&](BlockPos p) { liquid_near = liquid_near || holds(p, is_liquid_); });
        if (!liquid_near) continue;
        near.push_back(pos.below());
        // The node below a liquid decides whether the liquid spreads to the sides. So a change can also affect the
        // nodes beside the one above.
        for (const Pos p : {pos, pos.above()}) {
            near.push_back(p);
            for (const Pos side : AROUND) near.push_back(p + side);
        }
    }
    // A node that may have to change lies up to one node outside the area, and the liquid that flows into it up to two.
    for (const Box& area : std::exchange(changed_areas_, {}))
        for_each_block(area.grown(2), [&](BlockPos pos) {
            if (holds(pos, is_liquid_)) find_liquids(pos.box().intersection(area.grown(2)), near);
        });
    sort_each_once(near);
    std::copy_if(near.begin(), near.end(), std::back_inserter(awake_), [&](Pos pos) { return will_change(pos); });
}

bool Liquids::holds(BlockPos pos, const std::vector<char>& wanted) const {
    const Block* block = map_.block(pos);
    return block != nullptr && block->made && block->holds(wanted);
}

// Adds to `found` the flowing nodes in a part of a block, and the positions into which its liquids could flow.
void Liquids::find_liquids(const Box& part, std::vector<Pos>& found) {
    // Deep in the sea, for example, there is nothing around that liquid could change.
    bool open = false;
    for_each_block({part.min - Pos{1, 1, 1}, part.max + Pos{1, 0, 1}},
                   [&](BlockPos p) { open = open || holds(p, can_change_); });
    if (!open) return;

    nodes_.read(map_, part.grown(1));
    constexpr std::array<Pos, 6> REACHED{{{0, 0, 0}, {0, -1, 0}, AROUND[0], AROUND[1], AROUND[2], AROUND[3]}};
    std::array<std::size_t, REACHED.size()> ways;  // REACHED, as differences between indexes of the buffer
    std::transform(REACHED.begin(), REACHED.end(), ways.begin(),
                   [&](Pos step) { return nodes_.index(part.min + step) - nodes_.index(part.min); });
    for (int z = part.min.z; z <= part.max.z; ++z)
        for (int y = part.min.y; y <= part.max.y; ++y) {
            std::size_t i = nodes_.index({part.min.x, y, z});
            for (int x = part.min.x; x <= part.max.x; ++x, ++i) {
                if (!is_liquid_[nodes_.ids[i]]) continue;
                for (std::size_t way = 0; way < ways.size(); ++way)
                    if (can_change_[nodes_.ids[i + ways[way]]]) found.push_back(Pos{x, y, z} + REACHED[way]);
            }
        }
}

// ---- Working out the next node at a position

bool Liquids::can_flood(NodeId id) const {
    const NodeTraits& t = content_.traits(id);
    return t.floodable && t.liquid == LiquidType::none;
}

// All liquids move in half second 0.
bool Liquids::will_change(Pos pos) const { return next(pos, 0) != map_.get(pos); }

Node Liquids::next(Pos pos, int half_second) const {
    const Node here = map_.get(pos);
    if (!can_change_[here.id]) return here;
    const std::array<Pos, 5> from{pos.above(), pos + AROUND[0], pos + AROUND[1], pos + AROUND[2], pos + AROUND[3]};
    const auto loaded = [&](Pos p) { return map_.loaded(p); };
    if (!loaded(pos.below()) || !std::all_of(from.begin(), from.end(), loaded)) return here;

    const auto moves = [&](const Kind& kind) { return half_second % kind.pace == 0; };
    if (is_liquid(here.id)) {
        const Node due = reaching(pos, kinds_[here.id]).value_or(AIR);
        if (due != here && moves(kinds_[here.id])) return due;
    } else {
        // Liquids don't mix: the first one that arrives takes the position.
        for (const Pos p : from)
            if (const NodeId id = map_.get(p).id; is_liquid(id))
                if (const auto due = reaching(pos, kinds_[id]); due && moves(kinds_[id])) return *due;
    }
    return here;
}

std::optional<Node> Liquids::reaching(Pos pos, const Kind& kind) const {
    int sources = 0, distance = kind.range + 1;
    for (const Pos side : AROUND) {
        const Pos from = pos + side;
        const Node node = map_.get(from);
        if (node.id == kind.source) {
            ++sources;
            distance = 1;
        } else if (node.id == kind.flowing) {
            // Flowing liquid that can go down doesn't spread sideways. Neither does it above a pool of the same liquid.
            const NodeId below = map_.get(from.below()).id;
            if (!can_flood(below) && kinds_[below].source != kind.source)
                distance = std::min(distance, node.param2 + 1);
        }
    }
    const NodeId below = map_.get(pos.below()).id;
    if (kind.renewable && sources >= 2 && !can_flood(below) && below != kind.flowing) return kind.source;
    // Liquid that comes from above can flow its whole range again.
    if (kinds_[map_.get(pos.above()).id].source == kind.source) distance = 1;
    return distance <= kind.range ? std::optional(Node(kind.flowing, distance)) : std::nullopt;
}

}  // namespace hearthvale
