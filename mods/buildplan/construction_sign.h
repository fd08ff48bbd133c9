#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/engine.h"
#include "mods/buildplan/buildplan.h"

namespace hearthvale {

// The place of a building behind its sign, and how the building is turned.
struct SignPlace {
    int rotate = 0;  // degrees
    Box box;
};
// Returns the place of a building whose sign has the facing `param2`. `start` has the x and z of the sign, and the
// height of the building's lowest layer. For a player who looks at the front of the sign, the building lies behind it
// and extends to the right.
SignPlace translate_param2_to_rotation(int param2, Pos start, const BuildingRecord& building);

// The sign that players put up where they want a building. In its form they choose a plan and its materials, build,
// restore the old land, and save the building between two signs as a plan. The sign keeps its state in its metadata.
class ConstructionSign {
public:
    ConstructionSign(Engine& engine, BuildPlan& buildplan);

    // Returns the sign's form: its header and below it `page`, or when that is empty the page for the sign's present
    // state.
    std::string update_formspec(Pos sign, const std::string& player, const std::string& page = {});
    void on_receive_fields(Pos sign, Fields fields, Actor sender);

private:
    void register_node();
    // Stores the form for the sign's present state in the sign.
    void store_form(Pos sign);
    bool can_dig(Pos sign, Actor digger) const;

    // ---- Buttons. Each handler returns the page to show next, or "" for the one that fits the sign's state.

    struct Input {
        Pos sign;
        Actor sender;
        std::string player;  // name of the sender
        Fields fields;
    };
    std::string press(const Input& input);

    std::string go_back(const Input& input);
    std::string select_entry(const Input& input);
    std::string previous_page(const Input& input);
    std::string next_page(const Input& input);
    std::string edit_material(const Input& input);
    std::string replace_rest_with_air(const Input& input);
    std::string change_materials(const Input& input);
    std::string show_preview(const Input& input);
    std::string show_materials(const Input& input);
    std::string proceed(const Input& input);
    std::string restore_landscape(const Input& input);
    std::string ask_for_abort(const Input& input);
    std::string abort_project(const Input& input);
    std::string set_end_pos(const Input& input);
    std::string set_start_pos(const Input& input);
    std::string abort_set_start_pos(const Input& input);
    std::string name_saved_project(const Input& input);
    std::string save_as(const Input& input);

    // ---- The land of a project. The sign's metadata holds its box and the name of its backup.

    // Chooses a building and stores its place in the sign. Returns "" on success, else the reason.
    std::string get_start_pos(Pos sign, const std::string& key) const;
    bool has_project(Pos sign) const { return !engine_.map.meta(sign).text("backup").empty(); }
    // Whether the sign has a project whose scaffolding is all gone.
    bool is_finished(Pos sign) const;
    std::optional<Box> project_box(Pos sign) const;
    // Whether the player may change all nodes of a box. If not, he gets a message.
    bool may_build(Box box, const std::string& player) const;
    // Whether the box can be changed without losing anything: nodes that belong to others or, with `goods`, the
    // contents of inventories. If not, the player gets a message that names the obstacle.
    bool can_change_without_loss(Pos sign, Box box, const std::string& player, bool goods) const;
    // Whether the player may abort a project or restore its land. If not, he gets a message, in which `deed` names what
    // he wanted to do.
    bool may_undo(Pos sign, const std::string& player, const std::string& deed) const;
    // Saves the land as a plan for the sign's owner. Returns whether that worked. If not, he gets a message.
    bool backup_landscape(Pos sign, Box box, const std::string& owner);

    // ---- Pages.
    std::string header(Pos sign) const;
    std::string menu_page(Pos sign);
    std::string project_page(Pos sign) const;
    std::string material_page(Pos sign, bool allow_changes) const;

    // ---- Saving what stands in the world as a plan.

    // The signs with which a player marks the building to save: first the one behind it, then the one in front of it.
    struct Mark {
        Pos end;
        int facing = 0;  // of the sign at `end`
        std::optional<Pos> start;
    };
    // Returns the box that the two signs span, without the slices at its front and its back in which they stand.
    static Box marked_area(const Mark& mark);
    std::string update_formspec_save_building(Pos sign, const std::string& player) const;

    // Returns the entries of the menu below a path.
    std::vector<std::string> options(const std::vector<std::string>& path) const;
    std::vector<std::string> current_path(Pos sign) const;
    void set_current_path(Pos sign, const std::vector<std::string>& path) const;
    int facing(Pos sign) const { return engine_.map.get(sign).param2 & 3; }

    Engine& engine_;
    BuildPlan& buildplan_;
    std::map<std::string, Mark> end_pos_list_;  // by player name
};

}  // namespace hearthvale
