#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/hook.h"
#include "engine/play/rules.h"
#include "engine/world/falling.h"

namespace hearthvale {

struct Placed {
    ItemStack stack;         // what is left in the hand
    std::optional<Pos> pos;  // where the node stands; nothing when placing was refused
};

// Placing and digging nodes, by players and by rules that do as players do.
class Building {
public:
    Building(Map& map, Registry& content, Rules& rules, Falling& falling, Feed& feed, Random& random, Log& log);

    // A right click with an ordinary item on a node: `clicked`, or else the node is placed.
    std::optional<ItemStack> place_item(ItemStack stack, Actor placer, const Pointed& pointed,
                                        std::optional<int> param2 = {});
    // Places the stack's node where somebody points, with every check and callback. `param2` follows
    // from the definition and the placer's look unless given.
    Placed place_node(ItemStack stack, Actor placer, const Pointed& pointed, std::optional<int> param2 = {});
    // Like `place_item`, with the node's top pointing away from the face: upright on floors, upside
    // down on ceilings, lying on walls. For trunks and the like, as their `on_place`.
    std::optional<ItemStack> place_rotated(ItemStack stack, Actor placer, const Pointed& pointed);

    // Items with a place action of their own begin with this: the pointed node's own right click comes
    // first, unless the placer sneaks. Answers whether it took the click; `stack` is the hand's new
    // content then.
    bool clicked(ItemStack& stack, Actor placer, const Pointed& pointed);
    int clicks() const { return clicks_; }  // so many clicks were taken

    // Where placing would put a node: the pointed one when it may be replaced, else the one before
    // its face; nothing when that one is taken or not in memory.
    std::optional<Pos> target(const Pointed& pointed) const;

    // The face against which a placed node rests: the pointed one, or the top of the ground where the node replaces
    // what is pointed at, such as grass.
    Pointed resting_face(const Pointed& pointed) const;

    // Digs as a player does: checks, wear, drops, callbacks, falling neighbours. Without a digger,
    // tool and wear are left out. Answers whether the node was dug.
    bool dig(Pos pos, Actor digger = {});

    // What the node yields, drawn anew at each call.
    std::vector<ItemStack> drops(Node node);
    // The same of one that stood there, where items keep what they should of its metadata. Null: it has none.
    std::vector<ItemStack> drops(Pos pos, Node node, const NodeMeta* meta);
    // Seconds that the tool needs, or the bare hand where the tool can't; nothing when neither can.
    struct DigTime {
        double seconds;
        int uses;  // so many such digs wear the tool out; 0: none does
    };
    std::optional<DigTime> dig_time(const ItemDef& node, const ItemStack& tool) const;
    // Wears a tool by use, unless its user is creative. Where it breaks, that is heard.
    void wear(ItemStack& tool, int amount, Actor user, const Vec& at);

    // Answers true to keep the item in the hand. Code that places nodes on a player's behalf
    // calls it too.
    Callbacks<bool(Pos, Node now, Actor placer, Node before, const ItemStack& stack, const Pointed&)> on_node_placed;
    Callbacks<void(Pos, Node old, Actor digger)> on_node_dug;

private:
    // Whether the place is protected against him; then it is reported.
    bool refused(Pos pos, Actor who, const std::string& deed);
    // Wears the tool in his hand. Answers whether it, or the bare hand, can dig the node at all.
    bool wear_tool(Pos pos, const ItemDef& node, Actor digger);

    Map& map_;
    Registry& content_;
    Rules& rules_;
    Falling& falling_;
    Feed& feed_;
    Random& random_;
    Log& log_;
    int clicks_ = 0;
};

}  // namespace hearthvale
