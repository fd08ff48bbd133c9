#pragma once

#include <cstddef>
#include <cstdint>

namespace hearthvale {

// Random numbers that depend on the seed alone, on every machine. The game's rules share one
// general source; terrain makes its own from the world's seed. Stored worlds rest on the sequence.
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

    // A whole number from lo to hi, both included.
    int between(int lo, int hi) {
        if (hi <= lo) return lo;
        const auto range = static_cast<std::uint64_t>(static_cast<std::int64_t>(hi) - lo + 1);
        return static_cast<int>(lo + static_cast<std::int64_t>(next() * range >> 32));
    }
    // At least 0, less than 1.
    double fraction() { return next() * 0x1p-32; }
    double between(double lo, double hi) { return lo + (hi - lo) * fraction(); }
    bool one_in(int n) { return n <= 1 || between(1, n) == 1; }
    // One entry of a list that isn't empty.
    const auto& pick(const auto& list) {
        return list[static_cast<std::size_t>(between(0, static_cast<int>(list.size()) - 1))];
    }

private:
    std::uint64_t state_ = 0;
};

}  // namespace hearthvale
