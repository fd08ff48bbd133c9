#include "mods/folkmind/ways/pathfinder.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <optional>
#include <queue>
#include <tuple>
#include <unordered_map>

namespace hearthvale {
namespace {

constexpr std::size_t MOST_OPEN = 100;     // with more places left to look at, a search also starts from the goal
constexpr std::size_t MOST_PLACES = 2000;  // places looked at in one search; twice as many for a far path
constexpr std::size_t MOST_STEPS = 100;    // steps of a path that isn't far

constexpr double HALF_WIDTH = 0.25;  // of a walker, with some room to spare
constexpr double SAMPLE = 0.1;       // nodes between two points of a straight way that are looked at

int distance_between(Pos a, Pos b) {
    const int dx = std::abs(a.x - b.x), dz = std::abs(a.z - b.z);
    return 14 * std::min(dx, dz) + 10 * std::abs(dx - dz);
}
int cost_of_step(Pos a, Pos b) { return distance_between(a, b) * (std::abs(a.y - b.y) + 1); }

// The steps that a walker can take. Each node is read only once.
class Steps {
public:
    Steps(const WalkRules& rules, const Walker& walker) : rules_(rules), walker_(walker) {}

    WalkKind look(Pos pos) {
        std::optional<WalkKind>& known = cell(pos);
        if (!known) {
            const NodeId node = rules_.node(pos);
            known = rules_.kind(node);
            if (known == WalkKind::clear && walker_.is_hurt_by && walker_.is_hurt_by(node)) known = WalkKind::barrier;
            if (known == WalkKind::clear && walker_.swims && rules_.is_liquid(node)) known = WalkKind::floor;
            if (known == WalkKind::openable && walker_.is_locked_out && walker_.is_locked_out(pos))
                known = WalkKind::barrier;
        }
        return *known;
    }
    bool solid(Pos pos) { return look(pos) >= WalkKind::floor; }
    // Whether the walker can stand in a node, with ground below him and enough room above.
    bool stands(Pos pos) { return is_ground(pos.below()) && has_room(pos); }

    // Returns the node in which the walker stands whose feet are in a node, or nullopt when he can't stand there. Under
    // water, it is the one above its surface.
    std::optional<Pos> place_of(Pos feet) {
        if (!solid(feet)) return drop(feet);
        do {
            feet = feet.above();
        } while (walker_.swims && rules_.is_liquid(rules_.node(feet)));
        return stands(feet) ? std::optional(feet) : std::nullopt;
    }

    // Returns the node in which the walker stands after one step to a side, or nullopt when the way is blocked.
    std::optional<Pos> step(Pos from, Pos side) {
        const Pos column = from + side;
        const auto to = solid(column) ? climb(from, column) : drop(column);
        if (!to || side.x == 0 || side.z == 0) return to;
        // A diagonal step also passes through the nodes on both sides of the corner.
        for (const Pos beside : {from + Pos{side.x, 0, 0}, from + Pos{0, 0, side.z}})
            if (!drop(beside) || (to->y > from.y && !can_rise(beside, *to))) return {};
        return to;
    }

    template <class F>
    void for_each_from(Pos from, F&& f) {
        for_each_side([&](Pos side) {
            if (const auto to = step(from, side)) f(*to);
        });
    }
    // Calls `f` with each node from which the walker gets to `to` in one step.
    template <class F>
    void for_each_to(Pos to, F&& f) {
        for_each_side([&](Pos side) {
            const Pos column = to + side;
            for (int y = -walker_.jump_height; y < walker_.fear_height; ++y)
                if (const Pos from = column.above(y); stands(from) && step(from, -side) == to) f(from);
        });
    }

private:
    template <class F>
    static void for_each_side(F&& f) {
        for (int z = -1; z <= 1; ++z)
            for (int x = -1; x <= 1; ++x)
                if (x != 0 || z != 0) f(Pos{x, 0, z});
    }
    bool is_ground(Pos pos) { return solid(pos) && look(pos) != WalkKind::barrier; }
    bool has_room(Pos pos) {
        for (int y = 0; y < walker_.height; ++y)
            if (solid(pos.above(y))) return false;
        return true;
    }
    // Whether the walker can climb from `feet` to `to`: nothing is above him up to the height of his head there.
    bool can_rise(Pos feet, Pos to) {
        for (Pos head = feet.above(); head.y < to.y + walker_.height; head = head.above())
            if (look(head) != WalkKind::clear) return false;
        return true;
    }

    std::optional<Pos> climb(Pos from, Pos column) {
        Pos to = column;
        for (int left = walker_.jump_height; solid(to); to = to.above())
            if (--left < 0) return {};
        return stands(to) && can_rise(from, to) ? std::optional(to) : std::nullopt;
    }
    std::optional<Pos> drop(Pos column) {
        if (!has_room(column)) return {};
        Pos to = column;
        for (int left = walker_.fear_height; !solid(to.below()); to = to.below())
            if (--left <= 0 || look(to) == WalkKind::ceiling) return {};
        return is_ground(to.below()) ? std::optional(to) : std::nullopt;
    }

    // The nodes that were read are kept in small cubes, because the next one is mostly near the last one.
    std::optional<WalkKind>& cell(Pos pos) {
        const Pos cube{pos.x >> 3, pos.y >> 3, pos.z >> 3};
        if (last_ == nullptr || cube != last_cube_) {
            last_ = &cubes_[cube];
            last_cube_ = cube;
        }
        return (*last_)[static_cast<std::size_t>((pos.x & 7) | (pos.y & 7) << 3 | (pos.z & 7) << 6)];
    }

    const WalkRules& rules_;
    const Walker& walker_;
    using Cube = std::array<std::optional<WalkKind>, 512>;
    std::unordered_map<Pos, Cube> cubes_;
    Cube* last_ = nullptr;
    Pos last_cube_;
};

// A search that starts from one end of a path and looks for the other.
class Search {
public:
    Search(Pos start, Pos goal) : goal_(goal) { reach(start, start, 0); }

    std::size_t open() const { return reached_.size() - looked_at_; }  // places that are known but not yet looked at
    std::size_t looked_at() const { return looked_at_; }
    bool has_looked_at(Pos pos) const {
        const auto reached = reached_.find(pos);
        return reached != reached_.end() && reached->second.done;
    }

    // Looks at the best open place and returns it. The places that `for_each_next` lists from there become known. There
    // has to be an open place.
    template <class ForEachNext>
    Pos look_on(const ForEachNext& for_each_next) {
        for (;;) {
            const Pos at = std::get<Pos>(open_.top());
            open_.pop();
            Reached& here = reached_.at(at);
            if (std::exchange(here.done, true)) continue;
            ++looked_at_;
            const int cost = here.cost;
            for_each_next(at, [&](Pos next) { reach(next, at, cost + cost_of_step(at, next)); });
            return at;
        }
    }
    // Returns the places from a known one back to the start, including both.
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

    // The expected cost, the distance to the goal, the order of discovery, and the place. The least one comes first.
    using Open = std::tuple<int, int, int, Pos>;

    const Pos goal_;
    std::unordered_map<Pos, Reached> reached_;
    std::priority_queue<Open, std::vector<Open>, std::greater<>> open_;
    std::size_t looked_at_ = 0;
    int count_ = 0;
};

}  // namespace

std::vector<PathStep> Pathfinder::find_path(Pos start, Pos goal, const Walker& walker, bool far) const {
    const std::size_t most_places = far ? 2 * MOST_PLACES : MOST_PLACES;
    Steps steps(rules_, walker);
    start = WalkRules::place_of(start, steps.look(start));
    if (start == goal || !steps.stands(goal)) return {};

    Search there(start, goal), back(goal, start);
    std::optional<Pos> met;
    for (bool both = false; !met;) {
        // In open land there are too many places to look at. The goal is often in a house, from which only few paths
        // lead out, so the search then starts from there as well.
        both = both || there.open() > MOST_OPEN;
        if (there.open() == 0 || back.open() == 0 || there.looked_at() + back.looked_at() >= most_places) return {};
        if (both && back.open() < there.open()) {
            const Pos at = back.look_on([&](Pos from, const auto& f) { steps.for_each_to(from, f); });
            if (there.has_looked_at(at)) met = at;
        } else {
            const Pos at = there.look_on([&](Pos from, const auto& f) { steps.for_each_from(from, f); });
            if (at == goal || back.has_looked_at(at)) met = at;
        }
    }
    std::vector<Pos> way = there.way_back(*met);
    std::reverse(way.begin(), way.end());
    const std::vector<Pos> rest = back.way_back(*met);
    way.insert(way.end(), rest.begin() + 1, rest.end());
    if (!far && way.size() > MOST_STEPS + 1) return {};

    std::vector<PathStep> path;
    for (std::size_t i = 1; i < way.size(); ++i) {
        const WalkKind kind = steps.look(way[i]);
        path.push_back({way[i], kind == WalkKind::clear      ? PathStep::walkable
                                : kind == WalkKind::openable ? PathStep::openable
                                                             : PathStep::non_walkable});
    }
    return path;
}

std::optional<Pos> Pathfinder::place_of(const Vec& feet, const Walker& walker) const {
    Steps steps(rules_, walker);
    std::optional<Pos> nearest;
    double least = INFINITY;
    for (int z = -1; z <= 1; ++z)
        for (int x = -1; x <= 1; ++x) {
            const Pos column = node_at(feet) + Pos{x, 0, z};
            const double far = std::hypot(column.x - feet.x, column.z - feet.z);
            if (far >= least) continue;
            if (const auto place = steps.place_of(column)) {
                nearest = place;
                least = far;
            }
        }
    return nearest;
}

bool Pathfinder::is_clear(const Vec& from, const Vec& way, const Walker& walker) const {
    Steps steps(rules_, walker);
    const std::optional<Pos> start = steps.place_of(node_at(from));
    if (!start) return false;
    const int samples = static_cast<int>(std::ceil(way.length() / SAMPLE));
    const auto is_line_clear = [&](const Vec& begin) {
        Pos at = *start;
        for (int i = 0; i <= samples; ++i) {
            const Pos next = node_at(begin + way * (static_cast<double>(i) / samples));
            if (next.x == at.x && next.z == at.z) continue;
            const auto to = steps.step(at, {next.x - at.x, 0, next.z - at.z});
            if (!to || to->y > at.y + 1 || steps.look(*to) != WalkKind::clear) return false;
            at = *to;
        }
        return true;
    };
    const Vec side = Vec(way.z, 0, -way.x).normalized() * HALF_WIDTH;
    return is_line_clear(from + side) && is_line_clear(from - side);
}

}  // namespace hearthvale
