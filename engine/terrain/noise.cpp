#include "engine/terrain/noise.h"

// Gradient noise: each point of a lattice has a slope of its own, and between the points these slopes are blended.
// Along x, a field is therefore a blend of two straight lines, one from each side of the lattice cell. `at` calculates
// these lines for one point, `map` only once for all nodes of a row that lie in one cell.
namespace hearthvale {
namespace {

std::uint32_t scramble(std::uint32_t h) {
    h = (h ^ h >> 15) * 0x2c1b3c6du;
    h = (h ^ h >> 12) * 0x297a2d39u;
    return h ^ h >> 15;
}

// The position of a coordinate between two planes of the lattice.
struct Place {
    int cell;
    float past;   // distance from the lower plane, 0 to 1
    float blend;  // weight of the upper plane, 0 to 1
};

// One axis of an octave's lattice. It is shifted, since otherwise all fields would be 0 at the origin.
struct Axis {
    double per_node;
    double shift;

    Place place(double coordinate) const {
        const double scaled = coordinate * per_node + shift;
        int cell = static_cast<int>(scaled);
        if (scaled < cell) --cell;
        const auto past = static_cast<float>(scaled - cell);
        return {cell, past, past * past * past * (past * (past * 6 - 15) + 10)};
    }
};

struct Octave {
    std::uint32_t seed;
    float height;
    Axis x, y, z;
};

struct Slope {
    float x, y, z;
};
// The lengths of the slopes are chosen so that the values spread as widely as those of a lattice with random numbers
// between -1 and 1.
constexpr float A = 1.9f, B = A * 0.92387953f, C = A * 0.70710678f, D = A * 0.38268343f, E = 1.3f;
constexpr Slope FLAT_SLOPES[] = {{A, 0, 0},  {B, 0, D},  {C, 0, C},  {D, 0, B},   {0, 0, A},   {-D, 0, B},
                                 {-C, 0, C}, {-B, 0, D}, {-A, 0, 0}, {-B, 0, -D}, {-C, 0, -C}, {-D, 0, -B},
                                 {0, 0, -A}, {D, 0, -B}, {C, 0, -C}, {B, 0, -D}};
constexpr Slope SLOPES[] = {{E, E, 0},  {-E, E, 0},  {E, -E, 0}, {-E, -E, 0}, {E, 0, E},  {-E, 0, E},
                            {E, 0, -E}, {-E, 0, -E}, {0, E, E},  {0, -E, E},  {0, E, -E}, {0, -E, -E},
                            {E, E, 0},  {0, -E, E},  {-E, E, 0}, {0, -E, -E}};

// The values along x that follow from the lattice points on one side of a cell.
struct Line {
    float start;  // the value at that side
    float slope;

    float at(float past) const { return start + slope * past; }
};
Line mix_lines(const Line& a, const Line& b, float blend) {
    return {mix(a.start, b.start, blend), mix(a.slope, b.slope, blend)};
}

float between(const Line& left, const Line& right, float past, float blend) {
    return mix(left.at(past), right.at(past - 1), blend);
}

// A row of points along x: those with the same z in a flat field (`FlatRow`), or with the same y and z (`Row`).
struct FlatRow {
    std::uint32_t seed;
    Place z;

    Line side(int x) const {
        const auto from = [&](int cell, float past) {
            const std::uint32_t point =
                static_cast<std::uint32_t>(x) * 0x9e3779b1u + static_cast<std::uint32_t>(cell) * 0xc2b2ae3du;
            const Slope& s = FLAT_SLOPES[scramble(seed + point) % 16];
            return Line{s.z * past, s.x};
        };
        return mix_lines(from(z.cell, z.past), from(z.cell + 1, z.past - 1), z.blend);
    }
};
struct Row {
    std::uint32_t seed;
    Place y, z;

    Line side(int x) const {
        const auto from = [&](int upper_y, int upper_z) {
            const std::uint32_t point = static_cast<std::uint32_t>(x) * 0x9e3779b1u +
                                        static_cast<std::uint32_t>(y.cell + upper_y) * 0x85ebca77u +
                                        static_cast<std::uint32_t>(z.cell + upper_z) * 0xc2b2ae3du;
            const Slope& s = SLOPES[scramble(seed + point) % 16];
            return Line{s.y * (y.past - static_cast<float>(upper_y)) + s.z * (z.past - static_cast<float>(upper_z)),
                        s.x};
        };
        return mix_lines(mix_lines(from(0, 0), from(1, 0), y.blend), mix_lines(from(0, 1), from(1, 1), y.blend),
                         z.blend);
    }
};

// The `Place` of each node in a row along x.
struct Places {
    Places(const Axis& axis, int first, int count) {
        for (int i = 0; i < count; ++i) {
            const Place p = axis.place(first + i);
            cell.push_back(p.cell);
            past.push_back(p.past);
            blend.push_back(p.blend);
        }
    }

    std::vector<int> cell;
    std::vector<float> past, blend;
};

template <bool ABSOLUTE, class R>
void add_row(const R& row, const Places& xs, float height, float* values) {
    const int *cell = xs.cell.data(), *end = cell + xs.cell.size();
    const float *past = xs.past.data(), *blend = xs.blend.data();
    int known = *cell;
    Line right = row.side(known);
    while (cell != end) {
        const Line left = *cell == known ? right : row.side(*cell);
        known = *cell + 1;
        right = row.side(known);
        const auto count = std::find_if(cell, end, [&](int c) { return c != known - 1; }) - cell;
        for (std::ptrdiff_t i = 0; i < count; ++i) {
            const float value = between(left, right, past[i], blend[i]);
            values[i] += height * (ABSOLUTE ? std::abs(value) : value);
        }
        cell += count, past += count, blend += count, values += count;
    }
}

}  // namespace

Noise::Noise(NoiseParams params, std::uint64_t world_seed)
    : params_(std::move(params)),
      seed_(scramble(static_cast<std::uint32_t>(world_seed)) +
            scramble(static_cast<std::uint32_t>(world_seed >> 32) + 1) +
            static_cast<std::uint32_t>(params_.seed) * 0x9e3779b1u),
      absolute_(params_.flags.find("absvalue") != std::string::npos) {}

template <class F>
void Noise::each_octave(F&& f) const {
    auto height = static_cast<float>(params_.scale);
    double waves = 1;
    for (int i = 0; i < params_.octaves; ++i) {
        const std::uint32_t seed = scramble(seed_ + static_cast<std::uint32_t>(i));
        const auto shift = [&](int bits) { return static_cast<double>(seed >> bits & 1023) / 1024; };
        f(Octave{seed,
                 height,
                 {waves / params_.spread.x, shift(0)},
                 {waves / params_.spread.y, shift(10)},
                 {waves / params_.spread.z, shift(20)}});
        height *= static_cast<float>(params_.persist);
        waves *= 2;
    }
}

template <class MakeRow>
double Noise::sum(double x, MakeRow&& make_row) const {
    auto sum = static_cast<float>(params_.offset);
    each_octave([&](const Octave& octave) {
        const Place p = octave.x.place(x);
        const auto row = make_row(octave);
        const float value = between(row.side(p.cell), row.side(p.cell + 1), p.past, p.blend);
        sum += octave.height * (absolute_ ? std::abs(value) : value);
    });
    return sum;
}

double Noise::at(double x, double z) const {
    return sum(x, [&](const Octave& o) { return FlatRow{o.seed, o.z.place(z)}; });
}

double Noise::at(double x, double y, double z) const {
    return sum(x, [&](const Octave& o) { return Row{o.seed, o.y.place(y), o.z.place(z)}; });
}

void Noise::map(Pos corner, int size_x, int size_z, std::vector<float>& values) const {
    values.assign(static_cast<std::size_t>(size_x) * static_cast<std::size_t>(size_z),
                  static_cast<float>(params_.offset));
    each_octave([&](const Octave& o) {
        const Places xs(o.x, corner.x, size_x);
        const auto add = absolute_ ? add_row<true, FlatRow> : add_row<false, FlatRow>;
        float* row = values.data();
        for (int z = 0; z < size_z; ++z, row += size_x) add({o.seed, o.z.place(corner.z + z)}, xs, o.height, row);
    });
}

void Noise::map(Box box, std::vector<float>& values) const {
    const Pos size = box.size();
    values.assign(box.volume(), static_cast<float>(params_.offset));
    each_octave([&](const Octave& o) {
        const Places xs(o.x, box.min.x, size.x);
        const auto add = absolute_ ? add_row<true, Row> : add_row<false, Row>;
        float* row = values.data();
        for (int z = box.min.z; z <= box.max.z; ++z)
            for (int y = box.min.y; y <= box.max.y; ++y, row += size.x)
                add({o.seed, o.y.place(y), o.z.place(z)}, xs, o.height, row);
    });
}

}  // namespace hearthvale
