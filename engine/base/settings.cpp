/*
 * Keeps the declared settings in a list and matches the choices of players to them by key. A
 * choice given at the start waits in `chosen_` until its setting is declared, while `set` changes
 * one that already exists. Both go through `choose`, which leaves the setting as it was when the
 * text is invalid. `close` has to come after the last declaration, or it would warn of settings
 * that are still to be declared.
 */
#include "engine/base/settings.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/errors.h"

namespace hearthvale {

void Settings::close() const {
    for (const auto& [key, text] : chosen_)
        if (!find(key)) warn_unknown(key);
}

void Settings::set(const std::string& key, const std::string& text) {
    const auto setting = std::ranges::find(declared_, key, &Declared::key);
    if (setting == declared_.end()) return warn_unknown(key);
    choose(*setting, text);
    on_change();
}

const Settings::Declared* Settings::find(std::string_view key) const {
    const auto found = std::ranges::find(declared_, key, &Declared::key);
    return found == declared_.end() ? nullptr : &*found;
}

void Settings::add(Declared setting) {
    if (find(setting.key)) throw LoadError("The setting " + quote(setting.key) + " is declared twice");
    setting.value = setting.default_value;
    // This comes before `in_force` is set, so a choice from the start is in use at once, even for
    // a setting with `next_start`.
    if (const auto chosen = chosen_.find(setting.key); chosen != chosen_.end()) choose(setting, chosen->second);
    setting.in_force = setting.value;
    declared_.push_back(std::move(setting));
}

void Settings::choose(Declared& setting, const std::string& text) const {
    const auto value = setting.choose(text);
    if (!value)
        return log_.warning(fmt::format("Invalid value for setting {}: {}. {} {}. It takes {}.", setting.key,
                                        quote(text), setting.chosen ? "Keeping" : "Using default", quote(setting.value),
                                        setting.form));
    setting.chosen = true;
    setting.value = *value;
    // Otherwise the two differ until the next start: after "7" at the start and "8" later, `value`
    // is "8" and `in_force` still "7".
    if (!setting.next_start) setting.in_force = setting.value;
}

void Settings::warn_unknown(const std::string& key) const {
    std::vector<std::string> known;
    for (const Declared& setting : declared_) known.push_back(setting.key);
    const auto meant = nearest(key, known);
    log_.warning("There is no setting " + quote(key) + (meant ? ". The nearest is " + quote(*meant) : ""));
}

std::optional<bool> parse_switch(std::string_view text) {
    const std::string word = lower(trim(text));
    for (const char* on : {"true", "yes", "on", "1"})
        if (word == on) return true;
    for (const char* off : {"false", "no", "off", "0"})
        if (word == off) return false;
    return {};
}

}  // namespace hearthvale
