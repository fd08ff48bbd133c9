#include "engine/active_area.h"

#include <algorithm>
#include <cstdlib>

#include "engine/objects/objects.h"

namespace hearthvale {
namespace {

int steps_between(BlockPos a, BlockPos b) {
    return std::max({std::abs(a.x - b.x), std::abs(a.y - b.y), std::abs(a.z - b.z)});
}

}  // namespace

ActiveArea::ActiveArea(int active, int loaded, Map& map, Terrain& terrain, Objects& objects, Players& players,
                       BlockActions& actions, Storage& storage, const Clock& clock)
    : active_(active),
      loaded_(loaded),
      map_(map),
      terrain_(terrain),
      objects_(objects),
      players_(players),
      actions_(actions),
      storage_(storage),
      clock_(clock) {}

template <class F>
void ActiveArea::for_each_needed(BlockPos player, F&& f) const {
    for_each_block(player.box().grown(loaded_ * BLOCK_SIZE), f);
}

bool ActiveArea::near_player(BlockPos pos, int distance) const {
    return std::any_of(centres_.begin(), centres_.end(),
                       [&](const Centre& c) { return steps_between(c.pos, pos) <= distance; });
}

void ActiveArea::follow_players(bool wait) {
    find_centres();
    if (std::all_of(centres_.begin(), centres_.end(), [](const Centre& c) { return c.complete; })) return;
    ask_for_land(wait);
    wake_near_players();
}

void ActiveArea::find_centres() {
    std::vector<Centre> centres;
    for (const Player* player : players_.connected()) {
        const BlockPos pos = BlockPos::of(node_at(player->position()));
        const auto is_here = [pos](const Centre& c) { return c.pos == pos; };
        if (std::any_of(centres.begin(), centres.end(), is_here)) continue;
        const auto known = std::find_if(centres_.begin(), centres_.end(), is_here);
        centres.push_back(known == centres_.end() ? Centre{pos} : *known);
    }
    centres_ = std::move(centres);
}

void ActiveArea::ask_for_land(bool wait) {
    std::map<BlockPos, int> missing;  // how far from the nearest player
    for (const Centre& centre : centres_) {
        if (centre.complete) continue;
        for_each_needed(centre.pos, [&](BlockPos pos) {
            const Block* block = map_.block(pos);
            if (!in_world(pos) || (block != nullptr && block->made)) return;
            int& distance = missing.emplace(pos, loaded_).first->second;
            distance = std::min(distance, steps_between(centre.pos, pos));
        });
    }
    std::vector<BlockPos> wanted;
    for (const auto& [pos, _] : missing) wanted.push_back(pos);
    std::stable_sort(wanted.begin(), wanted.end(), [&](BlockPos a, BlockPos b) { return missing[a] < missing[b]; });
    if (!wanted.empty()) terrain_.request(wanted, wait);
}

void ActiveArea::wake_near_players() {
    std::vector<Block*> woken;
    for (Centre& centre : centres_) {
        if (centre.complete) continue;
        centre.complete = true;
        for_each_needed(centre.pos, [&](BlockPos pos) {
            Block* block = map_.block(pos);
            if (block == nullptr || !block->made) {
                centre.complete = centre.complete && !in_world(pos);
            } else if (steps_between(centre.pos, pos) <= active_ && !block->active) {
                block->active = true;
                woken.push_back(block);
            }
        });
    }
    for (Block* block : woken) wake(*block);
}

void ActiveArea::wake(Block& block) {
    const std::int64_t slept = block.acted_until < 0 ? 0 : clock_.now() - block.acted_until;
    map_.wake_timers(block);
    actions_.activate(block);
    objects_.wake(block, static_cast<double>(slept) / Clock::SECOND);
}

void ActiveArea::sleep(Block& block) {
    objects_.put_away(block);
    block.active = false;
    block.left = clock_.now();
    block.changed = true;  // storage has to know that actions ran here until now
}

void ActiveArea::let_go() {
    if (clock_.now() - looked_ < Clock::SECOND) return;
    looked_ = clock_.now();
    std::vector<BlockPos> abandoned, forgotten;
    for (const auto& [pos, block] : map_.blocks()) {
        if (block->active && !near_player(pos, active_)) abandoned.push_back(pos);
        if (near_player(pos, loaded_))
            block->left = clock_.now();
        else if (clock_.now() - block->left >= KEPT * Clock::SECOND)
            forgotten.push_back(pos);
    }
    // Objects that go to sleep may still act, and bring further blocks into memory.
    std::sort(abandoned.begin(), abandoned.end());
    for (const BlockPos pos : abandoned) sleep(*map_.block(pos));
    std::sort(forgotten.begin(), forgotten.end());
    for (const BlockPos pos : forgotten) unload(pos);
}

void ActiveArea::unload(BlockPos pos) {
    Block* block = map_.block(pos);
    if (block == nullptr) return;
    if (block->active)
        sleep(*block);
    else
        objects_.put_away(*block);  // what has come since
    store(*block);
    map_.remove_block(pos);
    for (Centre& centre : centres_) centre.complete = false;
}

void ActiveArea::store(Block& block) {
    map_.settle_light();
    const bool meta_changed =
        std::any_of(block.metas.begin(), block.metas.end(), [](const auto& m) { return m.second->changed(); });
    if (!block.changed && !meta_changed) return;
    storage_.save_block(block, objects_.stored_in(block.pos));
    block.changed = false;
    for (auto& [_, meta] : block.metas) meta->set_changed(false);
}

void ActiveArea::save() {
    for (const BlockPos pos : objects_.take_touched())
        if (Block* block = map_.block(pos)) block->changed = true;
    for (const auto& [_, block] : map_.blocks()) store(*block);
}

void ActiveArea::sleep_all() {
    std::vector<Block*> active;
    for (const auto& [_, block] : map_.blocks())
        if (block->active) active.push_back(block.get());
    std::sort(active.begin(), active.end(), [](const Block* a, const Block* b) { return a->pos < b->pos; });
    for (Block* block : active) sleep(*block);
}

}  // namespace hearthvale
