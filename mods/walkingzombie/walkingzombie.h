#pragma once

namespace hearthvale {

class CrawlerZombie;

class WalkingZombie {
public:
    explicit WalkingZombie(CrawlerZombie& zombies);
};

}  // namespace hearthvale
