/*
 * Turns objects, nodes, inventories and events of the engine into text for the console. Names
 * mostly go through `word`, which adds quotes where they are needed, and measured values through
 * `measured_text`. `event_text` hands an event to `EventText`, whose overload for that kind builds
 * the line. The objects are passed along because an event may hold just an object's id, which has
 * to be looked up before a player's name can be shown. Nothing here keeps state between calls.
 */
#include "program/console/print.h"

#include <cctype>
#include <charconv>

#include "engine/objects/player.h"
#include "program/console/words.h"

namespace hearthvale {

std::string id_text(const Object& object) {
    return "#" + (object.is_player() ? object.name() : std::to_string(object.id().number));
}

std::string id_text(ObjectId id, const Objects& objects) {
    const Object* object = objects.find(id);
    // The object may be gone by the time its id is printed. Its number still works then: an id 99
    // that isn't found gives "#99".
    return object != nullptr ? id_text(*object) : "#" + std::to_string(id.number);
}

std::string node_text(const Registry& content, Node node) {
    return content.name(node.id) + " " + std::to_string(node.param2);
}

Lines slot_lines(const Inventory::List& list, const std::string& before) {
    Lines lines;
    // Empty slots are left out but still counted, and slots are numbered from 1, so a stack at
    // index 2 is slot 3.
    for (std::size_t i = 0; i < list.size(); ++i)
        if (!list[i].empty()) lines.push_back(before + std::to_string(i + 1) + " " + list[i].to_text());
    return lines;
}

Lines entry_lines(const std::map<std::string, std::string>& entries) {
    Lines lines;
    for (const auto& [key, value] : entries) lines.push_back(word(key) + " = " + value);
    return lines;
}

std::string measured(std::string_view shown) {
    std::string text;
    bool in_quotes = false, in_word = false;  // digits within a key are no number
    for (const char *at = shown.data(), *const end = at + shown.size(); at != end;) {
        const bool digit = std::isdigit(static_cast<unsigned char>(*at)) != 0;
        // A minus without a number behind it fails to parse and is copied below like other
        // characters.
        if (!in_quotes && !in_word && (digit || *at == '-')) {
            double n = 0;
            if (const auto read = std::from_chars(at, end, n); read.ec == std::errc{}) {
                text += measured_text(n);
                at = read.ptr;
                continue;
            }
        }
        in_word = std::isalnum(static_cast<unsigned char>(*at)) != 0 || *at == '_';
        if (*at == '"') in_quotes = !in_quotes;
        // The character behind a backslash is copied unseen, so that an escaped quote doesn't end
        // the quoted text.
        if (*at == '\\') text += *at++;
        text += *at++;
    }
    return text;
}

std::map<std::string, std::string> object_entries(const Object& object, const Objects& objects) {
    const Animation& frames = object.animation;
    const auto animation = shown_table({{"first", number_text(frames.first)},
                                        {"last", number_text(frames.last)},
                                        {"speed", number_text(frames.speed)}});
    return {
        {"animation", animation},
        {"armor", value_text(object.armor_groups)},
        {"attached", object.attachment() ? id_text(object.attachment()->parent, objects) : "none"},
        {"hp", std::to_string(object.hp())},
        {"position", measured_text(object.position())},
        {"properties", shown(object.properties())},
        {"velocity", measured_text(object.velocity)},
        {"yaw", measured_text(object.yaw())},
    };
}

namespace {

// Has an overload for each kind of event, as `std::visit` must be able to call it with whatever
// the event holds. A new kind needs one here before this compiles.
struct EventText {
    const Objects& objects;

    std::string operator()(const ChatEvent& e) const { return "chat " + word(e.player) + " " + quote(e.text); }
    std::string operator()(const SoundEvent& e) const {
        std::string text = "sound " + word(e.sound.name) + " gain=" + number_text(e.sound.gain);
        // A distance of 0 means that the sound has none of its own, so it isn't printed.
        if (e.place.distance != 0) text += " distance=" + number_text(e.place.distance);
        if (e.place.on)
            text += " on=" + id_text(e.place.on, objects);
        else if (e.place.at)
            text += " at=" + measured_text(*e.place.at);
        if (!e.place.to_player.empty()) text += " to=" + word(e.place.to_player);
        return text + (e.place.loop ? " loop" : "");
    }
    std::string operator()(const StopEvent& e) const { return "stop " + word(e.name); }
    std::string operator()(const ParticlesEvent& e) const {
        // Particles have a box of positions, of which just the middle is printed: corners (0,1,0)
        // and (1,2,-3) give (0.5,1.5,-1.5).
        const Particles& p = e.particles;
        return "particles " + word(p.texture) + " " + std::to_string(p.amount) +
               " at=" + measured_text((p.position.min + p.position.max) / 2);
    }
    std::string operator()(const FormEvent& e) const { return "form " + word(e.player) + " " + word(e.form); }
    std::string operator()(const CloseEvent& e) const { return "close " + word(e.player) + " " + word(e.form); }
    std::string operator()(const ViolationEvent& e) const {
        return "violation " + word(e.player) + " " + position_text(e.pos);
    }
    std::string operator()(const DeathEvent& e) const { return "died " + word(e.player); }
};

}  // namespace

std::string event_text(const Event& event, const Objects& objects) { return std::visit(EventText{objects}, event); }

}  // namespace hearthvale
