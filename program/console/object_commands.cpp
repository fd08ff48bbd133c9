/*
 * Commands that list the objects near a point, show one of them in full, and bring new ones into
 * the world. The rows at the end tie each name and its arguments to a function, and what the
 * function returns is the answer. The list begins each line with an object's ID, the form in which
 * other commands take an object.
 */
#include <algorithm>

#include "engine/objects/dropped_item.h"
#include "engine/objects/objects.h"
#include "mods/folkmind/folkmind.h"
#include "program/console/command.h"

namespace hearthvale {
namespace {

Lines objects(Game& game, Vec centre, double radius) {
    auto found = game.engine().objects.within(centre, radius);
    // The nearest comes first. Objects at equal distances keep the order in which `within` found
    // them.
    std::stable_sort(found.begin(), found.end(), [&](const Object* a, const Object* b) {
        return distance(a->position(), centre) < distance(b->position(), centre);
    });
    Lines lines;
    for (Object* const object : found) {
        lines.push_back(id_text(*object) + " " + object->type() + " " + measured_text(object->position()));
        if (const auto* item = dynamic_cast<const DroppedItem*>(object)) lines.back() += " " + item->item().to_text();
        // The numbers of villagers change with each start. A person knows them by their names.
        if (const Villager* const villager = FolkMind::villager(object); villager != nullptr && game.at_terminal())
            lines.back() += " " + escape_log(villager->npc_name);
    }
    return lines;
}

Lines object(Engine& engine, Object& object) {
    // The common entries come first, and those below are added or replace them. The map sorts the
    // lines by key, whatever the order here.
    std::map<std::string, std::string> entries = object_entries(object, engine.objects);
    entries["name"] = quote(object.is_player() ? object.name() : object.type());
    entries["acceleration"] = measured_text(object.acceleration);
    entries["nametag"] = quote(object.properties().nametag);
    entries["rotation"] = measured_text(object.rotation);
    // The prefix keeps an entity's own values apart: one called "name" becomes "own.name" and
    // doesn't overwrite the entry above.
    if (const Entity* entity = engine.objects.entity(object.id()))
        for (const auto& [key, value] : entity->own()) entries["own." + key] = measured(value);
    return entry_lines(entries);
}

// An unknown type is an error, but a known one may still give no entity. Then the answer is an
// empty text instead of an ID.
std::string spawn(Engine& engine, const std::string& name, Vec position, const std::optional<std::string>& data) {
    if (engine.objects.entity_def(name) == nullptr) throw CommandError("there is no entity type " + word(name));
    const Entity* entity = engine.objects.add(name, position, data.value_or(""));
    return entity != nullptr ? id_text(*entity) : "";
}

constexpr Command object_rows[] = {
    {"objects", "X Y Z R", "looks around: players, creatures and things near by", run<objects>},
    {"object", "ID", "all about one of them", run<object>},
    {"spawn", "NAME X Y Z [DATA]", "brings a creature or thing into the world", run<spawn>},
};

}  // namespace

const std::span<const Command> object_commands = object_rows;

}  // namespace hearthvale
