/*
 * Plays the sounds of nearby liquids to players, once when they join and then every 3.5 seconds.
 * The constructor builds the table of sounds and gathers their nodes into one set, so that a
 * single search of the map serves both. play_all goes through the connected players and schedules
 * itself again, without which the sounds would end after one round. play turns the nodes it counts
 * into a gain and an average position, and sends the sound to that player alone.
 */
#include "engine/base/feed.h"
#include "engine/base/jobs.h"
#include "engine/base/settings.h"
#include "engine/engine.h"
#include "engine/objects/players.h"
#include "engine/world/map.h"
#include "mods/env_sounds/env_sounds.h"

namespace hearthvale {
namespace {

constexpr double PLAY_INTERVAL = 3.5;
constexpr double RADIUS = 8;
constexpr double WATER_GAIN = 0.004;

}  // namespace

EnvSounds::EnvSounds(Engine& engine) : engine_(engine) {
    const auto id = [&](const char* name) { return engine.content.id(name); };
    ambiences_ = {
        {"env_sounds_water",
         0.04,
         0.4,
         {{id("default:water_flowing"), WATER_GAIN}, {id("default:river_water_flowing"), WATER_GAIN}}},
        {"env_sounds_lava", 0, 0.6, {{id("default:lava_source"), 0.008}, {id("default:lava_flowing"), 0.002}}},
    };
    // This has to come before the names are collected below, or the search of the map would pass
    // over the added node.
    if (engine.settings.at_start("river_source_sounds", false, "Still water of rivers is heard, too."))
        ambiences_.front().triggers.push_back({id("default:river_water_source"), WATER_GAIN});

    std::vector<std::string> names;
    for (const Ambience& ambience : ambiences_)
        for (const Trigger& trigger : ambience.triggers) names.push_back(engine.content.name(trigger.node));
    triggers_ = names;

    engine.players.on_join.add([this](const Player& player) { play(player); });
    engine.jobs.after(0, [this] { play_all(); });
}

void EnvSounds::play_all() {
    for (const Player* player : engine_.players.connected()) play(*player);
    engine_.jobs.after(PLAY_INTERVAL, [this] { play_all(); });
}

void EnvSounds::play(const Player& player) const {
    const Vec reach{RADIUS, RADIUS, RADIUS};
    struct Found {
        int count = 0;
        Vec sum;  // of the nodes' positions
    };
    std::map<NodeId, Found> found;
    // The box reaches 8 nodes from the eyes in both directions, which makes 17 nodes along each
    // axis.
    engine_.map.for_each_in({node_at(player.eyes() - reach), node_at(player.eyes() + reach)}, triggers_, [&](Pos pos) {
        Found& same = found[engine_.map.get(pos).id];
        ++same.count;
        same.sum += pos;
    });
    for (const Ambience& ambience : ambiences_) {
        double gain = ambience.base_gain;
        Found all;
        for (const Trigger& trigger : ambience.triggers) {
            // A node type that wasn't found gets an empty entry here, which adds nothing.
            const Found& same = found[trigger.node];
            gain += same.count * trigger.gain;
            all.count += same.count;
            all.sum += same.sum;
        }
        // Without nodes there is no average position, and the base gain alone must not be heard.
        // Water reaches its maximum at 90 nodes: 0.04 + 90 * 0.004 = 0.4.
        if (all.count > 0)
            engine_.feed.play({ambience.sound, std::min(gain, ambience.max_gain)},
                              {.at = all.sum / all.count, .to_player = player.name()});
    }
}

}  // namespace hearthvale
