/*
 * Lets the console direct villagers and ask what they buy. The commands that address a villager
 * pass the object through villager() and the optional text through data(), which throw a
 * CommandError if either doesn't fit, so the villager only gets an order that could be read. `run`
 * acts at once and `queue` appends to what he has to do, each with one function for programs and
 * one for instructions.
 */
#include "mods/earlier_villagers/earlier_villagers.h"
#include "program/console/command.h"

namespace hearthvale {
namespace {

// An object may be no creature at all, or a creature that isn't a villager. Both are refused.
Npc villager(FolkMind& folkmind, Object& object) {
    Creature* const creature = Mobs::creature(&object);
    if (creature == nullptr || FolkMind::villager(*creature) == nullptr) throw CommandError("that is no villager");
    return folkmind.npc(*creature);
}

// Data that is left out counts as an empty table, not as nothing.
Value data(const std::optional<std::string>& text) {
    const auto value = Value::parse(text.value_or("return {}"));
    if (!value) throw CommandError("that doesn't read as data, such as \"return {speed = 2}\"");
    return *value;
}

void run_program(FolkMind& folkmind, Object& object, const ProgramName& name, const std::optional<std::string>& args) {
    villager(folkmind, object).interrupt({.program_name = name.text, .arguments = data(args)});
}
// Unlike a program, an instruction can give a result right away. Nothing is shown as an empty
// text.
std::string run_instruction(FolkMind& folkmind, Object& object, const InstructionName& name,
                            const std::optional<std::string>& args) {
    const Value result = villager(folkmind, object).execute(name.text, data(args));
    return result.is_nothing() ? "" : measured(value_text(result));
}

void queue_program(FolkMind& folkmind, Object& object, const ProgramName& name,
                   const std::optional<std::string>& args) {
    villager(folkmind, object).enqueue_program({.program_name = name.text, .arguments = data(args)});
}
void queue_instruction(FolkMind& folkmind, Object& object, const InstructionName& name,
                       const std::optional<std::string>& args) {
    villager(folkmind, object).enqueue({.name = name.text, .args = data(args)});
}

// A command that reads as a whole number is passed on as a number, since 3 and "3" are different
// values: `3` becomes the number, `walk` stays text.
std::string legacy(Game& game, Object& object, const std::string& command, const std::optional<std::string>& args) {
    const EarlierVillagers* const earlier = game.packages().earlier_villagers();
    if (earlier == nullptr) throw CommandError("the old commands need the setting enable_earlier_villagers");
    CommandedNpc he(earlier->commands, villager(game.packages().folkmind(), object).creature);
    const auto number = parse_int(command);
    const Value result = he.execute(Commands::name(number ? Value(*number) : Value(command)), data(args));
    return result.is_nothing() ? "" : measured(value_text(result));
}

Lines buys(FolkMind& folkmind, const ItemStack& currency, Count budget) {
    Lines lines;
    for (const Buyable& ware : folkmind.trade.prices.get_items_for_currency_count(currency.name, budget.number))
        lines.push_back(fmt::format("{} {} {} {}", ware.price.item_name, number_text(ware.min_buyable_item_price),
                                    ware.min_buyable_item_count, ware.max_buyable_item_count));
    // Sorted as text, not by price. As each line starts with the item's name, items come in
    // alphabetical order.
    std::sort(lines.begin(), lines.end());
    return lines;
}

// The rows that share a word differ in the type of the second argument, ProgramName or
// InstructionName.
constexpr Command rows[] = {
    {"run", "ID PROGRAM [DATA]", "a villager interrupts what he does with a program", run<run_program>},
    {"run", "ID INSTRUCTION [DATA]", "a villager does something at once", run<run_instruction>},
    {"queue", "ID PROGRAM [DATA]", "a villager runs a program when he is through", run<queue_program>},
    {"queue", "ID INSTRUCTION [DATA]", "a villager does something after what he is at", run<queue_instruction>},
    {"legacy", "ID COMMAND [DATA]", "a villager follows one of the old commands or scripts", run<legacy>},
    {"buys", "ITEM N", "what villagers buy for so much of a currency: price, smallest and largest lot", run<buys>},
};

}  // namespace

const std::span<const Command> folk_commands = rows;

}  // namespace hearthvale
