/*
 * Looks up what a plan holds and builds records for structures that code makes. Plan cells hold an
 * index into `plan.names` instead of a name, so setting a node first turns its name into an index,
 * extending the list if needed.
 */
#include "mods/buildplan/building_record.h"

#include <algorithm>

#include "engine/base/errors.h"

namespace hearthvale {

double Weights::of(const std::string& village_type) const {
    const auto it = std::find_if(begin(), end(), [&](const auto& weight) { return weight.first == village_type; });
    // A village type that isn't listed weighs 0; if one is listed twice, the first entry counts.
    return it == end() ? 0 : it->second;
}

std::string Weights::to_shown() const { return shown(std::map<std::string, double>(begin(), end())); }

std::optional<std::uint16_t> BuildingRecord::empty_cell() const {
    // The search runs from the end. With {"stone", "air", "dirt"}, `rend() - last` is 2, and
    // subtracting 1 gives the forward index 1.
    const auto last = std::find(plan.names.rbegin(), plan.names.rend(), "air");
    if (last == plan.names.rend()) return {};
    return static_cast<std::uint16_t>(plan.names.rend() - last - 1);
}

std::uint16_t BuildingRecord::name_index(const std::string& name) {
    std::vector<std::string>& names = plan.names;
    const auto it = std::find(names.begin(), names.end(), name);
    const auto index = static_cast<std::size_t>(it - names.begin());
    // For a new name the index equals the present size, so 65535 still fits. The check comes
    // before `push_back`, so a refused name leaves the list unchanged.
    if (index > 0xffff) throw WorldError("A plan has room for 65536 node names at most");
    if (it == names.end()) names.push_back(name);
    return static_cast<std::uint16_t>(index);
}

BuildingRecord create_fake_vm(Pos size) {
    BuildingRecord record;
    record.entry.scm = "Procedurally generated structure";
    record.orients = {0};
    record.plan.size = size;
    record.plan.names = {"air"};
    record.plan.layer_probability.assign(static_cast<std::size_t>(size.y), Schematic::ALWAYS);
    record.plan.cells.resize(Box{{0, 0, 0}, size - Pos{1, 1, 1}}.volume());
    return record;
}

void fake_vm_set_node_at(BuildingRecord& record, Pos pos, const std::string& name, int param2) {
    if (name.empty() || !Box{{0, 0, 0}, record.plan.size - Pos{1, 1, 1}}.contains(pos)) return;
    record.plan.at(pos) = {.name = record.name_index(name), .param2 = static_cast<std::uint8_t>(param2)};
}

}  // namespace hearthvale
