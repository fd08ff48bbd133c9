#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/engine.h"
#include "mods/buildplan/buildplan.h"

namespace hearthvale {

// Where a building stands before its sign, and how it is turned.
struct SignPlace {
    int rotate = 0;  // degrees
    Box box;
};
// `start` is the sign's place at the height of the lowest layer. The building lies beyond the sign and to the right, as
// he sees it who has placed the sign with that facing.
SignPlace translate_param2_to_rotation(int param2, Pos start, const BuildingRecord& building);

// The sign that players put up where a building is to stand. In its form they choose a plan and its materials, build,
// bring the old land back, and save what stands between two signs as a plan. All that it knows is in its metadata.
class ConstructionSign {
public:
    ConstructionSign(Engine& engine, BuildPlan& buildplan);

    // A page below the sign's header: the given one, else the one that follows from what the sign knows.
    std::string update_formspec(Pos sign, const std::string& player, const std::string& page = {});
    void on_receive_fields(Pos sign, Fields fields, Actor sender);

private:
    void register_node();
    bool can_dig(Pos sign, Actor digger) const;

    // ---- Buttons. Each has a function, which answers the page to which it leads, or "" for the usual one.

    struct Input {
        Pos sign;
        Actor sender;
        std::string player;  // his name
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

    // ---- The land of a project. Its box and the name of its backup stand in the sign's metadata.

    // Chooses a building and finds its place; why that can't be done, or "".
    std::string get_start_pos(Pos sign, const std::string& key) const;
    bool has_project(Pos sign) const { return !engine_.map.meta(sign).text("backup").empty(); }
    // Whether nobody has to work at it any more.
    bool is_finished(Pos sign) const;
    std::optional<Box> project_box(Pos sign) const;
    // Whether he may change all of a place; otherwise he is told.
    bool may_build(Box box, const std::string& player) const;
    // Whether nothing is lost when all of a place changes: things of others, or `goods` that lie in chests. Otherwise
    // he is told what stands in the way.
    bool loses_nothing(Pos sign, Box box, const std::string& player, bool goods) const;
    // Whether he may end a project; otherwise he is told.
    bool may_undo(Pos sign, const std::string& player, const std::string& deed) const;
    // Keeps the land as a plan. Answers whether that was done; otherwise he is told why not.
    bool backup_landscape(Pos sign, Box box, const std::string& player);

    // ---- Pages.
    std::string header(Pos sign) const;
    std::string menu_page(Pos sign);
    std::string project_page(Pos sign) const;
    std::string material_page(Pos sign, bool allow_changes) const;

    // ---- Saving what stands in the world as a plan.

    // A sign behind a building, and then the one before it.
    struct Mark {
        Pos end;
        int facing = 0;
        std::optional<Pos> start;
    };
    // What lies between the two, both left out.
    static Box marked_area(const Mark& mark);
    std::string update_formspec_save_building(Pos sign, const std::string& player) const;

    // The entries of the menu below a path.
    std::vector<std::string> options(const std::vector<std::string>& path) const;
    std::vector<std::string> current_path(Pos sign) const;
    void set_current_path(Pos sign, const std::vector<std::string>& path) const;
    int facing(Pos sign) const { return engine_.map.get(sign).param2 & 3; }

    Engine& engine_;
    BuildPlan& buildplan_;
    std::map<std::string, Mark> end_pos_list_;  // by player
};

}  // namespace hearthvale
