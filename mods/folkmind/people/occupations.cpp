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
    if (lines.type == Occupation::Lines::Type::given || lines.type == Occupation::Lines::Type::mix)
        for (Dialogue& dialogue : lines.data) {
            if (!dialogue.tags) dialogue.tags.emplace();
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

std::vector<std::string> Occupations::get_for_building(const std::string& building_type,
                                                       const std::vector<Nearby>& surrounding) const {
    std::vector<std::string> names;
    for (const auto& [name, occupation] : registered_) {
        if (occupation.lives_in(building_type)) names.push_back(name);
        for (const Nearby& near : surrounding)
            for (const Occupation::Surrounding& wanted : occupation.surrounding_building_types)
                if (wanted.type == near.type && contains(wanted.origin_building_types, near.origin_building_type))
                    names.push_back(name);
    }
    return names;
}

void Occupations::initialize_occupation_values(Npc& self, const std::string& name) const {
    const Occupation* const occupation = find(name);
    if (occupation == nullptr) return;
    Villager& villager = self.villager;
    dress(self, name, *occupation);
    for (const ItemCount& item : occupation->initial_inventory) add_item_to_inventory(villager, item.draw(self.random));
    teach(villager, occupation->dialogues);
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
    if (!occupation.textures.empty()) tags.push_back(name);
    if (const auto fitting = info_.get_textures(tags); !fitting.empty())
        texture = self.random.pick(fitting);
    else if (!info_.has_textures())
        texture = "default_" + gender + ".png";
    if (texture.empty()) return;
    self.creature.base_texture = {texture};
    self.creature.update_look();
}

void Occupations::teach(Villager& self, const Occupation::Lines& lines) const {
    using Type = Occupation::Lines::Type;
    if (lines.disable_gift_item_dialogues) self.dialogues.hints.clear();
    std::vector<int> known = lines.keys;
    if (lines.tags && (lines.type == Type::mix || lines.type == Type::tags)) {
        const std::vector<int> found = dialogue_.search_dialogue_by_tags(*lines.tags, true);
        known.insert(known.end(), found.begin(), found.end());
    }
    const int most = lines.max_count > 0 ? lines.max_count : Dialogues::MAX_DIALOGUES;
    if (std::cmp_greater(known.size(), most)) known.resize(static_cast<std::size_t>(most));
    if (!known.empty()) self.dialogues.normal = std::move(known);
}

}  // namespace hearthvale
