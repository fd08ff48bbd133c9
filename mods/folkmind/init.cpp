#include "mods/folkmind/folkmind.h"

#include "engine/base/facing.h"
#include "engine/base/log.h"
#include "engine/play/chat.h"
#include "engine/play/forms.h"
#include "mods/doors/doors.h"
#include "mods/folkmind/backup/earlier_villagers.h"
#include "mods/folkmind/instructions.h"
#include "mods/folkmind/programs.h"
#include "mods/player_api/player_api.h"

namespace hearthvale {
namespace {

constexpr const char* CASUAL_OFFERS = "folkmind:trade:casual_offer_regeneration";
constexpr double CASUAL_OFFERS_LAST = 60;  // seconds

}  // namespace

FolkMind::FolkMind(Engine& engine_, Mobs& mobs, Doors& doors, PlayerApi& player_api)
    : engine(engine_),
      walk_rules(engine.content, engine.map),
      locations(engine, walk_rules),
      pathfinder(walk_rules),
      dialogue(*this),
      relationships(*this),
      trade(*this),
      occupations(info, skills, dialogue),
      spawner(*this),
      mobs_(mobs),
      doors_(doors),
      player_api_(player_api) {
    mobs.keep<Villager>();
    mobs.keep<Habits>();
    mobs.keep<Friends>();
    ItemDef ring;
    ring.description = mobs.translator("Marriage Ring", {});
    ring.inventory_image = "marriage_ring.png";
    engine.content.register_craftitem("folkmind:marriage_ring", ring);
    beds = {{"beds:bed_bottom", {}},
            {"beds:fancy_bed_bottom", {}},
            {"cottages:bed_foot", {.height = 1.4}},
            {"cottages:sleeping_mat", {}},
            {"cottages:straw_mat", {}}};
    sittable = {{"stairs:stair_wood", {.forward = -0.2}}, {"cottages:bench", {.forward = 0.3}}};
    mobs.on_gone.add([this](Creature& creature) { leave_place(creature); });
    register_instructions(*this);
    register_programs(*this);
    skills.register_timer(CASUAL_OFFERS, CASUAL_OFFERS_LAST, [this](Mind& self, const Value&) {
        trade.generate_trade_offers_by_status(self.villager);
        return Value();
    });
    if (engine.settings.at_start("enable_earlier_villagers", false,
                                 "Villagers of earlier worlds live on, by their old commands."))
        earlier = std::make_unique<EarlierVillagers>(*this, mobs);
    engine.log.info("[Mod] Folkmind loaded");
}
FolkMind::~FolkMind() = default;

bool FolkMind::step(Creature& self) {
    relationships.cool_down(self);
    const Villager* const known = villager(self);
    if (known == nullptr || !known->initialized) {
        self.tamed = false;
        self.owner.clear();
        initialize(self);
    }
    const Habits* const habits = self.data<Habits>();
    const bool strikes = habits == nullptr || Mind::strikes(habits->schedules, engine.clock);
    if (!strikes && Mind::rests(*villager(self), engine.clock)) return false;
    Npc he = npc(self);
    he.step(strikes ? &self.change_data<Habits>().schedules : nullptr);
    feel_place(he);
    return false;
}

// He gets up when what he sits or lies on is gone.
void FolkMind::feel_place(Npc& self) {
    const Movement& movement = self.villager.npc_state.movement;
    if (!movement.place || !movement.rests()) return;
    const std::string& node = engine.map.name(*movement.place);
    if (!beds.contains(node) && !sittable.contains(node) && engine.map.loaded(*movement.place)) self.execute(Stand{});
}

std::vector<Pos> FolkMind::nodes_of(Pos place) const {
    const Node node = engine.map.get(place);
    if (!beds.contains(engine.content.name(node.id))) return {place};
    return {place, place + facing_to_dir(node.param2)};
}

bool FolkMind::take_place(Mind& self, Pos place, bool mark) {
    if (!player_api_.seats.take(self.body.id(), nodes_of(place))) return false;
    keep_place(self, place, mark);
    return true;
}

void FolkMind::reserve_place(Mind& self, Pos place) {
    if (self.villager.npc_state.movement.rests()) self.execute(Stand{});
    keep_place(self, place, true);
}

void FolkMind::keep_place(Mind& self, Pos place, bool mark) {
    std::optional<Pos>& present = self.villager.npc_state.movement.place;
    if (present && *present != place) locations.mark_place_used(*present, false);
    if (mark) locations.mark_place_used(place, true);
    present = place;
}

void FolkMind::leave_place(Creature& creature) {
    player_api_.seats.leave(creature.id());
    const Villager* const known = villager(creature);
    if (known == nullptr || !known->npc_state.movement.place) return;
    locations.mark_place_used(*known->npc_state.movement.place, false);
    creature.change_data<Villager>().npc_state.movement.place.reset();
}

void FolkMind::after_activate(Creature& self, double seconds_away) {
    const Villager* const known = villager(self);
    if (known == nullptr || !known->initialized) return;
    if (known->timers_at > 0) self.change_data<Villager>().timers_at += seconds_away;  // no time has passed for him
    if (const Friends* friends = self.data<Friends>(); friends != nullptr && friends->relationships_at > 0)
        self.change_data<Friends>().relationships_at += seconds_away;
    const Movement& movement = known->npc_state.movement;
    Npc he = npc(self);
    if (movement.place && movement.rests() && !player_api_.seats.take(self.id(), nodes_of(*movement.place)))
        he.execute(Stand{});  // somebody has his place
    he.wake_up();
}

void FolkMind::chat(const Villager& self, const std::string& player_name, const std::string& message) const {
    engine.chat.send(player_name, self.npc_name + ": " + message);
}

void FolkMind::show_form(Npc& self, const std::string& player_name, const std::string& form, const std::string& text,
                         OnFields on_fields) {
    const Talk talk{self.creature.id(), form};
    if (const auto former = talks_.find(player_name);
        former != talks_.end() && former->second.villager != talk.villager)
        end_talk(player_name, former->second);
    talks_[player_name] = talk;
    self.begin_talk(player_name);
    engine.forms.show(
        player_name, form, text,
        [this, talk, on_fields = std::move(on_fields)](Player& player, const Fields& fields) {
            if (Creature* const creature = mobs_.within_reach(talk.villager, player)) {
                Npc talker = npc(*creature);
                on_fields(talker, player, fields);
            }
        },
        [this, talk, player_name] { end_talk(player_name, talk); });
}

// Unless another form of his has taken its place.
void FolkMind::end_talk(const std::string& player_name, Talk talk) {
    const auto present = talks_.find(player_name);
    if (present == talks_.end() || !(present->second == talk)) return;
    talks_.erase(present);
    if (Creature* const creature = Mobs::creature(engine.objects.find(talk.villager)))
        npc(*creature).end_talk(player_name);
}

bool FolkMind::is_open(Pos openable, std::optional<int> direction) {
    if (const auto door = doors_.get(openable)) return door->state();
    const Node node = engine.map.get(openable);
    const std::string& name = engine.content.name(node.id);
    if (name.starts_with("cottages:half_door")) return !direction || (node.param2 - *direction) % 2 != 0;
    return name.find("_close") == std::string::npos;
}

void FolkMind::set_trading_status(Mind& self, TraderStatus status) {
    self.villager.trader_data.trader_status = status;
    if (status == TraderStatus::casual)
        self.villager.execution.monitor.timer[CASUAL_OFFERS] = {.interval = CASUAL_OFFERS_LAST};  // also a stopped one
    else
        self.stop_timer(CASUAL_OFFERS);
    trade.generate_trade_offers_by_status(self.villager);
}

}  // namespace hearthvale
