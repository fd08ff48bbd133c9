/*
 * Makes 20,000 random additions and removals in a BlockIndex and in a std::map and expects both to
 * hold the same entries throughout. The values can only be moved, so growing and erasing must do
 * without copies.
 */
#include "engine/world/block_index.h"

#include <gtest/gtest.h>

#include <map>
#include <memory>

#include "engine/base/random.h"

namespace hearthvale {
namespace {

TEST(BlockIndex, FindsWhatWasAddedAndNotRemovedAgain) {
    BlockIndex<std::unique_ptr<int>> index;
    std::map<BlockPos, int> expected;
    Random random(1);
    EXPECT_EQ(index.find({}), nullptr);
    for (int i = 0; i < 20'000; ++i) {
        // At most 13 * 13 * 13 = 2197 places, so many are overwritten, or removed and added again.
        const BlockPos pos{random.between(-6, 6), random.between(-6, 6), random.between(-6, 6)};
        if (random.one_in(2)) {
            index[pos] = std::make_unique<int>(i);
            expected[pos] = i;
        } else {
            index.erase(pos);
            expected.erase(pos);
        }
        ASSERT_EQ(index.size(), expected.size());
        if (i % 100 != 0) continue;
        // The box reaches past all places in use, so empty ones are looked up too.
        for_each_block(Box{{-100, -100, -100}, {100, 100, 100}}, [&](BlockPos p) {
            const auto* found = index.find(p);
            const auto it = expected.find(p);
            ASSERT_EQ(found != nullptr, it != expected.end());
            if (found != nullptr) {
                ASSERT_EQ(**found, it->second);
            }
        });
    }
    std::size_t count = 0;
    index.for_each([&](BlockPos pos, const auto& value) { count += expected.at(pos) == *value; });
    EXPECT_EQ(count, expected.size());
}

}  // namespace
}  // namespace hearthvale
