#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/files.h"
#include "engine/base/hook.h"
#include "engine/objects/players.h"
#include "engine/world/block_actions.h"
#include "engine/world/storage.h"

namespace hearthvale {

// Writes the running world into its folder. The world is saved every ten seconds. The steps in between already store a
// part of the blocks that have changed, so that little is left for the save itself.
class Saving {
public:
    Saving(Map& map, Objects& objects, Players& players, BlockActions& actions, const Registry& content, Clock& clock,
           Storage& storage, Files& files);

    Callbacks<void()> on_save;  // called before each save, so that packages can write what changes often

    // Lets the clock go on from where the last save left it. `wall` is the date and time outside the game, in seconds
    // since 1970.
    void restore_clock(std::int64_t wall);

    // Saves the world when that is due. Otherwise stores a part of the blocks that have changed.
    void step();
    // Stores a part of the blocks that have changed, between two steps. Returns whether more can be stored at once.
    bool store_ahead();
    // With `wait`, returns only when everything is on the disk.
    void save(bool wait);
    // Stores a block with its objects if it has changed. Returns false when its record is too large for the world's
    // file.
    bool store(Block& block);

private:
    std::int64_t settled() const;
    void store_some();
    void store_all();
    void look_up_objects();
    void store_objects(std::size_t count);
    void store_changed(std::size_t count, std::int64_t settled);

    Map& map_;
    Objects& objects_;
    Players& players_;
    BlockActions& actions_;
    const Registry& content_;
    Clock& clock_;
    Storage& storage_;
    Files& files_;
    std::int64_t save_due_;                // the time of the next save
    std::int64_t looked_up_for_ = 0;       // the time of the save for which `object_blocks_` was last looked up
    std::vector<BlockPos> object_blocks_;  // blocks with creatures or items that have changed
};

}  // namespace hearthvale
