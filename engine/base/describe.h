#pragma once

#include <fmt/format.h>

#include <any>
#include <concepts>
#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

#include "engine/base/text.h"
#include "engine/base/value.h"
#include "engine/base/vec.h"

// A record lists its fields once, and this list is used to show, save and load it:
//
//     struct Sound {
//         std::string name;
//         double gain = 1.0;
//         static void fields(auto& record, auto&& field) {
//             field("name", record.name);
//             field("gain", record.gain);
//         }
//     };
//
// An enum needs a function `std::string_view enum_name(E)`, which finds the name with `pick_name`. A record with a
// member `Value unknown` keeps there what was stored under names that it doesn't have, and stores it again.
//
// An optional, a shared_ptr or a map has to be empty by default. Otherwise, loading brings back what was taken out.
namespace hearthvale {

// Returns the name of an enum's value from the list of all names, or "" for a number after the last one.
template <class E, std::size_t N>
std::string_view pick_name(E value, const std::string_view (&names)[N]) {
    const auto i = static_cast<std::size_t>(value);
    return i < N ? names[i] : std::string_view();
}

struct AnyField {
    template <class T>
    void operator()(const char*, T&) const {}
};
template <class T>
concept Described = requires(T& record) {
    T::fields(record, AnyField{});
};
// A type with two values, which are shown and stored as a list.
template <class T>
concept Pair = requires(T& x) {
    x.first;
    x.second;
};

template <class T>
struct IsFunction : std::false_type {};
template <class S>
struct IsFunction<std::function<S>> : std::true_type {};

// Whether a field is empty: an unset optional or function, a null pointer, a Value that is nothing, or an object whose
// `empty()` returns true, such as a text, a list or an ItemStack.
template <class T>
bool is_empty(const T& x) {
    if constexpr (IsFunction<T>::value || requires { x.has_value(); })
        return !x;
    else if constexpr (requires { x.empty(); })
        return x.empty();
    else if constexpr (requires { x.is_nothing(); })
        return x.is_nothing();
    else if constexpr (requires { x == nullptr; })
        return x == nullptr;
    else
        return false;
}

// Returns a value as a text for people: texts in quotes, lists as {value, value}, and records and maps as
// {key=value, key=value} with sorted keys.
template <class T>
std::string shown(const T& x);

inline std::string shown_table(const std::map<std::string, std::string>& entries) {
    std::string text = "{";
    for (const auto& [key, value] : entries) text += (text.size() > 1 ? ", " : "") + key + "=" + value;
    return text + "}";
}

// Returns the fields of a record that aren't empty, as texts by their names.
template <Described T>
std::map<std::string, std::string> shown_fields(const T& record) {
    std::map<std::string, std::string> entries;
    T::fields(record, [&](const char* name, const auto& field) {
        if (!is_empty(field)) entries[name] = shown(field);
    });
    return entries;
}

// Returns what `shown_fields` does, without the fields that have the same text in a default-constructed record.
template <Described T>
std::map<std::string, std::string> changed_fields(const T& record) {
    static const T fresh{};
    std::map<std::string, std::string> usual;
    T::fields(fresh, [&](const char* name, const auto& field) { usual[name] = shown(field); });
    auto entries = shown_fields(record);
    std::erase_if(entries, [&](const auto& e) { return usual.at(e.first) == e.second; });
    return entries;
}

std::string shown_value(const Value& value);

template <class T>
std::string shown(const T& x) {
    if constexpr (std::same_as<T, bool>) {
        return x ? "true" : "false";
    } else if constexpr (std::is_enum_v<T>) {
        return quote(enum_name(x));
    } else if constexpr (std::is_arithmetic_v<T>) {
        return number_text(static_cast<double>(x));
    } else if constexpr (std::convertible_to<T, std::string_view>) {
        return quote(x);
    } else if constexpr (std::same_as<T, Value>) {
        return shown_value(x);
    } else if constexpr (std::same_as<T, Vec> || std::same_as<T, Pos>) {
        return position_text(x);
    } else if constexpr (std::same_as<T, Cuboid>) {
        return shown(std::vector<double>{x.min.x, x.min.y, x.min.z, x.max.x, x.max.y, x.max.z});
    } else if constexpr (IsFunction<T>::value) {
        return x ? "function" : "none";
    } else if constexpr (requires { x.valueless_by_exception(); }) {
        return std::visit([](const auto& v) { return shown(v); }, x);
    } else if constexpr (std::same_as<T, std::monostate>) {
        return "none";
    } else if constexpr (requires { x.to_shown(); }) {
        return x.to_shown();
    } else if constexpr (requires { x.to_text(); }) {
        return quote(x.to_text());
    } else if constexpr (Described<T>) {
        return shown_table(shown_fields(x));
    } else if constexpr (requires { *x; }) {  // an optional or a pointer
        return x ? shown(*x) : "none";
    } else if constexpr (Pair<T>) {
        return "{" + shown(x.first) + ", " + shown(x.second) + "}";
    } else if constexpr (requires { typename T::mapped_type; }) {
        // A map with the keys 1, 2, 3 ... without a gap is shown as a list.
        bool listed = false;
        if constexpr (std::integral<typename T::key_type>)
            listed = !x.empty() && x.begin()->first == 1 && std::cmp_equal(x.rbegin()->first, x.size());
        std::string text = "{";
        for (const auto& [key, value] : x) {
            if (text.size() > 1) text += ", ";
            if constexpr (std::convertible_to<decltype(key), std::string_view>)
                text += std::string(key) + "=";
            else if (!listed)
                text += number_text(key) + "=";
            text += shown(value);
        }
        return text + "}";
    } else {
        std::string text = "{";
        for (const auto& value : x) text += (text.size() > 1 ? ", " : "") + shown(value);
        return text + "}";
    }
}

// Returns a single value as `shown` does, except that an empty one is "none" unless it is a text.
template <class T>
std::string value_text(const T& x) {
    return !std::convertible_to<T, std::string_view> && is_empty(x) ? "none" : shown(x);
}

// Whether a number can be converted to T, which may cut off its decimals.
template <class T>
constexpr bool fits(double n) {
    if constexpr (std::floating_point<T>)
        return true;
    else
        return n >= static_cast<double>(std::numeric_limits<T>::min()) &&
               n < static_cast<double>(std::numeric_limits<T>::max()) + 1;
}

template <class T>
concept KeepsUnknown = std::same_as<decltype(T::unknown), Value>;

// A record that several owners hold by shared_ptr is shared again after loading: its first owner stores the record with
// a number, and the others store only that number.
using StoredRecords = std::map<const void*, int>;  // the number of each record
using LoadedRecords = std::map<double, std::any>;  // the shared_ptr of each record, by its number

// A list of optionals is stored with gaps for the unset ones. A longer gap than this is taken for damage: the loaded
// list ends before it, so that it can't fill the memory.
constexpr int LONGEST_GAP = 1000;

// `to_value` makes the value that is stored, and `from_value` loads it into `x`. A value of the wrong type leaves `x`
// as it is, and `from_value` returns false. Within `x`, record fields and entries of a std::array that can't be read
// stay as they are. Map entries that can't be read are left out, and so are shared_ptrs in vectors; other such vector
// entries are default-constructed.
template <class T>
Value to_value(const T& x, StoredRecords& shared);
template <class T>
bool from_value(const Value& value, T& x, LoadedRecords& shared);

template <class T>
Value to_value(const T& x) {
    StoredRecords shared;
    return to_value(x, shared);
}
template <class T>
bool from_value(const Value& value, T& x) {
    LoadedRecords shared;
    return from_value(value, x, shared);
}

template <class T>
Value to_value(const T& x, StoredRecords& shared) {
    if constexpr (std::same_as<T, Value>) {
        return x;
    } else if constexpr (std::is_enum_v<T>) {
        return enum_name(x);
    } else if constexpr (std::is_arithmetic_v<T> && !std::same_as<T, bool>) {
        return static_cast<double>(x);
    } else if constexpr (std::same_as<T, bool> || std::convertible_to<T, std::string_view>) {
        return x;
    } else if constexpr (std::same_as<T, Vec> || std::same_as<T, Pos>) {
        Value v = Value::table();
        v.set("x", x.x), v.set("y", x.y), v.set("z", x.z);
        return v;
    } else if constexpr (requires { x.to_text(); }) {
        return x.to_text();
    } else if constexpr (Described<T>) {
        Value v = Value::table();
        if constexpr (KeepsUnknown<T>)
            if (x.unknown.is_table()) v = x.unknown;
        T::fields(x, [&](const char* name, const auto& field) { v.set(name, to_value(field, shared)); });
        return v;
    } else if constexpr (requires { x.has_value(); }) {
        return x ? to_value(*x, shared) : Value{};
    } else if constexpr (requires { x.use_count(); }) {
        if (!x) return {};
        const auto [number, first] = shared.try_emplace(x.get(), static_cast<int>(shared.size()) + 1);
        if (!first) return number->second;
        Value v = to_value(*x, shared);
        v.set(1.0, number->second);
        return v;
    } else if constexpr (Pair<T>) {
        return Value::Table{{1.0, to_value(x.first, shared)}, {2.0, to_value(x.second, shared)}};
    } else if constexpr (requires { typename T::mapped_type; }) {
        Value v = Value::table();
        for (const auto& [key, entry] : x) {
            if constexpr (std::is_arithmetic_v<typename T::key_type>)
                v.set(static_cast<double>(key), to_value(entry, shared));
            else
                v.set(key, to_value(entry, shared));
        }
        return v;
    } else {
        Value v = Value::list();
        double place = 0;
        for (const auto& entry : x) v.set(++place, to_value(entry, shared));
        return v;
    }
}

template <class T>
bool from_value(const Value& value, T& x, LoadedRecords& shared) {
    if constexpr (std::same_as<T, Value>) {
        x = value;
        return true;
    } else if constexpr (std::same_as<T, bool>) {
        const auto b = value.boolean();
        if (b) x = *b;
        return b.has_value();
    } else if constexpr (std::is_enum_v<T>) {
        const std::string* const name = value.text();
        for (int i = 0; name && !enum_name(static_cast<T>(i)).empty(); ++i)
            if (enum_name(static_cast<T>(i)) == *name) {
                x = static_cast<T>(i);
                return true;
            }
        return false;
    } else if constexpr (std::is_arithmetic_v<T>) {
        const auto n = value.number();
        if (!n || !fits<T>(*n)) return false;
        x = static_cast<T>(*n);
        return true;
    } else if constexpr (std::same_as<T, std::string>) {
        const std::string* const text = value.text();
        if (text) x = *text;
        return text;
    } else if constexpr (std::same_as<T, Vec> || std::same_as<T, Pos>) {
        T place;
        if (!from_value(value["x"], place.x) || !from_value(value["y"], place.y) || !from_value(value["z"], place.z))
            return false;
        x = place;
        return true;
    } else if constexpr (requires { x.to_text(); }) {
        const std::string* const text = value.text();
        if (text) x = T(*text);
        return text;
    } else if constexpr (Described<T>) {
        if (!value.is_table()) return false;
        T::fields(x, [&](const char* name, auto& field) { from_value(value[name], field, shared); });
        if constexpr (KeepsUnknown<T>) {
            x.unknown = value;
            T::fields(x, [&](const char* name, const auto&) { x.unknown.set(name, {}); });
        }
        return true;
    } else if constexpr (requires { x.has_value(); }) {
        typename T::value_type inner{};
        if (!from_value(value, inner, shared)) return false;
        x = std::move(inner);
        return true;
    } else if constexpr (requires { x.use_count(); }) {
        if (const auto number = value.number()) {
            const auto* record = std::any_cast<T>(&shared[*number]);
            if (record) x = *record;
            return record;
        }
        auto record = std::make_shared<typename T::element_type>();
        if (!from_value(value, *record, shared)) return false;
        if (const auto number = value[1].number()) shared[*number] = record;
        x = std::move(record);
        return true;
    } else if constexpr (Pair<T>) {
        T pair = x;
        if (!from_value(value[1], pair.first, shared) || !from_value(value[2], pair.second, shared)) return false;
        x = std::move(pair);
        return true;
    } else if constexpr (requires { typename T::mapped_type; }) {
        for (const auto& [key, entry] : value.entries()) {
            typename T::key_type name{};
            typename T::mapped_type mapped{};
            if (std::visit([&](const auto& k) { return from_value(Value(k), name); }, key) &&
                from_value(entry, mapped, shared))
                x.insert_or_assign(std::move(name), std::move(mapped));
        }
        return value.is_table();
    } else if constexpr (requires { std::tuple_size<T>::value; }) {  // a list of fixed length
        int place = 0;
        for (auto& entry : x) from_value(value[++place], entry, shared);
        return value.is_table();
    } else {
        if (!value.is_table()) return false;
        x.clear();
        constexpr bool gaps = requires { x.front().has_value(); };
        for (const Value* entry : value.listed(gaps ? LONGEST_GAP : 0)) from_value(*entry, x.emplace_back(), shared);
        if constexpr (requires { x.front().use_count(); }) std::erase(x, nullptr);  // entries that couldn't be read
        return true;
    }
}

}  // namespace hearthvale
