// Buildings that players make by hand: what is set up for them in the world.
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

std::string place_text(std::optional<Pos> pos) { return pos ? position_text(*pos) : ""; }

}  // namespace

int BuildPlan::clear_markers_above(Box building, std::optional<Pos> project) const {
    Map& map = engine_.map;
    const int first = building.max.y + 1, last = std::min(building.max.y + HIGHEST_MARKER, WORLD_LIMIT);
    const Box above{{building.min.x, first, building.min.z}, {building.max.x, last, building.max.z}};
    for (const Pos pos : map.find_in(above, {"buildplan:dig_here"})) {
        const NodeMeta* meta = map.find_meta(pos);
        if (meta != nullptr && meta->text("chest_pos") == place_text(project)) map.remove(pos);
    }
    int top = std::min(first, last);
    Box{above.min, {above.max.x, first, above.max.z}}.for_each([&](Pos pos) {
        for (; pos.y < last; ++pos.y) {
            if (!map.loaded(pos)) engine_.terrain.emerge({pos, pos});
            if (map.get(pos).id == AIR) break;
        }
        top = std::max(top, pos.y);
    });
    return top;
}

void BuildPlan::remove_scaffolding(Box box, Pos project) const {
    engine_.terrain.emerge(box);
    for (const Pos pos : engine_.map.find_in(box, {"buildplan:dig_here", "buildplan:support_setup"}))
        engine_.map.remove(pos);
    clear_markers_above(box, project);
}

void BuildPlan::setup_scaffolding(Pos pos, Node wanted, const std::string& owner) const {
    const std::string& name = engine_.content.name(wanted.id);
    std::string description = engine_.content.item(substitutes.get_what_player_can_provide(name)).description;
    if (description.empty()) description = engine_.content.item(name).description;
    NodeMeta& meta = engine_.map.meta(pos);
    meta.set("node_wanted", name);
    meta.set("param2_wanted", wanted.param2);
    meta.set("infotext", "Needed: " + (description.empty() ? "- ? -" : description));
    meta.set("owner", owner);
}

void BuildPlan::write_scaffolding(const Scaffolding& scaffolding, std::optional<Pos> project) const {
    const NodeMeta* const sign = project ? engine_.map.find_meta(*project) : nullptr;
    const std::string owner = sign != nullptr ? sign->text("owner") : "";
    for (const auto& [pos, wanted] : scaffolding.supports) setup_scaffolding(pos, wanted, owner);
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
        meta.set("chest_pos", place_text(project));
        meta.set("owner", owner);
        to_dig += dig_down;
    }
    if (!project) return;

    std::map<std::string, int> needed;
    for (const auto& [id, count] : scaffolding.missing) {
        const std::string& name = engine_.content.name(id);
        if (name.starts_with("beds:") && name.ends_with("_top")) continue;  // it comes with its foot
        needed[substitutes.get_what_player_can_provide(name)] += count;
    }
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
