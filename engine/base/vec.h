#pragma once

#include <algorithm>
#include <cmath>
#include <compare>
#include <cstddef>
#include <functional>
#include <iosfwd>
#include <numbers>

namespace hearthvale {

// The position of a node in the world. Nodes are unit cubes centred on whole coordinates; y points up.
struct Pos {
    int x = 0;
    int y = 0;
    int z = 0;

    // Sorts by x, then y, then z: the order in which most searches return positions.
    auto operator<=>(const Pos&) const = default;

    constexpr Pos operator+(Pos o) const { return {x + o.x, y + o.y, z + o.z}; }
    constexpr Pos operator-(Pos o) const { return {x - o.x, y - o.y, z - o.z}; }
    constexpr Pos operator-() const { return {-x, -y, -z}; }
    constexpr Pos operator*(int n) const { return {x * n, y * n, z * n}; }
    constexpr Pos& operator+=(Pos o) { return *this = *this + o; }
    constexpr Pos above(int n = 1) const { return {x, y + n, z}; }
    constexpr Pos below(int n = 1) const { return {x, y - n, z}; }
};

// A point or a direction in the world, in nodes.
struct Vec {
    double x = 0;
    double y = 0;
    double z = 0;

    constexpr Vec() = default;
    constexpr Vec(double x_, double y_, double z_) : x(x_), y(y_), z(z_) {}
    constexpr Vec(Pos p) : x(p.x), y(p.y), z(p.z) {}  // the centre of the node

    bool operator==(const Vec&) const = default;

    constexpr Vec operator+(const Vec& o) const { return {x + o.x, y + o.y, z + o.z}; }
    constexpr Vec operator-(const Vec& o) const { return {x - o.x, y - o.y, z - o.z}; }
    constexpr Vec operator-() const { return {-x, -y, -z}; }
    constexpr Vec operator*(double n) const { return {x * n, y * n, z * n}; }
    constexpr Vec operator/(double n) const { return {x / n, y / n, z / n}; }
    constexpr Vec& operator+=(const Vec& o) { return *this = *this + o; }
    constexpr Vec& operator-=(const Vec& o) { return *this = *this - o; }

    constexpr double dot(const Vec& o) const { return x * o.x + y * o.y + z * o.z; }
    double length() const { return std::sqrt(dot(*this)); }
    // Returns the vector scaled to length 1. A zero vector stays as it is.
    Vec normalized() const {
        const double l = length();
        return l > 0 ? *this / l : Vec{};
    }
};

// Writes "(x,y,z)", also for a `Pos`. Failed tests show positions this way.
std::ostream& operator<<(std::ostream& out, const Vec& v);

// Whether no coordinate is infinite or NaN.
inline bool finite(const Vec& v) { return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z); }

inline double distance(const Vec& a, const Vec& b) { return (a - b).length(); }

// Nodes exist up to this distance from the middle of the world, on each axis.
inline constexpr int WORLD_LIMIT = 31000;
constexpr bool in_world(Pos p) {
    const auto ok = [](int c) { return c >= -WORLD_LIMIT && c <= WORLD_LIMIT; };
    return ok(p.x) && ok(p.y) && ok(p.z);
}

// Returns the position of the node that contains a point. For a point outside the world, the position is outside too.
inline Pos node_at(const Vec& v) {
    const auto whole = [](double c) { return static_cast<int>(std::floor(std::clamp(c, -1e6, 1e6) + 0.5)); };
    return {whole(v.x), whole(v.y), whole(v.z)};
}

// A box of nodes. The corners `min` and `max` belong to it.
struct Box {
    Pos min;
    Pos max;

    bool operator==(const Box&) const = default;

    static constexpr Box around(Pos p, int r) { return {p - Pos{r, r, r}, p + Pos{r, r, r}}; }
    // Returns the box between any two opposite corners.
    static constexpr Box spanning(Pos a, Pos b) {
        return {{std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)},
                {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)}};
    }
    constexpr bool contains(Pos p) const {
        return p.x >= min.x && p.x <= max.x && p.y >= min.y && p.y <= max.y && p.z >= min.z && p.z <= max.z;
    }
    constexpr bool empty() const { return max.x < min.x || max.y < min.y || max.z < min.z; }
    constexpr Pos size() const { return max - min + Pos{1, 1, 1}; }
    constexpr std::size_t volume() const {
        const Pos s = size();
        return empty() ? 0
                       : static_cast<std::size_t>(s.x) * static_cast<std::size_t>(s.y) * static_cast<std::size_t>(s.z);
    }
    constexpr Box grown(int n) const { return {min - Pos{n, n, n}, max + Pos{n, n, n}}; }
    // The result may be empty.
    constexpr Box intersection(const Box& o) const {
        return {{std::max(min.x, o.min.x), std::max(min.y, o.min.y), std::max(min.z, o.min.z)},
                {std::min(max.x, o.max.x), std::min(max.y, o.max.y), std::min(max.z, o.max.z)}};
    }

    // Returns the smallest box that contains both.
    constexpr Box with(const Box& o) const {
        return {{std::min(min.x, o.min.x), std::min(min.y, o.min.y), std::min(min.z, o.min.z)},
                {std::max(max.x, o.max.x), std::max(max.y, o.max.y), std::max(max.z, o.max.z)}};
    }

    // Calls `f(Pos)` for each position in the box, sorted by x, then y, then z.
    template <class F>
    void for_each(F&& f) const {
        for (int x = min.x; x <= max.x; ++x)
            for (int y = min.y; y <= max.y; ++y)
                for (int z = min.z; z <= max.z; ++z) f(Pos{x, y, z});
    }
};

// A box in space. Boxes for collision, selection and drawing are relative to the position of their node or object.
struct Cuboid {
    Vec min;
    Vec max;

    constexpr Cuboid() = default;
    constexpr Cuboid(Vec min_, Vec max_) : min(min_), max(max_) {}
    constexpr Cuboid(double x1, double y1, double z1, double x2, double y2, double z2)
        : min(x1, y1, z1), max(x2, y2, z2) {}

    bool operator==(const Cuboid&) const = default;
    constexpr Cuboid operator+(const Vec& v) const { return {min + v, max + v}; }
    static void fields(auto& r, auto&& field) {
        field("min", r.min);
        field("max", r.max);
    }
};

inline constexpr Cuboid FULL_NODE{-0.5, -0.5, -0.5, 0.5, 0.5, 0.5};

// Yaw and pitch are in radians. A yaw of 0 looks to +z, and it grows towards -x. A pitch grows upwards.
inline Vec yaw_to_dir(double yaw) { return {-std::sin(yaw), 0, std::cos(yaw)}; }
inline double dir_to_yaw(const Vec& d) { return std::atan2(-d.x, d.z); }

}  // namespace hearthvale

template <>
struct std::hash<hearthvale::Pos> {
    std::size_t operator()(hearthvale::Pos p) const noexcept {
        // Each coordinate fits into 21 bits. The multiplication spreads neighbouring positions over the hash table.
        const auto part = [](int c) { return static_cast<std::size_t>(c) & 0x1fffff; };
        const std::size_t key = part(p.x) | part(p.y) << 21 | part(p.z) << 42;
        return (key * 0x9e3779b97f4a7c15ULL) >> 16;
    }
};
