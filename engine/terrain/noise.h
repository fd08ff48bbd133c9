#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/describe.h"
#include "engine/base/vec.h"

namespace hearthvale {

inline float mix(float a, float b, float blend) { return a + (b - a) * blend; }

// The parameters of a smooth random field. Within one world, equal parameters always give equal values.
struct NoiseParams {
    double offset = 0;
    double scale = 1;
    Vec spread{250, 250, 250};  // the size of the waves in the first octave, in nodes
    int seed = 0;
    int octaves = 3;       // in each octave, the waves are half as large as in the one before ...
    double persist = 0.6;  // ... and their height is multiplied by this
    // "absvalue": each octave counts with its absolute value. "eased" has no effect, since all fields are smooth.
    std::string flags;

    bool operator==(const NoiseParams&) const = default;
    static void fields(auto& r, auto&& field) {
        field("offset", r.offset);
        field("scale", r.scale);
        field("spread", r.spread);
        field("seed", r.seed);
        field("octaves", r.octaves);
        field("persist", r.persist);
        field("flags", r.flags);
    }
};

// The random field that some parameters describe in one world. With an offset of 0 and a scale of 1, its values lie
// within about +-(1 + p + p^2 ...), where p is `persist`.
class Noise {
public:
    Noise(NoiseParams params, std::uint64_t world_seed);

    double at(double x, double z) const;
    double at(double x, double y, double z) const;

    // Fill `values` with exactly what `at` returns for each node of a flat area (x fastest, then z) or of a box (x
    // fastest, then y, then z). This is many times faster than calling `at`, since neighbouring nodes share most of the
    // calculation.
    void map(Pos corner, int size_x, int size_z, std::vector<float>& values) const;
    void map(Box box, std::vector<float>& values) const;

    const NoiseParams& params() const { return params_; }

private:
    template <class F>
    void each_octave(F&& f) const;
    template <class MakeRow>
    double sum(double x, MakeRow&& make_row) const;

    NoiseParams params_;
    std::uint32_t seed_;
    bool absolute_;
};

}  // namespace hearthvale
