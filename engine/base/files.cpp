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

constexpr std::size_t LONGEST_NAME = 200;      // all disks take as much
constexpr const char* WORLD = "world.sqlite";  // with the files that SQLite keeps beside it

// Puts a new file in the old one's place, or removes it.
void replace(const std::filesystem::path& file, const std::optional<std::string>& text) {
    std::error_code error;
    if (!text) {
        std::filesystem::remove(file, error);
        return;
    }
    std::filesystem::create_directories(file.parent_path(), error);
    const std::string beside = file.string() + ".new";
    const int out = ::open(beside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
    bool written = out >= 0;
    for (std::size_t at = 0; written && at < text->size();) {
        const ssize_t n = ::write(out, text->data() + at, text->size() - at);
        written = n > 0;
        at += written ? static_cast<std::size_t>(n) : 0;
    }
    written = written && ::fsync(out) == 0;
    if (out >= 0) ::close(out);
    if (written) std::filesystem::rename(beside, file, error);
    if (!written || error) throw WorldError("Can't write " + file.string());
    // The new file's name has to reach the disk too.
    if (const int folder = ::open(file.parent_path().c_str(), O_RDONLY | O_CLOEXEC); folder >= 0) {
        ::fsync(folder);
        ::close(folder);
    }
}

std::optional<std::string> read_file(const std::filesystem::path& file) {
    std::error_code error;
    if (!std::filesystem::is_regular_file(file, error)) return {};
    std::ifstream in(file, std::ios::binary | std::ios::ate);
    std::string text(in ? static_cast<std::size_t>(in.tellg()) : 0, '\0');
    in.seekg(0);
    in.read(text.data(), static_cast<std::streamsize>(text.size()));
    text.resize(static_cast<std::size_t>(in.gcount()));
    return text;
}

// A table in which some entries have taken the places of those of the same keys. New ones come last.
std::string with_entries(std::string_view table, std::map<std::string, std::function<Value()>> entries) {
    std::string text(table.substr(0, table.find('{') + 1));
    auto add = [&text, separator = ""](std::string_view entry) mutable {
        text += std::exchange(separator, ", ");
        text += entry;
    };
    const auto add_changed = [&](const std::string& key, std::function<Value()>& value) {
        if (value) add(entry_text(key, std::exchange(value, {})()));
    };
    text.reserve(table.size());
    table.remove_prefix(text.size());
    while (const auto old = take_entry(table)) {
        const auto changed = old->key ? entries.find(*old->key) : entries.end();
        // In a table that has a key twice, the last one counts: none of the old ones may stay.
        changed == entries.end() ? add(old->text) : add_changed(changed->first, changed->second);
    }
    if (trim(table) != "}") throw WorldError("A table in the world's folder is damaged");
    for (auto& [key, value] : entries) add_changed(key, value);
    return text + "}";
}

}  // namespace

Files::Text Files::Change::result(const std::filesystem::path& file) const {
    const Text before = text ? *text : read_file(file);
    return entries.empty() ? before : with_entries(before.value_or("return {}"), entries);
}

// A name that the disk would refuse is none, since one such file would keep the whole world from being saved.
std::optional<std::filesystem::path> Files::path(const std::string& name) const {
    const std::filesystem::path relative = std::filesystem::path(name).lexically_normal();
    if (name.empty() || name.size() > LONGEST_NAME || name.find('\0') != std::string::npos || relative.is_absolute() ||
        !relative.has_filename() || *relative.begin() == ".." || relative == "." ||
        relative.native().starts_with(WORLD))
        return {};
    std::filesystem::path file = folder_;
    for (const std::filesystem::path& part : relative) {
        if (pending_.contains(file.string()) || is_regular_file(file)) return {};
        file /= part;
    }
    const std::string as_folder = file.string() + '/';
    const auto inside = pending_.lower_bound(as_folder);
    if (is_directory(file) || (inside != pending_.end() && inside->first.starts_with(as_folder))) return {};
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
    auto in = std::make_unique<std::ifstream>(*file, std::ios::binary);
    return *in ? std::move(in) : nullptr;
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
    std::string kept = name + ".damaged";
    for (int n = 2; read(kept); ++n) kept = name + ".damaged" + std::to_string(n);
    write(kept, *text);
    remove(name);
    log_.error("The file " + escape_log(name) + " is damaged; it is kept as " + escape_log(kept));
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
    if (is_written(pending)) pending = {};
    // Entries that may not be on the disk yet stay with it: putting them there twice does no harm.
    pending.change.entries[key] = std::move(value);
    pending.save = 0;
}

std::function<void()> Files::take_changes() {
    std::erase_if(pending_, [&](const auto& file) { return is_written(file.second); });
    std::vector<std::pair<std::string, Change>> changed;
    ++saves_;
    for (auto& [file, pending] : pending_) {
        if (pending.save != 0) continue;
        pending.save = saves_;
        changed.emplace_back(file, pending.change);
    }
    return [changed = std::move(changed), save = saves_, written = written_] {
        for (const auto& [file, change] : changed) replace(file, change.result(file));
        *written = save;
    };
}

}  // namespace hearthvale
