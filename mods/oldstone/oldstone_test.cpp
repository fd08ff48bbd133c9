/*
 * Checks the package in a running game: where rocks and clay end up, what broken rocks drop, and
 * how bad materials are refused. The terrain tests write a made-up chunk into the map, run the
 * generator over it with twenty seeds, and then look at node counts or single positions. Repeating
 * the runs makes up for the generator's low chances, so the tests can expect a result.
 */
#include "mods/oldstone/oldstone.h"

#include "engine/base/errors.h"
#include "engine/terrain/terrain.h"
#include "engine/world/voxel_buffer.h"
#include "mods/default/default.h"
#include "mods/game_test.h"
#include "mods/stairs/stairs.h"

namespace hearthvale {
namespace {

// Members are built in this order, and Oldstone needs the ones above it. The game starts only in
// the constructor's body, when everything is registered.
struct OldstoneTest : GameTest {
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    Stairs stairs{engine};
    Oldstone oldstone{engine, default_, stairs};

    OldstoneTest() { start(); }

    // Fills a chunk with the nodes that `name_at` returns, and adds the rocks and clay of twenty seeds. Returns the
    // number of nodes by name.
    template <class Name>
    std::map<std::string, int> made_of(int bottom, Name name_at) {
        const NewChunk chunk{{{-32, bottom, -32}, {47, bottom + 79, 47}}, 0, {}};
        // The buffer covers the whole box, so it replaces whatever emerging the land has put
        // there.
        engine.terrain.emerge(chunk.box);
        VoxelBuffer buffer(chunk.box);
        chunk.box.for_each([&](Pos p) { buffer.set(p, id(name_at(p))); });
        engine.map.write(buffer);
        // Rocks and clays add 1 to 11 to the chunk's seed. Steps of 1000 keep those sums apart, so
        // no two runs repeat a random sequence.
        for (std::uint32_t seed = 1; seed <= 20; ++seed) oldstone.strata.generate_strati({chunk.box, seed * 1000, {}});
        std::map<std::string, int> counts;
        for (const auto& [node, count] : engine.map.count_in(chunk.box)) counts[engine.content.name(node)] = count;
        return counts;
    }
};

TEST_F(OldstoneTest, RocksLieInTheStoneOfTheirHeights) {
    const auto ground = [](Pos p) { return p.y % 20 == 0 ? "default:dirt" : "default:stone"; };
    // The chunk reaches from y = -112 to -33. Shale has the least room, as its band starts at -50:
    // 18 levels make one attempt per run, with a chance of one in four.
    const auto deep = made_of(-112, ground);
    for (const char* rock : {"shale", "slate", "schist", "basalt", "marble"})
        EXPECT_GT(deep.contains(std::string("oldstone:") + rock) ? deep.at(std::string("oldstone:") + rock) : 0, 500)
            << rock;
    // Lenses of gneiss start at -250 or lower, so this chunk is skipped for them.
    EXPECT_FALSE(deep.contains("oldstone:gneiss"));
    // The dirt lies at -100, -80, -60 and -40.
    EXPECT_EQ(deep.at("default:dirt"), 4 * 80 * 80) << "only stone becomes rock";

    const auto high = made_of(48, ground);
    EXPECT_EQ(high.size(), 2U) << "no rock lies up there";
}

TEST_F(OldstoneTest, ClayLiesAtTheShore) {
    // There is a beach on the left, and a lake with a sandy bottom on the right.
    made_of(-32, [](Pos p) {
        if (p.y > 0 || (p.y == 0 && p.x >= 0)) return p.y > 0 ? "air" : "default:water_source";
        return p.y >= -1 ? "default:sand" : "default:stone";
    });
    // Level 1 turns the sand at y = 0, and both mud and silt have that level.
    const std::string& beach = name({-20, 0, 0});
    EXPECT_TRUE(beach == "oldstone:mud" || beach == "oldstone:silt") << beach;
    // Water lies 8 nodes away on four sides here, and three are enough to prevent a patch.
    EXPECT_EQ(name({20, -1, 0}), "default:sand") << "open water stays clear";
    EXPECT_EQ(name({20, 0, 0}), "default:water_source");
}

TEST_F(OldstoneTest, SomeRocksBreak) {
    for (const auto& [rock, broken] : {std::pair{"basalt", 1000}, std::pair{"tuff", 2000}}) {
        const std::string name = std::string("oldstone:") + rock;
        std::map<std::string, int> drops;
        for (int i = 0; i < 3000; ++i) {
            const auto dug = engine.building.drops(id(name));
            ASSERT_EQ(dug.size(), 1U);
            ++drops[dug[0].to_text()];
        }
        // The standard deviation is about 26, the root of 3000 * 1/3 * 2/3, so 150 leaves ample
        // room for chance.
        EXPECT_NEAR(drops[name + "_rubble"], broken, 150);
        EXPECT_NEAR(drops[name], 3000 - broken, 150);
    }
}

TEST_F(OldstoneTest, ReinforcesWhatHasATexture) {
    EXPECT_THROW(oldstone.register_reinforce("Nothing", {}), LoadError);
    EXPECT_THROW(oldstone.register_stairs("oldstone:nothing"), LoadError);
    // One letter per tile lets a single comparison check the number of faces and their order.
    std::string faces;
    for (const Tile& tile : engine.content.item("oldstone:reinforced_wood_left").tiles)
        faces += tile.name.ends_with("reinforce_right.png") ? 'r' : 'l';
    EXPECT_EQ(faces, "rrrrll");
}

}  // namespace
}  // namespace hearthvale
