// Wanderers and negotiators.
#include <fmt/format.h>

#include "engine/base/log.h"
#include "engine/objects/dropped_item.h"
#include "engine/objects/players.h"
#include "engine/play/chat.h"
#include "engine/play/forms.h"
#include "mods/mobs_npc/person.h"

namespace hearthvale {

// What sets one kind of person apart from another when clicked. The drops are held by reference,
// which works because both lists are static members; a list local to the constructor would be gone
// by the first click.
struct MobsNpc::Manners {
    bool breed;
    std::string payment;
    const Drops& drops;
    bool obeys_guards;  // also obeys players who may bypass protection
    Lines angry, friendly;
};

namespace {

constexpr const char* CONTROLS = "mobs_npc:controls";
// The order of these names is also the order in the drop-down list, and take_order accepts no
// other text.
constexpr const char* ORDERS[] = {"wander", "stand", "follow"};

}  // namespace

// The number is a chance of one in that many, applied after an even pick among the 18 entries. A
// steel pickaxe thus comes up in 1 of 18 trades and is handed over in half of those, 1 of 36 in
// all; drop_trade gives a clay lump for the rest.
const MobsNpc::Drops MobsNpc::npc_drops = {
    {"default:pick_steel", 2},
    {"mobs:meat"},
    {"default:sword_steel", 2},
    {"default:shovel_steel", 2},
    {"farming:bread"},
    {"bucket:bucket_water"},
    {"default:sapling"},
    {"default:tree"},
    {"mobs:leather"},
    {"default:coral_orange"},
    {"default:mese_crystal_fragment", 3},
    {"default:clay"},
    {"default:sign_wall", 2},
    {"default:ladder"},
    {"default:copper_lump"},
    {"default:blueberries"},
    {"default:aspen_sapling"},
    {"default:permafrost_with_moss"},
};

// A count may follow the name, as in "default:gravel 5". Here a diamond is handed over in 1 of 13
// times 5, or 65, trades.
const MobsNpc::Drops MobsNpc::igor_drops = {
    {"default:gravel 5"},      {"default:stone 5"},         {"default:sword_steel", 2},
    {"default:pick_steel", 2}, {"default:mese_crystal", 3}, {"default:diamond", 5},
    {"farming:bread"},         {"default:copper_lump"},     {"mobs:leather"},
    {"archery:arrow"},         {"default:torch 5"},         {"default:iron_lump"},
    {"default:obsidian", 2},
};

// Registers everything while the game loads. The handlers made on the way capture this object, so
// it must stay at the same address and outlive the mobs that use them.
MobsNpc::MobsNpc(Engine& engine, Mobs& mobs, Default& default__) : engine_(engine), mobs_(mobs), default_(default__) {
    mobs.keep<Person>();
    // The table lives only as long as the constructor. That is enough, because register_person
    // takes the species by value and copies the manners into its handler.
    const struct {
        Species species;
        Manners manners;
    } people[] = {
        {{.name = "mobs_npc:npc",
          .description = "Npc",
          .image = "default_brick.png",
          .addegg = true,
          .def = {.traits = {.kind = MobKind::npc,
                             .order = "wander",
                             .collisionbox = {-0.35, -1, -0.35, 0.35, 0.8, 0.35},
                             .hp_min = 20,
                             .hp_max = 20,
                             .lava_damage = 2,
                             .walk_velocity = 2,
                             .run_velocity = 3,
                             .fear_height = 3,
                             .view_range = 15,
                             .pathfinding = 1,
                             .attack_type = AttackType::dogfight,
                             .damage = 3,
                             .attack_monsters = true,
                             .attack_npcs = false,
                             .owner_loyal = true,
                             .drops = {{"default:wood", 1, 1, 3},
                                       {"default:apple", 2, 1, 2},
                                       {"default:axe_stone", 5, 1, 1}}},
                  .mesh = "mobs_character.b3d",
                  .textures = {{"mobs_npc.png"},
                               {"mobs_npc2.png"},
                               {"mobs_npc3.png"},
                               {"mobs_npc4.png"},
                               {"mobs_npc5.png"},
                               {"mobs_npc6.png"}},
                  .child_texture = {"mobs_npc_baby.png"},
                  .makes_footstep_sound = true,
                  .animation = {{"stand", {0, 79}}, {"walk", {170, 189}}, {"run", {170, 189}}, {"punch", {200, 219}}},
                  .speed_normal = 30,
                  .follow = {"farming:bread", "mobs:meat", "default:diamond"}},
          .spawn = MobSpawn{.nodes = {"default:brick"},
                            .neighbors = {"default:grass_3"},
                            .min_light = 10,
                            .chance = 10000,
                            .min_height = 0,
                            .day_toggle = true},
          .former_name = "mobs:npc"},
         {.breed = true,
          .payment = "default:gold_lump",
          .drops = npc_drops,
          .obeys_guards = true,
          .angry = {"Grr!"},
          .friendly = {"Hello", "Hi there", "What a lovely day"}}},

        {{.name = "mobs_npc:igor",
          .description = "negotiator",
          .image = "negotiator_egg.png",
          .addegg = true,
          .def = {.traits = {.kind = MobKind::npc,
                             .order = "follow",
                             .collisionbox = {-0.35, -1, -0.35, 0.35, 0.8, 0.35},
                             .hp_min = 30,
                             .hp_max = 30,
                             .water_damage = 1,
                             .lava_damage = 3,
                             .fear_height = 2,
                             .view_range = 15,
                             .pathfinding = 1,
                             .attack_type = AttackType::dogfight,
                             .damage = 5,
                             .reach = 2,
                             .attack_monsters = true,
                             .attack_npcs = false,
                             .owner_loyal = true,
                             .drops = {{"default:copper_lump", 3, 1, 1}}},
                  .mesh = "mobs_character.b3d",
                  .textures = {{"negotiator.png"}},
                  .nametag = "negotiator",
                  .makes_footstep_sound = true,
                  .animation = {{"stand", {0, 79}}, {"walk", {168, 187}}, {"run", {168, 187}}, {"punch", {200, 219}}},
                  .speed_normal = 30,
                  .follow = {"default:diamond"}},
          .spawn = MobSpawn{.nodes = {"default:stone_with_coal"},
                            .neighbors = {"default:brick"},
                            .max_light = 7,
                            .chance = 10000,
                            .max_height = -250,
                            .day_toggle = true},
          .former_name = "mobs:igor"},
         {.breed = false,
          .payment = "default:gold_ingot",
          .drops = igor_drops,
          .obeys_guards = false,
          .angry = {"Grr!", "Must Kill!"},
          .friendly = {"Hey!", "What do you want?", "Go away!", "Go bother someone else!"}}},
    };
    for (const auto& [species, manners] : people) register_person(species, manners);
    register_trader();
    register_trader_block();

    // Runs last, when the persons and the trader are registered, so that the hook can refer to
    // them. Their built-in spawn rules were already left out by register_person.
    if (mobs.custom_spawn_npc) mobs.custom_spawn_npc(mobs);
    engine_.log.info("[MOD] Mobs NPC loaded");
}

void MobsNpc::register_person(Species species, const Manners& manners) {
    // The species is a copy, so clearing its spawn rule leaves the caller's table alone.
    if (mobs_.custom_spawn_npc) species.spawn.reset();
    species.def.on_rightclick =
        care_on_click({.breed = manners.breed,
                       .capture = {.net = 5, .lasso = 80},
                       .other = [this, manners](Creature& mob, Actor player) { answer(mob, player, manners); }});
    register_species(mobs_, species);
}

// Tries the meanings of a click in turn: payment, then the stick, then talk. A stick in the hand
// of someone the mob doesn't obey falls through to talk, so that player gets a line of chat and no
// form.
void MobsNpc::answer(Creature& mob, Actor player, const Manners& manners) const {
    if (drop_trade(mob, player, manners.payment, manners.drops)) return;
    if (player.wielded().name == "default:stick" && obeys(mob, player, manners.obeys_guards))
        return show_controls(mob, player, manners.obeys_guards);
    npc_talk(mob, player, mob.state == "attack" ? manners.angry : manners.friendly);
}

void MobsNpc::npc_talk(const Creature& mob, Actor player, const Lines& lines) const {
    engine_.chat.send(player.name(), "<" + mob.nametag + "> " + engine_.random.pick(lines));
}

// Returns false only when the player holds something other than the payment, which tells answer to
// go on. Once the payment is taken the result is true, even if the trade yields just a clay lump.
bool MobsNpc::drop_trade(const Creature& mob, Actor player, const std::string& payment, const Drops& drops) const {
    if (player.wielded().name != payment) return false;
    mobs_.use_up(player);
    const Drop& drop = engine_.random.pick(drops);
    ItemStack given = drop.item;
    // Looks up the bare name, since the listed text may hold a count. Items that aren't
    // registered, for example arrows without their mod, turn into clay instead of failing.
    if (engine_.content.find(given.name) == nullptr || !engine_.random.one_in(drop.chance)) given = "default:clay_lump";
    if (DroppedItem* item = engine_.objects.drop(mob.position(), given)) {
        const Vec look = player.look();
        // The player is facing the mob, so the reversed look sends the item back to the player.
        // Looking along {0, -0.3, 1} gives {0, 1.5, -1}: the height is fixed and doesn't follow
        // the look.
        item->velocity = {-look.x, 1.5, -look.z};
    }
    return true;
}

// ---- Orders

std::string MobsNpc::set_npc_id(Creature& mob) const {
    // An id, once given, must not change, because an open form may still be holding it.
    if (const Person* person = mob.data<Person>(); person && !person->id.empty()) return person->id;
    Random& random = engine_.random;
    const int a = random.between(1, 1000), b = random.between(1, 10000), c = random.between(1, 1000);
    // With a = 12, b = 345 and c = 7 an npc gets "4140mobs_npc:npc49". The largest product is
    // 10,000,000, which fits an int. Nothing checks whether the id is taken; it is only unlikely
    // to repeat.
    return mob.change_data<Person>().id = std::to_string(a * b) + mob.type() + std::to_string(c * c);
}

// Walks through all objects, so the cost grows with their number; partner calls it only when the
// quick lookup fails. Objects that aren't creatures and creatures without Person data are skipped.
Creature* MobsNpc::get_npcself_from_id(const std::string& id) const {
    for (Object* object : engine_.objects.all()) {
        Creature* mob = Mobs::creature(object);
        const Person* person = mob ? mob->data<Person>() : nullptr;
        if (person && person->id == id) return mob;
    }
    return nullptr;
}

// Finds the mob that a form was opened for. The object id is tried first; if no object has it any
// more, the id in the Person data can still find the mob under a new object id. Either way the
// result is null unless the mob is within the player's reach, so callers must check it.
Creature* MobsNpc::partner(ObjectId who, const std::string& id, const Player& player) const {
    if (engine_.objects.find(who)) return mobs_.within_reach(who, player);
    const Creature* woken = get_npcself_from_id(id);
    return woken != nullptr ? mobs_.within_reach(woken->id(), player) : nullptr;
}

// The list counts from 1: "stand" is at offset 1 and becomes entry 2. An order that isn't in the
// list selects entry 1, "wander".
std::string MobsNpc::get_controls_formspec(const Creature& mob) const {
    const auto* order = std::find(std::begin(ORDERS), std::end(ORDERS), mob.order);
    return fmt::format(
        "size[3.85,2.8]label[0.3,0.2;{}]drop_down[0.3,0.8;3.2,0.8;ordermode;{};{}]button[0.8,1.9;2.2,0.8;exit;{}]",
        translate("NPC Controls"), fmt::join(ORDERS, ","),
        order == std::end(ORDERS) ? 1 : order - std::begin(ORDERS) + 1, translate("Exit"));
}

// With guards the wider rule of belongs_to applies; without, the name must be exactly the owner's,
// so igor takes orders from nobody else.
bool MobsNpc::obeys(const Creature& mob, Actor player, bool guards) const {
    return guards ? mobs_.belongs_to(mob, player) : mob.owner == player.name();
}

void MobsNpc::show_controls(Creature& mob, Actor player, bool guards) const {
    // The handler runs later, when the mob may be gone, so it keeps two ids and no reference to
    // the mob. Capturing set_npc_id also gives the mob its id on first use, before the form can be
    // answered.
    engine_.forms.show(player.name(), CONTROLS, get_controls_formspec(mob),
                       [this, who = mob.id(), id = set_npc_id(mob), guards](Player& sender, const Fields& fields) {
                           // Leaving comes first, so an order sent along with the exit button is
                           // ignored.
                           if (fields.contains("exit")) return engine_.forms.close(sender.name(), CONTROLS);
                           const auto order = fields.find("ordermode");
                           Creature* told = partner(who, id, sender);
                           // Ownership was checked when the form opened, but it may have changed
                           // since, so it is checked again with the sender. A form without the
                           // order field changes nothing.
                           if (told != nullptr && order != fields.end() && obeys(*told, sender, guards))
                               take_order(*told, order->second);
                       });
}

void MobsNpc::take_order(Creature& mob, const std::string& order) {
    // The text comes from a submitted form, so anything outside the list is dropped and the old
    // order stays.
    if (std::find(std::begin(ORDERS), std::end(ORDERS), order) == std::end(ORDERS)) return;
    mob.order = order;
    // Only "stand" has to interrupt what the mob is doing: it forgets its target and halts at
    // once. The other two orders leave a running attack alone.
    if (order != "stand") return;
    mob.attack = {};
    mob.halt();
}

}  // namespace hearthvale
