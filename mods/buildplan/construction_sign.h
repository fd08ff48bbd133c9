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

    // The page that follows from what the sign knows and from the fields of one input.
    std::string update_formspec(Pos sign, const std::string& player, const Fields& fields,
                                const std::string& error = {});
    void on_receive_fields(Pos sign, Fields fields, Actor sender);

private:
    void register_node();
    bool can_dig(Pos sign, Actor digger) const;

    // What leads to a building, and what it is made of. Answers whether the fields were about that.
    bool choose(Pos sign, Fields& fields);
    // The rest. Answers why the sign can't stand before a building that is to be saved, or "".
    std::string carry_out(Pos sign, const std::string& player, const Fields& fields);
    // Chooses a building and finds its place; why that can't be done, or "".
    std::string get_start_pos(Pos sign, const std::string& key) const;
    void proceed(Pos sign, const std::string& player);

    // ---- The land of a project. Its box and the name of its backup stand in the sign's metadata.

    std::optional<Box> project_box(Pos sign) const;
    // Whether he may change all of a place; otherwise he is told.
    bool may_build(Box box, const std::string& player) const;
    // Keeps the land as a plan, once. `empty`: its metadata goes then.
    enum class Backup { made, kept, refused, failed };
    Backup backup_landscape(Pos sign, Box box, const std::string& player, bool empty);
    // At once, or by scaffolding for those who aren't creative.
    void restore_landscape(Pos sign, const std::string& player);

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
    std::string update_formspec_save_building(Pos sign, const std::string& player, const std::string& error) const;
    std::string save_project_page(Pos sign) const;
    // Why the sign can't be the one before the building, or "".
    std::string set_start_pos(Pos sign, const std::string& player);
    void save_as(Pos sign, const std::string& player, const Fields& fields);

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
