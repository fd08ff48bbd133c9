#include "mods/townweave/village_store.h"

#include <algorithm>

#include "engine/base/describe.h"

namespace hearthvale {
namespace {

constexpr const char* VILLAGES_FILE = "tw_all_villages.data";

// Whether one can reckon with its numbers. In a damaged file stands anything.
constexpr int LARGEST = 1000;
bool is_sound(const VillageSummary& village) {
    return village.vs > 0 && village.vs <= LARGEST && in_world(Pos{village.vx, village.vh, village.vz});
}
bool is_sound(const Village::Plan& plan) {
    const auto lies_in_world = [](const GroundArea& area) {
        const auto size = [](int n) { return n >= 0 && n <= LARGEST; };
        return in_world(area.pos) && size(area.bsizex) && size(area.bsizez);
    };
    const auto& [plots, replacements, dirt_roads, plants] = plan;
    return std::all_of(plots.begin(), plots.end(), lies_in_world) &&
           std::all_of(plots.begin(), plots.end(),
                       [](const VillagePlot& plot) {
                           return std::all_of(plot.beds.begin(), plot.beds.end(),
                                              [](const Inhabitant& bed) { return in_world(bed.pos); });
                       }) &&
           std::all_of(dirt_roads.begin(), dirt_roads.end(), lies_in_world);
}

bool came_before(const VillageSummary* a, const VillageSummary* b) { return a->nr < b->nr; }

// Squares of land have 128 nodes a side.
constexpr int square(int x) { return x >> 7; }
constexpr std::int64_t key(int square_x, int square_z) { return (std::int64_t{square_x} << 32) + square_z; }

}  // namespace

VillageStore::VillageStore(Files& files)
    : files_(files),
      file_(files.open(VILLAGES_FILE)),
      reading_(std::async(std::launch::async, [this] { return read(file_); })) {}

std::optional<VillageStore::Known> VillageStore::read(TableFile& file) {
    Known known;
    const bool reads = file.for_each([&](const EntryOutline& entry, TableFile::Place place) {
        VillageSummary village;
        from_value(entry.value, village);
        if (is_sound(village) && village.id() == entry.key)
            known.records[*entry.key] = {.village = {village}, .stored = place};
    });
    if (!reads) return {};
    for (auto& [id, record] : known.records) known.enter(record);
    return known;
}

VillageStore::Known& VillageStore::known() const {
    if (!reading_.valid()) return known_;
    if (auto read = reading_.get())
        known_ = std::move(*read);
    else
        files_.set_aside(VILLAGES_FILE);
    return known_;
}

Village* VillageStore::whole(Record& record) const {
    if (record.state == Record::SUMMARY) {
        const bool reads = from_value(file_.read(record.stored), record.village);
        record.state = reads && is_sound(record.village.to_add_data) ? Record::WHOLE : Record::DAMAGED;
        if (record.state == Record::WHOLE && on_read) on_read(record.village.id());
    }
    return record.state == Record::WHOLE ? &record.village : nullptr;
}

const Village* VillageStore::find(const std::string& id) const {
    const auto it = known().records.find(id);
    return it == known_.records.end() ? nullptr : whole(it->second);
}

Village* VillageStore::change(const std::string& id) {
    const auto it = known().records.find(id);
    Village* village = it == known_.records.end() ? nullptr : whole(it->second);
    if (village != nullptr && !std::exchange(it->second.changed, true)) changed_.push_back(&it->second);
    return village;
}

Village& VillageStore::add(Village village) {
    village.nr = known().last_nr + 1;
    const std::string id = village.id();
    const auto [it, is_new] = known_.records.try_emplace(id);
    it->second.village = std::move(village);
    it->second.state = Record::WHOLE;
    if (is_new) known_.enter(it->second);
    return *change(id);
}

void VillageStore::Known::enter(Record& record) {
    const Village& village = record.village;
    any_whole |= !village.is_single_house;
    last_nr = std::max(last_nr, village.nr);
    const int far = 3 * village.vs;
    for (int x = square(village.vx - far); x <= square(village.vx + far); ++x)
        for (int z = square(village.vz - far); z <= square(village.vz + far); ++z)
            by_square[key(x, z)].push_back(&record);
}

std::vector<const Village*> VillageStore::around(Pos pos) const {
    std::vector<const Village*> villages;
    if (const auto it = known().by_square.find(key(square(pos.x), square(pos.z))); it != known_.by_square.end())
        for (Record* record : it->second)
            if (const Village* village = whole(*record)) villages.push_back(village);
    std::sort(villages.begin(), villages.end(), came_before);
    return villages;
}

std::vector<const VillageSummary*> VillageStore::by_number() const {
    std::vector<const VillageSummary*> villages;
    for (const auto& [id, record] : known().records)
        if (record.state != Record::DAMAGED) villages.push_back(&record.village);
    std::sort(villages.begin(), villages.end(), came_before);
    return villages;
}

void VillageStore::save_data() {
    for (Record* record : std::exchange(changed_, {})) {
        record->changed = false;
        // To copy one takes a tenth of the time in which its text is written.
        const auto village = std::make_shared<const Village>(record->village);
        files_.write_entry(VILLAGES_FILE, village->id(), [village] { return to_value(*village); });
    }
}

}  // namespace hearthvale
