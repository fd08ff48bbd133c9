/*
 * Puts one world together from its services and drives it from start to stop. The constructor of
 * `Services` opens the storage, derives settings, seed and terrain from it, commits, and then
 * links services through callbacks where one needs another that is built later. `Engine` itself
 * holds references into that structure and fixes the order of work: `start` closes registration,
 * `step` moves time and players before nodes and objects, and `stop` empties the world before the
 * last save. `work_ahead` takes over work between steps that would otherwise make them longer.
 */
#include "engine/engine.h"

#include <charconv>
#include <chrono>
#include <limits>

#include "engine/active_area.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/jobs.h"
#include "engine/content/recipes.h"
#include "engine/play/chat.h"
#include "engine/play/player_actions.h"
#include "engine/saving.h"
#include "engine/world/liquids.h"

namespace hearthvale {
namespace {

constexpr std::int64_t SCRIPTED_START = 1'700'000'000;  // seconds since 1970

std::int64_t wall_clock() {
    using namespace std::chrono;
    return duration_cast<seconds>(system_clock::now().time_since_epoch()).count();
}

// Returns a value from the world's file. If there is none yet, as in a new world, stores and returns `fresh`.
std::string kept(Storage& storage, const std::string& key, const std::string& fresh) {
    if (auto value = storage.value(key)) return *value;
    storage.set_value(key, fresh);
    return fresh;
}

// The option counts only for a new world. With the option 5, a new world stores "5"; opened later
// with the option 9, it still returns 5, since the stored text overwrites the parameter.
std::uint64_t kept_seed(Storage& storage, std::uint64_t seed) {
    const std::string text = kept(storage, "seed", std::to_string(seed));
    const char* const end = text.data() + text.size();
    // The whole text has to be one number that fits into 64 bits. "12x" would stop at the x, so
    // that `read.ptr` isn't the end, and the world is refused instead of going on with seed 12.
    if (const auto read = std::from_chars(text.data(), end, seed); read.ec != std::errc{} || read.ptr != end)
        throw WorldError("The world is damaged: its seed is " + quote(text));
    return seed;
}

Choices all_choices(const EngineOptions& options, const Files& files) {
    Choices choices = options.settings;
    choices.merge(options.kept_settings(files));
    return choices;
}

int next_run(Storage& storage) {
    const int last = parse_int(storage.value("run").value_or("0")).value_or(0);
    // Clamping before adding keeps the sum within an int: a stored 2147483647 becomes 2147483646
    // and gives 2147483647 again. A missing or unreadable number counts as 0, and so does a
    // negative one, which makes this run 1.
    const int run = std::clamp(last, 0, std::numeric_limits<int>::max() - 1) + 1;
    storage.set_value("run", std::to_string(run));
    return run;
}

}  // namespace

// Members are built in the order in which they are declared below, whatever the initializer list
// says. A service that reads another one in its constructor has to stand after it: `files` needs
// `storage`, `settings` needs `files`, and `terrain` needs `seed`. Destruction goes the opposite
// way.
struct Engine::Services {
    explicit Services(const EngineOptions& options)
        : scripted(options.scripted),
          log(options.hear_log),
          storage(options.folder ? options.folder : std::make_shared<const WorldFolder>(options.world), log),
          files(storage.folder(), log, storage.take_unwritten_files()),
          settings(log, all_choices(options, files)),
          seed(kept_seed(storage, options.seed)),
          random(options.scripted ? seed : static_cast<std::uint64_t>(wall_clock())),
          feed(next_run(storage)),
          terrain(map, content, settings, log, seed, kept(storage, "generator", options.generator)),
          players(objects, storage, options.singleplayer),
          rules(objects, settings, options.creative),
          area(options.active, options.loaded, map, terrain, objects, players, actions, saving, clock) {
        // The seed, the generator and the run number have been set by now, but aren't committed.
        // If the node names can't be restored, the exception leaves the stored world without them.
        content.restore_ids(storage.node_names());
        // From here on, nothing can refuse the world any more, so that it may be changed. The number of this run is
        // written at once: the sound handles that belong to it must never come again, even if the run ends before its
        // first save.
        storage.commit();
        saving.restore_clock(scripted ? SCRIPTED_START : wall_clock());

        map.load_stored = [this](BlockPos pos) {
            auto block = storage.load_block(pos, content);
            if (scripted) storage.report_damaged();  // a script looks at the log between two steps
            return block;
        };
        // One changed node is passed on as a box whose two corners are the same, so objects have a
        // single way to hear of changes.
        map.node_changed = [this](Pos pos) {
            liquids.wake(pos);
            objects.nodes_changed({pos, pos});
        };
        map.area_changed = [this](Box box) {
            liquids.wake(box);
            objects.nodes_changed(box);
        };
        actions.count_objects = [this](BlockPos pos) {
            // Growing the box by 1 makes it touch the neighbouring blocks too, so objects just
            // across a border are counted.
            int count = 0;
            for_each_block(pos.box().grown(1), [&](BlockPos near) { count += objects.count_in(near); });
            return count;
        };
        // `falling` is built before `objects` and gets no reference to it, so it reaches the
        // objects through these callbacks. In the same way, `objects` asks `building`, which comes
        // later.
        falling.let_fall = [this](Pos pos, Node node, const NodeMeta& meta) { objects.let_fall(pos, node, meta); };
        falling.break_off = [this](Pos pos, Node node, const NodeMeta& meta) { objects.drop_node(pos, node, meta); };
        objects.node_drops = [this](Pos pos, Node node, const NodeMeta& meta) {
            return building.drops(pos, node, &meta);
        };
        players.start_place = [this] { return terrain.start_place(); };
        // Puts the set together anew on each call, so privileges that packages add after this
        // constructor count too.
        players.first_privileges = [this] {
            std::set<std::string> first{"interact"};
            if (players.singleplayer())
                for (const std::string& name : privileges.names())
                    if (privileges.def(name).give_to_singleplayer) first.insert(name);
            return first;
        };
        privileges.add("interact", {.description = translate("Can dig, place and use things")});
        privileges.add("fast", {.description = translate("Can move fast")});
        privileges.add("server", {.description = translate("Can maintain the server")});
        privileges.add("teleport", {.description = translate("Can go anywhere at once")});
        privileges.add("protection_bypass",
                       {.description = translate("Can change protected places"), .give_to_singleplayer = false});
    }

    bool scripted;
    bool running = false;

    Log log;
    Clock clock;
    Storage storage;
    Files files;
    Settings settings;
    std::uint64_t seed;
    Random random;
    Jobs jobs{clock};
    Feed feed;

    Registry content{log};
    Recipes recipes{content};

    Map map{content, clock};
    BlockActions actions{map, content, clock};
    Falling falling{map, content};
    Liquids liquids{map, content};
    Terrain terrain;

    Objects objects{map, content, feed, log, random, settings};
    Players players;

    Rules rules;
    Building building{map, content, rules, falling, feed, random, log};
    Forms forms{players, map, content, feed};
    Privileges privileges{players};
    Chat chat{players, privileges, feed};
    PlayerActions player_actions{map, content, recipes, objects, building, forms};

    Saving saving{map, objects, players, actions, content, clock, storage, files};
    ActiveArea area;
    Callbacks<void(double)> on_step;
    Callbacks<void()> on_stop;
};

// `own_` is declared before the references in the class and is therefore built first; they all
// point into it and live exactly as long.
Engine::Engine(const EngineOptions& options)
    : own_(std::make_unique<Services>(options)),
      settings(own_->settings),
      log(own_->log),
      clock(own_->clock),
      random(own_->random),
      jobs(own_->jobs),
      feed(own_->feed),
      files(own_->files),
      content(own_->content),
      recipes(own_->recipes),
      map(own_->map),
      actions(own_->actions),
      falling(own_->falling),
      liquids(own_->liquids),
      terrain(own_->terrain),
      objects(own_->objects),
      players(own_->players),
      rules(own_->rules),
      building(own_->building),
      forms(own_->forms),
      privileges(own_->privileges),
      chat(own_->chat),
      player_actions(own_->player_actions),
      on_step(own_->on_step),
      on_save(own_->saving.on_save),
      on_stop(own_->on_stop) {}

// Has to stand in this file, because `unique_ptr` can delete `Services` only where the type is
// complete.
Engine::~Engine() = default;

void Engine::start() {
    content.close();
    settings.close();
    // The text of the last run goes in, and the text that comes out replaces it for the next run.
    own_->storage.set_value("load_actions", actions.start(own_->storage.value("load_actions")));
    terrain.start();
    own_->running = true;
}

// The order is part of what packages rely on. Players move first, then land is brought in around
// their new places, so that jobs, timers, actions, liquids and objects find it there. Land falls
// asleep only after `on_step`, and thus still takes part in the step in which the last player
// leaves it.
void Engine::step(double dtime) {
    clock.advance(clock.later(dtime) - clock.now());  // even with a `dtime` of 0, some time passes
    objects.step_players(dtime);
    follow_players();
    jobs.run_due();
    map.run_timers();
    actions.step();
    liquids.step(dtime);
    objects.step(dtime);
    on_step(dtime);
    own_->area.sleep_and_unload(own_->scripted);
    own_->saving.step();
    own_->storage.report_damaged();
    objects.end_step();
    map.end_step();
}

void Engine::follow_players() { own_->area.follow_players(own_->scripted); }

bool Engine::work_ahead() {
    const bool more_land = own_->area.take_in_land();
    liquids.gather_awake();
    // Kept apart from the `||` below, which would otherwise skip storing as long as land is waited
    // for.
    const bool more_to_store = own_->saving.store_ahead();
    return more_land || more_to_store;
}

void Engine::save() { own_->saving.save(true); }

void Engine::unload(Pos pos) { own_->area.unload(BlockPos::of(pos)); }

void Engine::stop() {
    // Makes a second call do nothing, and also a call on an engine that was never started.
    if (!std::exchange(own_->running, false)) return;
    on_stop();
    while (!players.connected().empty()) players.leave(*players.connected().back());
    // Objects may still drop things while they fall asleep, so the last save comes after this.
    own_->area.sleep_all();
    own_->saving.save(true);
}

}  // namespace hearthvale
