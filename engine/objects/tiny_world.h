/*
 * Gives tests a ready set of connected engine parts and a map of 27 filled blocks, in which they
 * register nodes with `node` and let the clock and the objects run on with `wait`.
 */
#pragma once

#include <gtest/gtest.h>

#include "engine/objects/objects.h"

namespace hearthvale {

// A small world for tests, which goes from -16 to 31 on each axis: air over stone, whose surface is at y 0.5.
class TinyWorld : public testing::Test {
protected:
    TinyWorld() {
        map.node_changed = [this](Pos pos) { objects.nodes_changed({pos, pos}); };
        stone = node("stone");
        for (int x = -1; x <= 1; ++x)
            for (int y = -1; y <= 1; ++y)
                for (int z = -1; z <= 1; ++z) {
                    auto block = std::make_unique<Block>();
                    block->pos = {x, y, z};
                    for (int i = 0; i < BLOCK_NODES; ++i)
                        block->nodes.edit()[static_cast<std::size_t>(i)] =
                            (block->pos.corner() + block_offset(i)).y > 0 ? AIR : stone;
                    // The nodes were written straight into the block, so its counts are brought up
                    // to date before the map gets it.
                    block->count_all();
                    block->made = block->active = true;
                    map.add_block(std::move(block));
                }
    }
    NodeId node(const std::string& name, ItemDef def = {}) {
        content.register_node(name, std::move(def));
        return content.id(name);
    }
    // Lets time pass in steps of `step` seconds, as the game does.
    void wait(double seconds, double step = 0.1) {
        // Stopping at half a step absorbs rounding: 0.3 seconds in steps of 0.1 are three steps,
        // although a tiny rest remains.
        for (double left = seconds; left > step / 2; left -= step) {
            clock.advance(static_cast<std::int64_t>(step * Clock::SECOND));
            objects.step_players(step);
            objects.step(step);
            objects.end_step();
        }
    }

    // The order matters: members are constructed from top to bottom, and later ones are given
    // earlier ones.
    Log log;
    Registry content{log};
    Clock clock;
    Map map{content, clock};
    Feed feed;
    Random random;
    Settings settings{log};
    Objects objects{map, content, feed, log, random, settings};
    NodeId stone;
};

inline void expect_at(const Vec& actual, const Vec& expected) {
    EXPECT_LT(distance(actual, expected), 1e-3) << measured_text(actual) << " instead of " << measured_text(expected);
}

}  // namespace hearthvale
