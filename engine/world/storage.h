#pragma once

#include <filesystem>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/content/registry.h"
#include "engine/world/block.h"

namespace hearthvale {

class Database;
class RecordFile;

// The world's file: blocks, the numbers of node names, players, and single values such as the time
// of day. All that is written between two commits becomes the world together or not at all; reading
// sees it at once. Any call throws WorldError when the disk refuses; after that, nothing more is read
// or written.
class Storage {
public:
    // Opens the world in a folder, or makes it. Throws WorldError when its file is damaged, comes from
    // a newer game or is open already; it is left as it was then.
    Storage(const std::filesystem::path& folder, Log& log);
    ~Storage();

    std::optional<std::string> value(const std::string& key) const;
    void set_value(const std::string& key, const std::string& value);

    std::vector<std::string> node_names() const;  // index: the number
    // Blocks hold numbers, so this belongs to every commit. It costs nothing when no name is new.
    void save_node_names(const Registry& content);

    // Null when there is none. The record of one that doesn't read goes to the table `damaged_blocks`. Times of the
    // world's clock are stored as they are, since it goes on where it stopped.
    std::unique_ptr<Block> load_block(BlockPos pos, const Registry& content);
    // Those that didn't read since the last call are one error in the log.
    void report_damaged();
    // With the objects that belong to it now; those in the block itself don't count. False, and reported, when
    // they are more than fits: the older record stays.
    bool save_block(const Block& block, std::vector<StoredObject> objects);
    std::size_t largest_record = 900'000'000;  // bytes; SQLite takes no more

    // A player's record, as the text of a Value.
    std::optional<std::string> player(const std::string& name) const;
    void save_player(const std::string& name, const std::string& record);

    // What was written until now survives any end of the program, and with it the changes of text files: what the
    // program's end leaves undone in these is done when the world is opened again.
    void commit(FileChanges files = {});
    // The same a little later: nobody waits for the disk.
    void commit_soon(FileChanges files = {});

private:
    class Lock;

    void commit(FileChanges files, bool wait);
    void apply_file_changes(Database& database);
    void tell_reports();

    std::filesystem::path folder_;
    std::string file_;
    Log& log_;
    std::unique_ptr<Lock> lock_;
    std::mutex reports_mutex_;
    std::vector<std::string> reports_;  // of the thread that writes; the log isn't for that
    std::unique_ptr<RecordFile> records_;
    std::size_t names_stored_ = 0;
    std::vector<BlockPos> damaged_;  // not reported yet
    std::set<BlockPos> too_full_;    // those are reported
};

}  // namespace hearthvale
