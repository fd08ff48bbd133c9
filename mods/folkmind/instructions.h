#pragma once

#include <optional>
#include <string>
#include <vector>

#include "mods/folkmind/mind.h"

// All that villagers do in one go. Programs queue these, or run them at once. Fields that are left out count as they
// stand here; a direction is one of directions.h.
namespace hearthvale {

class Engine;
class FolkMind;

// In the order in which they are known.
void register_instructions(FolkMind& folkmind);

// ---- Of himself

// Seconds from each instruction of his present program to the next.
struct SetInstructionInterval {
    static constexpr const char* NAME = "folkmind:set_instruction_interval";
    double interval = 1;
    bool freeze = false;
    static void fields(auto& r, auto&& field) {
        field("interval", r.interval);
        field("freeze", r.freeze);
    }
    bool run(Mind& self) const;
};

// Seconds from one look at what to do next to another, until the next program begins.
struct SetProcessInterval {
    static constexpr const char* NAME = "folkmind:set_process_interval";
    double interval = 1;
    static void fields(auto& r, auto&& field) { field("interval", r.interval); }
    void run(Mind& self) const;
};

struct Wait {
    static constexpr const char* NAME = "folkmind:wait";
    double time = 1;
    static void fields(auto& r, auto&& field) { field("time", r.time); }
    void run(Mind& self) const;
};

// Whether players can speak to him.
struct Freeze {
    static constexpr const char* NAME = "folkmind:freeze";
    bool freeze = false;
    std::optional<bool> disable_rightclick;
    static void fields(auto& r, auto&& field) {
        field("freeze", r.freeze);
        field("disable_rightclick", r.disable_rightclick);
    }
    bool run(Mind& self) const;
};

// Another program runs before the rest of this one: Interrupt::with(program(UseBed{...})).
struct Interrupt {
    static constexpr const char* NAME = "folkmind:interrupt";
    std::string new_program;
    Value new_args;
    InterruptOptions interrupt_options;
    static void fields(auto& r, auto&& field) {
        field("new_program", r.new_program);
        field("new_args", r.new_args);
        field("interrupt_options", r.interrupt_options);
    }
    static Interrupt with(const ProgramCall& call) {
        return {call.program_name, call.arguments, call.interrupt_options};
    }
    void run(Mind& self) const;
};

struct SetInterruptOptions : InterruptOptions {
    static constexpr const char* NAME = "folkmind:set_interrupt_options";
    void run(Mind& self) const;
};

struct SetAnimation {
    static constexpr const char* NAME = "folkmind:set_animation";
    double start_frame = 0, end_frame = 0;
    double frame_speed = 30;
    double frame_blend = 0;
    bool frame_loop = true;
    static void fields(auto& r, auto&& field) {
        field("start_frame", r.start_frame);
        field("end_frame", r.end_frame);
        field("frame_speed", r.frame_speed);
        field("frame_blend", r.frame_blend);
        field("frame_loop", r.frame_loop);
    }
    void run(Mind& self) const;
};

// ---- With his hands. Unless he may bypass it, protection counts.

struct Dig {
    static constexpr const char* NAME = "folkmind:dig";
    Vec pos;
    bool add_to_inventory = false;  // one of what it yields; with `bypass_protection`, nothing else is left of the node
    bool bypass_protection = false;
    bool play_sound = true;
    static void fields(auto& r, auto&& field) {
        field("pos", r.pos);
        field("add_to_inventory", r.add_to_inventory);
        field("bypass_protection", r.bypass_protection);
        field("play_sound", r.play_sound);
    }
    void run(Mind& self, Engine& engine) const;
};

// Where what he places or makes comes from. Forced: he does it also when he lacks something. Nothing happens without
// one.
enum class PlaceSource { take_from_inventory, take_from_inventory_forced, force_place };
inline std::string_view enum_name(PlaceSource source) {
    return pick_name(source, {"take_from_inventory", "take_from_inventory_forced", "force_place"});
}
enum class CraftSource { take_from_inventory, take_from_inventory_forced, force_craft };
inline std::string_view enum_name(CraftSource source) {
    return pick_name(source, {"take_from_inventory", "take_from_inventory_forced", "force_craft"});
}

struct PlaceNode {
    static constexpr const char* NAME = "folkmind:place";
    Vec pos;
    std::string node;
    std::optional<PlaceSource> source;
    bool bypass_protection = false;
    bool play_sound = true;
    static void fields(auto& r, auto&& field) {
        field("pos", r.pos);
        field("node", r.node);
        field("source", r.source);
        field("bypass_protection", r.bypass_protection);
        field("play_sound", r.play_sound);
    }
    void run(Mind& self, Engine& engine) const;
};

struct PointedThing {
    std::string type;          // "object" or "node"
    std::uint32_t ref = 0;     // the object's number
    std::optional<Vec> above;  // the node's place
    static void fields(auto& r, auto&& field) {
        field("type", r.type);
        field("ref", r.ref);
        field("above", r.above);
    }
};

// A node that does nothing when it is hit is dug.
struct PunchThing {
    static constexpr const char* NAME = "folkmind:punch";
    PointedThing pointed_thing;
    ItemStack wielded_item;
    static void fields(auto& r, auto&& field) {
        field("pointed_thing", r.pointed_thing);
        field("wielded_item", r.wielded_item);
    }
    void run(Mind& self, Engine& engine) const;
};

struct RightClick {
    static constexpr const char* NAME = "folkmind:rightclick";
    PointedThing pointed_thing;
    ItemStack wielded_item;
    static void fields(auto& r, auto&& field) {
        field("pointed_thing", r.pointed_thing);
        field("wielded_item", r.wielded_item);
    }
    void run(Mind& self, Engine& engine) const;
};

// By the first recipe for it. Answers whether he has made it, or nothing where no recipe counts.
struct Craft {
    static constexpr const char* NAME = "folkmind:craft";
    ItemStack item;
    std::optional<CraftSource> source;
    static void fields(auto& r, auto&& field) {
        field("item", r.item);
        field("source", r.source);
    }
    Value run(Mind& self, Engine& engine) const;
};

// ---- With his body

// Towards a direction, from one place to another, or to a yaw.
struct Rotate {
    static constexpr const char* NAME = "folkmind:rotate";
    Value dir;
    double yaw = 0;
    std::optional<Vec> start_pos, end_pos;
    static void fields(auto& r, auto&& field) {
        field("dir", r.dir);
        field("yaw", r.yaw);
        field("start_pos", r.start_pos);
        field("end_pos", r.end_pos);
    }
    void run(Mind& self) const;
};

// He walks until the next instruction, which begins at `target_pos` where one is given. `dir` may be "random" or
// "random_orthogonal": a way that is free from `start_pos` on. When there is none, he goes on as he was.
struct WalkStep {
    static constexpr const char* NAME = "folkmind:walk_step";
    Value dir;
    double yaw = 0;
    double speed = 1;
    std::optional<Vec> target_pos, start_pos;
    static void fields(auto& r, auto&& field) {
        field("dir", r.dir);
        field("yaw", r.yaw);
        field("speed", r.speed);
        field("target_pos", r.target_pos);
        field("start_pos", r.start_pos);
    }
    // What `dir` means to him; a random one needs a start.
    std::optional<int> direction(const Mind& self, const std::optional<Vec>& start) const;
    void run(Mind& self) const;
};

struct Stand {
    static constexpr const char* NAME = "folkmind:stand";
    std::optional<Vec> pos;
    Value dir;
    std::optional<double> yaw;
    static void fields(auto& r, auto&& field) {
        field("pos", r.pos);
        field("dir", r.dir);
        field("yaw", r.yaw);
    }
    void run(Mind& self) const;
};

struct Sit {
    static constexpr const char* NAME = "folkmind:sit";
    std::optional<Vec> pos;
    Value dir;
    static void fields(auto& r, auto&& field) {
        field("pos", r.pos);
        field("dir", r.dir);
    }
    void run(Mind& self) const;
};

struct Lay {
    static constexpr const char* NAME = "folkmind:lay";
    std::optional<Vec> pos;
    static void fields(auto& r, auto&& field) { field("pos", r.pos); }
    void run(Mind& self) const;
};

// ---- With what others have: a player, or the node at a place. All of it moves, or nothing.

struct ExternalInventory {
    std::string player;
    std::optional<Vec> pos;
    std::string inv_list;
    std::string item_name;
    int count = 1;
    static void fields(auto& r, auto&& field) {
        field("player", r.player);
        field("pos", r.pos);
        field("inv_list", r.inv_list);
        field("item_name", r.item_name);
        field("count", r.count);
    }
};

struct PutItem : ExternalInventory {
    static constexpr const char* NAME = "folkmind:external_inventory_put";
    bool is_furnace = false;  // it begins to cook
    static void fields(auto& r, auto&& field) {
        ExternalInventory::fields(r, field);
        field("is_furnace", r.is_furnace);
    }
    bool run(Mind& self, Engine& engine) const;
};

struct TakeItem : ExternalInventory {
    static constexpr const char* NAME = "folkmind:external_inventory_take";
    bool run(Mind& self, Engine& engine) const;
};

struct CheckItem : ExternalInventory {
    static constexpr const char* NAME = "folkmind:external_inventory_contains";
    bool run(Mind& self, Engine& engine) const;
};

// ---- Doors and gates

enum OpenableCommand { OPEN = 1, CLOSE = 2 };

struct UseOpenable {
    static constexpr const char* NAME = "folkmind:use_openable_node";
    Vec pos;
    int command = 0;         // anything else changes what it is
    std::optional<int> dir;  // in which he goes
    static void fields(auto& r, auto&& field) {
        field("pos", r.pos);
        field("command", r.command);
        field("dir", r.dir);
    }
    void run(Mind& self, FolkMind& folkmind) const;
    void use(FolkMind& folkmind, Actor clicker) const;
};

// ---- Of what he has and how he trades

struct ChangeTraderStatus {
    static constexpr const char* NAME = "folkmind:trade:change_trader_status";
    TraderStatus status = TraderStatus::none;
    static void fields(auto& r, auto&& field) { field("status", r.status); }
    void run(Mind& self, FolkMind& folkmind) const;
};

struct SetTradeList {
    static constexpr const char* NAME = "folkmind:trade:set_trade_list";
    struct Item {
        std::string name;
        std::optional<int> buy, sell, keep;
        static void fields(auto& r, auto&& field) {
            field("name", r.name);
            field("buy", r.buy);
            field("sell", r.sell);
            field("keep", r.keep);
        }
    };
    std::vector<Item> items;
    static void fields(auto& r, auto&& field) { field("items", r.items); }
    void run(Mind& self) const;
};

struct InventoryPut {
    static constexpr const char* NAME = "folkmind:inventory_put";
    ItemStack itemstring;
    static void fields(auto& r, auto&& field) { field("itemstring", r.itemstring); }
    void run(Mind& self) const;
};

// So many, or with `random` from `min` to `max`.
struct ItemCount {
    std::string name;
    int count = 1;
    bool random = false;
    int min = 0, max = 0;
    static void fields(auto& r, auto&& field) {
        field("name", r.name);
        field("count", r.count);
        field("random", r.random);
        field("min", r.min);
        field("max", r.max);
    }
    ItemStack draw(Random& dice) const { return {name, random ? dice.between(min, max) : count}; }
};

struct InventoryPutMultiple {
    static constexpr const char* NAME = "folkmind:inventory_put_multiple";
    std::vector<ItemCount> itemlist;
    static void fields(auto& r, auto&& field) { field("itemlist", r.itemlist); }
    void run(Mind& self) const;
};

struct InventoryTake {
    static constexpr const char* NAME = "folkmind:inventory_take";
    ItemStack itemstring;
    static void fields(auto& r, auto&& field) { field("itemstring", r.itemstring); }
    void run(Mind& self) const;
};

}  // namespace hearthvale
