#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "mods/buildplan/build_chest.h"
#include "mods/buildplan/replacements.h"

namespace hearthvale {

class Substitutes;

// The table in which players see the materials of a building and replace them. A construction sign stores its own list
// of replacements. A village has one list for all its houses, and its plot markers store copies of it.
class MaterialTable {
public:
    MaterialTable(Engine& engine, BuildPlan& buildplan) : engine_(engine), buildplan_(buildplan) {}

    // Return the list of a village, the first one to read it and the second one to change it, or nullptr for an unknown
    // id. The package that makes villages sets both functions.
    std::function<const ReplacementList*(const std::string& village)> village_list = [](const std::string&) {
        return nullptr;
    };
    std::function<ReplacementList*(const std::string& village)> change_village_list = [](const std::string&) {
        return nullptr;
    };

    // Returns the list of the village if there is one, else the list that the node stores.
    ReplacementList replacements_get_current(Pos node, const std::string& village = {}) const;
    // Stores a list in the node, and also in the village if there is one.
    void replacements_set_current(Pos node, const std::string& village, const ReplacementList& list) const;

    // One row of the table.
    struct Row {
        std::string material;
        int count = 0;
        std::string target;    // the node that is placed
        bool defined = false;  // whether that node exists
    };
    std::vector<Row> rows(const BuildChest::Building& building, const ReplacementList& list) const;
    // Whether the nodes that are placed all exist, so that the building can be begun.
    static bool all_defined(const std::vector<Row>& rows);

    struct Options {
        bool allow_changes = false;
        int row = 0;           // the row that is being edited, from 1 on
        bool project = false;  // adds the buttons of a construction sign
    };
    std::string replacements_get_list_formspec(const std::string& building, const ReplacementList& list,
                                               const Options& options) const;
    // Returns `form` followed by the choice of another wood, fruit or roof when `fields` ask for that choice, else
    // nullopt.
    std::optional<std::string> get_formspec_group_replacement(const Fields& fields, const std::string& form) const;

    // Applies what a player has entered in the table or chosen as a replacement. Returns whether the fields were meant
    // for either. Once a choice is made, the field that asked for it is removed from `fields`, so that its page closes.
    bool replacements_receive_fields(Pos node, const std::string& village, Fields& fields) const;
    // Replaces one material. `new_material` has to be "air" or a node that players can provide; otherwise the list
    // stays as it is.
    void replacements_apply(Pos node, const std::string& old_material, const std::string& new_material,
                            const std::string& village) const;
    // Replaces by air all materials for which no node exists. `building` is the key of the building.
    void replacements_replace_rest_with_air(Pos node, const std::string& building) const;

private:
    void replacements_apply_for_group(Pos node, const MaterialGroup& group, const std::string& selected,
                                      const std::string& old_type, const std::string& village) const;

    Engine& engine_;
    BuildPlan& buildplan_;
};

}  // namespace hearthvale
