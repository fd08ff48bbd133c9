#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/hook.h"
#include "engine/base/log.h"
#include "engine/base/text.h"

namespace hearthvale {

// The values that players have chosen for settings, as they wrote them, by the setting's key.
using Choices = std::map<std::string, std::string, std::less<>>;

// Reads and writes the values of a setting. `T` can be bool, double, an enum with names (`enum_name`), or a type with
//     static std::optional<T> parse(std::string_view text);
//     std::string to_text() const;
//     static constexpr const char* FORM;  // the valid values in words, such as "a number", for warnings
template <class T>
struct SettingText;

// The settings that players may change. Each one is declared once, beside the code that uses it: as a `Setting`, for
// which a new value takes effect at once, or with `at_start`. Only declared settings can be read.
class Settings {
public:
    explicit Settings(Log& log, Choices chosen = {}) : log_(log), chosen_(std::move(chosen)) {}
    Settings(const Settings&) = delete;
    Settings& operator=(const Settings&) = delete;

    // Declares a setting and returns its value. A later choice takes effect at the next start of the game.
    template <class T>
    T at_start(const std::string& key, const T& default_value, const std::string& description) {
        return *declare(key, default_value, description, true);
    }

    // To be called when all settings are declared: warns of choices for settings that don't exist.
    void close() const;

    // Chooses a value. When the text isn't a valid value, the setting keeps the old one and a warning says what is
    // valid. For an unknown key there is only a warning.
    void set(const std::string& key, const std::string& text);
    Callbacks<void()> on_change;  // called after each `set` of a declared setting

    // A declared setting, with its values as texts.
    struct Declared {
        std::string key;
        std::string default_value;
        std::string description;
        std::string form;         // the valid values in words, such as "a number"
        bool next_start = false;  // a new value takes effect at the next start of the game
        std::string value;        // the chosen value, or the default
        std::string in_force;     // the value in use, without a choice that waits for the next start
        bool chosen = false;      // whether `value` was chosen, rather than being the default
        // Sets the value. Returns it as the game writes it, or nullopt when the text isn't a valid value.
        std::function<std::optional<std::string>(std::string_view)> choose;
    };
    const Declared* find(std::string_view key) const;
    const std::vector<Declared>& all() const { return declared_; }

private:
    template <class T>
    friend class Setting;

    template <class T>
    std::shared_ptr<const T> declare(const std::string& key, const T& default_value, const std::string& description,
                                     bool next_start) {
        using Text = SettingText<T>;
        auto value = std::make_shared<T>(default_value);
        add({.key = key,
             .default_value = Text::write(default_value),
             .description = description,
             .form = Text::form(),
             .next_start = next_start,
             .choose = [value](std::string_view text) -> std::optional<std::string> {
                 const std::optional<T> chosen = Text::read(text);
                 if (!chosen) return {};
                 *value = *chosen;
                 return Text::write(*value);
             }});
        return value;
    }
    void add(Declared setting);
    void choose(Declared& setting, const std::string& text) const;
    void warn_unknown(const std::string& key) const;

    Log& log_;
    Choices chosen_;  // given at the start, for settings that are declared afterwards
    std::vector<Declared> declared_;
};

// A setting that always gives its current value. Reading it is quick enough for every step:
//     const Setting<bool> pvp_{settings, "enable_pvp", true, "Players can hurt each other."};
//     if (pvp_) ...
template <class T>
class Setting {
public:
    Setting(Settings& settings, const std::string& key, const T& default_value, const std::string& description)
        : value_(settings.declare(key, default_value, description, false)) {}
    operator const T&() const { return *value_; }

private:
    std::shared_ptr<const T> value_;
};

std::optional<bool> parse_switch(std::string_view text);  // reads "true", "yes", "on", "1" and their opposites

template <class T>
struct SettingText {
    static std::optional<T> read(std::string_view text) { return T::parse(trim(text)); }
    static std::string write(const T& value) { return value.to_text(); }
    static std::string form() { return T::FORM; }
};
template <>
struct SettingText<bool> {
    static std::optional<bool> read(std::string_view text) { return parse_switch(text); }
    static std::string write(bool value) { return value ? "true" : "false"; }
    static std::string form() { return "\"true\" or \"false\""; }
};
template <>
struct SettingText<double> {
    static std::optional<double> read(std::string_view text) { return parse_number(trim(text)); }
    static std::string write(double value) { return number_text(value); }
    static std::string form() { return "a number"; }
};
template <class E>
requires std::is_enum_v<E>
struct SettingText<E> {
    static std::optional<E> read(std::string_view text) {
        for (int i = 0; !enum_name(static_cast<E>(i)).empty(); ++i)
            if (lower(enum_name(static_cast<E>(i))) == lower(trim(text))) return static_cast<E>(i);
        return {};
    }
    static std::string write(E value) { return std::string(enum_name(value)); }
    static std::string form() {
        std::string names;
        for (int i = 0; !enum_name(static_cast<E>(i)).empty(); ++i)
            names += (i > 0 ? ", " : "") + quote(enum_name(static_cast<E>(i)));
        return "one of " + names;
    }
};

}  // namespace hearthvale
