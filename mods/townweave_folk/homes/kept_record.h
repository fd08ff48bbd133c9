#pragma once

#include <string>

#include "engine/base/serialized.h"
#include "engine/world/node_meta.h"

// Functions that keep described records in the metadata of a node. Each field is an entry under its own name: texts,
// numbers and truth values as plain text, and everything else as serialized data. A missing entry is read as empty, 0
// or false, whatever the default of its field is.
namespace hearthvale {

template <class T>
T read_text(const std::string& text) {
    T value{};
    if constexpr (std::same_as<T, std::string>)
        value = text;
    else if constexpr (std::same_as<T, bool>)
        value = text == "true";
    else if (const auto data = Value::parse(std::is_arithmetic_v<T> ? "return " + text : text))
        from_value(*data, value);
    return value;
}

template <Described T>
T read_record(const NodeMeta& meta) {
    T record;
    T::fields(record, [&]<class V>(const char* name, V& value) { value = read_text<V>(meta.text(name)); });
    return record;
}

template <Described T>
void keep_record(NodeMeta& meta, const T& record) {
    T::fields(record, [&]<class V>(const char* name, const V& value) {
        if constexpr (std::same_as<V, std::string>)
            meta.set(name, value);
        else if constexpr (std::same_as<V, bool>)
            meta.set(name, value ? "true" : "false");
        else if constexpr (std::is_arithmetic_v<V>)
            meta.set(name, static_cast<double>(value));
        else
            meta.set(name, serialized(value));
    });
}

}  // namespace hearthvale
