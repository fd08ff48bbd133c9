/*
 * Checks that reading a list takes time in proportion to its length, by comparing one read of
 * 20,000 entries with 100 reads of 200.
 */
#include "bench/ratio.h"
#include "engine/base/describe.h"

namespace hearthvale {
namespace {

// Reads 20,000 entries altogether, from lists of `length` entries.
void read_lists(benchmark::State& state, int length) {
    // The length has to divide 20,000, or fewer entries are read altogether.
    const Value stored = to_value(std::vector<std::string>(static_cast<std::size_t>(length), "default:stone"));
    std::vector<std::string> names;
    for (auto _ : state)
        for (int i = 0; i < 20000 / length; ++i) from_value(stored, names);
}
const Ratio long_list(
    "reading a list of 20,000 entries, against 100 of 200", 3, [](benchmark::State& state) { read_lists(state, 200); },
    [](benchmark::State& state) { read_lists(state, 20000); });

}  // namespace
}  // namespace hearthvale
