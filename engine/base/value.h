#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace hearthvale {

// A value that can be serialized: nothing, a boolean, a number, a text, or a table of values by number or text. Its
// text form is one line: return {5, "a", {x = 1}, name = "b", ["two words"] = true}
class Value {
public:
    using Key = std::variant<double, std::string>;  // in a table, numbers come before texts
    using Table = std::map<Key, Value>;

    Value() = default;
    Value(bool b) : data_(b) {}
    Value(double n) : data_(n) {}
    Value(int n) : data_(static_cast<double>(n)) {}
    Value(std::string text) : data_(std::move(text)) {}
    Value(std::string_view text) : data_(std::string(text)) {}
    Value(const char* text) : data_(std::string(text)) {}
    Value(Table table) : data_(std::move(table)) {}

    static Value list() { return Table{}; }
    static Value table() { return Table{}; }

    bool operator==(const Value&) const = default;

    bool is_nothing() const { return data_.index() == 0; }
    bool is_table() const { return std::holds_alternative<Table>(data_); }
    // These return nullopt or nullptr when the value has another type.
    std::optional<bool> boolean() const;
    std::optional<double> number() const;
    const std::string* text() const { return std::get_if<std::string>(&data_); }
    const Table& entries() const;  // empty when this is no table

    // Returns the value under a key. It is nothing when the key is missing or this is no table.
    const Value& operator[](std::string_view key) const;
    const Value& operator[](int index) const;
    // Returns the entries under 1, 2, 3 ..., up to the first gap in which more than `gap` numbers are missing. Shorter
    // gaps are filled with values that are nothing.
    std::vector<const Value*> listed(int gap = 0) const;
    int list_size() const { return static_cast<int>(listed().size()); }

    // Makes this a table if it isn't one, and sets an entry. A `value` that is nothing removes the key.
    void set(Key key, Value value);
    void push(Value value);

    std::string serialize() const;
    // Reads the text form as mere data, so no code in it is run. Returns nullopt for damaged text and for tables that
    // are nested too deep. The text "return nil" gives a value that is nothing.
    static std::optional<Value> parse(std::string_view text);
    // Reads JSON. Returns nullopt in the same cases.
    static std::optional<Value> parse_json(std::string_view text);

private:
    std::variant<std::monostate, bool, double, std::string, Table> data_;
};

}  // namespace hearthvale
