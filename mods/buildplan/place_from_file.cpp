// Buildings in the loaded world, and plans made of them.
#include "engine/base/log.h"
#include "engine/terrain/terrain.h"
#include "engine/world/map.h"
#include "mods/buildplan/placing.h"

namespace hearthvale {
namespace {

// What only stands there until a building is finished.
bool is_scaffolding(const std::string& node) {
    return node == "buildplan:support_setup" || node == "buildplan:dig_here";
}

}  // namespace
std::string BuildPlan::place_building_from_file_or_cache(Pos start, std::optional<Pos> end, const std::string& path,
                                                         const ReplacementList& replaced, const Placement& how,
                                                         const BuildingRecord* known) {
    if (path.empty()) return "No file name given. Cannot find the schematic.";
    std::optional<BuildingRecord> building;
    if (known != nullptr)
        building = *known;
    else
        building = analyze_file({.scm = path});
    if (!building) return "Failed to import schematic. Only .vxp and .vc are supported!";
    building->yoff = -how.burried;
    building->axis = how.axis;
    const Orientation orientation(how.rotate / 90, how.mirror, how.axis);
    const Pos size = orientation.size_of(building->plan.size);
    if (end && (end->x != start.x + size.x - 1 || end->z != start.z + size.z - 1))
        return "Size information about this building differs. Cannot place building.";

    Plot plot;
    plot.pos = start.above(how.burried);
    plot.bsizex = size.x;
    plot.bsizez = size.z;
    plot.brotate = how.rotate / 90;
    plot.mirror = how.mirror;
    Box area{start, start + size - Pos{1, 1, 1}};
    if (!in_world(area.min) || !in_world(area.max)) return "The building would lie outside the world.";
    engine_.terrain.emerge(area);
    if (how.scaffolding_only) area.max.y = clear_markers_above(area, how.plotmarker_pos);
    VoxelBuffer buffer(engine_.map, area);
    const ReplacementTable table = replacements.get_replacement_table(replaced);
    Placing placing(*this, engine_.content, buffer, area, table, replacements.get_cid_table(table));

    if (how.scaffolding_only) {
        const Scaffolding scaffolding = placing.generate_scaffolding(plot, *building, how.keep_ground, how.exact);
        write(buffer);
        write_scaffolding(scaffolding, how.plotmarker_pos);
        return {};
    }
    ExtraCalls calls;
    placing.generate_building(plot, *building, how.keep_ground, calls);
    write(buffer);
    spare_used(calls);
    call_on_construct(calls);
    call_door_setup(calls);

    restore_meta(building->metadata.empty() ? read_meta(path) : building->metadata, area, orientation);
    return {};
}

void BuildPlan::write(const VoxelBuffer& buffer) const {
    buffer.area().for_each([&](Pos pos) {
        if (engine_.map.get(pos).id == buffer.get(pos).id) return;
        clear_meta({pos, pos});
        engine_.map.stop_timer(pos);
    });
    engine_.map.write(buffer);
}

// ---- Metadata

bool BuildPlan::create_schematic_with_meta(Box box, const std::string& name) {
    if (name.empty() || name == ".." || name.find('/') != std::string::npos) return false;
    Schematic plan = Schematic::of(engine_.map, engine_.content, box);
    for (std::string& node : plan.names)
        if (is_scaffolding(node)) node = "air";
    if (!save_restore.write_plan("schems/" + name, plan)) return false;
    save_meta(box, name);
    return true;
}

void BuildPlan::save_meta(Box box, const std::string& name) {
    std::vector<MetaEntry> entries;
    box.for_each([&](Pos pos) {
        const NodeMeta* meta = engine_.map.find_meta(pos);
        const auto timer = engine_.map.timer_left(pos);
        if ((meta == nullptr && !timer) || is_scaffolding(engine_.map.name(pos))) return;
        MetaEntry& entry = entries.emplace_back(MetaEntry{.pos = pos - box.min, .timer = timer});
        if (meta == nullptr) return;
        for (const auto& [key, text] : meta->texts()) entry.texts[key] = text;
        for (const auto& [list, stacks] : meta->inventory().lists())
            for (const ItemStack& stack : stacks) entry.inventory[list].push_back(stack.empty() ? "" : stack.to_text());
    });
    const std::string file = "schems/" + name + ".meta";
    if (entries.empty())
        engine_.files.remove(file);  // an older plan's
    else
        save_restore.save_data(file, to_value(entries));
}

std::vector<MetaEntry> BuildPlan::read_meta(const std::string& path) const {
    std::vector<MetaEntry> entries;
    if (const auto text = save_restore.read_file(path + ".meta"))
        if (const auto data = Value::parse(*text)) from_value(*data, entries);
    return entries;
}

void BuildPlan::clear_meta(Box box) const {
    for (const Pos pos : engine_.map.with_meta(box)) {
        NodeMeta& meta = engine_.map.meta(pos);
        meta = NodeMeta(engine_.content);
        meta.set_changed(true);
    }
}

void BuildPlan::restore_meta(const std::vector<MetaEntry>& entries, Box box, Orientation orientation) const {
    const Pos plan = orientation.size_of(box.size());  // turned back
    for (const MetaEntry& entry : entries) {
        const Pos pos = box.min + orientation.place_of(entry.pos, plan);
        if (!box.contains(pos)) continue;
        if (entry.timer) engine_.map.start_timer(pos, *entry.timer);
        clear_meta({pos, pos});
        NodeMeta& meta = engine_.map.meta(pos);
        for (const auto& [key, text] : entry.texts) meta.set(key, text);
        for (const auto& [list, items] : entry.inventory) meta.inventory().set_list(list, {items.begin(), items.end()});
    }
}

}  // namespace hearthvale
