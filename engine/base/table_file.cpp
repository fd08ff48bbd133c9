#include "engine/base/table_file.h"

#include <istream>

#include "engine/base/text.h"

namespace hearthvale {

Value readable_entries(std::string_view table) {
    // A missing or surplus bracket hides where its entry ends. So the text is cut at each BETWEEN, and its parts are
    // read separately.
    constexpr std::string_view BETWEEN = "}, [\"";
    Value readable = Value::table();
    table.remove_prefix(table.find('{') + 1);
    while (!table.empty()) {
        const std::size_t end = std::min(table.find(BETWEEN), table.size() - 1) + 1;
        const std::string part = "{" + std::string(table.substr(0, end));
        table.remove_prefix(end);
        if (table.starts_with(',')) table.remove_prefix(1);
        auto entries = Value::parse(part + "}");
        // The last part may include the closing bracket of the whole table.
        if (!entries && table.empty()) entries = Value::parse(part);
        if (!entries) continue;
        for (const auto& [key, value] : entries->entries()) readable.set(key, value);
    }
    return readable;
}

TableFile::TableFile(std::unique_ptr<std::istream> file) : file_(std::move(file)) {}

TableFile::~TableFile() = default;
TableFile& TableFile::operator=(TableFile&&) noexcept = default;

bool TableFile::for_each(const std::function<void(const EntryOutline&, Place)>& take) {
    if (!file_) return true;
    constexpr std::size_t PIECE = 1 << 18;
    std::string opening, piece;
    std::getline(*file_, opening, '{');
    std::size_t begin = opening.size() + 1;  // where `piece` begins in the file
    while (*file_) {
        // The piece may end in the middle of an entry, whose beginning is left over. At least as much again is read
        // next, so that a long entry doesn't need many attempts.
        const std::size_t left = piece.size();
        piece.resize(2 * left + PIECE);
        file_->read(piece.data() + left, static_cast<std::streamsize>(left + PIECE));
        piece.resize(left + static_cast<std::size_t>(file_->gcount()));
        std::string_view rest = piece;
        while (const auto entry = take_entry(rest))
            take(*entry, {begin + static_cast<std::size_t>(entry->text.data() - piece.data()), entry->text.size()});
        const std::size_t taken = piece.size() - rest.size();
        piece.erase(0, taken);
        begin += taken;
    }
    return trim(opening) == "return" && trim(piece) == "}";
}

std::string TableFile::text(Place place) const {
    std::string text(place.size, '\0');
    file_->clear();
    file_->seekg(static_cast<std::streamoff>(place.begin));
    file_->read(text.data(), static_cast<std::streamsize>(text.size()));
    return text;
}

Value TableFile::read(Place place) const {
    const auto table = Value::parse("{" + text(place) + "}");
    return table && !table->entries().empty() ? table->entries().begin()->second : Value();
}

}  // namespace hearthvale
