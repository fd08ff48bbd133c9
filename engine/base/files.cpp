#include "engine/base/files.h"

#include <fcntl.h>
#include <unistd.h>

#include <fstream>
#include <sstream>
#include <utility>
#include <vector>

#include "engine/base/errors.h"
#include "engine/base/table_file.h"
#include "engine/base/text.h"

namespace hearthvale {

namespace {

constexpr std::size_t LONGEST_NAME = 200;      // common file systems allow names of this length
constexpr const char* WORLD = "world.sqlite";  // the files that SQLite keeps beside it begin with the same name

// Names a file by the place where it is now, since the path of the world's folder may be a mere number.
WorldError cannot(const std::string& act, const std::filesystem::path& file) {
    std::error_code error;
    return WorldError("Can't " + act + " " + (weakly_canonical(file.parent_path(), error) / file.filename()).string());
}

void write_file(const std::filesystem::path& file, const std::string& text) {
    std::error_code error;
    std::filesystem::create_directories(file.parent_path(), error);
    const std::string beside = file.string() + ".new";
    const int out = ::open(beside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
    bool written = out >= 0;
    for (std::size_t at = 0; written && at < text.size();) {
        const ssize_t n = ::write(out, text.data() + at, text.size() - at);
        written = n > 0;
        at += written ? static_cast<std::size_t>(n) : 0;
    }
    written = written && ::fsync(out) == 0;
    if (out >= 0) ::close(out);
    if (written) std::filesystem::rename(beside, file, error);
    if (!written || error) {
        std::filesystem::remove(beside, error);  // a full disk needs the space
        throw cannot("write", file);
    }
}

// Replaces a file, or removes it when there is no text.
void replace(const std::filesystem::path& file, const std::optional<std::string>& text) {
    std::error_code error;
    if (text)
        write_file(file, *text);
    else if (!std::filesystem::remove(file, error) && error)
        throw cannot("write", file);
    // The change in the folder, a new name or a removed file, has to reach the disk too.
    if (const int folder = ::open(file.parent_path().c_str(), O_RDONLY | O_CLOEXEC); folder >= 0) {
        ::fsync(folder);
        ::close(folder);
    }
}

bool is_there(const std::filesystem::path& file) {
    std::error_code error;
    return std::filesystem::is_regular_file(file, error);
}

// A file that is there but can't be read must not count as missing or empty, since the next save would then replace it.
WorldError unreadable(const std::filesystem::path& file) { return cannot("read", file); }

// A link to nowhere counts as a file that can't be read: what it leads to may be on a disk that is missing for now.
bool is_missing(const std::filesystem::path& file) {
    std::error_code error;
    return !is_there(file) && (exists(file, error) || !is_symlink(file, error));
}

std::optional<std::string> read_file(const std::filesystem::path& file) {
    if (is_missing(file)) return {};
    std::ifstream in(file, std::ios::binary | std::ios::ate);
    if (!in) throw unreadable(file);
    std::string text(static_cast<std::size_t>(in.tellg()), '\0');
    in.seekg(0);
    in.read(text.data(), static_cast<std::streamsize>(text.size()));
    if (in.bad()) throw unreadable(file);
    text.resize(static_cast<std::size_t>(in.gcount()));
    return text;
}

using Entries = std::map<std::string, std::string>;  // the texts of table entries, by key

Entries texts_of(const std::map<std::string, std::function<Value()>>& entries) {
    Entries texts;
    for (const auto& [key, value] : entries) texts[key] = entry_text(key, value());
    return texts;
}

// Returns a serialized table with `entries` set in it: each replaces the entry of the same key, and new ones come last.
// Returns nullopt when the table is damaged.
std::optional<std::string> with_entries(std::string_view table, Entries entries) {
    std::string text(table.substr(0, table.find('{') + 1));
    auto add = [&text, separator = ""](std::string_view entry) mutable {
        if (entry.empty()) return;
        text += std::exchange(separator, ", ");
        text += entry;
    };
    text.reserve(table.size());
    table.remove_prefix(text.size());
    while (const auto old = take_entry(table)) {
        const auto changed = old->key ? entries.find(*old->key) : entries.end();
        // A table may have a key twice, and then its last entry counts. The new entry replaces the first of them, and
        // the others are left out, or else an old one would count.
        add(changed == entries.end() ? old->text : std::exchange(changed->second, {}));
    }
    if (trim(table) != "}") return {};
    for (const auto& [key, entry] : entries) add(entry);
    return text + "}";
}

// Does the same with a damaged table, leaving out the entries that can't be read.
std::string mended_with_entries(std::string_view table, const Entries& entries) {
    return *with_entries(readable_entries(table).serialize(), entries);
}

// Returns the name under which a damaged text of a file is kept: the first that is free or already holds the same text.
std::string name_for_damaged(const std::string& name, const std::string& text,
                             const std::function<std::optional<std::string>(const std::string&)>& read) {
    std::string kept = name + ".damaged";
    for (int n = 2;; ++n) {
        const auto there = read(kept);
        if (!there || *there == text) return kept;
        kept = name + ".damaged" + std::to_string(n);
    }
}

std::string damaged_report(const std::string& what, const std::string& kept) {
    return what + " is damaged; it is kept as " + escape_log(kept);
}

// Whether a file in the world's folder can have this name. It must not lead out of the folder, and the disk must accept
// it, or else each start would try in vain to write the file.
bool is_file_name(const std::string& name) {
    const std::filesystem::path relative = std::filesystem::path(name).lexically_normal();
    return !name.empty() && name.size() <= LONGEST_NAME && name.find('\0') == std::string::npos &&
           !relative.is_absolute() && relative.has_filename() && *relative.begin() != ".." && relative != "." &&
           !relative.native().starts_with(WORLD);
}

}  // namespace

std::optional<std::filesystem::path> whole_path(const std::filesystem::path& path) {
    std::error_code error;
    std::filesystem::path whole = canonical(path, error);
    // When the disk is gone, the text of the link names a place in the root folder, where another folder may lie.
    if (error || !equivalent(whole, path, error)) return {};
    return whole;
}

std::optional<std::string> apply(const FileChange& change, const std::filesystem::path& folder) {
    const auto& [name, text, entries] = change;
    if (!is_file_name(name)) return "No file can be named " + escape_log(name);
    const std::filesystem::path file = folder / name;
    if (!entries) return replace(file, text), std::nullopt;

    Entries changed;
    std::string_view rest = *entries;
    rest.remove_prefix(rest.find('{') + 1);
    while (const auto entry = take_entry(rest)) changed[entry->key.value_or("")] = entry->text;
    const std::string old = read_file(file).value_or("return {}");
    if (const auto joined = with_entries(old, changed)) return replace(file, joined), std::nullopt;

    const std::string kept =
        name_for_damaged(name, old, [&](const std::string& other) { return read_file(folder / other); });
    replace(folder / kept, old);
    replace(file, mended_with_entries(old, changed));
    return damaged_report("The file " + escape_log(name), kept);
}

Files::Text Files::Change::result(const std::filesystem::path& file) const {
    const Text before = text ? *text : read_file(file);
    if (entries.empty()) return before;
    const std::string table = before.value_or("return {}");
    const Entries changed = texts_of(entries);
    auto joined = with_entries(table, changed);
    return joined ? std::move(joined) : mended_with_entries(table, changed);
}

FileChange Files::Change::to_apply(std::string name) const {
    if (text) return {std::move(name), result({}), {}};
    return {std::move(name), {}, with_entries("return {}", texts_of(entries))};
}

Files::Files(std::filesystem::path folder, Log& log, const std::vector<FileChange>& unwritten)
    : folder_(std::move(folder)), log_(log) {
    for (const auto& [name, text, entries] : unwritten) {
        auto& [change, written] = pending_[folder_ / std::filesystem::path(name).lexically_normal()];
        written = std::make_shared<std::atomic<bool>>(false);
        if (!entries) change.text = std::make_shared<Text>(text);
        const Value table = Value::parse(entries.value_or("")).value_or(Value());
        for (const auto& [key, value] : table.entries())
            if (const auto* entry = std::get_if<std::string>(&key))
                change.entries[*entry] = [value = std::make_shared<const Value>(value)] { return *value; };
    }
}

std::optional<std::filesystem::path> Files::path(const std::string& name) const {
    if (!is_file_name(name)) return {};
    const std::filesystem::path relative = std::filesystem::path(name).lexically_normal();
    // What was written stays readable, whatever has come in its way on the disk.
    if (pending_.contains(folder_ / relative)) return folder_ / relative;
    std::filesystem::path file = folder_;
    for (const std::filesystem::path& part : relative) {
        if (pending_.contains(file.string()) || is_there(file)) return {};
        file /= part;
    }
    const std::string as_folder = file.string() + '/';
    const auto inside = pending_.lower_bound(as_folder);
    std::error_code error;
    if (is_directory(file, error) || (inside != pending_.end() && inside->first.starts_with(as_folder))) return {};
    return file;
}

std::optional<std::string> Files::read(const std::string& name) const {
    const auto file = path(name);
    if (!file) return {};
    const auto it = pending_.find(file->string());
    return it == pending_.end() ? read_file(*file) : it->second.change.result(*file);
}

std::unique_ptr<std::istream> Files::open(const std::string& name) const {
    const auto file = path(name);
    if (!file) return nullptr;
    if (pending_.contains(file->string())) {
        auto text = read(name);
        return text ? std::make_unique<std::istringstream>(std::move(*text)) : nullptr;
    }
    if (is_missing(*file)) return nullptr;
    auto in = std::make_unique<std::ifstream>(*file, std::ios::binary);
    if (!*in) throw unreadable(*file);
    return in;
}

std::vector<std::string> Files::not_on_disk(const std::string& folder) const {
    std::vector<std::string> names;
    for (const auto& [file, pending] : pending_)
        if (const std::filesystem::path path(file);
            path.parent_path() == folder_ / folder && !is_there(path) && pending.change.result(path))
            names.push_back(path.filename());
    return names;
}

void Files::write(const std::string& name, std::string text) {
    if (const auto file = path(name))
        pending_[file->string()] = {{std::make_shared<Text>(std::move(text)), {}}};
    else
        log_.error("No file can be named " + escape_log(name));
}

void Files::remove(const std::string& name) {
    if (const auto file = path(name)) pending_[file->string()] = {{std::make_shared<Text>(), {}}};
}

void Files::set_aside(const std::string& name) {
    const auto text = read(name);
    if (!text) return;
    keep_damaged(name, *text, "The file " + escape_log(name));
    remove(name);
}

void Files::mend_table(const std::string& name) {
    const std::string text = read(name).value_or("");
    set_aside(name);
    write(name, readable_entries(text).serialize());
}

void Files::keep_damaged(const std::string& name, const std::string& text, const std::string& what) {
    const std::string kept = name_for_damaged(name, text, [this](const std::string& other) { return read(other); });
    write(kept, text);
    log_.error(damaged_report(what, kept));
}

void Files::read_lines(const std::string& name, const std::function<bool(const std::string& line)>& take) {
    const std::string text = read(name).value_or("");
    std::string& unread = unread_[name];
    unread.clear();
    std::size_t begin = 0;
    for (std::size_t end; (end = text.find_first_of("\r\n", begin)) != std::string::npos; begin = end + 1) {
        const std::string line = text.substr(begin, end - begin);
        if (trim(line).empty() || take(line)) continue;
        log_.error("The file " + name + " has a line that doesn't read; it is kept: " + escape_log(line));
        unread += line + "\n";
    }
    unread += text.substr(begin);
}

void Files::write_lines(const std::string& name, const std::string& lines) { write(name, lines + unread_[name]); }

std::optional<Value> Files::read_table(const std::string& name) {
    const auto text = read(name);
    if (!text) return {};
    auto table = Value::parse(*text);
    if (table && table->is_table()) return table;
    set_aside(name);
    return {};
}

void Files::write_entry(const std::string& name, const std::string& key, std::function<Value()> value) {
    const auto file = path(name);
    if (!file) return log_.error("No file can be named " + escape_log(name));
    Pending& pending = pending_[file->string()];
    if (pending.is_written()) pending = {};
    // Earlier entries that may not be on the disk yet stay in the change. Writing them twice does no harm.
    pending.change.entries[key] = std::move(value);
    pending.written = nullptr;
}

FileChanges Files::take_changes() {
    std::erase_if(pending_, [](const auto& file) { return file.second.is_written(); });
    const auto changed = std::make_shared<std::map<std::string, Pending>>();
    for (auto& [file, pending] : pending_) {
        if (pending.written) continue;
        pending.written = std::make_shared<std::atomic<bool>>(false);
        (*changed)[std::filesystem::path(file).lexically_relative(folder_)] = pending;
    }
    if (changed->empty()) return {};
    const auto texts = [changed] {
        std::vector<FileChange> changes;
        for (const auto& [name, pending] : *changed) changes.push_back(pending.change.to_apply(name));
        return changes;
    };
    return {texts, [changed](const std::string& name) { *changed->at(name).written = true; }};
}

}  // namespace hearthvale
