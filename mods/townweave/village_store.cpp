/*
 * Keeps the villages of a world and reads them in two steps. A thread started on construction
 * reads the summaries, and `known` waits for it at the first use; the plan of a village follows
 * when `whole` first needs it. A record then goes from `SUMMARY` to `WHOLE`, or to `DAMAGED` when
 * its data fails the tests. `change` and `add` collect the records to write, and `save_data` hands
 * them to the files. An index by squares of land tells which villages lie near a position.
 */
#include "mods/townweave/village_store.h"

#include <algorithm>

#include "engine/base/describe.h"

namespace hearthvale {
namespace {

constexpr const char* VILLAGES_FILE = "tw_all_villages.data";

// `is_sound` tells whether the numbers of a village lie within limits. Those in a damaged file may be anything, and
// calculations with them could overflow.
constexpr int LARGEST = 1000, LAST_NR = 1'000'000'000;
bool is_sound(Pos pos) {
    // Villages at the edge of the world reach beyond it, and some that lie outside reach into it.
    return Box::around({}, WORLD_LIMIT + LARGEST).contains(pos);
}
bool is_sound(const GroundArea& area) {
    const auto size = [](int n) { return n >= 0 && n <= LARGEST; };
    return is_sound(area.pos) && size(area.bsizex) && size(area.bsizez);
}
bool has_sound_nr(const VillageSummary& village) { return village.nr >= 0 && village.nr <= LAST_NR; }
bool is_sound(const VillageSummary& village) {
    return village.vs > 0 && village.vs <= LARGEST && is_sound(Pos{village.vx, village.vh, village.vz}) &&
           has_sound_nr(village);
}
bool is_sound(const Village::Plan& plan) {
    // The binding must name every member of `Plan`, so a new member stops the build here until
    // it's dealt with.
    const auto& [plots, replacements, dirt_roads, plants] = plan;
    return std::all_of(plots.begin(), plots.end(),
                       [](const VillagePlot& plot) {
                           return is_sound(plot) &&
                                  std::all_of(plot.beds.begin(), plot.beds.end(),
                                              [](const Inhabitant& bed) { return is_sound(bed.pos); });
                       }) &&
           std::all_of(dirt_roads.begin(), dirt_roads.end(), [](const DirtRoad& road) { return is_sound(road); });
}

bool came_before(const VillageSummary* a, const VillageSummary* b) { return a->nr < b->nr; }

// Returns the number of the square of land in which a coordinate lies. Squares are 128 nodes wide.
constexpr int square(int x) { return x >> 7; }
// A negative `square_z` borrows from the upper half, but keys stay distinct: (1, -1) gives 2^32 -
// 1, beyond any key whose `square_x` is 0.
constexpr std::int64_t key(int square_x, int square_z) { return (std::int64_t{square_x} << 32) + square_z; }

}  // namespace

// The thread uses `file_` at once, so `file_` must be declared before `reading_`.
VillageStore::VillageStore(Files& files)
    : files_(files),
      file_(files.open(VILLAGES_FILE)),
      reading_(std::async(std::launch::async, [this] { return read(file_); })) {}

std::optional<VillageStore::Known> VillageStore::read(TableFile& file) {
    Known known;
    const bool reads = file.for_each([&](const EntryOutline& entry, TableFile::Place place) {
        VillageSummary village;
        if (!entry.key || !from_value(entry.value, village)) return;
        const bool sound = is_sound(village) && village.id() == entry.key;
        // A damaged village is kept too and counts towards `last_nr`, so its number must lie
        // within limits.
        if (!has_sound_nr(village)) village.nr = 0;
        if (!is_sound(Pos{0, village.optimal_height.value_or(0), 0})) village.optimal_height = {};
        known.records[*entry.key] = {{village}, sound ? Record::SUMMARY : Record::DAMAGED, place};
    });
    if (!reads) return {};
    // This needs a second pass, since a later entry with the same key replaces the earlier record,
    // and the squares must be those of the last one.
    for (auto& [id, record] : known.records) {
        known.last_nr = std::max(known.last_nr, record.village.nr);
        if (record.state == Record::SUMMARY) known.add_to_squares(record);
    }
    return known;
}

VillageStore::Known& VillageStore::known() const {
    if (!reading_.valid()) return known_;
    // `get` waits for the thread and leaves `reading_` invalid, so later calls return at once.
    auto found = reading_.get();
    if (!found) {
        files_.mend_table(VILLAGES_FILE);
        file_ = TableFile(files_.open(VILLAGES_FILE));
        found = read(file_);
    }
    known_ = std::move(*found);
    // Comes after a possible reopening, as the places in the records refer to the `file_` that was
    // read last.
    for (const auto& [id, record] : known_.records)
        if (record.state == Record::DAMAGED) report_damage(id, record);
    return known_;
}

void VillageStore::report_damage(const std::string& id, const Record& record) const {
    files_.keep_damaged(VILLAGES_FILE, file_.text(record.stored), "The village " + escape_log(id));
}

Village* VillageStore::whole(Record& record) const {
    if (record.state == Record::SUMMARY) {
        const std::string id = record.village.id();
        Village village;
        if (from_value(file_.read(record.stored), village) && village.id() == id && is_sound(village.to_add_data)) {
            record.village = std::move(village);
            record.state = Record::WHOLE;
            // The state is set before this call, so a callback that looks up the same village
            // doesn't read it again.
            if (on_read) on_read(id);
        } else {
            record.state = Record::DAMAGED;
            report_damage(id, record);
        }
    }
    return record.state == Record::WHOLE ? &record.village : nullptr;
}

const Village* VillageStore::find(const std::string& id) const {
    const auto it = known().records.find(id);
    return it == known_.records.end() ? nullptr : whole(it->second);
}

const VillageSummary* VillageStore::summary(const std::string& id) const {
    const auto it = known().records.find(id);
    return it == known_.records.end() ? nullptr : &it->second.village;
}

Village* VillageStore::change(const std::string& id) {
    const auto it = known().records.find(id);
    Village* village = it == known_.records.end() ? nullptr : whole(it->second);
    // A village enters `changed_` once between two saves, however often it's changed. The record
    // is copied at the save, so edits made through the pointer until then are stored too.
    if (village != nullptr && !std::exchange(it->second.changed, true)) changed_.push_back(&it->second);
    return village;
}

Village& VillageStore::add(Village village) {
    const std::string id = village.id();
    Record& record = known().records[id];
    // A village with a known id keeps its number. When the last number is 7, a new village gets 8,
    // and the cap keeps numbers within what `has_sound_nr` accepts.
    if (record.village.nr <= 0) known_.last_nr = std::min(known_.last_nr + 1, LAST_NR);
    village.nr = record.village.nr > 0 ? record.village.nr : known_.last_nr;
    record.village = std::move(village);
    record.state = Record::WHOLE;
    known_.add_to_squares(record);
    return *change(id);
}

// `by_square` holds pointers to the records, so `records` must not move its elements.
void VillageStore::Known::add_to_squares(Record& record) {
    const Village& village = record.village;
    any_besides_houses |= !village.is_single_house;
    // A village at x 100 of size 20 covers 40 to 160 and is listed in squares 0 and 1 along x.
    const int far = 3 * village.vs;
    for (int x = square(village.vx - far); x <= square(village.vx + far); ++x)
        for (int z = square(village.vz - far); z <= square(village.vz + far); ++z)
            if (auto& there = by_square[key(x, z)]; std::find(there.begin(), there.end(), &record) == there.end())
                there.push_back(&record);
}

// Squares are coarse, so a village may be returned though `pos` lies farther off than three times
// its size.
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
    // No plan is read here, so a listed village can still turn out damaged when `find` reads it.
    for (const auto& [id, record] : known().records)
        if (record.state != Record::DAMAGED) villages.push_back(&record.village);
    std::sort(villages.begin(), villages.end(), came_before);
    return villages;
}

void VillageStore::save_data() {
    // The list is emptied and the marks are cleared, so a village that changes later is queued
    // anew.
    for (Record* record : std::exchange(changed_, {})) {
        record->changed = false;
        // The village is copied here, and another thread makes its text from the copy, since copying takes only a tenth
        // of the time that the text takes.
        const auto village = std::make_shared<const Village>(record->village);
        files_.write_entry(VILLAGES_FILE, village->id(), [village] { return to_value(*village); });
    }
}

}  // namespace hearthvale
