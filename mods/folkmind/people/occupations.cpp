/*
 * Stores the occupations and applies them to villagers. Registering passes the textures and
 * dialogues on to the shared Info and Dialogues and keeps the numbers that the dialogues get,
 * which the later steps use in place of the texts. Applying an occupation looks it up by name,
 * dresses the villager and then gives him items, lines, trader status, program and schedule. What
 * a definition leaves unset doesn't touch the villager, so his own values must be drawn before.
 */
#include "mods/folkmind/people/occupations.h"

#include <algorithm>

namespace hearthvale {
namespace {

bool contains(const std::vector<std::string>& names, const std::string& name) {
    return std::find(names.begin(), names.end(), name) != names.end();
}

}  // namespace

bool Occupation::lives_in(const std::string& building_type) const {
    return building_types.empty() || contains(building_types, building_type);
}

void Occupations::register_occupation(const std::string& name, Occupation definition) {
    for (const Occupation::Texture& texture : definition.textures) info_.register_texture(texture.name, texture.tags);
    Occupation::Lines& lines = definition.dialogues;
    // The numbers come from registering below, so any that the caller passed in are dropped. For
    // the types `none` and `tags` the list stays empty.
    lines.keys.clear();
    if (lines.type == Occupation::Lines::Type::given || lines.type == Occupation::Lines::Type::mix)
        for (Dialogue& dialogue : lines.data) {
            if (!dialogue.tags) dialogue.tags.emplace();
            // With the occupation's name as a tag, a search by tags can find these lines too.
            dialogue.tags->push_back(name);
            lines.keys.push_back(dialogue_.register_dialogue(dialogue));
        }
    const auto& state = definition.state_program;
    if (state && skills_.programs.find(state->program_name) == nullptr) return;
    registered_[name] = std::move(definition);
}

const Occupation* Occupations::find(const std::string& name) const {
    const auto found = registered_.find(name);
    return found == registered_.end() ? nullptr : &found->second;
}

// The map is sorted by name, so if two occupations share a title, the first name in that order
// wins.
std::optional<std::string> Occupations::with_title(const std::string& title) const {
    for (const auto& [name, occupation] : registered_)
        if (!title.empty() && occupation.title == title) return name;
    return {};
}

std::vector<std::string> Occupations::get_for_building(const std::string& building_type,
                                                       const std::vector<Nearby>& surrounding) const {
    std::vector<std::string> names;
    // A workplace suits when one entry matches both its type and the type of home it serves. Two
    // fields that serve houses thus list a fitting farmer twice.
    for (const auto& [name, occupation] : registered_) {
        if (occupation.lives_in(building_type)) names.push_back(name);
        for (const Nearby& near : surrounding)
            for (const Occupation::Surrounding& wanted : occupation.surrounding_building_types)
                if (wanted.type == near.type && contains(wanted.origin_building_types, near.origin_building_type))
                    names.push_back(name);
    }
    return names;
}

// Gender and age must be set before, because the choice of clothes reads them. An unknown name
// changes nothing.
void Occupations::initialize_occupation_values(Npc& self, const std::string& name) const {
    const Occupation* const occupation = find(name);
    if (occupation == nullptr) return;
    Villager& villager = self.villager;
    dress(self, name, *occupation);
    for (const ItemCount& item : occupation->initial_inventory) add_item_to_inventory(villager, item.draw(self.random));
    teach(self, occupation->dialogues);
    const Occupation::Properties& properties = occupation->properties;
    if (properties.initial_trader_status) villager.trader_data.trader_status = *properties.initial_trader_status;
    if (properties.enable_gift_items_hints)
        villager.gift_data.enable_gift_items_hints = *properties.enable_gift_items_hints;
    if (occupation->state_program) self.set_state_program(*occupation->state_program);
    if (!occupation->schedules_entries.empty())
        self.creature.change_data<Habits>().schedules.generic[0] = occupation->schedules_entries;
}

void Occupations::dress(Npc& self, const std::string& name, const Occupation& occupation) const {
    std::string& texture = self.villager.selected_texture;
    const std::string gender(enum_name(self.villager.gender));
    Info::Tags tags{gender, std::string(enum_name(self.villager.age))};
    // An occupation with textures of its own asks for its name as a tag too, so villagers don't
    // get clothes of another occupation. If none fits, as for a woman when only men are pictured,
    // the texture drawn before stays; the default picture is only used when no textures are
    // registered at all.
    if (!occupation.textures.empty()) tags.push_back(name);
    if (const auto fitting = info_.get_textures(tags); !fitting.empty())
        texture = self.random.pick(fitting);
    else if (!info_.has_textures())
        texture = "default_" + gender + ".png";
    if (texture.empty()) return;
    self.creature.base_texture = {texture};
    self.creature.update_look();
}

void Occupations::teach(Npc& self, const Occupation::Lines& lines) const {
    using Type = Occupation::Lines::Type;
    ChosenDialogues& chosen = self.villager.dialogues;
    if (lines.disable_gift_item_dialogues) chosen.hints.clear();
    // Zero or a negative count stands for the general limit.
    const auto most = static_cast<std::size_t>(lines.max_count > 0 ? lines.max_count : Dialogues::MAX_DIALOGUES);
    std::vector<int> known = lines.keys;
    if (known.size() > most) known.resize(most);
    if (lines.tags && (lines.type == Type::mix || lines.type == Type::tags)) {
        std::vector<int> others = dialogue_.search_dialogue_by_tags(*lines.tags, true);
        // Lines that he already knows are taken out, so that none is drawn twice. With a limit of
        // 3, 2 lines of his own and 5 found, one of them his own, 4 remain and one of these is
        // drawn.
        std::erase_if(others, [&](int line) { return std::find(known.begin(), known.end(), line) != known.end(); });
        while (known.size() < most && !others.empty()) {
            const auto drawn = others.begin() + self.random.between(0, static_cast<int>(others.size()) - 1);
            known.push_back(*drawn);
            others.erase(drawn);
        }
    }
    // If nothing was given or found, he keeps the lines drawn for him before.
    if (!known.empty()) chosen.normal = std::move(known);
}

void Occupations::keep_first_line(Villager& self) const {
    const Occupation* const occupation = find(self.occupation_name);
    if (occupation == nullptr || occupation->dialogues.keys.empty()) return;
    std::vector<int>& lines = self.dialogues.normal;
    const int first = occupation->dialogues.keys.front();
    // If the line is already there, erasing it makes the room it needs at the front. If it isn't
    // and the list is full, the last line gives way, so the insertion doesn't push a full list
    // over the limit.
    if (std::erase(lines, first) == 0 && lines.size() >= Dialogues::MAX_DIALOGUES) lines.pop_back();
    lines.insert(lines.begin(), first);
}

}  // namespace hearthvale
