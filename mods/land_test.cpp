#include <gtest/gtest.h>

#include <set>

#include "engine/base/settings.h"
#include "engine/base/temporary_folder.h"
#include "engine/engine.h"
#include "engine/terrain/schematic.h"
#include "engine/terrain/terrain.h"
#include "mods/packages.h"
#include "mods/townweave/area.h"
#include "mods/townweave/townweave.h"

// Tests of new land, with everything that the packages put into it.
namespace hearthvale {
namespace {

struct GameLand : testing::Test {
    GameLand() {
        engine.terrain.on_generated.add([this](const NewChunk& chunk) {
            const int* height = chunk.heightmap.data();
            for (int z = chunk.box.min.z; z <= chunk.box.max.z; ++z)
                for (int x = chunk.box.min.x; x <= chunk.box.max.x; ++x) ground[{x, 0, z}] = *height++;
        });
        engine.start();
    }
    ~GameLand() override { engine.stop(); }
    std::set<NodeId> ids(const std::vector<std::string>& names) {
        std::set<NodeId> ids;
        for (const std::string& name : names) ids.insert(engine.content.id(name));
        return ids;
    }

    const TemporaryFolder world;
    Engine engine{{.world = world.path, .seed = 1, .scripted = true}};
    Packages packages{engine};
    std::unordered_map<Pos, int> ground;  // height of the ground by x and z
};

}  // namespace

TEST_F(GameLand, HasEverythingInItsPlaceOnALongWalk) {
    const Registry& content = engine.content;
    const Box way{{-32, -32, -352}, {2047, 87, -273}};
    // Some chunks are generated alone, and the others between them afterwards.
    for (Pos p = way.min; p.x <= way.max.x; p.x += 160) engine.terrain.emerge({p, p});
    engine.terrain.emerge(way);
    const VoxelBuffer nodes(engine.map, way);
    std::map<std::string, int> wrong;
    // Villages lower the land around them, which the chunks' height maps don't show.
    for (auto& [column, height] : ground) {
        const auto is_ground = [&](Pos p) {
            const ItemDef& def = content.node(nodes.get(p).id);
            return def.walkable && def.group("tree") == 0 && def.group("leaves") == 0;
        };
        while (height > way.min.y && !is_ground({column.x, height, column.z})) --height;
    }

    // The plants that decorations place, each with the nodes on which it may grow. Plants that also occur as dust or in
    // plans are left out: those may stand on other nodes, such as a fallen trunk.
    std::map<NodeId, std::set<NodeId>> plants;
    std::set<NodeId> others;
    for (const BiomeDef& biome : engine.terrain.biomes()) others.insert(engine.content.id(biome.node_dust));
    for (const DecorationDef& def : engine.terrain.decorations()) {
        if (def.plan) others.merge(ids(def.plan->names));
        if (def.place_offset_y == 0)
            for (const NodeId plant : ids(def.decoration)) plants[plant].merge(ids(def.place_on));
    }
    for (const NodeId id : others) plants.erase(id);
    // Whether a place is in a village, where people plant on other ground too.
    const auto planted = [villages = packages.townweave().villages.by_number()](Pos p) {
        return std::any_of(villages.begin(), villages.end(), [&](const VillageSummary* village) {
            const int reach = VillageArea::reach(*village);
            return std::abs(p.x - village->vx) <= reach && std::abs(p.z - village->vz) <= reach;
        });
    };

    // Everything above the ground has to be connected with it, or lie on water.
    std::vector<char> held(nodes.ids.size());
    std::vector<Pos> next;
    std::set<NodeId> surfaces;
    const auto liquid = [&](Pos p) { return content.traits(nodes.get(p).id).liquid != LiquidType::none; };
    for (Pos p = way.min; p.x <= way.max.x; ++p.x)
        for (p.z = way.min.z; p.z <= way.max.z; ++p.z) {
            p.y = std::max(ground[{p.x, 0, p.z}], Terrain::WATER_LEVEL);
            if (nodes.get(p).id == AIR) continue;
            next.push_back(p);
            if (!liquid(p)) surfaces.insert(nodes.get(p).id);
        }
    while (!next.empty()) {
        const Pos p = next.back();
        next.pop_back();
        Box::around(p, 1).intersection(way).for_each([&](Pos q) {
            if (held[nodes.index(q)] || nodes.get(q).id == AIR || q.y <= ground[{q.x, 0, q.z}] || liquid(q)) return;
            held[nodes.index(q)] = true;
            next.push_back(q);
        });
    }
    for (Pos p = way.min; p.x <= way.max.x; ++p.x)
        for (p.z = way.min.z; p.z <= way.max.z; ++p.z) {
            const int height = ground[{p.x, 0, p.z}];
            for (p.y = way.min.y + 1; p.y <= way.max.y; ++p.y) {
                const NodeId id = nodes.get(p).id, below = nodes.get(p.below()).id;
                const std::string& name = content.name(id);
                if (id == AIR) continue;
                if (!content.traits(id).registered || id == IGNORE) ++wrong["unknown: " + name];
                if (content.traits(id).falling && below == AIR) ++wrong["may fall: " + name];
                if (p.y <= height || liquid(p)) continue;
                if (!held[nodes.index(p)]) ++wrong["floats: " + name];
                if (const auto plant = plants.find(id);
                    plant != plants.end() && !plant->second.contains(below) && !planted(p))
                    ++wrong[name + " on " + content.name(below)];
                if (p.y <= Terrain::WATER_LEVEL && content.group(name, "tree") != 0 && name != "default:jungletree")
                    ++wrong["in water: " + name];
            }
        }
    EXPECT_EQ(wrong, (std::map<std::string, int>{}));
    EXPECT_GE(surfaces.size(), 8U);
}

TEST_F(GameLand, HasEachOreOnlyInItsHeights) {
    std::map<std::string, std::vector<const OreDef*>> ores;
    std::set<Pos> chunks;
    for (const OreDef& ore : engine.terrain.ores()) {
        // Ores in other rock, such as desert stone, are only found in some biomes.
        if (ore.ore_type != OreType::scatter || ore.wherein != std::vector<std::string>{"default:stone"}) continue;
        ores[ore.ore].push_back(&ore);
        if (ore.y_max <= 64) chunks.insert(chunk_corner({0, ore.y_max, 0}));
    }
    EXPECT_EQ(ores.size(), 8U);
    for (const auto& [name, bands] : ores) {
        int found = 0;
        for (const Pos corner : chunks) {
            engine.terrain.emerge({corner, corner});
            for (const Pos p : engine.map.find_in({corner, corner + Pos{79, 79, 79}}, {name})) {
                ++found;
                EXPECT_TRUE(std::any_of(bands.begin(), bands.end(),
                                        [&](const OreDef* band) { return p.y >= band->y_min && p.y <= band->y_max; }))
                    << name << " at " << p.y;
            }
        }
        EXPECT_GT(found, 0) << name;
    }
}

}  // namespace hearthvale
