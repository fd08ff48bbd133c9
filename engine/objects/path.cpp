#include <cstdlib>
#include <queue>
#include <tuple>

#include "engine/objects/objects.h"

namespace hearthvale {
namespace {

constexpr std::size_t MOST_PLACES = 10'000;  // looked at in one search

// Ways of somebody of two nodes' height over walkable ground.
class PathSearch {
public:
    PathSearch(const Map& map, const Registry& content, const PathOptions& options)
        : map_(map), content_(content), options_(options) {}

    std::vector<Pos> find(Pos from, Pos to) {
        const auto start = ground_under(from), goal = ground_under(to);
        if (!start || !goal) return {};
        area_ = Box::spanning(*start, *goal).grown(std::max(0, options_.search_distance));
        goal_ = *goal;
        reach(*start, *start, 0);
        while (!open_.empty() && reached_.size() < MOST_PLACES) {
            const Pos at = std::get<Pos>(open_.top());
            open_.pop();
            if (at == goal_) return way_to(at);
            Reached& here = reached_.at(at);
            if (std::exchange(here.done, true)) continue;
            for (const Pos side : {Pos{0, 0, 1}, {1, 0, 0}, {0, 0, -1}, {-1, 0, 0}}) step(at, side, here.cost);
        }
        return {};
    }

private:
    struct Reached {
        int cost;
        Pos from;
        bool done = false;
    };

    bool free(Pos pos) const {
        const NodeId id = map_.get(pos).id;
        return !content_.traits(id).walkable && content_.node(id).damage_per_second <= 0;
    }
    bool is_ground(Pos pos) const {
        // What reaches out of its cell is a fence.
        const NodeTraits& ground = content_.traits(map_.get(pos).id);
        return ground.walkable && !ground.oversized;
    }
    bool stands(Pos pos) const { return is_ground(pos.below()) && free(pos) && free(pos.above()); }
    // Where somebody stands who drops down from here.
    std::optional<Pos> ground_under(Pos pos) const {
        bool free_above = free(pos.above());
        for (int drop = 0; drop <= options_.max_drop && free(pos.below(drop)); ++drop, free_above = true)
            if (free_above && is_ground(pos.below(drop + 1))) return pos.below(drop);
        return {};
    }

    void step(Pos at, Pos direction, int cost) {
        const Pos side = at + direction;
        if (free(side) && free(side.above())) {
            if (const auto ground = ground_under(side)) reach(*ground, at, cost + 1 + side.y - ground->y);
            return;
        }
        for (int jump = 1; jump <= options_.max_jump && free(at.above(jump + 1)); ++jump)
            if (stands(side.above(jump))) return reach(side.above(jump), at, cost + 1 + jump);
    }

    void reach(Pos pos, Pos from, int cost) {
        if (!area_.contains(pos)) return;
        const auto [it, first] = reached_.try_emplace(pos, Reached{cost, from});
        if (!first) {
            if (it->second.cost <= cost) return;
            it->second = {cost, from};
        }
        const int left = std::abs(goal_.x - pos.x) + std::abs(goal_.y - pos.y) + std::abs(goal_.z - pos.z);
        open_.emplace(cost + left, ++count_, pos);
    }

    std::vector<Pos> way_to(Pos pos) const {
        std::vector<Pos> way{pos};
        while (reached_.at(pos).from != pos) way.push_back(pos = reached_.at(pos).from);
        return {way.rbegin(), way.rend()};
    }

    using Open = std::tuple<int, int, Pos>;  // the least cost to the goal, then the first one found

    const Map& map_;
    const Registry& content_;
    const PathOptions& options_;
    Box area_;
    Pos goal_;
    std::unordered_map<Pos, Reached> reached_;
    std::priority_queue<Open, std::vector<Open>, std::greater<>> open_;
    int count_ = 0;
};

}  // namespace

std::vector<Pos> Objects::find_path(Pos from, Pos to, const PathOptions& options) const {
    return PathSearch(map, content, options).find(from, to);
}

}  // namespace hearthvale
