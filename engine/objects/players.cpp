/*
 * Brings players into the world from their stored records and writes them back when they leave or
 * on `save`. `connected_` lists those who are here without owning them; the objects belong to
 * `objects_`. The constructor also hooks into `objects_`, so that deaths, punches and moves of any
 * player reach the callbacks that packages have added.
 */
#include "engine/objects/players.h"

#include <algorithm>

#include "engine/objects/objects.h"

namespace hearthvale {
namespace {

constexpr std::size_t LONGEST_NAME = 20;

}  // namespace

bool Players::is_name(std::string_view name) {
    return !name.empty() && name.size() <= LONGEST_NAME && std::all_of(name.begin(), name.end(), [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' || c == '-';
    });
}

Players::Players(Objects& objects, Storage& storage, bool singleplayer)
    : objects_(objects), storage_(storage), singleplayer_(singleplayer) {
    // These functions hold `this`, so they may be called only while this `Players` exists. A later
    // one for the same `objects_` replaces them.
    objects_.player_died = [this](Player& player, Actor, const std::string& reason) { died(player, reason); };
    objects_.player_punched = [this](Player& player, const Punch& punch, int damage) {
        return on_punch(player, punch, damage);
    };
    objects_.player_taken_away = [this](Player& player) { on_taken_away(player); };
}

Player* Players::find(const std::string& name) const {
    const auto it =
        std::find_if(connected_.begin(), connected_.end(), [&](const Player* p) { return p->name() == name; });
    return it == connected_.end() ? nullptr : *it;
}

Player* Players::join(const std::string& name) {
    if (!is_name(name) || find(name) != nullptr) return nullptr;
    auto made = std::make_unique<Player>(objects_, name, objects_.content);
    const auto stored = storage_.player(name);
    if (stored) {
        const auto record = Value::parse(*stored);
        // Returning before the player is listed keeps `save` and `leave` from writing over the
        // damaged record.
        if (!record || !record->is_table()) {
            objects_.log.error("The record of the player " + name + " is damaged; he can't join");
            return nullptr;
        }
        made->load(*record);
    } else {
        if (first_privileges) made->privileges = first_privileges();
        if (start_place) made->set_position(start_place());
    }
    Player& player = static_cast<Player&>(objects_.adopt(std::move(made)));
    // He is listed before the callbacks run, so they can already `find` him.
    connected_.push_back(&player);
    objects_.log.action(name + " joins the game");
    if (!stored) on_new(player);
    on_join(player);
    return player.removed() ? nullptr : &player;
}

void Players::leave(Player& player) {
    if (player.removed()) return;
    objects_.log.action(player.name() + " leaves the game");
    // The callbacks come before the saving, so what they change on the player is stored too.
    on_leave(player);
    player.detach();
    storage_.save_player(player.name(), player.save().serialize());
    std::erase(connected_, &player);
    // `Player::remove` does nothing, hence the call to the base class.
    player.Object::remove();
    after_leave(player.name());
}

void Players::save() {
    for (const Player* player : connected_) storage_.save_player(player->name(), player->save().serialize());
}

void Players::died(Player& player, const std::string& reason) {
    objects_.feed.add(DeathEvent{player.name()});
    objects_.log.action(player.name() + " dies at " + position_text(node_at(player.position())));
    on_die(player, reason);
}

void Players::respawn(Player& player) {
    if (player.hp() > 0) return;
    player.velocity = {};
    player.breath = player.properties().breath_max;
    player.set_hp(player.properties().hp_max, {}, "respawn");
    bool placed = false;
    // The callback stands before `|| placed` so that it runs even when an earlier one has placed
    // the player. Answers of true and then false leave `placed` true.
    for (const auto& callback : on_respawn) placed = callback(player, placed) || placed;
    if (!placed && start_place) player.set_position(start_place());
}

}  // namespace hearthvale
