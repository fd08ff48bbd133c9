#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "mods/buildplan/building_record.h"
#include "mods/buildplan/preview.h"

namespace hearthvale {

class BuildPlan;
class Engine;

// The last part of a building's key: what players call it.
std::string plan_name(const std::string& key);

// The plans from which players choose what to build, and the menu in which they find them. A building's key is the path
// of its plan, as SaveRestore takes it.
class BuildChest {
public:
    BuildChest(Engine& engine, BuildPlan& buildplan);

    struct Building {
        BuildingEntry entry;
        // In place of a plan: fills a record of air, anew each time.
        std::function<BuildingRecord(BuildingRecord air, int seed)> generator;

        // Once somebody has chosen it.
        std::optional<BuildingRecord> record;
        Statistic statistic;
        Views preview;
    };
    std::map<std::string, Building> building;

    // A building stands below its name, alone under its key.
    struct Menu : std::map<std::string, Menu> {};
    Menu menu;

    // In the place of an older one of that key.
    void add_building(const std::string& key, Building added);
    void add_entry(const std::vector<std::string>& path);
    // A plan of which only its path is known, below its name in the menu. One that is known already stays what it is.
    void add_plan(std::vector<std::string> menu_path, const std::string& key);

    // Reads the plan when that hasn't been done yet; null, and a line in the log, when it doesn't read.
    const Building* read_building(const std::string& key);
    // Labels with its name and size; "" for one that hasn't been read.
    std::string show_size_data(const std::string& key) const;

    // ---- Plans that lie on the disk.

    // Those of this world, of the others beside it, of all packages, and those that are named in a list.
    void add_all_files();
    void add_files_from_path(const std::string& world);
    // A text with the path of a plan's file in each line.
    void add_files_to_menu(const std::string& list);

private:
    void add_file(const std::string& folder, const std::string& file, std::vector<std::string> path);
    void add_files_of_packages();

    Engine& engine_;
    BuildPlan& buildplan_;
};

}  // namespace hearthvale
