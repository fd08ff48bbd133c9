// Buildings in the loaded world: placed at once, or set up for players to build.
#include "engine/base/log.h"
#include "engine/terrain/terrain.h"
#include "engine/world/map.h"
#include "mods/buildplan/placing.h"

namespace hearthvale {
namespace {

constexpr int NEEDED_SLOTS = 48;

Value triple(int height, Node node) {
    Value list = Value::list();
    for (const int n : {height, int{node.id}, int{node.param2}}) list.push(n);
    return list;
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
    building->yoff = 0;  // `start` says where it stands
    building->axis = how.axis;
    const Orientation orientation(how.rotate / 90, how.mirror, how.axis);
    const Pos size = orientation.size_of(building->plan.size);
    if (end && (end->x != start.x + size.x - 1 || end->z != start.z + size.z - 1))
        return "Size information about this building differs. Cannot place building.";

    Plot plot;
    plot.pos = start;
    plot.bsizex = size.x;
    plot.bsizez = size.z;
    plot.brotate = how.rotate / 90;
    plot.mirror = how.mirror;
    // Markers that say where to dig may stand above the building.
    const Box area{start, start + size - Pos{1, how.scaffolding_only ? 0 : 1, 1}};
    if (!in_world(area.min) || !in_world(area.max)) return "The building would lie outside the world.";
    engine_.terrain.emerge(area);
    VoxelBuffer buffer(engine_.map, area);
    const ReplacementTable table = replacements.get_replacement_table(replaced);
    Placing placing(*this, engine_.content, buffer, area, table, replacements.get_cid_table(table));

    if (how.scaffolding_only) {
        const Scaffolding scaffolding = placing.generate_scaffolding(plot, *building);
        clear_replaced(buffer);
        engine_.map.write(buffer);
        write_scaffolding(scaffolding, how.plotmarker_pos);
        return {};
    }
    ExtraCalls calls;
    placing.generate_building(plot, *building, how.keep_ground, calls);
    clear_replaced(buffer);
    engine_.map.write(buffer);
    spare_used(calls);
    call_on_construct(calls);
    call_door_setup(calls);

    std::vector<MetaEntry> entries = building->metadata;
    if (entries.empty())
        if (const auto text = save_restore.read_file(path + ".meta"))
            if (const auto data = Value::parse(*text)) from_value(*data, entries);
    restore_meta(entries, area, orientation);
    return {};
}

// A node that gives way to another one takes its metadata and its timer with it.
void BuildPlan::clear_replaced(const VoxelBuffer& buffer) const {
    buffer.area().for_each([&](Pos pos) {
        if (engine_.map.get(pos).id == buffer.get(pos).id) return;
        clear_meta({pos, pos});
        engine_.map.stop_timer(pos);
    });
}

// ---- Metadata

bool BuildPlan::create_schematic_with_meta(Box box, const std::string& name) {
    if (name.empty() || name == ".." || name.find('/') != std::string::npos) return false;
    const Schematic plan = Schematic::of(engine_.map, engine_.content, box);
    if (!save_restore.write_plan("schems/" + name, plan)) return false;
    save_meta(box, name);
    return true;
}

void BuildPlan::save_meta(Box box, const std::string& name) {
    std::vector<MetaEntry> entries;
    for (const Pos pos : engine_.map.with_meta(box)) {
        const NodeMeta& meta = *engine_.map.find_meta(pos);
        MetaEntry& entry = entries.emplace_back();
        entry.pos = pos - box.min;
        for (const auto& [key, text] : meta.texts()) entry.texts[key] = text;
        for (const auto& [list, stacks] : meta.inventory().lists())
            for (const ItemStack& stack : stacks) entry.inventory[list].push_back(stack.empty() ? "" : stack.to_text());
    }
    const std::string file = "schems/" + name + ".meta";
    if (entries.empty())
        engine_.files.remove(file);  // an older plan's
    else
        save_restore.save_data(file, to_value(entries));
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
        clear_meta({pos, pos});
        NodeMeta& meta = engine_.map.meta(pos);
        for (const auto& [key, text] : entry.texts) meta.set(key, text);
        for (const auto& [list, items] : entry.inventory) meta.inventory().set_list(list, {items.begin(), items.end()});
    }
}

// ---- Scaffolding

void BuildPlan::setup_scaffolding(Pos pos, Node wanted) const {
    const std::string& name = engine_.content.name(wanted.id);
    const std::string* drop = substitutes.item_dropped(name);
    const std::string& description = engine_.content.item(drop != nullptr ? *drop : name).description;
    NodeMeta& meta = engine_.map.meta(pos);
    meta.set("node_wanted", name);
    meta.set("param2_wanted", wanted.param2);
    meta.set("infotext", "Needed: " + (description.empty() ? "- ? -" : description));
}

void BuildPlan::write_scaffolding(const Scaffolding& scaffolding, std::optional<Pos> project) const {
    for (const auto& [pos, wanted] : scaffolding.supports) setup_scaffolding(pos, wanted);
    int to_dig = 0;
    for (const auto& [pos, dig_down, what_where] : scaffolding.digs) {
        clear_meta({pos, pos});
        Value below = Value::list();
        for (const auto& [height, wanted] : what_where) below.push(triple(height, wanted));
        NodeMeta& meta = engine_.map.meta(pos);
        const std::string depth = std::to_string(dig_down);
        meta.set("infotext", dig_down > 1 ? "Dig " + depth + " blocks down here." : "Dig the block below.");
        meta.set("dig_down", depth);
        meta.set("node_wanted_down_there", below.serialize());
        if (project) meta.set("chest_pos", position_text(*project));
        to_dig += dig_down;
    }
    if (!project) return;

    std::map<std::string, int> needed;
    for (const auto& [id, count] : scaffolding.missing)
        needed[substitutes.get_what_player_can_provide(engine_.content.name(id))] += count;
    needed.erase("");
    Inventory::List list(NEEDED_SLOTS);
    int to_place = 0;
    auto slot = list.begin();
    for (const auto& [item, count] : needed) {
        if (slot == list.end() - 1) break;  // the last one is never used
        *slot++ = ItemStack(item, count);
        to_place += count;
    }
    NodeMeta& meta = engine_.map.meta(*project);
    meta.set("nodes_to_dig", to_dig);
    meta.set("nodes_to_place", to_place);
    meta.inventory().set_list("needed", std::move(list));
}

}  // namespace hearthvale
