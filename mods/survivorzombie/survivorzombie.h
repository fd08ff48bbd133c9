/*
 * Declares a type without state, whose constructor does all its work.
 */
#pragma once

namespace hearthvale {

class CrawlerZombie;
class Engine;

class SurvivorZombie {
public:
    SurvivorZombie(Engine& engine, CrawlerZombie& zombies);
};

}  // namespace hearthvale
