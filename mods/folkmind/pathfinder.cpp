#include "mods/folkmind/pathfinder.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <queue>
#include <tuple>
#include <unordered_map>

namespace hearthvale {
namespace {

constexpr std::size_t MOST_OPEN = 100;   // places that are known and not yet looked at
constexpr std::size_t MOST_STEPS = 100;  // of a way

int distance_between(Pos a, Pos b) {
    const int dx = std::abs(a.x - b.x), dz = std::abs(a.z - b.z);
    return 14 * std::min(dx, dz) + 10 * std::abs(dx - dz);
}
int cost_of_step(Pos a, Pos b) { return distance_between(a, b) * (std::abs(a.y - b.y) + 1); }

// Where somebody can go. Each node is read once.
class Steps {
public:
    Steps(const WalkRules& rules, const Walker& walker) : rules_(rules), walker_(walker) {}

    Footing look(Pos pos) {
        const auto [known, first] = known_.try_emplace(pos, Footing::clear);
        if (first) {
            const NodeId node = rules_.node(pos);
            known->second = rules_.footing(node);
            if (known->second == Footing::clear && walker_.is_hurt_by && walker_.is_hurt_by(node))
                known->second = Footing::barrier;
        }
        return known->second;
    }
    bool solid(Pos pos) { return look(pos) >= Footing::floor; }
    // Whether he can be there, with ground below and room above.
    bool stands(Pos pos) { return is_ground(pos.below()) && has_room(pos, pos.above(walker_.height - 1)); }

    // Where he comes to stand when he goes to a side; nothing when he can't.
    std::optional<Pos> step(Pos from, Pos side) {
        if (side.x != 0 && side.z != 0 && !(passes(from, {side.x, 0, 0}) && passes(from, {0, 0, side.z}))) return {};
        const Pos column = from + side;
        return solid(column) ? climb(from, column) : drop(column);
    }

    // Where he may have come from, at that side. Climbing back from there is dropping to here, and the other way round.
    std::optional<Pos> step_back(Pos to, Pos side) {
        const auto from = ground_level(to + side, walker_.fear_height - 1, walker_.jump_height);
        if (!from || !stands(*from) || step(*from, -side) != to) return {};
        return from;
    }

private:
    bool is_ground(Pos pos) { return solid(pos) && look(pos) != Footing::barrier; }
    bool has_room(Pos low, Pos high) {
        for (; low.y <= high.y; low = low.above())
            if (solid(low)) return false;
        return true;
    }
    // Whether a corner beside it can be cut.
    bool passes(Pos from, Pos side) { return !solid(from + side) && drop(from + side); }

    std::optional<Pos> ground_level(Pos column, int climb, int drop) {
        if (solid(column)) {
            for (; climb > 0; --climb)
                if (column = column.above(); !solid(column)) return column;
        } else {
            for (; drop >= 0; --drop, column = column.below())
                if (solid(column.below())) return column;
        }
        return {};
    }
    std::optional<Pos> climb(Pos from, Pos column) {
        const auto to = ground_level(column, walker_.jump_height, 0);
        if (!to || !stands(*to)) return {};
        for (Pos head = from.above(); head.y < to->y + walker_.height; head = head.above())
            if (look(head) != Footing::clear) return {};
        return to;
    }
    std::optional<Pos> drop(Pos column) {
        const auto to = ground_level(column, 0, walker_.fear_height - 1);
        if (!to || !is_ground(to->below()) || !has_room(column, column.above(walker_.height - 1))) return {};
        for (; column.y > to->y; column = column.below())
            if (look(column) == Footing::ceiling) return {};
        return to;
    }

    const WalkRules& rules_;
    const Walker& walker_;
    std::unordered_map<Pos, Footing> known_;
};

// One search, from one end of a way towards the other.
class Search {
public:
    Search(Pos start, Pos goal) : goal_(goal) { reach(start, start, 0); }

    // The first place looked at that `is_there`; nothing when there is none, or it is too hard to find.
    template <class IsThere, class Step>
    std::optional<Pos> run(const IsThere& is_there, const Step& step) {
        while (!open_.empty()) {
            const Pos at = std::get<Pos>(open_.top());
            open_.pop();
            Reached& here = reached_.at(at);
            if (std::exchange(here.done, true)) continue;
            ++done_;
            if (is_there(at)) return at;
            const int cost = here.cost;
            for (int z = -1; z <= 1; ++z)
                for (int x = -1; x <= 1; ++x) {
                    if (x == 0 && z == 0) continue;
                    if (const auto next = step(at, Pos{x, 0, z})) reach(*next, at, cost + cost_of_step(at, *next));
                }
            if (reached_.size() - done_ > MOST_OPEN) {
                gave_up_ = true;
                return {};
            }
        }
        return {};
    }
    bool gave_up() const { return gave_up_; }

    bool has_looked_at(Pos pos) const {
        const auto reached = reached_.find(pos);
        return reached != reached_.end() && reached->second.done;
    }
    // From a place that was reached back to the start, both included.
    std::vector<Pos> way_back(Pos pos) const {
        std::vector<Pos> way{pos};
        for (Pos from; (from = reached_.at(pos).from) != pos; pos = from) way.push_back(from);
        return way;
    }

private:
    struct Reached {
        int cost;
        Pos from;
        bool done = false;
    };

    void reach(Pos pos, Pos from, int cost) {
        const auto [it, first] = reached_.try_emplace(pos, Reached{cost, from});
        if (!first) {
            if (it->second.done || it->second.cost <= cost) return;
            it->second = {cost, from};
        }
        const int left = distance_between(pos, goal_);
        open_.emplace(cost + left, left, ++count_, pos);
    }

    using Open = std::tuple<int, int, int, Pos>;  // the least cost, then the nearest, then the first one found

    const Pos goal_;
    std::unordered_map<Pos, Reached> reached_;
    std::priority_queue<Open, std::vector<Open>, std::greater<>> open_;
    std::size_t done_ = 0;
    int count_ = 0;
    bool gave_up_ = false;
};

}  // namespace

std::vector<PathStep> Pathfinder::find_path(Pos start, Pos goal, const Walker& walker) const {
    Steps steps(rules_, walker);
    if (steps.solid(start)) start = start.above();  // he stands on something low, such as a slab
    if (start == goal || !steps.stands(goal)) return {};

    Search there(start, goal);
    std::vector<Pos> way;
    if (there.run([&](Pos at) { return at == goal; }, [&](Pos at, Pos side) { return steps.step(at, side); })) {
        way = there.way_back(goal);
        std::reverse(way.begin(), way.end());
    } else if (there.gave_up()) {
        // Out of a house there are few ways, so that it is left sooner than found.
        Search back(goal, start);
        const auto met = back.run([&](Pos at) { return there.has_looked_at(at); },
                                  [&](Pos at, Pos side) { return steps.step_back(at, side); });
        if (!met) return {};
        way = there.way_back(*met);
        std::reverse(way.begin(), way.end());
        const std::vector<Pos> rest = back.way_back(*met);
        way.insert(way.end(), rest.begin() + 1, rest.end());
    }
    if (way.size() > MOST_STEPS + 1) return {};

    std::vector<PathStep> path;
    for (std::size_t i = 1; i < way.size(); ++i) {
        const Footing footing = steps.look(way[i]);
        path.push_back({way[i], footing == Footing::clear      ? PathStep::walkable
                                : footing == Footing::openable ? PathStep::openable
                                                               : PathStep::non_walkable});
    }
    return path;
}

}  // namespace hearthvale
