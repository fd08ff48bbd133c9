#include "mods/folkmind/folkmind.h"

#include "engine/base/log.h"
#include "engine/play/chat.h"
#include "engine/play/forms.h"

namespace hearthvale {

FolkMind::FolkMind(Engine& engine, Mobs& mobs) : engine_(engine), mobs_(mobs) {
    mobs.keep<Villager>();
    ItemDef ring;
    ring.description = mobs.translator("Marriage Ring", {});
    ring.inventory_image = "marriage_ring.png";
    engine.content.register_craftitem("folkmind:marriage_ring", ring);
    engine.log.info("[Mod] Folkmind loaded");
}

bool FolkMind::step(Creature& self) {
    const Villager* const known = villager(self);
    if (known == nullptr || !known->initialized) {
        initialize(self);
        self.tamed = false;
        self.owner.clear();
    } else if (Mind::rests(*known, engine_.clock)) {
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
    engine_.chat.send(player_name, self.npc_name + ": " + message);
}

void FolkMind::show_form(Npc& self, const std::string& player_name, const std::string& form, const std::string& text,
                         OnFields on_fields) const {
    self.begin_talk(player_name, form);
    const ObjectId id = self.creature.id();
    engine_.forms.show(
        player_name, form, text,
        [this, id, on_fields = std::move(on_fields)](Player& player, const Fields& fields) {
            if (Creature* const creature = mobs_.within_reach(id, player)) {
                Npc talker = npc(*creature);
                on_fields(talker, player, fields);
            }
        },
        [this, id, player_name, form] {
            if (Creature* const creature = Mobs::creature(engine_.objects.find(id)))
                npc(*creature).end_talk(player_name, form);
        });
}

}  // namespace hearthvale
