#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "engine/base/feed.h"
#include "engine/base/random.h"
#include "engine/base/settings.h"
#include "engine/objects/entity.h"
#include "engine/objects/node_boxes.h"
#include "engine/world/map.h"

namespace hearthvale {

class DroppedItem;
class Player;

struct RayHit {
    Pointed what;
    Vec point;
    Vec normal;  // of the face that was hit; zero when the ray starts inside the box
};

struct PathOptions {
    int search_distance = 16;  // how far the path may lead out of the box between its ends, in nodes
    int max_jump = 1;
    int max_drop = 4;
};

// All players and all entities that are awake, and the searches among them. The entities of blocks far from all players
// are asleep: they are stored with their block.
class Objects {
public:
    Objects(Map& map, Registry& content, Feed& feed, Log& log, Random& random, Settings& settings);
    ~Objects();

    // Replaces the type if it is registered already. The new type's `make` may return a class derived from that of the
    // old one.
    void register_entity(const std::string& name, EntityDef def);
    const EntityDef* entity_def(const std::string& name) const;
    const std::vector<std::string>& entity_names() const { return def_order_; }

    // These return nullptr when there is no such object, entity or player any more.
    Object* find(ObjectId id) const;
    Entity* entity(ObjectId id) const;
    Player* player(ObjectId id) const;

    // Makes an entity and activates it before returning. Returns nullptr when the type is unknown, when the position
    // isn't in memory, or when the entity has already removed itself.
    Entity* add(const std::string& type, Vec position, const std::string& data = "");
    // Puts an item stack into the world. Returns nullptr for an empty stack, and when the position isn't in memory.
    DroppedItem* drop(Vec position, ItemStack stack);
    // Adds a stack to the receiver's list "main". What has no room there is dropped at his feet.
    void give(Actor receiver, ItemStack stack);
    // Turn a node that was removed from the map into a falling object, or into dropped items.
    void let_fall(Pos pos, Node node, const NodeMeta& meta);
    void drop_node(Pos pos, Node node, const NodeMeta& meta);

    // Returns the players and entities within a radius, in the order of their ids.
    std::vector<Object*> within(Vec centre, double radius) const;
    // Like `within`, but looks at no more than `most` objects in each block, at different ones for each `turn`. This
    // keeps searches in large heaps fast. Entities that are at rest stay so.
    std::vector<Object*> some_within(Vec centre, double radius, std::size_t most, std::size_t turn) const;
    std::vector<Object*> all() const;
    // Returns how many objects there are. Entities that are at rest stay so.
    std::size_t count() const { return objects_.size() - gone_.size(); }
    // Returns how many entities of a type are within a radius.
    int count_type(const std::string& type, Vec centre, double radius) const;

    // Returns what a ray hits, nearest first. It hits the selection boxes of pointable nodes and, with `objects`, of
    // pointable objects. With `liquids`, it also hits all liquids.
    std::vector<RayHit> ray(Vec from, Vec to, bool objects = true, bool liquids = false) const;
    // Whether there is only air between two positions. If not, `blocked` is set to the first node that isn't air.
    bool line_of_sight(Vec from, Vec to, Pos* blocked = nullptr) const;
    // Whether a body has room among the nodes where it is and all along a short way.
    bool has_room(const Cuboid& body, const Vec& way) const;
    // Returns the position in `places`, nearest to `wanted`, at which a body has room among the nodes, or nullopt when
    // there is none.
    std::optional<Vec> nearest_room(const Cuboid& body, const Vec& wanted, const Cuboid& places) const;
    // Whether `body` would have room at a position, and a node under its feet.
    bool can_stand(const Object& body, const Vec& at) const;
    // Returns where `body` stands when it gets up in the middle of a node: on the ground or, if it has no room there,
    // on the furniture in that node. Returns nullopt when it has no room at all.
    std::optional<Vec> place_to_stand(const Object& body, Pos node) const;
    // Returns the place nearest to `near` where somebody with this collision box can stand, dry and unharmed, with his
    // feet in one of the nodes `feet`. Land that isn't in memory is left out.
    std::optional<Vec> safe_place(const Cuboid& body, const Vec& near, const Box& feet) const;
    // Returns a path for somebody who is two nodes tall: the nodes in which his feet stand one after the other, from
    // the ground under `from` to the ground under `to`. It is empty when no path is found.
    std::vector<Pos> find_path(Pos from, Pos to, const PathOptions& options = {}) const;

    // Returns how hard a blow pushes an object, in nodes per second. Packages may replace it.
    Hook<double(Object& punched, const Punch& punch, double distance, int damage)> knockback;

    // ---- For the engine.

    Object& adopt(std::unique_ptr<Object> object);  // gives the object its id
    void step_players(double dtime);
    void step(double dtime);  // steps the entities in the order of their ids
    void end_step();          // deletes the objects that were removed
    // Moves an object by its velocity, as far as nothing stops it. With `keeps_footing`, it doesn't walk over edges.
    void move(Object& object, double dtime, bool keeps_footing = false);
    // Makes entities of the block's stored objects. While it isn't active, only those that stay awake there are made.
    void wake(Block& block, double seconds_away);
    void put_away(Block& block);  // stores the entities in the block and removes them
    // Returns all entities of a block as they are to be stored now, awake or not, and remembers that they were stored
    // like this.
    std::vector<StoredObject> stored_in(BlockPos block);
    int count_in(BlockPos block) const;
    // Objects that rest on or in these nodes then check whether they still can.
    void nodes_changed(const Box& nodes);
    // Lets an entity get steps again. Called for each entity that a caller may change.
    void end_rest(Object& object) const;
    // Returns the blocks whose stored objects may be out of date: those with an entity that has changed since it was
    // stored or was stored some time ago, and those that an entity has entered or left since the last call.
    std::vector<BlockPos> take_unstored();

    std::function<std::vector<ItemStack>(Pos, Node, const NodeMeta&)> node_drops;  // what a removed node yields
    std::function<void(Player&, Actor killer, const std::string& reason)> player_died;
    std::function<bool(Player&, const Punch&, int damage)> player_punched;  // true: it has dealt with the blow
    std::function<void(Player&)> player_taken_away;  // called before `Player::set_position` moves a player

    Map& map;
    Registry& content;
    Feed& feed;
    Log& log;
    Random& random;
    const Setting<bool> enable_damage;
    const Setting<bool> enable_pvp;

private:
    friend class Object;

    Entity* make(const std::string& type, Vec position);
    // Lets players pick up the items that lie at their feet.
    void pick_up_items(double dtime);
    void put_away(Entity& entity, Block& block);
    void put_away_outside(Entity& entity);
    void store(Entity& entity, std::vector<StoredObject>& stored);
    bool stored_as_it_is(const Entity& entity) const;
    std::vector<Entity*> entities_in(BlockPos block) const;  // in the order of their ids
    // `moved`, `leave_block` and `removed` keep `by_block_` and `unstored_` up to date.
    void moved(Object& object, BlockPos from);
    void leave_block(Object& object, BlockPos block);
    void removed(Object& object);
    void fetch_ahead() const;
    void step(Entity& entity, double dtime);
    void add_awake(Entity& entity) const;
    bool let_rest(Entity& entity, double since);  // returns whether the entity rests now
    void tell_rest(Entity& entity) const;         // tells the entity how long it has rested until now
    // Like `find`, but also returns an object that was removed in this step.
    Object* find_any(ObjectId id) const;

    // Calls `f(Object&)` for all objects in a region and perhaps for some outside it, in no particular order.
    template <class F>
    void for_each_near(const Cuboid& region, F&& f) const;
    // The same for all objects whose boxes reach into the region.
    template <class F>
    void for_each_reaching(const Cuboid& region, F&& f) const;
    // Whether a body has room where it is, and a node less than `drop` below its feet.
    bool has_footing(const Cuboid& body, double drop) const;
    // Returns how far an object gets on a short way. Its velocity becomes 0 on each axis on which something stops it.
    Vec stride(Object& object, const Cuboid& body, const Vec& way, bool keeps_footing);
    // Returns how high a step the object can take: from the ground, out of a liquid at its surface, or off the end of a
    // ladder.
    double step_height(const Object& object, const Cuboid& body) const;
    // Whether the object stands still on the node below, as most objects do most of the time. It then doesn't have to
    // be moved.
    bool check_footing(Object& object);
    void look_for_obstacles(const Object& mover, const Cuboid& body, const Cuboid& region);
    // Returns how far a body gets along an axis before one of the obstacles stops it.
    double free_way(const Cuboid& body, double Vec::*axis, double way, bool* by_object) const;

    std::uint32_t last_number_ = 0;
    double since_picked_up_ = 0;
    std::map<ObjectId, std::unique_ptr<Object>> objects_;
    std::map<ObjectId, Player*> players_;
    // Entities at rest get no steps at all, since thousands of them may lie in a heap. When any public function but
    // `some_within` returns such an entity, it gets steps again, since the caller may push it.
    mutable std::vector<Entity*> awake_;                     // those not at rest, in the order of their ids
    mutable std::size_t turn_ = 0;                           // the index of the entity that has its step now
    mutable std::set<std::pair<double, ObjectId>> resting_;  // with the time at which their rest ends
    std::unordered_set<BlockPos> changed_blocks_;
    double now_ = 0;  // the time of all steps so far, in seconds
    PlaceIndex<BlockPos, std::vector<Object*>> by_block_;
    std::set<BlockPos> unstored_;
    std::vector<ObjectId> gone_;  // removed, but still in use until the end of the step
    std::unordered_map<std::string, EntityDef> defs_;
    std::vector<std::string> def_order_;

    NodeBoxes boxes_;
    double reach_ = 0;  // the farthest that a box of any object reaches from the object's position, on any axis
    std::vector<Cuboid> obstacles_;  // the boxes in the way of the moving object: those of nodes, then those of objects
    std::size_t node_obstacles_ = 0;
};

template <class F>
void Objects::for_each_near(const Cuboid& region, F&& f) const {
    const auto visit = [&](BlockPos, const std::vector<Object*>& objects) {
        for (Object* object : objects) f(*object);
    };
    const Box nodes{node_at(region.min), node_at(region.max)};
    // The region around a long ray has more blocks than there are blocks with objects.
    if (nodes.volume() / BLOCK_NODES > by_block_.size())
        by_block_.for_each(visit);
    else
        for_each_block(nodes, [&](BlockPos pos) {
            if (const auto* objects = by_block_.find(pos)) visit(pos, *objects);
        });
}

template <class F>
void Objects::for_each_reaching(const Cuboid& region, F&& f) const {
    const Vec reach{reach_, reach_, reach_};
    for_each_near({region.min - reach, region.max + reach}, f);
}

}  // namespace hearthvale
