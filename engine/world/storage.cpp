#include "engine/world/storage.h"

#include <fmt/format.h>
#include <zstd.h>

#include "engine/base/describe.h"
#include "engine/base/errors.h"
#include "engine/world/block_record.h"
#include "engine/world/database.h"

namespace hearthvale {
namespace {

// What leads from each format of the file to the next one. A new world takes all of these steps, an
// older one those that it lacks; so none of them ever changes.
constexpr void (*FORMAT_STEPS[])(Database&) = {
    [](Database& database) {
        database.run_all(
            "CREATE TABLE single_values (key TEXT PRIMARY KEY, value TEXT NOT NULL) WITHOUT ROWID;"
            "CREATE TABLE players (name TEXT PRIMARY KEY, record TEXT NOT NULL) WITHOUT ROWID;"
            "CREATE TABLE blocks (place INTEGER PRIMARY KEY, record BLOB NOT NULL);");
    },
};
constexpr int FORMAT = std::size(FORMAT_STEPS);
constexpr std::string_view APPLICATION = "1215712357";  // tells a world from other SQLite files

// Higher levels take longer and hardly make land smaller.
constexpr int COMPRESSION = 1;
// Far more than a block full of chests.
constexpr std::size_t LARGEST_RECORD = 64 << 20;

// Under which number a block is stored. Land is made in chunks of five blocks a side, with their lower
// corners at -2 + 5k; blocks of one chunk get numbers in a row, so that they lie together in the file.
std::int64_t place_of(BlockPos pos) {
    constexpr std::int64_t SIDE = 5, REACH = 100'000;
    std::int64_t chunk = 0, inside = 0;
    for (const int c : {pos.x, pos.z, pos.y}) {
        // Farther out is no land, and must not pass for any.
        const std::int64_t n = std::clamp<std::int64_t>(c + 2LL, -REACH, REACH - 1) + REACH;
        chunk = chunk * (2 * REACH / SIDE) + n / SIDE;
        inside = inside * SIDE + n % SIDE;
    }
    return chunk * SIDE * SIDE * SIDE + inside;
}

}  // namespace

struct Storage::File {
    std::string path;
    Database database{path};
    std::unique_ptr<ZSTD_CCtx, decltype([](ZSTD_CCtx* c) { ZSTD_freeCCtx(c); })> compressing{ZSTD_createCCtx()};
    std::unique_ptr<ZSTD_DCtx, decltype([](ZSTD_DCtx* c) { ZSTD_freeDCtx(c); })> decompressing{ZSTD_createDCtx()};
    std::vector<char> compressed;  // memory to work in
    std::size_t names_stored = 0;
};

Storage::Storage(const std::filesystem::path& folder, Log& log) {
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    if (error) throw WorldError("Can't make the folder " + folder.string() + ": " + error.message());
    file_.reset(new File{(folder / "world.sqlite").string()});
    const std::string& path = file_->path;
    Database& database = file_->database;

    // One game at a time. The page size counts only when the file is made: fewer and larger writes.
    database.run_all("PRAGMA locking_mode = EXCLUSIVE; PRAGMA page_size = 8192");
    const bool fresh = !database.run("SELECT name FROM sqlite_schema");
    if (!fresh && database.run("PRAGMA application_id") != APPLICATION)
        throw WorldError(path + " isn't a world of this game");
    const int format = fresh ? 0 : parse_int(*database.run("PRAGMA user_version")).value_or(-1);
    if (format < 0 || format > FORMAT)
        throw WorldError(fmt::format(
            "{} is a world of format {}, made by a newer game; this one knows formats up to {}", path, format, FORMAT));
    if (const auto found = database.run("PRAGMA quick_check(1)"); found != "ok")
        throw WorldError(path + " is damaged: " + found.value_or(""));
    database.accept();

    // Every commit waits until the disk has it.
    database.run_all("PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; BEGIN");
    for (int step = format; step < FORMAT; ++step) FORMAT_STEPS[step](database);
    if (format < FORMAT) {
        database.run_all(fmt::format("PRAGMA application_id = {}; PRAGMA user_version = {}", APPLICATION, FORMAT));
        log.action(fresh ? "A new world in " + path
                         : fmt::format("{} is converted from format {} to {}", path, format, FORMAT));
    }
    commit();

    ZSTD_CCtx_setParameter(file_->compressing.get(), ZSTD_c_compressionLevel, COMPRESSION);
    ZSTD_CCtx_setParameter(file_->compressing.get(), ZSTD_c_checksumFlag, 1);
}

Storage::~Storage() = default;

// A transaction is always open. SQLite drops it when a write fails, and with it blocks that have left
// memory; what came after would be a mixture of old and new.
Database& Storage::database() const {
    if (!file_->database.in_transaction())
        throw WorldError(file_->path + " can't be used any more: writing to it failed");
    return file_->database;
}

void Storage::commit() { database().run_all("COMMIT; BEGIN"); }

// ---- Single values and players

std::optional<std::string> Storage::value(const std::string& key) const {
    return database().run("SELECT value FROM single_values WHERE key = ?", key);
}

void Storage::set_value(const std::string& key, const std::string& value) {
    database().run("REPLACE INTO single_values VALUES (?, ?)", key, value);
}

std::optional<std::string> Storage::player(const std::string& name) const {
    return database().run("SELECT record FROM players WHERE name = ?", name);
}

void Storage::save_player(const std::string& name, const std::string& record) {
    database().run("REPLACE INTO players VALUES (?, ?)", name, record);
}

std::vector<std::string> Storage::node_names() const {
    std::vector<std::string> names;
    const auto stored = value("node_names");
    if (!stored) return names;
    const auto list = Value::parse(*stored);
    if (!list || !list->is_table()) throw WorldError(file_->path + " is damaged: the names of nodes don't read");
    from_value(*list, names);
    return names;
}

void Storage::save_node_names(const Registry& content) {
    if (file_->names_stored == content.node_count()) return;
    Value names = Value::list();
    for (std::size_t id = 0; id < content.node_count(); ++id) names.push(content.name(static_cast<NodeId>(id)));
    set_value("node_names", names.serialize());
    file_->names_stored = content.node_count();
}

// ---- Blocks

std::unique_ptr<Block> Storage::load_block(BlockPos pos, const Registry& content) const {
    const auto stored = database().run("SELECT record FROM blocks WHERE place = ?", place_of(pos));
    if (!stored) return nullptr;
    std::string record;
    std::unique_ptr<Block> block;
    // A text that is no frame answers a huge size.
    if (const auto size = ZSTD_getFrameContentSize(stored->data(), stored->size()); size <= LARGEST_RECORD) {
        record.resize(size);
        const auto read =
            ZSTD_decompressDCtx(file_->decompressing.get(), record.data(), size, stored->data(), stored->size());
        if (read == size) block = read_block_record(record, pos, content);
    }
    if (!block)
        throw WorldError(
            fmt::format("{} is damaged: the map block at {} doesn't read", file_->path, position_text(pos.corner())));
    return block;
}

void Storage::save_block(const Block& block, const std::vector<StoredObject>& objects) {
    const std::string record = block_record(block, objects);
    if (record.size() > LARGEST_RECORD)
        throw WorldError(fmt::format("{} can't hold the map block at {}: its chests and objects are too full",
                                     file_->path, position_text(block.pos.corner())));
    std::vector<char>& compressed = file_->compressed;
    compressed.resize(std::max(compressed.size(), ZSTD_compressBound(record.size())));
    const auto size =
        ZSTD_compress2(file_->compressing.get(), compressed.data(), compressed.size(), record.data(), record.size());
    if (ZSTD_isError(size)) throw WorldError(fmt::format("{}: {}", file_->path, ZSTD_getErrorName(size)));
    database().run("REPLACE INTO blocks VALUES (?, ?)", place_of(block.pos),
                   std::span<const char>(compressed.data(), size));
}

}  // namespace hearthvale
