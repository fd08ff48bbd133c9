#pragma once

#include "mods/folkmind/mind/mind.h"

namespace hearthvale {

void register_property_change(Skills& skills);

// A program that changes the villager's own record: what he has, how he trades, whom he likes.
struct InternalPropertyChange {
    static constexpr const char* NAME = "folkmind:internal_property_change";
    std::string property;  // one of those in property_change.cpp
    Value args;
    Value unknown;  // in place of both: a list of such changes
    static void fields(auto& r, auto&& field) {
        field("property", r.property);
        field("args", r.args);
    }
    void run(Mind& self) const;
};

}  // namespace hearthvale
