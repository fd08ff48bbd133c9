/*
 * Turns the shape of a node into boxes at its place in the world. `add` picks the parts by the
 * shape's type, and `put` turns them and shifts them to the node; for a connected shape, `joins`
 * first looks at the neighbours. `add_bodies` does this for a whole region, and nodes with a full
 * body skip `add`. Boxes are appended, so what the vector already holds stays.
 */
#include "engine/objects/node_boxes.h"

#include "engine/base/facing.h"

namespace hearthvale {
namespace {

constexpr int FACING_BITS = 31;  // the rest of `param2` is a colour
constexpr int WALL_BITS = 7;
constexpr double LEVELS = 64;

constexpr double THIN = 1.0 / 16;
const std::vector<Cuboid> FLAT_TOP{{-0.5, 0.5 - THIN, -0.5, 0.5, 0.5, 0.5}};
const std::vector<Cuboid> FLAT_BOTTOM{{-0.5, -0.5, -0.5, 0.5, -0.5 + THIN, 0.5}};
const std::vector<Cuboid> FLAT_SIDE{{-0.5, -0.5, -0.5, -0.5 + THIN, 0.5, 0.5}};

const std::vector<Cuboid>& given(const std::vector<Cuboid>& boxes, const std::vector<Cuboid>& otherwise) {
    return boxes.empty() ? otherwise : boxes;
}

bool turns(ParamType2 kind) { return kind == ParamType2::facedir || kind == ParamType2::colorfacedir; }

Pos side(std::string_view name) {
    if (name == "top") return {0, 1, 0};
    if (name == "bottom") return {0, -1, 0};
    if (name == "front") return {0, 0, -1};
    if (name == "back") return {0, 0, 1};
    // A name that matches none of the others counts as the right side.
    return {name == "left" ? -1 : 1, 0, 0};
}

}  // namespace

void NodeBoxes::add(Pos pos, Node node, const NodeBox& shape, std::vector<Cuboid>& boxes) const {
    const auto put = [&](const std::vector<Cuboid>& parts, int facing = 0) {
        for (const Cuboid& part : parts) boxes.push_back(turned(part, facing) + Vec(pos));
    };
    const ItemDef& def = content_.node(node.id);
    switch (shape.type) {
        case BoxType::regular: boxes.push_back(FULL_NODE + Vec(pos)); break;
        case BoxType::fixed: put(shape.fixed, turns(def.paramtype2) ? node.param2 & FACING_BITS : 0); break;
        case BoxType::leveled:
            for (Cuboid part : shape.fixed) {
                // The level sets only the top: a `param2` of 32 gives 0, the middle of the cube,
                // and 64 gives 0.5, its upper face. `part` is a copy, so the definition keeps its
                // own height.
                part.max.y = -0.5 + node.param2 / LEVELS;
                boxes.push_back(part + Vec(pos));
            }
            break;
        case BoxType::wallmounted:
            // `wall_side` is given for a wall at -x.
            switch (node.param2 & WALL_BITS) {
                case 0: put(given(shape.wall_top, FLAT_TOP)); break;
                case 2: put(given(shape.wall_side, FLAT_SIDE), 2); break;
                case 3: put(given(shape.wall_side, FLAT_SIDE)); break;
                case 4: put(given(shape.wall_side, FLAT_SIDE), 1); break;
                case 5: put(given(shape.wall_side, FLAT_SIDE), 3); break;
                // Takes 1, and also 6 and 7, which the mask lets through.
                default: put(given(shape.wall_bottom, FLAT_BOTTOM));
            }
            break;
        case BoxType::connected:
            put(shape.fixed);
            if (joins(pos, node, {0, 0, -1})) put(shape.connect_front);
            if (joins(pos, node, {-1, 0, 0})) put(shape.connect_left);
            if (joins(pos, node, {0, 0, 1})) put(shape.connect_back);
            if (joins(pos, node, {1, 0, 0})) put(shape.connect_right);
    }
}

bool NodeBoxes::joins(Pos pos, Node node, Pos direction) const {
    const auto takes = [&](NodeId id, NodeId other) {
        // The set of an id is built on first use and kept in `connects_to_`, which is mutable so
        // that const methods can fill it.
        return connects_to_.try_emplace(id, content_.node(id).connects_to).first->second.table(content_)[other] != 0;
    };
    const Node neighbour = map_.get(pos + direction);
    if (!takes(node.id, neighbour.id)) return false;
    const ItemDef& other = content_.node(neighbour.id);
    // Two nodes that both join others are joined only when each of them accepts the other.
    if (other.node_box.type == BoxType::connected && !takes(neighbour.id, node.id)) return false;
    // Some nodes can be joined only at certain sides.
    const int facing = turns(other.paramtype2) ? neighbour.param2 & FACING_BITS : 0;
    // `side` is for an unturned neighbour, so its result is turned as the neighbour is. The side
    // that counts points back at this node: for a `direction` of +x it is -x, which is "left" if
    // the neighbour isn't turned. An empty list allows all sides.
    return other.connect_sides.empty() ||
           std::any_of(other.connect_sides.begin(), other.connect_sides.end(),
                       [&](const std::string& name) { return turned(side(name), facing) == Vec(-direction); });
}

void NodeBoxes::add_bodies(const Cuboid& region, std::vector<Cuboid>& boxes) const {
    for_each_near(region, [&](Pos pos, Node node) {
        const NodeTraits& traits = content_.traits(node.id);
        if (!traits.walkable) return;
        if (traits.full_body)
            boxes.push_back(FULL_NODE + Vec(pos));
        else
            add(pos, node, content_.node(node.id).body(), boxes);
    });
}

}  // namespace hearthvale
