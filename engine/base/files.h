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

// Returns the whole path of a file or folder, without links, or nullopt when none leads there. The link to an open
// folder still leads to it after it has been deleted or its disk taken away, but then no other path does.
std::optional<std::filesystem::path> whole_path(const std::filesystem::path& path);

// The change that a save makes to one text file. Without `text` and `entries`, the file is removed.
struct FileChange {
    std::string name;                    // relative to the world's folder
    std::optional<std::string> text;     // the new content of the whole file
    std::optional<std::string> entries;  // a serialized table, whose entries are set in the table that the file holds
};
// Applies a change to its file in `folder`. The new file is written beside the old one and then takes its place, and
// applying a change twice does no harm. Returns a message for the log when the file was damaged or its name isn't
// allowed. Throws WorldError when a file can't be written, or when one whose entries are changed can't be read.
std::optional<std::string> apply(const FileChange& change, const std::filesystem::path& folder);

// The changes of one save. Both functions may run on any thread, and both are null when nothing has changed.
struct FileChanges {
    std::function<std::vector<FileChange>()> texts;
    std::function<void(const std::string& name)> applied;  // to be called for each file that has been written
};

// The text files in the world's folder. Written text stays in memory until a save has put it on the disk, but reading
// returns it at once. Reading a file that is there throws WorldError when the disk refuses.
class Files {
public:
    // `unwritten` has the changes of earlier saves that the disk doesn't have yet.
    Files(std::filesystem::path folder, Log& log, const std::vector<FileChange>& unwritten = {});

    const std::filesystem::path& folder() const { return folder_; }

    // Returns nullopt when there is no such file. Names that lead out of the folder never name a file.
    std::optional<std::string> read(const std::string& name) const;
    // Opens a file for reading parts of it. The stream shows the file as it is at this moment, whatever is written
    // later. Returns nullptr when there is no such file.
    std::unique_ptr<std::istream> open(const std::string& name) const;
    // Returns the names of the files in a folder that were written but aren't on the disk yet.
    std::vector<std::string> not_on_disk(const std::string& folder) const;
    void write(const std::string& name, std::string text);
    void remove(const std::string& name);
    // Renames a file whose content is damaged and logs an error, so that the next write can't destroy it.
    void set_aside(const std::string& name);
    // Does the same with a damaged table file, and writes a new table with all entries that can still be read.
    void mend_table(const std::string& name);
    // Writes a damaged part of a file into a separate file beside it and logs an error, in which `what` names the part.
    // The file `name` itself stays as it is.
    void keep_damaged(const std::string& name, const std::string& text, const std::string& what);

    // Reads a file that has one entry on each line. `take` gets each line that isn't blank and returns whether it is
    // valid. Invalid lines are logged, and `write_lines` writes them back after the others. A last line without a line
    // break may be cut off: `take` doesn't get it, but `write_lines` writes it back too.
    void read_lines(const std::string& name, const std::function<bool(const std::string& line)>& take);
    void write_lines(const std::string& name, const std::string& lines);
    // Reads a file that holds one serialized table. Returns nullopt when the file is missing or damaged; a damaged one
    // is set aside.
    std::optional<Value> read_table(const std::string& name);
    // Sets one entry of such a file. This is quick however large the value and the table are: `value` is only called
    // when the file is read or saved, maybe on another thread, and its result is then put among the other entries.
    void write_entry(const std::string& name, const std::string& key, std::function<Value()> value);

    // Returns what has changed since the last call. The changes have to be applied in the order of the calls.
    [[nodiscard]] FileChanges take_changes();

private:
    using Text = std::optional<std::string>;  // nullopt: the file is removed
    struct Change {
        std::shared_ptr<const Text> text;                       // null: the text on the disk
        std::map<std::string, std::function<Value()>> entries;  // entries to set in the table that the text holds

        Text result(const std::filesystem::path& file) const;
        FileChange to_apply(std::string name) const;
    };
    struct Pending {
        Change change;
        // Null until a save takes the change. `FileChanges::applied` sets it, on any thread, when the disk has it.
        std::shared_ptr<std::atomic<bool>> written;

        bool is_written() const { return written && *written; }
    };

    std::optional<std::filesystem::path> path(const std::string& name) const;

    std::filesystem::path folder_;
    Log& log_;
    std::map<std::string, Pending> pending_;     // changes that the disk may not have yet, by the file's path
    std::map<std::string, std::string> unread_;  // by file name: the lines that `read_lines` couldn't read
};

}  // namespace hearthvale
