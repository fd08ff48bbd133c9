#pragma once

#include <string>
#include <vector>

#include "mods/folkmind/talk/dialogue.h"

namespace hearthvale {

class Creature;
class FolkMind;

// What villagers say about an item.
struct GiftLines {
    std::vector<std::string> hints;
    std::vector<std::string> responses;  // said when somebody gives them the item

    static void fields(auto& r, auto&& field) {
        field("hints", r.hints);
        field("responses", r.responses);
    }
};

struct GiftItem : GiftLines {
    std::string item_name;
    std::string phase;  // the phase of friendship in which it is liked; "" when it is disliked
    Gender gender = Gender::male;

    static void fields(auto& r, auto&& field) {
        field("item_name", r.item_name);
        field("phase", r.phase);
        field("gender", r.gender);
        GiftLines::fields(r, field);
    }
};

// The friendships between villagers and players. Points decide the phase of a friendship, from "phase1" to "phase5";
// "phase6", above 100 points, is meant for spouses, but a friend can also get there unmarried. When a friendship gets
// into another phase, the villager likes other items and says other lines, to everybody.
class Relationships {
public:
    explicit Relationships(FolkMind& folkmind);

    // ---- What villagers like. An item that is registered twice is drawn twice as often.

    void register_favorite_item(const std::string& item_name, const std::string& phase, Gender gender, GiftLines lines);
    void register_disliked_item(const std::string& item_name, Gender gender, GiftLines lines);
    const std::vector<GiftItem>& gift_items() const { return gift_items_; }

    GiftData::Favorites select_random_favorite_items(Gender gender, const std::string& phase) const;
    GiftData::Disliked select_random_disliked_items(Gender gender) const;

    // ---- Friends

    static std::string get_relationship_phase_by_points(double points);
    // Returns "" when the player and the villager have never met.
    static std::string get_relationship_phase(const Creature& self, const std::string& player);
    // Lowers the points of players who haven't talked with a villager or given him anything for long. This is called in
    // each step of the villager.
    void decay(Creature& self) const;
    // Offers the item in the player's hand to a villager. Returns false when the item isn't `item`, or when the
    // villager wants no gift from the player at the moment.
    bool receive_gift(Npc& self, Player& player, const std::string& item) const;
    // Raises the points of a player who has talked with a villager. Another talk only counts after a while.
    void dialogue_relationship_update(Npc& self, const std::string& player) const;

    Dialogue married_npc_dialogue() const;  // what a villager says to players in "phase6"

private:
    void register_item(GiftItem item, const char* item_type);
    std::pair<std::string, std::string> draw_two(Gender gender, const std::string& phase) const;
    // Returns the friendships of a villager after bringing their timers up to date.
    std::vector<Relationship>& friends(Creature& self) const;
    void update_relationship(Villager& self, Relationship& relationship, double modifier) const;

    void propose(Npc& self, Player& player, Relationship& relationship) const;
    void take_from_spouse(Npc& self, Player& player, Relationship& relationship) const;
    void take_from_friend(Npc& self, Player& player, Relationship& relationship) const;
    // Says thanks for a gift that the villager likes, with hearts from "phase3" on, or complains about one that he
    // dislikes, with smoke.
    void show_receive_gift_reaction(Npc& self, const Relationship& relationship, const std::string& item, bool liked,
                                    const std::string& phase) const;

    FolkMind& folkmind_;
    std::vector<GiftItem> gift_items_;
};

}  // namespace hearthvale
