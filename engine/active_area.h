#pragma once

#include <deque>
#include <vector>

#include "engine/objects/players.h"
#include "engine/saving.h"
#include "engine/terrain/terrain.h"
#include "engine/world/block_actions.h"

namespace hearthvale {

// Which blocks are in memory and which are awake: those near players. Where nobody moves, nothing is to do.
class ActiveArea {
public:
    static constexpr std::int64_t KEPT = 30 * Clock::SECOND;  // without a player near by

    // Blocks within `active` and `loaded` map blocks of a player, on each axis, are awake and in memory.
    ActiveArea(int active, int loaded, Map& map, Terrain& terrain, Objects& objects, Players& players,
               BlockActions& actions, Saving& saving, const Clock& clock);

    // Brings in the blocks that players need, and wakes those near them. `wait`: until all are there.
    void follow_players(bool wait);
    // Brings in a part of the land that players wait for. Answers whether more is ready.
    bool take_in_land();
    // Puts to sleep what players have left, and out of memory what nobody came back to: all of it, or a part. Then the
    // oldest goes before its time when players jump so far and so often that they would fill the memory.
    void let_go(bool all);

    // Takes one block out of memory, with its objects.
    void unload(BlockPos pos);
    void sleep_all();

private:
    // Since when players have been away from a place.
    struct Left {
        std::int64_t at;
        BlockPos pos;
    };

    std::vector<BlockPos> find_centres(std::vector<BlockPos>& left);
    void look_around(const std::vector<BlockPos>& centres, const std::vector<BlockPos>& known);
    // Answers whether it could go on.
    bool ask_for_land();
    void wake_some(std::size_t count);
    bool near_player(BlockPos pos, int distance) const;
    void leave(BlockPos centre);
    void sleep(Block& block);

    const int active_;
    const int loaded_;
    Map& map_;
    Terrain& terrain_;
    Objects& objects_;
    Players& players_;
    BlockActions& actions_;
    Saving& saving_;
    const Clock& clock_;
    std::vector<BlockPos> centres_;                  // blocks in which players are, by place
    std::int64_t looked_ = 0;                        // when they were there
    std::deque<BlockPos> wanted_;                    // what isn't there yet and hasn't been asked for
    std::deque<BlockPos> sleeping_;                  // near players, and still to be woken
    std::deque<Left> former_centres_, left_blocks_;  // the longest left first
};

}  // namespace hearthvale
