#pragma once

#include "mods/mobs/species.h"

namespace hearthvale {

class Default;

// What a trader gives, and what he takes for it. Both are item stacks as texts.
struct Trade {
    std::string goods;
    std::string price;

    bool operator==(const Trade&) const = default;
    static void fields(auto& r, auto&& field) {
        field("goods", r.goods);
        field("price", r.price);
    }
};

// People who belong to no village: wanderers, underground negotiators, and traders.
class MobsNpc {
public:
    MobsNpc(Engine& engine, Mobs& mobs, Default& default_);

    // ---- Talk and little deals

    using Lines = std::vector<const char*>;
    void npc_talk(const Creature& mob, Actor player, const Lines& lines) const;

    // An item that a player may get from `drop_trade`.
    struct Drop {
        const char* item;
        int chance = 1;  // if the item is drawn, the player gets it one time in so many, and clay otherwise
    };
    using Drops = std::vector<Drop>;
    // Takes one `payment` item from the player's hand and drops one of `drops` for him. Returns false when he holds
    // something else.
    bool drop_trade(const Creature& mob, Actor player, const std::string& payment, const Drops& drops) const;
    static const Drops npc_drops, igor_drops;

    // ---- Identity. The object id of a creature changes whenever it is activated. The text that `set_npc_id` returns
    // stays the same. It is made at the first call.

    std::string set_npc_id(Creature& mob) const;
    Creature* get_npcself_from_id(const std::string& id) const;  // nullptr when it isn't active
    std::string get_controls_formspec(const Creature& mob) const;

    // ---- Trade

    // The names and wares from which those of a trader are drawn.
    struct Race {
        struct Ware {
            Trade trade;
            int rarity;  // percent: how likely a trader lacks it although it was drawn for him
        };
        std::vector<std::string> names;
        std::vector<Ware> items;
    };
    static const Race human;
    void shop_trade(Creature& trader, Actor player, const Race& race) const;

    // The name, look and stock of a trader whom a player calls with a trader block. They apply when the trader appears
    // on a node of type `block`.
    struct TraderList {
        std::string block;
        std::string nametag;
        TextureSet textures;
        std::vector<Trade> item_list;
    };
    void add_trader_list(TraderList list) { trader_lists_.push_back(std::move(list)); }

private:
    struct Manners;
    void register_person(Species species, const Manners& manners);
    void answer(Creature& mob, Actor player, const Manners& manners) const;
    // Whether the creature takes orders from the player. It takes them from its owner and, with `guards`, from
    // everybody who may bypass protection.
    bool obeys(const Creature& mob, Actor player, bool guards) const;
    void show_controls(Creature& mob, Actor player, bool guards) const;
    static void take_order(Creature& mob, const std::string& order);
    // Returns the creature that a form is about, or nullptr when it is gone or isn't close to the player. `id` finds it
    // when it has got a new object id since the form was opened.
    Creature* partner(ObjectId who, const std::string& id, const Player& player) const;

    void register_trader();
    void register_trader_block();
    void call_trader(Pos block, int facing) const;
    std::vector<Trade> draw_stock(const Race& race) const;
    bool is_for_sale(const Trade& trade) const;
    std::string shop_form(const std::string& id, const std::string& name, const std::vector<Trade>& trades) const;
    void buy(Player& player, const Trade& trade) const;

    Engine& engine_;
    Mobs& mobs_;
    Default& default_;
    std::vector<TraderList> trader_lists_;
};

}  // namespace hearthvale
