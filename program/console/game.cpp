/*
 * Owns the running engine with its packages, and carries options, recipes, protections, earlier
 * log lines and unread news from one engine to the next. `start` builds an engine and applies what
 * was carried over, `stop` saves it and keeps its log, and `restart` does both. While `run` steps
 * the world, `hear` turns events into lines in `heard_`, which `take_heard` hands out. Much of
 * this depends on `at_terminal`.
 */
#include "program/console/game.h"

#include <algorithm>

#include "engine/base/clock.h"
#include "engine/base/feed.h"
#include "engine/base/files.h"
#include "engine/objects/players.h"
#include "engine/play/chat.h"
#include "engine/play/forms.h"
#include "engine/play/rules.h"
#include "engine/world/world_folder.h"
#include "mods/stamina/stamina.h"
#include "program/console/form_view.h"
#include "program/console/print.h"
#include "program/console/settings_file.h"
#include "program/console/words.h"

namespace hearthvale {
namespace {

EngineOptions with_open_folder(EngineOptions options) {
    options.folder = std::make_shared<const WorldFolder>(options.world);
    return options;
}

}  // namespace

// `options_` is declared before `log_file_` and so is ready when the log file asks for the opened
// folder. The callbacks have to be set before `start`, which builds the engine from these options.
// `end` must outlive the game.
Game::Game(EngineOptions options, const EndSignal& end)
    : options_(with_open_folder(std::move(options))), end_(end), log_file_(options_.folder->path()) {
    if (at_terminal()) options_.hear_log = [this](const Log::Line& line) { hear(line); };
    options_.kept_settings = [](const Files& files) { return read_choices(files.read(SETTINGS_FILE).value_or("")); };
    start();
}
Game::~Game() = default;

// Works on local pointers until everything has started. If something throws, `engine_` stays null
// and `running` tells the truth.
void Game::start() {
    auto engine = std::make_unique<Engine>(options_);
    auto packages = std::make_unique<Packages>(*engine);
    engine->start();
    // Each engine is new, so recipes added earlier have to be added again.
    for (const Recipe& recipe : recipes_) engine->recipes.add(recipe);
    engine->rules.is_protected.replace([this](auto former) {
        return [this, former](Pos pos, const std::string& player) {
            // A missing owner differs from every name, so such a box is closed to everybody. Where
            // boxes of two owners overlap, each owner is kept out by the other's box.
            const auto forbids = [&](const Protection& p) { return p.box.contains(pos) && p.owner != player; };
            return std::any_of(protections_.begin(), protections_.end(), forbids) || former(pos, player);
        };
    });
    if (at_terminal()) {
        // New players aren't attacked, so that they can look around, and they can go back to their home.
        engine->players.on_new.add([&privileges = engine->privileges](const Player& player) {
            for (const char* privilege : {"peaceful_player", "home"}) privileges.grant(player.name(), privilege);
        });
        packages->stamina().on_starve.add([this](const Player& player) { starved_.insert(player.name()); });
    }
    // Only the pointers move, so the reference to the privileges captured above stays valid.
    // `keep_choices` uses `engine_` and has to come after this.
    engine_ = std::move(engine);
    packages_ = std::move(packages);
    keep_choices();
}

std::string Game::world() const { return whole_path(options_.folder->path()).value_or(options_.world).string(); }

void Game::stop() {
    // No world is running any more, even if saving it fails.
    const auto engine = std::move(engine_);
    // Declared after `engine`, so the packages are destroyed before the engine on which they were
    // built.
    const auto packages = std::move(packages_);
    engine->stop();
    // The engine's last events and its log would vanish with it, so both are collected before this
    // method returns.
    hear(*engine);
    const auto& lines = engine->log.lines();
    earlier_log_.insert(earlier_log_.end(), lines.begin(), lines.end());
}

void Game::restart() {
    // The name has to be looked up before `stop`, because `find_player` needs a running engine.
    const std::string player = find_player() != nullptr ? player_ : "";
    stop();
    player_.clear();
    start();
    if (!at_terminal() || engine_->players.join(player) == nullptr) return;
    player_ = player;
    engine_->follow_players();
}

Player* Game::find_player() const { return engine_->players.find(player_); }

Player& Game::player() {
    if (Player* const player = find_player()) return *player;
    throw CommandError("nobody plays: join NAME comes first");
}

void Game::run(double seconds, double step) {
    // Whole microseconds make sure that ten steps of 0.1 s are exactly one second.
    const auto microseconds = [](double s) { return static_cast<std::int64_t>(s * Clock::SECOND + 0.5); };
    const Clock& clock = engine_->clock;
    // The last step is shortened to what is left: 0.25 s in steps of 0.1 s runs 0.1, 0.1 and 0.05.
    // `step` must not round to zero microseconds, or `left` would never shrink.
    for (std::int64_t left = microseconds(seconds); left > 0 && !end_.raised(); left -= microseconds(step)) {
        const double passed = static_cast<double>(std::min(left, microseconds(step))) / Clock::SECOND;
        const double before = clock.time_of_day();
        engine_->step(passed);
        engine_->work_ahead();  // the caller may leave no time for this between the steps
        hear(*engine_);
        // During a step, only sleeping players make the time of day jump.
        const double gone = std::fmod(clock.time_of_day() - before + 1, 1);
        // The time of day wraps at 1, so going from 0.85 to 0.25 counts as 0.4 of a day. That is
        // far more than a step's own share plus the margin of 0.01.
        if (at_terminal() && gone > passed / Clock::DAY_SECONDS + 0.01)
            heard_.push_back("morning time=" + measured_text(clock.time_of_day()));
    }
}

// Takes the engine as a parameter because `stop` calls this when `engine_` is already null.
void Game::hear(Engine& engine) {
    for (const Event& event : engine.feed.take()) {
        if (at_terminal() && !senses_.notice(event, engine.players.find(player_), engine.objects)) continue;
        heard_.push_back(event_text(event, engine.objects));
        if (!at_terminal()) continue;
        const auto* const opened = std::get_if<FormEvent>(&event);
        Player* const reader = opened != nullptr ? engine.players.find(opened->player) : nullptr;
        const Forms::Open* const form = reader != nullptr ? engine.forms.open(reader->name()) : nullptr;
        // The form may have been closed or replaced since the event, and then its lines are left
        // out.
        if (form != nullptr && form->name == opened->form)
            for (std::string& line : form_lines(engine, *reader, form->text, form->node))
                heard_.push_back(std::move(line));
    }
    if (!at_terminal()) return;
    for (const Player* const player : engine.players.connected()) {
        // A player seen for the first time is entered with his present health, so `before` equals
        // `hp` and no harm is reported. Later, a fall from 20 to 17 gives "hp=17", but a fall to 0
        // gives no such line.
        const int hp = player->hp(), before = std::exchange(hp_.try_emplace(player->name(), hp).first->second, hp);
        const char* const cause = starved_.contains(player->name()) ? " from hunger" : "";
        if (hp < before && hp > 0) heard_.push_back(fmt::format("hurt {} hp={}{}", player->name(), hp, cause));
    }
    starved_.clear();
}

// Can be called while `start` is still at work, so it must not use `engine_`. Actions go only to
// the log file, while more serious lines are also heard.
void Game::hear(const Log::Line& line) {
    if (line.level == "info") return;
    if (const auto failure = log_file_.add(line)) heard_.push_back("warning " + quote(*failure));
    if (line.level != "action") heard_.push_back(line.level + " " + quote(line.text));
}

std::vector<std::string> Game::take_heard() {
    if (running()) hear(*engine_);
    return std::exchange(heard_, {});
}

bool Game::has_heard() {
    hear(*engine_);
    return !heard_.empty();
}

void Game::set(const std::string& key, const std::string& value) {
    engine_->settings.set(key, value);
    const Settings::Declared* const setting = engine_->settings.find(key);
    // For a declared setting, this keeps the value that the engine holds after the change, not the
    // text that was passed in.
    options_.settings[key] = setting != nullptr ? setting->value : value;
    keep_choices();
}

void Game::keep_choices() {
    if (!at_terminal()) return;
    const std::string before = engine_->files.read(SETTINGS_FILE).value_or("");
    std::string text = before;
    // Empties `options_.settings`, so that later starts take these choices from the file through
    // `kept_settings`.
    for (const auto& [key, written] : std::exchange(options_.settings, {})) {
        const Settings::Declared* const setting = engine_->settings.find(key);
        if (setting != nullptr && setting->chosen) text = with_choice(text, key, setting->value);
    }
    if (text != before) engine_->files.write(SETTINGS_FILE, text);
}

std::string Game::setting(const std::string& key) const {
    if (const Settings::Declared* declared = engine_->settings.find(key)) {
        const bool later = at_terminal() && declared->value != declared->in_force;
        return quote(declared->value) + (later ? " (from the next start)" : "");
    }
    const auto chosen = options_.settings.find(key);
    return chosen == options_.settings.end() ? "" : quote(chosen->second);
}

void Game::add(const Recipe& recipe) {
    recipes_.push_back(recipe);
    engine_->recipes.add(recipe);
}

// Lines of stopped engines come first, which keeps the order of time. Needs a running world.
std::vector<Log::Line> Game::logged() const {
    std::vector<Log::Line> lines = earlier_log_;
    lines.insert(lines.end(), engine_->log.lines().begin(), engine_->log.lines().end());
    return lines;
}

}  // namespace hearthvale
