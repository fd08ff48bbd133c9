#pragma once

#include <filesystem>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/content/registry.h"
#include "engine/world/block.h"
#include "engine/world/world_folder.h"

namespace hearthvale {

class Database;
class RecordFile;

// The file of a world, with its map blocks, node names, players, and single values such as the time of day. Everything
// that is written between two commits gets into the world together or not at all; reading returns it even before the
// commit. Any call throws WorldError when the disk refuses, and after that nothing more is read or written.
class Storage {
public:
    // Opens the world in a folder, or makes a new one. Throws WorldError when its file is found to be damaged, can't be
    // written or comes from a newer game, or when somebody has deleted the folder. The file then stays as it was.
    Storage(std::shared_ptr<const WorldFolder> folder, Log& log);
    Storage(const std::filesystem::path& folder, Log& log)
        : Storage(std::make_shared<const WorldFolder>(folder), log) {}
    ~Storage();

    // Returns a path that leads to the world's folder even after somebody has renamed it.
    const std::filesystem::path& folder() const { return folder_->path(); }

    std::optional<std::string> value(const std::string& key) const;
    void set_value(const std::string& key, const std::string& value);

    std::vector<std::string> node_names() const;  // the index of a name is its number
    // Has to be called before blocks are committed, since they contain the numbers. Does nothing when no name has come
    // since the last call.
    void save_node_names(const Registry& content);

    // Returns nullptr when the block isn't stored or its record is damaged. A damaged record is moved to the SQL
    // table `damaged_blocks`. The times in a block need no conversion, since the world's clock goes on where it
    // stopped.
    std::unique_ptr<Block> load_block(BlockPos pos, const Registry& content);
    // Logs one error for all damaged blocks that were found since the last call.
    void report_damaged();
    // Stores a block with `objects`; those in `block.objects` aren't used. When the record would be too large, returns
    // false, and the older record stays. The first time, this logs an error.
    bool save_block(const Block& block, std::vector<StoredObject> objects);
    std::size_t largest_record = 900'000'000;  // bytes, a little less than SQLite allows

    // A player's record is the text of a serialized Value.
    std::optional<std::string> player(const std::string& name) const;
    void save_player(const std::string& name, const std::string& record);

    // Returns when the disk has everything that was written before, and the changes of text files too. If the program
    // ends during this, the text files are completed when the world is opened again. When a text file can't be written,
    // that is reported, and its change stays in the world's file. It is tried again together with the next change of
    // the same file, and whenever the world is opened. Throws WorldError when somebody has deleted the world.
    void commit(FileChanges files = {});
    // Does the same without waiting for the disk.
    void commit_soon(FileChanges files = {});
    // Returns the changes of text files that couldn't be written when the world was opened.
    std::vector<FileChange> take_unwritten_files() { return std::exchange(unwritten_files_, {}); }

private:
    void commit(FileChanges files, bool wait);
    [[noreturn]] void refuse_missing() const;
    // Calls `applied` with the name of each file that has been written.
    void apply_file_changes(Database& database, std::vector<FileChange> changes,
                            const std::function<void(const std::string&)>& applied);
    void tell_reports();

    std::shared_ptr<const WorldFolder> folder_;
    std::string file_;  // its path begins as the caller named the folder, or with the new name if somebody renamed it
    Log& log_;
    std::mutex reports_mutex_;
    std::vector<std::string> reports_;  // from the writing thread, which can't use the log
    std::vector<FileChange> unwritten_files_;
    std::set<std::string> refused_files_;  // files that can't be written, which has been reported
    std::unique_ptr<RecordFile> records_;
    std::size_t names_stored_ = 0;
    std::vector<BlockPos> damaged_;  // not reported yet
    std::set<BlockPos> too_full_;    // blocks that were too large, which has been logged
};

}  // namespace hearthvale
