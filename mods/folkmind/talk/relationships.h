#pragma once

#include <string>
#include <vector>

#include "mods/folkmind/talk/dialogue.h"

namespace hearthvale {

class Creature;

namespace gift_tag {
inline constexpr const char *HINT = "gift_item_hint", *RESPONSE = "gift_item_response";
inline constexpr const char *LIKED = "gift_item_liked", *UNLIKED = "gift_item_unliked";
}  // namespace gift_tag

// Lines of villagers about a thing.
struct GiftLines {
    std::vector<std::string> hints;
    std::vector<std::string> responses;  // when somebody gives it to them

    static void fields(auto& r, auto&& field) {
        field("hints", r.hints);
        field("responses", r.responses);
    }
};

struct GiftItem : GiftLines {
    std::string item_name;
    std::string phase;  // of the friendship in which it is liked; "" for what is always disliked
    Gender gender = Gender::male;

    static void fields(auto& r, auto&& field) {
        field("item_name", r.item_name);
        field("phase", r.phase);
        field("gender", r.gender);
        GiftLines::fields(r, field);
    }
};

// How villagers stand with players. Points make a friendship, in phases from "phase1" to "phase5"; "phase6" is that of
// spouses. With each new phase a villager likes other things and says other lines, to everybody.
class Relationships {
public:
    explicit Relationships(FolkMind& folkmind);

    // ---- What villagers like. A thing that is registered twice is drawn twice as often.

    void register_favorite_item(const std::string& item_name, const std::string& phase, Gender gender, GiftLines lines);
    void register_disliked_item(const std::string& item_name, Gender gender, GiftLines lines);
    const std::vector<GiftItem>& gift_items() const { return gift_items_; }

    GiftData::Favorites select_random_favorite_items(Gender gender, const std::string& phase) const;
    GiftData::Disliked select_random_disliked_items(Gender gender) const;
    // The lines about a thing, by two of the tags above, and by phase if the thing is liked.
    std::vector<int> get_dialogues_for_gift_item(const std::string& item_name, const char* dialogue_type,
                                                 const char* item_type, Gender gender, const std::string& phase) const;

    // ---- Friends

    static std::string get_relationship_phase_by_points(double points);
    // "" when they have never met.
    static std::string get_relationship_phase(const Creature& self, const std::string& player);
    // A player of whom a villager hasn't heard for long becomes a little more of a stranger. This is called in each of
    // the villager's steps.
    void cool_down(Creature& self) const;
    // The player offers the item in his hand, if it is still the named one. Answers whether the villager has thought
    // about it.
    bool receive_gift(Npc& self, Player& player, const std::string& item) const;
    // A talk makes the player more of a friend. The next one only counts after a while.
    void dialogue_relationship_update(Npc& self, const std::string& player) const;

    Dialogue married_npc_dialogue() const;  // between a villager and his spouse

private:
    void register_item(GiftItem item, const char* item_type);
    std::pair<std::string, std::string> draw_two(Gender gender, const std::string& phase) const;
    // A villager's friendships, with their timers brought up to now.
    std::vector<Relationship>& friends(Creature& self) const;
    void update_relationship(Villager& self, Relationship& relationship, double modifier) const;

    void propose(Npc& self, Player& player, Relationship& relationship) const;
    void take_from_spouse(Npc& self, Player& player, Relationship& relationship) const;
    void take_from_friend(Npc& self, Player& player, Relationship& relationship) const;
    // Hearts and thanks, or smoke and the opposite.
    void show_receive_gift_reaction(Npc& self, const Relationship& relationship, const std::string& item, bool liked,
                                    const std::string& phase) const;

    FolkMind& folkmind_;
    std::vector<GiftItem> gift_items_;
};

}  // namespace hearthvale
