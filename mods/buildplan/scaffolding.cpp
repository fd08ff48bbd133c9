// Sets up and takes away the scaffolding of buildings that players make by hand.
#include "engine/base/jobs.h"
#include "engine/terrain/terrain.h"
#include "engine/world/map.h"
#include "mods/buildplan/placing.h"

namespace hearthvale {
namespace {

// Setting up and taking away scaffolding share one path: do_in_parts stores a task in tasks_, does
// its first part at once and leaves the rest to queued jobs, one part at a time. A part of a
// set-up loads the terrain, clears the project's old markers, lets Placing work out the difference
// from the plan, writes the nodes and then their metadata. The Site stays with its task, so the
// counts of needed items run on from part to part. The texts written here are what the click
// handlers of the scaffolding read later.
constexpr int NEEDED_SLOTS = 48;
// An upper bound for the nodes of one part, unless a single slice is already larger than that.
constexpr std::size_t NODES_A_STEP = 15'000;
// Metadata of a project while only a part of its scaffolding has been set up or taken away. It stays if the game is
// killed meanwhile, until the project is brought up to date.
constexpr const char* INCOMPLETE = "scaffolding_incomplete";

// The order height, id, param2 is the stored format of a marker's column. wanted_below reads it
// back by position, so both have to change together.
Value triple(int height, Node node) {
    Value list = Value::list();
    for (const int n : {height, int{node.id}, int{node.param2}}) list.push(n);
    return list;
}

// Markers are written and later looked up with this same text, so a project's markers are found by
// comparing strings.
std::string place_text(std::optional<Pos> pos) { return pos ? position_text(*pos) : ""; }

}  // namespace

Scaffolding::Scaffolding(Engine& engine, const BuildPlan& buildplan, const Farming& farming)
    : engine_(engine), buildplan_(buildplan), farming_(farming) {
    register_nodes();
    // Finishes the remaining parts at once, so that no building stays half done when the game
    // stops. The map is asked again after each part, so work that a `finished` callback starts is
    // done as well.
    engine.on_stop.add([this] {
        while (!tasks_.empty()) do_next_part(tasks_.begin()->first);
    });
}

void Scaffolding::do_in_parts(Task task) {
    const Pos corner = task.left.min;
    // A task that starts at the same corner is replaced. Its queued job then finds its weak
    // pointer expired and does nothing, and its `finished` isn't called.
    tasks_[corner] = std::make_shared<Task>(std::move(task));
    do_next_part(corner);
}

void Scaffolding::do_next_part(Pos corner) {
    // This copy keeps the task alive after its entry is erased below, while `finished` is still
    // being called.
    const std::shared_ptr<Task> task = tasks_.at(corner);
    Box& left = task->left;
    const Pos size = left.size();
    // The cut runs across the longer horizontal side, chosen anew for each part. Height is not
    // divided, because the markers above a part are looked for from its top.
    int Pos::*const along = size.x >= size.z ? &Pos::x : &Pos::z;
    // The number of slices that fit into one step. A box of 40 x 20 x 30 has 24,000 nodes, so
    // 15,000 * 40 / 24,000 gives 25 slices of 600 nodes. The other 15 slices follow in the next
    // step.
    const std::size_t slices = NODES_A_STEP * static_cast<std::size_t>(size.*along) / left.volume();
    Box part = left;
    part.max.*along = std::min(part.max.*along, part.min.*along + std::max(1, static_cast<int>(slices)) - 1);
    left.min.*along = part.max.*along + 1;

    task->do_part(part);
    // Written after each part, so the mark is there between two steps and is cleared with the last
    // part.
    if (task->project) engine_.map.meta(*task->project).set(INCOMPLETE, left.empty() ? "" : "1");
    if (left.empty()) {
        // The entry goes before the callback runs, so that `finished` can start new work at the
        // same corner without losing it.
        tasks_.erase(corner);
        if (task->finished) task->finished();
        return;
    }
    // The job holds the task weakly. If the task was finished early or replaced in the meantime,
    // the corner may be gone from tasks_ or belong to other work.
    engine_.jobs.after(0, [this, corner, still = std::weak_ptr(task)] {
        if (!still.expired()) do_next_part(corner);
    });
}

void Scaffolding::set_up(Site site, Box box, std::function<void()> finished) {
    const std::optional<Pos> project = site.project;
    // The owner comes from the project's metadata and replaces whatever the caller had put into
    // the site.
    if (project) site.owner = engine_.map.meta(*project).text("owner");
    // The function owns the site and is mutable, so needed and to_dig add up over the parts.
    do_in_parts({box, project, [this, site = std::move(site)](Box part) mutable { set_up_part(site, part); },
                 std::move(finished)});
}

void Scaffolding::set_up_part(Site& site, Box part) const {
    engine_.terrain.emerge(part);
    // The part grows upwards to where new markers may have to stand, so the buffer made next has
    // room for them.
    part.max.y = clear_markers_above(part, site.project);
    VoxelBuffer buffer(engine_.map, part);
    Placing placing(buildplan_, engine_.content, buffer, part, site.replacements,
                    buildplan_.replacements.get_cid_table(site.replacements));
    const HandWork work = placing.generate_scaffolding(site.plot, site.building, site.keep_ground, site.exact);
    buildplan_.write(buffer);
    write_nodes(work, site);
    if (site.project) write_needed(site, work);
}

std::vector<Pos> Scaffolding::markers_above(Box building, std::optional<Pos> project) const {
    Map& map = engine_.map;
    const int last = std::min(building.max.y + HIGHEST_MARKER, WORLD_LIMIT);
    const Box above{{building.min.x, building.max.y + 1, building.min.z}, {building.max.x, last, building.max.z}};
    for_each_block(above, [&](BlockPos at) { map.load(at); });  // its map blocks may have left memory meanwhile
    std::vector<Pos> markers = map.find_in(above, {"buildplan:dig_here"});
    // Markers of a neighbouring building can stand in the same space, so those of another project
    // are left alone.
    std::erase_if(markers, [&](Pos pos) {
        const NodeMeta* meta = map.find_meta(pos);
        return meta == nullptr || meta->text("chest_pos") != place_text(project);
    });
    return markers;
}

int Scaffolding::clear_markers_above(Box building, std::optional<Pos> project) const {
    Map& map = engine_.map;
    // The old markers must go first. They aren't air, so the search below would take them for
    // cover and end too high.
    for (const Pos pos : markers_above(building, project)) map.remove(pos);
    const int first = building.max.y + 1, last = std::min(building.max.y + HIGHEST_MARKER, WORLD_LIMIT);
    int top = std::min(first, last);
    // With the building's top at 30 and a column filled from 31 to 33, the search in that column
    // ends at 34. The highest result of the columns counts, and the world limit or HIGHEST_MARKER
    // stops the search at the latest.
    Box{{building.min.x, first, building.min.z}, {building.max.x, first, building.max.z}}.for_each([&](Pos pos) {
        for (; pos.y < last; ++pos.y) {
            if (!map.loaded(pos)) engine_.terrain.emerge({pos, pos});
            if (map.get(pos).id == AIR) break;
        }
        top = std::max(top, pos.y);
    });
    return top;
}

std::vector<Pos> Scaffolding::nodes_in(Box box, Pos project) const {
    engine_.terrain.emerge(box);
    std::vector<Pos> all = markers_above(box, project);
    // Inside the box the project isn't compared: supports and markers found there count whoever
    // they belong to.
    const std::vector<Pos> inside = engine_.map.find_in(box, {"buildplan:dig_here", "buildplan:support_setup"});
    all.insert(all.end(), inside.begin(), inside.end());
    return all;
}

bool Scaffolding::stands_in(Box box, Pos project) const {
    const NodeMeta* const meta = engine_.map.find_meta(project);
    // The mark is tested first, because between two steps the box may hold no scaffolding although
    // the work isn't done. It also spares loading the box.
    return (meta != nullptr && !meta->text(INCOMPLETE).empty()) || !nodes_in(box, project).empty();
}

void Scaffolding::remove(Box box, Pos project) {
    // This does the first part and files the rest under box.min, which the loop then works off
    // without waiting for the game's next steps.
    remove(box, project, {});
    while (tasks_.contains(box.min)) do_next_part(box.min);
}

void Scaffolding::remove(Box box, Pos project, std::function<void()> finished) {
    const auto remove = [this, project](Box part) {
        for (const Pos pos : nodes_in(part, project)) engine_.map.remove(pos);
    };
    do_in_parts({box, project, remove, std::move(finished)});
}

NodeMeta Scaffolding::support_meta(Node wanted, const std::string& owner) const {
    const std::string& name = engine_.content.name(wanted.id);
    // The text names the item the player has to bring, which can differ from the node. The node's
    // own description is the fallback.
    std::string description =
        engine_.content.item(buildplan_.substitutes.get_what_player_can_provide(name)).description;
    if (description.empty()) description = engine_.content.item(name).description;
    NodeMeta meta(engine_.content);
    meta.set("node_wanted", name);
    meta.set("param2_wanted", wanted.param2);
    meta.set("infotext", "Needed: " + (description.empty() ? "- ? -" : description));
    meta.set("owner", owner);
    return meta;
}

void Scaffolding::setup_scaffolding(Pos pos, Node wanted, const std::string& owner) const {
    engine_.map.meta(pos) = support_meta(wanted, owner);
}

void Scaffolding::write_nodes(const HandWork& work, const Site& site) const {
    // Supports for equal nodes share their texts.
    std::map<std::pair<NodeId, int>, NodeMeta> metas;
    for (const auto& [pos, wanted] : work.supports) {
        // param2 belongs to the key because it is stored in the metadata: the same node turned two
        // ways needs two entries. The owner is the same for the whole site.
        const std::pair kind(wanted.id, int{wanted.param2});
        auto meta = metas.find(kind);
        if (meta == metas.end()) meta = metas.emplace(kind, support_meta(wanted, site.owner)).first;
        engine_.map.meta(pos) = meta->second;
    }
    for (const auto& [pos, dig_down, what_where] : work.digs) {
        buildplan_.clear_meta(pos);
        // The heights are absolute y coordinates, which wanted_below and its callers compare with
        // positions in the map.
        Value below = Value::list();
        for (const auto& [height, wanted] : what_where) below.push(triple(height, wanted));
        NodeMeta& meta = engine_.map.meta(pos);
        const std::string depth = std::to_string(dig_down);
        meta.set("infotext", dig_down > 1 ? "Dig " + depth + " blocks down here." : "Dig the block below.");
        meta.set("dig_down", depth);
        meta.set("node_wanted_down_there", below.serialize());
        meta.set("chest_pos", place_text(site.project));
        meta.set("owner", site.owner);
    }
}

void Scaffolding::write_needed(Site& site, const HandWork& work) const {
    // The totals include the earlier parts, so the project's numbers are rewritten with higher
    // ones as the set-up goes on.
    for (const HandWork::Dig& dig : work.digs) site.to_dig += dig.dig_down;
    for (const auto& [id, count] : work.missing) {
        const std::string& name = engine_.content.name(id);
        if (name.starts_with("beds:") && name.ends_with("_top")) continue;  // comes with the foot of the bed
        site.needed[buildplan_.substitutes.get_what_player_can_provide(name)] += count;
    }
    site.needed.erase("");
    Inventory::List list(NEEDED_SLOTS);
    int to_place = 0;
    auto slot = list.begin();
    for (const auto& [item, count] : site.needed) {
        // With 48 slots, at most 47 different items are listed, in the order of their names.
        // nodes_to_place adds up just the listed ones.
        if (slot == list.end() - 1) break;  // the last slot stays empty
        *slot++ = ItemStack(item, count);
        to_place += count;
    }
    NodeMeta& meta = engine_.map.meta(*site.project);
    meta.set("nodes_to_dig", site.to_dig);
    meta.set("nodes_to_place", to_place);
    meta.inventory().set_list("needed", std::move(list));
}

}  // namespace hearthvale
