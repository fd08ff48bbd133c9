#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "mods/folkmind/hands/inventory.h"
#include "mods/folkmind/mind/npc.h"
#include "mods/folkmind/talk/dialogue.h"

namespace hearthvale {

// An occupation of villagers: what they wear, say and have with them, and what they do at each hour. For what the
// occupation leaves out, villagers keep what was drawn for them.
struct Occupation {
    struct Texture {
        std::string name;
        Info::Tags tags;
        static void fields(auto& r, auto&& field) {
            field("name", r.name);
            field("tags", r.tags);
        }
    };
    // Another type of building, in which these villagers find a workplace when it is near their home.
    struct Surrounding {
        std::string type;                                // of that building
        std::vector<std::string> origin_building_types;  // the types of their homes
        static void fields(auto& r, auto&& field) {
            field("type", r.type);
            field("origin_building_types", r.origin_building_types);
        }
    };
    // What these villagers say. The type `given` stands for the dialogues in `data`, `tags` for those that have all the
    // `tags`, and `mix` for both. With `none`, they keep the lines that were drawn for them.
    struct Lines {
        enum class Type { none, given, mix, tags };
        Type type = Type::none;
        std::vector<Dialogue> data;
        std::optional<Info::Tags> tags;
        int max_count = 0;  // 0: Dialogues::MAX_DIALOGUES
        bool disable_gift_item_dialogues = false;
        std::vector<int> keys;  // the numbers of `data`, once it is registered
        static void fields(auto& r, auto&& field) {
            field("type", r.type);
            field("data", r.data);
            field("tags", r.tags);
            field("max_count", r.max_count);
            field("disable_gift_item_dialogues", r.disable_gift_item_dialogues);
            field("keys", r.keys);
        }
    };
    struct Properties {
        std::optional<TraderStatus> initial_trader_status;
        std::optional<bool> enable_gift_items_hints;
        static void fields(auto& r, auto&& field) {
            field("initial_trader_status", r.initial_trader_status);
            field("enable_gift_items_hints", r.enable_gift_items_hints);
        }
    };

    std::string title;         // whoever has this title in his village gets the occupation; "": there is none
    bool needs_title = false;  // in a village, nobody else gets it
    std::vector<Texture> textures;
    Lines dialogues;
    // The types of their homes; empty: all. Villagers only live in the types that `Spawner::BUILDING_TYPES` lists.
    std::vector<std::string> building_types;
    std::vector<Surrounding> surrounding_building_types;
    std::vector<std::string> walkable_nodes;        // nodes that may be in the way to their workplace
    bool allow_multiple_npcs_at_workplace = false;  // only stored with the workplace
    std::vector<ItemCount> initial_inventory;
    Properties properties;
    std::optional<ProgramCall> state_program;
    DaySchedule schedules_entries;

    bool lives_in(const std::string& building_type) const;

    static void fields(auto& r, auto&& field) {
        field("title", r.title);
        field("needs_title", r.needs_title);
        field("textures", r.textures);
        field("dialogues", r.dialogues);
        field("building_types", r.building_types);
        field("surrounding_building_types", r.surrounding_building_types);
        field("walkable_nodes", r.walkable_nodes);
        field("allow_multiple_npcs_at_workplace", r.allow_multiple_npcs_at_workplace);
        field("initial_inventory", r.initial_inventory);
        field("properties", r.properties);
        field("state_program", r.state_program);
        field("schedules_entries", r.schedules_entries);
    }
};

inline std::string_view enum_name(Occupation::Lines::Type type) {
    return pick_name(type, {"none", "given", "mix", "tags"});
}

// All occupations by name. A package has to register an occupation after its state program.
class Occupations {
public:
    // The occupation of adults who live in a house and get no other. A package registers it like any other.
    static constexpr const char* BASIC_NAME = "default_basic";

    Occupations(Info& info, const Skills& skills, Dialogues& dialogue)
        : info_(info), skills_(skills), dialogue_(dialogue) {}

    // Replaces an occupation of the same name. Ignores an occupation whose state program isn't registered.
    void register_occupation(const std::string& name, Occupation definition);
    const std::map<std::string, Occupation>& registered_occupations() const { return registered_; }
    const Occupation* find(const std::string& name) const;
    // Returns the name of the occupation that has a title, or nullopt when there is none or the title is "".
    std::optional<std::string> with_title(const std::string& title) const;

    // A workplace near a home.
    struct Nearby {
        std::string type, origin_building_type;
    };
    // Returns the names of the occupations that people of a building may have. A name is listed once if they may live
    // in the building, and once more for each workplace near it that suits the occupation.
    std::vector<std::string> get_for_building(const std::string& building_type,
                                              const std::vector<Nearby>& surrounding) const;

    // Gives a villager what belongs to an occupation, such as his clothes, items and schedule. It doesn't set his
    // `occupation_name`.
    void initialize_occupation_values(Npc& self, const std::string& name) const;
    // Puts the first line of a villager's occupation, if it has any, back among his lines after these were drawn anew.
    void keep_first_line(Villager& self) const;

private:
    void dress(Npc& self, const std::string& name, const Occupation& occupation) const;
    void teach(Npc& self, const Occupation::Lines& lines) const;

    Info& info_;
    const Skills& skills_;
    Dialogues& dialogue_;
    std::map<std::string, Occupation> registered_;
};

}  // namespace hearthvale
