// The cost of the packages for players: searching the catalogue of items, and getting hungry while they walk.
#include <optional>

#include "bench/ratio.h"
#include "engine/base/feed.h"
#include "engine/base/settings.h"
#include "engine/base/temporary_folder.h"
#include "engine/content/registry.h"
#include "engine/play/chat.h"
#include "engine/play/forms.h"
#include "mods/creative/creative.h"
#include "mods/default/default.h"
#include "mods/packages.h"
#include "mods/sethome/sethome.h"
#include "mods/stamina/stamina.h"

namespace hearthvale {
namespace {

constexpr int WALKERS = 50;

// The folder is declared first, so that it outlasts the engine whose world it holds.
struct World {
    const TemporaryFolder folder;
    Engine engine{{.world = folder.path, .generator = "bare", .scripted = true}};
};

void read_texts(benchmark::State& state) {
    std::vector<std::pair<std::string, std::string>> items;
    {
        // This world exists only until the texts are copied, so that the timed loop reads plain
        // strings with no engine running beside it.
        World world;
        const Packages packages(world.engine);
        for (const std::string& name : world.engine.content.names())
            items.emplace_back(name, world.engine.content.item(name).description);
    }
    for (auto _ : state) {
        int sum = 0;
        for (const auto& [name, description] : items) {
            for (const char c : name) sum += c;
            for (const char c : description) sum += c;
        }
        // Without this use of the sum, the compiler could drop both loops.
        benchmark::DoNotOptimize(sum);
    }
}

void search(benchmark::State& state) {
    World world;
    const Packages packages(world.engine);
    world.engine.start();
    Player& player = *world.engine.players.join("ann");
    world.engine.privileges.grant("ann", "creative");
    world.engine.step(0);
    // The index is raised before it is used, so the first search is for "red", and after "door"
    // comes "stone". No search repeats the one just before it.
    const std::vector<std::string> typed{"stone", "red", "slab", "Wooden", "s", "door"};
    std::size_t i = 0;
    for (auto _ : state)
        world.engine.forms.submit(player, {{"creative_search", ""}, {"creative_filter", typed[++i % typed.size()]}});
    world.engine.stop();
}

const Ratio searching("a search over all items of the catalogue", 10, read_texts, search);

// Members are constructed in the order of their declaration, so tabform has to stand before
// creative, which takes it.
struct OwnPackages {
    TabForm tabform;
    Creative creative;
    Stamina stamina;
    SetHome sethome;

    OwnPackages(Engine& engine, const Default& default_)
        : tabform(engine, default_), creative(engine, tabform), stamina(engine, default_.player_api), sethome(engine) {}
};

void walk(benchmark::State& state, bool with_own) {
    World world;
    Engine& engine = world.engine;
    PlayerApi player_api(engine);
    Default default_(engine, player_api);
    // Stays empty for the baseline. It is declared after default_, which its packages are given,
    // and is thus destroyed before it.
    std::optional<OwnPackages> own;
    if (with_own) own.emplace(engine, default_);
    engine.start();
    for (int i = 0; i < WALKERS; ++i) {
        // The walkers stand in rows of 8: number 49 has column 1 and row 6, and so starts at x =
        // 28 and z = 104.
        Player* player = engine.players.join("walker" + std::to_string(i));
        // Each player walks in a circle within his own map block, so that no land is loaded or unloaded.
        player->set_position({i % 8 * 16.0 + 12, 8.5, i / 8 * 16.0 + 8});
        player->controls.up = true;
    }
    engine.step(0);  // generates the land
    for (auto _ : state) {
        // A constant turn in each step, while the walker keeps going forward, bends his way into a
        // circle.
        for (Player* player : engine.players.connected()) player->rotation.y += 0.1;
        engine.step(0.1);
        engine.feed.take();
    }
    engine.stop();
}

// Both sides have default and the player API, so the ratio shows what the four members of
// OwnPackages add.
const Ratio walking(
    "a step of 50 walking players", 2, [](benchmark::State& state) { walk(state, false); },
    [](benchmark::State& state) { walk(state, true); });

}  // namespace
}  // namespace hearthvale
