#pragma once

#include <functional>
#include <iosfwd>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/value.h"

namespace hearthvale {

// An entry of a serialized table, read without the tables inside it.
struct EntryOutline {
    std::optional<std::string> key;  // nullopt when the key is a number
    Value value;                     // when this is a table, the tables inside it are missing
    std::string_view text;           // the whole entry, as a part of the text from which it was read
};
// Reads the next entry of a table and removes it from `rest`, which at first is the text after the table's opening
// bracket. Returns nullopt at the closing bracket, and when the entry is damaged or cut off.
std::optional<EntryOutline> take_entry(std::string_view& rest);
// Returns the entries of a damaged table that can still be read. After a damaged entry, reading goes on at the next
// `}, ["`, where an entry that holds a table ends and one with a key in quotes begins.
Value readable_entries(std::string_view table);
// Returns an entry as it is written in a serialized table.
std::string entry_text(const std::string& key, const Value& value);

// Reads single entries from a file that holds one serialized table, so that a large one needn't fit into memory. The
// file comes from `Files::open`, so it doesn't show what `Files::write_entry` changes later.
class TableFile {
public:
    explicit TableFile(std::unique_ptr<std::istream> file);  // null means an empty table
    ~TableFile();
    TableFile& operator=(TableFile&&) noexcept;

    struct Place {
        std::size_t begin = 0, size = 0;
    };
    // Calls `take` for each entry and its place in the file. Returns false when the file is damaged, which may only be
    // found after some entries.
    bool for_each(const std::function<void(const EntryOutline&, Place)>& take);
    std::string text(Place place) const;
    // Returns the whole value of an entry, which is nothing when it can't be read.
    Value read(Place place) const;

private:
    std::unique_ptr<std::istream> file_;
};

}  // namespace hearthvale
