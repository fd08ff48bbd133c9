/*
 * Registers the buildings of villages, gives them lasting numbers and picks one at random by
 * weight. The constructor loads the saved ids, add_building then stores each building's record and
 * dwelling under its number, and init_weights builds the tables that at_weight searches. The order
 * matters: a building added after init_weights isn't drawn until that runs again. Records live in
 * the shared BuildPlan, while dwellings and shares are kept here.
 */
#include "mods/townweave/buildings.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <set>

#include "engine/base/errors.h"

namespace hearthvale {

namespace {

constexpr const char* NUMBERS_FILE = "townweave_all_buildings_list.data";

}  // namespace

// ---- Ways

PathInfo PathInfo::read(const std::filesystem::path& file) {
    std::ifstream in(file, std::ios::binary);
    const auto value = Value::parse(std::string(std::istreambuf_iterator<char>(in), {}));
    // A file that didn't open gives an empty string to parse, so the stream is checked here as
    // well as the value.
    if (!in || !value || !value->is_table()) throw LoadError("The ways through buildings don't read: " + file.string());
    PathInfo paths;
    from_value(*value, static_cast<PathInfo::map&>(paths));
    return paths;
}

Dwelling analyze_building_for_mobs(const std::string& short_file_name, const PathInfo& path_info) {
    using Place = std::vector<int>;
    // A way counts only if its first place holds at least x, y and z; others are skipped, so a
    // dwelling may have fewer beds than the data has ways.
    const auto known = [](const std::vector<Place>& path) { return !path.empty() && path.front().size() >= 3; };

    Dwelling dwelling;
    // Calls `add` for each bed or workplace from which a path leads to the first front door. `param2_at` is the index
    // at which the first place of a path holds the `param2` of the bed or workplace.
    const auto read = [&](const std::string& key, std::size_t param2_at, auto&& add) {
        const auto doors = path_info.find(key);
        if (doors == path_info.end() || doors->second.empty()) return;
        const auto& paths = doors->second.front();
        // The last way leads outside and isn't a bed's. Writing `i + 1 <` also keeps an empty list
        // from wrapping around below zero.
        for (std::size_t i = 0; i + 1 < paths.size(); ++i)
            if (known(paths[i])) {
                const Place& from = paths[i].front();
                add(BuildingRecord::Bed{PathInfo::cell(from), from.size() > param2_at ? from[param2_at] : 0}, paths[i]);
            }
        // Beds are read first, so the workplace data supplies the front doors only when the bed
        // data gave none.
        if (!dwelling.front_door_list.empty()) return;
        for (const auto& door : doors->second)
            if (!door.empty() && known(door.front()))
                dwelling.front_door_list.push_back(PathInfo::cell(door.front().back()));
    };
    // A bed place {3, 2, 5, 0, 1} gives cell (2, 1, 4) and `param2` 1; a shorter place gives
    // `param2` 0. Both lists grow together, so an index means the same bed in each.
    read(short_file_name, 4, [&](const BuildingRecord::Bed& bed, const std::vector<Place>& path) {
        dwelling.bed_list.push_back(bed);
        dwelling.stand_next_to_bed_list.push_back(path.size() > 1 ? std::optional(PathInfo::cell(path[1]))
                                                                  : std::nullopt);
    });
    read(short_file_name + "|WORKPLACE", 3, [&](const BuildingRecord::Bed& workplace, const std::vector<Place>&) {
        dwelling.workplace_list.push_back(workplace);
    });
    return dwelling;
}

// ---- Buildings

Buildings::Buildings(BuildPlan& buildplan, VillageTypes& types, const VillageLog& log, PathInfo path_info)
    : path_info(std::move(path_info)), buildplan_(buildplan), types_(types), log_(log) {
    from_value(buildplan.save_restore.restore_data(NUMBERS_FILE), all_buildings_list_);
}

bool Buildings::add_building(const BuildingEntry& entry) {
    const auto skip = [&](DebugLevel level, const char* why) {
        log_.print(level, "SKIPPING " + entry.scm + " due to " + why);
        return false;
    };
    if (entry.weight.empty()) return skip(DEBUG_LEVEL_WARNING, "missing weight information.");
    if (std::none_of(entry.weight.begin(), entry.weight.end(), [&](const auto& weight) {
            return weight.first != "single" && types_.find(weight.first) != nullptr;
        }))
        return skip(DEBUG_LEVEL_INFO, "village type not supported.");
    auto record = buildplan_.analyze_file(entry, true);
    if (!record) return skip(DEBUG_LEVEL_WARNING, "import failure.");

    Dwelling dwelling = analyze_building_for_mobs(entry.vxp_path + entry.scm, path_info);
    record->bed_list = dwelling.bed_list;
    const Pos size = record->plan.size;
    // Numbers are given out only after all checks, so a refused building takes none. The size has
    // to be read before the record is moved away.
    const int number = number_of(std::to_string(size.x) + "x" + std::to_string(size.z) + "_" + entry.scm);
    buildplan_.buildings[number] = std::move(*record);
    dwellings_[number] = std::move(dwelling);
    add_to_menu(entry);

    for (VillageType& type : types_.all()) {
        const double weight = entry.weight.of(type.name);
        if (weight <= 0) continue;
        // The list holds running totals: weights 1 and then 0.25 are stored as 1 and 1.25.
        const double before = type.max_weight_list.empty() ? 0 : type.max_weight_list.back();
        type.building_list.push_back(number);
        type.max_weight_list.push_back(before + weight);
    }
    return true;
}

// Adds the building to the menu of the build chest, under its own type and, unless that is "empty", under all village
// types to which it belongs.
void Buildings::add_to_menu(const BuildingEntry& entry) {
    const std::string key = entry.vxp_path + entry.scm;
    buildplan_.build_chest.add_building(key, {.entry = entry});
    // The set drops doubles: `charachoal_kiln` has "charachoal" both as its own type and as a
    // village type, yet gets one menu entry there.
    std::set<std::string> types{entry.typ};
    if (entry.typ != "empty")
        for (const auto& [type, weight] : entry.weight)
            if (type != "single") types.insert(type);
    for (const std::string& type : types) buildplan_.build_chest.add_entry({"main", "townweave", type, entry.scm, key});
}

int Buildings::number_of(const std::string& id) {
    auto known = std::find(all_buildings_list_.begin(), all_buildings_list_.end(), id);
    if (known == all_buildings_list_.end()) {
        // New ids go only to the end and none is removed, which keeps older numbers valid. The
        // list is saved at once, before the number is used.
        known = all_buildings_list_.insert(known, id);
        buildplan_.save_restore.save_data(NUMBERS_FILE, to_value(all_buildings_list_));
    }
    return static_cast<int>(known - all_buildings_list_.begin()) + 1;
}

const BuildingRecord* Buildings::find(int number) const {
    const auto it = buildplan_.buildings.find(number);
    return it == buildplan_.buildings.end() ? nullptr : &it->second;
}

const Dwelling& Buildings::dwelling(int number) const {
    static const Dwelling nobody;
    const auto it = dwellings_.find(number);
    return it == dwellings_.end() ? nobody : it->second;
}

// ---- Choosing a building

void Buildings::init_weights() {
    // These three names get shares even if no village type of that name can form villages.
    std::vector<std::string> names{"single", "fields", "tower"};
    village_types_.clear();
    for (const VillageType& type : types_.all())
        if (!type.only_single && !type.building_list.empty()) village_types_.push_back(type.name);
    names.insert(names.end(), village_types_.begin(), village_types_.end());

    shares_.clear();
    for (const std::string& name : names) {
        std::vector<Share> shares;
        double total = 0;
        for (const auto& [number, record] : buildplan_.buildings)
            if (const double weight = record.entry.weight.of(name); weight > 0)
                shares.push_back({total += weight, number});
        // Scales the running totals to end at WEIGHTS. Weights 3, 2 and 1 give 3, 5 and 6, which
        // become 1500, 2500 and 3000, so at_weight picks the first building for 1 to 1500 and the
        // second from 1501. With no shares the loop doesn't run, and nothing is divided by a zero
        // total.
        for (Share& share : shares) share.max_weight *= WEIGHTS / total;
        if (!shares.empty()) shares_[name] = std::move(shares);
    }
    log_.print(DEBUG_LEVEL_NORMAL,
               "Will create villages of the following types : " + to_value(village_types_).serialize());
}

std::optional<int> Buildings::at_weight(const std::string& village_type, int weight) const {
    const auto shares = shares_.find(village_type);
    // Empty lists are never stored, so back() below always has an element.
    if (shares == shares_.end()) return {};
    for (const Share& share : shares->second)
        if (share.max_weight >= weight) return share.building;
    return shares->second.back().building;  // rounding may leave the last `max_weight` a little below WEIGHTS
}

}  // namespace hearthvale
