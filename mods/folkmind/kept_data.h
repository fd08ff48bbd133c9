#pragma once

#include <string>

#include "engine/base/serialized.h"
#include "engine/world/node_meta.h"

// Records that nodes keep in their metadata as data.
namespace hearthvale {

// A fresh one where none is kept.
template <class T>
T read(const NodeMeta& meta, const std::string& key) {
    T record{};
    if (const auto value = Value::parse(meta.text(key))) from_value(*value, record);
    return record;
}

template <class T>
void keep(NodeMeta& meta, const std::string& key, const T& record) {
    meta.set(key, serialized(record));
}

}  // namespace hearthvale
