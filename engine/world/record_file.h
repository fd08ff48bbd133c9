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

// A table that holds a record for each key, and the statements that read, replace and remove one.
struct Table {
    const char* read;
    const char* write;
    const char* remove;
    bool bytes = false;  // its records are no texts
};

// Writes records into an SQLite file on a thread of its own, in the order in which they come, so that nobody
// waits for the disk. All that is written between two commits becomes the file's together or not at all; reading
// sees it at once. When the disk refuses, each later call throws WorldError, and nothing more is written.
class RecordFile {
public:
    // Two connections to one file; the thread has the first for itself. A transaction is always open in it.
    RecordFile(Database writing, Database reading);
    ~RecordFile();  // finishes what was committed

    std::optional<std::string> read(const Table& table, const Database::Key& key);
    // Nothing: the record goes.
    void write(const Table& table, Database::Key key, std::optional<std::string> record);
    // One that the thread makes before it writes it. Until then it takes so many bytes.
    void write(const Table& table, Database::Key key, std::size_t size, std::function<std::string()> make);
    // `first` runs on the thread before the records count, and what it writes belongs to them. `wait`: until the disk
    // has it all.
    void commit(std::function<void(Database&)> first, bool wait);

private:
    struct Entry {
        const Table* table;
        Database::Key key;
        std::size_t size;
        std::optional<std::string> record;
        std::function<std::string()> make;  // null: the record is there
    };
    struct Task {
        std::shared_ptr<Entry> entry;  // null: a commit
        std::function<void(Database&)> first;
    };
    using Transaction = std::map<std::pair<const Table*, Database::Key>, std::shared_ptr<Entry>>;

    void check() const;
    void hand_over(std::shared_ptr<Entry> entry);
    void work(const std::stop_token& stop);
    // `replaced`: a newer one has taken its place already.
    void store(Entry& entry, bool replaced);
    void write(const Entry& entry);
    void end_transaction(const std::function<void(Database&)>& first);

    // Reading one record after the other out of one state of the file spares its locks.
    void renew_reading(std::uint64_t commits);
    void end_reading();

    Database writing_, reading_;
    bool reads_ = false;
    std::uint64_t seen_ = 0;  // the commits in the state that is read
    std::mutex mutex_;        // for all that follows
    std::condition_variable_any asked_, done_;
    std::deque<Task> queue_;
    std::deque<Transaction> transactions_{1};  // what isn't in the file yet; the last one is open
    std::size_t waiting_ = 0;                  // bytes in the queue
    std::uint64_t commits_asked_ = 0, commits_done_ = 0;
    std::string failure_;
    std::jthread thread_;
};

}  // namespace hearthvale
