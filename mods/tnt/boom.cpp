// What an explosion does to the world.
#include <cmath>

#include "engine/engine.h"
#include "engine/objects/dropped_item.h"
#include "engine/play/building.h"
#include "engine/world/voxel_buffer.h"
#include "mods/default/default.h"
#include "mods/tnt/tnt.h"

namespace hearthvale {
namespace {

// Items of which one stack in so many is lost.
constexpr std::pair<const char*, int> LOSSES[] = {{"default:cobble", 3}, {"default:dirt", 4}};

// Returns the new velocity of an object that is thrown away from `from`.
Vec thrown(const Vec& from, const Vec& body, const Vec& velocity, double power, Random& random) {
    // Without this, an object exactly at `from` would have no direction to be thrown in.
    if (from == body) return velocity;
    const auto scatter = [&] { return random.between(-0.5, 0.5); };
    const Vec away = body - from;
    // The push fades with distance but is no stronger within one node: a power of 40 gives 20 at a
    // distance of 2, and 40 at 1 or nearer. The old velocity is kept, and up to half a unit of
    // scatter is added along each axis.
    const Vec v =
        away.normalized() * (power / std::max(1.0, away.length())) + velocity + Vec{scatter(), scatter(), scatter()};
    constexpr double FASTEST = 250;
    return v.length() > FASTEST ? v.normalized() * FASTEST : v;
}

}  // namespace

// This node stands in the middle of an explosion while that begins.
void Tnt::register_boom() {
    ItemDef def;
    def.drawtype = DrawType::airlike;
    def.inventory_image = def.wield_image = "tnt_boom.png";
    def.light_source = Default::LIGHT_MAX;
    def.walkable = false;
    def.drop = "";
    def.groups = parse_groups("dig_immediate 3, not_in_creative_inventory 1");
    // Another blast that meets this node gets nothing from it and leaves it in place. It goes away
    // in merge(), which counts it as one of the explosives.
    def.on_blast = [](Pos, double) { return std::vector<ItemStack>{}; };
    engine_.content.register_node("tnt:boom", def);
}

// The steps build on each other: the owner is read, the explosives are counted and removed, which
// gives the radius, then nodes and bodies are hit and fill `loot`, and only then is the loot
// thrown out and shown.
void Tnt::boom(const Vec& at, const Explosion& explosion) {
    Map& map = engine_.map;
    const Pos centre = node_at(at);
    // The owner is copied before the centre is replaced or merged away, because the metadata goes
    // with the node. Without an owner, the protection rules are asked with an empty name.
    const NodeMeta* meta = map.find_meta(centre);
    const std::string owner = meta ? meta->text("owner") : "";

    // The middle has to count as one explosive even if it is plain stone. With `explode_center` it
    // is counted here. Otherwise `boom_` is put there for merge() to find, or, with
    // `ignore_protection`, it is counted by hand unless merge() will find an explosive there
    // anyway.
    int explosives = explosion.explode_center ? 1 : 0;
    if (!explosion.explode_center) {
        if (!explosion.ignore_protection)
            map.set(centre, boom_);
        else if (explosives_.table(engine_.content)[map.get(centre).id] == 0)
            explosives = 1;
    }
    // The sound carries 20 nodes for each node of the radius of one explosive, so 60 for a radius
    // of 3, and never more than 128.
    engine_.feed.play({explosion.sound, 2.5}, {.at = at, .distance = std::min(20 * explosion.radius, 128.0)});
    explosives += merge(centre);
    // The small addition makes up for rounding errors, such as a cube root of 27 that comes out just below 3.
    const int radius = static_cast<int>(explosion.radius * std::cbrt(explosives) + 1e-9);

    Loot loot;
    if (radius > 0) blast(centre, radius, explosion, owner, loot);
    engine_.log.action("TNT owned by " + escape_log(owner) + " detonated at " + position_text(centre) +
                       " with radius " + std::to_string(radius));
    // The damage radius grows by the same factor as the blast. Eight explosives of radius 3 give a
    // radius of 6, and so 6 / 3 * 6 = 12 instead of 6. The divisor is at least 1, so a radius of 0
    // is no problem.
    hurt(at, radius / std::max(1.0, explosion.radius) * explosion.damage_radius.value_or(2 * explosion.radius), loot);
    // Items are dropped only after hurt(), so the blast doesn't hit what it has just thrown out,
    // and what entities gave up is in `loot` by now.
    if (!explosion.disable_drops) {
        for (const auto& [name, count] : loot.dug)
            eject(at, radius, ItemStack(name, std::min(count, engine_.content.stack_max(name))));
        for (const ItemStack& stack : loot.handed_out) eject(at, radius, stack);
    }
    show(at, radius, loot);
    engine_.log.action("A TNT explosion occurred at " + position_text(at) + " with radius " + std::to_string(radius));
}

// The box is five nodes wide, so up to 125 explosives go into one blast. Taking them out of
// `waiting_` too keeps the jobs of explode_soon() from setting them off a second time.
int Tnt::merge(Pos centre) {
    const std::vector<Pos> found = engine_.map.find_in(Box::around(centre, 2), explosives_);
    for (const Pos pos : found) {
        engine_.map.remove(pos);
        waiting_.erase(pos);
    }
    return static_cast<int>(found.size());
}

// ---- Nodes

void Tnt::blast(Pos centre, int radius, const Explosion& explosion, const std::string& owner, Loot& loot) {
    Map& map = engine_.map;
    // Plain nodes are cleared in this copy and written back in one go. Nodes that need more care
    // stay unchanged in it and are dealt with afterwards.
    VoxelBuffer area(map, Box::around(centre, radius));
    const std::vector<char>& flammable = flammable_.table(engine_.content);
    Random dice(static_cast<std::uint64_t>(engine_.clock.wall()));
    std::vector<Pos> one_by_one;  // nodes that burn, have metadata, or have to be told when they are removed
    std::vector<Pos> asked;       // nodes that decide themselves in `on_blast`

    for (int z = -radius; z <= radius; ++z)
        for (int y = -radius; y <= radius; ++y)
            for (int x = -radius; x <= radius; ++x) {
                // The edge of the ball is ragged.
                const int ragged = dice.between(80, 125);
                // With a radius of 3 the left side is 900. A node at a squared distance of 7 is
                // always hit, since 125 * 7 = 875, and one at 12 never is, since 80 * 12 = 960. In
                // between, chance decides.
                if (100 * radius * radius < ragged * (x * x + y * y + z * z)) continue;
                const Pos pos = centre + Pos{x, y, z};
                NodeId& id = area.ids[area.index(pos)];
                if (id == AIR || id == IGNORE) continue;
                if (!explosion.ignore_protection && engine_.rules.is_protected(pos, owner)) continue;
                const ItemDef& def = engine_.content.node(id);
                // This comes before the test for what burns, because TNT is flammable as well and
                // would otherwise turn into a flame instead of exploding.
                if (def.on_blast && !explosion.ignore_on_blast) {
                    asked.push_back(pos);
                } else if (flammable[id] || def.on_destruct || def.after_destruct || map.find_meta(pos)) {
                    one_by_one.push_back(pos);
                } else {
                    // `id` refers into the buffer, so the drops have to be found before it becomes
                    // air. The node has no metadata here, or it would have gone into `one_by_one`.
                    dig(pos, id, nullptr, loot);
                    id = AIR;
                }
            }
    // The buffer still holds the postponed nodes as they were. Written any later, it would put
    // them back over the changes made below.
    map.write(area);

    // Handling one node can change another, for example through its `after_destruct`. Only a node
    // that is still the one seen in the buffer is handled, so nothing is dug twice.
    const auto still_there = [&](Pos pos) { return map.get(pos).id == area.get(pos).id; };
    for (const Pos pos : one_by_one) {
        if (!still_there(pos)) continue;
        const NodeId id = area.get(pos).id;
        // What burns leaves a flame and no items. For the rest, the drops are worked out before
        // the node is replaced, while its metadata can still be read.
        if (!flammable[id]) dig(pos, id, map.find_meta(pos), loot);
        map.set(pos, flammable[id] ? flame_ : AIR);
    }
    for (const Pos pos : asked) {
        if (!still_there(pos)) continue;
        // The strength falls with the square of the distance. With a radius of 3 it is 9 within
        // one node of the centre and 1 at a distance of 3. Whether the node goes is up to its
        // `on_blast`.
        const double far = std::max(1.0, distance(pos, centre));
        hand_out(map.def(pos).on_blast(pos, radius * radius / (far * far)), loot);
    }
    loosen(centre, radius);
}

// Lets nodes fall that have lost their hold.
void Tnt::loosen(Pos centre, int radius) {
    // This ball is wider than the crater, whose ragged edge ends at about 1.12 times the radius,
    // so that nodes just outside are checked as well. It has to run when all nodes are gone that
    // will go.
    const double reach = 1.5 * radius, most = 1.4 * radius;
    for (double x = -reach; x <= reach; ++x)
        for (double y = -reach; y <= reach; ++y)
            for (double z = -reach; z <= reach; ++z)
                if (const Vec offset{x, y, z}; offset.dot(offset) < most * most)
                    engine_.falling.check(node_at(Vec(centre) + offset));
}

// ---- Items that are thrown out

void Tnt::dig(Pos pos, NodeId id, const NodeMeta* meta, Loot& loot) {
    // An unregistered node yields nothing, but blast() clears it all the same.
    if (!engine_.content.traits(id).registered) return;
    for (ItemStack& stack : engine_.building.drops(pos, id, meta)) {
        if (is_lost(stack.name)) continue;
        // Plain items are only counted, so a large crater doesn't make a stack for each node.
        // Losses are drawn for each stack of drops before that.
        if (stack.alike({stack.name, 1}))
            loot.dug[stack.name] += stack.count;
        else
            loot.handed_out.push_back(std::move(stack));  // has metadata or wear, so it can't be merged with others
    }
}

// These stacks are not added up, so the limit of one stack for each item doesn't apply: three
// stacks of 99 apples all come out.
void Tnt::hand_out(std::vector<ItemStack> stacks, Loot& loot) {
    for (ItemStack& stack : stacks)
        if (!is_lost(stack.name)) loot.handed_out.push_back(std::move(stack));
}

bool Tnt::is_lost(const std::string& item) {
    for (const auto& [name, one_in] : LOSSES)
        if (item == name) return engine_.random.one_in(one_in);
    return false;
}

void Tnt::eject(const Vec& at, int radius, ItemStack stack) {
    Random& random = engine_.random;
    const auto is_free = [&](const Vec& place) {
        const NodeTraits& node = engine_.content.traits(engine_.map.get(node_at(place)).id);
        return node.registered && !node.walkable;
    };
    // A larger blast makes larger heaps: with a radius of 4, a stack of 99 falls as six items of
    // 16 and one of 3. The upper bound is at least 1, as std::clamp() needs a range that isn't
    // reversed and the loop needs a portion that isn't zero.
    const int portion = std::clamp(engine_.content.stack_max(stack.name), 1, std::max(1, radius * radius));
    while (!stack.empty()) {
        // If five draws find only solid or unknown nodes, the portion falls at the centre.
        Vec place = at;
        for (int tries = 0; tries < 5; ++tries) {
            const Vec drawn = at + Vec(random.between(-radius, radius), 0, random.between(-radius, radius));
            if (!is_free(drawn)) continue;
            place = drawn;
            break;
        }
        if (DroppedItem* item = engine_.objects.drop(place, stack.take(portion))) {
            item->acceleration = {0, -10, 0};
            item->velocity = Vec(random.between(-3, 3), random.between(0, 10), random.between(-3, 3));
        }
    }
}

// ---- Players and entities

void Tnt::hurt(const Vec& at, double radius, Loot& loot) {
    for (Object* object : engine_.objects.within(at, radius)) {
        const Vec away = object->position() - at;
        const double far = std::max(1.0, away.length());
        // With a radius of 4, this is 8 at a distance of 2, and 16 at a distance of 1 or less.
        const double damage = 4 / far * radius;
        if (Player* player = object->player()) {
            // Players are thrown upwards too, or they would only slide into the crater.
            if (away != Vec{}) player->velocity += (away.normalized() + Vec{0, 0.5, 0}) * (2 / far * radius);
            // Players lose a begun point in full, while entities below lose whole points only:
            // damage of 4.8 costs a player 5 and an entity 4.
            player->suffer(static_cast<int>(std::ceil(damage)), "blast");
        } else if (Entity* entity = engine_.objects.entity(object->id())) {
            // The entity decides whether it is pushed, whether it is hurt, and what it gives up.
            BlastAnswer answer = entity->on_blast(damage);
            if (answer.knockback)
                entity->velocity = thrown(at, entity->position(), entity->velocity, 10 * radius, engine_.random);
            if (answer.damage && !entity->immortal()) {
                // The blow comes a full punch interval after the last, so it counts in full.
                const ToolCapabilities blow{.full_punch_interval = 1,
                                            .damage_groups = {{"fleshy", static_cast<int>(damage)}}};
                entity->punch({.puncher = *entity, .seconds = 1, .tool = &blow});
            }
            hand_out(std::move(answer.items), loot);
        }
    }
}

// ---- Fire, smoke and debris

void Tnt::show(const Vec& at, int radius, const Loot& loot) {
    // The debris looks like the item of which most was dug.
    std::string debris = "tnt_blast.png";
    int most = 0;
    // The counts are those from before the limit of one stack. Of two items with equal counts, the
    // first by name wins, and if nothing was dug the blast texture stays.
    for (const auto& [name, count] : loot.dug) {
        if (count <= most) continue;
        most = count;
        if (const ItemDef& def = engine_.content.item(name); !def.tiles.empty()) debris = def.tiles.front().name;
    }
    const double r = radius;
    const Range around{at - Vec{r, r, r} / 2, at + Vec{r, r, r} / 2};
    engine_.feed.show({.texture = "tnt_boom.png",
                       .position = {at, at},
                       .lifetime_min = 0.4,
                       .lifetime_max = 0.4,
                       .size_min = 10 * r,
                       .size_max = 10 * r,
                       .glow = 15});
    engine_.feed.show({.texture = "tnt_smoke.png",
                       .amount = 64,
                       .seconds = 0.5,
                       .position = around,
                       .velocity = {{-10, -10, -10}, {10, 10, 10}},
                       .lifetime_min = 1,
                       .lifetime_max = 2.5,
                       .size_min = 3 * r,
                       .size_max = 5 * r});
    engine_.feed.show({.texture = debris,
                       .amount = 64,
                       .seconds = 0.1,
                       .position = around,
                       .velocity = {{-3, 0, -3}, {3, 5, 3}},
                       .acceleration = {{0, -10, 0}, {0, -10, 0}},
                       .lifetime_min = 0.8,
                       .lifetime_max = 2,
                       .size_min = 0.33 * r,
                       .size_max = r,
                       .collides = true});
}

}  // namespace hearthvale
