#include "engine/active_area.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include "engine/objects/objects.h"

namespace hearthvale {
namespace {

// Who walks to and fro over a border doesn't wake and put to sleep the same blocks each time.
constexpr std::int64_t LOOKS_EVERY = Clock::SECOND;
// What has just changed may change again.
constexpr std::int64_t SETTLED = Clock::SECOND;

int steps_between(BlockPos a, BlockPos b) {
    return std::max({std::abs(a.x - b.x), std::abs(a.y - b.y), std::abs(a.z - b.z)});
}

// The blocks that somebody needs, from his own one, the nearest first.
const std::vector<BlockPos>& needed() {
    static const std::vector<BlockPos> offsets = [] {
        std::vector<BlockPos> all;
        for_each_block(BlockPos{}.box().grown(ActiveArea::LOADED * BLOCK_SIZE), [&](BlockPos p) { all.push_back(p); });
        std::stable_sort(all.begin(), all.end(),
                         [](BlockPos a, BlockPos b) { return steps_between({}, a) < steps_between({}, b); });
        return all;
    }();
    return offsets;
}

BlockPos operator+(BlockPos a, BlockPos b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }

}  // namespace

ActiveArea::ActiveArea(Map& map, Terrain& terrain, Objects& objects, Players& players, BlockActions& actions,
                       Storage& storage, const Clock& clock)
    : map_(map), terrain_(terrain), objects_(objects), players_(players), actions_(actions), storage_(storage), clock_(clock) {}

// ---- Coming

void ActiveArea::follow_players(bool wait) {
    find_centres();
    if (std::all_of(centres_.begin(), centres_.end(), [](const Centre& c) { return c.missing.empty(); })) return;
    ask_for_land(wait);
    wake_near_players();
}

void ActiveArea::find_centres() {
    std::vector<BlockPos> places;
    for (const Player* player : players_.connected()) places.push_back(BlockPos::of(node_at(player->position())));
    std::sort(places.begin(), places.end());
    places.erase(std::unique(places.begin(), places.end()), places.end());
    const auto is_same = [](const Centre& centre, BlockPos pos) { return centre.pos == pos; };
    if (std::equal(centres_.begin(), centres_.end(), places.begin(), places.end(), is_same)) return;

    std::vector<Centre> centres;
    auto former = centres_.begin();
    for (const BlockPos pos : places) {
        for (; former != centres_.end() && former->pos < pos; ++former)
            former_centres_.push_back(former->pos);
        if (former != centres_.end() && former->pos == pos) {
            centres.push_back(std::move(*former++));
            continue;
        }
        centres.push_back({pos, {}});
        for (const BlockPos offset : needed())
            if (in_world(pos + offset)) centres.back().missing.push_back(pos + offset);
    }
    for (; former != centres_.end(); ++former) former_centres_.push_back(former->pos);
    centres_ = std::move(centres);
}

void ActiveArea::ask_for_land(bool wait) {
    std::array<std::vector<BlockPos>, LOADED + 1> wanted;  // by the distance from a player
    for (const Centre& centre : centres_)
        for (const BlockPos pos : centre.missing)
            if (const Block* block = map_.block(pos); block == nullptr || !block->made)
                wanted[static_cast<std::size_t>(steps_between(centre.pos, pos))].push_back(pos);
    std::vector<BlockPos> nearest_first;
    for (const auto& ring : wanted) nearest_first.insert(nearest_first.end(), ring.begin(), ring.end());
    if (!nearest_first.empty()) terrain_.request(nearest_first, wait);
}

void ActiveArea::wake_near_players() {
    std::vector<Block*> woken;
    for (Centre& centre : centres_)
        std::erase_if(centre.missing, [&](BlockPos pos) {
            Block* block = map_.block(pos);
            if (block == nullptr || !block->made) return false;
            if (!block->active && steps_between(centre.pos, pos) <= ACTIVE) {
                map_.set_active(*block, true);
                woken.push_back(block);
            }
            return true;
        });
    std::sort(woken.begin(), woken.end(), [](const Block* a, const Block* b) { return a->pos < b->pos; });
    for (Block* block : woken) wake(*block);
}

void ActiveArea::wake(Block& block) {
    const auto slept = static_cast<double>(clock_.now() - block.acted_until) / Clock::SECOND;
    map_.wake_timers(block);
    actions_.activate(block);
    objects_.wake(block, std::max(0.0, slept));
}

// ---- Going

void ActiveArea::sleep(Block& block) {
    objects_.put_away(block);
    actions_.stamp(block);
    map_.set_active(block, false);
    map_.mark_changed(block);  // storage has to know that actions ran here until now
}

void ActiveArea::let_go() {
    const std::int64_t now = clock_.now();
    if (now - looked_ < LOOKS_EVERY) return;
    looked_ = now;
    for (const BlockPos pos : map_.take_arrived())
        if (Block* block = map_.block(pos)) left_blocks_.push_back({block->left = looked_, pos});
    for (const BlockPos centre : std::exchange(former_centres_, {})) leave(centre);

    for (; !left_blocks_.empty() && now - left_blocks_.front().at >= KEPT; left_blocks_.pop_front()) {
        const auto [at, pos] = left_blocks_.front();
        const Block* block = map_.block(pos);
        // Somebody may have been there since, or be there now.
        if (block != nullptr && block->left == at &&
            std::none_of(centres_.begin(), centres_.end(),
                         [&](const Centre& c) { return steps_between(c.pos, pos) <= LOADED; }))
            unload(pos);
    }
}

// What only players in that block were near to.
void ActiveArea::leave(BlockPos former) {
    std::vector<BlockPos> others;
    for (const Centre& centre : centres_)
        if (steps_between(centre.pos, former) <= 2 * LOADED) others.push_back(centre.pos);
    const auto near_player = [&](BlockPos pos, int distance) {
        return std::any_of(others.begin(), others.end(), [&](BlockPos p) { return steps_between(p, pos) <= distance; });
    };
    std::vector<BlockPos> abandoned;
    for (const BlockPos offset : needed()) {
        const BlockPos pos = former + offset;
        const bool awake = near_player(pos, ACTIVE);
        Block* block = awake ? nullptr : map_.block(pos);
        if (block == nullptr) continue;
        if (block->active) abandoned.push_back(pos);
        if (!near_player(pos, LOADED)) left_blocks_.push_back({block->left = looked_, pos});
    }
    // Objects that go to sleep may still act, and bring further blocks into memory.
    std::sort(abandoned.begin(), abandoned.end());
    for (const BlockPos pos : abandoned)
        if (Block* block = map_.block(pos)) sleep(*block);
}

void ActiveArea::unload(BlockPos pos) {
    Block* block = map_.block(pos);
    if (block == nullptr) return;
    if (block->active)
        sleep(*block);
    else
        objects_.put_away(*block);  // what has come since
    map_.settle_light();
    if (!store(*block)) {
        // Only memory has it.
        left_blocks_.push_back({block->left = looked_, pos});
        return;
    }
    map_.remove_block(pos);
    for (Centre& centre : centres_)
        if (steps_between(centre.pos, pos) <= LOADED) centre.missing.push_back(pos);
}

void ActiveArea::sleep_all() {
    std::vector<Block*> active;
    for (const auto& [_, blocks] : map_.active()) active.insert(active.end(), blocks.begin(), blocks.end());
    for (Block* block : active) sleep(*block);
}

// ---- Saving

bool ActiveArea::store(Block& block) {
    block.noted = false;
    const bool meta_changed =
        std::any_of(block.metas.begin(), block.metas.end(), [](const auto& m) { return m.second->changed(); });
    if (!block.changed && !meta_changed) return true;
    if (block.active) actions_.stamp(block);
    block.nodes.pack();
    if (!storage_.save_block(block, objects_.stored_in(block.pos))) return false;
    block.changed = false;
    for (auto& [_, meta] : block.metas) meta->set_changed(false);
    return true;
}

void ActiveArea::save_some() {
    std::deque<Map::Noted>& noted = map_.noted();
    const std::int64_t settled = clock_.now() - SETTLED;
    if (noted.empty() || noted.front().since > settled) return;
    map_.settle_light();
    for (std::size_t left = 50 + noted.size() / 10; left > 0 && !noted.empty() && noted.front().since <= settled; --left) {
        Block* block = map_.block(noted.front().pos);
        noted.pop_front();
        if (block != nullptr && block->noted) store(*block);
    }
}

void ActiveArea::save() {
    map_.settle_light();
    for (const BlockPos pos : objects_.take_touched())
        if (Block* block = map_.block(pos)) map_.mark_changed(*block);
    for (const Map::Noted& noted : std::exchange(map_.noted(), {}))
        if (Block* block = map_.block(noted.pos); block != nullptr && block->noted) store(*block);
}

}  // namespace hearthvale
