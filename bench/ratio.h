#pragma once

#include <benchmark/benchmark.h>

#include <string>

namespace hearthvale {

// A row of the printed results that compares the processor time of `work` with that of `baseline`, measured in the
// same run. The baseline is the same or simpler work, written out in this folder without calling the engine. `goal` is
// the highest ratio that counts as reached.
//
//     const Ratio setting("setting a node whose light stays the same", 40,
//                         [](benchmark::State& state) { for (auto _ : state) ...; },
//                         [](benchmark::State& state) { for (auto _ : state) ...; });
//
// Some baselines do call the engine: for the same work in a smaller world or without an addition, or for another kind
// of work to compare with.
class Ratio {
public:
    using Function = void (*)(benchmark::State&);

    Ratio(std::string what, double goal, Function baseline, Function work);
};

// A row of the printed results for a value with a fixed limit, such as the duration of the longest of many steps. It is
// measured once.
class Limit {
public:
    Limit(std::string what, double limit, double (*measure)());
};

}  // namespace hearthvale
