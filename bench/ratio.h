#pragma once

#include <benchmark/benchmark.h>

#include <string>

namespace hearthvale {

// One row of the table: the processor time of some work beside that of a floor, measured in the same run. The floor
// is written out in this folder and calls nothing of the engine.
//
//     const Ratio setting("setting a node whose light stays the same", 40,
//                         [](benchmark::State& state) { for (auto _ : state) ...; },
//                         [](benchmark::State& state) { for (auto _ : state) ...; });
//
// Where the question is how something grows, the floor is the same work in a small world.
class Ratio {
public:
    using Function = void (*)(benchmark::State&);

    Ratio(std::string what, double goal, Function floor, Function work);
};

// One row about a value that has a limit of its own, such as the longest of many steps. It is measured once.
class Limit {
public:
    Limit(std::string what, double limit, double (*measure)());
};

}  // namespace hearthvale
