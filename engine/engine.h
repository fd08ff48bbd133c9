#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>

#include "engine/base/log.h"
#include "engine/base/settings.h"
#include "engine/base/vec.h"

namespace hearthvale {

class BlockActions;
class Building;
class Chat;
class Clock;
class Falling;
class Feed;
class Files;
class Forms;
class Jobs;
class Liquids;
class Map;
class Objects;
class PlayerActions;
class Players;
class Privileges;
class Random;
class Recipes;
class Registry;
class Rules;
class Terrain;
template <class Signature>
class Callbacks;

struct EngineOptions {
    std::filesystem::path world = "world";
    // These two count only when the world is made.
    std::uint64_t seed = 0;
    std::string generator = "hills";
    bool singleplayer = true;
    bool creative = false;  // by default: the setting "creative_mode" may say otherwise
    // Time stands still between steps, and each step waits for the land that it needs. The random
    // source then starts from the world's seed.
    bool scripted = false;
    // Land so near to a player is awake and in memory: map blocks on each axis.
    int active = 4;
    int loaded = 6;
    Choices settings;
    // Where those choose nothing: what stands in the world's folder. It is read once the world is open.
    std::function<Choices(const Files&)> kept_settings = [](const Files&) { return Choices(); };
    std::function<void(const Log::Line&)> hear_log;  // is told of each line at once
};

// Everything that packages call, each service by its own header. One engine is one running world;
// there may be any number of them.
//
//     Engine engine(options);
//     Packages packages(engine);  // they register
//     engine.start();
//     engine.step(0.1);
//     engine.stop();
class Engine {
    struct Services;
    std::unique_ptr<Services> own_;

public:
    // Opens the world, or makes it. Throws WorldError.
    explicit Engine(const EngineOptions& options);
    ~Engine();

    Settings& settings;
    Log& log;
    Clock& clock;
    Random& random;
    Jobs& jobs;
    Feed& feed;
    Files& files;

    Registry& content;
    Recipes& recipes;

    Map& map;
    BlockActions& actions;
    Falling& falling;
    Liquids& liquids;
    Terrain& terrain;

    Objects& objects;
    Players& players;

    Rules& rules;
    Building& building;
    Forms& forms;
    Privileges& privileges;
    Chat& chat;
    PlayerActions& player_actions;

    Callbacks<void(double dtime)>& on_step;  // after all else of a step
    Callbacks<void()>& on_save;              // before each save: what changes often is written now
    Callbacks<void()>& on_stop;              // before the last save

    // All packages have registered: the look-ups are built and the world can run.
    void start();
    void step(double dtime);
    // Brings in the land around players at once, as the next step would.
    void follow_players();
    // Throws WorldError when the disk refuses.
    void save();
    // Stores the place's map block with its objects and takes it out of memory.
    void unload(Pos pos);
    // Everybody leaves, and all is saved. Nothing can be done with the engine after it.
    void stop();
};

}  // namespace hearthvale
