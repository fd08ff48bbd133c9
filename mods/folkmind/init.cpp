#include "mods/folkmind/folkmind.h"

#include "engine/base/log.h"
#include "engine/play/chat.h"
#include "engine/play/forms.h"
#include "mods/doors/doors.h"
#include "mods/folkmind/instructions.h"

namespace hearthvale {
namespace {

constexpr const char* CASUAL_OFFERS = "folkmind:trade:casual_offer_regeneration";
constexpr double CASUAL_OFFERS_LAST = 60;  // seconds

}  // namespace

FolkMind::FolkMind(Engine& engine_, Mobs& mobs, Doors& doors)
    : engine(engine_),
      walk_rules(engine.content, engine.map),
      locations(engine, walk_rules),
      pathfinder(walk_rules),
      mobs_(mobs),
      doors_(doors) {
    mobs.keep<Villager>();
    ItemDef ring;
    ring.description = mobs.translator("Marriage Ring", {});
    ring.inventory_image = "marriage_ring.png";
    engine.content.register_craftitem("folkmind:marriage_ring", ring);
    register_instructions(*this);
    skills.register_timer(CASUAL_OFFERS, CASUAL_OFFERS_LAST, [](Mind&, const Value&) { return Value(); });
    engine.log.info("[Mod] Folkmind loaded");
}

bool FolkMind::step(Creature& self) {
    const Villager* const known = villager(self);
    if (known == nullptr || !known->initialized) {
        initialize(self);
        self.tamed = false;
        self.owner.clear();
    } else if (Mind::rests(*known, engine.clock)) {
        return false;
    }
    npc(self).step();
    return false;
}

void FolkMind::after_activate(Creature& self, double seconds_away) {
    const Villager* const known = villager(self);
    if (known == nullptr || !known->initialized) return;
    if (known->timers_at > 0) self.change_data<Villager>().timers_at += seconds_away;  // no time has passed for him
    npc(self).wake_up();
}

void FolkMind::chat(const Villager& self, const std::string& player_name, const std::string& message) const {
    engine.chat.send(player_name, self.npc_name + ": " + message);
}

void FolkMind::show_form(Npc& self, const std::string& player_name, const std::string& form, const std::string& text,
                         OnFields on_fields) const {
    self.begin_talk(player_name, form);
    const ObjectId id = self.creature.id();
    engine.forms.show(
        player_name, form, text,
        [this, id, on_fields = std::move(on_fields)](Player& player, const Fields& fields) {
            if (Creature* const creature = mobs_.within_reach(id, player)) {
                Npc talker = npc(*creature);
                on_fields(talker, player, fields);
            }
        },
        [this, id, player_name, form] {
            if (Creature* const creature = Mobs::creature(engine.objects.find(id)))
                npc(*creature).end_talk(player_name, form);
        });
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
}

}  // namespace hearthvale
