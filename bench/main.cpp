/*
 * Runs the registered benchmarks, sets each work time against its floor and returns 1 if a goal or
 * limit is missed. The constructors of Ratio and Limit register the benchmarks and note the goals
 * in ratios() and limits(), which has to happen before main runs them. Fastest gathers times and
 * values by name, and main looks them up by the same names, so the endings for floor and work must
 * agree in both places.
 */
#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <vector>

#include "bench/ratio.h"

namespace hearthvale {
namespace {

struct Row {
    std::string what;
    double goal;
};
std::vector<Row>& ratios() {
    // Built on first use, because Ratio constants in other files get here before main, in no fixed
    // order.
    static std::vector<Row> rows;
    return rows;
}
std::vector<Row>& limits() {
    static std::vector<Row> rows;
    return rows;
}

// Keeps the shortest processor time of each benchmark's repetitions, since disturbances only lengthen it.
class Fastest : public benchmark::BenchmarkReporter {
public:
    bool ReportContext(const Context&) override { return true; }
    void ReportRuns(const std::vector<Run>& runs) override {
        for (const Run& run : runs) {
            // Skips the mean, median and other aggregates that the library adds for repetitions.
            if (run.run_type != Run::RT_Iteration) continue;
            if (const auto value = run.counters.find("value"); value != run.counters.end())
                values_[run.run_name.function_name] = value->second;
            const double seconds = run.cpu_accumulated_time / static_cast<double>(run.iterations);
            const auto [it, first] = seconds_.emplace(run.run_name.function_name, seconds);
            if (!first) it->second = std::min(it->second, seconds);
        }
    }
    double seconds(const std::string& name) const {
        const auto it = seconds_.find(name);
        // 0 stands for a benchmark that did not run, as when a filter leaves it out.
        return it == seconds_.end() ? 0 : it->second;
    }
    const std::map<std::string, double>& values() const { return values_; }

private:
    std::map<std::string, double> seconds_;
    std::map<std::string, double> values_;  // the results of `Limit`s by name
};

}  // namespace

Ratio::Ratio(std::string what, double goal, Function baseline, Function work) {
    for (const auto& [part, function] : {std::pair{"floor", baseline}, std::pair{"work", work}})
        benchmark::RegisterBenchmark((what + ": " + part).c_str(), function)->Repetitions(5)->MeasureProcessCPUTime();
    // Moves what only now, since the loop above needs it for both names.
    ratios().push_back({std::move(what), goal});
}

Limit::Limit(std::string what, double limit, double (*measure)()) {
    benchmark::RegisterBenchmark(what.c_str(), [measure](benchmark::State& state) {
        for (auto _ : state) state.counters["value"] = measure();
    })->Iterations(1);
    limits().push_back({std::move(what), limit});
}

}  // namespace hearthvale

int main(int argc, char** argv) {
    using namespace hearthvale;
    benchmark::Initialize(&argc, argv);
    Fastest fastest;
    benchmark::RunSpecifiedBenchmarks(&fastest);
    bool reached = true;
    fmt::print("{:<70} {:>12} {:>12} {:>8} {:>6}\n", "", "floor us", "work us", "ratio", "goal");
    for (const auto& [what, goal] : ratios()) {
        const double baseline = fastest.seconds(what + ": floor"), work = fastest.seconds(what + ": work");
        if (baseline == 0) continue;
        fmt::print("{:<70} {:>12.3f} {:>12.3f} {:>8.2f} {:>6}{}\n", what, baseline * 1e6, work * 1e6, work / baseline,
                   goal, work / baseline > goal ? "  missed" : "");
        // A ratio equal to the goal still counts as reached: 2 us over 1 us meets a goal of 2.
        reached = reached && work / baseline <= goal;
    }
    for (const auto& [what, limit] : limits()) {
        const auto value = fastest.values().find(what);
        if (value == fastest.values().end()) continue;
        fmt::print("{:<70} {:>34.2f} {:>6}{}\n", what, value->second, limit, value->second > limit ? "  missed" : "");
        reached = reached && value->second <= limit;
    }
    return reached ? 0 : 1;
}
