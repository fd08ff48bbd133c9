#include "engine/world/falling.h"

#include "engine/base/facing.h"

namespace hearthvale {
namespace {

Pos support_of(Pos pos, Node node, const ItemDef& def) {
    const bool on_wall = def.paramtype2 == ParamType2::wallmounted || def.paramtype2 == ParamType2::colorwallmounted;
    return on_wall ? pos + wall_to_dir(node.param2) : pos.below();
}

}  // namespace

void Falling::check_around(Pos pos) {
    wait_around(pos);
    if (!letting_go_) check_waiting();
}

bool Falling::check(Pos pos) {
    if (letting_go_) {
        waiting_.push_back(pos);
        return false;
    }
    const bool went = let_go(pos);
    check_waiting();
    return went;
}

bool Falling::has_support(Pos pos, Node node) const {
    return !content_.traits(node.id).attached || supports(support_of(pos, node, content_.node(node.id)));
}

bool Falling::let_go(Pos pos) {
    const Node node = map_.get(pos);
    const NodeTraits& traits = content_.traits(node.id);
    const Gone* gone = nullptr;
    if (traits.falling && !supports(pos.below()))
        gone = &let_fall;
    else if (!has_support(pos, node))
        gone = &break_off;
    if (gone == nullptr) return false;

    letting_go_ = true;
    const NodeMeta& meta = map_.meta(pos);
    map_.remove(pos);
    (*gone)(pos, node, meta);
    letting_go_ = false;
    return true;
}

void Falling::wait_around(Pos pos) {
    // The node above comes before the other neighbours, so that a column falls from its lowest node upwards.
    for (const Pos side : {Pos{0, 0, 0}, {0, 1, 0}, {-1, 0, 0}, {1, 0, 0}, {0, 0, -1}, {0, 0, 1}, {0, -1, 0}})
        waiting_.push_back(pos + side);
}

void Falling::check_waiting() {
    // The list grows while it is worked through. With recursive calls instead, a high column could overflow the stack.
    for (std::size_t i = 0; i < waiting_.size(); ++i)
        if (const Pos pos = waiting_[i]; let_go(pos)) wait_around(pos);
    waiting_.clear();
}

}  // namespace hearthvale
