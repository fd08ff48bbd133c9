/*
 * Applies the same random additions and removals to the index and to a `std::map`, which serves as
 * the model, and compares the two along the way and at the end.
 */
#include "engine/base/place_index.h"

#include <gtest/gtest.h>

#include <map>
#include <memory>

#include "engine/base/random.h"

namespace hearthvale {
namespace {

TEST(PlaceIndex, FindsWhatWasAddedAndNotRemovedAgain) {
    PlaceIndex<Pos, std::unique_ptr<int>> index;
    std::map<Pos, int> expected;
    Random random(1);
    EXPECT_EQ(index.find({}), nullptr);
    for (int i = 0; i < 20'000; ++i) {
        // There are only 13 * 13 * 13 = 2197 positions for 20,000 steps, so entries are often
        // replaced, removed and added again.
        const Pos pos{random.between(-6, 6), random.between(-6, 6), random.between(-6, 6)};
        if (random.one_in(2)) {
            index[pos] = std::make_unique<int>(i);
            expected[pos] = i;
        } else {
            index.erase(pos);
            expected.erase(pos);
        }
        ASSERT_EQ(index.size(), expected.size());
        if (i % 100 != 0) continue;
        Box::around({}, 7).for_each([&](Pos p) {
            const auto* found = index.find(p);
            const auto it = expected.find(p);
            ASSERT_EQ(found != nullptr, it != expected.end());
            if (found != nullptr) {
                ASSERT_EQ(**found, it->second);
            }
        });
    }
    std::size_t count = 0;
    // `at` throws if the index holds a position that the model lacks.
    index.for_each([&](Pos pos, const auto& value) { count += expected.at(pos) == *value; });
    EXPECT_EQ(count, expected.size());
}

}  // namespace
}  // namespace hearthvale
