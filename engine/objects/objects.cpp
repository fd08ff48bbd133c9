/*
 * Owns the objects of the world, finds them by id or place, and runs their steps. `objects_` holds
 * them, `by_block_` lists them by the block they are in, and `awake_` holds the entities that need
 * steps, sorted by number. An idle entity moves from `awake_` to `resting_` until its time is up,
 * a node near it changes, or a lookup such as `find` hands it out; `end_rest` then makes up for
 * the time. Removed objects stay in memory until `end_step`, which must not run inside `step`,
 * since it shrinks the list that `step` walks through.
 */
#include "engine/objects/objects.h"

#include <algorithm>

#include "engine/objects/dropped_item.h"
#include "engine/objects/falling_node.h"
#include "engine/objects/player.h"

namespace hearthvale {
namespace {

constexpr std::size_t READ_EACH_STEP = 256;  // the bytes at the beginning of an entity that each step reads

// Numbers rise in the order of adoption, so sorted results don't depend on the order within the
// block lists, which changes as objects move.
bool by_number(const Object* a, const Object* b) { return a->id() < b->id(); }

}  // namespace

Objects::Objects(Map& map_, Registry& content_, Feed& feed_, Log& log_, Random& random_, Settings& settings)
    // By default, a blow pushes with one node per second for each hit point, but with at most 10.
    : knockback([](Object&, const Punch&, double, int damage) { return std::clamp(damage, 0, 10); }),
      map(map_),
      content(content_),
      feed(feed_),
      log(log_),
      random(random_),
      enable_damage(settings, "enable_damage", true, "Players can lose health, and get hungry."),
      enable_pvp(settings, "enable_pvp", true, "Players can hurt each other."),
      boxes_(map_, content_) {
    register_entity(DroppedItem::TYPE, DroppedItem::def());
    register_entity(FallingNode::TYPE, FallingNode::def());
}

Objects::~Objects() = default;

// ---- Types

void Objects::register_entity(const std::string& given, EntityDef def) {
    // A leading colon says that a package registers a name with another package's prefix on purpose.
    const std::string name = given.starts_with(':') ? given.substr(1) : given;
    def.name = name;
    // A name that is registered again gets the new definition but keeps its place in the order.
    if (!defs_.contains(name)) def_order_.push_back(name);
    defs_[name] = std::move(def);
}

const EntityDef* Objects::entity_def(const std::string& name) const {
    const auto it = defs_.find(name);
    return it == defs_.end() ? nullptr : &it->second;
}

// ---- Finding objects

Object* Objects::find_any(ObjectId id) const {
    const auto it = objects_.find(id);
    if (it == objects_.end()) return nullptr;
    // The caller may change the object, and a resting entity has no steps in which that would
    // show. So whoever gets an object by its id gets it awake.
    end_rest(*it->second);
    return it->second.get();
}

Object* Objects::find(ObjectId id) const {
    Object* object = find_any(id);
    return object != nullptr && !object->removed() ? object : nullptr;
}

Player* Objects::player(ObjectId id) const {
    Object* object = find(id);
    return object != nullptr ? object->player() : nullptr;
}

Entity* Objects::entity(ObjectId id) const {
    Object* object = find(id);
    // An object that isn't a player is an entity, which makes the cast valid.
    return object != nullptr && !object->is_player() ? static_cast<Entity*>(object) : nullptr;
}

std::vector<Object*> Objects::all() const {
    std::vector<Object*> found;
    for (const auto& [_, object] : objects_)
        if (!object->removed()) found.push_back(object.get());
    // Done after the loop, because `end_rest` calls `on_rested`, and an object added there would
    // disturb a walk through `objects_`.
    for (Object* object : found) end_rest(*object);
    return found;
}

int Objects::count_type(const std::string& type, Vec centre, double radius) const {
    int count = 0;
    const Vec r{radius, radius, radius};
    for_each_near({centre - r, centre + r}, [&](const Object& object) {
        // Only reads the objects, so those at rest can stay so. The region is a cube, and the
        // distance cuts it down to a ball.
        count += !object.removed() && distance(object.position(), centre) <= radius && object.type() == type;
    });
    return count;
}

std::vector<Object*> Objects::within(Vec centre, double radius) const {
    std::vector<Object*> found;
    const Vec r{radius, radius, radius};
    for_each_near({centre - r, centre + r}, [&](Object& object) {
        if (distance(object.position(), centre) <= radius) found.push_back(&object);
    });
    std::sort(found.begin(), found.end(), by_number);
    for (Object* object : found) end_rest(*object);
    return found;
}

std::vector<Object*> Objects::some_within(Vec centre, double radius, std::size_t most, std::size_t turn) const {
    std::vector<Object*> found;
    for_each_block({node_at(centre - Vec{radius, radius, radius}), node_at(centre + Vec{radius, radius, radius})},
                   [&](BlockPos pos) {
                       const auto* block = by_block_.find(pos);
                       if (block == nullptr) return;
                       const std::vector<Object*>& all = *block;
                       // Takes at most `most` objects from each block, and the next ones with each
                       // turn. With 10 objects and a `most` of 4, turn 0 takes 0 to 3, turn 1
                       // takes 4 to 7, and turn 2 takes 8, 9, 0 and 1. Those too far away are
                       // dropped after the choice, so a block may give fewer. Unlike `within`,
                       // this doesn't end any rest.
                       const std::size_t first = all.size() > most ? turn * most % all.size() : 0;
                       for (std::size_t i = 0; i < std::min(most, all.size()); ++i)
                           if (Object* object = all[(first + i) % all.size()];
                               distance(object->position(), centre) <= radius)
                               found.push_back(object);
                   });
    std::sort(found.begin(), found.end(), by_number);
    return found;
}

int Objects::count_in(BlockPos block) const {
    const auto* objects = by_block_.find(block);
    return objects == nullptr ? 0 : static_cast<int>(objects->size());
}

std::vector<Entity*> Objects::entities_in(BlockPos block) const {
    std::vector<Entity*> found;
    if (const auto* objects = by_block_.find(block))
        for (Object* object : *objects)
            if (!object->is_player()) found.push_back(static_cast<Entity*>(object));
    std::sort(found.begin(), found.end(), by_number);
    return found;
}

// ---- Adding and removing objects

Object& Objects::adopt(std::unique_ptr<Object> object) {
    Object& added = *object;
    // The position must be set by now, since it decides in which block the object is listed below.
    added.id_ = {++last_number_};
    objects_.emplace(added.id_, std::move(object));
    if (Player* player = added.player())
        players_.emplace(added.id_, player);
    else
        add_awake(static_cast<Entity&>(added));
    const BlockPos block = BlockPos::of(node_at(added.position_));
    by_block_[block].push_back(&added);
    unstored_.insert(block);
    return added;
}

void Objects::leave_block(Object& object, BlockPos block) {
    // The block must have a list, as it does while the object is in it. Empty lists are erased, so
    // a block that is found has at least one object.
    std::vector<Object*>& objects = *by_block_.find(block);
    std::erase(objects, &object);
    if (objects.empty()) by_block_.erase(block);
}

void Objects::moved(Object& object, BlockPos from) {
    const BlockPos to = BlockPos::of(node_at(object.position_));
    if (to == from) return;
    object.footing_.reset();  // the object isn't told when nodes change in the block that it has left
    leave_block(object, from);
    by_block_[to].push_back(&object);
    unstored_.insert({from, to});
}

void Objects::removed(Object& object) {
    // Takes the entity out of `resting_`. An id left there would make `step` look for an object
    // that `end_step` has already erased.
    end_rest(object);
    const BlockPos block = BlockPos::of(node_at(object.position_));
    leave_block(object, block);
    unstored_.insert(block);
    gone_.push_back(object.id_);
}

void Objects::end_step() {
    if (gone_.empty()) return;
    // Must come before the objects are erased, since it reads them through the pointers in
    // `awake_`.
    std::erase_if(awake_, [](const Entity* entity) { return entity->removed(); });
    for (const ObjectId id : std::exchange(gone_, {})) {
        players_.erase(id);
        objects_.erase(id);
    }
}

Entity* Objects::make(const std::string& type, Vec position) {
    const EntityDef* def = entity_def(type);
    if (def == nullptr) return nullptr;
    std::unique_ptr<Entity> entity = def->make(*this);
    entity->type_ = type;
    // Goes through `change` so that `reach_` covers the boxes of this type too. The hit points are
    // set afterwards, because `change` can only lower them.
    entity->change([&](ObjectProperties& p) { p = def->properties; });
    entity->hp_ = std::max(1, def->properties.hp_max);
    entity->position_ = position;
    return static_cast<Entity*>(&adopt(std::move(entity)));
}

Entity* Objects::add(const std::string& type, Vec position, const std::string& data) {
    if (!map.loaded(node_at(position))) return nullptr;
    Entity* entity = make(type, position);
    if (entity == nullptr) return nullptr;
    entity->on_activate(data, 0);
    // `on_activate` may already have removed the entity.
    return entity->removed() ? nullptr : entity;
}

// ---- Steps

void Objects::step(double dtime) {
    // Rests end first, for changed nodes and then for those whose time is up, so that these
    // entities take part in this step. The set is taken out beforehand, so blocks that change from
    // here on wait for the next step.
    for (const BlockPos pos : std::exchange(changed_blocks_, {}))
        if (const auto* objects = by_block_.find(pos))
            for (Object* object : *objects) {
                object->footing_.reset();
                end_rest(*object);
            }
    while (!resting_.empty() && resting_.begin()->first <= now_) end_rest(*objects_.at(resting_.begin()->second));
    pick_up_items(dtime);
    // Callbacks may add entities, which have their first step next time.
    const ObjectId last{last_number_};
    bool some_rest = false;
    // `turn_` is a member so that `add_awake` can correct it when it inserts an entity during the
    // loop. As the list is sorted by number, the first number above `last` ends the loop.
    for (turn_ = 0; turn_ < awake_.size() && awake_[turn_]->id_ <= last; ++turn_) {
        fetch_ahead();
        Entity& entity = *awake_[turn_];
        if (!entity.removed()) step(entity, dtime);
        // The entity has already had this step, so its rest counts from the step's end, while
        // `now_` is still the time at its beginning.
        if (!entity.removed() && let_rest(entity, now_ + dtime)) some_rest = true;
    }
    // Waits until the loop is over, since erasing would shift the entities still to come. One that
    // was woken again in the meantime has a `rests_until_` of 0 and stays.
    if (some_rest) std::erase_if(awake_, [](const Entity* entity) { return entity->rests_until_ > 0; });
    now_ += dtime;
}

// The entities around many players don't fit into the processor's caches. While one entity has its step, the memory
// that the next ones need is therefore fetched already.
void Objects::fetch_ahead() const {
    // Near the end of the list, this gives the last entity again. At turn 5, the first 256 bytes
    // of entity 7 are fetched in four pieces of 64, and also the block around entity 6, whose own
    // position was fetched a turn earlier.
    const auto after = [&](std::size_t turns) { return awake_[std::min(turn_ + turns, awake_.size() - 1)]; };
    const char* const entity = reinterpret_cast<const char*>(after(2));
    for (std::size_t i = 0; i < READ_EACH_STEP; i += 64) __builtin_prefetch(entity + i);
    __builtin_prefetch(map.block(BlockPos::of(node_at(after(1)->position_))));
}

void Objects::step(Entity& entity, double dtime) {
    const ObjectProperties& properties = entity.properties_;
    // An attached entity gets its position from its parent, so it touches nothing by itself.
    if (entity.attachment())
        entity.contacts_ = {};
    else
        move(entity, dtime);
    entity.rotation.y += properties.spin * dtime;
    // Replaces the yaw, including the spin just added. Without sideways motion there is no
    // direction to face, so the old yaw stays.
    if (properties.faces_motion && (entity.velocity.x != 0 || entity.velocity.z != 0))
        entity.rotation.y = dir_to_yaw(entity.velocity) + *properties.faces_motion * std::numbers::pi / 180;
    entity.on_step(dtime, entity.contacts_);
    if (!entity.removed()) put_away_outside(entity);
}

void Objects::step_players(double dtime) {
    // Removed players stay in `players_` until `end_step`.
    for (const auto& [_, player] : players_)
        if (!player->removed()) player->step(dtime);
}

// ---- Rest

bool Objects::let_rest(Entity& entity, double since) {
    const double idle = entity.idle();
    if (idle <= 0 || entity.attachment_ || !entity.children_.empty() || !entity.properties_.physical) return false;
    // Entities rest only on nodes that fill their cube. On a node such as a bed, an entity would stay in the air when
    // that node is turned, since objects aren't told of this.
    if (!check_footing(entity) || !entity.footing_) return false;
    // With a `now_` of 100, a step of 0.05 and an `idle` of 2, the rest lasts from 100.05 to
    // 102.05. `rests_until_` must equal the time in `resting_`, since `end_rest` uses it to find
    // the entry; 0 means awake.
    entity.rests_since_ = since;
    entity.rests_until_ = since + idle;
    resting_.emplace(entity.rests_until_, entity.id_);
    return true;
}

void Objects::add_awake(Entity& entity) const {
    const auto place = std::lower_bound(awake_.begin(), awake_.end(), &entity, by_number);
    // An entity whose rest began in this step is still in the list.
    if (place != awake_.end() && *place == &entity) return;
    // An insertion at or before the current place moves the current entity one place on. If
    // `turn_` is 4 and the new place is 2, `turn_` becomes 5 and still means the same entity,
    // which otherwise would have a second step.
    if (static_cast<std::size_t>(place - awake_.begin()) <= turn_) ++turn_;
    awake_.insert(place, &entity);
}

void Objects::end_rest(Object& object) const {
    if (object.is_player()) return;
    auto& entity = static_cast<Entity&>(object);
    // Set to 0 before `on_rested` runs, so that a lookup of this entity from there returns at once
    // instead of ending the rest twice.
    const double until = std::exchange(entity.rests_until_, 0);
    if (until == 0) return;
    resting_.erase({until, entity.id_});
    add_awake(entity);
    entity.rests_since_stored_ = false;
    tell_rest(entity);
}

void Objects::tell_rest(Entity& entity) const {
    // A rest that began in this step starts later than `now_`, which would give a negative time.
    // `rests_since_` then moves up by what was told, so the same time isn't counted twice. After 3
    // seconds with a spin of 0.5, the yaw grows by 1.5.
    const double rested = std::max(0.0, now_ - entity.rests_since_);
    entity.rests_since_ += rested;
    entity.rotation.y += entity.properties_.spin * rested;
    entity.on_rested(rested);
}

void Objects::nodes_changed(const Box& nodes) {
    // The region includes objects that stand on the highest of the nodes.
    for_each_block({nodes.min, nodes.max + Pos{0, static_cast<int>(reach_) + 1, 0}}, [&](BlockPos pos) {
        // Only notes the block; the next `step` wakes its objects, once for however many nodes
        // changed. The region reaches up by whole nodes: a `reach_` of 1.5 gives 2.
        if (by_block_.find(pos) != nullptr) changed_blocks_.insert(pos);
    });
}

}  // namespace hearthvale
