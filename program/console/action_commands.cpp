/*
 * Turns what is typed into deeds of the acting player: digging, hitting, placing, talking, moving
 * things and answering forms. Console finds a row in the table at the end, Arguments converts the
 * words into the parameters of the row's function, and the function passes them on to the engine's
 * player actions, forms, chat or players. Several functions ask whether the game is at a terminal:
 * a person then gets refusals with advice, while a script gets a short or raw result.
 */
#include "engine/objects/player.h"
#include "engine/objects/players.h"
#include "engine/play/chat.h"
#include "engine/play/player_actions.h"
#include "engine/play/pointing.h"
#include "mods/folkmind/folkmind.h"
#include "program/console/command.h"
#include "program/console/form_view.h"

namespace hearthvale {
namespace {

constexpr double REACH = 10;  // nodes; creatures ignore answers to their forms from farther away

Pointed pointed(const Engine& engine, const Player& player, const FaceArgument& face) {
    return point_at(engine.objects, player, face.under, face.above);
}

// At a terminal, throws a CommandError when the object is farther than REACH from the player.
void need_near(const Game& game, const Player& player, const Object& object) {
    // Exactly 10 nodes still pass. The message rounds the distance, so 10.4 is refused as "10
    // nodes away".
    const double far = distance(player.position(), object.position());
    if (game.at_terminal() && far > REACH)
        throw CommandError(
            fmt::format("{} is {:.0f} nodes away: at {} leads there", id_text(object), far, id_text(object)));
}

// Points at the upper side of the node, because the command takes no face. The reason for a
// refusal is added only at a terminal, and only if the engine gives one.
std::string dig(Game& game, Player& player, Pos pos) {
    Engine& engine = game.engine();
    const Dug dug = engine.player_actions.dig(player, pointed(engine, player, {pos, pos.above()}));
    if (dug) return "dug";
    return game.at_terminal() && !dug.why_not.empty() ? "refused: " + dug.why_not : "refused";
}

void punch(Engine& engine, Player& player, const FaceArgument& face) {
    engine.player_actions.punch(player, pointed(engine, player, face));
}
void punch_object(Engine& engine, Player& player, Object& object, std::optional<double> seconds) {
    // A negative time is refused before the engine hears of the blow. A missing one is passed on
    // as an empty optional, not as 0.
    if (seconds && *seconds < 0) throw CommandError("no time since the last click: " + number_text(*seconds));
    engine.player_actions.punch(player, Pointed::at_object(object.id()), seconds);
}

void use(Engine& engine, Player& player, const std::optional<FaceArgument>& face) {
    engine.player_actions.use(player, face ? pointed(engine, player, *face) : Pointed());
}
void use_object(Engine& engine, Player& player, Object& object) {
    engine.player_actions.use(player, Pointed::at_object(object.id()));
}

std::string place(Engine& engine, Player& player, const std::optional<FaceArgument>& face) {
    switch (engine.player_actions.place(player, face ? pointed(engine, player, *face) : Pointed())) {
        case PlayerActions::Result::clicked: return "clicked";
        case PlayerActions::Result::changed: return "placed";
        case PlayerActions::Result::refused: break;
    }
    return "refused";
}

// The distance is checked first, so that a click from too far away never reaches the villager.
// Afterwards, silence is the sign that he didn't respond. Console::answer takes what was heard
// after each line, so lines from earlier commands don't count as his answer. The error doesn't
// undo the click.
void click(Game& game, Player& player, Object& object) {
    need_near(game, player, object);
    game.engine().player_actions.click(player, object);
    if (game.at_terminal() && FolkMind::villager(&object) != nullptr && !game.has_heard())
        throw CommandError(id_text(object) + " doesn't answer, asleep or busy");
}

void drop(Engine& engine, Player& player, std::optional<Count> count) {
    engine.player_actions.drop(player, count ? count->number : player.wielded().count);
}

std::string move(Engine& engine, Player& player, const InventoryPlace& from, Count from_slot, const InventoryPlace& to,
                 Count to_slot, std::optional<Count> count) {
    const Inventory::List& list = list_at(engine, player, from);
    const auto slot = static_cast<std::size_t>(from_slot.number - 1);
    // A slot beyond the end of the list counts as empty, and 0 is asked for. With 12 cobble in
    // slot 3, which is index 2, a move without an amount asks for 12. This is read before the
    // move, which changes the list.
    const int all = slot < list.size() ? list[slot].count : 0;
    const int moved =
        engine.player_actions.move(player, from, from_slot.number, to, to_slot.number, count ? count->number : all);
    return "moved " + std::to_string(moved);
}

// Returns the open form, or the inventory form when none is open.
Forms::Open seen_form(Engine& engine, const Player& player) {
    const Forms::Open* const open = engine.forms.open(player.name());
    return open != nullptr ? *open : Forms::Open{.text = player.inventory_form};
}

// The word `inventory` shows that form even while another one is open. Without the word and
// without an open form, the empty result is printed as "none".
Lines form(Game& game, Player& player, const std::optional<std::string>& which) {
    if (which && *which != "inventory") throw CommandError("there is no form " + word(*which));
    if (!which && game.engine().forms.open(player.name()) == nullptr) return {};
    const Forms::Open form = which ? Forms::Open{.text = player.inventory_form} : seen_form(game.engine(), player);
    if (game.at_terminal()) return form_lines(game.engine(), player, form.text, form.node);
    return form.text.empty() ? Lines() : Lines{word(form.name) + " " + quote(form.text)};
}

// Returns the villager who waits for an answer to the form that the player reads, or nullptr when it isn't such a form.
const Object* questioner(const Engine& engine, const Player& player) {
    for (Object* const object : engine.objects.all()) {
        const Villager* const villager = FolkMind::villager(object);
        if (villager == nullptr) continue;
        const auto talk = villager->talks_until.find(player.name());
        // An end at infinity marks a talk that waits for the form. A villager whose time is finite
        // doesn't count.
        if (talk != villager->talks_until.end() && std::isinf(talk->second)) return object;
    }
    return nullptr;
}

void press(Game& game, Player& player, const std::string& first, std::vector<std::string> others) {
    const Forms::Open form = seen_form(game.engine(), player);
    const FormView view(form.text, form.node);
    // This comes before `submit`, so that at a terminal nobody trades from afar after walking off
    // with the window open. For a form that no villager waits for, such as a chest's, it does
    // nothing.
    if (const Object* const villager = questioner(game.engine(), player)) need_near(game, player, *villager);
    // The name of a button wins, even if it contains "=". Otherwise, `close` is a click, while
    // `text=inn` fills in the field `text` and presses Enter there. A word that is neither still
    // counts as a click.
    const bool clicks = view.has_button(first) || first.find('=') == std::string::npos;
    if (!clicks) others.insert(others.begin(), first);
    const Fields filled = key_values(others);
    game.engine().forms.submit(
        player, clicks ? view.click(first, filled) : view.enter(first.substr(0, first.find('=')), filled));
}

// Sends the fields without looking at the form, unlike `press`. `first` is a parameter of its own
// so that at least one field must be typed: a vector would accept none.
void submit(Engine& engine, Player& player, const std::string& first, std::vector<std::string> others) {
    others.insert(others.begin(), first);
    engine.forms.submit(player, key_values(others));
}

void say(Engine& engine, Player& player, const std::string& text) { engine.chat.typed(player, text); }
void respawn(Engine& engine, Player& player) { engine.players.respawn(player); }

// Console::run tries rows with the same name in this order, and goes on to the next only after a
// NoCommand: `punch #5` fails as a position and then fits the second row. The rows from `form` on
// use `run`, because a dead player must still be able to answer the form that he gets, or to
// respawn.
constexpr Command action_rows[] = {
    {"dig", "X Y Z", "digs or mines a node with what he has in hand", run_alive<dig>},
    {"punch", "X Y Z [FACE]", "hits a node once", run_alive<punch>},
    {"punch", "ID [SECONDS]", "hits or attacks a creature or thing, so long after the last blow",
     run_alive<punch_object>},
    {"use", "[X Y Z [FACE]]", "eats, against hunger, or uses what he has in hand", run_alive<use>},
    {"use", "ID", "uses it on a creature or thing", run_alive<use_object>},
    {"place", "[X Y Z [FACE]]",
     "a right click: opens a door or chest, sleeps in a bed, or else places what he has in hand", run_alive<place>},
    {"click", "ID", "a right click on a creature or thing: talks or trades with people", run_alive<click>},
    {"drop", "[N]", "throws away what he has in hand", run_alive<drop>},
    {"move", "FROM SLOT TO SLOT [N]",
     "moves things between what he carries, main, and places, X,Y,Z:LIST; to craft, fill craft and empty craftpreview",
     run_alive<move>},
    {"form", "[inventory]", "the window that he sees", run<form>},
    {"press", "[BUTTON] [KEY=VALUE]...", "fills in fields of the window, then clicks on a button or presses Enter",
     run<press>},
    {"submit", "KEY=VALUE...", "sends exactly these fields to the window; quit=true closes it", run<submit>},
    {"say", "TEXT", "says something to all; /COMMAND gives a chat command", run<say>},
    {"respawn", "", "after death: he who died comes back to life", run<respawn>},
};

}  // namespace

// The extern declaration in command.h makes this const visible to other files. The span only
// points to the rows, which last as long as the program.
const std::span<const Command> action_commands = action_rows;

}  // namespace hearthvale
