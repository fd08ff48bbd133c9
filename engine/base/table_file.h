#pragma once

#include <functional>
#include <iosfwd>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/value.h"

namespace hearthvale {

// An entry of a serialized table, into whose own tables nobody has looked.
struct EntryOutline {
    std::optional<std::string> key;  // nothing for a number
    Value value;                     // without the tables in it
    std::string_view text;
};
// Takes the next entry off the rest of a table, which begins behind its opening bracket. Nothing when there is no whole
// one: at the closing bracket, and where the text is damaged or cut off.
std::optional<EntryOutline> take_entry(std::string_view& rest);
// Of a damaged table, the entries that still read. A text key tells where the next one begins behind a damaged one that
// holds a table: `}, ["key"] = `.
Value readable_entries(std::string_view table);
// As it stands in a table.
std::string entry_text(const std::string& key, const Value& value);

// A file that holds one serialized table with many long entries, of which few are wanted: the others stay on the disk.
// `Files::open` gives it as it is then, and `Files::write_entry` changes it.
class TableFile {
public:
    explicit TableFile(std::unique_ptr<std::istream> file);  // null: an empty table
    ~TableFile();
    TableFile& operator=(TableFile&&) noexcept;

    struct Place {
        std::size_t begin = 0, size = 0;
    };
    // Answers false for a damaged file, which may show only behind some entries.
    bool for_each(const std::function<void(const EntryOutline&, Place)>& take);
    std::string text(Place place) const;
    // The whole value of an entry; nothing where it doesn't read.
    Value read(Place place) const;

private:
    std::unique_ptr<std::istream> file_;
};

}  // namespace hearthvale
