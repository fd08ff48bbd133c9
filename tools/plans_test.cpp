#include <gtest/gtest.h>

#include "engine/base/package_files.h"
#include "engine/terrain/schematic.h"

namespace hearthvale {
namespace {

const std::filesystem::path PLANS = package_files() / "default/schematics";

// Leaves decay unless their trunk is at most `radius` nodes away on each axis.
struct Leaf {
    std::string trunk;
    int radius;
};
const std::map<std::string, Leaf> LEAVES{
    {"default:leaves", {"default:tree", 3}},
    {"default:apple", {"default:tree", 3}},
    {"default:jungleleaves", {"default:jungletree", 2}},
    {"default:pine_needles", {"default:pine_tree", 3}},
    {"default:acacia_leaves", {"default:acacia_tree", 2}},
    {"default:aspen_leaves", {"default:aspen_tree", 3}},
    {"default:bush_leaves", {"default:bush_stem", 1}},
    {"default:acacia_bush_leaves", {"default:acacia_bush_stem", 1}},
    {"default:pine_bush_needles", {"default:pine_bush_stem", 1}},
};
const std::set<std::string> WOOD{
    "default:tree",       "default:jungletree", "default:pine_tree",        "default:acacia_tree",
    "default:aspen_tree", "default:bush_stem",  "default:acacia_bush_stem", "default:pine_bush_stem",
    "default:cactus"};
// Nodes that need another one below them: otherwise they fall, or hang in the air.
const std::set<std::string> STANDING{"default:snow", "default:papyrus", "flowers:mushroom_brown",
                                     "flowers:mushroom_red"};
const std::set<std::string> OTHERS{"default:dirt", "default:dry_dirt", "default:blueberry_bush_leaves",
                                   "default:blueberry_bush_leaves_with_berries"};

// A plant that grows from a sapling: the sapling's cell in the plan, and the greatest number of layers that the plan
// may have.
struct Grown {
    Pos foot;
    int layers;
};
const std::map<std::string, Grown> GROWN{
    {"apple_tree", {{3, 1, 3}, 8}},
    {"jungle_tree", {{2, 1, 2}, 17}},
    {"emergent_jungle_tree", {{3, 5, 3}, 37}},
    {"pine_tree", {{2, 1, 2}, 16}},
    {"small_pine_tree", {{2, 1, 2}, 16}},
    {"snowy_pine_tree", {{2, 1, 2}, 16}},
    {"snowy_small_pine_tree", {{2, 1, 2}, 16}},
    {"acacia_tree", {{4, 1, 4}, 9}},
    {"aspen_tree", {{2, 1, 2}, 14}},
    {"bush", {{1, 1, 1}, 3}},
    {"blueberry_bush", {{1, 0, 1}, 2}},
    {"acacia_bush", {{1, 1, 1}, 3}},
    {"pine_bush", {{1, 1, 1}, 3}},
    {"large_cactus", {{2, 1, 2}, 7}},
};
const std::set<std::string> OTHER_PLANS{"apple_log", "jungle_log",      "pine_log",           "acacia_log",
                                        "aspen_log", "papyrus_on_dirt", "papyrus_on_dry_dirt"};

struct Plan {
    explicit Plan(const std::string& name) : plan(Schematic::read(PLANS / (name + ".vxp"))) {}

    const std::string& name(Pos p) const { return plan.names.at(plan.at(p).name); }
    bool optional(int y) const { return plan.layer_probability[static_cast<std::size_t>(y)] != Schematic::ALWAYS; }
    // Whether a node is there in every plant that is made from the plan.
    bool certain(Pos p) const {
        return all.contains(p) && plan.at(p).probability == Schematic::ALWAYS && !optional(p.y);
    }
    bool has_near(Pos p, int radius, const std::string& node) const {
        bool has = false;
        Box::around(p, radius).intersection(all).for_each(
            [&](Pos near) { has |= certain(near) && name(near) == node; });
        return has;
    }

    Schematic plan;
    Box all{{0, 0, 0}, plan.size - Pos{1, 1, 1}};
};

TEST(Plans, LeavesStayAndNothingHangsInTheAir) {
    std::set<std::string> names = OTHER_PLANS;
    for (const auto& [kind, grown] : GROWN) {
        const bool snowy = kind.starts_with("snowy_"), tree = kind.ends_with("_tree");
        if (!snowy) names.insert(kind);
        if (tree) names.insert(kind + "_from_sapling");
    }
    EXPECT_EQ(names.size(), 28U);
    for (const std::string& name : names) {
        const Plan plan(name);
        plan.all.for_each([&](Pos p) {
            SCOPED_TRACE(fmt::format("{} at {} {} {}: {}", name, p.x, p.y, p.z, plan.name(p)));
            const Schematic::Cell& cell = plan.plan.at(p);
            const std::string& node = plan.name(p);
            if (node == "air") {
                EXPECT_EQ(cell.probability, 0);
            } else if (const auto leaf = LEAVES.find(node); leaf != LEAVES.end()) {
                EXPECT_EQ(cell.param2, 0);  // other values mark leaves that a player has placed
                EXPECT_TRUE(plan.has_near(p, leaf->second.radius, leaf->second.trunk)) << "no trunk is near";
                // A picked apple only grows again beside leaves.
                EXPECT_TRUE(node != "default:apple" || plan.has_near(p, 1, "default:leaves"));
            } else if (STANDING.contains(node)) {
                EXPECT_TRUE(plan.certain(p.below())) << "nothing is under it";
            } else {
                EXPECT_TRUE(WOOD.contains(node) || OTHERS.contains(node));
            }
        });
    }
}

TEST(Plans, TreesGrowFromTheirSaplingAndLeaveRoomBelow) {
    for (const auto& [kind, grown] : GROWN) {
        SCOPED_TRACE(kind);
        const bool tree = kind.ends_with("_tree");
        const Plan plan(tree ? kind + "_from_sapling" : kind);
        const Pos foot = grown.foot;
        // The sapling's cell is in the middle of the plan, so that it stays there however the plan is turned.
        EXPECT_EQ(plan.plan.size.x, 2 * foot.x + 1);
        EXPECT_EQ(plan.plan.size.z, 2 * foot.z + 1);
        EXPECT_LE(plan.plan.size.y, grown.layers);
        EXPECT_TRUE(plan.certain(foot));

        std::set<Pos> wood;
        int lowest_leaf = plan.plan.size.y, left_out = 0;
        for (int y = 0; y < plan.plan.size.y; ++y) {
            Box{{0, y, 0}, {plan.all.max.x, y, plan.all.max.z}}.for_each([&](Pos p) {
                const std::string& node = plan.name(p);
                if (node == "air") return;
                if (WOOD.contains(node)) wood.insert(p);
                if (LEAVES.contains(node) && node != "default:apple") lowest_leaf = std::min(lowest_leaf, y - left_out);
                // A layer that may be left out consists of the trunk alone, so that the layers above it fit on those
                // below.
                EXPECT_TRUE(!plan.optional(y) || p == (Pos{foot.x, y, foot.z}));
                EXPECT_TRUE(!tree || !WOOD.contains(node) || plan.plan.at(p).probability == Schematic::ALWAYS);
            });
            left_out += plan.optional(y);
        }
        EXPECT_TRUE(!tree || lowest_leaf >= foot.y + 2) << "nobody can walk under it";

        // All wood is connected, at least along the edges of its nodes.
        std::vector<Pos> reached{foot};
        wood.erase(foot);
        while (!reached.empty()) {
            const Pos from = reached.back();
            reached.pop_back();
            Box::around(from, 1).for_each([&](Pos p) {
                const Pos d = p - from;
                if (std::abs(d.x) + std::abs(d.y) + std::abs(d.z) < 3 && wood.erase(p) != 0) reached.push_back(p);
            });
        }
        EXPECT_TRUE(wood.empty());
    }
    EXPECT_EQ(Plan("emergent_jungle_tree").plan.size.y, 32);
}

}  // namespace
}  // namespace hearthvale
