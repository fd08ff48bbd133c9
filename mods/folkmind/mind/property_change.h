#pragma once

#include "mods/folkmind/mind/mind.h"

namespace hearthvale {

void register_property_change(Skills& skills);

// A program that changes the record of the villager, such as his items, his trades and his flags.
struct InternalPropertyChange {
    static constexpr const char* NAME = "folkmind:internal_property_change";
    std::string property;  // one of those in property_change.cpp
    Value args;
    // All arguments with other names. When `property` or `args` is missing, they are a list of several changes, each
    // with its own `property` and `args`.
    Value unknown;
    static void fields(auto& r, auto&& field) {
        field("property", r.property);
        field("args", r.args);
    }
    void run(Mind& self) const;
};

}  // namespace hearthvale
