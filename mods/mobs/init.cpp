/*
 * Sets up what all creatures share and turns creature definitions into entity types. The
 * constructor looks up nodes, adds a privilege and registers items, the clearing command and the
 * spawner. After that, register_mob scales a definition by the settings, keeps it in all_defs_ and
 * registers a factory whose creatures refer to it. Packages announce their records through keep,
 * which must happen before such a record is added to a creature or loaded with one, because both
 * go through kept_.
 */
#include "engine/base/errors.h"
#include "engine/objects/players.h"
#include "engine/play/chat.h"
#include "engine/play/rules.h"
#include "mods/mobs/mobs.h"

namespace hearthvale {
namespace {

constexpr double REACH = 10;  // nodes; the farthest from which a player's form changes a creature

}  // namespace

std::string_view enum_name(MobKind kind) {
    static constexpr std::string_view names[] = {"none", "animal", "monster", "npc"};
    return pick_name(kind, names);
}

std::string_view enum_name(AttackType type) {
    static constexpr std::string_view names[] = {"none", "dogfight", "shoot", "dogshoot", "explode"};
    return pick_name(type, names);
}

Mobs::Mobs(Engine& engine_, Default& default__, PlayerApi& player_api, Tnt& tnt)
    : engine(engine_),
      settings{engine.settings},
      node_snow(engine.content.resolve("mapgen_snow")),
      node_dirt(engine.content.resolve("mapgen_dirt")),
      fallback_node(node_dirt),
      default_(default__),
      player_api_(player_api),
      tnt_(tnt) {
    engine.privileges.add("peaceful_player",
                          {.description = "Creatures don't attack on sight", .give_to_singleplayer = false});
    // Tested once, during setup. The monsters themselves are turned away in Creature::on_activate.
    if (settings.only_peaceful_mobs)
        engine.players.on_join.add([this](Player& player) {
            engine.chat.send(player.name(), translate("** Peaceful Mode Active - No Monsters Will Spawn"));
        });
    register_items();
    register_clearing();
    register_spawner();
    engine.log.info("[mobs] Creatures are ready");
}

bool Mobs::is_creative(const std::string& player) const { return engine.rules.is_creative(player); }

// An entry matches by its full name or by group: "group:soil" accepts a name whose rating in soil
// isn't 0. An empty list matches nothing.
bool Mobs::check_for(const std::string& name, const std::vector<std::string>& where) const {
    constexpr std::string_view GROUP = "group:";
    return std::any_of(where.begin(), where.end(), [&](const std::string& entry) {
        return entry == name || (entry.starts_with(GROUP) &&
                                 engine.content.group(name, std::string_view(entry).substr(GROUP.size())) != 0);
    });
}

// Takes an id because the creature may be gone by the time a form is answered. A distance of
// exactly REACH still counts.
Creature* Mobs::within_reach(ObjectId id, const Player& player) const {
    Creature* mob = creature(engine.objects.find(id));
    return mob != nullptr && mob->state != "die" && distance(mob->position(), player.position()) <= REACH ? mob
                                                                                                          : nullptr;
}

void Mobs::register_mob(const std::string& name, MobDef def) {
    MobTraits& traits = def.traits;
    Cuboid& body = traits.collisionbox;
    // A body from -0.5 to 0.5 then ends at 0.49. Lower bodies are raised to a height of 0.99 as
    // well.
    if (settings.mob_height_fix && body.max.y - body.min.y < 1.01) body.max.y = body.min.y + 0.99;
    // At least 1, because on_activate takes a health of 0 to mean that none has been chosen yet.
    traits.hp_min = std::max(1.0, traits.hp_min * settings.mob_difficulty);
    traits.hp_max = std::max(1.0, traits.hp_max * settings.mob_difficulty);
    traits.damage = std::max(0.0, traits.damage * settings.mob_difficulty);

    ObjectProperties properties;
    properties.physical = true;
    properties.collisionbox = body;
    properties.selectionbox = traits.selectionbox;
    properties.visual = def.visual;
    properties.mesh = def.mesh;
    properties.glow = def.glow;
    properties.makes_footstep_sound = def.makes_footstep_sound;

    // The factory and defs_ refer to this element, so all_defs_ must never move or drop its
    // elements. `traits` and `body` point into the moved `def` and mustn't be used from here on.
    const MobDef& type = all_defs_.emplace_back(std::move(def));
    defs_[name] = &type;
    engine.objects.register_entity(
        name, {.properties = properties,
               .make = [this, &type](Objects& objects) { return std::make_unique<Creature>(objects, *this, type); },
               .stays_awake = type.stays_awake});
    // Makes an empty entry for the name if there is none yet.
    spawning_mobs[name];
}

// Stored fields of all records share one table with those of the creature, so two equal names
// would overwrite each other. A clash throws before anything is added to kept_.
void Mobs::keep(Kept record) {
    const auto refuse = [&](const std::vector<std::string>& taken) {
        for (const std::string& name : record.names)
            if (std::find(taken.begin(), taken.end(), name) != taken.end())
                throw LoadError("Creatures have a field " + quote(name) + " already");
    };
    refuse(field_names<MobTraits>());
    refuse(field_names<MobState>());
    refuse({"state"});  // `Creature::own` shows it beside the fields
    for (const Kept& other : kept_) refuse(other.names);
    kept_.push_back(std::move(record));
}

const MobDef* Mobs::def(const std::string& name) const {
    const auto it = defs_.find(name);
    return it == defs_.end() ? nullptr : it->second;
}

}  // namespace hearthvale
