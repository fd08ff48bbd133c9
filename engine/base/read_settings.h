#pragma once

#include <fmt/format.h>

#include "engine/base/describe.h"
#include "engine/base/settings.h"

namespace hearthvale {

// A package's settings as a described record: each field is the setting of its name, behind the prefix. What isn't set
// stays as the record has it, and so does a number that is none: `complain` is told.
template <Described T>
T read_settings(const Settings& given, const std::string& prefix,
                const std::function<void(const std::string&)>& complain) {
    T record;
    T::fields(record, [&]<class V>(const char* name, V& value) {
        const std::string key = prefix + name;
        if constexpr (std::same_as<V, bool>) {
            value = given.flag(key, value);
        } else if constexpr (std::same_as<V, std::string>) {
            value = given.text(key, value);
        } else if (const auto number = given.number(key)) {
            value = *number;
        } else if (const auto text = given.text(key)) {
            complain(fmt::format("Invalid value for setting {}: {}. Using default {}.", key, quote(*text),
                                 quote(number_text(value))));
        }
    });
    return record;
}

}  // namespace hearthvale
