#pragma once

#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <thread>
#include <utility>

#include "engine/world/database.h"

namespace hearthvale {

// A database table of records by key, given by the statements that read, write and remove a record.
struct Table {
    const char* read;
    const char* write;
    const char* remove;
    bool bytes = false;  // the records are blobs, not texts
};

// Writes records into an SQLite file on a thread of its own, in the order of the calls, so that callers don't wait for
// the disk. Everything that is written between two commits gets into the file together or not at all; reading returns
// it even before the commit. After a write has failed, every call throws WorldError, and nothing more is written.
class RecordFile {
public:
    // Takes two connections to the same file. `writing` must have an open transaction. Only the writing thread uses it.
    RecordFile(Database writing, Database reading);
    ~RecordFile();  // finishes all commits first

    std::optional<std::string> read(const Table& table, const Database::Key& key);
    // Without a `record`, the one in the file is removed.
    void write(const Table& table, Database::Key key, std::optional<std::string> record);
    // Writes a record that `make` returns later, maybe on another thread. Until then, it takes `size` bytes of memory.
    void write(const Table& table, Database::Key key, std::size_t size, std::function<std::string()> make);
    // Commits everything that was written before. `first` runs on the writing thread just before the commit, which
    // includes what it writes. With `wait`, returns only when the disk has everything.
    void commit(std::function<void(Database&)> first, bool wait);

private:
    struct Entry {
        const Table* table;
        Database::Key key;
        std::size_t size;
        std::optional<std::string> record;
        std::function<std::string()> make;  // null when `record` needn't be made
    };
    struct Task {
        std::shared_ptr<Entry> entry;  // null: a commit
        std::function<void(Database&)> first;
    };
    using Transaction = std::map<std::pair<const Table*, Database::Key>, std::shared_ptr<Entry>>;

    void check() const;
    void hand_over(std::shared_ptr<Entry> entry);
    void free_some();
    void work(const std::stop_token& stop);
    // `replaced` means that a newer record for the same key already waits.
    void store(Entry& entry, bool replaced);
    void write(const Entry& entry);
    void end_transaction(const std::function<void(Database&)>& first);

    // Reading keeps a transaction open until there are new commits, which saves locking the file for each record.
    void renew_reading(std::uint64_t commits);
    void end_reading();

    Database writing_, reading_;
    bool reading_begun_ = false;
    std::uint64_t commits_seen_ = 0;  // included in the open transaction for reading
    std::mutex mutex_;                // guards all members below
    std::condition_variable_any asked_, done_;
    std::deque<Task> queue_;
    std::deque<Transaction> transactions_{1};  // records that aren't in the file yet; the last transaction is open
    std::deque<Transaction> written_;          // records that are in the file, until `free_some` has freed them
    std::size_t waiting_ = 0;                  // size of the records that still have to be written
    std::uint64_t commits_asked_ = 0, commits_done_ = 0;
    std::string failure_;
    std::jthread thread_;
};

}  // namespace hearthvale
