#pragma once

#include "mods/mobs/species.h"

namespace hearthvale {

class Default;

// What a trader gives, and what he takes for it: item texts.
struct Trade {
    std::string goods;
    std::string price;

    bool operator==(const Trade&) const = default;
    static void fields(auto& r, auto&& field) {
        field("goods", r.goods);
        field("price", r.price);
    }
};

// People who live by themselves: wanderers, negotiators under ground, and traders.
class MobsNpc {
public:
    MobsNpc(Engine& engine, Mobs& mobs, Default& default_);

    // ---- Talk and little deals

    using Lines = std::vector<const char*>;
    void npc_talk(const Creature& mob, Actor player, const Lines& lines) const;

    // For one such item in the player's hand he gets one of these things, or clay where he has no luck.
    struct Drop {
        const char* item;
        int chance = 1;  // one in so many
    };
    using Drops = std::vector<Drop>;
    bool drop_trade(const Creature& mob, Actor player, const std::string& payment, const Drops& drops) const;
    static const Drops npc_drops, igor_drops;

    // ---- Who is who. Objects have new numbers whenever they wake; these texts last.

    std::string set_npc_id(Creature& mob) const;
    Creature* get_npcself_from_id(const std::string& id) const;  // null when it isn't awake
    std::string get_controls_formspec(const Creature& mob) const;

    // ---- Trade

    // Out of which a trader draws his name and his stock.
    struct Race {
        struct Ware {
            Trade trade;
            int rarity;  // percent of the traders who don't have it
        };
        std::vector<std::string> names;
        std::vector<Ware> items;
    };
    static const Race human;
    void shop_trade(Creature& trader, Actor player, const Race& race) const;

    // What a trader is like whom somebody has called with the block for that, by the node on which he comes to stand.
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
    // With `guards`, also who may pass every protection.
    bool obeys(const Creature& mob, Actor player, bool guards) const;
    void show_controls(Creature& mob, Actor player, bool guards) const;
    static void take_order(Creature& mob, const std::string& order);
    // The one whom a form is about, if he is still close to the player: by his number, or by his text when he has
    // slept since.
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
