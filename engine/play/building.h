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
    std::optional<Pos> pos;  // where the node stands; nullopt when placing was refused
};

// Tells whether a node was dug.
struct Dug {
    bool done = false;
    std::string why_not = {};  // for the digger; empty when it is unknown, as when `on_dig` refuses
    operator bool() const { return done; }
};

// Places and digs nodes, for players and for code that acts as a player does.
class Building {
public:
    Building(Map& map, Registry& content, Rules& rules, Falling& falling, Feed& feed, Random& random, Log& log);

    // Handles a right click with an ordinary item on a node: calls `right_click`, and places the stack's node if the
    // pointed one didn't take the click. Returns the new content of the hand, or nullopt when the click had no effect.
    std::optional<ItemStack> place_item(ItemStack stack, Actor placer, const Pointed& pointed,
                                        std::optional<int> param2 = {});
    // Places the stack's node where `pointed` points, with all checks and callbacks. Without `param2`, it follows from
    // the node's definition, which may let it depend on the placer's look or on the face.
    Placed place_node(ItemStack stack, Actor placer, const Pointed& pointed, std::optional<int> param2 = {});
    // Like `place_item`, but the node's top points away from the face against which it is placed: the node stands
    // upright on floors, hangs upside down from ceilings and lies on walls. Trunks and similar nodes use it as their
    // `on_place`.
    std::optional<ItemStack> place_rotated(ItemStack stack, Actor placer, const Pointed& pointed);

    // Runs `on_rightclick` of the pointed node, unless the placer sneaks. Returns whether the node took the click;
    // `stack` is then the new content of the hand. The `on_place` of an item has to call this first.
    bool right_click(ItemStack& stack, Actor placer, const Pointed& pointed);
    int clicks_taken() const { return clicks_taken_; }  // by nodes, so far

    // Returns where a node would be placed: at the pointed node if that can be replaced (`buildable_to`), or else in
    // front of its face. Returns nullopt when that place is taken or not in memory, or when no node is pointed at.
    std::optional<Pos> target(const Pointed& pointed) const;

    // Returns the face against which a placed node rests. That is the pointed face or, when the pointed node is
    // replaced, as grass is, the top of the node below it.
    Pointed resting_face(const Pointed& pointed) const;

    // Digs a node as a player does, with all checks and callbacks, wear, drops, and neighbours that fall. A digger who
    // isn't a player needs no tool and wears none.
    Dug dig(Pos pos, Actor digger = {}, bool play_sound = true);

    // Returns what a node yields when it is dug. Random drops are drawn anew at each call.
    std::vector<ItemStack> drops(Node node);
    // Returns the same for a node at `pos`. The items keep the part of its metadata that `preserve_metadata` gives
    // them. `meta` is null when the node has none.
    std::vector<ItemStack> drops(Pos pos, Node node, const NodeMeta* meta);
    // The time that it takes to dig a node with a tool or, if the tool can't dig it, with the bare hand. `dig_time`
    // returns nullopt when neither can.
    struct DigTime {
        double seconds;
        int uses;  // how many such digs wear the tool out; 0 when it doesn't wear
    };
    std::optional<DigTime> dig_time(const ItemDef& node, const ItemStack& tool) const;
    // Wears a tool, unless its user is creative. If the tool breaks, this is heard at `at`.
    void wear(ItemStack& tool, int amount, Actor user, const Vec& at);

    // Called when `place_node` has placed a node. A callback returns true to keep the item in the hand. Code that
    // places nodes for a player in another way may call `on_node_placed` too.
    Callbacks<bool(Pos, Node now, Actor placer, Node before, const ItemStack& stack, const Pointed&)> on_node_placed;
    Callbacks<void(Pos, Node old, Actor digger)> on_node_dug;  // called when a node has been dug and removed

private:
    // Whether a position is protected against somebody. If so, reports and logs that he tried to do `deed` there.
    bool refused(Pos pos, Actor who, const std::string& deed);
    // Wears the tool in the digger's hand. Returns whether the tool or the bare hand can dig the node at all.
    bool wear_tool(Pos pos, const ItemDef& node, Actor digger);
    // Tells a player what would dig a node that neither his tool nor the bare hand can dig.
    std::string tool_needed(const ItemDef& node);

    Map& map_;
    Registry& content_;
    Rules& rules_;
    Falling& falling_;
    Feed& feed_;
    Random& random_;
    Log& log_;
    std::vector<const ItemDef*> tools_;  // all that can dig, found when `tool_needed` is first called
    int clicks_taken_ = 0;
};

}  // namespace hearthvale
