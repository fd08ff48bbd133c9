#include <cstdlib>
#include <limits>

#include "engine/base/place_index.h"
#include "engine/objects/objects.h"

namespace hearthvale {
namespace {

constexpr std::size_t MOST_PLACES = 10'000;  // the most places that one search looks at

// Finds paths over walkable ground for somebody who is two nodes tall.
class PathSearch {
public:
    PathSearch(const Map& map, const Registry& content, const PathOptions& options)
        : map_(map), content_(content), options_(options) {}

    std::vector<Pos> find(Pos from, Pos to) {
        const auto start = ground_under(from), goal = ground_under(to);
        if (!start || !goal) return {};
        area_ = Box::spanning(*start, *goal).grown(std::max(0, options_.search_distance));
        goal_ = *goal;
        straight_ = to_goal(*start);
        reach(*start, 0, 0);
        // `open_` and `open_[detour]` may grow during the loops, but no step leads to a place with a shorter detour.
        for (std::size_t detour = 0; detour < open_.size(); ++detour)
            for (std::size_t i = 0; i < open_[detour].size(); ++i) {
                if (reached_.size() >= MOST_PLACES) return {};
                const std::size_t here = open_[detour][i];
                if (reached_[here].pos == goal_) return way_to(here);
                if (std::exchange(reached_[here].done, true)) continue;
                for (const Pos side : {Pos{0, 0, 1}, {1, 0, 0}, {0, 0, -1}, {-1, 0, 0}}) step(here, side);
            }
        return {};
    }

private:
    struct Reached {
        Pos pos;
        int cost = std::numeric_limits<int>::max();
        std::size_t from = 0;
        bool done = false;
    };
    enum class Footing { free, ground, neither };

    Footing look(Pos pos) const {
        const NodeId id = map_.get(pos).id;
        const NodeTraits& traits = content_.traits(id);
        // Nobody steps onto a node whose boxes reach out of its cube, such as a fence.
        if (traits.walkable) return traits.oversized ? Footing::neither : Footing::ground;
        return content_.node(id).damage_per_second > 0 ? Footing::neither : Footing::free;
    }
    bool free(Pos pos) const { return look(pos) == Footing::free; }
    bool stands(Pos pos) const { return look(pos.below()) == Footing::ground && free(pos) && free(pos.above()); }
    std::optional<Pos> ground_under(Pos pos) const { return free(pos) ? drop(pos, free(pos.above())) : std::nullopt; }
    // Returns where somebody comes to stand who drops down from the free node `pos`. `has_room` says whether the node
    // above it is free too.
    std::optional<Pos> drop(Pos pos, bool has_room) const {
        for (int depth = 0; depth <= options_.max_drop; ++depth, has_room = true) {
            const Footing below = look(pos.below(depth + 1));
            if (below == Footing::ground && has_room) return pos.below(depth);
            if (below != Footing::free) break;
        }
        return {};
    }

    void step(std::size_t from, Pos direction) {
        const Pos at = reached_[from].pos, side = at + direction;
        const int cost = reached_[from].cost + 1;
        // Most neighbours have been reached from elsewhere before, so they are known to have room.
        if (const std::size_t* const known = index_.find(side)) return shorten(*known, from, cost);
        if (free(side) && free(side.above())) {
            if (const auto ground = drop(side, true)) reach(*ground, from, cost + side.y - ground->y);
            return;
        }
        for (int jump = 1; jump <= options_.max_jump && free(at.above(jump + 1)); ++jump)
            if (stands(side.above(jump))) return reach(side.above(jump), from, cost + jump);
    }

    void reach(Pos pos, std::size_t from, int cost) {
        if (!area_.contains(pos)) return;
        if (const std::size_t* const known = index_.find(pos)) return shorten(*known, from, cost);
        index_[pos] = reached_.size();
        reached_.push_back({pos});
        shorten(reached_.size() - 1, from, cost);
    }
    void shorten(std::size_t to, std::size_t from, int cost) {
        Reached& place = reached_[to];
        if (place.cost <= cost) return;
        place.cost = cost;
        place.from = from;
        const auto detour = static_cast<std::size_t>(cost + to_goal(place.pos) - straight_);
        if (open_.size() <= detour) open_.resize(detour + 1);
        open_[detour].push_back(to);
    }

    int to_goal(Pos pos) const {
        return std::abs(goal_.x - pos.x) + std::abs(goal_.y - pos.y) + std::abs(goal_.z - pos.z);
    }
    std::vector<Pos> way_to(std::size_t place) const {
        std::vector<Pos> way{reached_[place].pos};
        while (place != 0) way.push_back(reached_[place = reached_[place].from].pos);
        return {way.rbegin(), way.rend()};
    }

    const Map& map_;
    const Registry& content_;
    const PathOptions& options_;
    Box area_;
    Pos goal_;
    int straight_ = 0;  // the cost of the path if nothing is in the way
    std::vector<Reached> reached_;
    PlaceIndex<Pos, std::size_t> index_;  // the index of each position in `reached_`
    // Indices in `reached_`, by the least detour of a path over them, in the order in which they were found.
    std::vector<std::vector<std::size_t>> open_;
};

}  // namespace

std::vector<Pos> Objects::find_path(Pos from, Pos to, const PathOptions& options) const {
    return PathSearch(map, content, options).find(from, to);
}

}  // namespace hearthvale
