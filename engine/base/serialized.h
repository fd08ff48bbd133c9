#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/describe.h"

namespace hearthvale {

// Returns the same text as `to_value(x).serialize()`. It is written straight from `x`, which takes half the time: use
// it for records that are stored often.
template <class T>
std::string serialized(const T& x);

class Serializer {
public:
    // Appends `x` to `text`. An unset optional, a null pointer and a Value that is nothing append nothing.
    template <class T>
    void add(const T& x);

    std::string text;

private:
    void add_value(const Value& value);
    void add_text(std::string_view quoted);
    void add_key(std::string_view name);
    void add_key(double number);
    void end_table();  // also removes the separator after the last entry

    // Each of these appends an entry of a table and a separator, or nothing when `add` appends nothing for `x`.
    // `add_listed` returns whether it has appended one.
    template <class T>
    bool add_listed(const T& x);
    template <class Key, class T>
    void add_entry(const Key& key, const T& x);
    // Appends such an entry for each field of a record.
    template <Described T>
    void add_fields(const T& x);
    // The indexes of a record's fields, sorted by the names of the fields.
    using Places = std::vector<std::size_t>;
    static Places sorted(const std::vector<std::string_view>& names);
    void sort_fields(const Places& by_name);
    template <class T>
    void add_list(const T& list);
    template <class T>
    void add_map(const T& map);

    StoredRecords shared_;
    // For each record that is being written: where its first field begins in `text`, and where each of its fields ends.
    std::vector<std::size_t> ends_;
};

template <class T>
std::string serialized(const T& x) {
    Serializer serializer;
    serializer.add(x);
    return "return " + (serializer.text.empty() ? "nil" : serializer.text);
}

template <class T>
void Serializer::add(const T& x) {
    if constexpr (std::same_as<T, bool>) {
        text += x ? "true" : "false";
    } else if constexpr (std::is_enum_v<T>) {
        add_text(enum_name(x));
    } else if constexpr (std::is_arithmetic_v<T>) {
        text += number_text(static_cast<double>(x));
    } else if constexpr (std::convertible_to<T, std::string_view>) {
        add_text(x);
    } else if constexpr (std::same_as<T, Vec> || std::same_as<T, Pos>) {
        text += '{';
        add_entry("x", x.x), add_entry("y", x.y), add_entry("z", x.z);
        end_table();
    } else if constexpr (requires { x.to_text(); }) {
        add_text(x.to_text());
    } else if constexpr (Described<T>) {
        if constexpr (KeepsUnknown<T>)
            if (!x.unknown.entries().empty()) return add_value(to_value(x, shared_));
        text += '{';
        add_fields(x);
        end_table();
    } else if constexpr (requires { x.has_value(); }) {
        if (x) add(*x);
    } else if constexpr (requires { x.use_count(); }) {
        if (!x) return;
        if constexpr (KeepsUnknown<typename T::element_type>)
            if (!x->unknown.entries().empty()) return add_value(to_value(x, shared_));
        const auto [number, first] = shared_.try_emplace(x.get(), static_cast<int>(shared_.size()) + 1);
        if (!first) return add(number->second);
        text += '{';
        add_listed(number->second);
        add_fields(*x);
        end_table();
    } else if constexpr (requires { typename T::mapped_type; }) {
        text += '{';
        add_map(x);
        end_table();
    } else if constexpr (std::same_as<T, Value> || Pair<T>) {
        add_value(to_value(x, shared_));
    } else {
        text += '{';
        add_list(x);
        end_table();
    }
}

template <class T>
bool Serializer::add_listed(const T& x) {
    const std::size_t begin = text.size();
    add(x);
    if (text.size() == begin) return false;
    text += ", ";
    return true;
}

template <class Key, class T>
void Serializer::add_entry(const Key& key, const T& x) {
    const std::size_t begin = text.size();
    add_key(key);
    if (!add_listed(x)) text.resize(begin);
}

template <Described T>
void Serializer::add_fields(const T& x) {
    // This list is never destroyed, since worlds may be closed and stored while the program ends.
    static const auto& by_name = *new const Places([&] {
        std::vector<std::string_view> names;
        T::fields(x, [&](const char* name, const auto&) { names.emplace_back(name); });
        return sorted(names);
    }());
    // The fields are written in the order in which they will be loaded, since the first owner of a shared record stores
    // it. Then they are sorted by name, as in a Value.
    ends_.push_back(text.size());
    T::fields(x, [&](const char* name, const auto& field) {
        add_entry(name, field);
        ends_.push_back(text.size());
    });
    sort_fields(by_name);
}

template <class T>
void Serializer::add_list(const T& list) {
    int place = 0, listed = 0;
    for (const auto& entry : list) {
        if (++place == listed + 1 && add_listed(entry))
            ++listed;
        else
            add_entry(place, entry);  // after a gap, entries need their key
    }
}

template <class T>
void Serializer::add_map(const T& map) {
    if constexpr (std::is_arithmetic_v<typename T::key_type>) {
        // The entries under 1, 2, 3 ... come first and are written without keys, as in a list.
        auto next = map.find(1);
        int listed = 0;
        while (next != map.end() && next->first == listed + 1 && add_listed(next->second)) ++next, ++listed;
        for (const auto& [key, entry] : map)
            if (key < 1 || key > listed) add_entry(key, entry);
    } else {
        for (const auto& [key, entry] : map) add_entry(key, entry);
    }
}

}  // namespace hearthvale
