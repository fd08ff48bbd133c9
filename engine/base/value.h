#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace hearthvale {

// All that is serialized: nothing, true or false, a number, a text, or a table of values by number
// or text. Its text form is one line: return {5, "a", {x = 1}, name = "b", ["two words"] = true}
class Value {
public:
    using Key = std::variant<double, std::string>;  // numbers come first, in order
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
    // Each answers nothing when the value is of another kind.
    std::optional<bool> boolean() const;
    std::optional<double> number() const;
    const std::string* text() const { return std::get_if<std::string>(&data_); }
    const Table& entries() const;  // of no table: none

    // What stands under a key; nothing when the key is missing or this is no table.
    const Value& operator[](std::string_view key) const;
    const Value& operator[](int index) const;
    // The list entries: those under 1, 2, 3 ... up to the first gap, or to the first that is longer than so many. For
    // what is missing in a shorter one stands nothing.
    std::vector<const Value*> listed(int gap = 0) const;
    int size() const { return static_cast<int>(listed().size()); }

    // Turns the value into a table where it is none. Setting nothing removes the key.
    void set(Key key, Value value);
    void push(Value value);

    std::string serialize() const;
    // Reads data and runs nothing. Damaged text, or tables nested too deep, answer nothing;
    // the text "return nil" is a value that is nothing.
    static std::optional<Value> parse(std::string_view text);
    // Reads a JSON text in the same way.
    static std::optional<Value> parse_json(std::string_view text);

private:
    std::variant<std::monostate, bool, double, std::string, Table> data_;
};

}  // namespace hearthvale
