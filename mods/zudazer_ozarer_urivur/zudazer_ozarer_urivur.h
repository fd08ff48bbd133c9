#pragma once

#include "mods/townweave/townweave.h"

namespace hearthvale {

// Villages of modern houses, with wide black roads.
class ZudazerOzarerUrivur {
public:
    ZudazerOzarerUrivur(Engine& engine, TownWeave& townweave);

    // Draws the wood of which a village is built, and adds a replacement to `list` unless it is the usual one.
    void replacements_modern_houses(Random& random, ReplacementList& list) const;

private:
    TownWeave& townweave_;
};

}  // namespace hearthvale
