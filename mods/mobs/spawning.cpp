// How creatures appear in the world: by themselves, and where packages ask for them.
#include "engine/objects/players.h"
#include "engine/play/rules.h"
#include "engine/world/block_actions.h"
#include "mods/mobs/mobs.h"

namespace hearthvale {
namespace {

// Creatures are counted, and players looked for, within this many nodes: twice the distance to which map blocks are
// active around players by default. An engine with another value of `EngineOptions::active` doesn't change this.
const double COUNTED_WITHIN = 2.0 * EngineOptions().active * BLOCK_SIZE;

// Whether `MobSpawn::day_toggle` counts this time as day.
bool is_day(double time_of_day) { return time_of_day * 24000 > 4500 && time_of_day * 24000 < 19500; }

// Returns the offsets of the first and of the last node that a body of this width needs on an axis.
std::pair<int, int> needed(double width) {
    // Width 0.8 takes one node, offsets 0 and 0; width 1.5 takes two, 0 and 1; width 4 takes four,
    // -1 and 2. Integer division rounds toward zero, so with an even count the extra node lies on
    // the positive side.
    const int nodes = std::max(1, static_cast<int>(std::ceil(width)));
    return {-(nodes - 1) / 2, nodes / 2};
}

}  // namespace

// "5000,2" gives a chance of 5000 and a count of 2, while "5000" leaves the count unset, and the
// rule then keeps its own. Empty parts are dropped before counting, and a third part or one that
// is no number makes the whole text invalid.
std::optional<SpawnRate> SpawnRate::parse(std::string_view text) {
    std::vector<std::string> parts = split(text, ',');
    std::erase(parts, "");
    if (parts.empty() || parts.size() > 2) return {};
    const auto chance = parse_number(trim(parts[0]));
    const auto count = parts.size() > 1 ? parse_int(trim(parts[1])) : std::nullopt;
    if (!chance || (parts.size() > 1 && !count)) return {};
    return SpawnRate{*chance, count};
}

// Without a count the comma is left out too, so `parse` reads the text back with the count still
// unset.
std::string SpawnRate::to_text() const {
    return number_text(chance) + (active_object_count ? "," + std::to_string(*active_object_count) : "");
}

// A rule for a type that isn't registered is dropped silently, so `register_mob` has to come
// first.
void Mobs::spawn(MobSpawn rule) {
    const auto type = spawning_mobs.find(rule.name);
    if (type == spawning_mobs.end()) return;
    Spawning& spawning = type->second;
    // Only the first rule of a type asks for the setting, and its numbers serve as the default.
    // Later rules of that type reuse `chosen`. This happens before the check of `mobs_spawn`, so
    // the setting is declared even while spawning is off.
    if (!std::exchange(spawning.declared, true)) {
        const SpawnRate usual{rule.chance, rule.active_object_count};
        const SpawnRate rate = engine.settings.at_start(
            rule.name, usual,
            "One in so many tries brings one, unless as many are near as the second number says. With 0, none comes.");
        // `chosen` stays empty when the setting equals the default; otherwise the first rule's
        // numbers would replace those of the type's later rules.
        if (rate != usual) spawning.chosen = rate;
    }
    if (!settings.mobs_spawn) return;
    if (spawning.chosen) {
        rule.chance = spawning.chosen->chance;
        rule.active_object_count = spawning.chosen->active_object_count.value_or(rule.active_object_count);
        if (rule.chance == 0) return engine.log.warning("[mobs] " + rule.name + " has spawning disabled");
        engine.log.action("[mobs] Chance setting for " + rule.name + " changed to " + number_text(rule.chance) +
                          " (total: " + std::to_string(rule.active_object_count) + ")");
    }
    // `add_mob` uses this as its limit for the type. With several rules, the one registered last
    // decides.
    spawning.aoc = rule.active_object_count;
    const double rarest = std::numeric_limits<int>::max();
    // The limits have to be applied before the cast, because a double beyond the range of int has
    // no defined result: 80000 * 30000 is 2.4 billion and becomes 2147483647.
    const int chance = static_cast<int>(std::clamp(rule.chance * settings.mob_chance_multiplier, 1.0, rarest));
    if (rule.on_map_load) {
        engine.actions.add(LoadAction{.name = rule.name + "_spawning",
                                      .nodenames = rule.nodes,
                                      .action = [this, rule, chance](Pos pos, Node node) {
                                          // A load action is given neither a chance nor neighbors,
                                          // so both are checked here, and the draw comes before
                                          // the search of the map.
                                          if (engine.random.one_in(chance) &&
                                              engine.map.find_near(pos, 1, rule.neighbors))
                                              spawn_action(rule, pos, node);
                                      }});
        return;
    }
    engine.actions.add(PeriodicAction{.label = rule.name + " spawning",
                                      .nodenames = rule.nodes,
                                      .neighbors = rule.neighbors,
                                      .interval = rule.interval,
                                      .chance = chance,
                                      .catch_up = false,
                                      .action = [this, rule](Pos pos, Node node, int objects_around) {
                                          if (objects_around < settings.max_objects_per_block)
                                              spawn_action(rule, pos, node);
                                      }});
}

// Both kinds of action end here. `ground` is the node that matched the rule, and the creature is
// to stand in the node above it, whose height and light count. Whatever fails ends the try without
// a trace.
void Mobs::spawn_action(const MobSpawn& rule, Pos ground, Node node) {
    const MobDef* const type = def(rule.name);
    const Pos pos = ground.above();
    if (type == nullptr || limit_reached() || pos.y < rule.min_height || pos.y > rule.max_height ||
        (rule.day_toggle && *rule.day_toggle != is_day(engine.clock.time_of_day())) ||
        spawn_abm_check(ground, node, rule.name))
        return;
    const std::optional<int> light = engine.map.light(pos);
    if (!light || *light < rule.min_light || *light > rule.max_light) return;
    // Monsters need both settings to appear in protected areas, other creatures only the first.
    const bool anywhere = settings.mobs_spawn_protected &&
                          (settings.mobs_spawn_monster_protected || type->traits.kind != MobKind::monster);
    if (!anywhere && engine.rules.is_protected(pos, "")) return;
    // Somebody has to be near enough for the creature to matter, but nobody within the inner
    // range.
    if (player_within(pos, settings.mob_nospawn_range) || !player_within(ground, COUNTED_WITHIN)) return;

    // With `mob_area_spawn` the whole width of the body has to be free, and `place` may move by
    // half a node. Otherwise only the column above the ground is checked: a body 1.5 high needs
    // two nodes, as the cast gives 1 and both ends of the box count.
    const Cuboid& body = type->traits.collisionbox;
    std::optional<Vec> place = pos;
    if (settings.mob_area_spawn)
        place = can_spawn(pos, rule.name);
    else if (!is_free({pos, pos.above(static_cast<int>(body.max.y - body.min.y))}))
        return;
    if (!place || engine.objects.count_type(rule.name, ground, COUNTED_WITHIN) >= rule.active_object_count) return;
    // This puts the feet a little above the ground.
    place->y -= body.min.y + 0.4;
    // `on_spawn` gets the final place, and isn't called when no creature came of it.
    if (Creature* mob = creature(engine.objects.add(rule.name, *place)); mob != nullptr && rule.on_spawn)
        rule.on_spawn(*mob, *place);
}

// A player exactly at the radius counts as within it. With nobody connected the answer is false,
// so nothing spawns then.
bool Mobs::player_within(const Vec& at, double radius) const {
    const std::vector<Player*>& players = engine.players.connected();
    return std::any_of(players.begin(), players.end(),
                       [&](const Player* player) { return distance(player->position(), at) <= radius; });
}

bool Mobs::is_free(Box box) const {
    bool free = true;
    // After the first walkable node, `free &&` spares the remaining lookups, though the loop
    // itself runs on.
    box.for_each([&](Pos pos) { free = free && !engine.content.traits(engine.map.get(pos).id).walkable; });
    return free;
}

// Returns the middle of the nodes that the body needs, or nothing if one of them is walkable. A
// body 1.5 wide at x 20 needs the nodes 20 and 21 and gets x 20.5. The height stays that of `pos`;
// `spawn_action` adjusts it afterwards.
std::optional<Vec> Mobs::can_spawn(Pos pos, const std::string& mob) const {
    const MobDef* const type = def(mob);
    if (type == nullptr) return {};
    const Vec size = type->traits.collisionbox.max - type->traits.collisionbox.min;
    const auto [west, east] = needed(size.x);
    const auto [south, north] = needed(size.z);
    const int height = std::max(1, static_cast<int>(std::ceil(size.y)));
    if (!is_free({pos + Pos{west, 0, south}, pos + Pos{east, height - 1, north}})) return {};
    return Vec(pos) + Vec(west + east, 0, south + north) / 2;
}

// Light, height, protection and room aren't checked here, so they are up to the caller. The
// overall limit and the need for a player nearby hold even with `ignore_count`.
Creature* Mobs::add_mob(const Vec& at, const MobRequest& request) {
    const auto type = spawning_mobs.find(request.name);
    if (type == spawning_mobs.end() || limit_reached() || !player_within(at, COUNTED_WITHIN)) return nullptr;
    // A type without an active rule has no `aoc`, and then one creature nearby is enough to refuse
    // another.
    if (!request.ignore_count &&
        engine.objects.count_type(request.name, at, COUNTED_WITHIN) >= type->second.aoc.value_or(1))
        return nullptr;
    Creature* const mob = creature(engine.objects.add(request.name, at));
    if (mob == nullptr) return nullptr;
    // The fields have to be set before `update_look` and `update_tag`, which bring the size and
    // the shown name in line with them.
    mob->child = request.child;
    if (!request.owner.empty()) {
        mob->tamed = true;
        mob->owner = request.owner;
    }
    if (!request.nametag.empty()) mob->nametag = cut_utf8(request.nametag, LONGEST_NAME);
    mob->update_look();
    mob->update_tag();
    return mob;
}

}  // namespace hearthvale
