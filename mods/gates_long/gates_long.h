#pragma once

#include <string>
#include <vector>

#include "engine/content/item_def.h"

namespace hearthvale {

class Default;
class Engine;

// Gates for paddocks, nearly two nodes wide. Anybody can open them, and they close by themselves. Creatures without
// `can_leap` don't jump over nodes with "fence" or "gate" in their names, so the names of these nodes have to contain
// one of these words.
class GatesLong {
public:
    GatesLong(Engine& engine, const Default& default_);

    void register_gate(const std::string& type, const std::string& description, const std::vector<Tile>& tiles);

private:
    Engine& engine_;
    const Default& default_;
};

}  // namespace hearthvale
