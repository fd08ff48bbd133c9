// How entities are stored with their block, and come back with it.
#include <algorithm>

#include "engine/objects/objects.h"

namespace hearthvale {
namespace {

// An entity that was stored more than this many seconds ago has to be stored again even if only its age has changed.
// The steps before a save, in which the blocks are stored, take less time than this.
constexpr double AGE_TOLERANCE = 5;

}  // namespace

void Objects::wake(Block& block, double seconds_away) {
    for (StoredObject& stored : std::exchange(block.objects, {})) {
        const EntityDef* const def = entity_def(stored.type);
        if (def == nullptr || !(block.active || (block.made && def->stays_awake))) {
            // An object of an unknown type stays stored too, since the package of that type may be back some day.
            block.objects.push_back(std::move(stored));
            continue;
        }
        Entity* const entity = make(stored.type, stored.position);
        entity->velocity = stored.velocity;
        entity->rotation = stored.rotation;
        entity->hp_ = std::clamp(stored.hp, 1, std::max(1, entity->properties_.hp_max));
        entity->on_activate(stored.data.to_text(), seconds_away);
    }
}

std::vector<StoredObject> Objects::stored_in(BlockPos pos) {
    std::vector<StoredObject> stored;
    if (const Block* block = map.block(pos)) stored = block->objects;
    for (Entity* entity : entities_in(pos)) store(*entity, stored);
    return stored;
}

void Objects::store(Entity& entity, std::vector<StoredObject>& stored) {
    entity.stored_.reset();
    if (entity.removed() || !entity.properties_.static_save) return;
    if (entity.rests_until_ > 0) tell_rest(entity);
    SharedText data = entity.saved_data();
    if (entity.removed()) return;
    stored.push_back({entity.type_, entity.position_, entity.velocity, entity.rotation, entity.hp_, std::move(data)});
    entity.stored_ = stored.back();
    entity.stored_at_ = now_;
    entity.rests_since_stored_ = entity.rests_until_ > 0;
}

bool Objects::stored_as_it_is(const Entity& entity) const {
    const auto& stored = entity.stored_;
    if (!stored || !entity.properties_.static_save) return !stored && !entity.properties_.static_save;
    return now_ - entity.stored_at_ < AGE_TOLERANCE && stored->position == entity.position_ &&
           stored->velocity == entity.velocity && stored->rotation == entity.rotation && stored->hp == entity.hp_ &&
           (entity.rests_since_stored_ || stored->data == entity.saved_data());
}

void Objects::put_away(Block& block) {
    // An entity may leave others behind when it is put away. Those are put away in the next round.
    for (int round = 0; round < 3; ++round)
        for (Entity* entity : entities_in(block.pos)) put_away(*entity, block);
    if (unstored_.erase(block.pos) != 0) map.mark_changed(block);
}

void Objects::put_away(Entity& entity, Block& block) {
    if (entity.removed()) return;
    end_rest(entity);
    const bool stays = entity.leave();
    // Riders are detached before the entity is stored, since its state may depend on them.
    while (!entity.children_.empty()) find_any(entity.children_.front())->detach();
    entity.detach();
    if (stays) store(entity, block.objects);
    entity.remove();
    map.mark_changed(block);
}

void Objects::put_away_outside(Entity& entity) {
    const Pos at = node_at(entity.position_);
    Block* block = map.block(BlockPos::of(at));
    if (block != nullptr && (block->active || (block->made && entity_def(entity.type_)->stays_awake))) return;
    if (!in_world(at) || entity.gets_lost()) return entity.remove();
    if (block == nullptr) block = map.load(BlockPos::of(at));
    if (block == nullptr) {
        // The entity waits in a block whose land isn't made yet.
        auto waiting = std::make_unique<Block>();
        waiting->pos = BlockPos::of(at);
        waiting->count_all();
        block = &map.add_block(std::move(waiting));
    }
    put_away(entity, *block);
}

std::vector<BlockPos> Objects::take_unstored() {
    std::vector<BlockPos> blocks;
    by_block_.for_each([&](BlockPos pos, const auto&) { blocks.push_back(pos); });
    for (const BlockPos pos : blocks) {
        const std::vector<Entity*> entities = entities_in(pos);
        if (!std::all_of(entities.begin(), entities.end(), [&](const Entity* e) { return stored_as_it_is(*e); }))
            unstored_.insert(pos);
    }
    const std::set<BlockPos> unstored = std::exchange(unstored_, {});
    return {unstored.begin(), unstored.end()};
}

}  // namespace hearthvale
