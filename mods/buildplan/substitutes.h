#pragma once

#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/content/item_field.h"
#include "mods/buildplan/replacements.h"

namespace hearthvale {

// What may stand or be handed in for a node that a plan wants.
class Substitutes {
public:
    Substitutes(Registry& content, const Replacements& replacements);

    // By node number: what may stay where a plan wants that node. A package that wants no such thing
    // empties it.
    std::unordered_map<NodeId, std::vector<NodeId>> also_acceptable;
    const std::vector<NodeId>* accepted_for(NodeId wanted) const {
        const auto it = also_acceptable.find(wanted);
        return it == also_acceptable.end() ? nullptr : &it->second;
    }
    void add_also_acceptable(const std::string& wanted, const std::string& substitute);

    // The item that a player supplies for a node; "" where the node costs nothing.
    std::string get_what_player_can_provide(const std::string& wanted) const;
    // Whether the two are one thing to him: the same plant at another stage.
    bool same_supply(NodeId a, NodeId b) const;

    // Of what is two nodes high: the node that stands on it and comes with it.
    ItemField<std::string> upper_part;
    bool comes_with(NodeId below, NodeId wanted) const;

private:
    void enable_use_dirt_as_placeholder();
    void enable_doors_open_closed();

    Registry& content_;
    const Replacements& replacements_;
    std::map<std::string, std::string> player_can_provide_;
    std::unordered_map<NodeId, NodeId> same_plant_;
};

}  // namespace hearthvale
