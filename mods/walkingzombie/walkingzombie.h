/*
 * Declares a class whose constructor does all the mod's work.
 */
#pragma once

namespace hearthvale {

class CrawlerZombie;
class Engine;

class WalkingZombie {
public:
    WalkingZombie(Engine& engine, CrawlerZombie& zombies);
};

}  // namespace hearthvale
