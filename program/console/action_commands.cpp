#include "engine/objects/player.h"
#include "engine/objects/players.h"
#include "engine/play/chat.h"
#include "engine/play/player_actions.h"
#include "engine/play/pointing.h"
#include "program/console/command.h"

namespace hearthvale {
namespace {

Pointed pointed(const Player& player, const FaceArgument& face) { return point_at(player, face.under, face.above); }

std::string dig(Engine& engine, Player& player, Pos pos) {
    return engine.player_actions.dig(player, pointed(player, {pos, pos.above()})) ? "dug" : "refused";
}

void punch(Engine& engine, Player& player, const FaceArgument& face) {
    engine.player_actions.punch(player, pointed(player, face));
}
void punch_object(Engine& engine, Player& player, Object& object, std::optional<double> seconds) {
    if (seconds && *seconds < 0) throw CommandError("no time since the last click: " + number_text(*seconds));
    engine.player_actions.punch(player, Pointed::at_object(object.id()), seconds);
}

void use(Engine& engine, Player& player, const std::optional<FaceArgument>& face) {
    engine.player_actions.use(player, face ? pointed(player, *face) : Pointed());
}
void use_object(Engine& engine, Player& player, Object& object) {
    engine.player_actions.use(player, Pointed::at_object(object.id()));
}

std::string place(Engine& engine, Player& player, const std::optional<FaceArgument>& face) {
    switch (engine.player_actions.place(player, face ? pointed(player, *face) : Pointed())) {
        case PlayerActions::Result::clicked: return "clicked";
        case PlayerActions::Result::placed: return "placed";
        case PlayerActions::Result::refused: break;
    }
    return "refused";
}

void click(Engine& engine, Player& player, Object& object) { engine.player_actions.click(player, object); }

void drop(Engine& engine, Player& player, std::optional<Count> count) {
    engine.player_actions.drop(player, count ? count->number : player.wielded().count);
}

std::string move(Engine& engine, Player& player, const InventoryPlace& from, Count from_slot, const InventoryPlace& to,
                 Count to_slot, std::optional<Count> count) {
    const Inventory::List& list = list_at(engine, player, from);
    const auto slot = static_cast<std::size_t>(from_slot.number - 1);
    const int all = slot < list.size() ? list[slot].count : 0;
    const int moved =
        engine.player_actions.move(player, from, from_slot.number, to, to_slot.number, count ? count->number : all);
    return "moved " + std::to_string(moved);
}

std::string form(Engine& engine, Player& player, const std::optional<std::string>& which) {
    if (which) {
        if (*which != "inventory") throw CommandError("there is no form " + word(*which));
        return player.inventory_form.empty() ? "" : word("") + " " + quote(player.inventory_form);
    }
    const auto open = engine.forms.open(player.name());
    return open ? word(open->name) + " " + quote(open->text) : "";
}

void submit(Engine& engine, Player& player, const std::string& first, std::vector<std::string> others) {
    others.insert(others.begin(), first);
    engine.forms.submit(player, key_values(others));
}

void say(Engine& engine, Player& player, const std::string& text) { engine.chat.typed(player, text); }
void respawn(Engine& engine, Player& player) { engine.players.respawn(player); }

constexpr Command action_rows[] = {
    {"dig", "X Y Z", "digs or mines a node with what he has in hand", run<dig>},
    {"punch", "X Y Z [FACE]", "hits a node once", run<punch>},
    {"punch", "ID [SECONDS]", "hits or attacks a creature or thing, so long after the last blow", run<punch_object>},
    {"use", "[X Y Z [FACE]]", "eats or uses what he has in hand", run<use>},
    {"use", "ID", "uses it on a creature or thing", run<use_object>},
    {"place", "[X Y Z [FACE]]",
     "a right click: opens a door or chest, sleeps in a bed, or else places what he has in hand", run<place>},
    {"click", "ID", "a right click on a creature or thing", run<click>},
    {"drop", "[N]", "throws away what he has in hand", run<drop>},
    {"move", "FROM SLOT TO SLOT [N]", "moves things between what he carries, main, and places, X,Y,Z:LIST", run<move>},
    {"form", "[inventory]", "the window that he sees", run<form>},
    {"submit", "KEY=VALUE...", "fills in the window; quit=true closes it", run<submit>},
    {"say", "TEXT", "says something to all; /COMMAND gives a chat command", run<say>},
    {"respawn", "", "after death: he who died comes back to life", run<respawn>},
};

}  // namespace

const std::span<const Command> action_commands = action_rows;

}  // namespace hearthvale
