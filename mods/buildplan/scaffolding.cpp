// Sets up and takes away the scaffolding of buildings that players make by hand.
#include "engine/base/jobs.h"
#include "engine/terrain/terrain.h"
#include "engine/world/map.h"
#include "mods/buildplan/placing.h"

namespace hearthvale {
namespace {

constexpr int NEEDED_SLOTS = 48;
constexpr std::size_t NODES_A_STEP = 15'000;
// Metadata of a project while only a part of its scaffolding has been set up or taken away. It stays if the game is
// killed meanwhile, until the project is brought up to date.
constexpr const char* INCOMPLETE = "scaffolding_incomplete";

Value triple(int height, Node node) {
    Value list = Value::list();
    for (const int n : {height, int{node.id}, int{node.param2}}) list.push(n);
    return list;
}

std::string place_text(std::optional<Pos> pos) { return pos ? position_text(*pos) : ""; }

}  // namespace

void BuildPlan::do_in_parts(ScaffoldingWork work) {
    const Pos corner = work.left.min;
    scaffolding_work_[corner] = std::make_shared<ScaffoldingWork>(std::move(work));
    do_next_part(corner);
}

void BuildPlan::do_next_part(Pos corner) {
    const std::shared_ptr<ScaffoldingWork> work = scaffolding_work_.at(corner);
    Box& left = work->left;
    const Pos size = left.size();
    int Pos::*const along = size.x >= size.z ? &Pos::x : &Pos::z;
    const std::size_t slices = NODES_A_STEP * static_cast<std::size_t>(size.*along) / left.volume();
    Box part = left;
    part.max.*along = std::min(part.max.*along, part.min.*along + std::max(1, static_cast<int>(slices)) - 1);
    left.min.*along = part.max.*along + 1;

    work->do_part(part);
    if (work->project) engine_.map.meta(*work->project).set(INCOMPLETE, left.empty() ? "" : "1");
    if (left.empty()) {
        scaffolding_work_.erase(corner);
        if (work->finished) work->finished();
        return;
    }
    engine_.jobs.after(0, [this, corner, still = std::weak_ptr(work)] {
        if (!still.expired()) do_next_part(corner);
    });
}

void BuildPlan::set_up_site(ScaffoldingSite site, Box area, std::function<void()> finished) {
    const std::optional<Pos> project = site.project;
    if (project) site.owner = engine_.map.meta(*project).text("owner");
    do_in_parts({area, project, [this, site = std::move(site)](Box part) mutable { set_up_part(site, part); },
                 std::move(finished)});
}

void BuildPlan::set_up_part(ScaffoldingSite& site, Box part) const {
    engine_.terrain.emerge(part);
    part.max.y = clear_markers_above(part, site.project);
    VoxelBuffer buffer(engine_.map, part);
    Placing placing(*this, engine_.content, buffer, part, site.replacements,
                    replacements.get_cid_table(site.replacements));
    const Scaffolding scaffolding =
        placing.generate_scaffolding(site.plot, site.building, site.keep_ground, site.exact);
    write(buffer);
    write_scaffolding(scaffolding, site);
    if (site.project) write_needed(site, scaffolding);
}

std::vector<Pos> BuildPlan::markers_above(Box building, std::optional<Pos> project) const {
    Map& map = engine_.map;
    const int last = std::min(building.max.y + HIGHEST_MARKER, WORLD_LIMIT);
    const Box above{{building.min.x, building.max.y + 1, building.min.z}, {building.max.x, last, building.max.z}};
    for_each_block(above, [&](BlockPos at) { map.load(at); });  // its map blocks may have left memory meanwhile
    std::vector<Pos> markers = map.find_in(above, {"buildplan:dig_here"});
    std::erase_if(markers, [&](Pos pos) {
        const NodeMeta* meta = map.find_meta(pos);
        return meta == nullptr || meta->text("chest_pos") != place_text(project);
    });
    return markers;
}

int BuildPlan::clear_markers_above(Box building, std::optional<Pos> project) const {
    Map& map = engine_.map;
    for (const Pos pos : markers_above(building, project)) map.remove(pos);
    const int first = building.max.y + 1, last = std::min(building.max.y + HIGHEST_MARKER, WORLD_LIMIT);
    int top = std::min(first, last);
    Box{{building.min.x, first, building.min.z}, {building.max.x, first, building.max.z}}.for_each([&](Pos pos) {
        for (; pos.y < last; ++pos.y) {
            if (!map.loaded(pos)) engine_.terrain.emerge({pos, pos});
            if (map.get(pos).id == AIR) break;
        }
        top = std::max(top, pos.y);
    });
    return top;
}

std::vector<Pos> BuildPlan::scaffolding_of(Box box, Pos project) const {
    engine_.terrain.emerge(box);
    std::vector<Pos> all = markers_above(box, project);
    const std::vector<Pos> inside = engine_.map.find_in(box, {"buildplan:dig_here", "buildplan:support_setup"});
    all.insert(all.end(), inside.begin(), inside.end());
    return all;
}

bool BuildPlan::has_scaffolding(Box box, Pos project) const {
    const NodeMeta* const meta = engine_.map.find_meta(project);
    return (meta != nullptr && !meta->text(INCOMPLETE).empty()) || !scaffolding_of(box, project).empty();
}

void BuildPlan::remove_scaffolding(Box box, Pos project) {
    remove_scaffolding(box, project, {});
    while (scaffolding_work_.contains(box.min)) do_next_part(box.min);
}

void BuildPlan::remove_scaffolding(Box box, Pos project, std::function<void()> finished) {
    const auto remove = [this, project](Box part) {
        for (const Pos pos : scaffolding_of(part, project)) engine_.map.remove(pos);
    };
    do_in_parts({box, project, remove, std::move(finished)});
}

NodeMeta BuildPlan::support_meta(Node wanted, const std::string& owner) const {
    const std::string& name = engine_.content.name(wanted.id);
    std::string description = engine_.content.item(substitutes.get_what_player_can_provide(name)).description;
    if (description.empty()) description = engine_.content.item(name).description;
    NodeMeta meta(engine_.content);
    meta.set("node_wanted", name);
    meta.set("param2_wanted", wanted.param2);
    meta.set("infotext", "Needed: " + (description.empty() ? "- ? -" : description));
    meta.set("owner", owner);
    return meta;
}

void BuildPlan::setup_scaffolding(Pos pos, Node wanted, const std::string& owner) const {
    engine_.map.meta(pos) = support_meta(wanted, owner);
}

void BuildPlan::write_scaffolding(const Scaffolding& scaffolding, const ScaffoldingSite& site) const {
    // Supports for equal nodes share their texts.
    std::map<std::pair<NodeId, int>, NodeMeta> metas;
    for (const auto& [pos, wanted] : scaffolding.supports) {
        const std::pair kind(wanted.id, int{wanted.param2});
        auto meta = metas.find(kind);
        if (meta == metas.end()) meta = metas.emplace(kind, support_meta(wanted, site.owner)).first;
        engine_.map.meta(pos) = meta->second;
    }
    for (const auto& [pos, dig_down, what_where] : scaffolding.digs) {
        clear_meta(pos);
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

void BuildPlan::write_needed(ScaffoldingSite& site, const Scaffolding& scaffolding) const {
    for (const Scaffolding::Dig& dig : scaffolding.digs) site.to_dig += dig.dig_down;
    for (const auto& [id, count] : scaffolding.missing) {
        const std::string& name = engine_.content.name(id);
        if (name.starts_with("beds:") && name.ends_with("_top")) continue;  // comes with the foot of the bed
        site.needed[substitutes.get_what_player_can_provide(name)] += count;
    }
    site.needed.erase("");
    Inventory::List list(NEEDED_SLOTS);
    int to_place = 0;
    auto slot = list.begin();
    for (const auto& [item, count] : site.needed) {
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
