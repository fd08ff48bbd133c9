#pragma once

#include "mods/folkmind/mind/mind.h"

namespace hearthvale {

void register_property_change(Skills& skills);

// A program that changes the record of the villager, such as his items, his trades and his flags.
struct InternalPropertyChange {
    static constexpr const char* NAME = "folkmind:internal_property_change";
    std::string property;  // one of those in property_change.cpp
    Value args;
    Value unknown;  // used when the others are empty: a list of several changes, each with a `property` and `args`
    static void fields(auto& r, auto&& field) {
        field("property", r.property);
        field("args", r.args);
    }
    void run(Mind& self) const;
};

}  // namespace hearthvale
