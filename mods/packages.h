#pragma once

#include <memory>
#include <string>
#include <vector>

namespace hearthvale {

class BuildPlan;
class EarlierVillagers;
class Engine;
class FolkMind;
class Mobs;
class PlayerApi;
class TownWeave;

// All packages of the game. The constructor registers everything that they have.
class Packages {
public:
    explicit Packages(Engine& engine);
    ~Packages();

    // The packages that the console, tests and benchmarks call directly.
    PlayerApi& player_api() const;
    Mobs& mobs() const;
    BuildPlan& buildplan() const;
    TownWeave& townweave() const;
    FolkMind& folkmind() const;
    const EarlierVillagers* earlier_villagers() const;  // null without the setting "enable_earlier_villagers"

    // The names of the packages, in the order in which they were loaded.
    const std::vector<std::string>& names() const;

private:
    struct All;
    std::unique_ptr<All> all_;
};

}  // namespace hearthvale
