#include "engine/active_area.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <iterator>

#include "engine/objects/objects.h"

namespace hearthvale {
namespace {

// Blocks stay active for this long after a player has left them, so that walking to and fro over a border doesn't wake
// them and put them to sleep each time.
constexpr std::int64_t SLEEP_DELAY = Clock::SECOND;
// Many players may need many blocks at the same moment. Each step handles this many blocks and a part of the others
// that wait, so that none waits for long.
constexpr std::size_t WOKEN_PER_STEP = 100, CENTRES_PER_STEP = 2, UNLOADED_PER_STEP = 500;
// The most land that players may leave behind in memory, as a multiple of the land around all players. Even players who
// travel fast leave less behind within `UNLOAD_DELAY`.
constexpr std::size_t MOST_LEFT = 4;
// The longest time that one call may spend on asking for land, since it reads stored blocks meanwhile.
constexpr auto ASKING_TIME = std::chrono::milliseconds(4);

int steps_between(BlockPos a, BlockPos b) {
    return std::max({std::abs(a.x - b.x), std::abs(a.y - b.y), std::abs(a.z - b.z)});
}

bool near(const std::vector<BlockPos>& centres, BlockPos pos, int distance) {
    return std::any_of(centres.begin(), centres.end(),
                       [&](BlockPos centre) { return steps_between(centre, pos) <= distance; });
}

std::vector<BlockPos> those_near(const std::vector<BlockPos>& centres, BlockPos pos, int distance) {
    std::vector<BlockPos> found;
    std::copy_if(centres.begin(), centres.end(), std::back_inserter(found),
                 [&](BlockPos centre) { return steps_between(centre, pos) <= distance; });
    return found;
}

}  // namespace

ActiveArea::ActiveArea(int active, int loaded, Map& map, Terrain& terrain, Objects& objects, Players& players,
                       BlockActions& actions, Saving& saving, const Clock& clock)
    : active_(active),
      loaded_(loaded),
      map_(map),
      terrain_(terrain),
      objects_(objects),
      players_(players),
      actions_(actions),
      saving_(saving),
      clock_(clock) {}

bool ActiveArea::near_player(BlockPos pos, int distance) const { return near(centres_, pos, distance); }

// ---- Loading and waking blocks

void ActiveArea::follow_players(bool wait) {
    // The land around the blocks that players have just left was looked through already.
    std::vector<BlockPos> left;
    const std::vector<BlockPos> reached = find_centres(left);
    look_around(reached, left);
    if (wait) {
        terrain_.emerge_blocks({wanted_.begin(), wanted_.end()});
        wanted_.clear();
    } else {
        ask_for_land();
    }

    std::vector<BlockPos> asleep;
    const auto visit = [&](BlockPos pos) {
        const Block* block = map_.block(pos);
        if (block != nullptr && block->made && !block->active) asleep.push_back(pos);
    };
    for (const BlockPos pos : map_.take_arrived()) {
        if (Block* block = map_.block(pos)) to_unload_.push_back({block->left_at = clock_.now(), pos});
        if (near_player(pos, active_)) visit(pos);
    }
    for (const BlockPos centre : reached) {
        const std::vector<BlockPos> awake = those_near(left, centre, 2 * active_);
        for_each_block(centre.box().grown(active_ * BLOCK_SIZE), [&](BlockPos pos) {
            if (!near(awake, pos, active_)) visit(pos);
        });
    }
    std::sort(asleep.begin(), asleep.end());
    sleeping_.insert(sleeping_.end(), asleep.begin(), std::unique(asleep.begin(), asleep.end()));
    wake_some(wait ? sleeping_.size() : WOKEN_PER_STEP + sleeping_.size() / 5);
}

// Returns the blocks that players have entered since the last call, and adds those that they have left to `left`.
std::vector<BlockPos> ActiveArea::find_centres(std::vector<BlockPos>& left) {
    std::vector<BlockPos> centres, reached;
    for (const Player* player : players_.connected()) centres.push_back(BlockPos::of(node_at(player->position())));
    std::sort(centres.begin(), centres.end());
    centres.erase(std::unique(centres.begin(), centres.end()), centres.end());
    std::set_difference(centres_.begin(), centres_.end(), centres.begin(), centres.end(), std::back_inserter(left));
    std::set_difference(centres.begin(), centres.end(), centres_.begin(), centres_.end(), std::back_inserter(reached));
    for (const BlockPos pos : left) former_centres_.push_back({looked_, pos});
    centres_ = std::move(centres);
    looked_ = clock_.now();
    return reached;
}

void ActiveArea::look_around(const std::vector<BlockPos>& centres, const std::vector<BlockPos>& known) {
    std::vector<std::vector<BlockPos>> wanted(static_cast<std::size_t>(loaded_) + 1);  // by the distance from a player
    for (const BlockPos centre : centres) {
        const std::vector<BlockPos> seen = those_near(known, centre, 2 * loaded_);
        for_each_block(centre.box().grown(loaded_ * BLOCK_SIZE), [&](BlockPos pos) {
            if (near(seen, pos, loaded_)) return;
            const Block* block = map_.block(pos);
            if (in_world(pos) && (block == nullptr || !block->made))
                wanted[static_cast<std::size_t>(steps_between(centre, pos))].push_back(pos);
        });
    }
    for (const auto& ring : wanted) wanted_.insert(wanted_.end(), ring.begin(), ring.end());
}

bool ActiveArea::ask_for_land() {
    using std::chrono::steady_clock;
    const auto end = steady_clock::now() + ASKING_TIME;
    for (; !wanted_.empty(); wanted_.pop_front()) {
        if (steady_clock::now() > end) return true;
        // The players may have moved on since the block was put into the list.
        if (near_player(wanted_.front(), loaded_) && !terrain_.request(wanted_.front())) break;
    }
    return false;
}

bool ActiveArea::take_in_land() {
    const bool more = ask_for_land();
    return terrain_.enter_next() || more;
}

void ActiveArea::wake_some(std::size_t count) {
    std::vector<Block*> blocks;
    for (; blocks.size() < count && !sleeping_.empty(); sleeping_.pop_front()) {
        Block* block = map_.block(sleeping_.front());
        // The player may have moved on while the block was waiting.
        if (block != nullptr && !block->active && near_player(block->pos, active_)) {
            map_.set_active(*block, true);
            blocks.push_back(block);
        }
    }
    for (Block* block : blocks) {
        const double inactive = seconds_inactive(*block);
        map_.wake_timers(*block);
        actions_.activate(*block);
        objects_.wake(*block, inactive);
    }
}

double ActiveArea::seconds_inactive(const Block& block) const {
    return std::max(0.0, static_cast<double>(clock_.now() - block.acted_until) / Clock::SECOND);
}

// ---- Putting blocks to sleep and removing them

void ActiveArea::sleep(Block& block) {
    objects_.put_away(block);
    actions_.note_acted_until(block);
    map_.set_active(block, false);
    map_.mark_changed(block);  // storage has to know that actions ran here until now
}

void ActiveArea::sleep_and_unload(bool all) {
    const std::int64_t now = clock_.now();
    for (std::size_t left = all ? former_centres_.size() : CENTRES_PER_STEP + former_centres_.size() / 10;
         left > 0 && !former_centres_.empty() && now - former_centres_.front().at >= SLEEP_DELAY; --left) {
        leave_centre(former_centres_.front().pos);
        former_centres_.pop_front();
    }
    // Packages may use land while nobody is connected. As much of it may then stay in memory as for one player.
    const std::size_t players = std::max<std::size_t>(1, players_.connected().size());
    const std::size_t most = all ? to_unload_.size() : MOST_LEFT * players * Box::around({}, loaded_).volume();
    const std::size_t too_many = to_unload_.size() - std::min(to_unload_.size(), most);
    const std::size_t part =
        UNLOADED_PER_STEP + to_unload_.size() / 500 + std::min(too_many / 10, 8 * UNLOADED_PER_STEP);
    for (std::size_t left = all ? to_unload_.size() : part;
         left > 0 && !to_unload_.empty() && (now - to_unload_.front().at >= UNLOAD_DELAY || to_unload_.size() > most);
         --left) {
        const auto [at, pos] = to_unload_.front();
        to_unload_.pop_front();
        Block* const block = map_.block(pos);
        if (block == nullptr || block->left_at != at) continue;  // a player may have been near the block since then
        if (near_player(pos, loaded_))
            objects_.wake(*block, seconds_inactive(*block));
        else
            unload(pos);
    }
}

// Handles the blocks that were near players, or active, only because of players in `former`: puts the active ones to
// sleep, and adds all of them to `to_unload_`.
void ActiveArea::leave_centre(BlockPos former) {
    const std::vector<BlockPos> others = those_near(centres_, former, 2 * loaded_);
    std::vector<BlockPos> abandoned;
    for_each_block(former.box().grown(loaded_ * BLOCK_SIZE), [&](BlockPos pos) {
        const bool kept = near(others, pos, loaded_);
        if (kept && (steps_between(former, pos) > active_ || near(others, pos, active_))) return;
        Block* block = map_.block(pos);
        if (block == nullptr) return;
        if (block->active) abandoned.push_back(pos);
        to_unload_.push_back({block->left_at = clock_.now(), pos});
    });
    // Objects may still act when they go to sleep, and so bring further blocks into memory.
    for (const BlockPos pos : abandoned)
        if (Block* block = map_.block(pos)) sleep(*block);
}

void ActiveArea::unload(BlockPos pos) {
    Block* block = map_.block(pos);
    if (block == nullptr) return;
    if (block->active)
        sleep(*block);
    else
        objects_.put_away(*block);  // objects that have come since the block went to sleep
    if (!saving_.store(*block)) {
        // The block can't be stored and therefore stays in memory.
        to_unload_.push_back({block->left_at = clock_.now(), pos});
        sleeping_.push_back(pos);
        return;
    }
    map_.remove_block(pos);
    if (near_player(pos, loaded_)) wanted_.push_back(pos);
}

void ActiveArea::sleep_all() {
    std::vector<Block*> active;
    for (const auto& [_, region] : map_.active())
        active.insert(active.end(), region.blocks.begin(), region.blocks.end());
    for (Block* block : active) sleep(*block);
    for (Block* block : map_.blocks()) objects_.put_away(*block);  // those that stayed awake outside the active area
}

}  // namespace hearthvale
