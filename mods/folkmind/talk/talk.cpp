/*
 * Leads the conversations of villagers: a right-click offers the item in hand as a gift or starts
 * a dialogue, and start_dialogue() chooses what is said. process_dialogue() sends the text to the
 * chat and shows the answers as a form; an answer calls a function or leads back to
 * process_dialogue() with the next dialogue. forms_ holds the open form of each player with the
 * villager's id: show_form() enters it, and closed() removes it and ends the talk.
 */
#include "mods/folkmind/talk/talk.h"

#include <fmt/format.h>

#include "engine/objects/players.h"
#include "engine/play/chat.h"
#include "engine/play/form_parts.h"
#include "mods/folkmind/folkmind.h"
#include "mods/folkmind/mind/talks.h"
#include "mods/folkmind/ways/following.h"

namespace hearthvale {
namespace {

constexpr const char* FOLLOW_TAG = "follow";  // tag of the dialogue in which a player asks to be followed or not
constexpr double SHORT_TALK = 2;              // seconds that a line without an answer takes

bool is_said_by(const Villager& self, const Dialogue& dialogue) {
    if (!dialogue.flag) return true;
    const Value& expected = dialogue.flag->value;
    if (const auto flag = self.flags.find(dialogue.flag->name); flag != self.flags.end())
        return flag->second == expected;
    // A missing flag counts as false or 0: a line that expects 0 is said, one that expects 3 or
    // true isn't.
    return !(expected == Value(true)) && expected.number().value_or(0) <= 0;
}

std::string answer_button(double y, const std::string& name, const std::string& caption) {
    return exit_button(0.5, y, 6, name, caption);
}

}  // namespace

void Talk::rightclick_interaction(Creature& self, Actor clicker) {
    const Villager* const known = FolkMind::villager(self);
    Player* const player = clicker.player();
    if (known == nullptr || player == nullptr || !known->enable_rightclick_interaction) return;
    Npc he = folkmind_.npc(self);
    if (const Process* process = he.current_process(); process && !process->interrupt_options.allow_rightclick) return;
    he.enqueue_callbacks("interaction", "on_rightclick");
    turn_to_partner(he, player->position());
    // This time is meant for a line without answers. If a form follows, show_form() begins the
    // talk again without a time, and closed() ends it.
    begin_talk(he, player->name(), SHORT_TALK);

    const std::string item = player->wielded().name;
    const ItemDef* const def = folkmind_.engine.content.find(item);
    if (!known->can_have_relationship || !known->can_receive_gifts || player->wielded().empty() || def == nullptr)
        return start_dialogue(he, *player);
    // The answer keeps the name of the item, not the stack, since the player can change what he
    // holds while the form is open. receive_gift() compares the two.
    show_yes_no_dialogue(
        he, *player, translate("Do you want to give @1 to @2?", {def->title(), known->npc_name}),
        POSITIVE_GIFT_ANSWER_PREFIX + def->title(),
        [this, item](Npc& npc, Player& giver) { folkmind_.relationships.receive_gift(npc, giver, item); },
        NEGATIVE_ANSWER_LABEL, [this](Npc& npc, Player& giver) { start_dialogue(npc, giver); });
}

void Talk::start_dialogue(Npc& self, Player& player, bool show_married_dialogue) {
    const Relationships& relationships = folkmind_.relationships;
    const auto follows = self.villager.flags.find(FOLLOWS);
    if (show_married_dialogue && Relationships::get_relationship_phase(self.creature, player.name()) == "phase6")
        process_dialogue(self, player, relationships.married_npc_dialogue());
    else if (const Dialogue* const of_follower = tagged({FOLLOW_TAG});
             of_follower != nullptr && follows != self.villager.flags.end() && follows->second == Value(true))
        process_dialogue(self, player, *of_follower);
    else if (const auto picked = pick_dialogue(self.villager))
        process_dialogue(self, player, *picked);
    // This comes last because it can change the phase, and with it the lines that the villager
    // picks from.
    relationships.dialogue_relationship_update(self, player.name());
}

const Dialogue* Talk::tagged(const Info::Tags& tags) const {
    const std::vector<int> found = folkmind_.dialogue.search_dialogue_by_tags(tags, true);
    return found.empty() ? nullptr : folkmind_.dialogue.find(found.front());
}

const Dialogue* Talk::pick_line(const Villager& self) const {
    // Leaves out numbers of lines that aren't registered any more, for which find() gives nullptr,
    // and lines whose flag doesn't fit. If none of the villager's own lines is left, a search for
    // "phase1" lines takes their place, so he doesn't fall silent over outdated numbers.
    const auto sayable = [&](const std::vector<int>& lines) {
        std::vector<const Dialogue*> sayable;
        for (const int number : lines)
            if (const Dialogue* const line = folkmind_.dialogue.find(number);
                line != nullptr && is_said_by(self, *line))
                sayable.push_back(line);
        return sayable;
    };
    std::vector<const Dialogue*> lines = sayable(self.dialogues.normal);
    if (lines.empty())
        lines = sayable(
            folkmind_.dialogue.search_dialogue_by_tags({"unisex", std::string(enum_name(self.gender)), "phase1"}));
    return lines.empty() ? nullptr : folkmind_.engine.random.pick(lines);
}

std::optional<Dialogue> Talk::pick_dialogue(const Villager& self) {
    Random& random = folkmind_.engine.random;
    const auto copy = [](const Dialogue* line) { return line == nullptr ? std::nullopt : std::optional(*line); };
    const TraderData& trader = self.trader_data;
    const bool has_wares = !trader.trade_list.empty() || !trader.custom_trades.empty();
    // A dedicated trader with something to offer opens with the trade line each time, or says
    // nothing if none is registered.
    if (trader.trader_status == TraderStatus::trader && has_wares)
        return copy(tagged({"default_dedicated_trade_dialogue"}));

    // Draws from 1 to 29 try a trade, those from 90 to 100 a hint, and the others lead to a plain
    // line. A casual trader draws between buying, selling and, if he has any, custom trades;
    // without offers of the drawn kind he falls through to a plain line. So does a villager whose
    // hint is missing or has a flag that doesn't fit.
    const int drawn = random.between(1, 100);
    if (drawn < 30 && trader.trader_status == TraderStatus::casual) {
        const int kind = random.between(1, trader.custom_trades.empty() ? 2 : 3);
        if (kind == 3) return create_custom_trade_options(self);
        const bool buys = kind == 1;
        if (!trader.offers(buys ? OfferType::buy : OfferType::sell).empty())
            return copy(tagged({"default_casual_trade_dialogue", buys ? "buy_offer" : "sell_offer"}));
    } else if (drawn < 30 && !trader.custom_trades.empty()) {
        return create_custom_trade_options(self);
    } else if (drawn >= 90 && self.gift_data.enable_gift_items_hints) {
        const auto hint = self.dialogues.hints.find(random.between(1, 4));
        const Dialogue* const line =
            hint == self.dialogues.hints.end() ? nullptr : folkmind_.dialogue.find(hint->second);
        if (line != nullptr && is_said_by(self, *line)) return *line;
    }
    return copy(pick_line(self));
}

bool Talk::process_dialogue(Npc& self, Player& player, const Dialogue& dialogue) {
    if (!is_said_by(self.villager, dialogue)) return false;
    if (!dialogue.text.empty()) chat(self.villager, player.name(), dialogue.text);
    if (dialogue.responses) show_options_dialogue(self, player, *dialogue.responses);
    return true;
}

void Talk::show_options_dialogue(Npc& self, Player& player, const Responses& responses) {
    // For 3 responses the height is 4 * 0.7 + 0.4 = 3.2, with the answers at 0.3, 1.0 and 1.75 and
    // the exit button at 2.5.
    const double height = (static_cast<double>(responses.size()) + 1) * 0.7 + 0.4;
    std::string form = fmt::format("size[7,{:g}]", height);
    const auto option = [](std::size_t i) { return "opt" + std::to_string(i); };
    for (std::size_t i = 1; i <= responses.size(); ++i)
        form += answer_button(i == 1 ? 0.3 : 0.75 * static_cast<double>(i) - 0.5, option(i), responses[i - 1].text);
    form += answer_button(height - 0.7, "exit", NEGATIVE_ANSWER_LABEL);
    // The form outlives this call, and `responses` may belong to a temporary dialogue such as that
    // of married_npc_dialogue(), so the callback keeps a copy.
    show_form(self, player.name(), "folkmind:options", form,
              [this, responses, option](Npc& he, Player& answering, const Fields& fields) {
                  // The exit button matches none of the options, so nothing is done for it.
                  for (std::size_t i = 1; i <= responses.size(); ++i) {
                      if (!fields.contains(option(i))) continue;
                      const auto& action = responses[i - 1].action;
                      if (const auto* const function = std::get_if<Response::Function>(&action))
                          (*function)(he, answering);
                      else
                          process_dialogue(he, answering, *std::get<std::shared_ptr<const Dialogue>>(action));
                      return;
                  }
              });
}

void Talk::show_yes_no_dialogue(Npc& self, Player& player, const std::string& prompt,
                                const std::string& positive_answer_label, Response::Function positive_callback,
                                const std::string& negative_answer_label, Response::Function negative_callback) {
    show_form(self, player.name(), "folkmind:yes_no",
              "size[7,3]" + label(0.5, 0.1, prompt) + answer_button(1.15, "yes_option", positive_answer_label) +
                  answer_button(1.95, "no_option", negative_answer_label),
              [yes = std::move(positive_callback), no = std::move(negative_callback)](Npc& he, Player& answering,
                                                                                      const Fields& fields) {
                  // A form that is closed without an answer calls neither function.
                  if (fields.contains("yes_option"))
                      yes(he, answering);
                  else if (fields.contains("no_option"))
                      no(he, answering);
              });
}

Dialogue Talk::create_custom_trade_options(const Villager& self) {
    // The callers make sure that there is at least one trade. Each answer keeps its own copy of
    // its offer, which stays valid if custom_trades changes while the form is open.
    const std::vector<Offer>& trades = self.trader_data.custom_trades;
    Responses responses;
    for (const Offer& trade : trades)
        responses.emplace_back(trade.button_prompt, [this, trade](Npc& he, Player& player) {
            folkmind_.trade.show_custom_trade_offer(he, player, trade);
        });
    return {.text = trades.size() == 1 ? trades.front().option_prompt : "Hi there, how can I help you today?",
            .responses = std::move(responses)};
}

// ---- Forms

Talk::Talk(FolkMind& folkmind, Mobs& mobs) : folkmind_(folkmind), mobs_(mobs) {
    folkmind.engine.on_step.add([this](double) { close_left_forms(); });
}

// Closes the forms of players who aren't near the villager any more, because their answers wouldn't count.
void Talk::close_left_forms() {
    if (forms_.empty()) return;
    const auto shown = forms_;  // a copy, because closing a form changes `forms_`
    for (const auto& [name, form] : shown) {
        const Player* const reader = folkmind_.engine.players.find(name);
        if (reader != nullptr && mobs_.within_reach(form.villager, *reader) == nullptr)
            folkmind_.engine.forms.close(name, form.form);
    }
}

void Talk::chat(const Villager& self, const std::string& player_name, const std::string& message) const {
    folkmind_.engine.chat.send(player_name, self.npc_name + ": " + message);
}

void Talk::show_form(Npc& self, const std::string& player_name, const std::string& form, const std::string& text,
                     OnFields on_fields) {
    const OpenForm shown{self.creature.id(), form};
    // A form of another villager ends the former talk. With the same villager the talk goes on and
    // only the entry is replaced. The entry is copied because closed() erases it from `forms_` and
    // still needs its villager afterwards.
    if (const auto former = forms_.find(player_name);
        former != forms_.end() && former->second.villager != shown.villager)
        closed(player_name, OpenForm(former->second));
    // The entry is set before the form is shown, so a late close of a former form with another
    // name or villager finds an entry that differs and leaves this talk alone.
    forms_[player_name] = shown;
    begin_talk(self, player_name);
    folkmind_.engine.forms.show(
        player_name, form, text,
        [this, shown, on_fields = std::move(on_fields)](Player& player, const Fields& fields) {
            // The villager is looked up by his id for each answer, since he may have gone or
            // walked off in the meantime. The answer is then dropped.
            if (Creature* const creature = mobs_.within_reach(shown.villager, player)) {
                Npc talker = folkmind_.npc(*creature);
                on_fields(talker, player, fields);
            }
        },
        [this, shown, player_name] { closed(player_name, shown); });
}

// Ends the talk when a form is closed, unless another form has taken its place.
void Talk::closed(const std::string& player_name, const OpenForm& form) {
    const auto present = forms_.find(player_name);
    if (present == forms_.end() || !(present->second == form)) return;
    forms_.erase(present);
    // If the villager isn't there any more, no talk has to be ended, but his form is already
    // forgotten.
    if (Creature* const creature = Mobs::creature(folkmind_.engine.objects.find(form.villager))) {
        Npc he = folkmind_.npc(*creature);
        end_talk(he, player_name);
    }
}

}  // namespace hearthvale
