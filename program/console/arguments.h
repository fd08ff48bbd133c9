#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <tuple>
#include <type_traits>
#include <vector>

#include "engine/base/item_stack.h"
#include "engine/base/vec.h"
#include "engine/play/player_actions.h"
#include "program/console/game.h"
#include "program/console/print.h"
#include "program/console/words.h"

namespace hearthvale {

// The largest number of nodes that a command may read or change. It keeps a typing error from using up all memory.
inline constexpr std::size_t MOST_NODES = 200'000'000;

struct NodeArgument {
    std::string name;
    int param2 = 0;
};
// A node, and the position in front of the face that is pointed at.
struct FaceArgument {
    Pos under;
    Pos above;
};
// The name of a node or an item.
struct ItemName {
    std::string text;
};
// The names of a program and of an instruction that villagers can run.
struct ProgramName {
    std::string text;
};
struct InstructionName {
    std::string text;
};
// A slot or an amount, which is a whole number from 1 on.
struct Count {
    int number;
};

// Returns the list at a place, or an empty one when there is none.
const Inventory::List& list_at(Engine& engine, Player& player, const InventoryPlace& place);

// At a terminal, throws a CommandError when no node or item is registered by this name. It lists what is called so.
void need_registered(Game& game, const std::string& name);
// Does the same for a name without ":" or "*". With these, it may be a group, a pattern, or the name of something whose
// package is gone.
void need_item(Game& game, const std::string& name);

// The words after a command's name. `call` converts them to the parameters of the command's function:
//
//     std::string light(Engine& engine, Pos pos, std::optional<double> time_of_day);
//
// Parameters that stand for services or for the acting player take no words. All words are converted before the
// function runs, so that a line with a word that doesn't fit changes nothing.
class Arguments {
public:
    // `usage` shows what the command takes. Errors about too many or too few words contain it.
    Arguments(Game& game, std::vector<std::string> words, std::string usage)
        : game_(game), words_(std::move(words)), usage_(std::move(usage)) {}

    template <class R, class... A>
    Lines call(R (*function)(A...)) {
        to_come_ = sizeof...(A);
        // Braces guarantee that the words are read from left to right.
        std::tuple<Kept<A>...> values{next<Kept<A>>()...};
        if (more()) throw NoCommand("too many words: " + usage_);
        const auto run = [&] { return std::apply(function, std::move(values)); };
        if constexpr (std::is_void_v<R>) {
            run();
            return {};
        } else {
            return or_none(run());
        }
    }
    std::size_t words_read() const { return at_; }
    // At a terminal, throws a CommandError when the player is dead, which tells him how to come back to life.
    void need_alive() const;

private:
    template <class T>
    using Kept = std::conditional_t<std::is_const_v<std::remove_reference_t<T>>, std::remove_cvref_t<T>, T>;
    template <class T>
    struct As {};

    static Lines or_none(Lines lines) { return lines.empty() ? Lines{"none"} : lines; }
    static Lines or_none(const std::string& line) { return {line.empty() ? "none" : line}; }

    template <class T>
    T next() {
        --to_come_;
        return read(As<T>{});
    }
    bool more() const { return at_ < words_.size(); }
    const std::string& next_word();

    Game& read(As<Game&>) { return game_; }
    Engine& read(As<Engine&>) { return game_.engine(); }
    Player& read(As<Player&>) { return game_.player(); }
    BuildPlan& read(As<BuildPlan&>) { return game_.packages().buildplan(); }
    FolkMind& read(As<FolkMind&>) { return game_.packages().folkmind(); }
    Object& read(As<Object&>);

    std::string read(As<std::string>) { return next_word(); }
    double read(As<double>);
    int read(As<int>);
    std::uint64_t read(As<std::uint64_t>);
    Vec read(As<Vec>);
    Pos read(As<Pos>);
    Box read(As<Box>);
    Count read(As<Count>);
    NodeArgument read(As<NodeArgument>);
    FaceArgument read(As<FaceArgument>);
    ItemStack read(As<ItemStack>);
    ItemName read(As<ItemName>);
    ProgramName read(As<ProgramName>);
    InstructionName read(As<InstructionName>);
    InventoryPlace read(As<InventoryPlace>);

    template <class T>
    std::optional<T> read(As<std::optional<T>>) {
        return more() ? std::optional<T>(read(As<T>{})) : std::nullopt;
    }
    template <class T>
    std::vector<T> read(As<std::vector<T>>) {
        std::vector<T> all;
        while (more()) all.push_back(read(As<T>{}));
        return all;
    }

    Game& game_;
    std::vector<std::string> words_;
    std::string usage_;
    std::size_t at_ = 0;
    std::size_t to_come_ = 0;  // the number of parameters after the current one
};

}  // namespace hearthvale
