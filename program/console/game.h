#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/log.h"
#include "engine/content/recipes.h"
#include "engine/engine.h"
#include "mods/packages.h"
#include "program/console/end_signal.h"
#include "program/console/log_file.h"
#include "program/console/senses.h"

namespace hearthvale {

class Player;

// The running world, and what outlasts its restarts.
class Game {
public:
    // Throws WorldError when the world can't be opened, and LoadError when a package can't load.
    Game(EngineOptions options, const EndSignal& end);
    ~Game();

    Engine& engine() { return *engine_; }
    const Packages& packages() const { return *packages_; }
    std::string world() const { return options_.world.string(); }  // its folder
    // A person plays, and sees only what he would on a screen.
    bool at_terminal() const { return !options_.scripted; }

    // For whom commands act; an error when nobody plays.
    Player& player();
    Player* find_player() const;  // null then
    void act_for(const std::string& player) { player_ = player; }

    // Runs the world for so many seconds, or until the program is to end.
    void run(double seconds, double step);
    // A line for each thing that players have heard and seen since the last call.
    std::vector<std::string> take_heard();
    bool has_heard();  // whether there is any

    // Saves and stops; throws WorldError when the disk refuses.
    void stop();
    // At a terminal, the player is back then. No world runs any more when this fails.
    void restart();
    bool running() const { return engine_ != nullptr; }

    void set(const std::string& key, const std::string& value);
    // The value of a setting as the console shows it; of one that doesn't exist, what a script chose for it.
    std::string setting(const std::string& key) const;
    void add(const Recipe& recipe);
    // Nobody but the owner may change the box; without one, nobody at all.
    void protect(Box box, std::optional<std::string> owner) { protections_.push_back({box, std::move(owner)}); }

    // What was logged since the program started.
    std::vector<Log::Line> logged() const;

private:
    struct Protection {
        Box box;
        std::optional<std::string> owner;
    };

    void start();
    // At a terminal, what was chosen goes into the world's folder where key and value fit, and is forgotten elsewhere.
    void keep_choices();
    void hear(const Log::Line& line);
    void hear(Engine& engine);

    EngineOptions options_;
    const EndSignal& end_;
    LogFile log_file_;
    std::string player_;
    std::vector<Recipe> recipes_;
    std::vector<Protection> protections_;
    std::vector<Log::Line> earlier_log_;
    std::vector<std::string> heard_;
    Senses senses_;
    std::map<std::string, int> hp_;  // of each player, as far as was told

    std::unique_ptr<Engine> engine_;
    std::unique_ptr<Packages> packages_;
};

}  // namespace hearthvale
