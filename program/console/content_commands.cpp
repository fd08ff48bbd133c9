/*
 * Answers console commands that ask what is registered in the engine and its packages, and adds
 * cooking and fuel recipes to a running game. The table at the end ties each command's words to
 * its function. For `list`, records() picks the store that belongs to a kind and turns each record
 * into a map from field names to shown text, which list() then numbers and prints. Input that
 * can't be answered ends in a CommandError, thrown before anything is changed.
 */
#include <algorithm>

#include "engine/objects/objects.h"
#include "engine/play/chat.h"
#include "engine/terrain/terrain.h"
#include "engine/world/block_actions.h"
#include "mods/buildplan/buildplan.h"
#include "mods/folkmind/folkmind.h"
#include "mods/townweave/townweave.h"
#include "program/console/command.h"

namespace hearthvale {
namespace {

// Without field names, this shows only what differs from the defaults. With them, it shows exactly
// the fields asked for, even those that have their defaults. Fields added by packages are kept
// apart from the built-in ones, in `def->added`, under their index in `added`.
Lines def(Engine& engine, const ItemName& name, const std::vector<std::string>& fields) {
    const ItemDef* def = engine.content.find(name.text);
    if (def == nullptr) throw CommandError("nothing is registered as " + word(name.text));
    const std::vector<Registry::AddedField>& added = engine.content.added_fields();
    if (fields.empty()) {
        auto entries = changed_fields(*def);
        for (const auto& [number, value] : def->added) {
            // text(nullptr) is how the field reads when it isn't set. A value that reads the same
            // is left out, just as changed_fields leaves out defaults.
            const auto& [field, type, text] = added[number];
            if (text(value.get()) != text(nullptr)) entries[field] = text(value.get());
        }
        return entry_lines(entries);
    }
    // Filled in three layers, of which later ones overwrite earlier ones: the built-in fields,
    // then each added field as if unset, then the added fields that this definition sets. Without
    // the second layer, asking for an added field that is unset here would be refused as unknown.
    std::map<std::string, std::string> all;
    ItemDef::fields(*def, [&](const std::string& field, const auto& value) { all[field] = value_text(value); });
    for (const auto& field : added) all[field.name] = field.text(nullptr);
    for (const auto& [number, value] : def->added) all[added[number].name] = added[number].text(value.get());
    std::map<std::string, std::string> entries;
    // One unknown field refuses the whole request. The map keeps a field that is asked for twice
    // only once, and forgets the order in which fields were named.
    for (const std::string& field : fields) {
        if (!all.contains(field)) throw CommandError("definitions have no field " + word(field));
        entries[field] = all[field];
    }
    return entry_lines(entries);
}

// Names whose item has the kind `none` are passed over even if they match.
Lines names(Game& game, const std::string& pattern) {
    const Registry& content = game.engine().content;
    Lines found;
    for (const std::string& name : content.names())
        if (content.item(name).type != ItemKind::none && matches_pattern(name, pattern)) found.push_back(name);
    // When nothing matches, need_item gets the pattern as if it were a plain name. Should it
    // return, the answer is an empty list.
    if (found.empty()) need_item(game, pattern);
    std::sort(found.begin(), found.end());
    return found;
}

// Only names listed as aliases are resolved. Any other name gives an empty text, whether or not
// something is registered under it.
std::string alias(Engine& engine, const ItemName& name) {
    return engine.content.aliases().contains(name.text) ? engine.content.resolve(name.text) : "";
}

// Only the name of the item counts here, not how many are in the stack. Each recipe gets its own
// line.
Lines recipes(Engine& engine, const ItemStack& item) {
    Lines lines;
    for (const Recipe& recipe : engine.recipes.yielding(item.name)) lines.push_back(recipe.to_shown());
    return lines;
}

// A time of zero means that the item doesn't cook, which gives an empty text.
std::string cook(Engine& engine, const ItemStack& item) {
    const Cooked cooked = engine.recipes.cook(item);
    return cooked.seconds > 0 ? cooked.result.to_text() + " in " + measured_text(cooked.seconds) : "";
}
std::string add_cooking(Game& game, const ItemStack& item, const ItemStack& result, double seconds) {
    // A time of zero has to be refused, since cook() would read such a recipe as none at all.
    if (item.empty() || result.empty() || seconds <= 0)
        throw CommandError("cooking takes an item, a result and some time");
    // The item goes in by its name alone, so its count is lost, while the result is stored as its
    // full text.
    game.add({.type = "cooking", .output = result.to_text(), .recipe = {{item.name}}, .cooktime = seconds});
    // The answer is looked up again instead of repeating the input, so it shows what the engine
    // now finds for this item.
    return cook(game.engine(), item);
}

// As with cook(), a time of zero stands for an item that doesn't burn and gives an empty text.
std::string fuel(Engine& engine, const ItemStack& item) {
    const double seconds = engine.recipes.fuel(item).seconds;
    return seconds > 0 ? measured_text(seconds) : "";
}
// Like add_cooking(), this stores only the item's name and answers with what a lookup finds
// afterwards.
std::string add_fuel(Game& game, const ItemStack& item, double seconds) {
    if (item.empty() || seconds <= 0) throw CommandError("a fuel is an item and burns for some time");
    game.add({.type = "fuel", .recipe = {{item.name}}, .burntime = seconds});
    return fuel(game.engine(), item);
}

using Entries = std::map<std::string, std::string>;

// Keeps the order of the records, so the numbers that list() gives follow their order in the
// store.
std::vector<Entries> entries_of(const auto& records) {
    std::vector<Entries> all;
    for (const auto& record : records) all.push_back(changed_fields(record));
    return all;
}

// Returns all stored fields of a record that differ from their defaults, including those that other packages have
// added.
template <class T>
Entries stored_entries(const T& record) {
    // Made once for each record type, on first use. T has to be constructible without arguments,
    // since its fresh state serves as the defaults.
    static const Value usual = to_value(T{});
    const Value all = to_value(record);
    Entries entries;
    // Only keys that are texts are taken, as entries are named by text. Values under number keys
    // are left out.
    for (const auto& [key, value] : all.entries())
        if (const auto* name = std::get_if<std::string>(&key); name != nullptr && value != usual[*name])
            entries[*name] = shown(value);
    return entries;
}

// Returns all fields of each record, even when they have their defaults.
std::vector<Entries> whole_entries_of(const auto& records) {
    std::vector<Entries> all;
    for (const auto& record : records) all.push_back(shown_fields(record));
    return all;
}

// For kinds of which only the names are shown.
std::vector<Entries> named(const std::vector<std::string>& names) {
    std::vector<Entries> all;
    for (const std::string& name : names) all.push_back({{"name", quote(name)}});
    return all;
}

// Villages that can't be found by their id are skipped and leave no gap, so the number in the list
// can differ from a village's own `nr`.
std::vector<Entries> villages(const VillageStore& stored) {
    std::vector<Entries> all;
    for (const VillageSummary* summary : stored.by_number()) {
        const Village* village = stored.find(summary->id());
        if (village == nullptr) continue;  // its record is damaged
        all.push_back(stored_entries(*village));
        // plots() shows the plots and dirt roads in this field one by one.
        all.back().erase("to_add_data");
    }
    return all;
}

// Lists the plots of each village, followed by its dirt roads. Both are counted from 1 within
// their village: three plots and two dirt roads give 1, 2, 3 and then 1, 2, the latter marked with
// dirt_road.
std::vector<Entries> plots(const VillageStore& stored) {
    std::vector<Entries> all;
    for (const VillageSummary* summary : stored.by_number()) {
        const Village* village = stored.find(summary->id());
        if (village == nullptr) continue;
        int number = 0;
        // Counts up the `number` outside, which is why resetting that starts a new count. The
        // entry is appended to `all`, so callers can still change it through all.back().
        const auto add = [&](Entries plot) {
            plot["village"] = std::to_string(village->nr);
            plot["plot"] = std::to_string(++number);
            all.push_back(std::move(plot));
        };
        for (const VillagePlot& plot : village->to_add_data.bpos) {
            add(stored_entries(plot));
            if (plot.is_road()) all.back()["btype"] = quote("road");
        }
        number = 0;
        for (const DirtRoad& road : village->to_add_data.dirt_roads) {
            add(stored_entries(road));
            all.back()["dirt_road"] = "true";
        }
    }
    return all;
}

// Turns one kind into entries, in the order of its store. `buildings` is not known here, because
// list() answers it before calling this.
std::vector<Entries> records(Game& game, const std::string& kind) {
    Engine& engine = game.engine();
    if (kind == "biomes") return entries_of(engine.terrain.biomes());
    if (kind == "ores") return entries_of(engine.terrain.ores());
    if (kind == "decorations") return entries_of(engine.terrain.decorations());
    if (kind == "actions") return entries_of(engine.actions.periodic());
    if (kind == "loadactions") return entries_of(engine.actions.at_load());
    if (kind == "commands") return entries_of(engine.chat.commands());
    const TownWeave& townweave = game.packages().townweave();
    if (kind == "village_types") return entries_of(townweave.types.all());
    if (kind == "villages") return villages(townweave.villages);
    if (kind == "plots") return plots(townweave.villages);
    const FolkMind& folkmind = game.packages().folkmind();
    if (kind == "dialogues") return entries_of(folkmind.dialogue.registered_dialogues());
    if (kind == "gifts") return whole_entries_of(folkmind.relationships.gift_items());
    if (kind == "prices") return whole_entries_of(folkmind.trade.prices.all());
    // The kinds below need more than a plain conversion: their names are kept beside the records,
    // or there is nothing but names.
    std::vector<Entries> all;
    if (kind == "entities") {
        for (const std::string& name : engine.objects.entity_names())
            all.push_back(changed_fields(*engine.objects.entity_def(name)));
    } else if (kind == "privileges") {
        for (const std::string& name : engine.privileges.names()) {
            all.push_back(changed_fields(engine.privileges.def(name)));
            // The name is the key in the store, so it is added by hand. Occupations get theirs the
            // same way.
            all.back()["name"] = quote(name);
        }
    } else if (kind == "settings") {
        for (const Settings::Declared& setting : engine.settings.all()) {
            Entries& entries = all.emplace_back();
            entries["name"] = quote(setting.key);
            entries["default"] = quote(setting.default_value);
            entries["description"] = quote(setting.description);
            // Shown only if it differs, so an entry without a value means that the default is in
            // force.
            if (setting.value != setting.default_value) entries["value"] = quote(setting.value);
            if (setting.next_start) entries["next_start"] = "true";
        }
    } else if (kind == "packages") {
        all = named(game.packages().names());
    } else if (kind == "occupations") {
        for (const auto& [name, occupation] : folkmind.occupations.registered_occupations()) {
            all.push_back(changed_fields(occupation));
            all.back()["name"] = quote(name);
        }
    } else if (kind == "programs") {
        all = named(folkmind.skills.programs.names());
    } else if (kind == "instructions") {
        all = named(folkmind.skills.instructions.names());
    } else {
        throw CommandError("nothing is registered as " + word(kind));
    }
    return all;
}

Lines list(Game& game, const std::string& kind) {
    Lines lines;
    if (kind == "buildings") {
        // Buildings are listed by their own numbers, which may have gaps.
        for (const auto& [number, building] : game.packages().buildplan().buildings)
            lines.push_back(std::to_string(number) + " " + shown_table(changed_fields(building)));
        return lines;
    }
    // The size is read before the line is added, hence the + 1: the first record gets 1. A kind
    // without records gives no lines.
    for (const Entries& record : records(game, kind))
        lines.push_back(std::to_string(lines.size() + 1) + " " + shown_table(record));
    return lines;
}

// The second column stands for the parameters that follow the game or engine in each function. A
// word can have several rows that take different arguments: `cook` with three of them adds a
// recipe, with one it asks for it.
constexpr Command content_rows[] = {
    {"def", "NAME [FIELD]...", "how a node or item is defined", run<def>},
    {"names", "PATTERN", "nodes and items by name; * stands for any text", run<names>},
    {"alias", "NAME", "what an old name stands for", run<alias>},
    {"recipes", "ITEM", "how it is made", run<recipes>},
    {"cook", "ITEM ITEM SECONDS", "lets an item cook to another", run<add_cooking>},
    {"cook", "ITEM", "what it cooks to", run<cook>},
    {"fuel", "ITEM SECONDS", "lets an item burn in furnaces", run<add_fuel>},
    {"fuel", "ITEM", "how long it burns", run<fuel>},
    {"list", "KIND",
     "all of a kind: biomes, ores, decorations, actions, loadactions, entities, commands, privileges, packages, "
     "village_types, buildings, villages, plots, programs, instructions, dialogues, gifts, prices, occupations, "
     "settings",
     run<list>},
};

}  // namespace

const std::span<const Command> content_commands = content_rows;

}  // namespace hearthvale
