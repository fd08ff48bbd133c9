#pragma once

#include <atomic>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <iosfwd>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/log.h"
#include "engine/base/value.h"

namespace hearthvale {

// What a save does to one text file. Neither text: the file is removed.
struct FileChange {
    std::string name;                    // in the world's folder
    std::optional<std::string> text;     // all of the file
    std::optional<std::string> entries;  // a table, whose entries take their places in that of the file
};
// Puts a change into its file: a new one is written beside the old one and takes its place. Doing so twice does no
// harm. Answers what there is to report. Throws WorldError when the disk refuses.
std::optional<std::string> apply(const FileChange& change, const std::filesystem::path& folder);

// The changes of one save. Both functions may run on any thread.
struct FileChanges {
    std::function<std::vector<FileChange>()> texts;  // null: nothing has changed
    std::function<void()> applied;                   // to be called once the files have them
};

// The text files that packages keep in the world's folder. What they write stays in memory until
// the world is saved. Reading sees it at once.
class Files {
public:
    Files(std::filesystem::path folder, Log& log) : folder_(std::move(folder)), log_(log) {}

    const std::filesystem::path& folder() const { return folder_; }

    // Nothing when there is no such file. Names that lead out of the folder name no file.
    std::optional<std::string> read(const std::string& name) const;
    // To read pieces of a file, which stays as it is now, whatever is written meanwhile. Null when there is none.
    std::unique_ptr<std::istream> open(const std::string& name) const;
    void write(const std::string& name, std::string text);
    void remove(const std::string& name);
    // A file that doesn't read as it should: kept under another name and reported, so that the
    // next write can't destroy it.
    void set_aside(const std::string& name);
    // The same for a table; a new one takes its place, with all entries that still read.
    void mend_table(const std::string& name);
    // Keeps a damaged part of a file beside it. `what` names the part in the report; the file stays as it is.
    void keep_damaged(const std::string& name, const std::string& text, const std::string& what);

    // A file of one entry a line; one without a line break behind it may be cut off and doesn't count. `take` answers
    // whether a line reads. Those that don't are reported, and `write_lines` puts them back behind the others.
    void read_lines(const std::string& name, const std::function<bool(const std::string& line)>& take);
    void write_lines(const std::string& name, const std::string& lines);
    // A file that holds one serialized table; nothing when it is missing. One that doesn't read is set aside.
    std::optional<Value> read_table(const std::string& name);
    // Puts an entry into such a file, in place of the one of that key. However long both are, this takes no time: where
    // files are written, maybe on another thread, `value` is asked, and the other entries are joined to it.
    void write_entry(const std::string& name, const std::string& key, std::function<Value()> value);

    // What has changed since the last call. The files have to get it in the order of the calls.
    [[nodiscard]] FileChanges take_changes();

private:
    using Text = std::optional<std::string>;  // nothing: the file is removed
    struct Change {
        std::shared_ptr<const Text> text;                       // null: that of the disk
        std::map<std::string, std::function<Value()>> entries;  // of a table, put into that

        Text result(const std::filesystem::path& file) const;
        FileChange to_apply(std::string name) const;
    };
    struct Pending {
        Change change;
        std::uint64_t save = 0;  // the one that writes it; none yet
    };

    std::optional<std::filesystem::path> path(const std::string& name) const;
    bool is_written(const Pending& pending) const { return pending.save != 0 && pending.save <= *written_; }

    std::filesystem::path folder_;
    Log& log_;
    std::map<std::string, Pending> pending_;  // what the disk doesn't have yet
    std::uint64_t saves_ = 0;
    std::shared_ptr<std::atomic<std::uint64_t>> written_ = std::make_shared<std::atomic<std::uint64_t>>(0);  // of them
    std::map<std::string, std::string> unread_;  // lines, by file
};

}  // namespace hearthvale
