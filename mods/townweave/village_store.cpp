#include "mods/townweave/village_store.h"

#include <algorithm>

#include "engine/base/describe.h"

namespace hearthvale {
namespace {

constexpr const char* VILLAGES_FILE = "tw_all_villages.data";

// "return {a = 1}" without the frame that all entries share.
constexpr std::string_view BEGIN = "return {", END = "}";
std::string entries_text(const Value& table) {
    const std::string text = table.serialize();
    return text.substr(BEGIN.size(), text.size() - BEGIN.size() - END.size());
}

// Whether one can reckon with its numbers. In a damaged file stands anything.
bool is_sound(const Village& village) {
    constexpr int LARGEST = 1000;
    const auto lies_in_world = [](const GroundArea& area) {
        const auto size = [](int n) { return n >= 0 && n <= LARGEST; };
        return in_world(area.pos) && size(area.bsizex) && size(area.bsizez);
    };
    const auto& [plots, replacements, dirt_roads, plants] = village.to_add_data;
    return village.vs > 0 && village.vs <= LARGEST && in_world(Pos{village.vx, village.vh, village.vz}) &&
           std::all_of(plots.begin(), plots.end(), lies_in_world) &&
           std::all_of(plots.begin(), plots.end(),
                       [](const VillagePlot& plot) {
                           return std::all_of(plot.beds.begin(), plot.beds.end(),
                                              [](const Inhabitant& bed) { return in_world(bed.pos); });
                       }) &&
           std::all_of(dirt_roads.begin(), dirt_roads.end(), lies_in_world);
}

// Squares of land have 128 nodes a side.
constexpr int square(int x) { return x >> 7; }
constexpr std::int64_t key(int square_x, int square_z) { return (std::int64_t{square_x} << 32) + square_z; }

}  // namespace

VillageStore::VillageStore(SaveRestore& save_restore, Files& files) : files_(files), unread_(Value::table()) {
    const Value stored = save_restore.restore_data(VILLAGES_FILE);
    for (const auto& [key, value] : stored.entries()) {
        Village village;
        from_value(value, village);
        const auto* id = std::get_if<std::string>(&key);
        if (id != nullptr && is_sound(village) && village.id() == *id) {
            any_whole_ |= !village.is_single_house;
            Record& record = records_[*id];
            record.village = std::move(village);
            without_text_.push_back(&record);
        } else {
            unread_.set(key, value);
        }
    }
    for (const Village* village : by_number()) enter(*village);
}

const Village* VillageStore::find(const std::string& id) const {
    const auto it = records_.find(id);
    return it == records_.end() ? nullptr : &it->second.village;
}

Village* VillageStore::change(const std::string& id) {
    const auto it = records_.find(id);
    if (it == records_.end()) return nullptr;
    if (!std::exchange(it->second.text, {}).empty()) without_text_.push_back(&it->second);
    changed_ = true;
    return &it->second.village;
}

Village& VillageStore::add(Village village) {
    village.nr = anz_villages() + 1;
    any_whole_ |= !village.is_single_house;
    changed_ = true;
    Record& record = records_[village.id()];
    record = {std::move(village), ""};
    without_text_.push_back(&record);
    enter(record.village);
    return record.village;
}

void VillageStore::enter(const Village& village) {
    const int far = 3 * village.vs;
    for (int x = square(village.vx - far); x <= square(village.vx + far); ++x)
        for (int z = square(village.vz - far); z <= square(village.vz + far); ++z)
            by_square_[key(x, z)].push_back(&village);
}

const std::vector<const Village*>& VillageStore::around(Pos pos) const {
    static const std::vector<const Village*> none;
    const auto it = by_square_.find(key(square(pos.x), square(pos.z)));
    return it == by_square_.end() ? none : it->second;
}

std::vector<const Village*> VillageStore::by_number() const {
    std::vector<const Village*> villages;
    for (const auto& [id, record] : records_) villages.push_back(&record.village);
    std::sort(villages.begin(), villages.end(), [](const Village* a, const Village* b) { return a->nr < b->nr; });
    return villages;
}

void VillageStore::make_text(Record& record) {
    if (record.text.empty()) record.text = entries_text(Value::Table{{record.village.id(), to_value(record.village)}});
}

void VillageStore::prepare_some() {
    if (without_text_.empty()) return;
    for (std::size_t left = 1 + without_text_.size() / 50; left > 0; --left) {
        make_text(*without_text_.front());
        without_text_.pop_front();
    }
}

void VillageStore::save_data() {
    if (!std::exchange(changed_, false)) return;
    without_text_.clear();
    std::string text = entries_text(unread_);
    for (auto& [id, record] : records_) {
        make_text(record);
        if (!text.empty()) text += ", ";
        text += record.text;
    }
    files_.write(VILLAGES_FILE, std::string(BEGIN) + text + std::string(END));
}

}  // namespace hearthvale
