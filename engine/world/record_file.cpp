#include "engine/world/record_file.h"

#include "engine/base/errors.h"

namespace hearthvale {
namespace {

// In bytes. When the disk is slower than the game, the game has to wait, or else the records would fill the memory.
constexpr std::size_t MOST_WAITING = 256 << 20;
// The writing thread is woken once for this many records, since waking it takes longer than adding one to the queue.
constexpr std::size_t BATCH = 32;

}  // namespace

RecordFile::RecordFile(Database writing, Database reading)
    : writing_(std::move(writing)),
      reading_(std::move(reading)),
      thread_([this](const std::stop_token& stop) { work(stop); }) {}

RecordFile::~RecordFile() = default;

void RecordFile::check() const {
    if (!failure_.empty()) throw WorldError(failure_);
}

std::optional<std::string> RecordFile::read(const Table& table, const Database::Key& key) {
    std::shared_ptr<Entry> entry;
    std::optional<std::string> record;
    std::function<std::string()> make;
    std::uint64_t commits = 0;
    {
        const std::lock_guard lock(mutex_);
        check();
        commits = commits_done_;
        for (auto transaction = transactions_.rbegin(); transaction != transactions_.rend() && !entry; ++transaction)
            if (const auto it = transaction->find({&table, key}); it != transaction->end()) entry = it->second;
        if (entry) {
            record = entry->record;
            make = entry->make;
        }
    }
    if (!entry) {
        renew_reading(commits);
        return reading_.run(table.read, key);
    }
    return make ? make() : record;
}

void RecordFile::renew_reading(std::uint64_t commits) {
    if (reading_begun_ && commits_seen_ == commits) return;
    end_reading();
    reading_.run_all("BEGIN");
    reading_begun_ = true;
    commits_seen_ = commits;
}

// While a transaction for reading is open, SQLite's write-ahead log can only grow.
void RecordFile::end_reading() {
    if (std::exchange(reading_begun_, false)) reading_.run_all("COMMIT");
}

void RecordFile::write(const Table& table, Database::Key key, std::optional<std::string> record) {
    const std::size_t size = record ? record->size() : 0;
    hand_over(std::make_shared<Entry>(&table, std::move(key), size, std::move(record)));
}

void RecordFile::write(const Table& table, Database::Key key, std::size_t size, std::function<std::string()> make) {
    hand_over(std::make_shared<Entry>(&table, std::move(key), size, std::nullopt, std::move(make)));
}

void RecordFile::hand_over(std::shared_ptr<Entry> entry) {
    bool many = false;
    {
        std::unique_lock lock(mutex_);
        done_.wait(lock, [&] { return waiting_ < MOST_WAITING || !failure_.empty(); });
        check();
        free_some();
        waiting_ += entry->size;
        transactions_.back()[{entry->table, entry->key}] = entry;
        queue_.push_back({std::move(entry), {}});
        many = queue_.size() % BATCH == 0 || waiting_ >= MOST_WAITING;
    }
    if (many) asked_.notify_one();
}

// Frees a few records that have been written. If the writing thread freed them all after a commit, the allocator would
// let the thread that has allocated them collect them at once, and a step of the game would take too long.
void RecordFile::free_some() {
    for (int i = 0; i < 4 && !written_.empty(); ++i)
        if (Transaction& oldest = written_.front(); oldest.empty())
            written_.pop_front();
        else
            oldest.erase(oldest.begin());
}

void RecordFile::commit(std::function<void(Database&)> first, bool wait) {
    end_reading();
    std::unique_lock lock(mutex_);
    check();
    queue_.push_back({nullptr, std::move(first)});
    transactions_.emplace_back();
    const std::uint64_t number = ++commits_asked_;
    asked_.notify_one();
    if (!wait) return;
    done_.wait(lock, [&] { return commits_done_ >= number || !failure_.empty(); });
    check();
}

void RecordFile::work(const std::stop_token& stop) {
    std::unique_lock lock(mutex_);
    while (asked_.wait(lock, stop, [&] { return !queue_.empty(); })) {
        // The whole queue is taken at once, so that the lock is only held for a moment. The game may be waiting for it,
        // and would wait even longer if the system interrupted this thread.
        auto taken = std::exchange(queue_, {});
        lock.unlock();
        try {
            for (; !taken.empty(); taken.pop_front()) {
                const auto& [entry, first] = taken.front();
                if (entry)
                    store(*entry, entry.use_count() == 1);
                else
                    end_transaction(first);
            }
        } catch (const std::exception& error) {
            lock.lock();
            // Everything since the last commit is dropped, and nothing more is written, or else the file would hold a
            // mixture of old and new data.
            failure_ = std::string("The world can't be written any more: ") + error.what();
            done_.notify_all();
            return;
        }
        lock.lock();
    }
}

void RecordFile::store(Entry& entry, bool replaced) {
    std::optional<std::string> made;
    if (!replaced && entry.make) made = entry.make();
    std::function<std::string()> used;  // freed after the lock has been released
    bool full = false;
    {
        const std::lock_guard lock(mutex_);
        if (made) {
            entry.record = std::move(made);
            used.swap(entry.make);
        }
        full = waiting_ >= MOST_WAITING;
        waiting_ -= entry.size;
    }
    if (full) done_.notify_all();  // a caller that waits for a commit needn't be woken for each record
    if (!replaced) write(entry);
}

void RecordFile::end_transaction(const std::function<void(Database&)>& first) {
    if (first) first(writing_);
    writing_.run_all("COMMIT; BEGIN");
    {
        const std::lock_guard lock(mutex_);
        written_.push_back(std::move(transactions_.front()));
        transactions_.pop_front();
        ++commits_done_;
    }
    done_.notify_all();
}

void RecordFile::write(const Entry& entry) {
    const Table& table = *entry.table;
    if (!entry.record)
        writing_.run(table.remove, entry.key);
    else if (table.bytes)
        writing_.run(table.write, entry.key, std::span<const char>(*entry.record));
    else
        writing_.run(table.write, entry.key, *entry.record);
}

}  // namespace hearthvale
