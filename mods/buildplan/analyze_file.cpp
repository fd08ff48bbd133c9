// Reads a plan's file and makes a record that is ready to be placed.
#include <algorithm>

#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/engine.h"
#include "mods/buildplan/buildplan.h"
#include "mods/buildplan/voxcopy_file.h"

namespace hearthvale {
namespace {

constexpr int DEEPEST = 20;  // the highest number of buried layers

// The last words of a plan's path may tell how the building lies. "house_1_90" has one buried layer, and was turned by
// 90 degrees when it was stored.
void read_name(const std::string& path, BuildingRecord& record) {
    std::vector<std::string> words = split(path, '_');
    std::erase(words, "");
    if (words.size() <= 2) return;
    const std::string& turn = words.back();
    if (turn != "0" && turn != "90" && turn != "180" && turn != "270") return;
    record.rotated = *parse_int(turn);
    const int depth = parse_int(words[words.size() - 2]).value_or(0);
    record.burried = depth >= 0 && depth <= DEEPEST ? depth : 0;
}

// Throws WorldError for a plan that is too large.
BuildingRecord from_nodes(const std::vector<TextNode>& nodes) {
    BuildingRecord record;
    Schematic& plan = record.plan;
    for (const TextNode& node : nodes) {
        plan.size = {std::max(plan.size.x, node.pos.x + 1), std::max(plan.size.y, node.pos.y + 1),
                     std::max(plan.size.z, node.pos.z + 1)};
        if (!node.name.empty()) record.name_index(node.name);
    }
    const Box box{{0, 0, 0}, plan.size - Pos{1, 1, 1}};
    if (box.volume() > Schematic::MOST_CELLS) throw WorldError("it claims to be larger than any plan may be");
    // Empty cells get an "air" of their own, apart from the air that the plan lists as nodes. Water may fill the empty
    // cells of a ship, but not the listed air.
    const auto empty = static_cast<std::uint16_t>(plan.names.size());
    plan.names.emplace_back("air");
    plan.cells.assign(box.volume(), {.name = empty});
    plan.layer_probability.assign(static_cast<std::size_t>(plan.size.y), Schematic::ALWAYS);
    for (const TextNode& node : nodes) {
        if (!node.meta.texts.empty() || !node.meta.inventory.empty()) record.metadata.push_back(node.meta);
        if (!node.name.empty() && box.contains(node.pos))
            plan.at(node.pos) = {.name = record.name_index(node.name),
                                 .param2 = static_cast<std::uint8_t>(node.param2)};
    }
    return record;
}

// Marks the empty cells of a ship that water reaches as cells to keep, so that the water stays around the hull and in
// open parts. It comes from the sides of the plan and from above.
void flood(BuildingRecord& record, std::uint16_t keep) {
    Schematic& plan = record.plan;
    const auto empty = record.empty_cell();
    std::vector<char> flooded(plan.cells.size());
    const auto wet = [&](Pos p) {
        return Box{{0, 0, 0}, plan.size - Pos{1, 1, 1}}.contains(p) && flooded[plan.index(p)];
    };
    const auto visit = [&](Pos p) {
        if (plan.at(p).name != empty) return;
        const bool border = p.x == 0 || p.z == 0 || p.x == plan.size.x - 1 || p.z == plan.size.z - 1;
        if (!border && !wet(p.above()) && !wet(p + Pos{1, 0, 0}) && !wet(p - Pos{1, 0, 0}) && !wet(p + Pos{0, 0, 1}) &&
            !wet(p - Pos{0, 0, 1}))
            return;
        plan.at(p) = {.name = keep};
        flooded[plan.index(p)] = true;
    };
    const int top = std::min(-record.yoff, plan.size.y - 1);
    for (int y = top; y >= 0; --y)
        for (int x = 0; x < plan.size.x; ++x)
            for (int z = 0; z < plan.size.z; ++z) visit({x, y, z});
    for (int y = top; y >= 0; --y)
        for (int z = plan.size.z - 1; z >= 0; --z)
            for (int x = plan.size.x - 1; x >= 0; --x) visit({x, y, z});
}

void prepare_for_water(BuildingRecord& record) {
    std::vector<std::string>& names = record.plan.names;
    const auto kept = std::find_if(names.rbegin(), names.rend(), [](const std::string& name) { return keeps(name); });
    const std::uint16_t keep =
        kept == names.rend() ? record.name_index("tw:ignore") : static_cast<std::uint16_t>(names.rend() - kept - 1);
    if (!record.entry.is_submerged) {
        flood(record, keep);
        return;
    }
    // All nodes around and inside a submerged wreck stay as they are. In a plan without "air", the cells of the first
    // name count as empty.
    const std::uint16_t empty = record.empty_cell().value_or(0);
    for (Schematic::Cell& cell : record.plan.cells)
        if (cell.name == empty) cell = {.name = keep};
}

}  // namespace

bool BuildPlan::is_bed(const std::string& node) const {
    return rest_[engine_.content.item(node)].on == Rest::On::bed_head;
}

void BuildPlan::find_beds(BuildingRecord& record) const {
    const Schematic& plan = record.plan;
    std::vector<char> beds;
    for (const std::string& name : plan.names) beds.push_back(is_bed(name));
    if (std::find(beds.begin(), beds.end(), 1) == beds.end()) return;
    for (int z = 0; z < plan.size.z; ++z)
        for (int y = 0; y < plan.size.y; ++y)
            for (int x = 0; x < plan.size.x; ++x)
                if (const auto& cell = plan.at({x, y, z}); beds[cell.name])
                    record.bed_list.push_back({{x, y, z}, cell.param2});
}

std::optional<BuildingRecord> BuildPlan::read_binary(const std::string& path) const {
    const auto data = save_restore.read_file(path + ".vxp");
    if (!data) return {};
    try {
        BuildingRecord record;
        record.plan = Schematic::parse(*data, path + ".vxp");
        const std::size_t names = record.plan.names.size();
        for (Schematic::Cell& cell : record.plan.cells)
            if (cell.name >= names) cell.name = record.name_index("air");
        read_name(path, record);
        return record;
    } catch (const WorldError& error) {
        engine_.log.error(std::string("[buildplan] ") + error.what());
        return {};
    }
}

std::optional<BuildingRecord> BuildPlan::read_text(const std::string& path, std::optional<Pos> origin) const {
    auto text = save_restore.read_file(path + ".vc");
    if (!text) text = save_restore.read_file(path + ".vcm");
    if (!text) return {};
    try {
        if (const auto nodes = load_schematic(*text, origin)) return from_nodes(*nodes);
        engine_.log.error("[buildplan] The plan " + path + " is damaged");
    } catch (const WorldError& error) {
        engine_.log.error("[buildplan] The plan " + path + " can't be read: " + error.what());
    }
    return {};
}

std::optional<BuildingRecord> BuildPlan::analyze_file(const BuildingEntry& entry, bool store_as_vxp) {
    const std::string path = entry.vxp_path + entry.scm;
    if (entry.scm.empty()) {
        engine_.log.error("[buildplan] ERROR: No file name given to analyze.");
        return {};
    }
    auto record = read_binary(path);
    if (!record) {
        record = read_text(path, entry.vc_origin);
        if (!record) {
            engine_.log.error("[buildplan] ERROR: Failed to import file \"" + escape_log(path) +
                              "\"[.vxp|.vc|.vcm|.schematic]");
            return {};
        }
        if (store_as_vxp && save_restore.write_plan(path, record->plan)) {
            engine_.log.info("SAVING " + path + ".vxp (converted from .vc).");
            if (auto stored = read_binary(path)) record = std::move(stored);
        }
    }
    if (record->plan.cells.empty()) return {};

    record->entry = entry;
    record->axis = entry.axis;
    record->orients = entry.orients;
    if (record->orients.empty()) {
        record->orients = {record->rotated / 90};
        if (record->rotated % 180 != 0) record->axis = 1;
    }
    record->yoff = entry.yoff.value_or(1 - record->burried);
    find_beds(*record);
    if (entry.is_submerged || (entry.is_ship && record->yoff < 0)) prepare_for_water(*record);
    for (std::string& name : record->plan.names)
        if (const auto renamed = replacements.after_read_file.find(name); renamed != replacements.after_read_file.end())
            name = renamed->second;
    return record;
}

}  // namespace hearthvale
