#pragma once

#include "engine/base/clock.h"
#include "engine/base/feed.h"
#include "engine/base/settings.h"
#include "engine/base/temporary_folder.h"
#include "engine/objects/objects.h"
#include "engine/objects/players.h"
#include "mods/default/default.h"
#include "mods/fire/fire.h"
#include "mods/mobs/mobs.h"
#include "mods/tnt/tnt.h"

namespace hearthvale {

// A world of level stone, whose top nodes lie at y 8, with the packages that creatures need. `start` puts one player in
// its middle. Code that adds further packages stops the engine before they are destroyed, since they take part in the
// last save.
struct CreatureWorld {
    ~CreatureWorld() { engine.stop(); }

    Player& start() {
        engine.start();
        Player* player = engine.players.join("alice");
        player->set_position({0, 8.5, 0});
        engine.step(0);
        return *player;
    }
    // Steps the objects alone, by 0.1 seconds.
    void step_objects() {
        engine.clock.advance(Clock::SECOND / 10);
        engine.objects.step(0.1);
        engine.objects.end_step();
        engine.feed.take();
    }

    const TemporaryFolder folder;
    Engine engine{{.world = folder.path, .generator = "bare", .scripted = true}};
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    Fire fire{engine};
    Tnt tnt{engine};
    Mobs mobs{engine, default_, player_api, tnt};
};

}  // namespace hearthvale
