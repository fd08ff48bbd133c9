#pragma once

namespace hearthvale {

class CrawlerZombie;

class SurvivorZombie {
public:
    explicit SurvivorZombie(CrawlerZombie& zombies);
};

}  // namespace hearthvale
