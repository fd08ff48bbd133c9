// Places buildings in the loaded world, and makes plans of what stands there.
#include <algorithm>

#include "engine/terrain/terrain.h"
#include "engine/world/map.h"
#include "mods/buildplan/placing.h"
#include "mods/farming/farming.h"

namespace hearthvale {
namespace {

// No plan contains scaffolding. Plot markers and construction signs refer to the place where they stand, so plans of
// buildings leave them out too.
bool is_left_out(const std::string& node, BuildPlan::Content content) {
    const bool of_place = node == "townweave:plotmarker" || node == "buildplan:build";
    return is_scaffolding(node) || (of_place && content == BuildPlan::Content::building);
}

// Metadata that is only true of one particular node, such as its owner and the sound that it is playing.
constexpr std::string_view OF_ONE_NODE[] = {"owner",        "doors_owner", "village_id", "plot_nr",     "bed_nr",
                                            "workplace_nr", "lives_at",    "hwnd",       "sound_handle"};

// Metadata with which villagers mark the beds, furniture and workplaces that they use.
constexpr const char* OF_VILLAGERS[] = {"folkmind:owner", "folkmind:used", "work_data"};

// Returns the metadata for a copy of the node, without OF_VILLAGERS and OF_ONE_NODE. If any of the latter was there,
// the texts that players read are removed too, since they may contain the owner's name, and also if such a text is all
// that there is.
MetaEntry copied(MetaEntry entry) {
    for (const char* mark : OF_VILLAGERS) entry.texts.erase(mark);
    const bool of_one =
        std::erase_if(entry.texts, [](const auto& text) {
            return std::find(std::begin(OF_ONE_NODE), std::end(OF_ONE_NODE), text.first) != std::end(OF_ONE_NODE);
        }) > 0;
    if (of_one || (entry.texts.size() == 1 && entry.inventory.empty()))
        for (const char* shown : {"infotext", "formspec", "public"}) entry.texts.erase(shown);
    return entry;
}

// Whether players can take something out of a node. A construction sign only shows what its project needs, and the
// bucket that hangs in a well isn't in its inventory.
bool holds_something(const std::string& node, const NodeMeta& meta) {
    return node != "buildplan:build" && !(meta.inventory().empty() && meta.text("bucket").empty());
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
    const ReplacementTable table = replacements.get_replacement_table(replaced);
    if (how.scaffolding_only) {
        scaffolding.set_up({std::move(*building), plot, table, how.keep_ground, how.exact, how.plotmarker_pos}, area,
                           how.finished);
        return {};
    }

    engine_.terrain.emerge(area);
    VoxelBuffer buffer(engine_.map, area);
    ExtraCalls calls;
    Placing(*this, engine_.content, buffer, area, table, replacements.get_cid_table(table))
        .generate_building(plot, *building, how.keep_ground, calls);
    const std::vector<Pos> built = write(buffer);
    spare_used(calls);
    call_on_construct(calls);
    call_door_setup(calls);
    for (const Pos pos : built) complete(pos, how.builder);

    std::vector<MetaEntry> entries = building->metadata.empty() ? read_meta(path) : building->metadata;
    for (MetaEntry& entry : entries) entry = copied(std::move(entry));
    restore_meta(entries, building->plan, start, orientation);
    return {};
}

std::vector<Pos> BuildPlan::write(const VoxelBuffer& buffer) const {
    std::vector<Pos> changed;
    buffer.area().for_each([&](Pos pos) {
        if (engine_.map.get(pos).id == buffer.get(pos).id) return;
        changed.push_back(pos);
        clear_meta(pos);
        engine_.map.stop_timer(pos);
    });
    engine_.map.write(buffer);
    return changed;
}

void BuildPlan::complete(Pos pos, Actor builder, const ItemStack& item) const {
    const Node planned = engine_.map.get(pos);
    const ItemDef& def = engine_.content.node(planned.id);
    if (builder && def.after_place_node) {
        def.after_place_node(pos, builder, item, Pointed::node(pos, pos));
        // `after_place_node` may have turned the node, so the planned one is restored. Leaves keep the `param2` that
        // marks them as placed by a player.
        const bool is_marked = def.paramtype2 == ParamType2::none && engine_.map.get(pos).id == planned.id;
        if (!is_marked && !(engine_.map.get(pos) == planned)) engine_.map.swap(pos, planned);
    }
    if (!farming_.next_plant[def].empty()) farming_.tick(pos);
}

// ---- Metadata

bool BuildPlan::create_schematic_with_meta(Box box, const std::string& name, Content content) {
    if (name.empty() || name == ".." || name.find('/') != std::string::npos) return false;
    if (box.volume() <= Schematic::MOST_CELLS) engine_.terrain.emerge(box);
    Schematic plan = Schematic::of(engine_.map, engine_.content, box);
    for (std::string& node : plan.names)
        if (is_left_out(node, content)) node = "air";
    if (!save_restore.write_plan("schems/" + name, plan)) return false;
    save_meta(box, name, content);
    return true;
}

void BuildPlan::save_meta(Box box, const std::string& name, Content content) {
    std::vector<MetaEntry> entries;
    box.for_each([&](Pos pos) {
        const NodeMeta* meta = engine_.map.find_meta(pos);
        const auto timer = engine_.map.timer_left(pos);
        if ((meta == nullptr && !timer) || is_left_out(engine_.map.name(pos), content)) return;
        MetaEntry entry{.pos = pos - box.min, .timer = timer};
        if (meta != nullptr) {
            for (const auto& [key, text] : meta->texts()) entry.texts[key] = text;
            for (const auto& [list, stacks] : meta->inventory().lists())
                for (const ItemStack& stack : stacks)
                    entry.inventory[list].push_back(stack.empty() ? "" : stack.to_text());
        }
        entries.push_back(content == Content::land ? std::move(entry) : copied(std::move(entry)));
    });
    const std::string file = "schems/" + name + ".meta";
    if (entries.empty())
        engine_.files.remove(file);  // left by an older plan of that name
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
    for (const Pos pos : engine_.map.with_meta(box)) clear_meta(pos);
}

void BuildPlan::clear_meta(Pos pos) const {
    if (engine_.map.find_meta(pos) == nullptr) return;
    NodeMeta& meta = engine_.map.meta(pos);
    meta = NodeMeta(engine_.content);
    meta.set_changed(true);
}

void BuildPlan::restore_meta(const std::vector<MetaEntry>& entries, const Schematic& plan, Pos corner,
                             Orientation orientation) const {
    const Box cells{{0, 0, 0}, plan.size - Pos{1, 1, 1}};
    for (const MetaEntry& entry : entries) {
        if (!cells.contains(entry.pos)) continue;
        const Pos pos = corner + orientation.place_of(entry.pos, plan.size);
        const std::string &planned = plan.names[plan.at(entry.pos).name], &there = engine_.map.name(pos);
        const ItemDef* const own = replacements.node_defined(planned);
        if (there != planned && (own == nullptr || there != own->name)) continue;
        if (entry.timer) engine_.map.start_timer(pos, *entry.timer);
        NodeMeta& meta = engine_.map.meta(pos);
        for (const auto& [key, text] : entry.texts) meta.set(key, text);
        for (const auto& [list, items] : entry.inventory) meta.inventory().set_list(list, {items.begin(), items.end()});
    }
}

std::string BuildPlan::find_loss(Box box, const Matters& node, const Matters& contents) const {
    const Map& map = engine_.map;
    engine_.terrain.emerge(box);
    for (const Pos pos : map.with_meta(box)) {
        const NodeMeta& meta = *map.find_meta(pos);
        const std::string& owner = meta.text(meta.text("owner").empty() ? "doors_owner" : "owner");
        const char* loss = nullptr;
        if (!owner.empty() && node(pos, owner))
            loss = "@1 at @2 belongs to @3.";
        else if (holds_something(map.name(pos), meta) && contents(pos, owner))
            loss = "Something is kept in @1 at @2. Take it out first.";
        if (loss != nullptr) return translate(loss, {map.def(pos).description, position_text(pos), owner});
    }
    return {};
}

}  // namespace hearthvale
