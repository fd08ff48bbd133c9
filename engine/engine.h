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
class WorldFolder;
template <class Signature>
class Callbacks;

struct EngineOptions {
    std::filesystem::path world = "world";
    // The folder of the world, when the caller has opened it already; `world` then counts for nothing. He can keep it
    // from one engine to the next.
    std::shared_ptr<const WorldFolder> folder;
    // `seed` and `generator` are used only when the world is created.
    std::uint64_t seed = 0;
    std::string generator = "hills";
    bool singleplayer = true;
    bool creative = false;  // the default of the setting "creative_mode"
    // For scripts, which have to run the same way each time: the date outside the game starts from a fixed one, each
    // step waits for the land that it needs, and random numbers start from the world's seed.
    bool scripted = false;
    // How far from a player, on each axis, map blocks are active and in memory; counted in map blocks.
    int active = 4;
    int loaded = 6;
    Choices settings;
    // Returns the settings that are kept in the world's folder. They count where `settings` chooses nothing, and are
    // read after the world has been opened.
    std::function<Choices(const Files&)> kept_settings = [](const Files&) { return Choices(); };
    std::function<void(const Log::Line&)> hear_log;  // gets each line of the log at once
};

// One running world, with all services that packages call. Whoever uses a service includes the header that declares it.
// There may be any number of engines at the same time.
//
//     Engine engine(options);
//     Packages packages(engine);  // the packages register their content
//     engine.start();
//     engine.step(0.1);
//     engine.stop();
class Engine {
    struct Services;
    std::unique_ptr<Services> own_;

public:
    // Opens the world, or creates it. Throws WorldError when that isn't possible.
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

    Callbacks<void(double dtime)>& on_step;  // called in each step, after all that nodes and objects do in it
    Callbacks<void()>& on_save;              // called before each save, so that packages can write what changes often
    Callbacks<void()>& on_stop;              // called before players leave and the last save is made

    // Starts the world. Has to be called after all packages have registered their content, since no nodes or items can
    // be registered afterwards.
    void start();
    void step(double dtime);  // `dtime` is in seconds
    // To be called between two steps, as long as there is time and it returns true. Each call adds a part of the land
    // that players wait for to the world, and does a part of the work that would make the next steps longer.
    bool work_ahead();
    // Loads and wakes land around players at once, instead of in the next step. With the option `scripted`, all of it
    // is ready afterwards, otherwise a part.
    void follow_players();
    // Throws WorldError when the world can't be written.
    void save();
    // Stores the map block of a position with its objects, and removes it from memory. A block that can't be stored
    // stays there.
    void unload(Pos pos);
    // Lets all players leave and saves everything. The engine can't be used afterwards.
    void stop();
};

}  // namespace hearthvale
