#include "engine/world/storage.h"

#include <fmt/format.h>
#include <zstd.h>

#include "engine/base/describe.h"
#include "engine/base/errors.h"
#include "engine/world/block_record.h"
#include "engine/world/record_file.h"

namespace hearthvale {
namespace {

constexpr const char* FILE_NAME = "world.sqlite";

// The steps that convert a world's file from each format to the next. A new world takes all of them, and an older one
// those that it lacks. So a step must never be changed, only new ones added.
constexpr void (*FORMAT_STEPS[])(Database&) = {
    [](Database& database) {
        database.run_all(
            "CREATE TABLE single_values (key TEXT PRIMARY KEY, value TEXT NOT NULL) WITHOUT ROWID;"
            "CREATE TABLE players (name TEXT PRIMARY KEY, record TEXT NOT NULL) WITHOUT ROWID;"
            "CREATE TABLE blocks (place INTEGER PRIMARY KEY, record BLOB NOT NULL);");
    },
    [](Database& database) {
        // Damaged records, from which somebody may still be able to recover something.
        database.run_all("CREATE TABLE damaged_blocks (place INTEGER NOT NULL, record BLOB NOT NULL);");
    },
    [](Database& database) {
        // The changes of text files that were committed but aren't all written yet.
        database.run_all("CREATE TABLE file_changes (name TEXT PRIMARY KEY, text BLOB, entries BLOB);");
    },
};
constexpr int FORMAT = std::size(FORMAT_STEPS);
constexpr std::string_view APPLICATION = "1215712357";  // tells a world from other SQLite files

// Higher levels take longer and hardly make the records smaller.
constexpr int COMPRESSION = 1;

std::string compressed(std::string_view record) {
    thread_local const std::unique_ptr<ZSTD_CCtx, decltype([](ZSTD_CCtx* c) { ZSTD_freeCCtx(c); })> context(
        ZSTD_createCCtx());
    ZSTD_CCtx_setParameter(context.get(), ZSTD_c_compressionLevel, COMPRESSION);
    ZSTD_CCtx_setParameter(context.get(), ZSTD_c_checksumFlag, 1);
    thread_local std::vector<char> room;
    room.resize(std::max(room.size(), ZSTD_compressBound(record.size())));
    const auto size = ZSTD_compress2(context.get(), room.data(), room.size(), record.data(), record.size());
    if (ZSTD_isError(size)) throw WorldError(ZSTD_getErrorName(size));
    return {room.data(), size};
}

// Returns nullopt when the record is damaged, or larger than `largest` bytes.
std::optional<std::string> decompressed(std::string_view stored, std::size_t largest) {
    thread_local const std::unique_ptr<ZSTD_DCtx, decltype([](ZSTD_DCtx* c) { ZSTD_freeDCtx(c); })> context(
        ZSTD_createDCtx());
    // For data that isn't a compressed frame, this returns a huge number.
    const auto size = ZSTD_getFrameContentSize(stored.data(), stored.size());
    if (size > largest) return {};
    std::string record(size, '\0');
    if (ZSTD_decompressDCtx(context.get(), record.data(), size, stored.data(), stored.size()) != size) return {};
    return record;
}

constexpr Table VALUES{.read = "SELECT value FROM single_values WHERE key = ?",
                       .write = "REPLACE INTO single_values VALUES (?, ?)",
                       .remove = "DELETE FROM single_values WHERE key = ?"};
constexpr Table PLAYERS{.read = "SELECT record FROM players WHERE name = ?",
                        .write = "REPLACE INTO players VALUES (?, ?)",
                        .remove = "DELETE FROM players WHERE name = ?"};
constexpr Table BLOCKS{.read = "SELECT record FROM blocks WHERE place = ?",
                       .write = "REPLACE INTO blocks VALUES (?, ?)",
                       .remove = "DELETE FROM blocks WHERE place = ?",
                       .bytes = true};
constexpr Table DAMAGED_BLOCKS{.read = "SELECT record FROM damaged_blocks WHERE place = ?",
                               .write = "INSERT INTO damaged_blocks VALUES (?, ?)",
                               .remove = "DELETE FROM damaged_blocks WHERE place = ?",
                               .bytes = true};

// Returns the number under which a block is stored. Land is made in chunks of five blocks a side, one of which begins
// at block -2 on each axis. The blocks of a chunk get consecutive numbers, so that they lie together in the file.
std::int64_t place_of(BlockPos pos) {
    constexpr std::int64_t SIDE = 5, REACH = 100'000;
    std::int64_t chunk = 0, inside = 0;
    for (const int c : {pos.x, pos.z, pos.y}) {
        // Blocks farther out don't exist, and must not get the number of one that does.
        const std::int64_t n = std::clamp<std::int64_t>(c + 2LL, -REACH, REACH - 1) + REACH;
        chunk = chunk * (2 * REACH / SIDE) + n / SIDE;
        inside = inside * SIDE + n % SIDE;
    }
    return chunk * SIDE * SIDE * SIDE + inside;
}

// Returns the changes of text files that are in the database because they were committed but not all written.
std::vector<FileChange> stored_file_changes(Database& database) {
    std::vector<FileChange> changes;
    while (const auto name =
               database.run("SELECT name FROM file_changes WHERE typeof(name) = 'text' ORDER BY name LIMIT 1 OFFSET ?",
                            static_cast<std::int64_t>(changes.size())))
        changes.push_back({*name, database.run("SELECT text FROM file_changes WHERE name = ?", *name),
                           database.run("SELECT entries FROM file_changes WHERE name = ?", *name)});
    return changes;
}

}  // namespace

Storage::Storage(std::shared_ptr<const WorldFolder> folder, Log& log) : folder_(std::move(folder)), log_(log) {
    const auto place = whole_path(folder_->path());
    if (!place) refuse_missing();
    std::error_code error;
    const bool was_renamed = !equivalent(folder_->name(), *place, error);
    file_ = (was_renamed ? *place : folder_->name()) / FILE_NAME;
    // Closing a world removes SQLite's write-ahead log, so one that is left means that the program was killed.
    const auto log_left = std::filesystem::file_size(file_ + "-wal", error);
    const bool was_killed = !error && log_left > 0;
    Database database(file_);

    // This only takes effect when the file is created. Larger pages need fewer writes.
    database.run_all("PRAGMA page_size = 8192");
    const bool fresh = !database.run("SELECT name FROM sqlite_schema");
    if (!fresh && database.run("PRAGMA application_id") != APPLICATION)
        throw WorldError(file_ + " isn't a world of this game");
    const int format = fresh ? 0 : parse_int(*database.run("PRAGMA user_version")).value_or(-1);
    if (format < 0 || format > FORMAT)
        throw WorldError(
            fmt::format("{} is a world of format {}, made by a newer game; this one knows formats up to {}", file_,
                        format, FORMAT));
    // The check reads the whole file, so it is only made after the program was killed.
    if (was_killed)
        if (const auto found = database.run("PRAGMA quick_check(1)"); found != "ok")
            throw WorldError(file_ + " is damaged: " + found.value_or(""));
    database.merge_log_on_close();

    // With these settings, SQLite ends a commit only when the disk has everything. After `commit_soon`, only the
    // writing thread waits for that.
    database.run_all("PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; BEGIN");
    for (int step = format; step < FORMAT; ++step) FORMAT_STEPS[step](database);
    if (format < FORMAT) {
        database.run_all(fmt::format("PRAGMA application_id = {}; PRAGMA user_version = {}", APPLICATION, FORMAT));
        log.action(fresh ? "A new world in " + file_
                         : fmt::format("{} is converted from format {} to {}", file_, format, FORMAT));
    }
    apply_file_changes(database, stored_file_changes(database), [](const std::string&) {});
    unwritten_files_ = stored_file_changes(database);
    tell_reports();
    database.run_all("COMMIT; BEGIN");
    Database reading(file_);
    reading.merge_log_on_close();
    records_ = std::make_unique<RecordFile>(std::move(database), std::move(reading));
}

Storage::~Storage() = default;

// ---- Commits

void Storage::commit(FileChanges files) { commit(std::move(files), true); }

void Storage::commit_soon(FileChanges files) { commit(std::move(files), false); }

void Storage::commit(FileChanges files, bool wait) {
    const auto& [texts, applied] = files;
    if (texts) {
        const auto changes = std::make_shared<std::vector<FileChange>>();
        const auto keep_texts = [changes, texts](Database& database) {
            *changes = texts();
            for (const auto& [name, text, entries] : *changes)
                database.run("REPLACE INTO file_changes VALUES (?, ?, ?)", name, text, entries);
        };
        records_->commit(keep_texts, false);
        const auto apply_them = [this, changes, applied](Database& database) {
            apply_file_changes(database, std::move(*changes), applied);
        };
        records_->commit(apply_them, wait);
    } else {
        records_->commit({}, wait);
    }
    // SQLite goes on writing into a file that somebody has deleted.
    std::error_code error;
    if (wait && status(folder_->path() / FILE_NAME, error).type() == std::filesystem::file_type::not_found)
        refuse_missing();
    tell_reports();
}

void Storage::refuse_missing() const {
    throw WorldError("The world in " + absolute(folder_->name()).string() +
                     " is gone: somebody has deleted it or taken away its disk");
}

void Storage::apply_file_changes(Database& database, std::vector<FileChange> changes,
                                 const std::function<void(const std::string&)>& applied) {
    // Changes of single `entries` come last. When such a file is damaged, it is kept under a free name, and no file
    // that is written later may take that name.
    std::stable_partition(changes.begin(), changes.end(), [](const FileChange& change) { return !change.entries; });
    std::vector<std::string> reports, refused;
    for (const FileChange& change : changes) {
        try {
            if (auto report = apply(change, folder_->path())) reports.push_back(std::move(*report));
        } catch (const WorldError& error) {
            if (refused_files_.insert(change.name).second) refused.push_back(escape_log(error.what()));
            continue;
        }
        database.run("DELETE FROM file_changes WHERE name = ?", change.name);
        refused_files_.erase(change.name);
        applied(change.name);
    }
    if (!refused.empty())
        reports.push_back(fmt::format("{}{}. Until that works, world.sqlite keeps what should be there",
                                      refused.front(),
                                      refused.size() > 1 ? fmt::format(" and {} more", refused.size() - 1) : ""));
    const std::lock_guard lock(reports_mutex_);
    std::move(reports.begin(), reports.end(), std::back_inserter(reports_));
}

void Storage::tell_reports() {
    const std::lock_guard lock(reports_mutex_);
    for (std::string& report : std::exchange(reports_, {})) log_.error(std::move(report));
}

// ---- Single values and players

std::optional<std::string> Storage::value(const std::string& key) const { return records_->read(VALUES, key); }

void Storage::set_value(const std::string& key, const std::string& value) { records_->write(VALUES, key, value); }

std::optional<std::string> Storage::player(const std::string& name) const { return records_->read(PLAYERS, name); }

void Storage::save_player(const std::string& name, const std::string& record) {
    records_->write(PLAYERS, name, record);
}

std::vector<std::string> Storage::node_names() const {
    std::vector<std::string> names;
    const auto stored = value("node_names");
    if (!stored) return names;
    const auto list = Value::parse(*stored);
    if (!list || !list->is_table()) throw WorldError(file_ + " is damaged: the names of nodes don't read");
    from_value(*list, names);
    return names;
}

void Storage::save_node_names(const Registry& content) {
    if (names_stored_ == content.node_count()) return;
    Value names = Value::list();
    for (std::size_t id = 0; id < content.node_count(); ++id) names.push(content.name(static_cast<NodeId>(id)));
    set_value("node_names", names.serialize());
    names_stored_ = content.node_count();
}

// ---- Blocks

std::unique_ptr<Block> Storage::load_block(BlockPos pos, const Registry& content) {
    const std::int64_t place = place_of(pos);
    auto stored = records_->read(BLOCKS, place);
    if (!stored) return nullptr;
    if (const auto record = decompressed(*stored, largest_record))
        if (auto block = read_block_record(*record, pos, content)) return block;
    damaged_.push_back(pos);
    records_->write(DAMAGED_BLOCKS, place, std::move(stored));
    records_->write(BLOCKS, place, std::nullopt);
    return nullptr;
}

void Storage::report_damaged() {
    if (damaged_.empty()) return;
    const std::string first = position_text(damaged_.front().corner());
    log_.error(damaged_.size() == 1
                   ? fmt::format("{} is damaged: the map block at {} doesn't read. It is set aside, and its land made "
                                 "anew",
                                 file_, first)
                   : fmt::format("{} is damaged: {} map blocks don't read, the first at {}. They are set aside, and "
                                 "their land made anew",
                                 file_, damaged_.size(), first));
    damaged_.clear();
}

bool Storage::save_block(const Block& block, std::vector<StoredObject> objects) {
    BlockRecord record(block, std::move(objects));
    const std::size_t size = record.size();
    if (size > largest_record) {
        if (too_full_.insert(block.pos).second)
            log_.error(fmt::format("{} can't hold the map block at {}: its chests and objects are too full", file_,
                                   position_text(block.pos.corner())));
        return false;
    }
    too_full_.erase(block.pos);
    records_->write(BLOCKS, place_of(block.pos), size,
                    [record = std::move(record)] { return compressed(record.bytes()); });
    return true;
}

}  // namespace hearthvale
