#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace hearthvale {

// The player's settings, by key. A key that was never set is told apart from any value.
class Settings {
public:
    std::optional<std::string> text(std::string_view key) const;
    std::optional<bool> flag(std::string_view key) const;      // "true" or "false"
    std::optional<double> number(std::string_view key) const;  // nothing when it doesn't parse

    std::string text(std::string_view key, std::string_view otherwise) const;
    bool flag(std::string_view key, bool otherwise) const;
    double number(std::string_view key, double otherwise) const;

    void set(std::string_view key, std::string value);

private:
    std::map<std::string, std::string, std::less<>> values_;
};

}  // namespace hearthvale
