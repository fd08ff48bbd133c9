#pragma once

#include <cstddef>
#include <cstdint>

namespace hearthvale {

// A source of random numbers that depend on the seed alone and are the same on every machine. Most of the game's
// rules share one source; terrain makes its own from the world's seed. The numbers that follow from a seed must never
// change, since stored worlds go on making land from their seed.
class Random {
public:
    explicit Random(std::uint64_t seed = 0) { reseed(seed); }

    void reseed(std::uint64_t seed) {
        state_ = seed;
        next();
    }

    std::uint32_t next() {
        state_ += 0x9e3779b97f4a7c15ULL;
        std::uint64_t z = state_;
        z = (z ^ (z >> 30)) * 0xbf58476d1ce4e5b9ULL;
        z = (z ^ (z >> 27)) * 0x94d049bb133111ebULL;
        return static_cast<std::uint32_t>((z ^ (z >> 31)) >> 32);
    }

    // Returns a whole number from `lo` to `hi`, both included.
    int between(int lo, int hi) {
        if (hi <= lo) return lo;
        const auto range = static_cast<std::uint64_t>(static_cast<std::int64_t>(hi) - lo + 1);
        return static_cast<int>(lo + static_cast<std::int64_t>(next() * range >> 32));
    }
    // Returns a number of at least 0 and less than 1.
    double fraction() { return next() * 0x1p-32; }
    double between(double lo, double hi) { return lo + (hi - lo) * fraction(); }
    bool one_in(int n) { return n <= 1 || between(1, n) == 1; }
    // Returns a random entry of a list, which must not be empty.
    const auto& pick(const auto& list) {
        return list[static_cast<std::size_t>(between(0, static_cast<int>(list.size()) - 1))];
    }

private:
    std::uint64_t state_ = 0;
};

}  // namespace hearthvale
