#pragma once

#include "engine/base/feed.h"
#include "engine/base/settings.h"
#include "engine/base/temporary_folder.h"
#include "engine/objects/players.h"
#include "mods/default/default.h"
#include "mods/fire/fire.h"
#include "mods/mobs/mobs.h"
#include "mods/tnt/tnt.h"

namespace hearthvale {

// A world of level stone, whose top nodes lie at y 8, with the packages that creatures need. `start` puts one player in
// its middle.
struct CreatureWorld {
    ~CreatureWorld() { engine.stop(); }

    Player& start() {
        engine.start();
        Player* player = engine.players.join("alice");
        player->set_position({0, 8.5, 0});
        engine.step(0);
        return *player;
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
