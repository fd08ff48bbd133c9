#pragma once

#include <deque>
#include <vector>

#include "engine/objects/players.h"
#include "engine/saving.h"
#include "engine/terrain/terrain.h"
#include "engine/world/block_actions.h"

namespace hearthvale {

// Decides which map blocks are in memory and which are active: those near players. Most of its work arises only when a
// player moves to another map block.
class ActiveArea {
public:
    // How long blocks usually stay in memory without a player near them.
    static constexpr std::int64_t UNLOAD_DELAY = 30 * Clock::SECOND;

    // Map blocks within `active` blocks of the one in which a player is, on each axis, are active. Those within
    // `loaded` blocks are in memory.
    ActiveArea(int active, int loaded, Map& map, Terrain& terrain, Objects& objects, Players& players,
               BlockActions& actions, Saving& saving, const Clock& clock);

    // Loads the blocks that players need, and wakes those near them. With `wait`, returns only when all of this is
    // done; otherwise does a part of it.
    void follow_players(bool wait);
    // Adds a part of the land that players wait for to the map. Returns whether the next call may add more at once.
    bool take_in_land();
    // Puts blocks to sleep that players have left, and removes blocks from memory to which nobody has come back. With
    // `all`, handles all such blocks, otherwise a part of them. Without `all`, the blocks that were left first are
    // removed before `UNLOAD_DELAY` is over if players jump so far and so often that they would fill the memory.
    void sleep_and_unload(bool all);

    // Stores a block with its objects, and removes it from memory. A block that can't be stored stays there.
    void unload(BlockPos pos);
    void sleep_all();

private:
    // A block, and the time from which `SLEEP_DELAY` or `UNLOAD_DELAY` counts for it.
    struct LeftBlock {
        std::int64_t at;
        BlockPos pos;
    };

    std::vector<BlockPos> find_centres(std::vector<BlockPos>& left);
    void look_around(const std::vector<BlockPos>& centres, const std::vector<BlockPos>& known);
    // Returns true when it stopped only because its time was over, so that it could go on at once.
    bool ask_for_land();
    void wake_some(std::size_t count);
    double seconds_inactive(const Block& block) const;
    bool near_player(BlockPos pos, int distance) const;
    void leave_centre(BlockPos centre);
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
    std::vector<BlockPos> centres_;  // the blocks in which players are, sorted
    std::int64_t looked_ = 0;        // when `centres_` was last brought up to date
    std::deque<BlockPos> wanted_;    // the blocks that are missing and haven't been asked for yet
    std::deque<BlockPos> sleeping_;  // the blocks near players that still have to be woken
    // The blocks in which players were, and the blocks that are removed from memory later if nobody is near them then.
    // If somebody is, only those entities in them wake up that stay awake outside the active area. Both are in the
    // order of their times.
    std::deque<LeftBlock> former_centres_, to_unload_;
};

}  // namespace hearthvale
