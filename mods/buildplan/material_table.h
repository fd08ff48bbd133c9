#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "mods/buildplan/build_chest.h"
#include "mods/buildplan/replacements.h"

namespace hearthvale {

class Substitutes;

// What a building is made of, and what players put in the place of its materials. A construction sign keeps its own
// list of replacements, and a village one for all its houses, of which its plot markers carry copies.
class MaterialTable {
public:
    MaterialTable(Engine& engine, BuildPlan& buildplan) : engine_(engine), buildplan_(buildplan) {}

    // The list of a village, by its id; null when there is none. Who makes villages hands both down.
    std::function<const ReplacementList*(const std::string& village)> village_list = [](const std::string&) {
        return nullptr;
    };
    std::function<ReplacementList*(const std::string& village)> change_village_list = [](const std::string&) {
        return nullptr;
    };

    // That of the village, if there is one, else that of the node.
    ReplacementList replacements_get_current(Pos node, const std::string& village = {}) const;
    void replacements_set_current(Pos node, const std::string& village, const ReplacementList& list) const;

    // One line of the table.
    struct Row {
        std::string material;
        int count = 0;
        std::string target;    // what is placed
        bool defined = false;  // there is such a node
    };
    std::vector<Row> rows(const BuildChest::Building& building, const ReplacementList& list) const;
    static bool ready(const std::vector<Row>& rows);

    struct Options {
        bool allow_changes = false;
        int row = 0;           // is being edited, from 1 on
        bool project = false;  // with the buttons of a construction sign
    };
    std::string replacements_get_list_formspec(const std::string& building, const ReplacementList& list,
                                               const Options& options) const;
    // The form with the choice of another wood, fruit or roof behind it, when the fields ask for one.
    std::optional<std::string> get_formspec_group_replacement(const Fields& fields, const std::string& form) const;

    // What the fields of both change. Answers whether they were meant for it; a choice that is made is taken out of
    // them, so that its page closes.
    bool replacements_receive_fields(Pos node, const std::string& village, Fields& fields) const;
    // What is typed has to be air, or something that players can provide.
    void replacements_apply(Pos node, const std::string& old_material, const std::string& new_material,
                            const std::string& village) const;
    void replacements_replace_rest_with_air(Pos node, const std::string& building) const;

private:
    void replacements_apply_for_group(Pos node, const MaterialGroup& group, const std::string& selected,
                                      const std::string& old_type, const std::string& village) const;

    Engine& engine_;
    BuildPlan& buildplan_;
};

}  // namespace hearthvale
