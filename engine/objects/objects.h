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
    Vec normal;  // of the face that was met; without length when the ray starts inside
};

struct PathOptions {
    int search_distance = 16;
    int max_jump = 1;
    int max_drop = 4;
};

// All players and entities that are awake, and the questions about them.
class Objects {
public:
    Objects(Map& map, Registry& content, Feed& feed, Log& log, Random& random, Settings& settings);
    ~Objects();

    // A type registered again is replaced. Its maker may derive from the former type's class.
    void register_entity(const std::string& name, EntityDef def);
    const EntityDef* entity_def(const std::string& name) const;
    const std::vector<std::string>& entity_names() const { return def_order_; }

    // Nothing when the object is gone.
    Object* find(ObjectId id) const;
    Entity* entity(ObjectId id) const;
    Player* player(ObjectId id) const;

    // Makes an entity and activates it within the call. Null when the type is unknown, the place
    // isn't in memory, or it has removed itself already.
    Entity* add(const std::string& type, Vec position, const std::string& data = "");
    // An item stack that lies in the world; null for an empty one.
    DroppedItem* drop(Vec position, ItemStack stack);
    // Into somebody's main list; what has no room there falls at his feet.
    void give(Actor receiver, ItemStack stack);
    // A node that was removed goes on as a falling object, or lies there as items.
    void let_fall(Pos pos, Node node, const NodeMeta& meta);
    void drop_node(Pos pos, Node node, const NodeMeta& meta);

    // Players and entities within a radius, both included, in order of their numbers.
    std::vector<Object*> within(Vec centre, double radius) const;
    // The same, but in a heap only so many of them: others with each turn.
    std::vector<Object*> some_within(Vec centre, double radius, std::size_t most, std::size_t turn) const;
    std::vector<Object*> all() const;
    // How many entities of a type are within a radius.
    int count_type(const std::string& type, Vec centre, double radius) const;
    // How many sleep there, where the land is in memory and nobody is near.
    int count_asleep(const std::string& type, Vec centre, double radius) const;

    // What a ray meets, nearest first. It meets the selection boxes of nodes and objects that are pointable, and of all
    // liquids where these are wanted.
    std::vector<RayHit> ray(Vec from, Vec to, bool objects = true, bool liquids = false) const;
    // Whether only air lies between; otherwise `blocked` is told the first node that doesn't.
    bool line_of_sight(Vec from, Vec to, Pos* blocked = nullptr) const;
    // Whether the body has room there, and a node under its feet.
    bool can_stand(const Object& body, const Vec& at) const;
    // The place where a body stands that gets up in the middle of a node: on the furniture there, or else on the
    // ground. Nothing when it has no room.
    std::optional<Vec> place_to_stand(const Object& body, Pos node) const;
    // A way for somebody of two nodes' height, from node to node, both ends included; empty when
    // there is none within the distance.
    std::vector<Pos> find_path(Pos from, Pos to, const PathOptions& options = {}) const;

    // How hard a blow pushes: replaced by packages.
    Hook<double(Object& punched, const Punch& punch, double distance, int damage)> knockback;

    // ---- For the engine.

    Object& adopt(std::unique_ptr<Object> object);  // gives it a number
    void step_players(double dtime);
    void step(double dtime);  // of entities, by number
    void end_step();          // frees what was removed
    // Moves a body by its speed, as far as nothing stops it. One that keeps its footing doesn't walk
    // over edges.
    void move(Object& object, double dtime, bool keeps_footing = false);
    void wake(Block& block, double seconds_away);  // its stored objects come to life
    void put_away(Block& block);                   // and back: the block leaves the active area
    // As they are stored now, awake or not. It is noted that they are.
    std::vector<StoredObject> stored_in(BlockPos block);
    int count_in(BlockPos block) const;
    // Nodes have changed there: what rests on them or in them looks again.
    void stir(const Box& nodes);
    // Who may be changed from outside has steps again.
    void rouse(Object& object) const;
    // Blocks whose stored objects are out of date: where an entity is other than it was stored or only has been so for
    // a while, or where one has been since the last call.
    std::vector<BlockPos> take_touched();

    std::function<std::vector<ItemStack>(Pos, Node, const NodeMeta&)> node_drops;  // what a node yields
    std::function<void(Player&, Actor killer, const std::string& reason)> player_died;
    std::function<bool(Player&, const Punch&, int damage)> player_punched;  // true: dealt with
    std::function<void(Player&)> player_taken_away;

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
    // Players take what lies at their feet.
    void pick_up_items(double dtime);
    void put_away(Entity& entity, Block& block);
    void put_away_outside(Entity& entity);
    void store(Entity& entity, std::vector<StoredObject>& stored);
    bool stored_as_it_is(const Entity& entity) const;
    std::vector<Entity*> entities_in(BlockPos block) const;  // by number
    // Keeps the index by blocks.
    void moved(Object& object, BlockPos from);
    void leave_block(Object& object, BlockPos block);
    void removed(Object& object);
    void fetch_ahead() const;
    void step(Entity& entity, double dtime);
    void add_awake(Entity& entity) const;
    bool let_rest(Entity& entity, double since);  // whether it does
    void tell_rest(Entity& entity) const;         // how long it has been until now
    // Also one that was removed in this step.
    Object* kept(ObjectId id) const;

    // Calls f(Object&) for all objects in a region and perhaps for others, in no order.
    template <class F>
    void for_each_near(const Cuboid& region, F&& f) const;
    // The same for all whose boxes reach into it.
    template <class F>
    void for_each_reaching(const Cuboid& region, F&& f) const;
    // One short way of a body; answers how far it gets. What stops it takes its speed on that axis.
    Vec stride(Object& object, const Cuboid& body, const Vec& way, bool keeps_footing);
    // How high a step it takes: from the ground, out of a liquid at its surface, or off a ladder at its end.
    double step_height(const Object& object, const Cuboid& body) const;
    // Whether it stands still on the node below, as most do most of the time: then it just goes on so.
    bool rests(Object& object);
    void look_for_obstacles(const Object& mover, const Cuboid& body, const Cuboid& region);
    // How far a body gets along an axis among the obstacles.
    double free_way(const Cuboid& body, double Vec::*axis, double way, bool* by_object) const;

    std::uint32_t last_number_ = 0;
    double since_picked_up_ = 0;
    std::map<ObjectId, std::unique_ptr<Object>> objects_;
    std::map<ObjectId, Player*> players_;
    // Entities at rest aren't visited at all: thousands may lie in a heap. Asking for one rouses it, so that whoever
    // gets it may push it.
    mutable std::vector<Entity*> awake_;                     // by number
    mutable std::size_t turn_ = 0;                           // who of them has his step
    mutable std::set<std::pair<double, ObjectId>> resting_;  // by the time at which they have to do something
    std::unordered_set<BlockPos> stirred_;
    double now_ = 0;  // seconds of steps
    PlaceIndex<BlockPos, std::vector<Object*>> by_block_;
    std::set<BlockPos> touched_;
    std::vector<ObjectId> gone_;  // removed, but still in use until the end of the step
    std::unordered_map<std::string, EntityDef> defs_;
    std::vector<std::string> def_order_;

    NodeBoxes boxes_;
    double reach_ = 0;               // no box reaches farther from its object's position, on any axis
    std::vector<Cuboid> obstacles_;  // of the body that moves: nodes, then objects
    std::size_t node_obstacles_ = 0;
};

template <class F>
void Objects::for_each_near(const Cuboid& region, F&& f) const {
    const auto visit = [&](BlockPos, const std::vector<Object*>& objects) {
        for (Object* object : objects) f(*object);
    };
    const Box nodes{node_at(region.min), node_at(region.max)};
    // A long ray passes more blocks than objects stand in.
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
