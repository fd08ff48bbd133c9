#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/files.h"
#include "engine/base/hook.h"
#include "engine/objects/players.h"
#include "engine/world/block_actions.h"
#include "engine/world/storage.h"

namespace hearthvale {

// Writes the running world into its folder. It is saved every ten seconds, and the steps in between hand over what
// has changed until then, so that little is left for the save itself.
class Saving {
public:
    Saving(Map& map, Objects& objects, Players& players, BlockActions& actions, const Registry& content, Clock& clock,
           Storage& storage, Files& files);

    Callbacks<void()> on_save;  // before each save: what changes often is written now

    // The clock goes on where the last save left it. `wall`: seconds since 1970.
    void restore_clock(std::int64_t wall);

    // Hands over a part of what has changed, or saves when that is due.
    void step();
    // `wait`: until the disk has it.
    void save(bool wait);
    // Writes a block with its objects, so that it can leave memory. False when its record is too large for the
    // world's file.
    bool store(Block& block);

private:
    void store_some(std::int64_t save_due);
    void store_all();
    void look_up_touched();
    void store_touched(std::size_t count);
    void store_noted(std::size_t count, std::int64_t settled);

    Map& map_;
    Objects& objects_;
    Players& players_;
    BlockActions& actions_;
    const Registry& content_;
    Clock& clock_;
    Storage& storage_;
    Files& files_;
    std::int64_t saved_ = 0;         // the last time
    std::int64_t touched_for_ = 0;   // the save before which they were looked up:
    std::vector<BlockPos> touched_;  // blocks with creatures and items that have changed
};

}  // namespace hearthvale
