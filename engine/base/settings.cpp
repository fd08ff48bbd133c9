#include "engine/base/settings.h"

#include "engine/base/text.h"

namespace hearthvale {

std::optional<std::string> Settings::text(std::string_view key) const {
    const auto it = values_.find(key);
    return it == values_.end() ? std::nullopt : std::optional(it->second);
}

std::optional<bool> Settings::flag(std::string_view key) const {
    const auto value = text(key);
    if (!value || value->empty()) return {};
    return *value == "true" || *value == "1" || *value == "yes";
}

std::optional<double> Settings::number(std::string_view key) const {
    const auto value = text(key);
    return value ? parse_number(trim(*value)) : std::nullopt;
}

std::string Settings::text(std::string_view key, std::string_view otherwise) const {
    return text(key).value_or(std::string(otherwise));
}

bool Settings::flag(std::string_view key, bool otherwise) const { return flag(key).value_or(otherwise); }

double Settings::number(std::string_view key, double otherwise) const { return number(key).value_or(otherwise); }

void Settings::set(std::string_view key, std::string value) {
    values_.insert_or_assign(std::string(key), std::move(value));
}

}  // namespace hearthvale
