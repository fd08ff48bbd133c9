/*
 * Commands with which somebody at the console acts for a player: they let him come and go, move
 * and turn him, and show or change what he has. `join` and `as` choose the player for whom `game`
 * acts, and the other functions mostly get him as their `Player` argument. Some have two forms
 * under one name, such as `at` with a place or an object. Wrong input is thrown as a
 * `CommandError`, as a rule before anything has changed.
 */
#include <algorithm>

#include "engine/objects/players.h"
#include "engine/play/chat.h"
#include "engine/play/pointing.h"
#include "mods/folkmind/folkmind.h"
#include "program/console/command.h"

namespace hearthvale {
namespace {

// Turns a name into a player who is in the game, so callers needn't handle a null pointer.
Player& present(Engine& engine, const std::string& name) {
    if (Player* player = engine.players.find(name)) return *player;
    throw CommandError(word(name) + " isn't here");
}

void join(Game& game, const std::string& name) {
    Players& players = game.engine().players;
    if (players.find(name) != nullptr) throw CommandError(name + " is here already");
    if (players.join(name) == nullptr)
        throw CommandError(word(name) + " can't join: it is no name for a player, or his record is damaged");
    // Comes after the join has succeeded, so a refused name leaves the acting player as he was.
    game.act_for(name);
    game.engine().follow_players();
}

// Without a name, the player for whom the console acts leaves.
void leave(Game& game, const std::optional<std::string>& name) {
    game.engine().players.leave(name ? present(game.engine(), *name) : game.player());
}

void as(Game& game, const std::string& name) { game.act_for(present(game.engine(), name).name()); }

Lines privs(Engine& engine, Player& player, const std::vector<std::string>& changes) {
    // All changes are checked before the first is made. "+fly -nonsense" is refused as a whole and
    // doesn't grant fly.
    for (const std::string& change : changes) {
        if (!change.starts_with('+') && !change.starts_with('-'))
            throw CommandError(word(change) + " begins with neither + nor -");
        if (!engine.privileges.known(change.substr(1)))
            throw CommandError("there is no privilege " + word(change.substr(1)));
    }
    // They apply in the order typed, so "+fly -fly" ends without the privilege.
    for (const std::string& change : changes) {
        if (change.starts_with('+'))
            engine.privileges.grant(player.name(), change.substr(1));
        else
            engine.privileges.revoke(player.name(), change.substr(1));
    }
    return {player.privileges.begin(), player.privileges.end()};
}

// Without a position this only tells where he is. After a move, `follow_players` has to run so
// that the engine takes up his new place at once.
std::string at(Engine& engine, Player& player, std::optional<Vec> position) {
    if (position) {
        player.set_position(*position);
        engine.follow_players();
    }
    return measured_text(player.position());
}

// Aims at the middle of the body, not at the object's position, which may be at its feet. A box
// from 0 to 1.8 in height gives a point 0.9 above the position.
void face_object(Player& player, Object& object) {
    const Cuboid& body = object.properties().selectionbox.value_or(object.properties().collisionbox);
    look_at(player, object.position() + (body.min + body.max) / 2);
}

// Returns the nearest place where a player can stand beside an object, if possible one from which he sees it and, at a
// terminal, a dry one. Returns nullopt when there is no room.
std::optional<Vec> place_beside(Game& game, const Object& object) {
    // The search covers a box of this many nodes around the object. Distances in it stay far below
    // `WALL`, so a place with free sight beats a hidden one however near that is, if water makes
    // no difference.
    constexpr int REACH = 5;
    // A wall between the place and the object counts as much as 50 nodes of distance. At a terminal, so does water,
    // since the world goes on while a person thinks, and he would drown.
    constexpr double WALL = 50;
    // At a terminal, a wet place with free sight and a dry hidden one both cost 50 more, and the
    // nearer wins.
    const double water = game.at_terminal() ? WALL : 0;
    const Engine& engine = game.engine();
    const WalkRules& rules = game.packages().folkmind().ways.walk_rules;
    std::optional<Vec> nearest;
    double least = INFINITY;
    // An object on the ground can have a height such as 8.5, on the border of two nodes. Half a
    // node more gives 9, clearly within the upper one.
    const Vec middle = object.position() + Vec{0, 0.5, 0};
    Box::around(node_at(middle), REACH).for_each([&](Pos place) {
        if (!rules.stands(place) || rules.is_openable(place)) return;
        const Vec feet = rules.feet_at(place);
        const double away = distance(feet, object.position());
        if (away < 1) return;  // the object itself stands there
        // The sight is tested from the node above the place, nearer to his eyes than to his feet.
        const double cost = away + (engine.objects.line_of_sight(Vec(place.above()), middle) ? 0 : WALL) +
                            (rules.is_liquid(rules.node(place)) ? water : 0);
        // At equal cost, the place found first stays.
        if (cost >= least) return;
        least = cost;
        nearest = feet;
    });
    return nearest;
}

std::string at_object(Game& game, Player& player, Object& object) {
    const auto place = place_beside(game, object);
    if (!place) throw CommandError("there is no room beside " + id_text(object));
    // The move has to come before the look, since the direction depends on where he stands.
    at(game.engine(), player, place);
    face_object(player, object);
    return measured_text(player.position());
}

void face(Player& player, double yaw, double pitch) {
    if (std::abs(pitch) > 90) throw CommandError("a pitch goes from -90 to 90");
    look(player, yaw, pitch);
}

// Starts with no key held and replaces the old state as a whole: "keys up" lets go of any other
// key, and "keys" alone stops him. An unknown name throws before the assignment, so he keeps the
// keys he held.
void keys(Player& player, const std::vector<std::string>& names) {
    Controls held;
    for (const std::string& name : names) {
        bool known = false;
        Controls::fields(held, [&](const char* key, bool& down) {
            // `down` refers to a field of `held`, so this presses the key and notes that the name
            // exists.
            if (name == key) known = down = true;
        });
        if (!known) throw CommandError("there is no key " + word(name));
    }
    player.controls = held;
}

void give(Game& game, Player& player, const ItemStack& item) {
    need_registered(game, item.name);
    Inventory& inventory = *player.inventory();
    // Checked for the whole stack first, so that no part of it is added when the rest doesn't fit.
    if (!inventory.room_for("main", item)) throw CommandError("no room for " + item.to_text());
    inventory.add("main", item);
}

// Changes the slot only if one is given, and in both cases answers with what is then in hand.
std::string wield(Player& player, std::optional<Count> slot) {
    if (slot) {
        if (slot->number > Player::HOTBAR)
            throw CommandError("the hotbar has " + std::to_string(Player::HOTBAR) + " slots");
        player.set_wield_slot(slot->number);
    }
    return player.wielded().to_text();
}

std::string wield_item(Engine& engine, Player& player, const ItemName& item) {
    const Registry& content = engine.content;
    const Inventory::List& main = player.items().list("main");
    // Both names are resolved, so an alias finds the item under its real name. An empty name looks
    // for a free slot.
    const auto found = std::find_if(main.begin(), main.end(), [&](const ItemStack& stack) {
        return content.resolve(stack.name) == content.resolve(item.text);
    });
    // Slots count from 1. If nothing was found, this is one more than the size of the list: 33 for
    // a list of 32.
    const int slot = static_cast<int>(found - main.begin()) + 1;
    if (slot <= Player::HOTBAR) return wield(player, Count{slot});
    if (item.text.empty()) throw CommandError("no slot of the hotbar is free: drop frees the one in hand");
    // The checks go from one case to the next: past the hotbar, the name is empty, the item is
    // missing, or it lies in a later slot. In the last case the message gives the command that
    // moves it.
    if (found == main.end())
        throw CommandError(fmt::format("{0} has no {1}: give {1} gets one", player.name(), word(item.text)));
    throw CommandError(fmt::format("{0} lies in slot {1}: move main {1} main {2} brings it into the hotbar",
                                   word(item.text), slot, Player::HOTBAR));
}

Lines items(Engine& engine, Player& player, const std::optional<InventoryPlace>& place) {
    return slot_lines(list_at(engine, player, place.value_or(InventoryPlace{})));
}

Lines player(Engine& engine, Player& player) {
    std::map<std::string, std::string> entries = object_entries(player, engine.objects);
    entries["breath"] = std::to_string(player.breath);
    entries["pitch"] = measured_text(player.pitch);
    // While he is held, his own physics have no effect, so zeros are shown instead of the stored
    // values.
    const Physics moves = player.held ? Physics{0, 0, 0} : player.physics;
    entries["speed"] = number_text(moves.speed);
    entries["jump"] = number_text(moves.jump);
    entries["gravity"] = number_text(moves.gravity);
    entries["fov"] = shown(player.fov);
    entries["eye_offset"] = shown(player.eye_offset);
    entries["form_prefix"] = quote(player.form_prefix);
    entries["hotbar_image"] = quote(player.hotbar_image);
    entries["hotbar_selected_image"] = quote(player.hotbar_selected_image);
    entries["flags"] = value_text(player.hud_flags);
    // The prefixes keep these keys apart from the fixed ones: a meta entry "breath" appears as
    // "meta.breath".
    for (const auto& [key, text] : player.metas()) entries["meta." + key] = quote(text);
    for (const auto& [id, element] : player.huds()) entries["hud." + std::to_string(id)] = shown(element);
    return entry_lines(entries);
}

void hurt(Player& player, int points) {
    const int most = player.properties().hp_max;
    // Limits the change to his full health, so a huge number can't overflow the subtraction: with
    // a maximum of 20, "hurt 1000" takes 20. A negative number adds health points.
    player.set_hp(player.hp() - std::clamp(points, -most, most));
}

// clang-format off
constexpr Command player_rows[] = {
    {"join", "NAME", "a player comes in, and you act for him", run<join>},
    {"leave", "[NAME]", "a player leaves the game", run<leave>},
    {"as", "NAME", "you act for another player", run<as>},
    {"privs", "[+PRIV] [-PRIV]...", "what he may do; gives and takes rights", run<privs>},
    {"at", "[X Y Z]", "where he is, or goes there at once", run<at>},
    {"at", "ID", "goes to a creature or thing at once, and looks at it", run<at_object>},
    {"face", "YAW PITCH", "he looks in a direction, in degrees", run<face>},
    {"face", "X Y Z", "he looks at a point", run<look_at>},
    {"face", "ID", "he looks at a creature or thing", run<face_object>},
    {"keys", "[KEY]...", "walks, and stops without a KEY: up down left right jump sneak aux dig place", run<keys>},
    {"give", "ITEM", "gets a thing from the catalogue; names finds it", run<give>},
    {"wield", "[SLOT]", "what he has in hand, or takes another slot of the first row", run<wield>},
    {"wield", "ITEM", "takes this thing in hand, from the first row", run<wield_item>},
    {"items", "[LIST]", "his inventory: what he carries", run<items>},
    {"player", "", "all about him", run<player>},
    {"hurt", "N", "takes health points away", run<hurt>},
};
// clang-format on

}  // namespace

const std::span<const Command> player_commands = player_rows;

}  // namespace hearthvale
