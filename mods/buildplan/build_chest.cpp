/*
 * Keeps the buildings that players can choose and the menu tree that leads to them, joined by the
 * building's key. Adding a plan only notes its path. `read_building` later gets the record from
 * the plan's file or from a generator, and stores it with its node count and preview.
 * `show_size_data` reads only what such a call has stored.
 */
#include "mods/buildplan/build_chest.h"

#include "engine/base/log.h"
#include "mods/buildplan/buildplan.h"

namespace hearthvale {

// Without a slash, `npos + 1` wraps around to 0 and the whole key is the name.
std::string plan_name(const std::string& key) { return key.substr(key.rfind('/') + 1); }

BuildChest::BuildChest(Engine& engine, BuildPlan& buildplan) : engine_(engine), buildplan_(buildplan) {
    add_entry({"main"});
    add_entry({"save a building"});
}

void BuildChest::add_building(const std::string& key, Building added) { building[key] = std::move(added); }

void BuildChest::add_entry(const std::vector<std::string>& path) {
    Menu* level = &menu;
    for (const std::string& entry : path) level = &(*level)[entry];
}

void BuildChest::add_plan(std::vector<std::string> menu_path, const std::string& key) {
    menu_path.push_back(key);
    add_entry(menu_path);
    // The folder keeps its last slash, so `vxp_path + scm` gives the key again.
    const std::string name = plan_name(key), folder = key.substr(0, key.size() - name.size());
    // The type "nn" stands for an unknown one.
    building.try_emplace(key, Building{.entry = {.scm = name, .vxp_path = folder, .typ = "nn"}});
}

const BuildChest::Building* BuildChest::read_building(const std::string& key) {
    constexpr Pos GENERATED_SIZE{11, 20, 14};
    constexpr int SEED = 2;
    const auto it = building.find(key);
    if (it == building.end()) return nullptr;
    Building& chosen = it->second;
    if (chosen.generator) {
        engine_.log.info("USING generator function...");
        chosen.record = chosen.generator(create_fake_vm(GENERATED_SIZE), SEED);
        buildplan_.find_beds(*chosen.record);
    } else if (chosen.record) {
        // Only plans from files are reused. One that couldn't be read has no record, so the next
        // call tries again.
        return &chosen;
    } else {
        chosen.record = buildplan_.analyze_file(chosen.entry);
    }
    if (!chosen.record) return nullptr;
    chosen.statistic = count_nodes(*chosen.record);
    chosen.preview = preview_image_create_views(*chosen.record);
    return &chosen;
}

std::string BuildChest::show_size_data(const std::string& key) const {
    const auto it = building.find(key);
    if (it == building.end() || !it->second.record) return {};
    const Pos size = it->second.record->plan.size;
    // Height is y but comes last in the label, so z is passed before it: {11, 20, 14} shows as "11
    // x 14 x 20".
    return fmt::format("label[0.3,9.6;{}]label[3.3,9.6;{}]label[0.3,9.9;{}]label[5.3,9.9;{} x {} x {}]",
                       translate("Selected building:"), escape_form(plan_name(key)),
                       translate("Size ( wide x length x height ):"), size.x, size.z, size.y);
}

}  // namespace hearthvale
