#pragma once

#include <memory>
#include <optional>
#include <set>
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

// The running world, and everything that outlasts its restarts.
class Game {
public:
    // Throws WorldError when the world can't be opened, and LoadError when a package can't load.
    Game(EngineOptions options, const EndSignal& end);
    ~Game();

    Engine& engine() { return *engine_; }
    const Packages& packages() const { return *packages_; }
    std::string world() const;  // the whole path of its folder
    // Whether a person plays at a terminal. Otherwise, the commands come from a script or a pipe.
    bool at_terminal() const { return !options_.scripted; }

    // Returns the player for whom commands act. Throws CommandError when there is none, or when he has left.
    Player& player();
    Player* find_player() const;  // null in these cases
    void act_for(const std::string& player) { player_ = player; }

    // Runs the world for `seconds` of game time, in steps of `step` seconds, or until the program has to end.
    void run(double seconds, double step);
    // Returns lines about what players have heard and seen since the last call. At a terminal, the warnings and errors
    // of the log are among them.
    std::vector<std::string> take_heard();
    bool has_heard();  // whether `take_heard` would return anything

    // Saves and stops the world. Throws WorldError when it can't be saved.
    void stop();
    // Stops the world and starts it again. At a terminal, the player joins again. When this fails, no world is running.
    // When somebody has deleted the world, this throws WorldError and makes no new one.
    void restart();
    bool running() const { return engine_ != nullptr; }

    // Changes a setting. At a terminal, the choice is kept in the world's folder.
    void set(const std::string& key, const std::string& value);
    // Returns the value of a setting as the console shows it, or for an unknown setting what a script chose for it.
    std::string setting(const std::string& key) const;
    void add(const Recipe& recipe);
    // Prevents everybody but the owner from changing the box. Without an owner, nobody may change it.
    void protect(Box box, std::optional<std::string> owner) { protections_.push_back({box, std::move(owner)}); }

    // Returns what was logged since the program started, except for old lines that `Log` has dropped.
    std::vector<Log::Line> logged() const;

private:
    struct Protection {
        Box box;
        std::optional<std::string> owner;
    };

    void start();
    // At a terminal, writes the chosen settings to the world's folder, but not those with an invalid key or value.
    void keep_choices();
    // These add lines to `heard_`. The first one also writes the log file.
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
    std::map<std::string, int> hp_;  // the health of each player when `hear` last looked at it
    std::set<std::string> starved_;  // the players who have starved since then

    std::unique_ptr<Engine> engine_;
    std::unique_ptr<Packages> packages_;
};

}  // namespace hearthvale
