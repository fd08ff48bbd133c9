#include "engine/saving.h"

#include <algorithm>
#include <deque>
#include <limits>
#include <utility>

#include "engine/objects/objects.h"

namespace hearthvale {
namespace {

constexpr std::int64_t SAVE_INTERVAL = 10 * Clock::SECOND;
// Blocks are usually stored no sooner than this after their first change, since others may follow soon.
constexpr std::int64_t STORE_DELAY = Clock::SECOND;
constexpr std::int64_t STEP = Clock::SECOND / 10;  // the usual length of a step
constexpr std::size_t BLOCKS_PER_STEP = 50;        // in addition to a part of those that wait
constexpr std::size_t BLOCKS_AHEAD = 250;          // the most for one call between two steps: two chunks of land

}  // namespace

Saving::Saving(Map& map, Objects& objects, Players& players, BlockActions& actions, const Registry& content,
               Clock& clock, Storage& storage, Files& files)
    : map_(map),
      objects_(objects),
      players_(players),
      actions_(actions),
      content_(content),
      clock_(clock),
      storage_(storage),
      files_(files),
      save_due_(SAVE_INTERVAL) {}

void Saving::restore_clock(std::int64_t wall) {
    const auto number = [&](const char* key, double otherwise, double largest) {
        return std::clamp(parse_number(storage_.value(key).value_or("")).value_or(otherwise), 0.0, largest);
    };
    // These limits leave enough room for the clock to go on.
    constexpr double LATEST = Clock::LATEST / 2.0, MOST_DAYS = 1e9;
    clock_.restore(static_cast<std::int64_t>(number("now", 0, LATEST)), number("time_of_day", 0.25, 1),
                   static_cast<int>(number("day_count", 0, MOST_DAYS)), wall);
}

void Saving::step() { clock_.now() >= save_due_ ? save(false) : store_some(); }

void Saving::save(bool wait) {
    on_save();
    store_all();
    players_.save();
    storage_.save_node_names(content_);
    storage_.set_value("now", std::to_string(clock_.now()));
    storage_.set_value("time_of_day", number_text(clock_.time_of_day()));
    storage_.set_value("day_count", std::to_string(clock_.day_count()));
    wait ? storage_.commit(files_.take_changes()) : storage_.commit_soon(files_.take_changes());
    save_due_ = clock_.now() + SAVE_INTERVAL;
}

// ---- Blocks

bool Saving::store(Block& block) {
    map_.settle_light();
    block.maybe_changed = false;
    const bool meta_changed =
        std::any_of(block.metas.begin(), block.metas.end(), [](const auto& m) { return m.second->changed(); });
    if (!block.changed && !meta_changed) return true;
    if (block.active) actions_.note_acted_until(block);
    block.nodes.pack();
    if (!storage_.save_block(block, objects_.stored_in(block.pos))) return false;
    block.changed = false;
    for (auto& [_, meta] : block.metas) meta->set_changed(false);
    return true;
}

void Saving::look_up_objects() {
    object_blocks_ = objects_.take_unstored();
    for (const BlockPos pos : object_blocks_)
        if (Block* block = map_.block(pos)) block->changed = true;
}

void Saving::store_objects(std::size_t count) {
    for (; count > 0 && !object_blocks_.empty(); --count, object_blocks_.pop_back())
        if (Block* block = map_.block(object_blocks_.back())) store(*block);
}

// Stores at most `count` of the blocks whose first change since they were last stored was at `settled` or before. The
// oldest changes come first.
void Saving::store_changed(std::size_t count, std::int64_t settled) {
    std::deque<Map::MaybeChanged>& maybe_changed = map_.maybe_changed();
    for (; count > 0 && !maybe_changed.empty() && maybe_changed.front().since <= settled; --count) {
        Block* block = map_.block(maybe_changed.front().pos);
        maybe_changed.pop_front();
        if (block != nullptr && block->maybe_changed) store(*block);
    }
}

// Changes after the returned time are too recent to be stored. Shortly before a save, none are.
std::int64_t Saving::settled() const {
    return save_due_ - clock_.now() > STORE_DELAY ? clock_.now() - STORE_DELAY : clock_.now();
}

bool Saving::store_ahead() {
    const std::deque<Map::MaybeChanged>& maybe_changed = map_.maybe_changed();
    store_changed(BLOCKS_AHEAD, settled());
    return !maybe_changed.empty() && maybe_changed.front().since <= settled();
}

void Saving::store_some() {
    const std::int64_t time_left = save_due_ - clock_.now();
    const std::size_t maybe_changed = map_.maybe_changed().size();
    if (time_left > STORE_DELAY) return store_changed(BLOCKS_PER_STEP + maybe_changed / 20, settled());
    // Shortly before a save, all changed blocks are stored, in equal parts for each step left. Blocks in which only
    // creatures and items have changed are included from here on.
    if (std::exchange(looked_up_for_, save_due_) != save_due_) look_up_objects();
    const auto steps_left = static_cast<std::size_t>(std::max<std::int64_t>(1, (time_left + STEP / 2) / STEP));
    store_objects(1 + object_blocks_.size() / steps_left);
    store_changed(1 + maybe_changed / steps_left, settled());
}

void Saving::store_all() {
    store_objects(object_blocks_.size());
    look_up_objects();
    store_objects(object_blocks_.size());
    store_changed(std::numeric_limits<std::size_t>::max(), clock_.now());
}

}  // namespace hearthvale
