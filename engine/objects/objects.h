#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/base/feed.h"
#include "engine/base/random.h"
#include "engine/base/settings.h"
#include "engine/objects/entity.h"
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
    Objects(Map& map, Registry& content, Feed& feed, Log& log, Random& random, const Settings& settings);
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

    // Players and entities within a radius, both included, in order of their numbers.
    std::vector<Object*> within(Vec centre, double radius) const;
    std::vector<Object*> all() const;

    // What a ray meets, nearest first. It meets the nodes' and objects' selection boxes.
    std::vector<RayHit> ray(Vec from, Vec to, bool objects = true, bool liquids = false) const;
    // Whether only air lies between; otherwise `blocked` is told the first node that doesn't.
    bool line_of_sight(Vec from, Vec to, Pos* blocked = nullptr) const;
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
    void wake(Block& block);                       // its stored objects come to life
    void put_away(Block& block);                   // and back: the block leaves the active area
    std::vector<StoredObject> stored_in(BlockPos block) const;  // as a save sees them
    int count_in(BlockPos block) const;
    // Blocks that objects have entered or left since the last call.
    std::vector<BlockPos> take_touched();

    std::function<void(Player&, Actor killer, const std::string& reason)> player_died;
    std::function<bool(Player&, const Punch&, int damage)> player_punched;  // true: dealt with

    Map& map;
    Registry& content;
    Feed& feed;
    Random& random;
    const Settings& settings;

private:
    friend class Object;
    struct Space;  // where objects are, by block
    void moved(Object& object, const Vec& from);

    Log& log_;
    std::uint32_t last_number_ = 0;
    std::map<ObjectId, std::unique_ptr<Object>> objects_;
    std::unordered_map<std::string, EntityDef> defs_;
    std::vector<std::string> def_order_;
    std::unique_ptr<Space> space_;
};

}  // namespace hearthvale
