#pragma once

#include <vector>

#include "engine/objects/players.h"
#include "engine/terrain/terrain.h"
#include "engine/world/block_actions.h"
#include "engine/world/storage.h"

namespace hearthvale {

// Which blocks are in memory and which are awake: those near players.
class ActiveArea {
public:
    static constexpr double KEPT = 30;  // seconds without a player near by

    // Blocks within `active` and `loaded` map blocks of a player, on each axis, are awake and in memory.
    ActiveArea(int active, int loaded, Map& map, Terrain& terrain, Objects& objects, Players& players,
               BlockActions& actions, Storage& storage, const Clock& clock);

    // Brings in the blocks that players need, and wakes those near them. `wait`: until all are there.
    void follow_players(bool wait);
    // Puts to sleep what players have left, and out of memory what nobody came back to.
    void let_go();

    // Writes all that has changed into the open transaction.
    void save();
    // Takes one block out of memory, with its objects.
    void unload(BlockPos pos);
    void sleep_all();

private:
    // Where players are. Only those around whom something is missing are looked at again.
    struct Centre {
        BlockPos pos;
        bool complete = false;
    };

    template <class F>
    void for_each_needed(BlockPos player, F&& f) const;
    void find_centres();
    void ask_for_land(bool wait);
    void wake_near_players();
    bool near_player(BlockPos pos, int distance) const;
    void wake(Block& block);
    void sleep(Block& block);
    void store(Block& block);

    const int active_;
    const int loaded_;
    Map& map_;
    Terrain& terrain_;
    Objects& objects_;
    Players& players_;
    BlockActions& actions_;
    Storage& storage_;
    const Clock& clock_;
    std::vector<Centre> centres_;
    std::int64_t looked_ = 0;
};

}  // namespace hearthvale
