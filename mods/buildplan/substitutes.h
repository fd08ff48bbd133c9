#pragma once

#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/content/item_field.h"
#include "mods/buildplan/replacements.h"

namespace hearthvale {

// The nodes and items that count in place of a node that a plan wants.
class Substitutes {
public:
    Substitutes(Registry& content, const Replacements& replacements);

    // The nodes that may stay in place of a wanted node, by the number of that node. Packages may clear the map, so
    // that no substitutes are accepted.
    std::unordered_map<NodeId, std::vector<NodeId>> also_acceptable;
    const std::vector<NodeId>* accepted_for(NodeId wanted) const {
        const auto it = also_acceptable.find(wanted);
        return it == also_acceptable.end() ? nullptr : &it->second;
    }
    void add_also_acceptable(const std::string& wanted, const std::string& substitute);

    // Returns the item that a player supplies for a node, or "" when the node costs nothing.
    std::string get_what_player_can_provide(const std::string& wanted) const;
    // Whether both nodes are growth stages of one plant, for which players supply the same item.
    bool same_supply(NodeId a, NodeId b) const;

    // For a node that is placed together with another one on top of it: the name of the upper one.
    ItemField<std::string> upper_part;
    // Whether players get the wanted node together with the one below it.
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
