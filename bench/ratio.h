#pragma once

#include <benchmark/benchmark.h>

#include <string>

namespace hearthvale {

// One row of the table: some work beside a floor that is measured in the same run. The floor is
// written out in this folder and calls nothing of the engine.
//
//     const Ratio setting("setting a node whose light stays the same", 40,
//                         [](benchmark::State& state) { for (auto _ : state) ...; },
//                         [](benchmark::State& state) { for (auto _ : state) ...; });
class Ratio {
public:
    using Function = void (*)(benchmark::State&);

    Ratio(std::string what, double goal, Function floor, Function work);
};

}  // namespace hearthvale
