#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/describe.h"
#include "engine/base/vec.h"

namespace hearthvale {

inline float mix(float a, float b, float blend) { return a + (b - a) * blend; }

// Smooth random fields. Equal records give equal values for everybody in one world.
struct NoiseParams {
    double offset = 0;
    double scale = 1;
    Vec spread{250, 250, 250};  // the size of its waves, in nodes
    int seed = 0;
    int octaves = 3;       // each has waves of half the size ...
    double persist = 0.6;  // ... and so much of the height of the one before
    std::string flags;     // "absvalue": each octave folded at 0. "eased": smooth, as all are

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

// A field joined with the world's seed. Without offset and scale its values spread over about
// +-(1 + p + p^2 ...), p being `persist`.
class Noise {
public:
    Noise(NoiseParams params, std::uint64_t world_seed);

    double at(double x, double z) const;
    double at(double x, double y, double z) const;

    // The very same values for every node of a box, x fastest, then y, then z; of a flat map x, then
    // z. What neighbours share is worked out once, so these are many times faster.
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
