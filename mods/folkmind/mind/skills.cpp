/*
 * Finds what villagers can do by the names in their records. Registration fills the tables, and
 * lookups give null, nullopt or an empty list for unknown names, so callers must check a pointer
 * before they use it. The order of registration is kept in lists beside the maps, because an
 * unordered map has none.
 */
#include "mods/folkmind/mind/skills.h"

namespace hearthvale {
namespace {

template <class Map>
const typename Map::mapped_type* find_in(const Map& map, const typename Map::key_type& key) {
    const auto found = map.find(key);
    return found == map.end() ? nullptr : &found->second;
}

}  // namespace

Value without_defaults(const Value& table, const Value& usual) {
    Value given = Value::table();
    for (const auto& [name, value] : table.entries()) {
        const auto* const key = std::get_if<std::string>(&name);
        // With a usual `time` of 1, a Wait of 5 keeps {time = 5}, and a Wait of 1 gives an empty
        // table. What is left out takes its default again when the skill runs, so a changed
        // default also affects calls that are already stored. Keys that aren't texts have no
        // default and stay.
        if (key == nullptr || !(usual[*key] == value)) given.set(name, value);
    }
    return given;
}

void Skills::Named::add(const std::string& name, Function run, WayBack way_back) {
    // The name is listed only when the map took it, so names_ has no duplicates.
    if (known_.try_emplace(name, Known{std::move(run), std::move(way_back)}).second) names_.push_back(name);
}

const Skills::Function* Skills::Named::find(const std::string& name) const {
    const Known* const skill = find_in(known_, name);
    // This points into the map, so replacing the skill makes it invalid.
    return skill == nullptr ? nullptr : &skill->run;
}

std::optional<InstructionCall> Skills::Named::way_back(const Mind& self, const InstructionCall& next) const {
    const Known* const skill = find_in(known_, next.name);
    return skill == nullptr || !skill->way_back ? std::nullopt : skill->way_back(self, next.args);
}

bool Skills::register_timer(const std::string& name, double interval, Function callback) {
    return timers_.try_emplace(name, Timer{interval, std::move(callback)}).second;
}

const Skills::Timer* Skills::timer(const std::string& name) const { return find_in(timers_, name); }

void Skills::register_callback(const std::string& name, const std::string& type, const std::string& subtype,
                               Callback callback) {
    Subtype& known = callbacks_[{type, subtype}];
    if (known.functions.try_emplace(name, std::move(callback)).second) known.names.push_back({name, type, subtype});
}

const Skills::Callback* Skills::callback(const QueuedCallback& queued) const {
    const Subtype* const known = find_in(callbacks_, {queued.type, queued.subtype});
    return known == nullptr ? nullptr : find_in(known->functions, queued.name);
}

const std::vector<QueuedCallback>& Skills::callbacks(const std::string& type, const std::string& subtype) const {
    // Static, because a reference to it is returned.
    static const std::vector<QueuedCallback> none;
    const Subtype* const known = find_in(callbacks_, {type, subtype});
    return known == nullptr ? none : known->names;
}

}  // namespace hearthvale
